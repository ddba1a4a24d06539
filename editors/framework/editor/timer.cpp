// The list of running timers. There are a handful at most, so it is simply searched.

#include "editors/framework/editor/timer.h"

#include <algorithm>
#include <vector>

namespace {

EditorClock* editorClock = nullptr;
std::vector<EditorTimer*> running;

// The host rounds its delays; a timer that is due but for that rounding fires now.
constexpr double slack = 1e-6;

}

void EditorTimer::timerCallback()
{
    if (const auto survivor = callback) survivor(); // a copy, since the call may delete the timer
}

void EditorTimer::startTimer(int milliseconds)
{
    if (!isTimerRunning()) running.push_back(this);
    interval = std::max(1, milliseconds);
    repeats = true;
    due = now() + interval;
    updateAlarm();
}

void EditorTimer::startOnce(int milliseconds)
{
    startTimer(milliseconds);
    repeats = false;
}

void EditorTimer::stopTimer()
{
    if (!isTimerRunning()) return;
    interval = 0;
    std::erase(running, this);
    updateAlarm();
}

double EditorTimer::now()
{
    return editorClock ? editorClock->now() : 0;
}

void EditorTimer::setClock(EditorClock* clock)
{
    editorClock = clock;
    updateAlarm();
}

void EditorTimer::fireDueTimers()
{
    const double time = now();
    for (EditorTimer* timer = earliest(); timer && timer->due <= time + slack; timer = earliest()) {
        timer->due = time + timer->interval; // ticks that were missed are not made up for
        if (!timer->repeats) timer->stopTimer();
        timer->timerCallback();
    }
    updateAlarm();
}

EditorTimer* EditorTimer::earliest()
{
    return running.empty() ? nullptr : *std::ranges::min_element(running, {}, &EditorTimer::due);
}

void EditorTimer::updateAlarm()
{
    if (!editorClock) return;
    if (const EditorTimer* next = earliest())
        editorClock->setAlarm(std::max(0.0, next->due - now()));
    else
        editorClock->clearAlarm();
}
