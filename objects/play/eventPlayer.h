// The box "tavo.play": sends the frames of its tracks as messages, each at its time.
//
// Its position is no sum of delays but a straight line over the scheduler's time, which is drawn anew only at
// a jump or a change of speed. So it doesn't drift, however long it plays.
#pragma once

#include "objects/client/handOver.h"
#include "objects/play/player.h"

/** Where playing stands. Times are in ms. */
struct TavoPlayHead
{
    uint32_t run = 0;
    double from = 0.0; // the section that is played
    double to = TavoNever;
    double speed = 1.0;
    int direction = 1;
    double base = 0.0;     // the position
    double baseTime = 0.0; // at this scheduler time
};

struct TavoEventPlay
{
    TavoPlay play;
    TavoHandOver<TavoPlayTrackSet> sets; // published under the client's lock
    std::atomic<double> speed = 1.0;     // as it was asked for
    std::atomic<double> pendingDelay = 0.0;
    void* clock = nullptr;
    void* collectQueue = nullptr; // frees the set that the clock handed back

    // The clock's own.
    TavoPlayHead head;
    std::vector<t_atom> values;
    bool* freed = nullptr; // while it runs: set when whoever gets an event frees the box

    void* valuesOutlet = nullptr;
    void* labelOutlet = nullptr; // these two only on request
    void* indexOutlet = nullptr;
    void* trackOutlet = nullptr;
    void* bufferOutlet = nullptr;
};

/** The task of the clock (eventClock.cpp). */
void tavoplay_clockTask(TavoEventPlay* x);
