// Timers for views and widgets. They are used like JUCE's, but run on a clock that the box supplies, so they fire
// on the main thread and in the host's scheduler time. Without a clock no timer fires. Main thread only.
#pragma once

#include <functional>

/** The clock that the box supplies: the time, and one alarm that all timers share. */
class EditorClock
{
public:
    virtual ~EditorClock() = default;
    /** In milliseconds. */
    virtual double now() const = 0;
    /** Has `EditorTimer::fireDueTimers` called on the main thread after the delay, instead of any earlier alarm. */
    virtual void setAlarm(double delay) = 0;
    virtual void clearAlarm() = 0;
};

class EditorTimer
{
public:
    EditorTimer() = default;
    /** For a timer that is a member: calls the function instead of being derived from. */
    explicit EditorTimer(std::function<void()> onTick) : callback(std::move(onTick)) {}
    EditorTimer(const EditorTimer&) = delete;
    EditorTimer& operator=(const EditorTimer&) = delete;
    virtual ~EditorTimer() { stopTimer(); }

    /** May start, stop and delete any timer, this one too. */
    virtual void timerCallback();

    /** Ticks every so many milliseconds from now on. */
    void startTimer(int milliseconds);
    /** Ticks once. */
    void startOnce(int milliseconds);
    void stopTimer();
    bool isTimerRunning() const { return interval > 0; }
    int getTimerInterval() const { return interval; }

    /** The clock's time in milliseconds, for measuring double clicks and the like. */
    static double now();

    /** Called by the clock's owner, who goes on owning it. Null takes the clock away. */
    static void setClock(EditorClock*);
    static void fireDueTimers();

private:
    static EditorTimer* earliest();
    static void updateAlarm();

    std::function<void()> callback;
    int interval = 0;
    bool repeats = true;
    double due = 0;
};
