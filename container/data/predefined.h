// Predefined tracks: tracks that an object needs in a container and has declared.
//
// A declaration is a set of track attributes with an index below 64, a name, or both. The data object makes
// such a track in every buffer, and makes it again after the container was cleared or read from a file.
// Predefined tracks with an index are the first tracks of the container, without gaps: the "run". Messages
// refuse to move, rename or remove them.
//
// A registered set belongs to its owner, which must undefine it before it frees it. Changes to the set have
// an effect the next time that it is used, except for the index: that of the registration stays. Queries
// (get, is, find) may be called with the container locked, all other functions without. Events are sent after
// all locks have been released.
#pragma once

#include "container/data/maxTavo.h"

constexpr int TavoMaxPredefTracks = 64;
/** The result when a declaration collides with another one, or isn't registered. */
constexpr int TavoPredefConflict = -6;

/** Flags that tell whether an index or a name belongs to a declaration. */
enum TavoPredefStatus : int
{
    TavoPredefIndex = 1,
    TavoPredefName = 2,
    TavoPredefSame = 4 // both belong to the same one
};

/** Registers a set. It replaces registered sets with the same index or name. The track is made soon, on the
    main thread. */
void maxTavo_predefTrack(MaxTavo* data, TavoTrackAttrs* set);
/** Registers a set that was made with `new` and initialised. The data object owns and frees it. */
void maxTavo_adoptPredefTrack(MaxTavo* data, TavoTrackAttrs* set);
/** Ends a registration and removes its track, with tracks behind it in the run that hold no frames. A track
    that was there with frames before it was declared stays. Does nothing when the set isn't registered: a
    container that loses its name ends all registrations itself. */
void maxTavo_undefTrack(MaxTavo* data, const TavoTrackAttrs* set);
/** Ends all registrations. Tracks that hold frames stay in the container. */
void maxTavo_undefAllTracks(MaxTavo* data);

/** TavoPredefStatus flags. The index may be -1, the name NULL. */
int maxTavo_getPredefStatus(MaxTavo* data, int index, const t_symbol* name);
/** Whether a box has declared a track of that name, which no client's new track may replace. */
bool maxTavo_isNameOfBox(MaxTavo* data, const t_symbol* name);
/** Whether the track at an index of the container, which is locked, is predefined by its place or name. */
bool maxTavo_isPredefTrack(MaxTavo* data, int index);
/** Whether a box has declared the track at an index: clients must not rename or remove such a track. */
bool maxTavo_isTrackOfBox(MaxTavo* data, int index);
/** Whether the track at an index of the container, which is locked, is removed with its registration. */
bool maxTavo_goesWithPredef(MaxTavo* data, int index);
/** Called when a file was read into the track at an index of the container, which is locked: its frames are
    the user's data, so the track stays when its registration ends. */
void maxTavo_keepPredefTrack(MaxTavo* data, int index);
/** Called when another object's declaration of a track was refused because the track is registered already:
    the object uses it, too, so the track stays when the registration ends. */
void maxTavo_sharePredefTrack(MaxTavo* data, const TavoTrackAttrs* set);
/** Called when an opening patch brings back a track that a registration had made: if the patch makes the same
    registration again, the track is removed with it, as before. */
void maxTavo_notePredefRestored(MaxTavo* data, const t_symbol* name, int index);
/** How many tracks at the front are predefined. */
int maxTavo_getPredefRun(MaxTavo* data);
/** The registered set with a name, or else the set without a name at an index. NULL when there is none. */
TavoTrackAttrs* maxTavo_findPredefTrack(MaxTavo* data, int index, const t_symbol* name);
/** The info entry "gui" of that set, or the empty symbol. */
t_symbol* maxTavo_getPredefTrackGui(MaxTavo* data, int index, const t_symbol* name);

/** Makes all predefined tracks, or gives existing ones their declared layout. False when out of memory. Main
    thread. */
bool maxTavo_createPredefTracks(MaxTavo* data, bool notify);
/** Makes the predefined tracks again if the container has no tracks, as after its last buffer was removed. */
void maxTavo_restorePredefTracks(MaxTavo* data);
/** Gives one predefined track its declared layout. `set` is the registered set after a change, or another set
    that differs from it. Answers 0, -2 when out of memory, or TavoPredefConflict when there is nothing to
    do. */
int maxTavo_applyPredefTrack(MaxTavo* data, TavoTrackAttrs* set);
/** Gives the predefined tracks of new buffers, from the first of them on, their declared layout and size. The
    container is locked for writing. */
void maxTavo_formNewBuffers(MaxTavo* data, int first, int count = 1);
/** Removes buffers at the end or adds new ones with their predefined tracks. Answers how many buffers there
    are then, which is less than `count` when memory runs out. The container is locked for writing. */
int maxTavo_setNumBuffers(MaxTavo* data, int count);

// For the data object's new and free routines.
void maxTavo_initPredefTracks(MaxTavo* data);
void maxTavo_freePredefTracks(MaxTavo* data);
