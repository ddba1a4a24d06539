// Puts the tracks that were read from a file into a container: the description of the place that they go to,
// and the steps of putting them there.
//
// A reader decodes its file into new tracks that no other thread knows yet, and locks the container only to
// put them in. So players and recorders never wait for a disk, and a file that is refused changes nothing.
// The caller of a reader must not hold the container lock. Since the container is unlocked while the file is
// decoded, whatever the reader saw in it before may have changed.
#pragma once

#include "core/container/record.h"
#include "core/track/losses.h"
#include "formats/fileStatus.h"

#include <memory>
#include <span>
#include <utility>
#include <vector>

struct TavoTrackAttrs;

/** The place in a container where a file goes. Indices count from 0, and an index that is too large means the
    last one. Readers of single tracks write back the buffer and the index of the (last) track that they put
    in. */
struct TavoFileTarget
{
    TavoContainer* container;
    int buffer = -1;       // below 0: the whole container; when appending, a new buffer
    int trackIndex = -1;   // below 0: new tracks; always below 0 when `buffer` is
    bool append = false;   // append to the existing data instead of replacing it
    bool perTrack = false; // append frames to the tracks, not a new buffer
    /** Set when a whole folder is read, so that thousands of files may follow. Unnamed tracks then share a
        track index with the unnamed tracks of other buffers, and a track that is appended to grows in large
        steps. */
    bool isOneOfMany = false;
    /** Set when a box has declared the track's column names, which the titles of a table don't change. */
    bool hasDeclaredNames = false;

    /** The indices of existing tracks that took frames of the file, each with what the frames have lost in
        its layout. The losses are for a warning. */
    std::vector<std::pair<int, TavoLosses>> filled{};
    /** Names of the file that were left out, for a warning. */
    std::vector<t_symbol*> leftOut{};
    /** The indices of tracks whose columns the file has renamed although other buffers have frames there, for
        a warning. */
    std::vector<int> renamed{};
};

/** Takes a reference to the track, which may be new, or NULL. */
TavoOwnedTrack tavoFile_hold(TavoTrack* track);

struct TavoFreeContainer
{
    void operator()(TavoContainer* container) const { tavoContainer_free(container); }
};
using TavoOwnedContainer = std::unique_ptr<TavoContainer, TavoFreeContainer>;

/** A new track of this layout. NULL when there is no memory, or the layout is larger than any file may ask
    for. */
TavoOwnedTrack tavoFile_newTrack(const TavoTrackLayout& layout);

/** A capacity for this many frames and a fifth more, at most INT_MAX. */
int tavoFile_capacityFor(int64_t numFrames);

/** The file's name with its extension: the part of the path after the last "/". */
t_symbol* tavoFile_nameOf(const char* path);
void tavoFile_setInfo(TavoTrack* track, const char* key, const t_atom& value);

// These functions apply the attributes of a message, which may be NULL, and mark them as used, so that no warning
// follows; an attribute can be asked again. `tavoFile_takeName` answers NULL when there is no name.
t_symbol* tavoFile_takeName(TavoTrackAttrs* attributes);
/** Sets the track's sample rate, sample offset and info entries. */
void tavoFile_applyAttrs(TavoTrackAttrs* attributes, TavoTrack* track);

/** Gives the new track the sample rate, the offset and the info entries of the old track that it replaces,
    except for the entry "ExternalFile", which says that the frames are in a sound file. */
void tavoFile_inheritSettings(TavoTrack* track, const TavoTrack* old);

/** Gives the columns of the target's track the names that the file or its message has for them. */
void tavoFile_nameColumns(TavoFileTarget& target, std::span<t_symbol* const> names);

void tavoFile_noteLosses(TavoFileTarget& target, int trackIndex, TavoLosses lost);
/** What frames lose that go into a track of this layout, whatever its capacity. */
TavoLosses tavoFile_findLosses(const TavoTrack* read, TavoTrackLayout layout);
/** Whether frames get another sample rate behind those of a track. */
bool tavoFile_isOtherRate(const TavoTrack* track, const TavoTrack* read);

/** A look at the track that is the target, before the file is decoded for it. */
struct TavoTargetTrack
{
    explicit TavoTargetTrack(TavoFileTarget& target);

    bool exists = false;
    int size = 0;
    double sampleRate = 0;
    double sampleOffset = 0;
    TavoTrackLayout layout;
};

/** Puts tracks into the target's container. The container is locked for writing as long as this object lives,
    and the target's indices are in range during that time. */
class TavoPlacing
{
public:
    explicit TavoPlacing(TavoFileTarget& target);

    /** The target's track, or NULL. */
    TavoTrack* track() const;

    /** Without a buffer in the target: finds it a new one, or clears the container. False without memory. */
    bool openBuffer();
    /** As openBuffer, for a single track: when appending, an only buffer without a name is used if it has no
        track of this name yet. */
    bool openBufferForTrack(t_symbol* name);
    /** Sets the target's buffer, for readers that choose their buffers themselves. */
    void useBuffer(int buffer, bool isNew);

    /** Adds a track to the target's buffer, or replaces the track of the same name there, and makes it the
        target's track. If this fails, a buffer that was made for the track is removed again. */
    TavoFileStatus addTrack(TavoTrack* read, t_symbol* name);
    /** Puts a track in place of the target's. Frames in other buffers keep their time tags and labels. */
    TavoFileStatus replaceTrack(TavoTrack* read);
    /**
        Appends the frames of `read` to the target's track, as far as there is room, with `timeShift` added to
        their time tags. The target's track gets the given layout; a capacity below 0 means as much as is
        needed. Frames that were there before are never lost. The caller commits the appended frames. Since no
        single sound file holds all the frames now, the track's entry "ExternalFile" is removed.
    */
    TavoFileStatus appendFrames(const TavoTrack* read, TavoTrackLayout layout, double timeShift);

private:
    bool open(int appended);
    int findSharedIndex(const TavoTrack* read) const;

    TavoFileTarget& target;
    // Declared before the lock, so freed after unlocking: freeing hours of sound takes a while.
    TavoOwnedTrack replaced;
    TavoWriteGuard guard;
    bool bufferIsNew = false;
    // Unnamed tracks of this file that were added before use shared indices below this one.
    int nextShared = 0;
};
