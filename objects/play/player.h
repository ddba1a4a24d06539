// The common part of "tavo.play" and "tavo.play~": which tracks they play, and starting and stopping.
//
// A player never changes its container. Messages only store what is wanted, in atomic fields. The thread that
// plays reads them there, and keeps its own state in other fields.
#pragma once

#include "objects/client/attributes.h"
#include "objects/client/client.h"
#include "objects/play/cursors.h"

struct TavoPlay;

/** What the two classes do differently. */
struct TavoPlayClass
{
    bool playsOneTrack;
    /** Hands a new track set to the playing thread. It is empty while a `tavo.play` doesn't play. Called with
        the client's lock held. */
    void (*publish)(TavoPlay* x, TavoPlayTrackSet set);
    /** Called when playing was switched on, or has to go on, after a pause or in other tracks. */
    void (*wake)(TavoPlay* x);
};

struct TavoPlay
{
    TavoTrackClient client; // its buffer index -1 stands for all buffers
    const TavoPlayClass* ofClass = nullptr;

    // Guarded by the client's lock.
    std::vector<t_atom> trackIds;
    bool playsBuffer = false; // plays the buffer~ of the current buffer in place of a track
    TavoPlaySelection selection;

    /** Counts starts and stops, so it is odd while playing. By this number the playing thread notices that it
        has to begin anew, and it can't stop a run that began after its own. */
    std::atomic<uint32_t> run = 0;
    std::atomic<double> start = 0.0; // `start` and `end` are stored before the run begins
    std::atomic<double> end = TavoNever;
    std::atomic<bool> bufferChanged = false;   // during this run
    std::atomic<bool> areTracksChosen = false; // the user has chosen other tracks, and they aren't played yet
    std::atomic<bool> paused = false;
    std::atomic<bool> resumed = false; // after a pause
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

/** Ends a run. Returns false if it is already over. Real-time safe. */
inline bool tavoplay_stop(TavoPlay* x, uint32_t run)
{
    return tavoplay_isPlaying(run) && x->run.compare_exchange_strong(run, run + 1);
}

// For the routines that make and free a box. Between `tavoplay_init` and `tavoplay_start`, the class makes
// its outlets and clocks.

void tavoplay_init(TavoPlay* x, const TavoPlayClass* ofClass);
/** Reads the creation arguments: a container name, track ids and attributes. */
void tavoplay_start(TavoPlay* x, std::vector<t_atom> arguments);
void tavoplay_free(TavoPlay* x);

/** Removes a keyword that only counts at creation from the arguments, and returns its value, if any. */
std::vector<t_atom> tavoplay_takeKeyword(std::vector<t_atom>& arguments, const char* keyword);

/** Adds the messages and attributes of both classes. */
void tavoplay_initClass(t_class* c);

void tavoplay_initEventClass();
void tavoplay_initSignalClass();
