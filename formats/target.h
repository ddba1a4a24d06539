// Where in a container a file goes, and the steps that put it there.
//
// A reader decodes its file into tracks that nobody else knows, and takes the container lock only to put them
// in: players and recorders never wait for a disk, and a file that is refused changes nothing. So whoever
// calls a reader holds no lock of the container, and what a reader saw of it before may be out of date.
#pragma once

#include "core/container/record.h"
#include "core/track/losses.h"
#include "formats/fileStatus.h"

#include <memory>
#include <utility>
#include <vector>

struct TavoTrackAttrs;

/** Indices count from 0, and one too large means the last. A reader of single tracks leaves the place of
    its (last) track in them. */
struct TavoFileTarget
{
    TavoContainer* container;
    int buffer = -1;       // below 0: the whole container, or when appending a new buffer
    int trackIndex = -1;   // below 0, and always without a buffer: new tracks
    bool append = false;   // to what is there, not in its place
    bool perTrack = false; // appended by track, not by buffer
    /** Thousands of files may follow: unnamed tracks share the indices of those in other buffers, and a track
        that is appended to grows in large steps. */
    bool isOneOfMany = false;

    /** What frames of the file have lost in the layouts of tracks that are there, by their indices. A reader leaves
        it for a warning. */
    std::vector<std::pair<int, TavoLosses>> lost{};
};

struct TavoReleaseTrack
{
    void operator()(TavoTrack* track) const { tavoTrack_release(track); }
};
using TavoHeldTrack = std::unique_ptr<TavoTrack, TavoReleaseTrack>;
/** A reference to the track, which may be a new one or NULL. */
TavoHeldTrack tavoFile_hold(TavoTrack* track);

struct TavoFreeContainer
{
    void operator()(TavoContainer* container) const { tavoContainer_free(container); }
};
using TavoOwnedContainer = std::unique_ptr<TavoContainer, TavoFreeContainer>;

/** NULL without memory, and for more than any file may ask for. */
TavoHeldTrack tavoFile_newTrack(const TavoTrackLayout& layout);

/** Room for this many frames and a fifth more; the largest number when no track has that much. */
int tavoFile_capacityFor(int64_t numFrames);

/** What stands behind the path's last "/". */
t_symbol* tavoFile_nameOf(const char* path);
void tavoFile_setInfo(TavoTrack* track, const char* key, const t_atom& value);

// What a message's attributes, which may be NULL, say of a track. Asking for one consumes it.
t_symbol* tavoFile_takeName(TavoTrackAttrs* attributes);
/** Sample rate, sample offset and info. */
void tavoFile_applyAttrs(TavoTrackAttrs* attributes, TavoTrack* track);

/** Rate, offset and info of the track that it replaces, but for the mark that a file holds its frames. */
void tavoFile_inheritSettings(TavoTrack* track, const TavoTrack* old);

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
    TavoTrackLayout layout;
};

/** The container, locked for writing as long as this lives. The target's indices are in range meanwhile. */
class TavoPlacing
{
public:
    explicit TavoPlacing(TavoFileTarget& target);

    /** The target's track, or NULL. */
    TavoTrack* track() const;

    /** Without a buffer in the target: finds it a new one, or clears the container. False without memory. */
    bool openBuffer();
    /** The same for one track, for which the first buffer will do as long as the name is new. */
    bool openBufferForTrack(t_symbol* name);
    /** For a reader that finds its buffers itself. */
    void useBuffer(int buffer, bool isNew);

    /** Adds a track to the buffer, in place of the one of its name, and makes it the target. When that fails,
        a buffer that was made for it goes again. */
    TavoFileStatus addTrack(TavoTrack* read, t_symbol* name);
    /** Puts a track in place of the target's. Frames in other buffers keep their time tags and labels. */
    TavoFileStatus replaceTrack(TavoTrack* read);
    /**
        Appends the frames of a track to the target's, as far as there is room; their time tags get the shift.
        The layout is the one that the target gets, its capacity below 0 for as much as is needed. No frame
        that was there is lost. No file holds them all any more. The caller commits.
    */
    TavoFileStatus appendFrames(const TavoTrack* read, TavoTrackLayout layout, double timeShift);

private:
    bool open(int appended);
    int findSharedIndex(const TavoTrack* read) const;

    TavoFileTarget& target;
    TavoHeldTrack replaced; // freed after the lock is given back: that takes a while for hours of sound
    TavoWriteGuard guard;
    bool bufferIsNew = false;
    int nextShared = 0; // the file's earlier tracks have the shared indices before this one
};
