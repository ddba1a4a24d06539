// The package's own live objects.
//
// A symbol, a notification or a track's listener may still hold a pointer to an object that is gone. The host has no
// way to ask whether it is, so the new and free routines of our classes enter and leave this set, and whoever comes
// by an old pointer looks it up here before touching it. An object leaves the set first of all when it is freed; it
// then waits for those who hold it through a TavoLiveObject.
#pragma once

#include <cstdint>

void tavoLive_add(void* object);
/** Waits until no other thread works with the object. */
void tavoLive_remove(void* object);
bool tavoLive_contains(const void* object);
/** A number that only this object ever has, or 0 when it is gone: for pointers that are kept, since memory is used again. */
uint64_t tavoLive_number(const void* object);

/** Keeps an object from being freed as long as it lives; false when the object is gone. Any thread, briefly. */
class TavoLiveObject
{
public:
    explicit TavoLiveObject(const void* object);
    ~TavoLiveObject();
    TavoLiveObject(const TavoLiveObject&) = delete;
    TavoLiveObject& operator=(const TavoLiveObject&) = delete;
    explicit operator bool() const { return live; }

private:
    bool live;
};
