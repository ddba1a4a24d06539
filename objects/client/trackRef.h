// A counted reference to a track: copies keep the track alive, and the last one that is destroyed may free
// it. So a real-time thread may use a reference, but must never destroy one.
#pragma once

#include "core/track/record.h"

#include <utility>

class TavoTrackRef
{
public:
    TavoTrackRef() = default;
    /** Retains the track; NULL is allowed. */
    explicit TavoTrackRef(TavoTrack* held) : track(held)
    {
        if (track) tavoTrack_retain(track);
    }
    ~TavoTrackRef()
    {
        if (track) tavoTrack_release(track);
    }

    TavoTrackRef(const TavoTrackRef& other) : TavoTrackRef(other.track) {}
    TavoTrackRef(TavoTrackRef&& other) noexcept : track(std::exchange(other.track, nullptr)) {}
    TavoTrackRef& operator=(TavoTrackRef other) noexcept
    {
        std::swap(track, other.track);
        return *this;
    }

    TavoTrack* get() const { return track; }
    TavoTrack* operator->() const { return track; }
    explicit operator bool() const { return track; }

private:
    TavoTrack* track = nullptr;
};
