// The host's life: what happens in which order when a program starts and stops it, and the tasks that
// externals leave for the end.

#include <algorithm>

#include "internal.h"

namespace {

struct QuitTask
{
    method task;
    void* argument;
};

std::mutex quitLock;
std::vector<QuitTask> quitTasks;

bool takeLatest(QuitTask& task)
{
    std::lock_guard guard(quitLock);
    if (quitTasks.empty()) return false;
    task = quitTasks.back();
    quitTasks.pop_back();
    return true;
}

}

void host::start(Observer& observer)
{
    setObserver(&observer);
    startThreads();
    registerLists();
    registerBuffers();
    registerSignals();
    registerPatcher();
    registerPresets();
}

void host::stop()
{
    stopEngine();
    freeTopPatcher();
    settle();
    for (QuitTask task; takeLatest(task);) task.task(task.argument);
    endThreads();
    setObserver(nullptr);
}

void quittask_install(method m, void* x)
{
    std::lock_guard guard(quitLock);
    quitTasks.push_back({m, x});
}

void quittask_remove2(method m, void* x)
{
    std::lock_guard guard(quitLock);
    std::erase_if(quitTasks, [&](const QuitTask& task) { return task.task == m && task.argument == x; });
}
