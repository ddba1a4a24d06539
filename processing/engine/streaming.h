// The engine of `tavo.process`: feeds the frames of one buffer to a graph, block by block, and writes what comes
// out. In continuous mode it then waits, and every commit of its input wakes it.
//
// Without modules the patch takes the graph's place: the box fetches the blocks, on its clock, and sends them out.
#pragma once

#include "processing/engine/runs.h"

/** Frames of a track by their numbers, on their way to an outlet. */
struct VuroFrameRange
{
    TavoTrackRef track;
    int64_t first = 0;
    int count = 0;
    bool isPadding = false; // frames of the track's size that are all zero
};

/** The end of a graph. */
class VuroProcReceiver : public Vuro
{
public:
    explicit VuroProcReceiver(VuroOutputShape& announced) : shape(announced) {}

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool hasVarSize, double, uint32_t) override;
    int reset() override { return 0; }
    int frames(double time, double, float* values, uint32_t size, uint32_t count) override;
    int segment(double, bool) override { return 0; }
    int finalize(double) override;

    VuroProcOutput* output = nullptr;

private:
    VuroOutputShape& shape;
};

class MaxStreamProc final : public MaxVuroProc
{
public:
    using MaxVuroProc::MaxVuroProc;

    double getProgress(VuroProgress kind) const override { return progress[int(kind)]; }
    TavoTrack* trackInProgress() const override;

    /** Without modules: takes a turn, and answers its block; nothing when there is no more to do for now. Under
        the box's lock. */
    std::optional<VuroFrameRange> takeBlock();

private:
    bool setupStream() override;
    void rewind() override;
    Turn advance() override;
    void finish() override;
    bool runsOnClock() const override { return !hasModules; }
    void inputChanged(const TavoTrack* track, uint32_t flags) override;

    Lane& lane() { return lanes.front(); }
    bool hasRoom(const VuroFrames& frames);
    bool feedBlock();
    bool feed(const VuroFrames& frames, int count);
    void noteProgress();

    const bool hasModules = control.host.getGraph().top();
    VuroProcReceiver receiver{announced};
    std::vector<float> zeros; // a block of padding
    VuroFrameRange block;     // for the patch

    int padding = 0;       // zero frames that are still to be fed
    int64_t next = 0;      // the number of the input's next frame
    double timeOrigin = 0; // of an untimed input's frame 0
    bool hasFed = false;   // any of the input's own frames, since it was new
    std::atomic<bool> inputWasEdited = false;
    std::atomic<const TavoTrack*> liveInput =
        nullptr; // frames came to it in continuous mode; only to be compared
    std::atomic<double> progress[5] = {};
};
