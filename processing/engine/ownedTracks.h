// The output tracks that a box makes: one in each buffer, with the shape of the results.
//
// The box must never reshape or remove a track that the user has made, though both may have the same name. So
// it marks its own tracks with a note, which goes along when a buffer is copied or a track is replaced.
#pragma once

#include "processing/engine/shape.h"

#include <atomic>
#include <map>
#include <utility>

/** When an output track gets the shape, rate and offset of the data that are written to it. */
enum class VuroShaping
{
    IfEmpty, // for a set-up: a track keeps its frames until a run replaces them
    Always   // for the beginning of a run
};

/** The output tracks of one box. The caller of these functions must hold the container's lock, and for
    `setup` and `removeFrom` hold it for writing. */
class VuroOwnedTracks
{
public:
    /** Returns the output track of a buffer, which is made or reshaped if necessary. NULL if memory runs out,
        or if the name is predefined. `isShaped` becomes false if reshaping is left to the beginning of the
        run. */
    TavoTrack* setup(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames, VuroShaping shaping,
                     bool* isShaped);
    bool owns(const TavoTrack* track) const { return getNote(track) == Own; }
    /** Removes the box's tracks from the container. If the user has frames in other tracks of this index, the
        box's tracks are only cleared. Returns false if the box has no tracks with this name. */
    bool removeFrom(TavoContainer* container, t_symbol* name);

    /** Notes the empty tracks that the container has made for new buffers. Without that, the box would take
        them for the user's once all other buffers are gone. */
    void noteNewBuffers(const TavoContainer* container, t_symbol* name);
    /** Leaves the box's tracks to another box that writes into them. */
    void passTo(VuroOwnedTracks& heir, const TavoContainer* container, t_symbol* name);

    /** The index of a new or changed track, of which the container's listeners have to be notified, or -1. */
    std::atomic<int> changed = -1;

private:
    /** What the box has noted about a track. */
    enum Note
    {
        None,
        Own,
        CameAlong // an empty track in another buffer, which the user may fill before a run does
    };

    Note getNote(const TavoTrack* track) const;
    void setNote(TavoTrack* track, Note note);
    bool hasMade(const TavoContainer* container, int index);
    bool hasNames(const TavoContainer* container, int index, const VuroOutputShape& shape) const;
    TavoTrack* make(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames);
    TavoTrack* reshape(TavoContainer* container, TavoTrack* track, const VuroOutputShape& shape, int frames);
    bool nameColumns(TavoContainer* container, int index, const VuroOutputShape& shape, VuroShaping shaping);

    static inline int numBoxes = 0;
    const int box = ++numBoxes; // the key of the notes
    // The last index for which `hasMade` found no note, so that it isn't searched again before new tracks
    // arrive: its first track, and the container's count of arrivals.
    std::pair<const TavoTrack*, int64_t> notMade;
    std::map<t_symbol*, std::vector<t_symbol*>> namesGiven; // the column names, by the output's name
};
