// The clock's task of `tavo.play`: it applies what messages have asked for, sends the frames that are due,
// and sets the clock for the next one. It runs on the scheduler thread and takes no lock.
//
// Playing backward works like playing forward with the sign of all times changed. A patch may stop, restart
// or free the player in answer to an event, so the task checks after every message whether it may go on.

#include "objects/play/eventPlayer.h"

#include "core/track/gate.h"

#include <max/max.h>

#include <algorithm>
#include <cstdio>

namespace {

class Tick
{
public:
    explicit Tick(TavoEventPlay* player) : x(player), head(player->head), run(player->play.run)
    {
        x->freed = &freed;
    }
    ~Tick()
    {
        if (!freed) x->freed = nullptr;
    }
    Tick(const Tick&) = delete;
    Tick& operator=(const Tick&) = delete;

    void perform()
    {
        // Read before the set, because the set of another buffer is published before this flag is raised.
        const bool bufferChanged = x->play.bufferChanged && x->play.bufferChanged.exchange(false);
        if (x->sets.take()) qelem_set(x->collectQueue);
        set = &x->sets.current();
        if (!tavoplay_isPlaying(run)) return;

        catchUp(bufferChanged);
        if (set->cursors.empty()) return object_error(&x->play.client.object, "no tracks to play");
        if (!outputDue()) return;
        if (!next() && isDue(finish()) && !(x->play.loop ? restart() : stop())) return;
        schedule();
    }

private:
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

    void catchUp(bool bufferChanged)
    {
        if (head.run != run) return begin();
        position = tavoplay_round((now - head.baseTime) * head.speed + head.base);
        if (const double speed = x->speed; speed != head.speed) changeSpeed(speed);
        if (!bufferChanged) return;
        std::printf("  locate to %.1f\n", TavoNever);
        locate(position);
    }

    /** Changes the speed. If that turns the direction, a frame at the turning point isn't played twice. */
    void changeSpeed(double speed)
    {
        constexpr double microsecond = 0.001;
        jumpTo(position);
        head.speed = speed;
        if (speed * head.direction >= 0.0) return;
        head.direction = -head.direction;
        tavoplay_locateAt(*set, position + head.direction * microsecond, head.direction);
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

    /** The end of the section. A loop can't have the length 0, so without frames that give it a length it
        lasts until the end that the user has set, or else for a millisecond. */
    double sectionEnd() const
    {
        const double end = tavoplay_findEnd(*set, head.to, x->play.durationName, x->play.durationColumn);
        const auto hasLength = [&](double time) { return tavoplay_round(time) > tavoplay_round(head.from); };
        if (!x->play.loop || hasLength(end)) return end;
        if (head.to < TavoNever && hasLength(head.to)) return head.to;
        return head.from + std::max(std::abs(head.speed), 1.0);
    }

    double exactFinish() const { return head.direction > 0 ? sectionEnd() : head.from; }
    double finish() const { return tavoplay_round(exactFinish()); }

    /** `restart` and `stop` return whether the clock is to be set again. */
    bool restart()
    {
        locate(head.direction > 0 ? head.from : sectionEnd());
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
        x->pendingDelay = delay;
        if (!x->play.paused) clock_fdelay(x->clock, delay);
        // Messages that came during this task had set the clock too, and that setting was just replaced.
        if (x->play.run != run || x->speed != head.speed || x->play.bufferChanged) clock_delay(x->clock, 0);
    }

    // Output

    /** Sends all frames that are due, first all those of one track, then those of the next. Returns false if
        the run is over. */
    bool outputDue()
    {
        for (TavoPlayCursor* cursor; (cursor = next()) && isDue(cursor->time);) {
            bool hasFrame;
            do {
                outputEvent(*cursor);
                if (!goesOn()) return false;
                hasFrame = tavoplay_step(*cursor, head.direction);
            } while (hasFrame && isDue(cursor->time) && isInside(cursor->time));
            tavoplay_requeue(*set, head.direction, hasFrame);
        }
        return true;
    }

    void outputEvent(const TavoPlayCursor& cursor)
    {
        TavoTrack* track = cursor.track.get();
        const TavoRingPlace place = tavoTrack_peekRingPlace(track);
        const int64_t index = cursor.frame - place.framesGone;
        const int64_t at = tavoTrack_storageIndex(track, place, index);
        if (index < 0 || index >= tavoTrack_getShownSize(track)) return;
        auto* label = track->extraType == TavoExtraLabel
                          ? static_cast<t_symbol*>(track->extra[at * track->extraPerFrame])
                          : nullptr;
        const long count = long(std::min<int64_t>(tavoTrack_frameSize(track), MAX_LIST_ATOMS));
        if (count > long(x->values.size())) x->values.resize(size_t(count));
        const float* frame = track->data + at * tavoTrack_frameSize(track);
        for (long i = 0; i < count; i++) tavoAtom_setFloat(&x->values[i], frame[i]);

        outlet_int(x->bufferOutlet, cursor.bufferIndex + 1);
        if (!freed) outlet_int(x->trackOutlet, cursor.trackIndex + 1);
        if (!freed && x->indexOutlet) outlet_int(x->indexOutlet, index);
        if (!freed && x->labelOutlet && label) outlet_anything(x->labelOutlet, label, 0, nullptr);
        if (!freed) outlet_float(x->play.positionOutlet, cursor.exactTime);
        if (!freed && count > 0) outputValues(count);
        if (!freed && !x->labelOutlet && label) {
            const t_atom name = tavoAtom_fromSym(label);
            outlet_anything(x->play.infoOutlet, gensym("label"), 1, &name);
        }
    }

    /** Sends the values of a frame. The list is moved out of the box, because it must outlive a box that is
        freed meanwhile. */
    void outputValues(long count)
    {
        std::vector<t_atom> list = std::move(x->values);
        outlet_list(x->valuesOutlet, nullptr, count, list.data());
        if (!freed) x->values = std::move(list);
    }

    TavoEventPlay* x;
    TavoPlayHead& head;
    const uint32_t run;
    const double now = systimer_gettime();
    TavoPlayTrackSet* set = nullptr;
    double position = 0.0;
    bool freed = false;
};

}

void tavoplay_clockTask(TavoEventPlay* x)
{
    Tick(x).perform();
}
