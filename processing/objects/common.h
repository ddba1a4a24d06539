// What `tavo.process` and `tavo.model` have in common: a track client with a graph, and engines that follow the
// container.
//
// Engines are made, set up, started and deleted on the main thread only; messages and attributes that come on
// another one wait for it. The two clocks look at the engines under the control's lock, and send after it.
#pragma once

#include "maxhelpers/mainThread.h"
#include "objects/client/attributes.h"
#include "objects/client/client.h"
#include "processing/engine/streaming.h"

#include <initializer_list>

struct TavoProcBox;

/** What a class adds. */
struct TavoProcClass
{
    TavoClientKind kind;
    const char* modulePrefix;
    const char* outputName;
    int priority;
    std::unique_ptr<MaxVuroProc> (*newEngine)(MaxVuroProcControl& control);
    /** Completes the settings, which all engines get. Called without locks. */
    void (*completeSettings)(TavoProcBox* x, VuroSettings& settings);
    /** Goes on with an engine that waits for the clock. */
    void (*resume)(TavoProcBox* x, size_t engine);
    /** Tells the patch of the engines whose runs have ended. */
    void (*report)(TavoProcBox* x, const std::vector<size_t>& ended);
};

struct TavoProcBox
{
    TavoTrackClient client;
    const TavoProcClass* ofClass = nullptr;
    std::optional<MaxVuroProcControl> control;
    std::vector<std::unique_ptr<MaxVuroProc>> engines;
    MaxTavo* data = nullptr;        // the engines' container, held
    t_symbol* outputName = nullptr; // of the track, as of the last update
    void* followQueue = nullptr;    // the container has changed

    // These two are written under the control's lock.
    t_atom trackId = {};
    int bufferIndex = -1; // of the engine that is meant; -1: all

    bool wholeContainer = false;            // one engine takes all buffers
    bool selectedOnly = false;              // the other engines don't start by themselves either
    bool readsItsOutput = false;            // itself or in a circle, which has been refused
    bool isNotifying = false;               // of its own output, which needs no update
    bool toldOfCut = false;                 // in this run
    std::atomic<bool> isOffline = false;    // only a bang updates
    std::atomic<uint64_t> attrsVersion = 0; // counts the settings of output track attributes

    void* progressOutlet = nullptr;
    void* dataOutlet = nullptr;
    void* bufferOutlet = nullptr;
    void* messageOutlet = nullptr;

    t_object* object() { return &client.object; }
};

// Life (common.cpp). A new routine calls the first, reads its graph and attributes, and starts the client.

/** Takes the container's name and the input track from the arguments, and answers the text of the graph, or
    NULL. */
t_symbol* tavoProc_init(TavoProcBox* x, const TavoProcClass* ofClass, long ac, t_atom* av);
void tavoProc_free(TavoProcBox* x);

/** For a change of settings. */
void tavoProc_scheduleUpdate(TavoProcBox* x);
/** Brings the engines in line with the container. False when the output would be the input. `asked`: by the
    user, who hears again of what is wrong. */
bool tavoProc_update(TavoProcBox* x, bool asked);
/** The engines that the buffer index means; none when it is too high. */
std::span<const std::unique_ptr<MaxVuroProc>> tavoProc_selected(TavoProcBox* x);
/** Starts the engines that the buffer index means. `wake` follows. */
void tavoProc_start(TavoProcBox* x);
void tavoProc_abort(TavoProcBox* x);
/** -1 when there is no such track. The box has a container, and the caller its lock. */
int tavoProc_inputTrackIndex(const TavoProcBox* x);

// Circles (circles.cpp)

void tavoProc_enlist(TavoProcBox* x);
void tavoProc_delist(TavoProcBox* x);
/** Whether the box's output comes back to its input through other boxes that follow their inputs, or only through
    those that are running or Enabled. */
bool tavoProc_isInCircle(const TavoProcBox* x, bool ofRunning);

// Attributes (attributes.cpp)

/** How the two classes differ in the inspector. */
struct TavoProcLabels
{
    const char* priorityOrder;
    const char* dataOutputLabel;
    const char* progressOrder;
};
/** Registers what both classes have, and the class's own attributes. */
void tavoProc_initClass(t_class* c, TavoClientKind kind, const TavoProcLabels& labels,
                        std::span<const MaxAttributeRow> own);
/** Makes the attributes of the graph's modules the box's. */
void tavoProc_exposeAttributes(TavoProcBox* x);

/** One of some names, by name or by its clamped number. Nothing after an error. */
std::optional<int> tavoProc_readChoice(TavoProcBox* x, const char* what,
                                       std::initializer_list<const char*> names, TavoAtoms atoms);

/** A setter of a function like those of attributes.h, that works on the main thread. */
template <auto Set>
method tavoSetterOnMain()
{
    using Object = std::remove_pointer_t<decltype(tavoObjectOf(Set))>;
    return asMethod(
        &maxSetter_onMainThread<[](Object* x, long ac, t_atom* av) { Set(x, TavoAtoms(av, size_t(ac))); },
                                Object>);
}

/** The same for a message. */
template <auto Take>
method tavoMessageOnMain()
{
    using Object = std::remove_pointer_t<decltype(tavoObjectOf(Take))>;
    return asMethod(
        &maxMethod_onMainThread<
            [](Object* x, t_symbol*, long ac, t_atom* av) { Take(x, TavoAtoms(av, size_t(ac))); }, Object>);
}

// Outlets (outlets.cpp)

/** The number of the engine's buffer, and then a message for each frame. False when the box is gone. */
bool tavoProc_outputFrames(TavoProcBox* x, size_t engine, const VuroFrameRange& range);
/** The output clock's task: the frames that are new, and the progress. */
void tavoProc_outputTick(TavoProcBox* x);
/** The report queue's task. */
void tavoProc_report(TavoProcBox* x);
/** The entry "progress" of a track's info list, which views show. */
void tavoProc_showProgress(TavoTrack* track, double share);
