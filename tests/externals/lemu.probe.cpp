// A modelling module that gives back one column "x" with more frames than it got, whose model has no end, and
// that trains until it is stopped when it is slow.

#include "processing/module/vuro.h"
#include "tests/externals/dawdle.h"

#include <stdexcept>

namespace {

// Takes any input in setup and train, but tells its receiver of one fixed column and sends it
// blocks of a constant value. setup announces that format before train delivers the first block.
// The object is its own model, written out as a run of equal bytes, and the pause attribute
// decides whether training ends by itself.
class Probe : public Lemu, lemu_model_data
{
public:
    using Lemu::Lemu;

    int setup(int numBuffers, int, const int* frameCounts, const VuroStreamAttributes*[]) override
    {
        if (throws.value) throw std::runtime_error("on request");
        VuroStreamAttributes output(1);
        output.labels[0] = "x";
        const VuroStreamAttributes* formats[] = {&output};
        // The format lives on the stack, so its address is good only during this call.
        return static_cast<Lemu*>(getReceiver(0))->setup(numBuffers, 1, frameCounts, formats);
    }

    int train(int iteration, int, int, const LemuDataBlock* blocks) override
    {
        if (pause.value > 0) dawdle(pause.value);
        // A block of 50 frames goes on as 150. Only the first block is looked at, so there has to
        // be one.
        std::vector<float> values(blocks[0].numFrames + 100, 9);
        const LemuDataBlock output = {uint32_t(values.size()), values.data(), nullptr, false, {0}};
        return static_cast<Lemu*>(getReceiver(0))->train(iteration, 0, 1, &output);
    }

    // Without a pause, training may end at the first time of asking; with one, this is false
    // however long it lasts.
    bool converged(double*) override { return pause.value == 0; }
    lemu_model_data* getmodel() override { return this; }
    int streamAttributes(bool, double, double, uint32_t, uint32_t, const char**, bool, double,
                         uint32_t) override
    {
        return -1;
    }
    int frames(double, double, float*, uint32_t, uint32_t) override { return -1; }

private:
    int json_size() override { return modelSize.value; }
    void to_json(char* buffer, int size) override { std::memset(buffer, '{', size_t(size)); }

    VuroNumberAttr<int32_t> pause{this, "pause", "Real Milliseconds for Each Iteration", false, 0};
    VuroNumberAttr<int32_t> throws{this, "throws", "Throw at the Set-Up", false, 0};
    VuroNumberAttr<int32_t> modelSize{this, "modelsize", "Bytes of the Model", false, 3};
};

}

extern "C" void ext_main(void*)
{
    vuro_registerModule<Probe>("lemu.probe");
}
