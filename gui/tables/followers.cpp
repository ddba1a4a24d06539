// Finding selected frames again after others were inserted or removed, have left a ring, or were given other places
// by new times.
//
// Commits come on any thread, also on a recorder's, which must not wait. So each insertion, removal and move goes into
// a short log, and the frames take these steps when a view asks for them. When a commit doesn't tell what it has done
// to the order, frames are found by their times, and count as gone where these don't tell. A track that is cleared and
// filled anew, as patches do for new results, keeps its selected indices.

#include "core/container/record.h"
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
        : data(followed), track(trackOf(data)), arrivals(track->owner ? track->owner->arrivals : 0),
          framesGone(countFramesGone())
    {
        tavoTrack_addListener(track, this, &committed);
    }
    ~TrackFollower() override { tavoTrack_removeListener(track, this); }

    bool follow(std::vector<int>& frames, FollowMoves moves) override
    {
        const TrackRead now(data);
        const std::lock_guard turn(logGuard);
        const int64_t goneBefore = framesGone;
        framesGone = countFramesGone();
        const bool isLost = lost.exchange(false);
        const bool haveMoved = isLost || numSteps > 0 || framesGone != goneBefore;
        if (frames != known) moves = FollowMoves::no;
        if (isLost)
            frames = frames == known ? findByTime(now) : std::vector<int>();
        else if (haveMoved)
            for (int& frame : frames) frame = find(frame, goneBefore, moves);
        std::erase(frames, nowhere);
        numSteps = 0;
        remember(frames, now);
        return haveMoved;
    }

    void followPlaces(std::span<double> places) override
    {
        const TrackRead now(data);
        const std::lock_guard turn(logGuard);
        const int64_t goneBefore = std::exchange(framesGone, countFramesGone());
        if (lost.exchange(false)) numSteps = 0; // frames that a ring has dropped are counted all the same
        for (double& place : places)
            if (place >= 0) place = findPlace(place, goneBefore);
        numSteps = 0;
    }

    /** A track that was in the container before this follower is another take, which has moved into the same
        place. A track that came later was made to replace the followed one. */
    bool goesOnIn(const void* other) const override
    {
        return !track->owner && static_cast<const TavoTrack*>(other)->arrival > arrivals;
    }

private:
    static constexpr int nowhere = -1;

    struct Step
    {
        TavoFrameOrder order; // inserted, removed or moved
        int64_t framesGone;   // that had left the ring by then
        int from;
        int other; // how many were inserted or removed, or where the moved one went
    };

    int64_t countFramesGone() const { return tavoTrack_getRingPlace(track).framesGone; }

    int find(int64_t frame, int64_t goneBefore, FollowMoves moves) const
    {
        for (int i = 0; i < numSteps; ++i) {
            const Step& step = log[size_t(i)];
            frame -= step.framesGone - std::exchange(goneBefore, step.framesGone);
            if (frame < 0) return nowhere;
            frame = after(step, frame, moves);
            if (frame < 0) return nowhere;
        }
        frame -= framesGone - goneBefore;
        return frame < 0 ? nowhere : int(frame);
    }

    double findPlace(double place, int64_t goneBefore) const
    {
        for (int i = 0; i < numSteps; ++i) {
            const Step& step = log[size_t(i)];
            place =
                std::max(place - double(step.framesGone - std::exchange(goneBefore, step.framesGone)), 0.0);
            if (step.order == TavoFrameOrder::inserted && place >= step.from) place += step.other;
            if (step.order == TavoFrameOrder::removed && place > step.from)
                place = std::max(place - step.other, double(step.from));
        }
        return std::max(place - double(framesGone - goneBefore), 0.0);
    }

    static int64_t after(const Step& step, int64_t frame, FollowMoves moves)
    {
        switch (step.order) {
        case TavoFrameOrder::inserted: return frame < step.from ? frame : frame + step.other;
        case TavoFrameOrder::removed:
            if (frame < step.from) return frame;
            return frame < step.from + step.other ? nowhere : frame - step.other;
        default: return moves == FollowMoves::yes ? afterMove(step.from, step.other, frame) : frame;
        }
    }

    static int64_t afterMove(int from, int to, int64_t frame)
    {
        if (frame == from) return to;
        if (frame > from && frame <= to) return frame - 1;
        return frame < from && frame >= to ? frame + 1 : frame;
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

    static void committed(void* follower, TavoTrack* track, int, int, uint32_t flags)
    {
        static_cast<TrackFollower*>(follower)->note(tavoTrack_getFrameNews(track, flags));
    }

    void note(const TavoFrameNews& news)
    {
        if (news.order == TavoFrameOrder::kept) return;
        const std::unique_lock turn(logGuard, std::try_to_lock);
        if (turn && news.isReplaced()) {
            numSteps = 0;
            framesGone = countFramesGone();
            lost = false;
        } else if (!turn || !add(news)) {
            lost = true;
        }
    }

    /** Returns false if the log is full, or the news don't tell enough. */
    bool add(const TavoFrameNews& news)
    {
        if (news.order == TavoFrameOrder::unclear) return false;
        if (news.order != TavoFrameOrder::moved) return add(news.order, news.shiftedFrom, news.shiftedCount);
        return std::ranges::all_of(
            news.moves, [&](TavoTrackMove move) { return add(TavoFrameOrder::moved, move.from, move.to); });
    }

    bool add(TavoFrameOrder order, int from, int other)
    {
        if (numSteps == int(log.size())) return false;
        log[size_t(numSteps++)] = {order, countFramesGone(), from, other};
        return true;
    }

    const WexaData data;
    TavoTrack* const track;
    const int64_t arrivals; // the container's count of arrivals when the view began to show the track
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
