// The boxes "tavo.record" and "tavo.record~", which write incoming messages and signals into their track,
// with their times.
//
// Messages are recorded on the thread on which they come, signals on the audio thread. Each of the two has
// its own recording time, and both are reset together.
#pragma once

#include "objects/client/attributes.h"
#include "objects/client/client.h"
#include "objects/record/deferredSwitch.h"
#include "objects/record/signalInput.h"

#include <limits>
#include <optional>

enum TavoOverdub : int
{
    TavoOverdubOff,
    TavoOverdubOn,
    TavoOverdubMix
};

enum TavoProgress : int
{
    TavoProgressOff,
    TavoProgressTime,
    TavoProgressIndex,
    TavoProgressFill
};

/** The time of the recording of messages. Times are in ms. */
struct TavoRecordTime
{
    double offset = 0.0;                  // the recording time at `base`
    double base = 0.0;                    // a scheduler time
    double reached = 0.0;                 // up to here, an overdub has replaced the old frames
    std::optional<double> lastInput = {}; // scheduler time
    std::optional<double> pending = {};   // a recording time for the next message, if it was set

    double at(double now) const { return now - base + offset; }
};

/** Statistics of the times between recorded messages. */
struct TavoRecordIntervals
{
    double minimum = std::numeric_limits<double>::max();
    double maximum = std::numeric_limits<double>::lowest();
    double sum = 0.0;
    double squares = 0.0;
    int64_t count = 0;
};

struct TavoRecord
{
    TavoTrackClient client;

    // Attributes
    std::atomic<int> record = 0;
    std::atomic<int> append = 0;
    std::atomic<int> overdub = TavoOverdubOff;
    std::atomic<int> progressMode = TavoProgressFill;
    std::atomic<double> defer = 0.0;            // ms
    std::atomic<bool> hasNewAttributes = false; // track attributes that the declared track doesn't have yet
    std::atomic<bool> recordsFromStart = false; // asked for by an argument of the box, and not yet begun

    std::atomic<bool> punchedIn = true;
    std::atomic<bool> full = false;
    std::atomic<bool> toldOfCut = false; // whether this take had values for which the track has no column
    std::atomic<t_symbol*> label = nullptr;
    std::atomic<double> progressTime = 0.0; // the recording time that was reported last

    std::mutex timeLock; // guards the next four fields; never held while a track changes
    TavoRecordTime time;
    std::optional<double> nextStart; // a time that was set for the next take
    double overdubStart = 0.0;       // where overdubs begin: the time that was last set for one
    TavoRecordIntervals intervals;

    TavoDeferredSwitch recordSwitch;
    std::atomic<bool> isSwitching = false; // while a "record" that has waited takes effect
    TavoDeferredSwitch punchSwitch;
    void* progressOutlet = nullptr;
    void* infoOutlet = nullptr;

    TavoSignalInput signal; // has no channels in `tavo.record`
};

/** Whether new frames replace the old ones of their time. A take that is appended goes behind them. */
inline bool tavorecord_overdubs(const TavoRecord* x)
{
    return x->overdub != TavoOverdubOff && !x->append;
}

// Starting, stopping and the recording time (transport.cpp)

void tavorecord_setRecord(TavoRecord* x, TavoAtoms atoms);
/** Whether a take is running, or waits for its delay. */
bool tavorecord_hasTake(const TavoRecord* x);
/** Gives the predefined track the attributes of the box. Returns false if memory runs out, which has been
    reported. */
bool tavorecord_applyDeclaration(TavoRecord* x);
void tavorecord_recordTask(TavoRecord* x);
/** Ends the take at once. */
void tavorecord_stop(TavoRecord* x);
/** To be called when a running take gets another track, or stops overdubbing. The recording time goes on from
    the last frame of the track, or from 0 if it has none. */
void tavorecord_joinTrack(TavoRecord* x, const TavoTrack* track);
/** Sets `mode`, which is `append` or `overdub`. If this ends the overdubbing of a running take, the take goes
    on behind the last frame. */
void tavorecord_changeMode(TavoRecord* x, std::atomic<int>& mode, int value);
void tavorecord_clear(TavoRecord* x, TavoAtoms atoms);
void tavorecord_setTime(TavoRecord* x, TavoAtoms atoms);
/** The time that a message begins with, in ms. NaN when there is none, or when a word stands behind it, as in
    "1 s". */
double tavorecord_readTime(TavoAtoms atoms);
/** Warns if the track has frames of another rate than the signals, which then play at another speed, or can't
    be overdubbed. */
void tavorecord_warnOfOtherRate(TavoRecord* x, const TavoTrack* track, double rate);
/** Called when the current track was committed. */
void tavorecord_trackChanged(void* x, TavoTrack* track, int bufferIndex, int trackIndex, uint32_t flags);
void tavorecord_outputProgress(TavoRecord* x, TavoTrack* track);
/** Stops recording because the track is full, and reports it. */
void tavorecord_outputFull(TavoRecord* x);
/** Warns, once a take, if frames of so many values don't fit into the track. One without columns takes times
    and labels only, and whatever triggers them. */
void tavorecord_warnOfCut(TavoRecord* x, const TavoTrack* track, int64_t values);

// Messages as frames (messageInput.cpp)

void tavorecord_list(TavoRecord* x, TavoAtoms values);
void tavorecord_punch(TavoRecord* x, TavoAtoms atoms);
void tavorecord_punchTask(TavoRecord* x);
void tavorecord_getTimeStats(TavoRecord* x, TavoAtoms atoms);

// Signals (signalInput.cpp)

void tavorecord_initSignal(TavoRecord* x, int channels);
/** Whether signals can be overdubbed on a track. Without time tags, its frames must have the signals' rate,
    unless it is a ring, to which everything is appended. */
bool tavorecord_fitsOverdub(const TavoTrack* track, double samplePeriod);
void tavorecord_dsp64(TavoRecord* x, t_object* chain, short* connected, double rate, long vectorSize,
                      long flags);
/** Gives a rate to the track attributes of the box, and to those of its predefined tracks that hold no
    frames. Returns false if memory runs out, which has been reported. `willBeEmptied`: makes room for the new
    rate while the current track still has its frames, so that a lack of memory is found before they are
    cleared. */
bool tavorecord_followRate(TavoRecord* x, double rate, bool willBeEmptied = false);
void tavorecord_perform64(t_object* x, t_object* chain, double** ins, long numIns, double** outs,
                          long numOuts, long frames, long flags, void* user);
