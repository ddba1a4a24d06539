// Extra elements: data that a frame holds besides numbers, such as a label.
//
// A label is a symbol. Every other type of element is registered with a record of callbacks. A track holds a
// pointer-sized value for each element and doesn't know what it means: it calls the type's callbacks when
// elements are inserted, removed or copied. Counts and indices are in elements: frames times elements a
// frame. Types are never removed. Types are registered by one thread at a time; any thread may look them up.
#pragma once

#include "core/track/record.h"

/** Any callback may be NULL: elements are then shifted and cleared as plain values, and not copied. */
struct TavoExtraTypeCallbacks
{
    void (*createUserData)(void** userData, TavoTrack* track);
    void (*freeUserData)(void* userData);
    void (*copyUserData)(void* dst, void* src);
    void (*unused)();
    long (*message)(void* userData, t_symbol* selector, int argc, t_atom* argv);
    void (*initElements)(void* userData, void** elements, int count);
    void (*freeElements)(void* userData, void** elements, int count);
    /** delta > 0 inserts elements at `from`, delta < 0 removes those just before it. The elements behind
        move. moveElements is called by tavoTrack_moveFrames only. */
    void (*shiftElements)(void* userData, void** elements, int from, int delta, int lock);
    void (*moveElements)(void* userData, void** elements, int to, int from, int count);
    /**
        Both element pointers point to the first element concerned. Without a source the elements are cleared.
    */
    void (*copyElements)(void* dstUserData, void** dst, int dstIndex, void* srcUserData, void** src,
                         int srcIndex, int count);
    void (*elementToText)(void* userData, void* element, char* text, int textSize);
    long (*elementFromText)(void* userData, void* element, const char* text);
};
static_assert(sizeof(TavoExtraTypeCallbacks) == 96);

/** What tavoType_add answers when there is no room for another type. Valid ids of registered types are
    higher. */
constexpr int TavoExtraTypesFull = 256;

/** Registers a type and answers its id, from 257. `recordSize` is the size of the caller's record, which may
    be shorter or longer than TavoExtraTypeCallbacks: other externals may be built with another version of
    it. */
int tavoType_add(t_symbol* name, const TavoExtraTypeCallbacks* callbacks, int recordSize);

/** NULL for an unknown id. */
t_symbol* tavoType_getName(int id);

/** -1 for an unknown name. */
int tavoType_getId(t_symbol* name);

/** The callbacks of a registered type, or NULL for none, labels and unknown ids. */
const TavoExtraTypeCallbacks* tavoType_getCallbacks(int id);

void* tavoTrack_getUserData(const TavoTrack* track);

/** Sends a message to the track's extra type. Frame numbers that the type needs are among the atoms. */
long tavoTrack_sendExtraMessage(TavoTrack* track, int frame, t_symbol* selector, int argc, t_atom* argv);

/** A frame's element as a symbol, or NULL when there is none. An index beyond the track means its first or
    last frame. */
t_symbol* tavoTrack_getExtraSym(const TavoTrack* track, int frame);

/** Sets a frame's element from a symbol. An index beyond the track means its first or last frame. */
long tavoTrack_setExtraFromAtom(TavoTrack* track, int frame, t_symbol* symbol);

/** Whether elements can be written as symbols and read back. */
bool tavoTrack_hasSymbolicExtra(const TavoTrack* track);
