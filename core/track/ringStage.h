// A buffer for frames that are appended to a ring.
//
// Messages and recorders bring frames one by one, but a ring takes them faster in blocks. A TavoRingStage
// gathers them in memory of fixed size and writes them to the ring whenever it is full, and when it is
// destroyed. Values that a frame doesn't get are 0. Frames always go to the end of a ring, so a frame with a
// time before that of the last frame gets the last frame's time. Real-time safe.
#pragma once

#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"

#include <algorithm>
#include <limits>

class TavoRingStage
{
public:
    TavoRingStage(TavoTrack* track, bool accumulate)
        : track(track), accumulate(accumulate), firstAppended(track->pendingSize)
    {
        if (track->timeTags && track->pendingSize > 0)
            last = track->timeTags[tavoTrack_ringIndex(track, track->pendingSize - 1)];
    }
    ~TavoRingStage() { flush(); }
    TavoRingStage(const TavoRingStage&) = delete;
    TavoRingStage& operator=(const TavoRingStage&) = delete;

    /** The time of the frame before the next one. */
    double lastTime() const { return last > noTime ? last : 0.0; }

    /** Adds a frame and answers the place of its first `width` values, which are 0, for the caller to write.
        The pointer is valid until the next call. */
    float* add(int64_t width, double time, t_symbol* label)
    {
        width = std::min(width, tavoTrack_frameSize(track));
        last = time > last ? time : last;
        if (width > maxValues) return addWide(width, label);
        if (width != stagedWidth || count == maxFrames || (count + 1) * width > maxValues) flush();
        stagedWidth = width;
        times[count] = last;
        labels[count] = label;
        return std::fill_n(values + count++ * width, width, 0.f) - width;
    }

    void flush()
    {
        if (count < 1) return;
        tavoTrack_writeFrames(track, times, values, int(stagedWidth), count, accumulate);
        finish(labels, count);
        count = 0;
    }

private:
    static constexpr int maxValues = 4096;
    static constexpr int maxFrames = 1024;
    static constexpr double noTime = std::numeric_limits<double>::lowest();

    /** For a frame that is too wide for the buffer: appends a blank frame, which the caller fills in the ring
        itself. */
    float* addWide(int64_t width, t_symbol* label)
    {
        flush();
        tavoTrack_writeFrames(track, &last, values, 0, 1, false);
        finish(&label, 1);
        const int frame = track->pendingSize - 1;
        tavoTrack_growVarRows(track, frame, int((width + track->cols - 1) / track->cols), false);
        return tavoTrack_frameValues(track, frame);
    }

    /** Sets the labels of the last n frames, and notes all frames that were appended as one change. */
    void finish(t_symbol* const* newLabels, int n)
    {
        const int end = track->pendingSize;
        if (track->extraType == TavoExtraLabel)
            for (int i = 0; i < n; ++i) tavoTrack_setLabel(track, end - n + i, newLabels[i]);
        if (end > firstAppended)
            tavoTrack_noteChange(track, TavoTrackFramesAppended, firstAppended, end - firstAppended);
    }

    TavoTrack* track;
    bool accumulate;
    int firstAppended;
    double last = noTime;
    int64_t stagedWidth = 0;
    int count = 0;
    float values[maxValues];
    double times[maxFrames];
    t_symbol* labels[maxFrames];
};
