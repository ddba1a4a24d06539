// JUCE starts with the first box that draws, so that other patches don't pay for it, and ends in a quit task: once
// the process has begun to destroy its statics it is too late. The editors' timers run on a clock of the
// application, so they keep its time.

#include "gui/box/juceRuntime.h"

#include "editors/framework/editor/fonts.h"
#include "editors/framework/editor/timer.h"

#include <max/max.h>

#if JUCE_LINUX
namespace juce {
bool dispatchNextMessageOnSystemQueue(bool returnIfNoPendingMessages);
}
#endif

namespace {

void fireTimers(void*)
{
    const juce::MessageManagerLock lock;
    EditorTimer::fireDueTimers();
    itavo_deliverJuceMessages();
}

class SchedulerClock : public EditorClock
{
public:
    SchedulerClock() { EditorTimer::setClock(this); }
    ~SchedulerClock() override
    {
        EditorTimer::setClock(nullptr);
        clock_free(clock);
        qelem_free(queue);
    }

    double now() const override
    {
        double time = 0;
        clock_getftime(&time);
        return time;
    }
    void setAlarm(double delay) override { clock_fdelay(clock, delay); }
    void clearAlarm() override { clock_unset(clock); }

private:
    static void ring(SchedulerClock* self) { qelem_set(self->queue); }

    void* queue = qelem_new(nullptr, asMethod(&fireTimers));
    void* clock = clock_new(this, asMethod(&ring));
};

/** On Linux JUCE connects to a display server as soon as it needs its desktop, to ":0.0" if none is named, and waits
    for ever for one that stays silent. The editors need none, so it is given a name that leads nowhere. */
class Desktop
{
public:
    Desktop()
    {
#if JUCE_LINUX
        const char* named = getenv("DISPLAY");
        const auto display = named ? std::optional<std::string>(named) : std::nullopt;
        setenv("DISPLAY", "none", 1);
        juce::Desktop::getInstance();
        display ? setenv("DISPLAY", display->c_str(), 1) : unsetenv("DISPLAY");
#endif
    }
};

/** In the order in which the parts start. */
struct Runtime
{
    juce::ScopedJuceInitialiser_GUI juce;
    Desktop desktop;
    EditorLookAndFeel lookAndFeel;
    SchedulerClock clock;
    bool isDelivering = false;
};

Runtime* runtime = nullptr;

void itavo_quitTask(void*)
{
    delete std::exchange(runtime, nullptr);
}

}

void itavo_startJuce()
{
    if (runtime) return;
    runtime = new Runtime;
    quittask_install(asMethod(&itavo_quitTask), nullptr);
}

bool itavo_deliverJuceMessages()
{
    bool delivered = false;
#if JUCE_LINUX // elsewhere the application's own loop does it
    if (!runtime || runtime->isDelivering) return false;
    const juce::ScopedValueSetter delivering(runtime->isDelivering, true);
    while (juce::dispatchNextMessageOnSystemQueue(true)) delivered = true;
#endif
    return delivered;
}
