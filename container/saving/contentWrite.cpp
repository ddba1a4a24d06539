// Writes a container as the nested lists that a patch saves (content.h has their order). Inner lists are
// built first; each atom array owns the arrays in it.

#include "container/data/predefined.h"
#include "container/saving/content.h"
#include "core/container/info.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "formats/fileRange.h"
#include "formats/valueText.h"

#include <algorithm>

namespace {

using Atoms = std::vector<t_atom>;

constexpr int layoutVersion = 2;

t_atom absent()
{
    return tavoAtom_fromLong(0);
}

t_atom nameOrAbsent(t_symbol* name)
{
    return name ? tavoAtom_fromSym(name) : absent();
}

t_atom listOf(const Atoms& atoms)
{
    return tavoAtom_fromObj(atomarray_new(long(atoms.size()), atoms.data()));
}

/** An atom array of make(0), make(1) and so on. */
template <typename Make>
t_atom listOf(int count, Make make)
{
    Atoms atoms;
    for (int i = 0; i < count; i++) atoms.push_back(make(i));
    return listOf(atoms);
}

void appendInfo(Atoms& atoms, const TavoHashTable& info)
{
    for (const TavoHashEntry& entry : info)
        atoms.insert(atoms.end(), {entry.key, tavoAtom_getInfoValue(entry.value)});
}

bool includes(TavoContentFrames frames, const TavoTrack* track)
{
    if (frames == TavoContentFrames::Unmarked) return !tavoTrack_isMarkedExternal(track);
    if (frames == TavoContentFrames::NotInFiles)
        return !tavoFile_isExternal(track, {0, track->size}, nullptr);
    return frames == TavoContentFrames::All;
}

t_atom writeBuffer(const TavoContainer* container, int buffer)
{
    Atoms atoms;
    if (t_symbol* name = tavoContainer_getBufferName(container, buffer))
        atoms.push_back(tavoAtom_fromSym(name));
    TavoReadGuard guard(container->bufferInfoLock);
    appendInfo(atoms, *tavoContainer_getBufferInfoTable(container, buffer));
    return listOf(atoms);
}

t_atom writeValues(const TavoTrack* track, int size)
{
    Atoms atoms;
    for (int i = 0; i < size; i++)
        for (const float value :
             std::span(tavoTrack_frameValues(track, i), tavoFile_usedRows(track, i) * track->cols))
            atoms.push_back(tavoAtom_fromFloat(tavoValue_toFinite(value)));
    return listOf(atoms);
}

t_atom writeInfo(const TavoTrack* track)
{
    Atoms atoms;
    appendInfo(atoms, *TavoSavedInfo(track));
    return atoms.empty() ? absent() : listOf(atoms);
}

/** Whether a track differs from the layout of its track index, which is that of the first buffer's track. */
bool needsOwnKind(const TavoTrack* track, const TavoTrack* first, int mostCols)
{
    return !track->varRows != !first->varRows || !track->timeTags != !first->timeTags ||
           track->extraType != first->extraType || (!track->data && mostCols > 0);
}

t_atom tavoObj_writeTrackContent(const TavoTrack* track, bool isDeclared, bool withFrames, bool withKind)
{
    const int size = withFrames ? track->size : 0;
    const TavoSavedTime time =
        withFrames ? tavoFile_getTime(track, 0) : TavoSavedTime{track->offsetOrEndTime};
    const auto rows = [=](int i) { return tavoAtom_fromLong(tavoFile_usedRows(track, i)); };
    const auto timeTag = [=](int i) { return tavoAtom_fromFloat(tavoTrack_getTimeTag(track, i)); };
    const auto label = [=](int i) {
        t_symbol* text = tavoTrack_getExtraSym(track, i);
        if (text && !*text->s_name) return tavoAtom_fromLong(TavoEmptyLabel);
        return tavoAtom_fromSym(text ? text : gensym(""));
    };
    Atoms atoms(
        {tavoAtom_fromLong(track->capacity), tavoAtom_fromLong(size), tavoAtom_fromFloat(track->sampleRate),
         tavoAtom_fromFloat(time.sampleOffset), tavoAtom_fromLong(track->rows),
         tavoAtom_fromLong(track->cols), withFrames && track->varRows ? listOf(size, rows) : absent(),
         withFrames && track->data ? writeValues(track, size) : absent(),
         withFrames && track->timeTags ? listOf(size, timeTag) : absent(),
         tavoAtom_fromLong(std::max(track->ringTail, 0)), tavoAtom_fromLong(isDeclared),
         withFrames && tavoTrack_hasSymbolicExtra(track) ? listOf(size, label) : absent(), writeInfo(track)});
    if (withKind)
        atoms.push_back(
            listOf({tavoAtom_fromLong(track->varRows != nullptr),
                    tavoAtom_fromLong(track->timeTags != nullptr), tavoValue_ofExtraType(track->extraType)}));
    if (time.ringOffset > 0) {
        if (!withKind) atoms.push_back(absent());
        atoms.push_back(tavoAtom_fromFloat(time.ringOffset));
    }
    return listOf(atoms);
}

t_atom writeTrack(MaxTavo* data, int index, TavoContentFrames frames)
{
    const TavoContainer* container = &data->container;
    const auto trackIn = [=](int b) { return tavoContainer_getTrack(container, b, index); };
    const auto colName = [=](int c) {
        return nameOrAbsent(tavoContainer_getTrackMxColName(container, index, c));
    };
    int rows = 0, cols = 0;
    for (int b = 0; b < container->numBuffers; b++) {
        rows = std::max(rows, trackIn(b)->rows);
        cols = std::max(cols, trackIn(b)->cols);
    }
    const TavoTrack* first = trackIn(0);
    const bool isDeclared = maxTavo_goesWithPredef(data, index);
    const auto content = [=](int b) {
        const TavoTrack* track = trackIn(b);
        return tavoObj_writeTrackContent(track, isDeclared, includes(frames, track),
                                         needsOwnKind(track, first, cols));
    };
    return listOf({nameOrAbsent(tavoContainer_getTrackName(container, index)), tavoAtom_fromLong(rows),
                   tavoAtom_fromLong(cols), tavoAtom_fromLong(first->varRows != nullptr),
                   listOf(std::min(tavoContainer_getTrackNumMxColNames(container, index), cols), colName),
                   tavoAtom_fromLong(first->timeTags != nullptr), tavoValue_ofExtraType(first->extraType),
                   listOf(container->numBuffers, content)});
}

}

int64_t tavoContent_countValues(const TavoContainer* container, TavoContentFrames frames)
{
    int64_t count = 0;
    for (int b = 0; b < container->numBuffers; b++)
        for (int t = 0; t < container->numTracks; t++) {
            const TavoTrack* track = tavoContainer_getTrack(container, b, t);
            if (!includes(frames, track)) continue;
            count += track->size * (tavoTrack_frameSize(track) + (track->timeTags != nullptr) +
                                    (track->varRows != nullptr) + (track->extraType == TavoExtraLabel));
        }
    return count;
}

std::vector<t_atom> tavoContent_write(MaxTavo* data, TavoContentFrames frames)
{
    const TavoContainer* container = &data->container;
    Atoms atoms = {tavoAtom_fromLong(layoutVersion),
                   listOf(container->numBuffers, [=](int b) { return writeBuffer(container, b); })};
    for (int t = 0; t < container->numTracks; t++) atoms.push_back(writeTrack(data, t, frames));
    return atoms;
}
