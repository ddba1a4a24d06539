// The host's life: what happens in which order when a program starts and stops it.

#include "internal.h"

void host::start(Observer& observer)
{
    setObserver(&observer);
    startThreads();
    registerLists();
    registerBuffers();
    registerSignals();
    registerPatcher();
}

void host::stop()
{
    stopEngine();
    freeTopPatcher();
    settle();
    runQuitTasks();
    endThreads();
    setObserver(nullptr);
}
