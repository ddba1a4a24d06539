// The engine of `tavo.model`: sends all frames of its buffers to a modelling module, once for each iteration,
// until the module needs no more. The output of the module replaces the content of the output tracks at each
// iteration.
#pragma once

#include "processing/engine/runs.h"

class MaxLemuProc final : public MaxVuroProc
{
public:
    explicit MaxLemuProc(MaxVuroProcControl& box);

    /** Decides how the next run works: whether the module begins anew, and whether it does only one
        iteration. Called on the main thread before `start`. */
    void plan(bool recollect, bool step);
    /** The model as JSON text, or an empty text if there is none. Called on the main thread; the caller then
        has to call `wake`. */
    std::string getModel();

    bool hasModule() const { return module; }
    double getProgress(VuroProgress) const override { return iterations; }

private:
    /** Takes the output of the graph. */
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
        double timeOf(const LemuDataBlock& block, size_t frame) const;
        void writePlain(VuroProcOutput& output, const LemuDataBlock& block);
        void writeMerged(VuroProcOutput& output, const LemuDataBlock& block, const LemuDataBlock& input,
                         const VuroInputFormat& format);

        MaxLemuProc& engine;
        uint32_t width = 1, height = 1;                  // size of the module's frames
        double period = 1;                               // of the output that is being written
        std::vector<size_t> inputColumns, moduleColumns; // places of the columns in a merged row
    };

    bool setupStream() override;
    void rewind() override;
    Turn advance() override;
    void finish() override;
    bool dependsOnSize() const override { return true; }

    bool collectInput();
    LemuDataBlock gather(Lane& lane, VuroFrameCopy& copy);
    void trace(const char* change) const;

    Lemu* module = nullptr;
    LemuProcReceiver receiver{*this};
    std::vector<LemuDataBlock> records;
    std::vector<VuroFrameCopy> copies;
    bool isCollected = false;
    bool recollects = true;
    bool steps = false;
    std::atomic<int> iterations = 0;
    int limit = 0; // the most iterations; -1: no limit
};
