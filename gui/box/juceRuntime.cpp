// Starts and stops JUCE. It starts with the first box that draws, so that other patches don't pay for it. A
// quit task of the application shuts it down, because it would be too late once the process destroys its
// static objects. The editors' timers are driven by a clock of the application, so they follow the
// application's time.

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

/** Creates JUCE's desktop without a display. On Linux, JUCE would connect to the display server that DISPLAY
    names (or else to ":0.0"), and wait for ever for a server that doesn't answer. The editors need no
    display, so JUCE is given the name of one that doesn't exist. */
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

/** The parts of JUCE, in the order in which they start. */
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
#if JUCE_LINUX // on other systems, the application's own event loop delivers the messages
    if (!runtime || runtime->isDelivering) return false;
    const juce::ScopedValueSetter delivering(runtime->isDelivering, true);
    while (juce::dispatchNextMessageOnSystemQueue(true)) delivered = true;
#endif
    return delivered;
}
