// What waits for the main thread in an `itavo` box: tasks, and messages for its outlet.
//
// A patch may do anything in answer to a message, even free the box. So nothing is sent while an editor is at
// work: messages and notifications of changed attributes wait here until the event or task that caused them
// is over.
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
        t_symbol* selector; // null: the atoms are the whole message
        std::vector<t_atom> atoms;
        bool isNotification = false; // for the objects that are attached to the box, not for its outlet
    };

    std::atomic<unsigned> scheduled = 0; // a bit for each task
    void* queue;
    std::deque<Message> outbox;
    std::deque<t_symbol*> touched;             // names of changed attributes, each once
    int entries = 0;                           // how many ITavoEntry objects exist
    std::atomic<t_dictionary*> look = nullptr; // a preset's look that was recalled on another thread; owned
    std::mutex keptLookLock;                   // held only to take or to replace the pointer
    std::shared_ptr<const ITavoLook> keptLook;
};

/** Must exist while code of the application calls a box's components. Meanwhile `itavo_settleViews` does
    nothing, so that no view is made or deleted under a running editor. */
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
/** To be called when a property has changed: sends its value out of the outlet, and its name to the objects
    that are attached to the box. With a negative view index it is a property of the whole box. */
void itavo_notifyProperty(ITavo* x, ViewIndex view, t_symbol* property);
/** "bufferindex" with the number of the current buffer. */
void itavo_outputBufferIndex(ITavo* x);
/** Sends all waiting messages and notifications. The box may have been freed afterwards. */
void itavo_flushOutput(ITavo* x);

// Functions that tasks run. The rest of them are in itavo.h, changes.h, screen.h and properties.h.

void itavo_bufferIndexChanged(ITavo* x);
void itavo_refreshAudioView(ITavo* x);
void itavo_viewOrderDone(ITavo* x);
void itavo_refreshViewBoundsTask(ITavo* x);
void itavo_refreshViewAttributeLists(ITavo* x);
