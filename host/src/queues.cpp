// The main thread's queue: queue elements, deferred calls, and what the host itself hands to the main thread.
//
// All of them wait in one queue and are called in its order; only qelem_front puts an element at its head. A queue
// element is in it at most once: setting the element again doesn't move it, and when it was unset, the main thread
// skips it. Any thread adds calls through the inbox without waiting; the queue itself is guarded by `workLock`.

#include <algorithm>

#include "work.h"

namespace host {

namespace {

struct QueuedCall : Task
{
    std::atomic<bool> set = false;
    bool once = false; // frees itself after the call
};

Inbox inbox;
std::deque<QueuedCall*> line;
std::vector<const QueuedCall*> running; // several when a call waits and the queue is served meanwhile
WaitingList callEnds;

void takeOver()
{
    inbox.takeAll([](Task* task) { line.push_back(static_cast<QueuedCall*>(task)); });
}

/** The next call that is still wanted; NULL when there is none. */
QueuedCall* takeNext()
{
    takeOver();
    while (!line.empty()) {
        QueuedCall* next = line.front();
        line.pop_front();
        next->linked = false; // first: an element that is set from now on stands in line again
        if (next->set.exchange(false)) return next;
    }
    return nullptr;
}

void set(QueuedCall* call)
{
    call->set = true;
    inbox.push(call);
}

/** Calls task(x, selector, count, atoms) with a copy of the atoms, unless x is an object that is gone by
    then. */
std::function<void()> deferredCall(void* x, method task, t_symbol* selector, long ac, const t_atom* av)
{
    // Tasks declare their count as short or long: the whole register serves both.
    using Deferred = void (*)(void*, t_symbol*, long, t_atom*);
    const auto function = asFunction<Deferred>(task);
    return [=, life = liveNumber(x), atoms = std::vector<t_atom>(av, av + (av ? ac : 0))]() mutable {
        if (liveNumber(x) == life) function(x, selector, static_cast<long>(atoms.size()), atoms.data());
    };
}

/** Runs `call` on the main thread when its queue is served next. */
void postToMain(std::function<void()> call)
{
    auto queued = new QueuedCall;
    queued->call = std::move(call);
    queued->once = true;
    set(queued);
}

}

bool queueIsEmpty(const Lock&)
{
    takeOver();
    return std::ranges::none_of(line, [](const QueuedCall* call) { return call->set.load(); });
}

bool serveQueue()
{
    Lock lock(workLock);
    QueuedCall* next = takeNext();
    if (!next) return false;
    running.push_back(next);
    lock.unlock();
    // An element may be freed by its own call, so it isn't touched afterwards.
    const std::unique_ptr<QueuedCall> owner(next->once ? next : nullptr);
    const std::function<void()> call = owner ? std::move(next->call) : next->call;
    call();
    lock.lock();
    running.pop_back();
    callEnds.wakeAll();
    lock.unlock();
    return true;
}

void clearQueue()
{
    const Lock lock(workLock);
    while (QueuedCall* next = takeNext())
        if (next->once) delete next;
}

void onMain(const std::function<void()>& call)
{
    if (isMainThread()) return call();
    bool ended = false;
    WaitingList end;
    postToMain([&] {
        call();
        const Lock lock(workLock);
        ended = true;
        end.wakeAll();
    });
    Lock lock(workLock);
    while (!ended) end.wait(lock, "a call on the main thread");
}

}

using namespace host;

void* qelem_new(void* x, method task)
{
    auto element = new QueuedCall;
    element->call = [x, task] { asFunction<void (*)(void*)>(task)(x); };
    return element;
}

void qelem_set(void* q)
{
    if (q) set(static_cast<QueuedCall*>(q));
}

void qelem_front(void* q)
{
    if (!q) return;
    qelem_set(q);
    const Lock lock(workLock);
    takeOver();
    const auto place = std::ranges::find(line, static_cast<QueuedCall*>(q));
    if (place != line.end()) std::rotate(line.begin(), place, place + 1);
}

void qelem_unset(void* q)
{
    if (q) static_cast<QueuedCall*>(q)->set = false;
}

void qelem_free(void* q)
{
    if (!q) return;
    const auto element = static_cast<QueuedCall*>(q);
    Lock lock(workLock);
    while (!isMainThread() && std::ranges::find(running, element) != running.end())
        callEnds.wait(lock, "the end of a queued call");
    takeOver(); // after the wait: its call may have set it again
    std::erase(line, element);
    lock.unlock();
    delete element;
}

void* defer(void* x, method task, t_symbol* selector, short ac, t_atom* av)
{
    return defer_medium(x, task, selector, ac, av);
}

void* defer_medium(void* x, method task, t_symbol* selector, short ac, t_atom* av)
{
    auto call = deferredCall(x, task, selector, ac, av);
    if (isMainThread())
        call();
    else
        postToMain(std::move(call));
    return nullptr;
}

void* defer_low(void* x, method task, t_symbol* selector, short ac, t_atom* av)
{
    postToMain(deferredCall(x, task, selector, ac, av));
    return nullptr;
}
