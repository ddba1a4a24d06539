// The common part of `tavo.process` and `tavo.model`: a track client with a graph of modules, and engines
// that follow the container.
//
// Engines are made, set up, started and deleted on the main thread only. Messages and attributes that come on
// another thread wait for the main thread. The tasks of the two clocks read the engines while they hold the
// control's lock, and send messages after releasing it.
#pragma once

#include "maxhelpers/mainThread.h"
#include "objects/client/attributes.h"
#include "objects/client/client.h"
#include "processing/engine/streaming.h"

#include <initializer_list>

struct TavoProcBox;

/** What each of the two classes adds. */
struct TavoProcClass
{
    TavoClientKind kind;
    const char* modulePrefix;
    const char* outputName;
    int priority;
    std::unique_ptr<MaxVuroProc> (*newEngine)(MaxVuroProcControl& control);
    /** Completes the settings that all engines get. Called without locks. */
    void (*completeSettings)(TavoProcBox* x, VuroSettings& settings);
    /** Continues an engine that was waiting for the clock. */
    void (*resume)(TavoProcBox* x, size_t engine);
    /** Tells the patch which engines have ended their runs. */
    void (*report)(TavoProcBox* x, const std::vector<size_t>& ended);
};

struct TavoProcBox
{
    TavoTrackClient client;
    const TavoProcClass* ofClass = nullptr;
    std::optional<MaxVuroProcControl> control;
    std::vector<std::unique_ptr<MaxVuroProc>> engines;
    MaxTavo* data = nullptr;        // the engines' container, kept alive
    t_symbol* outputName = nullptr; // name of the output track at the last update
    void* followQueue = nullptr;    // called when the container has changed

    // The next two fields are written while the control's lock is held.
    t_atom trackId = {};
    int bufferIndex = -1; // the buffer whose engine is selected; -1: all engines

    bool wholeContainer = false; // a single engine works on all buffers
    // The result goes into a single buffer~, which can take that of one buffer only: the selected one, or the
    // first. No other engine starts.
    bool selectedOnly = false;
    // The box would read its own output, directly or in a circle; this was refused.
    bool readsItsOutput = false;
    bool isNamed = false;       // the user has given the output track a name
    bool toldOfSharing = false; // the user was warned that another box writes into the same track
    // The box is notifying listeners of its own output, so it needs no update.
    bool isNotifying = false;
    // Indices of engines that were deleted before the end of their runs was reported to the patch.
    std::vector<size_t> endedWithoutInput;
    bool toldOfCut = false;                 // the user was warned in this run that the result was cut
    std::atomic<bool> isOffline = false;    // engines are only updated at a bang
    std::atomic<uint64_t> attrsVersion = 0; // counts the settings of output track attributes

    void* progressOutlet = nullptr;
    void* dataOutlet = nullptr;
    void* bufferOutlet = nullptr;
    void* messageOutlet = nullptr;

    t_object* object() { return &client.object; }
};

// Making and freeing a box (common.cpp). A class's new routine calls `tavoProc_init`, reads the graph and the
// attributes, and starts the client.

/** Reads the container's name and the input track from the arguments. Returns the text of the graph, or
    NULL. */
t_symbol* tavoProc_init(TavoProcBox* x, const TavoProcClass* ofClass, long ac, t_atom* av);
void tavoProc_free(TavoProcBox* x);

/** To be called after a change of settings: updates the engines later. */
void tavoProc_scheduleUpdate(TavoProcBox* x);
/** Makes the engines follow the container and the settings. Returns false if the output would be the input.
    `asked`: the user has asked for this, so errors are reported again. */
bool tavoProc_update(TavoProcBox* x, bool asked);
/** Has the engines go on that such an update, or a move of their buffers, has interrupted. */
void tavoProc_wakeChanged(TavoProcBox* x);
/** The engines that a "bang" starts; none if the buffer index is too high. */
std::span<const std::unique_ptr<MaxVuroProc>> tavoProc_selected(TavoProcBox* x);
/** Starts the selected engines. The caller then has to call `wake` for them. */
void tavoProc_start(TavoProcBox* x);
void tavoProc_abort(TavoProcBox* x);
/** The index of the input track, or -1. The box must have a container, and the caller must hold its lock. */
int tavoProc_inputTrackIndex(const TavoProcBox* x);
/** Says why a message has found nothing to work on. */
void tavoProc_reportNoInput(TavoProcBox* x, const char* message);

// Engines (engines.cpp)

/** Brings the number of engines to `count`: deletes the last ones, or makes new ones. */
void tavoProc_keepEngines(TavoProcBox* x, size_t count);
/** Gives each buffer an engine, and moves the engines along with their buffers. */
void tavoProc_followBuffers(TavoProcBox* x);

// Other boxes (otherBoxes.cpp)

void tavoProc_enlist(TavoProcBox* x);
void tavoProc_delist(TavoProcBox* x);
/** The first box besides this one that writes into a track of the first buffer, or NULL. */
TavoProcBox* tavoProc_findOtherWriter(const TavoProcBox* x, const TavoTrack* track);
/** Notes whether the box shares its output track with another one that has been started. Warns if neither was
    given a name for it, since their results would be mixed by mistake. */
void tavoProc_noteSharing(TavoProcBox* x);
/** Whether the box's output comes back to its input through other boxes. With `ofRunning`, only boxes that
    are running or Enabled count; otherwise all boxes that follow their inputs. */
bool tavoProc_isInCircle(const TavoProcBox* x, bool ofRunning);

// Attributes (attributes.cpp)

/** What the two classes show differently in the inspector. */
struct TavoProcLabels
{
    const char* priorityOrder;
    const char* dataOutputLabel;
    const char* progressOrder;
};
/** Adds the messages and attributes that both classes have, and the class's own attributes. */
void tavoProc_initClass(t_class* c, TavoClientKind kind, const TavoProcLabels& labels,
                        std::span<const MaxAttributeRow> own);
/** Adds the attributes of the graph's modules to the box. */
void tavoProc_exposeAttributes(TavoProcBox* x);

/** Reads a choice among some names, given as a name or as a number, which is clamped. No value after an
    error. */
std::optional<int> tavoProc_readChoice(TavoProcBox* x, const char* what,
                                       std::initializer_list<const char*> names, TavoAtoms atoms);

/** A setter that calls a function like those of attributes.h on the main thread. */
template <auto Set>
method tavoSetterOnMain()
{
    using Object = std::remove_pointer_t<decltype(tavoObjectOf(Set))>;
    return asMethod(
        &maxSetter_onMainThread<[](Object* x, long ac, t_atom* av) { Set(x, TavoAtoms(av, size_t(ac))); },
                                Object>);
}

/** A message that calls such a function on the main thread. */
template <auto Take>
method tavoMessageOnMain()
{
    using Object = std::remove_pointer_t<decltype(tavoObjectOf(Take))>;
    return asMethod(
        &maxMethod_onMainThread<
            [](Object* x, t_symbol*, long ac, t_atom* av) { Take(x, TavoAtoms(av, size_t(ac))); }, Object>);
}

// Outlets (outlets.cpp)

/** Sends the number of a buffer, and then a message for each frame. Returns false if the box was freed
    meanwhile. */
bool tavoProc_outputFrames(TavoProcBox* x, int buffer, const VuroFrameRange& range);
/** The output clock's task: sends new frames and the progress. */
void tavoProc_outputTick(TavoProcBox* x);
/** The report queue's task: reports runs that have ended. */
void tavoProc_report(TavoProcBox* x);
/** Sets the entry "progress" in a track's info list, which views show. */
void tavoProc_showProgress(TavoTrack* track, double share);
