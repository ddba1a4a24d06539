// An engine: runs its own copy of a box's graph over some buffers. This is what all kinds have in common: their
// set-up, and who works when.
//
// Work is done in short turns, by one thread at a time: a worker, or with the priority "sync" whoever asks.
// The main thread changes an engine between two turns, under a Pause. It waits for that without any lock of the
// container, which a turn may need.
#pragma once

#include "processing/engine/control.h"

#include <deque>

class MaxVuroProc : protected Vuro::Parent, VuroCrew::Job
{
public:
    /** Keeps all other threads away from the engine. Call `wake` afterwards. */
    class Pause
    {
    public:
        explicit Pause(MaxVuroProc& paused);
        ~Pause();
        Pause(const Pause&) = delete;

    private:
        MaxVuroProc& engine;
    };

    explicit MaxVuroProc(MaxVuroProcControl& box);
    /** `close` comes first. */
    virtual ~MaxVuroProc();

    // For the main thread. None of them does the work: `wake` follows.

    /** Binds input and output and announces the format, if anything has changed. A run that this interrupts
        starts again. What has failed is only tried again on request. */
    void setup(const VuroSettings& wanted, const VuroOutputShape& user, bool retry);
    /** Asks for a run from the beginning; one that is under way is given up. */
    void start();
    /** Ends the run as if its input had ended. */
    void halt();
    /** Gives the run up and lets the tracks go. No thread touches the engine afterwards. */
    void close();
    /** Does what the turns have left for the main thread. True once for each run that has ended. */
    bool takeReport();
    /** Whether a run has ended and been reported since `forgetFinish`, and since the engine was started. */
    bool hasFinished() const { return ending == Finished; }
    void forgetFinish() { ending &= ~Finished; }
    bool isRunning() const { return state != ProcHalted; }

    /** Has a run go on, if there is one. Any thread. */
    void wake();

    const VuroGraph& getGraph() const { return graph; }
    virtual double getProgress(VuroProgress kind) const = 0;

    // Under the box's lock; NULL where there is no track.
    TavoTrack* inputTrack() const { return lanes.empty() ? nullptr : lanes.back().input.peekTrack(); }
    VuroProcOutput* output() { return lanes.empty() ? nullptr : &lanes.back().output; }

    /** The input track, as long as views should show how much of it is read; else NULL. Under the box's lock. */
    virtual TavoTrack* trackInProgress() const { return nullptr; }

    TavoTrackRef showsProgress; // the track that the box has told of less than all; under the box's lock
    std::atomic<bool> waitsForClock = false;

protected:
    /** One buffer. */
    struct Lane
    {
        Lane(MaxVuroProc* engine, int index) : buffer(index), input(engine, &inputTrackChanged) {}

        const int buffer;
        VuroProcInput input;
        VuroProcOutput output;
        int size = 0;         // of the input when it was bound
        bool isShaped = true; // false: the output has frames, or may get some, before a run takes it
    };

    /** What a turn leaves. */
    enum class Turn
    {
        More,
        Over // all input that there is has been used, or the graph has failed
    };

    /** Tells the graph of the input, and sets `announced`. False when it refuses. */
    virtual bool setupStream() = 0;
    virtual void rewind() = 0;
    virtual Turn advance() = 0;
    /** Of a run that has begun. */
    virtual void finish() = 0;
    /** Whether a change of the input's size needs a new set-up. */
    virtual bool dependsOnSize() const { return false; }
    /** Whether its turns are taken by the box, on its clock. */
    virtual bool runsOnClock() const { return false; }
    /** On the thread of the commit. */
    virtual void inputChanged(const TavoTrack*, uint32_t /*flags*/) {}

    /** Takes a turn, unless somebody else has it. True when there is more to do at once. */
    bool work(bool onWorker);
    /** Asks for a run from the beginning. Any thread. */
    void restart() { state = ProcStart; }
    /** Makes a lane's output a track with room for that many frames. Holds no lock. */
    bool bindTrack(Lane& lane, int frames, VuroShaping shaping);
    /** Whether a turn should end early. */
    bool isInterrupted() const { return pauses > 0 || formatChanged; }

    MaxVuroProcControl& control;
    VuroGraph graph;
    VuroSettings settings;
    std::deque<Lane> lanes;
    VuroOutputShape announced, userShape;
    bool tracksAreNew = true; // since a kind of engine last reset this

private:
    enum State
    {
        ProcStart,
        ProcRunning,
        ProcHalted
    };

    enum Ending : unsigned
    {
        ToReport = 1,
        Finished = 2
    };

    bool workInBackground() override { return work(true); }
    void streamAttributesChanged(Vuro*, Vuro::Attr*) override;
    void signalError(Vuro*, std::string message) override;
    void signalWarning(Vuro*, std::string message) override;
    static void inputTrackChanged(void* engine, TavoTrack*, int, int, uint32_t flags);

    bool isSetUpFor(const VuroSettings& wanted);
    const void* wantedOutput(const Lane& lane);
    bool bindInputs();
    bool bindOutput(Lane& lane, VuroShaping shaping);
    int framesFor(const Lane& lane) const;
    void requestRun();
    bool takeTurn();
    void endRun();
    void announceOutput();

    std::atomic<State> state = ProcHalted;
    bool isValid = false;
    bool hasFailed = false;
    std::atomic<bool> formatChanged = false; // the modules get nothing before the next set-up
    std::atomic<unsigned> ending = 0;        // one word, so that no end counts before it is reported

    t_systhread_mutex turn = nullptr;
    std::atomic<int> pauses = 0;
    std::atomic<bool> again = false; // somebody came during a turn
};
