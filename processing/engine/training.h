// The engine of `tavo.model`: hands all frames of its buffers to a modelling module, once an iteration, until the
// module has had enough. What the module gives back replaces the output tracks each time.
#pragma once

#include "processing/engine/runs.h"

class MaxLemuProc final : public MaxVuroProc
{
public:
    explicit MaxLemuProc(MaxVuroProcControl& box);

    /** What the next run is like: whether the module begins anew, and whether it does one iteration only. Main
        thread, before `start`. */
    void plan(bool recollect, bool step);
    /** The model as JSON text; empty when there is none. Main thread; `wake` follows. */
    std::string getModel();

    bool hasModule() const { return module; }
    double getProgress(VuroProgress) const override { return iterations; }

private:
    /** The end of the graph. */
    class LemuProcReceiver : public Lemu
    {
    public:
        explicit LemuProcReceiver(MaxLemuProc& owner) : engine(owner) {}

        int setup(int, int, const int*, const VuroStreamAttributes* formats[]) override;
        int train(int, int, int numBlocks, const LemuDataBlock* blocks) override;
        int streamAttributes(bool, double, double, uint32_t, uint32_t, const char**, bool, double,
                             uint32_t) override;
        int frames(double, double, float*, uint32_t, uint32_t) override;
        lemu_model_data* getmodel() override;

    private:
        void writeMerged(VuroProcOutput& output, const LemuDataBlock& block, const LemuDataBlock& input,
                         const VuroInputFormat& format);

        MaxLemuProc& engine;
        uint32_t width = 1, height = 1; // of the module's frames
        double period = 1;
        std::vector<size_t> inputColumns, moduleColumns; // where they stand in a merged row
    };

    /** The frames of a buffer~, or of a ring that has gone round, in one piece. */
    struct Copy
    {
        std::vector<float> values;
        std::vector<double> timeTags;
        std::vector<int32_t> varRows;
    };

    bool setupStream() override;
    void rewind() override;
    Turn advance() override;
    void finish() override;
    bool dependsOnSize() const override { return true; }

    bool collectInput();
    LemuDataBlock gather(Lane& lane, Copy& copy);
    void trace(const char* change) const;

    Lemu* module = nullptr;
    LemuProcReceiver receiver{*this};
    std::vector<LemuDataBlock> records;
    std::vector<Copy> copies;
    bool isCollected = false;
    bool recollects = true;
    bool steps = false;
    std::atomic<int> iterations = 0;
    int limit = 0; // of the iterations; -1: none
};
