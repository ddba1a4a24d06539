// An engine runs its own copy of a box's graph over one or more buffers. This is the common part of all kinds
// of engines: their set-up, and which thread works when.
//
// Work is done in short turns, by one thread at a time: a worker, or, with the priority "sync", the thread
// that asks for the work. The main thread changes an engine between two turns, while it holds a Pause. To get
// a Pause it must hold no lock of the container, because the present turn may need that lock to end.
#pragma once

#include "objects/client/followedTrack.h"
#include "processing/engine/control.h"

#include <deque>

class MaxVuroProc : protected Vuro::Parent, VuroCrew::Job
{
public:
    /** Keeps all other threads from working as long as it exists. Call `wake` afterwards. */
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
    /** `close` must be called before. */
    virtual ~MaxVuroProc();

    // For the main thread. These functions don't do the engine's work: the caller has to call `wake`
    // afterwards.

    /** Binds the input and the output and announces the format, if anything has changed. A run that is
        interrupted by this starts again. A set-up that has failed is repeated only with `retry`. */
    void setup(const VuroSettings& wanted, const VuroOutputShape& user, bool retry);
    /** Tells the engine that its buffer has another index now. The present run goes on. */
    void moveTo(int buffer);
    /** Calls `wake` if there was a set-up or a move since the last call, so that other engines aren't
        disturbed. */
    void wakeAfterInterruption();
    /** Starts a run from the beginning, and gives up the present one. */
    void start();
    /** Ends the run as if its input had ended. */
    void halt();
    /** Gives up the run and releases the tracks. No thread uses the engine afterwards. Returns true if the
        patch still has to hear of the end of a run. */
    bool close();
    /** Does what the turns have left for the main thread. Returns true once for each run that has ended. */
    bool takeReport();
    /** Whether the last run that was asked for has ended and been reported. True if there was none yet. */
    bool hasFinished() const { return ending == Finished; }
    /** Called when a run is asked for, even if only other engines of the box take part. */
    void forgetFinish() { ending &= ~Finished; }
    bool isRunning() const { return state != ProcHalted; }
    /** Whether there is an input for each of the engine's buffers. */
    bool hasInput() const;

    /** Continues a run, if there is one. Any thread. */
    void wake();

    const VuroGraph& getGraph() const { return graph; }
    virtual double getProgress(VuroProgress kind) const = 0;

    // The input track and the output of the first buffer, or NULL. The caller must hold the box's lock.
    TavoTrack* inputTrack() const { return lanes.empty() ? nullptr : lanes.front().input.peekTrack(); }
    VuroProcOutput* output() { return lanes.empty() ? nullptr : &lanes.front().output; }
    /** Calls a function with the index of each buffer and its output. */
    template <typename Function>
    void forOutputs(Function function)
    {
        for (Lane& lane : lanes) function(lane.buffer, lane.output);
    }

    /** The input track while views should show how much of it has been read, or else NULL. The caller must
        hold the box's lock. */
    virtual TavoTrack* trackInProgress() const { return nullptr; }

    // The input track, by which the box finds the engine's buffer again when buffers have moved. For the main
    // thread.
    TavoFollowedTrack source;
    // The track on which views show an unfinished progress; guarded by the box's lock.
    TavoTrackRef showsProgress;
    std::atomic<bool> waitsForClock = false;

protected:
    /** The input and the output for one buffer. */
    struct Lane
    {
        Lane(MaxVuroProc* engine, int index) : buffer(index), input(engine, &inputTrackChanged) {}

        int buffer;
        VuroProcInput input;
        VuroProcOutput output;
        int size = 0;         // size of the input when it was bound
        bool isShaped = true; // false: the output has frames, or may get some, that only a run replaces
    };

    /** What is left to do after a turn. */
    enum class Turn
    {
        More,
        Over // the present input has been used up, or the graph has failed
    };

    /** Announces the input to the graph, and sets `announced`. Returns false if the graph refuses. */
    virtual bool setupStream() = 0;
    virtual void rewind() = 0;
    virtual Turn advance() = 0;
    /** Ends a run that has begun. */
    virtual void finish() = 0;
    /** Whether a change of the input's size needs a new set-up. */
    virtual bool dependsOnSize() const { return false; }
    /** Whether the box does the engine's work, with its clock. */
    virtual bool runsOnClock() const { return false; }
    /** Called when the input track was committed, on the thread of the commit. */
    virtual void inputChanged(const TavoTrack*, uint32_t /*flags*/) {}

    /** Works for one turn, unless another thread is at work. Returns true if there is more to do at once. */
    bool work(bool onWorker);
    /** Has the present run, if there is one, begin again at the next turn. Any thread. */
    void restart()
    {
        State running = ProcRunning;
        state.compare_exchange_strong(running, ProcStart);
    }
    /** Keeps frames from the modules until the next set-up, and asks for it. Any thread. */
    void requestSetup();
    /** Binds a lane's output to a track with room for this many frames. The caller must hold no lock. */
    bool bindTrack(Lane& lane, int frames, VuroShaping shaping);
    /** Whether a turn should end early. */
    bool isInterrupted() const { return pauses > 0 || formatChanged; }

    /** The shape of a lane's output, and the same without the user's attributes. */
    VuroOutputShape shapeOf(const Lane& lane) const { return announcedFor(lane).overriddenBy(userShape); }
    VuroOutputShape announcedFor(const Lane& lane) const;

    MaxVuroProcControl& control;
    VuroGraph graph;
    VuroSettings settings;
    std::deque<Lane> lanes;
    VuroOutputShape announced; // for the first lane
    VuroOutputShape userShape;
    // Whether tracks or formats have changed since the derived class last reset this.
    bool isChanged = true;
    // Whether a paste, or another edit of several tracks, has appended frames to the input. It may have put
    // frames into the output, too, which a run has to replace.
    std::atomic<bool> inputWasPasted = false;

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
    int framesFor(const Lane& lane, int more = 0) const;
    bool keepsDropped(const Lane& lane) const;
    void requestRun();
    bool takeTurn(bool onWorker);
    bool areTracksInPlace() const;
    bool takeOtherResults(const Lane& lane);
    bool endUnlessChanged(bool onWorker);
    void reportEnd();
    void announceOutput();

    std::atomic<State> state = ProcHalted;
    bool isValid = false;
    bool hasFailed = false;
    std::atomic<bool> formatChanged = false; // the modules get no frames before the next set-up
    // Both flags are in one word, so that a run never counts as finished before it is reported.
    std::atomic<unsigned> ending = Finished;
    bool wasInterrupted = false;

    t_systhread_mutex turn = nullptr;
    std::atomic<int> pauses = 0;
    std::atomic<bool> again = false; // another thread asked for work during the present turn
};
