// The clock's task of `tavo.play`: it applies what messages have asked for, sends the frames that are due,
// and sets the clock for the next one. It runs on the scheduler thread and takes no lock.
//
// Playing backward works like playing forward with the sign of all times changed. A patch may stop, restart
// or free the player in answer to an event, so the task checks after every message whether it may go on.

#include "objects/play/eventPlayer.h"

#include "core/track/gate.h"

#include <max/max.h>

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

class Tick
{
public:
    explicit Tick(TavoEventPlay* player) : x(player), head(player->head), run(player->play.run)
    {
        x->freed = &freed;
        events.swap(x->events);
        values.swap(x->values);
    }
    ~Tick()
    {
        if (freed) return;
        x->freed = nullptr;
        events.swap(x->events);
        values.swap(x->values);
    }
    Tick(const Tick&) = delete;
    Tick& operator=(const Tick&) = delete;

    void perform()
    {
        set = &x->sets.current();
        const bool plays = tavoplay_isPlaying(run), begins = head.run != run, isPaused = x->play.paused;
        missesRounds = !isPaused && x->play.resumed.exchange(false);
        // First, play what was due before the tracks have changed. During a pause this waits, and so does the
        // change, unless the user has chosen other tracks: these are taken at once.
        const bool areTracksChosen = x->play.areTracksChosen.exchange(false);
        if (plays && !begins && !goOn(isPaused) && !(isPaused && areTracksChosen)) return;

        // Read before the set, because the set of another buffer is published before this flag is raised.
        const bool bufferChanged = x->play.bufferChanged && x->play.bufferChanged.exchange(false);
        const bool changed = x->changed && x->changed.exchange(false);
        if (x->sets.take()) qelem_set(x->collectQueue);
        set = &x->sets.current();
        if (!plays) return;
        if (set->cursors.empty()) {
            x->waitingRun = run;
            return object_error(&x->play.client.object, "no tracks to play");
        }
        // After that error, the run waits for a track with frames: a new track is empty at first.
        if (x->waitingRun == run && std::ranges::all_of(set->cursors, isEmpty)) return;
        x->waitingRun = 0;

        if (begins)
            begin();
        else if (bufferChanged)
            changeBuffer();
        else if (changed)
            tavoplay_locateBehind(*set, position, head.direction);
        if (!isPaused && outputDue() && finishSection()) schedule();
    }

private:
    static bool isEmpty(const TavoPlayCursor& cursor)
    {
        return tavoTrack_getShownSize(cursor.track.get()) < 1;
    }

    bool isDue(double time) const { return head.direction * (time - position) <= 0.0; }
    bool goesOn() const { return !freed && x->play.run == run; }

    // The position

    void jumpTo(double target)
    {
        head.base = position = tavoplay_round(target);
        head.baseTime = now;
    }

    void locate(double target)
    {
        jumpTo(target);
        tavoplay_locateAt(*set, target, head.direction);
    }

    /** Begins a run. A run that starts backward plays what lies before its start. */
    void begin()
    {
        const double start = x->play.start, end = x->play.end;
        head = {
            .run = run, .from = start, .to = end, .speed = x->speed, .direction = x->speed < 0.0 ? -1 : 1};
        if (head.direction < 0) {
            head.from = end < start ? end : std::min(start, 0.0);
            head.to = end < start ? start : end;
        }
        std::printf("  locate to %.1f\n", start);
        locate(start);
    }

    void changeBuffer()
    {
        std::printf("  locate to %.1f\n", TavoNever);
        locate(position);
    }

    /** Moves on to the present position and sends what is due there. In a pause, this waits. Returns false if
        there is nothing more to do. */
    bool goOn(bool isPaused)
    {
        position = tavoplay_round((now - head.baseTime) * head.speed + head.base);
        if (!isPaused && !outputDue()) return false;
        if (const double speed = x->speed; speed != head.speed) changeSpeed(speed);
        return !isPaused;
    }

    /** Changes the speed. If that turns the direction, a frame at the turning point isn't played twice. */
    void changeSpeed(double speed)
    {
        jumpTo(position);
        head.speed = speed;
        if (speed * head.direction >= 0.0) return;
        head.direction = -head.direction;
        tavoplay_locateBehind(*set, position, head.direction);
    }

    // The section

    /** Whether a time is in the played section. The end itself is not, unless the section begins there
        too. */
    bool isInside(double time) const
    {
        if (head.direction < 0) return time >= tavoplay_round(head.from);
        const double to = tavoplay_round(head.to);
        return time < to || (time == to && to == tavoplay_round(head.from));
    }

    TavoPlayCursor* next() const
    {
        TavoPlayCursor* cursor = tavoplay_peek(*set);
        return cursor && isInside(cursor->time) ? cursor : nullptr;
    }

    /** The end of the section. A round of a loop lasts until the end that the user has set, or else until the
        end of the tracks. It can't have the length 0: then it lasts for a millisecond. */
    double sectionEnd() const
    {
        const auto hasLength = [&](double time) { return tavoplay_round(time) > tavoplay_round(head.from); };
        if (x->play.loop && head.to < TavoNever && hasLength(head.to)) return head.to;
        const double end = tavoplay_findEnd(*set, x->play.durationName, x->play.durationColumn);
        if (!x->play.loop) return std::min(end, head.to);
        return hasLength(end) ? end : head.from + std::max(std::abs(head.speed), 1.0);
    }

    double exactFinish() const { return head.direction > 0 ? sectionEnd() : head.from; }
    double finish() const { return tavoplay_round(exactFinish()); }

    /** Stops or begins again at the end of the section. Returns whether the clock is to be set again. */
    bool finishSection()
    {
        do {
            if (next() || !isDue(finish())) return true;
            if (!(x->play.loop ? restart() : stop())) return false;
        } while (missesRounds);
        return true;
    }

    /** Begins the next round. In a pause a loop goes on, so all rounds that were missed are played, and it
        keeps its time. */
    bool restart()
    {
        constexpr double mostRounds = 10000.0;
        const double end = sectionEnd(), length = end - head.from;
        const double passed = missesRounds ? std::abs(position - finish()) : 0.0;
        missesRounds = passed > 0.0 && length > 0.0 && length < TavoNever;
        locate(head.direction > 0 ? head.from : end);
        if (missesRounds) {
            const double rounds = std::min(std::trunc(passed / length), mostRounds);
            head.base = position += head.direction * (std::fmod(passed, length) + rounds * length);
        }
        return tavoplay_peek(*set) && outputDue();
    }

    bool stop()
    {
        const double time = exactFinish();
        if (!tavoplay_stop(&x->play, run)) return false;
        object_attr_touch(x, gensym("play"));
        if (!freed) outlet_anything(x->play.infoOutlet, gensym("end"), 0, nullptr);
        if (!freed) outlet_float(x->play.positionOutlet, time);
        return false;
    }

    void schedule()
    {
        const TavoPlayCursor* cursor = next();
        const double time = cursor ? cursor->time : finish();
        constexpr double shortest = 1e-6; // so that time passes between two rounds of a loop
        const double delay = head.speed != 0.0 && std::abs(time) < TavoNever
                                 ? std::clamp((time - position) / head.speed, shortest, TavoNever)
                                 : TavoNever;
        clock_fdelay(x->clock, delay);
        // Messages and edits that came during this task had set the clock too, and that setting was just
        // replaced.
        if (x->play.run != run || x->speed != head.speed || x->play.bufferChanged || x->changed)
            clock_delay(x->clock, 0);
    }

    // Output

    /** Sends all frames that are due, first all those of one track, then those of the next. Returns false if
        the run is over. */
    bool outputDue()
    {
        for (TavoPlayCursor* cursor; (cursor = next()) && isDue(cursor->time);) {
            bool hasFrame = tavoplay_refresh(*cursor, head.direction);
            while (hasFrame && isDue(cursor->time) && isInside(cursor->time)) {
                if (!output(*cursor)) return false;
                hasFrame = tavoplay_step(*cursor, head.direction);
            }
            tavoplay_requeue(*set, head.direction, hasFrame);
        }
        return true;
    }

    /** Sends the frames of a cursor. All are read before the first one leaves, because the patch may edit the
        track in answer to it. */
    bool output(const TavoPlayCursor& cursor)
    {
        events.clear();
        values.clear();
        for (int64_t i = 0; i < cursor.count; i++) readEvent(cursor, cursor.frame + i * head.direction);
        for (const TavoPlayEvent& event : events) {
            outputEvent(event, cursor.bufferIndex, cursor.trackIndex);
            if (!goesOn()) return false;
        }
        return true;
    }

    void readEvent(const TavoPlayCursor& cursor, int64_t frame)
    {
        const TavoTrack* track = cursor.track.get();
        const TavoRingPlace place = tavoTrack_peekRingPlace(track);
        const int64_t index = frame - place.framesGone;
        if (index < 0 || index >= tavoTrack_getShownSize(track)) return;
        const int64_t at = tavoTrack_storageIndex(track, place, index);
        auto* label = track->extraType == TavoExtraLabel
                          ? static_cast<t_symbol*>(track->extra[at * track->extraPerFrame])
                          : nullptr;
        const long count = long(std::min<int64_t>(tavoTrack_frameSize(track), MAX_LIST_ATOMS));
        events.push_back({.index = index,
                          .time = track->timeTags ? track->timeTags[at] : cursor.exactTime,
                          .label = label,
                          .firstValue = long(values.size()),
                          .numValues = count});
        const float* data = track->data + at * tavoTrack_frameSize(track);
        for (long i = 0; i < count; i++) values.push_back(tavoAtom_fromFloat(data[i]));
    }

    void outputEvent(const TavoPlayEvent& event, int bufferIndex, int trackIndex)
    {
        t_symbol* label = event.label;
        outlet_int(x->bufferOutlet, bufferIndex + 1);
        if (!freed) outlet_int(x->trackOutlet, trackIndex + 1);
        if (!freed && x->indexOutlet) outlet_int(x->indexOutlet, event.index);
        if (!freed && x->labelOutlet && label) outlet_anything(x->labelOutlet, label, 0, nullptr);
        if (!freed) outlet_float(x->play.positionOutlet, event.time);
        if (!freed && event.numValues > 0)
            outlet_list(x->valuesOutlet, nullptr, event.numValues, &values[event.firstValue]);
        if (!freed && !x->labelOutlet && label) {
            const t_atom name = tavoAtom_fromSym(label);
            outlet_anything(x->play.infoOutlet, gensym("label"), 1, &name);
        }
    }

    TavoEventPlay* x;
    TavoPlayHead& head;
    const uint32_t run;
    const double now = systimer_gettime();
    TavoPlayTrackSet* set = nullptr;
    double position = 0.0;
    bool missesRounds = false; // whether rounds of a loop may have passed in a pause
    std::vector<TavoPlayEvent> events;
    std::vector<t_atom> values;
    bool freed = false;
};

}

void tavoplay_clockTask(TavoEventPlay* x)
{
    Tick(x).perform();
}
