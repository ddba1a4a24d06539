// Recording into tracks. The mode decides which frames are written, and whether values are added to those
// there. Rings are written through a TavoRingStage. The functions for signals run on the audio thread:
// nothing that they call may allocate or print.

#include "core/vocabulary/recording.h"

#include "core/support/atomValues.h"
#include "core/track/ringStage.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

bool overwrites(int mode)
{
    return mode == TavoRecordOverwrite || mode == TavoRecordAdd;
}

/** Writes a value, or adds it to the one there. */
void record(float& place, double value, bool add)
{
    place = float(add ? place + value : value);
}

void recordAtoms(float* frame, int n, const t_atom* atoms, bool add)
{
    for (int i = 0; i < n; ++i)
        if (tavoAtom_isNumber(atoms[i])) record(frame[i], tavoAtom_getNumber(atoms[i]), add);
}

template <bool Add>
void recordSamples(float* place, int64_t stride, const double* samples, int n)
{
#pragma GCC unroll 8 // without this, the loop counter costs as much as the conversion
    for (int i = 0; i < n; ++i) record(place[i * stride], samples[i], Add);
}

/** How many of `count` values fit into a frame. */
int usedValues(const TavoTrack* track, int count)
{
    return int(std::clamp<int64_t>(count, 0, tavoTrack_frameSize(track)));
}

/** Sets the frame's row count to fit the values. When values are added to a frame, it keeps its other
    rows. */
void fitRows(TavoTrack* track, int frame, int values, int mode)
{
    if (!track->varRows || track->cols < 1) return;
    const int rows = (values + track->cols - 1) / track->cols;
    if (mode == TavoRecordAdd)
        tavoTrack_growVarRows(track, frame, rows, true);
    else
        tavoTrack_setVarRows(track, frame, rows);
}

double lowestTimeAt(const TavoTrack* track, int index)
{
    return index > 0 ? tavoTrack_getTimeTag(track, index - 1) : std::numeric_limits<double>::lowest();
}

/** The frame to which a sample of this time belongs. Overwriting and adding take the nearest frame, because
    recorders add up the lengths of vectors, which gives `time` a rounding error. In a track without time tags
    that frame may lie before the first one, below 0, or behind the last one. */
int findFrame(const TavoTrack* track, double time, double period, int mode)
{
    if (!overwrites(mode)) return tavoTrack_getNextIndex(track, time, -1);
    if (track->timeTags) return tavoTrack_getNextIndex(track, time - period / 2, -1);
    return tavoInt_fromNumber(std::round((time - track->offsetOrEndTime) * 0.001 * track->sampleRate));
}

/** Adds the frames that a vector of n samples needs, and answers how many samples can be written from `index`
    on. Frames with later time tags than the vector move back. */
int openFrames(TavoTrack* track, int index, int n, double startTime, double period, int mode)
{
    if (mode == TavoRecordInsert) return tavoTrack_insertFrames(track, index, n, 0.0);
    if (track->timeTags && overwrites(mode)) {
        const int later = findFrame(track, startTime + n * period, period, mode);
        if (const int passed = later - index; passed < n && later < track->size)
            return passed + tavoTrack_insertFrames(track, later, n - passed, 0.0);
    }
    const int present = std::min(n, track->pendingSize - index);
    return present + tavoTrack_appendFrames(track, n - present);
}

/** Sets the time tags of frames to the times of their samples, limited to the range between the frames on
    both sides. */
void tagFrames(TavoTrack* track, int index, int n, double startTime, double period)
{
    const int behind = index + n;
    const double highest = behind < track->pendingSize ? tavoTrack_getTimeTag(track, behind)
                                                       : std::numeric_limits<double>::max();
    double time = lowestTimeAt(track, index);
    for (int i = 0; i < n; ++i) {
        time = std::min(std::max(time, startTime + i * period), highest);
        track->timeTags[index + i] = time;
    }
}

}

int tavoTrack_countMissing(const TavoTrack* track, double time)
{
    if (track->timeTags || track->ringTail > 0) return 0;
    const int index = findFrame(track, time, 0.0, TavoRecordOverwrite);
    return index < track->capacity ? std::max(index - track->pendingSize, 0) : 0;
}

bool tavoTrack_recordFrame(TavoTrack* track, double time, int valueCount, const t_atom* atoms,
                           t_symbol* label, int mode, int* index)
{
    if (!track) return false;
    if (track->ringTail > 0)
        return tavoTrack_recordFrameRing(track, time, valueCount, atoms, label, mode, index);

    int frame = *index;
    if (mode == TavoRecordInsert) {
        frame = tavoTrack_getCurrentIndex(track, time, *index) + 1;
        if (tavoTrack_insertFrames(track, frame, 1, 0.0) < 1) return false;
    } else if (overwrites(mode)) {
        if (frame < 0 || frame >= track->size) return false;
        tavoTrack_noteChange(track, TavoTrackDataChanged, frame, 1);
    } else {
        frame = track->pendingSize;
        if (tavoTrack_appendFrames(track, 1) < 1) return false;
    }
    *index = frame;

    if (track->timeTags) {
        const bool isOrdered = mode == TavoRecordInsert || overwrites(mode);
        track->timeTags[frame] = isOrdered ? time : std::max(time, lowestTimeAt(track, frame));
    }
    const int n = usedValues(track, valueCount);
    if (n > 0) {
        fitRows(track, frame, n, mode);
        recordAtoms(tavoTrack_frameValues(track, frame), n, atoms, mode == TavoRecordAdd);
    }
    tavoTrack_setLabel(track, frame, label);
    tavoTrack_changed(track);
    return true;
}

bool tavoTrack_recordFrameRing(TavoTrack* track, double time, int valueCount, const t_atom* atoms,
                               t_symbol* label, int mode, int* index)
{
    if (mode == TavoRecordInsert)
        *index = tavoTrack_getCurrentIndex(track, time, *index) + 1;
    else if (!overwrites(mode))
        *index = track->size;
    {
        TavoRingStage stage(track, mode == TavoRecordAdd);
        const int n = usedValues(track, valueCount);
        recordAtoms(stage.add(n, time, label), n, atoms, false);
    }
    tavoTrack_changed(track);
    return true;
}

int tavoTrack_recordSignal(TavoTrack* track, double startTime, double samplePeriod, double* const* channels,
                           int channelCount, t_symbol* label, int sampleCount, int mode)
{
    if (!track) return 0;
    if (track->ringTail > 0)
        return tavoTrack_recordSignalRing(track, startTime, samplePeriod, channels, channelCount, label,
                                          sampleCount, mode);

    const bool isAppended = mode != TavoRecordInsert && !overwrites(mode);
    const int start = isAppended ? track->pendingSize : findFrame(track, startTime, samplePeriod, mode);
    if (start < 0 && start + sampleCount < 1) return 1; // too early, but not full
    const int index = std::max(start, 0), early = index - start;
    if (overwrites(mode)) tavoTrack_appendFrames(track, tavoTrack_countMissing(track, startTime));
    if (index > track->pendingSize) return 0; // there is no room
    const int n = openFrames(track, index, sampleCount - early, startTime, samplePeriod, mode);
    if (n < 1) return 0;
    if (overwrites(mode)) tavoTrack_noteChange(track, TavoTrackDataChanged, index, n);

    if (track->timeTags) tagFrames(track, index, n, startTime, samplePeriod);
    const int width = usedValues(track, channelCount);
    if (track->varRows && width > 0)
        for (int i = 0; i < n; ++i) fitRows(track, index + i, width, mode);
    const int64_t frameSize = tavoTrack_frameSize(track);
    const auto recordChannel = mode == TavoRecordAdd ? recordSamples<true> : recordSamples<false>;
    for (int c = 0; c < width; ++c)
        recordChannel(track->data + index * frameSize + c, frameSize, channels[c] + early, n);
    if (track->extraType == TavoExtraLabel)
        for (int i = 0; i < n; ++i) tavoTrack_setLabel(track, index + i, label);
    tavoTrack_changed(track);
    return index + n;
}

int tavoTrack_recordSignalRing(TavoTrack* track, double startTime, double samplePeriod,
                               double* const* channels, int channelCount, t_symbol* label, int sampleCount,
                               int mode)
{
    if (!track || sampleCount < 1) return 1;
    {
        TavoRingStage stage(track, mode == TavoRecordAdd);
        const int width = usedValues(track, channelCount);
        for (int i = 0; i < sampleCount; ++i) {
            float* frame = stage.add(width, startTime + i * samplePeriod, label);
            for (int c = 0; c < width; ++c) frame[c] = float(channels[c][i]);
        }
    }
    tavoTrack_changed(track);
    return 1;
}
