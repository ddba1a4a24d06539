// Container events, heard by listeners that write down every call.

#include "core/container/listeners.h"

#include "tests/core/containerFixture.h"

#include <tuple>

using Call = std::tuple<void*, int, int, int, int, void*>;

// Global because listen() is a plain function and can't carry state of its own. It has to be
// cleared between two expectations.
static std::vector<Call> calls;

static void listen(void* owner, TavoContainer*, int buffer, int track, int event, int argument, void* pointer)
{
    calls.emplace_back(owner, buffer, track, event, argument, pointer);
}

TEST(ContainerListeners, theNewestHearsFirst)
{
    ContainerPtr container = makeContainer();
    int a, b, record;
    // Nobody listens yet, so this call must leave no trace in the list compared below.
    tavoContainer_notify(container.get(), TavoBufferCutted, 2, -1, 1, &record);
    tavoContainer_addListener(container.get(), &a, listen);
    tavoContainer_addListener(container.get(), &b, listen);
    tavoContainer_notify(container.get(), TavoBufferCutted, 2, -1, 1, &record);
    // The events are given as numbers, so changing the value of TavoBufferCutted breaks the test.
    EXPECT_EQ(calls, (std::vector<Call>{{&b, 2, -1, 14, 1, &record}, {&a, 2, -1, 14, 1, &record}}));

    calls.clear();
    // Adding b again must not enter it twice: one removal is enough to silence it.
    tavoContainer_addListener(container.get(), &b, listen);
    tavoContainer_removeListener(container.get(), &b);
    tavoContainer_notify(container.get(), TavoBufferAppended, -1, -1);
    EXPECT_EQ(calls, (std::vector<Call>{{&a, -1, -1, 20, 0, nullptr}}));
    EXPECT_STREQ(tavoContainer_eventTexts()[TavoBufferAppended], "TavoBufferAppended");
}
