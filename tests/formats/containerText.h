// Makes containers for the tests of files, and describes everything that a file keeps of them as text.
#pragma once

#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/target.h"

#include <algorithm>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

using ContainerPtr = TavoOwnedContainer;

inline ContainerPtr makeContainer()
{
    return ContainerPtr(tavoContainer_new());
}

struct TrackSetup
{
    int rows = 1;
    int cols = 1;
    int extraType = 0;
    bool timeTags = false;
    bool varRows = false;
    int ringTail = -1;
    int capacity = 20;
    double rate = 1000.0;
    double offset = 0.0;
};

inline TavoTrack* newTrack(const TrackSetup& setup)
{
    TavoTrack* track = tavoTrack_newRing(setup.capacity, setup.ringTail, setup.rows, setup.cols,
                                         setup.extraType, setup.timeTags, setup.varRows);
    tavoTrack_setSampleRate(track, setup.rate);
    tavoTrack_setSampleOffset(track, setup.offset);
    return track;
}

/** Adds a track index with a track in the buffer. */
inline TavoTrack* addTrack(TavoContainer* container, const char* name, const TrackSetup& setup = {},
                           int buffer = 0)
{
    TavoTrack* track = newTrack(setup);
    tavoContainer_addTrack(container, buffer, track, name ? gensym(name) : nullptr);
    return track;
}

inline void nameColumns(TavoContainer* container, int trackIndex, const std::vector<const char*>& names)
{
    std::vector<t_symbol*> symbols;
    for (const char* name : names) symbols.push_back(name ? gensym(name) : nullptr);
    tavoContainer_setTrackMxColNames(container, trackIndex, symbols.data(), int(symbols.size()));
}

/** Appends frames with a value each: the next numbers. */
inline void appendNumbers(TavoTrack* track, int n)
{
    for (int i = 0; i < n; ++i) {
        const std::vector<float> values(size_t(tavoTrack_frameSize(track)), float(track->pendingSize + 1));
        const double time = track->pendingSize * 2.5;
        tavoTrack_writeFrames(track, &time, values.data(), -1, 1, false);
    }
    tavoTrack_commit(track);
}

inline std::string textOf(const t_symbol* symbol)
{
    return symbol ? "'" + std::string(symbol->s_name) + "'" : "-";
}

/** The entries sorted by their keys: files have an order of their own. */
inline std::string textOf(const TavoHashTable& info)
{
    std::vector<std::string> entries;
    for (const TavoHashEntry& entry : info) {
        std::ostringstream text;
        text.precision(17);
        text << ' ' << atom_getsym(&entry.key)->s_name << '=';
        if (entry.value.a_type == A_SYM)
            text << textOf(atom_getsym(&entry.value));
        else if (entry.value.a_type == A_LONG)
            text << atom_getlong(&entry.value);
        else
            text << atom_getfloat(&entry.value) << 'f';
        entries.push_back(text.str());
    }
    std::ranges::sort(entries);
    std::string text;
    for (const std::string& entry : entries) text += entry;
    return text;
}

inline std::string textOf(const TavoTrack* track)
{
    std::ostringstream text;
    text.precision(17);
    text << track->rows << 'x' << track->cols << (track->varRows ? " varrows" : "")
         << (track->timeTags ? " tags" : "")
         << (track->extraType ? " extra " + std::to_string(track->extraType) : "") << " room "
         << track->capacity << " rate " << track->sampleRate;
    if (track->size == 0 && !track->timeTags && track->offsetOrEndTime != 0.0)
        text << " from " << track->offsetOrEndTime;
    text << textOf(track->info);
    for (int i = 0; i < track->size; ++i) {
        text << "\n    " << tavoTrack_getFrameTime(track, i) << ':';
        const int rows = track->varRows ? track->varRows[tavoTrack_ringIndex(track, i)] : track->rows;
        for (int row = 0; row < rows; ++row) {
            if (row > 0) text << " /";
            for (int col = 0; col < track->cols; ++col)
                text << ' ' << tavoTrack_frameValues(track, i)[row * track->cols + col];
        }
        if (track->extraType == TavoExtraLabel)
            text << ' ' << textOf(static_cast<t_symbol*>(*tavoTrack_frameExtra(track, i)));
    }
    return text.str() + '\n';
}

inline std::string textOf(const TavoContainer* container)
{
    std::ostringstream text;
    for (int b = 0; b < container->numBuffers; ++b) {
        text << "buffer " << textOf(tavoContainer_getBufferName(container, b))
             << textOf(*tavoContainer_getBufferInfoTable(container, b)) << '\n';
        for (int t = 0; t < container->numTracks; ++t) {
            text << "  " << textOf(tavoContainer_getTrackName(container, t)) << " (";
            int numNames = tavoContainer_getTrackNumMxColNames(container, t);
            while (numNames > 0 && !tavoContainer_getTrackMxColName(container, t, numNames - 1)) --numNames;
            for (int col = 0; col < numNames; ++col)
                text << textOf(tavoContainer_getTrackMxColName(container, t, col));
            text << ") " << textOf(tavoContainer_getTrack(container, b, t));
        }
    }
    return text.str();
}
