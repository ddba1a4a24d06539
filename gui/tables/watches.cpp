// A watch listens for frames that are overwritten, on whichever thread that happens, and joins them into one
// range without a lock. It needn't listen for appended frames: it finds them from the size of the track and
// the head of the ring. If these numbers don't fit together, the watch reports all frames as changed, which
// is never wrong.

#include "gui/tables/watches.h"

#include "core/track/listeners.h"
#include "gui/tables/access.h"

#include <climits>
#include <cmath>
#include <utility>

namespace {

constexpr FrameRange allFrames{0, INT_MAX};

class Watch : public ChangeWatch
{
public:
    std::optional<FrameRange> take(const FrameData& now) override
    {
        const FrameRange edited = overwritten.exchange({});
        const FrameData before = std::exchange(seen, now);
        const std::optional<int> advance = framesGone(before, now);
        if (!advance || edited == allFrames || isDeaf()) return now.all();

        const int kept = std::max(before.numFrames - *advance, 0);
        const FrameRange appended{kept, now.numFrames - kept};
        // The indices of an edit count from where the ring began at that time, which may be anywhere between
        // its beginning at the last call and now.
        const FrameRange moved =
            edited.count > 0 ? now.clip({edited.first - *advance, edited.count + *advance}) : edited;
        const FrameRange changed = appended.joined(moved);
        return changed.count > 0 ? std::optional(changed) : std::nullopt;
    }

protected:
    /** Real-time safe. */
    void note(FrameRange frames)
    {
        FrameRange known = overwritten.load();
        while (!overwritten.compare_exchange_weak(known, known.joined(frames))) {
        }
    }

private:
    /** Whether changes can happen that the watch isn't notified of. */
    virtual bool isDeaf() const = 0;
    virtual double samplePeriod() const = 0;

    /** How many frames a ring has dropped at its beginning. No value if more has happened than that frames
        were appended. */
    std::optional<int> framesGone(const FrameData& before, const FrameData& now) const
    {
        if (now.values != before.values || now.storageFrames != before.storageFrames ||
            now.stride() != before.stride() || now.numFrames < before.numFrames)
            return std::nullopt;
        if (now.head == before.head && now.timeOffset == before.timeOffset) return 0;
        // The head alone can't tell whether it has gone all the way round, so the time offset has to agree
        // with it.
        const int byHead = now.head - before.head + (now.head < before.head ? now.storageFrames : 0);
        const double byTime = (now.timeOffset - before.timeOffset) / samplePeriod();
        return !now.timeTags && std::abs(byTime - byHead) < 0.5 ? std::optional(byHead) : std::nullopt;
    }

    std::atomic<FrameRange> overwritten{allFrames};
    FrameData seen;
};

class TrackWatch final : public Watch
{
public:
    explicit TrackWatch(TavoTrack* watched) : track(watched), hold(watched)
    {
        tavoTrack_addListener(track, this, &committed);
    }
    ~TrackWatch() override { tavoTrack_removeListener(track, this); }

private:
    static void committed(void* watch, TavoTrack* track, int, int, uint32_t flags)
    {
        const TavoFrameNews news = tavoTrack_getFrameNews(track, flags);
        if (news.order == TavoFrameOrder::kept && !news.areOverwritten) return;
        // A commit names only the latest of its changed ranges. That is all there is if the commit has a
        // single kind of change.
        const bool isExact = flags == TavoTrackDataChanged && news.count > 0;
        static_cast<TrackWatch*>(watch)->note(isExact ? FrameRange{news.from, news.count} : allFrames);
    }

    bool isDeaf() const override { return track->silent || track->trackIndex < 0; }
    double samplePeriod() const override { return track->samplePeriod; }

    TavoTrack* const track;
    const TavoTrackHold hold;
};

// A grip on a frame. In a track with time tags, it recognises the frame by its time, by the number of earlier
// frames and by the number of frames at the same time. Without time tags, the frame counts as moved when
// frames were inserted or removed at its index or before.
class FrameGrip final : public ElementGrip
{
public:
    FrameGrip(WexaData data, int frame) : data(data), frame(frame), hold(trackOf(data)), place(findPlace())
    {
        tavoTrack_addListener(trackOf(data), this, &committed);
    }
    ~FrameGrip() override { tavoTrack_removeListener(trackOf(data), this); }

    bool isInPlace() const override
    {
        if (firstShifted == INT_MAX) return true;
        const std::optional<Place> now = findPlace();
        return now ? now == place : frame < firstShifted;
    }

private:
    struct Place
    {
        double time;
        int first, end; // indices of the frames at this time
        bool operator==(const Place&) const = default;
    };

    /** No value if the track has no time tags. */
    std::optional<Place> findPlace() const
    {
        const TrackRead frames(data);
        if (!frames.timeTags) return std::nullopt;
        const double time = frames.has(frame) ? frames.time(frame) : NAN;
        return Place{time, frames.firstAtOrAfter(time), frames.firstAfter(time)};
    }

    static int firstShiftedBy(const TavoFrameNews& news)
    {
        using enum TavoFrameOrder;
        if (news.order == inserted || news.order == removed) return news.shiftedFrom;
        if (news.order != moved) return 0;
        int first = INT_MAX;
        for (const auto [from, to] : news.moves) first = std::min({first, from, to});
        return first;
    }

    static void committed(void* grip, TavoTrack* track, int, int, uint32_t flags)
    {
        const TavoFrameNews news = tavoTrack_getFrameNews(track, flags);
        if (news.order == TavoFrameOrder::kept && !news.hasRingAdvanced) return;
        const int from = news.hasRingAdvanced ? 0 : firstShiftedBy(news);
        std::atomic<int>& first = static_cast<FrameGrip*>(grip)->firstShifted;
        for (int known = first; from < known && !first.compare_exchange_weak(known, from);) {
        }
    }

    const WexaData data;
    const int frame;
    const TavoTrackHold hold;
    const std::optional<Place> place;
    std::atomic<int> firstShifted = INT_MAX;
};

class BufferWatch final : public Watch
{
public:
    explicit BufferWatch(t_buffer_obj* watched) : buffer(watched)
    {
        if (ear) ear->watch = this;
        attached = ear && object_attach_byptr(buffer, ear) == MAX_ERR_NONE;
    }
    ~BufferWatch() override
    {
        if (attached) object_detach_byptr(buffer, ear);
        object_free(ear);
    }

private:
    /** The object that a buffer~ notifies, because the host only notifies its own objects. */
    struct Ear
    {
        t_object object;
        BufferWatch* watch;
    };

    static t_max_err notify(Ear* ear, t_symbol*, t_symbol* message, void*, void*)
    {
        BufferWatch& watch = *ear->watch;
        if (message == gensym("free")) watch.attached = false;
        watch.note(itavo_getEditedSamples(watch.buffer).value_or(allFrames));
        return MAX_ERR_NONE;
    }

    static t_class* earClass()
    {
        static t_class* const registered = [] {
            t_class* c = class_new("TavoBufferWatch", nullptr, nullptr, sizeof(Ear), nullptr, 0);
            class_addmethod(c, asMethod(&notify), "notify", A_CANT, 0);
            class_register(gensym("nobox"), c);
            return c;
        }();
        return registered;
    }

    bool isDeaf() const override { return !attached; }
    double samplePeriod() const override { return 1; }

    t_buffer_obj* const buffer;
    Ear* const ear = static_cast<Ear*>(object_alloc(earClass()));
    std::atomic<bool> attached = false;
};

}

std::unique_ptr<ChangeWatch> itavo_watchTrack(WexaData data)
{
    return std::make_unique<TrackWatch>(trackOf(data));
}

std::unique_ptr<ElementGrip> itavo_holdFrame(WexaData data, int frame)
{
    return std::make_unique<FrameGrip>(data, frame);
}

std::unique_ptr<ChangeWatch> itavo_watchBuffer(WexaData data)
{
    return std::make_unique<BufferWatch>(bufferOf(data));
}
