// What "tavo.play" and "tavo.play~" have in common: which tracks they play, and starting and stopping.
//
// A player never changes its container. Messages only note what is wanted, in atomic fields; the thread that
// plays finds it there, and keeps where it stands in fields of its own.
#pragma once

#include "objects/client/attributes.h"
#include "objects/client/client.h"
#include "objects/play/cursors.h"

struct TavoPlay;

/** What a class of players does about it. */
struct TavoPlayClass
{
    bool playsOneTrack;
    /** There is another set to be played. Called with the client's lock. */
    void (*publish)(TavoPlay* x, TavoPlayTrackSet set);
    /** Playing was switched on, or has to find its place in another buffer. May be NULL. */
    void (*wake)(TavoPlay* x);
};

struct TavoPlay
{
    TavoTrackClient client; // a buffer index of -1 is all buffers
    const TavoPlayClass* ofClass = nullptr;

    // Guarded by the client's lock.
    std::vector<t_atom> trackIds;
    bool playsBuffer = false; // the buffer~ of the buffer index, in place of a track

    /** Counts starts and stops, so it is odd while playing. Who plays sees from it that it has to begin anew,
        and can't stop a run that began after its own. */
    std::atomic<uint32_t> run = 0;
    std::atomic<double> start = 0.0; // ms; both are stored before the run begins
    std::atomic<double> end = TavoNever;
    std::atomic<bool> bufferChanged = false; // during this run
    std::atomic<bool> paused = false;
    std::atomic<t_atom_long> loop = 0;
    std::atomic<t_symbol*> durationName = nullptr; // the column with durations, by name
    std::atomic<int32_t> durationColumn = -1;      // or by number

    void* positionOutlet = nullptr;
    void* infoOutlet = nullptr;
};

inline bool tavoplay_isPlaying(uint32_t run)
{
    return run % 2 == 1;
}

/** Ends a run. False when it is over already. Real-time safe. */
inline bool tavoplay_stop(TavoPlay* x, uint32_t run)
{
    return tavoplay_isPlaying(run) && x->run.compare_exchange_strong(run, run + 1);
}

// For new and free routines. The class makes its outlets and clocks between the first two.

void tavoplay_init(TavoPlay* x, const TavoPlayClass* ofClass);
/** A container name, track ids and attributes. */
void tavoplay_start(TavoPlay* x, std::vector<t_atom> arguments);
void tavoplay_free(TavoPlay* x);

/** Takes a keyword that only counts at creation out of the arguments, and answers its value, if any. */
std::vector<t_atom> tavoplay_takeKeyword(std::vector<t_atom>& arguments, const char* keyword);

/** Adds the messages and attributes of both classes. */
void tavoplay_initClass(t_class* c);

void tavoplay_initEventClass();
void tavoplay_initSignalClass();
