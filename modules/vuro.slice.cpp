// The module "slice": cuts a stream of single values into frames of "size" rows, one every "hop" values. The
// time of a slice is that of its first value. Both attributes change the format of the output, so after a
// change the host announces the format of the input again.

#include "processing/module/vuro.h"

namespace {

class Slice : public Vuro
{
public:
    using Vuro::Vuro;

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool, double, uint32_t) override
    {
        if (hasTimeTags || width != 1 || height != 1 || size.value < 1 || hop.value < 1) {
            signalError("slice: needs single values at a fixed rate, and a size and a hop of 1 or more");
            return -1;
        }
        period = 1000 / rate;
        return propagate(&Vuro::streamAttributes, false, rate / hop.value, offset, 1, size.value, labels,
                         false, size.value * period, 1);
    }

    int reset() override
    {
        slice.clear();
        toSkip = 0;
        return propagateReset();
    }

    int frames(double time, double weight, float* values, uint32_t, uint32_t count) override
    {
        for (uint32_t i = 0; i < count; i++) {
            if (toSkip > 0) {
                toSkip--;
                continue;
            }
            slice.push_back(values[i]);
            if (std::ssize(slice) < size.value) continue;
            const double start = time + (i + 1.0 - size.value) * period;
            if (propagate(&Vuro::frames, start, weight, slice.data(), size.value, 1) < 0) return -1;
            slice.erase(slice.begin(), slice.begin() + std::min(hop.value, size.value));
            toSkip = hop.value - size.value;
        }
        return 0;
    }

private:
    VuroNumberAttr<int32_t> size{this, "size", "Values in a Slice", true, 1024};
    VuroNumberAttr<int32_t> hop{this, "hop", "Values from One Slice to the Next", true, 512};
    double period = 1;
    std::vector<float> slice;
    int toSkip = 0; // values between this slice and the next
};

}

extern "C" void ext_main(void*)
{
    vuro_registerModule<Slice>("vuro.slice");
}
