// The box `tavo.process`: runs a graph of modules over one track of every buffer, into a track or a buffer~.
//
// Without modules, the patch does the processing: each frame is sent out of the data outlet, and a list that
// comes back to the right inlet before the outlet returns becomes the next frame of the output.

#include "core/track/frames.h"
#include "maxhelpers/buffers.h"
#include "maxhelpers/liveObjects.h"
#include "maxhelpers/record.h"
#include "processing/objects/classes.h"
#include "processing/objects/common.h"

#include <max/max.h>

#include <algorithm>

namespace {

enum Mode
{
    Disabled,
    Enabled,
    Offline
};

struct TavoProcess : TavoProcBox
{
    std::atomic<int> mode = Disabled;
    std::atomic<int> maxFrames = 256;
    std::atomic<int> prepad = 0;
    std::atomic<t_symbol*> outputBuffer = nullptr;
    bool warnedOfSameBuffer = false;
    const t_symbol* brokenGraph = nullptr; // the text of a graph that couldn't be made: the box does nothing
    void* processQueue = nullptr;
    void* loopbackInlet = nullptr;
};

t_class* processClass = nullptr;

/** Where the patch's answer goes, while this thread sends a frame to the patch. */
struct Loopback
{
    TavoTrack* output = nullptr;
    bool isUsers = false;   // the output is the user's own track, which keeps its layout
    int64_t wantedSize = 0; // of a frame of the result
    int written = 0;        // frames
};
thread_local Loopback loopback;

/** Sends an engine's next block to the patch. Returns false if there was none, or if the box was freed
    meanwhile. */
bool relayBlock(TavoProcBox* x, size_t index)
{
    const auto engine = [&] { return static_cast<MaxStreamProc*>(x->engines[index].get()); };
    std::optional<VuroFrameRange> block;
    TavoTrackRef output;
    Loopback answer;
    {
        std::lock_guard guard(x->control->lock);
        if (index >= x->engines.size()) return false;
        block = engine()->takeBlock();
        if (const VuroProcOutput* to = block ? engine()->output() : nullptr) {
            output = TavoTrackRef(to->peekTrack());
            answer = {output.get(), to->isUsers(), to->getWantedSize(), 0};
        }
    }
    if (!block || !block->track) return block.has_value();
    const Loopback outer = std::exchange(loopback, answer);
    const auto* outerSender = std::exchange(MaxVuroProcControl::currentSender, &*x->control);
    const bool isAlive = tavoProc_outputFrames(x, int(index), *block);
    MaxVuroProcControl::currentSender = outerSender;
    answer = std::exchange(loopback, outer);
    if (!isAlive) return false;
    std::lock_guard guard(x->control->lock);
    if (index < x->engines.size()) engine()->noteOutput(answer.output, answer.written);
    return true;
}

/** Sends one block for each tick of the clock, so that other clocks get their turn. */
void resume(TavoProcBox* x, size_t index)
{
    const TavoWeakObject alive(x);
    const bool hasMore = relayBlock(x, index);
    if (!alive) return;
    if (!hasMore && x->control->continuous) return clock_fdelay(x->control->outputClock, 0);
    std::lock_guard guard(x->control->lock);
    if (hasMore && index < x->engines.size()) x->engines[index]->wake();
}

/** Appends a frame to the output. Returns false if the track had no room for the result. */
bool appendFrame(Loopback& to, TavoAtoms atoms)
{
    TavoTrack* track = to.output;
    const double time = tavoAtoms_getNumber(atoms, 0, 0);
    const bool hasTime = track->timeTags && tavoAtoms_beginWithNumber(atoms);
    if (track->timeTags && !atoms.empty()) atoms = atoms.subspan(1);
    const bool hasRoom = vuroOutput_hasRoom(track, 1);
    const bool fits =
        std::min<int64_t>(std::ssize(atoms), to.wantedSize) <= tavoTrack_frameSize(track) && hasRoom;
    to.written += hasRoom;
    std::vector<float> values(std::min(atoms.size(), size_t(tavoTrack_frameSize(track))) + 1);
    for (size_t i = 0; i + 1 < values.size(); i++)
        values[i] = tavoAtom_isNumber(atoms[i]) ? float(tavoAtom_getNumber(atoms[i])) : 0;
    tavoTrack_writeFrames(track, hasTime ? &time : nullptr, values.data(), int(values.size()) - 1, 1, false);
    tavoTrack_changed(track); // other boxes may follow the result
    return fits;
}

void takeLoopback(TavoProcess* x, t_symbol* selector, long ac, t_atom* av)
{
    if (proxy_getinlet(x->object()) == 0)
        return object_error(x->object(), "inlet: %d doesn't understand %s", 0,
                            selector ? selector->s_name : "list");
    if (MaxVuroProcControl::currentSender != &*x->control)
        return object_error(x->object(), "invalid loopback input");
    if (!loopback.output) return;
    const bool fits = appendFrame(loopback, {av, size_t(ac)});
    if (!fits && loopback.isUsers) x->control->resultWasCut = true;
    qelem_set(x->control->reportQueue);
    if (x->control->progressOutput != VuroProgress::Off) clock_fdelay(x->control->outputClock, 0);
}

void takeInt(TavoProcess* x, t_atom_long value)
{
    t_atom atom = tavoAtom_fromLong(value);
    takeLoopback(x, gensym("int"), 1, &atom);
}

void takeFloat(TavoProcess* x, double value)
{
    t_atom atom = tavoAtom_fromFloat(value);
    takeLoopback(x, gensym("float"), 1, &atom);
}

/** Warns if a result goes into the track, since there is no buffer~ for it. */
void warnOfMissingBuffer(TavoProcess* x)
{
    const AudioBufferArrayRef* family = &x->control->outputBuffers;
    const auto selected = tavoProc_selected(x);
    const auto found = std::ranges::find_if(selected, [&](const auto& engine) {
        return family->name && engine->output() && engine->output()->peekTrack();
    });
    if (found == selected.end()) return;
    const auto index = int(&*found - x->engines.data());
    const bool hasOthers = audioBufferArrayRef_peekBuffer(family, index); // a placeholder
    const t_symbol* name = hasOthers ? audioBufferArray_memberName(family->name, index) : family->name;
    object_warn(x->object(), "there is no buffer~ %s: the result goes into the track %s", name->s_name,
                x->outputName->s_name);
}

/** Starts the selected engines. Returns false if there are none with an input. */
bool startProcs(TavoProcess* x)
{
    warnOfMissingBuffer(x);
    const auto selected = tavoProc_selected(x);
    const bool hasInput = std::ranges::any_of(selected, &MaxVuroProc::hasInput);
    const size_t count = selected.size(), first = size_t(std::max(x->bufferIndex, 0));
    for (const auto& engine : x->engines) engine->forgetFinish();
    tavoProc_start(x);
    if (x->control->host.getGraph().top() || x->control->priority != VuroPrioritySync) {
        for (const auto& engine : x->engines) engine->wake();
        return hasInput;
    }
    const TavoWeakObject alive(x);
    for (size_t i = first; i < first + count; i++)
        while (alive && relayBlock(x, i)) {
        }
    return hasInput;
}

/** Whether the box can work. Reports a broken graph. */
bool hasGraph(TavoProcess* x)
{
    if (x->brokenGraph)
        object_error(x->object(), "syntax error: can't create vuro chain '%s'", x->brokenGraph->s_name);
    return !x->brokenGraph;
}

void process(TavoProcess* x)
{
    if (hasGraph(x) && tavoProc_update(x, true) && !startProcs(x)) tavoProc_reportNoInput(x, "bang");
}

void bang(TavoProcess* x)
{
    if (x->control->priority == VuroPrioritySync && systhread_ismainthread())
        process(x);
    else
        qelem_set(x->processQueue);
}

void report(TavoProcBox* x, const std::vector<size_t>& ended)
{
    const TavoWeakObject alive(x);
    const bool allEnded = std::ranges::all_of(x->engines, &MaxVuroProc::hasFinished);
    for (const size_t i : ended) {
        if (TavoTrack* input = i < x->engines.size() ? x->engines[i]->inputTrack() : nullptr)
            tavoProc_showProgress(input, 1);
        const t_atom buffer = tavoAtom_fromLong(t_atom_long(i) + 1);
        outlet_anything(x->messageOutlet, gensym("done"), 1, &buffer);
        if (!alive) return;
    }
    if (allEnded) outlet_anything(x->messageOutlet, gensym("alldone"), 0, nullptr);
}

/** Sends the output to the buffer~ objects with this name, or, if it is NULL, to none. */
void setOutputBuffers(TavoProcess* x, VuroSettings& settings, t_symbol* name)
{
    AudioBufferArrayRef* family = &x->control->outputBuffers;
    settings.outputBuffer = name;
    if (family->name != name) audioBufferArrayRef_setName(family, name);
    if (name) audioBufferArrayRef_setNumBuffers(family, settings.numBuffers);
    x->selectedOnly = dovramax::get_buffer(name); // a single buffer~ can take the output of one buffer only
}

/** Whether an engine would write to the buffer~ that it reads. A buffer~ may have several names: "c" can
    stand for all buffers of a container, and "c.1" for the first. */
bool sharesBuffer(TavoProcess* x, const VuroSettings& settings)
{
    if (settings.inputTrack != VuroAudioInput || !settings.outputBuffer) return false;
    if (settings.outputBuffer == x->data->name) return true;
    const int first = x->selectedOnly ? std::max(x->bufferIndex, 0) : 0;
    const int end = x->selectedOnly ? first + 1 : settings.numBuffers;
    for (int i = first; i < end; i++) {
        const t_buffer_obj* written = audioBufferArrayRef_peekBuffer(&x->control->outputBuffers, i);
        if (!audioBufferArray_isPlaceholder(written) &&
            written == audioBufferArrayRef_peekBuffer(&x->data->audioBuffers, i))
            return true;
    }
    return false;
}

void completeSettings(TavoProcBox* box, VuroSettings& settings)
{
    auto* x = static_cast<TavoProcess*>(box);
    if (x->brokenGraph) settings.inputTrack = -1;
    settings.blockSize = std::max(x->maxFrames.load(), 1);
    settings.prepad = std::max(x->prepad.load(), 0);
    t_symbol* name = x->outputBuffer;
    setOutputBuffers(x, settings, name == gensym("[audio]") ? x->data->name : name);
    const bool isSame = sharesBuffer(x, settings);
    if (isSame && !x->warnedOfSameBuffer)
        object_warn(x->object(), "can't read and write in the same buffer~");
    x->warnedOfSameBuffer = isSame;
    if (isSame) setOutputBuffers(x, settings, nullptr);
}

void outputBufferChanged(void* owner, int code)
{
    auto* x = static_cast<TavoProcess*>(owner);
    if (code == AudioBufferModified)
        object_notify(x, gensym("output_audio_buffer_changed"), nullptr);
    else
        tavoProc_scheduleUpdate(x);
}

constexpr TavoProcClass processKind = {
    .kind = TavoClientProcess,
    .modulePrefix = "vuro",
    .outputName = "proc",
    .priority = VuroPriorityDefault,
    .newEngine = [](MaxVuroProcControl& control) -> std::unique_ptr<MaxVuroProc> {
        return std::make_unique<MaxStreamProc>(control);
    },
    .completeSettings = completeSettings,
    .resume = resume,
    .report = report};

void* newProcess(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoProcess>(processClass);
    if (!x) return nullptr;
    const t_symbol* text = tavoProc_init(x, &processKind, ac, av);
    x->processQueue = qelem_new(x, asMethod(process));
    x->loopbackInlet = proxy_new(x, 1, nullptr);
    audioBufferArrayRef_init(&x->control->outputBuffers, x, outputBufferChanged);
    if (text && !x->control->host.setGraph(text->s_name)) x->brokenGraph = text;
    hasGraph(x);
    tavoProc_exposeAttributes(x);
    attr_args_process(x, short(ac), av);
    tavoTrackClient_start(&x->client);
    return x;
}

void freeProcess(TavoProcess* x)
{
    tavoProc_free(x);
    qelem_free(x->processQueue);
    object_free(x->loopbackInlet);
    maxRecord_destroy(x);
}

template <std::atomic<int> TavoProcess::*Field>
void setNumber(TavoProcess* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms)) return;
    x->*Field = tavoAtom_getInt(atoms[0]);
    tavoProc_scheduleUpdate(x);
}

void setMode(TavoProcess* x, TavoAtoms atoms)
{
    const auto mode = tavoProc_readChoice(x, "process", {"Disabled", "Enabled", "Offline"}, atoms);
    if (!mode || x->mode.exchange(*mode) == *mode) return;
    x->isOffline = *mode == Offline;
    if (*mode != Enabled && x->control->priority == VuroPrioritySync)
        for (const auto& engine : x->engines) engine->halt(); // no report, as it is still continuous
    x->control->continuous = *mode == Enabled;
    tavoProc_scheduleUpdate(x);
    if (*mode != Enabled)
        tavoProc_abort(x);
    else if (!x->client.initialising && hasGraph(x) && tavoProc_update(x, false)) // false in a circle
        startProcs(x);
}

t_atom getOutputBuffer(TavoProcess* x)
{
    t_symbol* name = x->outputBuffer;
    return tavoAtom_fromSym(name ? name : gensym(""));
}

void setOutputBuffer(TavoProcess* x, TavoAtoms atoms)
{
    t_symbol* name = tavoAtoms_getSymbol(atoms);
    x->outputBuffer = name && *name->s_name ? name : nullptr;
    tavoProc_scheduleUpdate(x);
}

}

void tavoprocess_initClass()
{
    const MaxAttributeRow attributes[] = {
        {.name = "outputbuffer",
         .type = "atom",
         .label = "Output Buffer Id",
         .order = "4",
         .getter = tavoGetter<getOutputBuffer>(),
         .setter = tavoSetter<setOutputBuffer>()},
        {.name = "process",
         .type = "long",
         .order = "11",
         .style = "enumindex",
         .choices = "Disabled Enabled Offline",
         .readsWords = true,
         .getter = tavoNumberGetter<&TavoProcess::mode>(),
         .setter = tavoSetterOnMain<setMode>()},
        {.name = "maxframes",
         .type = "long",
         .label = "Max Input Frames",
         .order = "15",
         .getter = tavoNumberGetter<&TavoProcess::maxFrames>(),
         .setter = tavoSetter<setNumber<&TavoProcess::maxFrames>>()},
        {.name = "prepad",
         .type = "long",
         .label = "Zero Pre-Padding",
         .order = "16",
         .getter = tavoNumberGetter<&TavoProcess::prepad>(),
         .setter = tavoSetter<setNumber<&TavoProcess::prepad>>()},
    };
    t_class* c = processClass = class_new("tavo.process", asMethod(newProcess), asMethod(freeProcess),
                                          sizeof(TavoProcess), nullptr, A_GIMME, 0);
    tavoProc_initClass(c, TavoClientProcess, {"12", "Output Data", "14"}, attributes);
    class_addmethod(c, asMethod(bang), "bang", 0);
    class_addmethod(c, asMethod(takeLoopback), "list", A_GIMME, 0);
    class_addmethod(c, asMethod(takeInt), "int", A_LONG, 0);
    class_addmethod(c, asMethod(takeFloat), "float", A_FLOAT, 0);
    class_register(gensym("box"), c);
}
