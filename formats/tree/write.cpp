// Writes a container as a tree. The definition of a track index is taken from the first buffer of the
// container, even when that buffer isn't written. Tracks of other buffers that differ from it have a
// definition of their own. Frames are passed on one value at a time, so a writer needn't keep them in memory.

#include "core/container/info.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/time.h"
#include "formats/fileRange.h"
#include "formats/tree/tree.h"
#include "formats/valueText.h"

namespace {

template <typename Test>
bool holdsForAny(TavoIndexRange range, Test test)
{
    for (int i = range.first; i < range.end(); ++i)
        if (test(i)) return true;
    return false;
}

t_atom textOrEmpty(t_symbol* text)
{
    return tavoAtom_fromSym(text ? text : gensym(""));
}

/** A list with what `put` makes of each index. */
template <typename Put>
void writeList(TavoTreeWriter& writer, const char* key, TavoIndexRange range, Put put)
{
    writer.beginList(key);
    for (int i = range.first; i < range.end(); ++i) put(i);
    writer.end();
}

void writeInfo(TavoTreeWriter& writer, const char* key, const TavoHashTable& info)
{
    writer.beginList(key);
    for (const TavoHashEntry& entry : info) {
        const short type = entry.value.a_type;
        writer.put(nullptr, tavoAtom_fromSym(atom_getsym(&entry.key)));
        writer.put(nullptr,
                   type == A_LONG || type == A_FLOAT || type == A_SYM ? entry.value : textOrEmpty(nullptr));
    }
    writer.end();
}

void writeBufferNames(TavoTreeWriter& writer, const TavoContainer* container, TavoIndexRange buffers)
{
    const auto name = [=](int b) { return tavoContainer_getBufferName(container, b); };
    if (!holdsForAny(buffers, name)) return;
    writeList(writer, "bufferNames", buffers, [&](int b) { writer.put(nullptr, textOrEmpty(name(b))); });
}

void writeBufferInfos(TavoTreeWriter& writer, const TavoContainer* container, TavoIndexRange buffers)
{
    TavoReadGuard guard(container->bufferInfoLock);
    const auto info = [=](int b) { return tavoContainer_getBufferInfoTable(container, b); };
    if (!holdsForAny(buffers, [&](int b) { return info(b)->count > 0; })) return;
    writeList(writer, "bufferInfos", buffers, [&](int b) { writeInfo(writer, nullptr, *info(b)); });
}

/** An unnamed column before a named one keeps its place with an empty name. */
void writeColumnNames(TavoTreeWriter& writer, const TavoContainer* container, int trackIndex)
{
    const auto name = [=](int col) { return tavoContainer_getTrackMxColName(container, trackIndex, col); };
    int count = tavoContainer_getTrackNumMxColNames(container, trackIndex);
    while (count > 0 && !name(count - 1)) --count;
    if (count < 1) return;
    writeList(writer, "mxColNames", {0, count},
              [&](int col) { writer.put(nullptr, textOrEmpty(name(col))); });
}

void writeFrames(TavoTreeWriter& writer, const TavoTrack* track, TavoIndexRange frames)
{
    if (track->data)
        writeList(writer, "mxData", frames, [&](int i) {
            const float* values = tavoTrack_frameValues(track, i);
            const int count = tavoFile_usedRows(track, i) * track->cols;
            for (int v = 0; v < count; ++v)
                writer.put(nullptr, tavoAtom_fromFloat(tavoValue_toFinite(values[v])));
        });
    if (track->timeTags)
        writeList(writer, "timeTags", frames,
                  [&](int i) { writer.put(nullptr, tavoAtom_fromFloat(tavoTrack_getTimeTag(track, i))); });
    if (tavoTrack_hasSymbolicExtra(track))
        writeList(writer, "nonNumerics", frames, [&](int i) {
            t_symbol* text = tavoTrack_getExtraSym(track, i);
            writer.put(nullptr, text ? tavoAtom_fromSym(text) : t_atom{A_NOTHING, {}});
        });
}

void writeDifferences(TavoTreeWriter& writer, const TavoTrack* track, const TavoTrack* first)
{
    if (!track->varRows != !first->varRows) writer.putFlag("hasVarRows", track->varRows);
    if (!track->timeTags != !first->timeTags) writer.putFlag("hasTimeTags", track->timeTags);
    if (track->extraType != first->extraType)
        writer.put("nonNumType", tavoValue_ofExtraType(track->extraType));
}

void writeTrackBuffer(TavoTreeWriter& writer, const TavoTrack* track, const TavoTrack* first,
                      const TavoFileOptions& options)
{
    const TavoIndexRange frames = tavoFile_chooseFrames(track, &options);
    const bool isExternal = tavoFile_isExternal(track, frames, &options);
    const TavoSavedTime time = tavoFile_getTime(track, frames.first);
    writer.beginObject(nullptr);
    writer.put("maxSize", tavoAtom_fromLong(track->capacity));
    writer.put("size", tavoAtom_fromLong(isExternal ? 0 : frames.count));
    writer.put("sampleRate", tavoAtom_fromFloat(track->sampleRate));
    writer.put("sampleOffset", tavoAtom_fromFloat(time.sampleOffset));
    writer.put("mxRows", tavoAtom_fromLong(track->rows));
    writer.put("mxCols", tavoAtom_fromLong(track->cols));
    writeDifferences(writer, track, first);
    if (track->varRows)
        writeList(writer, "mxVarRows", frames,
                  [&](int i) { writer.put(nullptr, tavoAtom_fromLong(tavoFile_usedRows(track, i))); });
    if (!isExternal) writeFrames(writer, track, frames);
    if (const TavoSavedInfo info(track); (*info).count > 0) writeInfo(writer, "info", *info);
    if (track->ringTail > 0) writer.put("ringTail", tavoAtom_fromLong(track->ringTail));
    if (time.ringOffset > 0) writer.put("ringOffset", tavoAtom_fromFloat(time.ringOffset));
    writer.end();
}

void writeTrack(TavoTreeWriter& writer, const TavoContainer* container, int trackIndex,
                TavoIndexRange buffers, const TavoFileOptions& options)
{
    const auto trackIn = [=](int b) { return tavoContainer_getTrack(container, b, trackIndex); };
    const TavoTrack* first = trackIn(0);
    int capacity = 0;
    for (int b = buffers.first; b < buffers.end(); ++b) capacity = std::max(capacity, trackIn(b)->capacity);

    writer.beginObject(nullptr);
    if (t_symbol* name = tavoContainer_getTrackName(container, trackIndex))
        writer.put("name", tavoAtom_fromSym(name));
    writer.put("mxCols", tavoAtom_fromLong(first->cols));
    writer.put("mxRows", tavoAtom_fromLong(first->rows));
    writer.putFlag("hasVarRows", first->varRows);
    writeColumnNames(writer, container, trackIndex);
    writer.putFlag("hasTimeTags", first->timeTags);
    writer.put("nonNumType", tavoValue_ofExtraType(first->extraType));
    writer.put("maxSize", tavoAtom_fromLong(capacity));
    writeList(writer, "buffers", buffers,
              [&](int b) { writeTrackBuffer(writer, trackIn(b), first, options); });
    writer.end();
}

}

void tavoTree_write(TavoTreeWriter& writer, const TavoContainer* container, int buffer, int trackIndex,
                    const TavoFileOptions& options)
{
    const TavoFileRange range(container, buffer, trackIndex);
    writer.put("numBuffers", tavoAtom_fromLong(range.buffers.count));
    writer.put("numTracks", tavoAtom_fromLong(range.tracks.count));
    writeBufferNames(writer, container, range.buffers);
    writeBufferInfos(writer, container, range.buffers);
    writeList(writer, "tracks", range.tracks,
              [&](int t) { writeTrack(writer, container, t, range.buffers, options); });
}
