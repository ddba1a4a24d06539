// The module "mean": one frame at the end, with the mean of each column over all rows of all frames.

#include "processing/module/vuro.h"

namespace {

class Mean : public Vuro
{
public:
    using Vuro::Vuro;

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t,
                         const char** labels, bool, double domain, uint32_t) override
    {
        sums.assign(width, 0);
        return propagate(&Vuro::streamAttributes, hasTimeTags, rate, offset, width, 1, labels, false, domain,
                         1);
    }

    int reset() override
    {
        sums.assign(sums.size(), 0);
        rows = 0;
        return propagateReset();
    }

    int frames(double, double, float* values, uint32_t size, uint32_t count) override
    {
        for (size_t at = 0; at < size_t(size) * count; at += sums.size(), rows++)
            for (size_t column = 0; column < sums.size(); column++) sums[column] += values[at + column];
        return 0;
    }

    int finalize(double inputEnd) override
    {
        std::vector<float> means;
        for (const double sum : sums) means.push_back(rows > 0 ? float(sum / double(rows)) : 0);
        if (rows > 0 && propagate(&Vuro::frames, inputEnd, 1, means.data(), uint32_t(means.size()), 1) < 0)
            return -1;
        return propagateFinalize(inputEnd);
    }

private:
    std::vector<double> sums;
    int64_t rows = 0;
};

}

extern "C" void ext_main(void*)
{
    vuro_registerModule<Mean>("vuro.mean");
}
