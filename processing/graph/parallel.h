// Branches of a graph: each gets the same input, and their columns are joined side by side into one stream.
//
// The branches are this module's receivers, and each of them feeds the merge. What the branches deliver with
// their first call during one call of the parallel belongs together, and so on for each further call. A block
// of merged frames is sent on when the last branch has delivered its part.
#pragma once

#include "processing/module/vuro.h"

class VuroParallel : public Vuro
{
public:
    explicit VuroParallel(Parent* host) : Vuro(host), merge(host) {}

    void addBranch(Vuro* branch);

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool hasVarSize, double domain, uint32_t maxFrames) override;
    int reset() override;
    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override;
    int segment(double time, bool start) override;
    int finalize(double inputEnd) override;
    void setReceiver(Vuro* receiver, bool add) override { merge.setReceiver(receiver, add); }
    /** The branches and the merge report to the new host, too. */
    void setParent(Parent* host) override;

private:
    class VuroMerge : public Vuro
    {
    public:
        using Vuro::Vuro;

        /** Tells the merge which branch is about to be called. */
        void turnTo(size_t index, size_t total);
        /** Whether the present branch has delivered as many blocks and frames as the first. */
        bool isEven() const { return !isCut && blocksDelivered == blocksBegun; }

        int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                             const char** labels, bool hasVarSize, double domain,
                             uint32_t maxFrames) override;
        int reset() override { return isLast ? propagateReset() : 0; }
        int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override;
        int finalize(double inputEnd) override;

    private:
        struct Columns
        {
            size_t first = 0, count = 0;
        };

        /** Merged frames. Their time and their number come from the branch that delivers first. */
        struct Block
        {
            double time = 0;
            size_t rows = 0, count = 0;
            std::vector<float> values;
        };

        std::string differences(bool hasTimeTags, double rate, uint32_t height, bool hasVarSize) const;
        Block& nextBlock(double time, size_t rows, size_t count);

        size_t branch = 0;
        bool isLast = false;
        VuroStreamAttributes format;
        std::vector<std::string> names;
        std::vector<Columns> columns; // of each branch
        std::vector<Block> blocks;    // reused, so that their memory is kept
        size_t blocksBegun = 0;       // number of blocks begun in this call of the parallel
        size_t blocksDelivered = 0;   // number of blocks that the present branch has delivered
        bool isCut = false;           // the present branch has more blocks than the first, or other ones
    };

    /** Calls a function of all branches in turn, until one fails. Returns -1 if there are no branches. */
    template <typename... Parameters>
    int callBranches(int (Vuro::*operation)(Parameters...), std::type_identity_t<Parameters>... arguments);

    VuroMerge merge;
    bool hasWarned = false; // of an uneven result, in this run
};
