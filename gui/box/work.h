// The work of an `itavo` box that waits for the main thread: its tasks, and messages for its outlet.
//
// A patch that hears a message may do anything in answer, even free the box. So nothing is told while an editor
// is at work: messages and the news of attributes wait here until the event or task that caused them is over.
#pragma once

#include "gui/box/itavo.h"

#include <juce_events/juce_events.h>

#include <atomic>
#include <deque>
#include <mutex>

struct ITavoLook;

struct ITavoWork
{
    explicit ITavoWork(ITavo* x);
    ~ITavoWork();

    struct Message
    {
        t_symbol* selector; // null: the atoms say it all
        std::vector<t_atom> atoms;
        bool isNotification = false; // for whoever is attached to the box, not for its outlet
    };

    std::atomic<unsigned> scheduled = 0; // a bit for each task
    void* queue;
    std::deque<Message> outbox;
    std::deque<t_symbol*> touched;             // attributes, each once
    int entries = 0;                           // of ITavoEntry
    std::atomic<t_dictionary*> look = nullptr; // of a preset that was recalled on another thread; owned
    std::mutex keptLookLock;                   // held only to take or to replace the pointer
    std::shared_ptr<const ITavoLook> keptLook;
};

/** The way from the application into the components of a box. While one lives, views neither come nor go
    unasked. */
class ITavoEntry
{
public:
    explicit ITavoEntry(ITavo* x) : work(*x->work) { work.entries++; }
    ~ITavoEntry() { work.entries--; }

private:
    ITavoWork& work;
    juce::MessageManagerLock lock; // never waits: the main thread is the message thread
};

void itavo_unschedule(ITavo* x, ITavoTask task);
/** A property has changed: the outlet tells its value, and whoever is attached to the box hears its name. Without
    a view it is one of the whole box. */
void itavo_notifyProperty(ITavo* x, ViewIndex view, t_symbol* property);
/** "bufferindex" with the number of the current buffer. */
void itavo_outputBufferIndex(ITavo* x);
/** Sends what waits. The box may be gone afterwards. */
void itavo_flushOutput(ITavo* x);

// The bodies of the tasks, beside those in itavo.h.

void itavo_bufferIndexChanged(ITavo* x);
void itavo_refreshAudioView(ITavo* x);
void itavo_viewOrderDone(ITavo* x);
void itavo_refreshViewBoundsTask(ITavo* x);
void itavo_refreshViewAttributeLists(ITavo* x);
