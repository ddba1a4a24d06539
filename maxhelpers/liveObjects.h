// The package's own live objects.
//
// A symbol, a notification or a track's listener may still hold a pointer to an object that is gone. The host
// has no way to ask whether it is, so the new and free routines of our classes enter and leave this set, and
// whoever comes by an old pointer looks it up here before touching it. An object leaves the set first of all
// when it is freed; it then waits for those who hold it through a TavoLiveObject.
#pragma once

#include <cstdint>

void tavoLive_add(void* object);
/** Waits until no other thread works with the object. */
void tavoLive_remove(void* object);
bool tavoLive_contains(const void* object);

/** A pointer to an object that may go meanwhile: while others are called, or while a message waits. It isn't
    taken in by a new object in the same place. */
class TavoWeakObject
{
public:
    explicit TavoWeakObject(const void* x);
    /** Whether the object is still there. */
    explicit operator bool() const;

private:
    const void* object;
    uint64_t number; // that only this object ever has; 0: it was gone already
};

/** Keeps an object from being freed as long as it lives; false when the object is gone. Any thread,
    briefly. An audio thread doesn't wait: while any object is being made or freed, it gets false. */
class TavoLiveObject
{
public:
    explicit TavoLiveObject(const void* object);
    ~TavoLiveObject();
    TavoLiveObject(const TavoLiveObject&) = delete;
    TavoLiveObject& operator=(const TavoLiveObject&) = delete;
    explicit operator bool() const { return live; }

private:
    bool locked = true;
    bool live;
};
