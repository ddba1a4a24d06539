// The module "gain": multiplies all values by its attribute "factor". The format stays as it is.

#include "processing/module/vuro.h"

namespace {

class Gain : public Vuro
{
public:
    using Vuro::Vuro;

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool hasVarSize, double domain, uint32_t maxFrames) override
    {
        return propagate(&Vuro::streamAttributes, hasTimeTags, rate, offset, width, height, labels,
                         hasVarSize, domain, maxFrames);
    }

    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
    {
        const size_t n = size_t(size) * count;
        if (output.size() < n) output.resize(n);
        const float by = factor.value;
        for (size_t i = 0; i < n; i++) output[i] = values[i] * by;
        return propagate(&Vuro::frames, time, weight, output.data(), size, count);
    }

private:
    VuroNumberAttr<float> factor{this, "factor", "Factor", false, 1};
    std::vector<float> output;
};

}

extern "C" void ext_main(void*)
{
    vuro_registerModule<Gain>("vuro.gain");
}
