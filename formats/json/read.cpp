// Reads JSON files. The document is read into a new container and moved to the target from there. A track
// that goes to an existing track index is converted to match the tracks there: whether it has time tags, row
// counts and labels.

#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/container/merge.h"
#include "core/container/paste.h"
#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "core/track/copies.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/fileRange.h"
#include "formats/json/document.h"
#include "formats/json/file.h"
#include "formats/wholeFile.h"

#include <algorithm>
#include <vector>

namespace {

/** Converts the read track to match the old one, if it differs. */
TavoOwnedTrack fitTo(const TavoTrack* old, TavoTrack* read)
{
    const bool fits = read->extraType == old->extraType && !read->timeTags == !old->timeTags &&
                      !read->varRows == !old->varRows;
    return tavoFile_hold(fits ? read
                              : tavoTrack_newConverted(read, read->capacity, read->rows, read->cols,
                                                       old->extraType, old->timeTags != nullptr,
                                                       old->varRows != nullptr, read->ringTail));
}

/** Gives a track those info entries of an old one that it doesn't have itself. */
void inheritInfo(TavoTrack* track, const TavoTrack* old)
{
    TavoReadGuard guard(old->infoLock);
    for (const TavoHashEntry& entry : old->info) {
        t_atom own;
        // The old track's file doesn't hold the new one's frames.
        if (!tavoHash_get(&track->info, entry.key, &own) && atom_getsym(&entry.key) != gensym("ExternalFile"))
            tavoHash_put(&track->info, entry.key, entry.value);
    }
}

/** Removes everything else from a container that no other thread knows. */
void keepOnly(TavoFilePart part, TavoContainer* read)
{
    for (int b = read->numBuffers - 1; b >= 0 && part.buffer >= 0; --b)
        if (b != part.buffer) tavoContainer_removeBuffer(read, b);
    for (int t = read->numTracks - 1; t >= 0 && part.trackIndex >= 0; --t)
        if (t != part.trackIndex) tavoContainer_removeTrack(read, t);
}

/** Whether there is neither a track nor anything that describes a buffer. */
bool isEmpty(const TavoContainer* read)
{
    if (read->numTracks > 0) return false;
    for (int b = 0; b < read->numBuffers; ++b)
        if (tavoContainer_getBufferName(read, b) || tavoContainer_getBufferInfoTable(read, b)->count > 0)
            return false;
    return true;
}

/** A buffer of the file, and the one of the container that takes it. */
struct Place
{
    int from, to;
};

class Merge
{
public:
    Merge(TavoFileTarget& target, TavoContainer* read)
        : target(target), container(target.container), read(read), placing(target)
    {}

    TavoFileStatus run()
    {
        if (target.append) return appendsReference() ? TavoFileDoesNotFit : intoBuffers(placesByName());
        if (target.buffer < 0) {
            tavoTree_takeOver(container, read);
            return TavoFileDone;
        }
        if (target.trackIndex < 0)
            return intoBuffers({{std::min(target.buffer, read->numBuffers - 1), target.buffer}});
        return read->numTracks > 0 ? putTrack(0, 0) : TavoFileEmpty;
    }

    /** Whether frames went behind those of another sample rate. */
    bool isOtherRate = false;

private:
    /** Whether appending is impossible because the file only refers to a sound, and the target's track has
        frames already. */
    bool appendsReference() const
    {
        for (int b = 0; b < read->numBuffers; ++b) {
            const int to = tavoContainer_getBufferIndex(container, tavoContainer_getBufferName(read, b));
            for (int t = 0; t < read->numTracks && to >= 0; ++t) {
                const int index = tavoContainer_getTrackIndex(container, tavoContainer_getTrackName(read, t));
                if (index >= 0 && tavoContainer_getTrack(container, to, index)->size > 0 &&
                    tavoTrack_isReference(tavoContainer_getTrack(read, b, t)))
                    return true;
            }
        }
        return false;
    }

    /** For each buffer of the file, the target's buffer of the same name, or a new one. Empty when there is
        no memory. */
    std::vector<Place> placesByName()
    {
        std::vector<Place> places;
        bool firstIsFree = container->numBuffers == 1 && container->numTracks == 0;
        for (int b = 0; b < read->numBuffers; ++b) {
            t_symbol* name = tavoContainer_getBufferName(read, b);
            int to = tavoContainer_getBufferIndex(container, name);
            if (to < 0) to = firstIsFree ? 0 : tavoContainer_addBuffer(container, nullptr);
            if (to < 0) return {};
            if (name) tavoContainer_setBufferName(container, to, name);
            firstIsFree = false;
            places.push_back({b, to});
        }
        return places;
    }

    TavoFileStatus intoBuffers(const std::vector<Place>& places)
    {
        if (places.empty()) return TavoFileOutOfMemory;
        for (const auto [from, to] : places) {
            if (!tavoContainer_getBufferName(container, to))
                tavoContainer_setBufferName(container, to, tavoContainer_getBufferName(read, from));
            tavoHash_putAll(tavoContainer_getBufferInfoTable(container, to),
                            tavoContainer_getBufferInfoTable(read, from));
        }
        for (int t = 0; t < read->numTracks; ++t) {
            target.trackIndex = tavoContainer_getTrackIndex(container, tavoContainer_getTrackName(read, t));
            for (const auto [from, to] : places) {
                placing.useBuffer(to, to >= numOldBuffers);
                if (const TavoFileStatus status = putTrack(from, t)) return status;
            }
        }
        return TavoFileDone;
    }

    TavoFileStatus putTrack(int readBuffer, int readIndex)
    {
        const TavoOwnedTrack track = takeTrack(readBuffer, readIndex);
        if (target.trackIndex >= 0) {
            tavoContainer_nameColumns(container, target.trackIndex, read, readIndex, &target.leftOut);
            return fillTrack(track.get());
        }
        const TavoFileStatus status =
            placing.addTrack(track.get(), tavoContainer_getTrackName(read, readIndex));
        if (status == TavoFileDone)
            tavoContainer_setColNameListAt(&container->colNames, target.trackIndex, &read->colNames,
                                           readIndex);
        return status;
    }

    /** Into the target's track, whose kind stays: behind its frames, or in their place. */
    TavoFileStatus fillTrack(TavoTrack* from)
    {
        const TavoTrack* old = placing.track();
        const TavoOwnedTrack track = fitTo(old, from);
        if (!track) return TavoFileOutOfMemory;
        // Other tracks were only just made, as copies of a track in another buffer.
        const bool wasThere = target.buffer < numOldBuffers && target.trackIndex < numOldTracks;
        if (wasThere) inheritInfo(track.get(), old);
        const bool replaces = !target.append || old->size < 1;
        const TavoTrackLayout kept = TavoTrackLayout::of(replaces ? track.get() : old);
        tavoFile_noteLosses(target, target.trackIndex, tavoFile_findLosses(from, kept));
        if (replaces) return placing.replaceTrack(track.get());

        isOtherRate |= tavoFile_isOtherRate(old, from);
        TavoTrackLayout layout = TavoTrackLayout::of(old);
        layout.capacity = -1;
        const TavoFileStatus status = placing.appendFrames(track.get(), layout, tavoTrack_getLastTime(old));
        tavoTrack_changed(placing.track());
        return status;
    }

    /** Out of the read container, which would take it for its own when it is freed. */
    TavoOwnedTrack takeTrack(int buffer, int trackIndex)
    {
        return TavoOwnedTrack(tavoContainer_unlinkTrack(read, buffer, trackIndex));
    }

    TavoFileTarget& target;
    TavoContainer* container;
    TavoContainer* read;
    TavoPlacing placing;
    const int numOldBuffers = container->numBuffers;
    const int numOldTracks = container->numTracks;
};

}

int tavoJson_read(TavoFileTarget& target, const char* path, const TavoReadOptions& options)
{
    if (tavoFile_isTooLarge(path)) return TavoFileTooLarge;
    const TavoOwnedContainer read(tavoContainer_new());
    if (!read) return TavoFileOutOfMemory;
    TavoFileStatus treeStatus;
    {
        const auto document = tavoJson_parse(path);
        if (!document) return TavoFileCannotOpen;
        if (document->text("format") != gensym(tavoJson_format)) return TavoFileInvalidFormat;
        treeStatus = tavoTree_read(*document, read.get());
        if (treeStatus < TavoFileDone) return treeStatus;
    }
    if (isEmpty(read.get())) return TavoFileEmpty;
    const auto part = tavoFile_choosePart(read.get(), options);
    if (!part) return TavoFileNoContent;
    keepOnly(*part, read.get());
    Merge merge(target, read.get());
    const TavoFileStatus status = merge.run();
    if (status != TavoFileDone) return status;
    return merge.isOtherRate ? TavoFileOtherRate : treeStatus;
}
