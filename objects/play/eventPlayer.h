// The box "tavo.play": sends the frames of its tracks as messages, each at its time.
//
// The position isn't a sum of delays: it is computed from the scheduler's time, from a starting point that
// changes only at a jump or a change of speed. So it doesn't drift, however long the box plays.
#pragma once

#include "objects/client/handOver.h"
#include "objects/play/player.h"

/** The state of playing. Times are in ms. */
struct TavoPlayHead
{
    uint32_t run = 0;
    double from = 0.0; // start of the section that is played
    double to = TavoNever;
    double speed = 1.0;
    int direction = 1;
    double base = 0.0;     // the position at `baseTime`
    double baseTime = 0.0; // a scheduler time
};

/** What is sent for a frame, as it was when the frame's time came. */
struct TavoPlayEvent
{
    int64_t index;
    double time;
    t_symbol* label;
    long firstValue; // where its values begin in the list `values` of all events
    long numValues;
};

struct TavoEventPlay
{
    TavoPlay play;
    TavoHandOver<TavoPlayTrackSet> sets; // published while the client's lock is held
    std::atomic<bool> changed = false;   // a new set, or other frames in its tracks
    std::atomic<double> speed = 1.0;     // the speed that was asked for
    void* clock = nullptr;
    void* collectQueue = nullptr; // frees the set that the clock handed back

    // Only for the clock's task.
    TavoPlayHead head;
    uint32_t waitingRun = 0;           // the run that found no tracks, and waits for one with frames
    std::vector<TavoPlayEvent> events; // storage that each task uses again, like the next field
    std::vector<t_atom> values;
    // Set while the task runs; becomes true if the patch frees the box in answer to an event.
    bool* freed = nullptr;

    void* valuesOutlet = nullptr;
    void* labelOutlet = nullptr; // this outlet and the next exist only on request
    void* indexOutlet = nullptr;
    void* trackOutlet = nullptr;
    void* bufferOutlet = nullptr;
};

/** The task of the clock (eventClock.cpp). */
void tavoplay_clockTask(TavoEventPlay* x);
