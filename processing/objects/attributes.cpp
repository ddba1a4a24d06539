// The attributes of `tavo.process` and `tavo.model`: their own, those of the output track, and those of the
// graph's modules.

#include "processing/objects/common.h"

#include "objects/client/boxTexts.h"
#include "objects/client/trackAttributes.h"

#include <max/max.h>

#include <algorithm>
#include <string_view>

namespace {

t_atom getTrackId(TavoProcBox* x)
{
    std::lock_guard guard(x->control->lock);
    return x->trackId.a_type == A_NOTHING ? tavoAtom_fromSym(gensym("")) : x->trackId;
}

void setTrackId(TavoProcBox* x, TavoAtoms atoms)
{
    if (atoms.empty()) return;
    std::lock_guard guard(x->control->lock);
    x->trackId = atoms[0];
    tavoProc_scheduleUpdate(x);
}

t_atom getBufferIndex(TavoProcBox* x)
{
    std::lock_guard guard(x->control->lock);
    return x->bufferIndex < 0 ? tavoAtom_fromSym(gensym("all")) : tavoAtom_fromLong(x->bufferIndex + 1);
}

void setBufferIndex(TavoProcBox* x, TavoAtoms atoms)
{
    const bool isNumber = tavoAtoms_beginWithNumber(atoms);
    if (!isNumber && tavoAtoms_getSymbol(atoms) != gensym("all"))
        return object_error(x->object(), "missing or invalid arguments for attribute @bufferindex");
    {
        std::lock_guard guard(x->control->lock);
        x->bufferIndex = isNumber ? std::max(tavoAtom_getInt(atoms[0]), 0) - 1 : -1;
    }
    // Done at once, so that attributes of modules that are set next find their engine.
    if (x->ofClass->kind != TavoClientProcess || x->client.initialising) return;
    tavoProc_update(x, false);
    tavoProc_wakeChanged(x);
}

t_atom getPriority(TavoProcBox* x)
{
    return tavoAtom_fromLong(x->control->priority);
}

void setPriority(TavoProcBox* x, TavoAtoms atoms)
{
    constexpr int step = SYSTHREAD_PRIORITY_MAX / 2;
    MaxVuroProcControl& control = *x->control;
    const auto priority =
        tavoProc_readChoice(x, "priority", {"lowest", "low", "default", "high", "highest", "sync"}, atoms);
    if (!priority) return;
    const bool isSync = *priority == VuroPrioritySync,
               changesThread = isSync != (control.priority == VuroPrioritySync);
    if (changesThread) tavoProc_abort(x);
    control.priority = *priority;
    if (!isSync) control.crew.setPriority((*priority - VuroPriorityDefault) * step);
    if (!changesThread || !control.continuous) return;
    tavoProc_start(x);
    for (const auto& engine : tavoProc_selected(x)) engine->wake();
}

/** Skips the frames that are already in the output: when sending them is switched on, it begins with frames
    that come from now on. */
void skipPresentFrames(TavoProcBox* x)
{
    std::lock_guard guard(x->control->lock);
    for (const auto& engine : x->engines)
        engine->forOutputs([](int, VuroProcOutput& output) {
            if (TavoTrack* track = output.peekTrack()) output.framesOutput = VuroFrames(track).end();
        });
}

t_atom getDataOutput(TavoProcBox* x)
{
    return tavoAtom_fromLong(x->control->dataOutput);
}

void setDataOutput(TavoProcBox* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms)) return;
    const bool on = tavoAtom_getInt(atoms[0]) != 0;
    if (on && !x->control->dataOutput) skipPresentFrames(x);
    x->control->dataOutput = on;
}

t_atom getProgressOutput(TavoProcBox* x)
{
    return tavoAtom_fromLong(int(x->control->progressOutput.load()));
}

void setProgressOutput(TavoProcBox* x, TavoAtoms atoms)
{
    const std::initializer_list<const char*> names = {"off", "time", "index", "fill", "input"};
    if (const auto mode = tavoProc_readChoice(x, "progress output mode", names, atoms))
        x->control->progressOutput = VuroProgress(*mode);
}

t_max_err setTrackAttr(TavoProcBox* x, void* attribute, long ac, t_atom* av)
{
    if (!tavoTrackClient_setTrackAttr(&x->client, attribute, {av, size_t(ac)})) return MAX_ERR_NONE;
    if (attr_getname(attribute) == gensym("framerate")) object_attr_touch(x, gensym("samplerate"));
    if (tavoTrackClient_getAttrId(attribute) == TavoAttrName) x->isNamed = *atom_getsym(av)->s_name;
    x->attrsVersion++;
    tavoProc_scheduleUpdate(x);
    return MAX_ERR_NONE;
}

// If a buffer index is set, the attributes of modules are those of this buffer's engine alone.

t_max_err getModuleAttr(TavoProcBox* x, void* attribute, long* ac, t_atom** av)
{
    MaxVuroHost& host = x->control->host;
    std::lock_guard guard(x->control->lock);
    const auto selected = tavoProc_selected(x);
    if (x->bufferIndex < 0 || x->engines.empty())
        return maxAttribute_answer(ac, av, host.getAttr(attr_getname(attribute), host.getGraph()));
    if (selected.empty()) return maxAttribute_answer(ac, av, {});
    return maxAttribute_answer(ac, av, host.getAttr(attr_getname(attribute), selected[0]->getGraph()));
}

void setModuleValues(TavoProcBox* x, t_symbol* name, long ac, t_atom* av)
{
    MaxVuroHost& host = x->control->host;
    const TavoAtoms values(av, size_t(ac));
    const bool silent = x->ofClass->kind == TavoClientProcess;
    const bool isForAll = x->bufferIndex < 0 || x->engines.empty();
    if (isForAll && !host.setAttr(name, values, host.getGraph(), silent)) return;
    if (!isForAll && tavoProc_selected(x).empty())
        return object_error(x->object(), "invalid buffer index for attribute %s", name->s_name);
    for (const auto& engine : isForAll ? std::span(std::as_const(x->engines)) : tavoProc_selected(x)) {
        {
            const MaxVuroProc::Pause pause(*engine);
            host.setAttr(name, values, engine->getGraph(), false);
        }
        engine->wake();
    }
}

t_max_err setModuleAttr(TavoProcBox* x, void* attribute, long ac, t_atom* av)
{
    maxMethod_onMainThread<setModuleValues>(x, attr_getname(attribute), ac, av);
    return MAX_ERR_NONE;
}

void abortMessage(TavoProcBox* x, TavoAtoms)
{
    tavoProc_abort(x);
}

}

std::optional<int> tavoProc_readChoice(TavoProcBox* x, const char* what,
                                       std::initializer_list<const char*> names, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms))
        return std::clamp(tavoAtom_getInt(atoms[0]), 0, int(names.size()) - 1);
    if (const t_symbol* name = tavoAtoms_getSymbol(atoms)) {
        const auto found = std::ranges::find(names, std::string_view(name->s_name));
        if (found != names.end()) return int(found - names.begin());
        object_error(x->object(), "invalid argument %s for %s", name->s_name, what);
    } else {
        object_error(x->object(), "%s argument for %s", atoms.empty() ? "missing" : "invalid", what);
    }
    return std::nullopt;
}

void tavoProc_exposeAttributes(TavoProcBox* x)
{
    x->control->host.exposeAttributes(asMethod(getModuleAttr), asMethod(setModuleAttr));
}

void tavoProc_initClass(t_class* c, TavoClientKind kind, const TavoProcLabels& labels,
                        std::span<const MaxAttributeRow> own)
{
    const MaxAttributeRow attributes[] = {
        {.name = "bufferindex",
         .type = "atom",
         .label = "Buffer Index",
         .order = "2",
         .getter = tavoGetter<getBufferIndex>(),
         .setter = tavoSetterOnMain<setBufferIndex>()},
        {.name = "trackid",
         .type = "atom",
         .label = "Input Track Id",
         .order = "3",
         .getter = tavoGetter<getTrackId>(),
         .setter = tavoSetterOnMain<setTrackId>()},
        {.name = "priority",
         .type = "long",
         .label = "Process Thread Priority",
         .order = labels.priorityOrder,
         .style = "enumindex",
         .choices = "lowest low default high highest sync",
         .readsWords = true,
         .getter = tavoGetter<getPriority>(),
         .setter = tavoSetterOnMain<setPriority>()},
        {.name = "dataoutput",
         .type = "long",
         .label = labels.dataOutputLabel,
         .order = "13",
         .style = "onoff",
         .getter = tavoGetter<getDataOutput>(),
         .setter = tavoSetter<setDataOutput>()},
        {.name = "progressoutput",
         .type = "long",
         .label = "Progress Report Format",
         .order = labels.progressOrder,
         .style = "enumindex",
         .choices = "off time index fill input",
         .getter = tavoGetter<getProgressOutput>(),
         .setter = tavoSetter<setProgressOutput>()},
    };
    tavoTrackClient_initClass(c);
    class_addmethod(c, tavoMessageOnMain<abortMessage>(), "abort", A_GIMME, 0);
    class_addmethod(c, asMethod(tavoBox_helpName), "helpname", A_CANT, 0);
    maxClass_addAttributes(c, attributes);
    maxClass_addAttributes(c, own);
    tavoTrackClient_addTrackAttributes(c, kind, asMethod(tavoTrackClient_getTrackAttr),
                                       asMethod(setTrackAttr));
}
