// Extra elements: what a track keeps a frame besides numbers.
//
// A label is a symbol. Every other type is registered with a record of callbacks; a track holds one
// pointer-sized value an element and never looks inside, it calls the type when elements are opened, closed
// or copied. Counts and indices are in elements: frames times elements a frame. Types are never
// removed. Registering is for one thread at a time; looking up is for all.
#pragma once

#include "core/track/record.h"

/**
    Any callback may be missing: elements are then shifted and cleared as plain values, and not copied.
*/
struct TavoExtraTypeCallbacks
{
    void (*createUserData)(void** userData, TavoTrack* track);
    void (*freeUserData)(void* userData);
    void (*copyUserData)(void* dst, void* src);
    void (*unused)();
    long (*message)(void* userData, t_symbol* selector, int argc, t_atom* argv);
    void (*initElements)(void* userData, void** elements, int count);
    void (*freeElements)(void* userData, void** elements, int count);
    /** delta > 0 opens elements at `from`, delta < 0 closes those just before it; what follows moves. */
    void (*shiftElements)(void* userData, void** elements, int from, int delta, int lock);
    void (*moveElements)(void* userData, void** elements, int to, int from, int count); // never called
    /**
        Both element pointers point to the first element concerned. Without a source the elements are cleared.
    */
    void (*copyElements)(void* dstUserData, void** dst, int dstIndex, void* srcUserData, void** src,
                         int srcIndex, int count);
    void (*elementToText)(void* userData, void* element, char* text, int textSize);
    long (*elementFromText)(void* userData, void* element, const char* text);
};
static_assert(sizeof(TavoExtraTypeCallbacks) == 96);

/** What registering answers when there is no room; no valid type. Registered types lie above it. */
constexpr int TavoExtraTypesFull = 256;

/**
    The new type's id, from 257. The record may be shorter or longer than ours: other externals bring theirs.
*/
int tavoType_add(t_symbol* name, const TavoExtraTypeCallbacks* callbacks, int recordSize);

/** NULL for an unknown id. */
t_symbol* tavoType_getName(int id);

/** -1 for an unknown name. */
int tavoType_getId(t_symbol* name);

/** The callbacks of a registered type, or NULL for none, labels and unknown ids. */
const TavoExtraTypeCallbacks* tavoType_getCallbacks(int id);

void* tavoTrack_getUserData(const TavoTrack* track);

/** Hands a message to the track's extra type. The frame numbers it needs stand among its atoms. */
long tavoTrack_sendExtraMessage(TavoTrack* track, int frame, t_symbol* selector, int argc, t_atom* argv);

/** A frame's element as a symbol, the frame clamped to the track; NULL when there is none. */
t_symbol* tavoTrack_getExtraSym(const TavoTrack* track, int frame);

/** Sets a frame's element from a symbol, the frame clamped to the track. */
long tavoTrack_setExtraFromAtom(TavoTrack* track, int frame, t_symbol* symbol);

/** Whether elements can be written as symbols and read back. */
bool tavoTrack_hasSymbolicExtra(const TavoTrack* track);
