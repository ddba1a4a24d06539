// Keeps a list of the package's objects that exist, so that old pointers can be checked.
//
// A symbol, a notification or a track's listener may still hold a pointer to an object that has been freed,
// and the host has no function to check such a pointer. So the new and free routines of our classes add and
// remove their object here, and whoever uses an old pointer first checks that the object is in the list. A
// free routine removes its object before anything else, and waits for the threads that are still using it
// through a TavoLiveObject.
#pragma once

#include <cstdint>

void tavoLive_add(void* object);
/** Removes the object, after waiting until no other thread uses it through a TavoLiveObject. */
void tavoLive_remove(void* object);
bool tavoLive_contains(const void* object);

/** A pointer that tells whether its object still exists. It is for objects that may be freed in the meantime:
    while other objects are called, or while a message waits in a queue. A new object at the same address
    isn't taken for the old one. */
class TavoWeakObject
{
public:
    explicit TavoWeakObject(const void* x);
    /** Whether the object is still there. */
    explicit operator bool() const;

private:
    const void* object;
    uint64_t number; // a number that no other object ever gets; 0 when the object was freed already
};

/** Keeps an object from being freed as long as this guard lives; false when the object is gone already. Any
    thread may use it, for a short time. An audio thread never waits here: if any object is being made or
    freed at that moment, its guard is false. */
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
