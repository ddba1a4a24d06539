// The modelling module "count": passes its data through and learns only how often it was trained. It never
// converges, so a run takes "maxiter" iterations.

#include "processing/module/vuro.h"

#include <algorithm>

namespace {

class Count : public Lemu, lemu_model_data
{
public:
    using Lemu::Lemu;

    int setup(int numBuffers, int numTracks, const int* frameCounts,
              const VuroStreamAttributes* formats[]) override
    {
        iterations = 0;
        return receiver()->setup(numBuffers, numTracks, frameCounts, formats);
    }

    int train(int iteration, int trackPosition, int numBlocks, const LemuDataBlock* blocks) override
    {
        iterations++;
        return receiver()->train(iteration, trackPosition, numBlocks, blocks);
    }

    int maxIter() override { return std::max(maxiter.value, 1); } // 0 would be a training without end
    bool converged(double*) override { return false; }
    lemu_model_data* getmodel() override { return this; }

    // These functions are used when the module runs in a graph of `tavo.process`, as any other module.
    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool hasVarSize, double domain, uint32_t maxFrames) override
    {
        return propagate(&Vuro::streamAttributes, hasTimeTags, rate, offset, width, height, labels,
                         hasVarSize, domain, maxFrames);
    }

    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
    {
        return propagate(&Vuro::frames, time, weight, values, size, count);
    }

private:
    Lemu* receiver() { return static_cast<Lemu*>(getReceiver(0)); }

    std::string text() const { return "{\"iter\":" + std::to_string(iterations) + "}"; }
    int json_size() override { return int(text().size()) + 1; }
    void to_json(char* buffer, int size) override
    {
        std::snprintf(buffer, size_t(size), "%s", text().c_str());
    }

    VuroNumberAttr<int32_t> maxiter{this, "maxiter", "Iterations of a Run", false, 3};
    int iterations = 0;
};

}

extern "C" void ext_main(void*)
{
    vuro_registerModule<Count>("lemu.count");
}
