// The engine of `tavo.process`: feeds the frames of one buffer to a graph, block by block, and writes what
// comes out. In continuous mode it then waits, and every commit of its input wakes it.
//
// Without modules, the patch takes the place of the graph: the box fetches the blocks with its clock, and
// sends them to the patch.
#pragma once

#include "processing/engine/runs.h"

/** A range of a track's frames, on its way to an outlet. */
struct VuroFrameRange
{
    TavoTrackRef track;
    int64_t first = 0;
    int count = 0;
    bool isPadding = false; // stands for frames of zeros, with the track's frame size
};

/** Takes the output of a graph. */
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
    bool hasFrames = false; // since the owner last reset this

private:
    VuroOutputShape& shape;
};

class MaxStreamProc final : public MaxVuroProc
{
public:
    using MaxVuroProc::MaxVuroProc;

    double getProgress(VuroProgress kind) const override { return progress[int(kind)]; }
    TavoTrack* trackInProgress() const override;

    /** For graphs without modules: the next block for the patch, or no value if there is nothing more to do
        for now. The caller must hold the box's lock. */
    std::optional<VuroFrameRange> takeBlock();
    /** Notes the progress of the output. */
    void noteOutput();
    /** The same when the patch has answered a block, and so has written frames to this track. */
    void noteOutput(const TavoTrack* answered, int frames);

private:
    bool setupStream() override;
    void rewind() override;
    Turn advance() override;
    void finish() override;
    bool runsOnClock() const override { return !hasModules; }
    void inputChanged(const TavoTrack* track, uint32_t flags) override;

    Lane& lane() { return lanes.front(); }
    bool hasRoom(const VuroFrames& frames);
    bool canGoOn(const VuroFrames& frames);
    bool isFullOfDropped(const VuroFrames& frames);
    void begin(const VuroFrames& frames);
    bool feedBlock();
    bool feed(const VuroFrameData& data, int count);
    void noteProgress();

    const bool hasModules = control.host.getGraph().top();
    VuroProcReceiver receiver{announced};
    std::vector<float> zeros; // a block of zeros, used as padding
    VuroFrameCopy ringBlock;
    VuroFrameRange block; // the next block for the patch

    int padding = 0;       // how many zero frames are still to be fed
    int64_t next = 0;      // the number of the next frame of the input
    int64_t oldest = 0;    // the number of the frame that the first result in the output was made of
    double timeOrigin = 0; // time of frame 0, for an input without time tags
    bool hasFed = false;   // whether frames of the input (and not only padding) were fed since it was new
    // The modules have given their last frames or failed, so they have to be reset before they go on.
    bool isClosed = false;
    double inputEnd = 0; // the time of the input's end in the last turn
    std::atomic<bool> inputWasEdited = false;
    std::atomic<double> announcedRate = 0, announcedOffset = 0; // of the input
    // The input track, once frames have come to it in continuous mode. It is only compared, never used.
    std::atomic<const TavoTrack*> liveInput = nullptr;
    std::atomic<double> progress[5] = {};
};
