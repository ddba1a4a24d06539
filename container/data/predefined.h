// Predefined tracks: those that objects declare they need in a container.
//
// A declaration is a set of track attributes with an index below 64, a name, or both. The data object sees to
// it that every buffer has such a track, and makes it again after the container was cleared or read. Those
// with an index stand at the front in one run without gaps; messages refuse to move, rename or remove them.
//
// A registered set stays its owner's, who undefines it before freeing it. It keeps the index that it was
// registered with; its name and all else count as they are when they are needed. The functions that ask may
// be called with the container locked, all others without. Events are sent when every lock is free again.
#pragma once

#include "container/data/maxTavo.h"

constexpr int TavoMaxPredefTracks = 64;
/** The result for a declaration that collides with another one, or isn't known. */
constexpr int TavoPredefConflict = -6;

/** What an index and a name are taken by. */
enum TavoPredefStatus : int
{
    TavoPredefIndex = 1,
    TavoPredefName = 2,
    TavoPredefSame = 4 // both by one set
};

/** Registers a set in place of those of its index or name. Its track comes soon, on the main thread. */
void maxTavo_predefTrack(MaxTavo* data, TavoTrackAttrs* set);
/** The same for a set made with `new` and initialised, which the data object frees. */
void maxTavo_adoptPredefTrack(MaxTavo* data, TavoTrackAttrs* set);
/** Ends a registration and removes its track, with those behind it in the run that hold no frames. A set that
    isn't registered changes nothing: a container that loses its name drops all by itself. */
void maxTavo_undefTrack(MaxTavo* data, const TavoTrackAttrs* set);
/** Ends all, and leaves the tracks that hold frames to the container. */
void maxTavo_undefAllTracks(MaxTavo* data);

/** TavoPredefStatus flags. The index may be -1, the name NULL. */
int maxTavo_getPredefStatus(MaxTavo* data, int index, const t_symbol* name);
/** Whether a box has declared a track of that name, which no client's new track may replace. */
bool maxTavo_isNameOfBox(MaxTavo* data, const t_symbol* name);
/** Whether the track at an index of the container, which is locked, is predefined by its place or name. */
bool maxTavo_isPredefTrack(MaxTavo* data, int index);
/** How many tracks at the front are predefined. */
int maxTavo_getPredefRun(MaxTavo* data);
/** The set of a name, or else the nameless one of an index; NULL when there is none. */
TavoTrackAttrs* maxTavo_findPredefTrack(MaxTavo* data, int index, const t_symbol* name);
/** Its info entry "gui", or the empty symbol. */
t_symbol* maxTavo_getPredefTrackGui(MaxTavo* data, int index, const t_symbol* name);

/** Makes every registered track, or brings it into its declared form. False without memory. Main thread. */
bool maxTavo_createPredefTracks(MaxTavo* data, bool notify);
/** The same for a container that has no tracks, as after its last buffer was taken away. */
void maxTavo_restorePredefTracks(MaxTavo* data);
/** The same for one track, by the registered set itself after it changed, or by another that differs from it.
    0, -2 without memory, or TavoPredefConflict when there is nothing to do. */
int maxTavo_applyPredefTrack(MaxTavo* data, TavoTrackAttrs* set);
/** Gives the predefined tracks of a new buffer their declared sizes. The container is locked for writing. */
void maxTavo_applyPredefSizes(MaxTavo* data, int buffer);

// For the data object's new and free routines.
void maxTavo_initPredefTracks(MaxTavo* data);
void maxTavo_freePredefTracks(MaxTavo* data);
