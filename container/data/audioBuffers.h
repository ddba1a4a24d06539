// The buffer~ objects that stand for a container's buffers.
//
// A container "X" may be backed by one buffer~ named "X", or by "X.1", "X.2" and so on, which is also how a
// polybuffer~ names its members. Whoever needs them holds a reference to the name; all references to one name
// share one array of the host's buffer~ references. The array only grows while it lives, so no holder takes
// anything away under another.
//
// Attaching and releasing are for the main thread. The look-ups are for any thread and real-time safe, also
// while their reference is being attached elsewhere. A buffer~ that they answer may be freed by the user:
// ask again for each use.
#pragma once

#include <max/buffers.h>

#include <atomic>
#include <cstdint>

struct AudioBufferArray;

enum AudioBufferChange : int
{
    AudioBufferOther = 0,    // a buffer~ of the family goes, for one
    AudioBufferModified = 1, // the one of the reference's current index, or with `hearsOfAll` any
    AudioBufferBound = 2     // a buffer~ of the family has come
};

/** Called on the thread of the change. It must not attach or release a reference to the same name. */
using AudioBufferCallback = void (*)(void* owner, int code);

struct AudioBufferArrayRef
{
    t_symbol* name = nullptr;
    void* owner = nullptr;
    AudioBufferCallback callback = nullptr;
    std::atomic<AudioBufferArray*> array = nullptr; // NULL: detached
    std::atomic<int32_t> currentIndex = -1;         // last asked for
    bool hearsOfAll = false;                        // of changes in every buffer~ of the family
    std::atomic<int32_t> numBuffers = 0;            // as this holder last said; 0: it hasn't
    mutable std::atomic<int32_t> lookUps = 0;       // going on now
};

/** The callback may be NULL. */
void audioBufferArrayRef_init(AudioBufferArrayRef* ref, void* owner, AudioBufferCallback callback);
/** Attaches to the family of a name; NULL releases. */
void audioBufferArrayRef_setName(AudioBufferArrayRef* ref, t_symbol* name);
/** Every attached reference is released before it goes. No callback comes afterwards. */
void audioBufferArrayRef_release(AudioBufferArrayRef* ref);

/** From now on the family has at least this many members to look for. Any thread but the audio thread. */
void audioBufferArrayRef_setNumBuffers(AudioBufferArrayRef* ref, int count);
/** What this holder set, or else the most that another one did; 1 when detached. */
int audioBufferArrayRef_getNumBuffers(const AudioBufferArrayRef* ref);

/** How many members exist, from the first on without a gap. The holders hear of the next one when it comes.
    Main thread. */
int audioBufferArrayRef_countMembers(AudioBufferArrayRef* ref);

/** The buffer~ of an index, which becomes the current one: the one named like the container, else the member.
    A member that is missing while others exist is an empty placeholder. NULL when there is none. */
t_buffer_obj* audioBufferArrayRef_getBuffer(AudioBufferArrayRef* ref, int index);
t_buffer_obj* audioBufferArrayRef_getCurrentBuffer(const AudioBufferArrayRef* ref);
/** Leaves the current index as it is. */
t_buffer_obj* audioBufferArrayRef_peekBuffer(const AudioBufferArrayRef* ref, int index);
/** A number that is another one after the buffer~ of an index has changed. */
uint32_t audioBufferArrayRef_getVersion(const AudioBufferArrayRef* ref, int index);
/** For who changes samples: never the placeholder, which all containers share. */
t_buffer_obj* audioBufferArrayRef_getWritableBuffer(AudioBufferArrayRef* ref, int index);
/** True for NULL, too. */
bool audioBufferArray_isPlaceholder(const t_buffer_obj* buffer);

/** Whether the name is a polybuffer~'s. Main thread. */
bool audioBufferArrayRef_isPolyBuffer(const AudioBufferArrayRef* ref);
/** "NAME.1" for index 0. */
t_symbol* audioBufferArray_memberName(const t_symbol* name, int index);
