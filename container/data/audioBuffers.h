// The buffer~ objects that stand for a container's buffers.
//
// The sound of a container "X" may be in one buffer~ named "X", or in "X.1", "X.2" and so on, one for each of
// its buffers: the "members" of the "family" X. A polybuffer~ names its members in the same way. An object
// that needs them holds an AudioBufferArrayRef to the name. All references to one name share an array of the
// host's buffer~ references, which only grows while it exists.
//
// References are attached and released on the main thread. Any thread may look buffer~ objects up, which is
// real-time safe, also while the reference is being attached to another name. The user may free a buffer~ at
// any time: look it up again for each use.
#pragma once

#include <max/buffers.h>

#include <atomic>
#include <cstdint>

struct AudioBufferArray;

enum AudioBufferChange : int
{
    AudioBufferOther = 0,    // any other change, for example that a buffer~ of the family is freed
    AudioBufferModified = 1, // samples have changed, at the current index or, with `hearsOfAll`, at any
    AudioBufferBound = 2     // a new buffer~ of the family has been made
};

/** Called on the thread that made the change. Must not attach or release a reference to the same name. */
using AudioBufferCallback = void (*)(void* owner, int code);

struct AudioBufferArrayRef
{
    t_symbol* name = nullptr;
    void* owner = nullptr;
    AudioBufferCallback callback = nullptr;
    std::atomic<AudioBufferArray*> array = nullptr; // NULL: detached
    std::atomic<int32_t> currentIndex = -1;         // of the last call of getBuffer
    bool hearsOfAll = false;                        // report changes at every index
    std::atomic<int32_t> numBuffers = 0;            // as set for this reference; 0: not set
    mutable std::atomic<int32_t> lookUps = 0;       // how many are running now
};

/** The callback may be NULL. */
void audioBufferArrayRef_init(AudioBufferArrayRef* ref, void* owner, AudioBufferCallback callback);
/** Attaches the reference to the family of a name. NULL releases it. */
void audioBufferArrayRef_setName(AudioBufferArrayRef* ref, t_symbol* name);
/** Call this for every attached reference before its memory is freed. The callback isn't called
    afterwards. */
void audioBufferArrayRef_release(AudioBufferArrayRef* ref);

/** Tells how many members to look for. May be called on any thread but the audio thread. */
void audioBufferArrayRef_setNumBuffers(AudioBufferArrayRef* ref, int count);
/** The number that was set for this reference, or else the highest one of all references to the family. 1
    when detached. */
int audioBufferArrayRef_getNumBuffers(const AudioBufferArrayRef* ref);

/** How many members exist, counted from the first up to a gap. The callbacks are called when the next member
    is made. Main thread. */
int audioBufferArrayRef_countMembers(AudioBufferArrayRef* ref);

/** The buffer~ for a buffer of the container, whose index becomes the reference's current index. It is the
    buffer~ that is named like the container, or else the member. For a member that is missing while others
    exist, this is an empty placeholder. NULL when the family has no buffer~. */
t_buffer_obj* audioBufferArrayRef_getBuffer(AudioBufferArrayRef* ref, int index);
t_buffer_obj* audioBufferArrayRef_getCurrentBuffer(const AudioBufferArrayRef* ref);
/** Answers the same buffer~, but doesn't change the current index. */
t_buffer_obj* audioBufferArrayRef_peekBuffer(const AudioBufferArrayRef* ref, int index);
/** Changes whenever the samples of the buffer~ at an index have changed. */
uint32_t audioBufferArrayRef_getVersion(const AudioBufferArrayRef* ref, int index);
/** The buffer~ for callers that change its samples: NULL in place of the placeholder, which all containers
    share. */
t_buffer_obj* audioBufferArrayRef_getWritableBuffer(AudioBufferArrayRef* ref, int index);
/** Whether this is the placeholder or NULL. */
bool audioBufferArray_isPlaceholder(const t_buffer_obj* buffer);

/** Whether there is a polybuffer~ of this name. Main thread. */
bool audioBufferArrayRef_isPolyBuffer(const AudioBufferArrayRef* ref);
/** The name of a member: "NAME.1" for index 0. */
t_symbol* audioBufferArray_memberName(const t_symbol* name, int index);
