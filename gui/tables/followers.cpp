// Finding selected frames again after others were inserted or removed, or have left a ring.
//
// Commits come on any thread, also on a recorder's, which must not wait. So each insertion and removal goes into a
// short log, and the frames take these steps when a view asks for them. A commit names only the latest of its
// ranges. When that doesn't explain the track's new size, frames are found by their times, and count as gone where
// these don't tell. A track that is cleared and filled anew, as patches do for new results, keeps its selected indices.

#include "core/track/gate.h"
#include "core/track/listeners.h"
#include "gui/tables/access.h"
#include "gui/tables/watches.h"

#include <array>
#include <cmath>
#include <mutex>

namespace {

class TrackFollower final : public FrameFollower
{
public:
    explicit TrackFollower(WexaData followed)
        : data(followed), track(trackOf(data)), size(track->size), framesGone(countFramesGone())
    {
        tavoTrack_addListener(track, this, &committed);
    }
    ~TrackFollower() override { tavoTrack_removeListener(track, this); }

    bool follow(std::vector<int>& frames) override
    {
        const TrackRead now(data);
        const std::lock_guard turn(logGuard);
        const int64_t goneBefore = framesGone;
        framesGone = countFramesGone();
        const bool isLost = lost.exchange(false);
        const bool haveMoved = isLost || numSteps > 0 || framesGone != goneBefore;
        if (isLost)
            frames = frames == known ? findByTime(now) : std::vector<int>();
        else if (haveMoved)
            for (int& frame : frames) frame = find(frame, goneBefore);
        std::erase(frames, nowhere);
        numSteps = 0;
        remember(frames, now);
        return haveMoved;
    }

private:
    static constexpr int nowhere = -1;

    struct Step
    {
        int64_t framesGone; // that had left the ring by then
        int from, count;    // below 0 for frames that were removed
    };

    int64_t countFramesGone() const { return tavoTrack_getRingPlace(track).framesGone; }

    int find(int64_t frame, int64_t goneBefore) const
    {
        for (int i = 0; i < numSteps; ++i) {
            const Step& step = log[size_t(i)];
            frame -= step.framesGone - std::exchange(goneBefore, step.framesGone);
            if (frame < 0) return nowhere;
            if (frame < step.from) continue;
            frame += step.count;
            if (frame < step.from) return nowhere;
        }
        frame -= framesGone - goneBefore;
        return frame < 0 ? nowhere : int(frame);
    }

    void remember(const std::vector<int>& frames, const FrameData& now)
    {
        known = frames;
        times.clear();
        if (!now.timeTags) return;
        for (const int frame : frames) {
            const double time = now.has(frame) ? now.time(frame) : NAN;
            const bool isShared = (now.has(frame - 1) && now.time(frame - 1) == time) ||
                                  (now.has(frame + 1) && now.time(frame + 1) == time);
            times.push_back(isShared ? NAN : time);
        }
    }

    std::vector<int> findByTime(const FrameData& now) const
    {
        std::vector<int> found;
        for (const double time : times) {
            const int first = std::isfinite(time) ? now.firstAtOrAfter(time) : 0;
            const bool isOnlyOne = std::isfinite(time) && now.firstAfter(time) == first + 1;
            found.push_back(isOnlyOne ? first : nowhere);
        }
        return found;
    }

    static void committed(void* follower, TavoTrack*, int, int, uint32_t flags)
    {
        static_cast<TrackFollower*>(follower)->note(flags);
    }

    void note(uint32_t flags)
    {
        constexpr uint32_t replaced = TavoTrackCleared | TavoTrackRecordingRestarted | TavoTrackOutputSwapped;
        constexpr uint32_t moved = TavoTrackFramesInserted | TavoTrackFramesRemoved;
        const int growth = track->size - size.exchange(track->size);
        if ((flags & (replaced | moved)) == 0) return;
        // Frames that only got new times keep the selected indices: a patch names them by these.
        if ((flags & moved) == moved && growth == 0) return;

        const std::unique_lock turn(logGuard, std::try_to_lock);
        if (turn && (flags & replaced) != 0) {
            numSteps = 0;
            framesGone = countFramesGone();
            lost = false;
            return;
        }
        const int sign = (flags & TavoTrackFramesRemoved) != 0 ? -1 : 1;
        const bool isExplained =
            (flags & moved) != moved && growth != 0 && growth == sign * track->changedCount;
        if (turn && isExplained && numSteps < int(log.size()))
            log[size_t(numSteps++)] = {countFramesGone(), track->changedFrom, growth};
        else
            lost = true;
    }

    const WexaData data;
    TavoTrack* const track;
    std::atomic<int> size; // at the latest commit
    std::atomic<bool> lost = false;

    std::mutex logGuard;
    std::array<Step, 256> log;
    int numSteps = 0;
    int64_t framesGone; // at the latest call

    std::vector<int> known;    // the frames of the latest call
    std::vector<double> times; // theirs, or NaN where several frames share one
};

}

std::unique_ptr<FrameFollower> itavo_followFrames(WexaData data)
{
    return data.track ? std::make_unique<TrackFollower>(data) : nullptr;
}
