// The box `tavo.model`: trains a modelling module on a track, with all buffers together or with each buffer
// separately, and sends the resulting model.

#include "maxhelpers/liveObjects.h"
#include "maxhelpers/record.h"
#include "processing/engine/training.h"
#include "processing/objects/classes.h"
#include "processing/objects/common.h"

#include <max/max.h>

#include <algorithm>

namespace {

struct TavoModel : TavoProcBox
{
    std::atomic<int> partition = 0; // 0: the whole container, 1: each buffer
    std::atomic<int> mergeMode = 0;
    std::atomic<t_symbol*> mergeSuffix = gensym("");
};

t_class* modelClass = nullptr;

MaxLemuProc& trainer(const std::unique_ptr<MaxVuroProc>& engine)
{
    return static_cast<MaxLemuProc&>(*engine);
}

/** Starts training, or reports that the message has found nothing to train. */
void run(TavoModel* x, const char* message, bool recollect, bool step)
{
    if (!tavoProc_update(x, true)) return;
    const auto selected = tavoProc_selected(x);
    for (const auto& engine : selected) trainer(engine).plan(recollect, step);
    tavoProc_start(x);
    for (const auto& engine : x->engines) engine->wake();
    if (!std::ranges::any_of(selected, &MaxVuroProc::hasInput) || !trainer(selected[0]).hasModule())
        tavoProc_reportNoInput(x, message);
}

void bang(TavoModel* x, TavoAtoms)
{
    run(x, "bang", true, false);
}

void start(TavoModel* x, TavoAtoms)
{
    run(x, "start", true, true);
}

void step(TavoModel* x, TavoAtoms)
{
    run(x, "step", false, true);
}

std::string modelText(TavoModel* x)
{
    if (x->engines.size() != 1) return {};
    const std::string text = trainer(x->engines[0]).getModel();
    x->engines[0]->wake();
    return text;
}

void fillDictionary(TavoModel* x, t_dictionary* dictionary, const std::string& text)
{
    t_dictionary* parsed = nullptr;
    char problem[2048] = "";
    if (dictobj_dictionaryfromstring(&parsed, text.c_str(), 1, problem) != MAX_ERR_NONE)
        return object_error(x->object(), "error parsing json model into dict: %s", problem);
    dictionary_clone_to_existing(parsed, dictionary);
    object_free(parsed);
}

void getModel(TavoModel* x, TavoAtoms atoms)
{
    const std::string text = modelText(x);
    if (atoms.empty()) {
        const t_atom model = tavoAtom_fromSym(gensym(text.c_str()));
        outlet_anything(x->messageOutlet, gensym("getmodel"), 1, &model);
        return;
    }
    t_symbol* name = tavoAtoms_getSymbol(atoms);
    t_dictionary* dictionary = name ? dictobj_findregistered_retain(name) : nullptr;
    if (!dictionary) return object_error(x->object(), "argument to getmodel must be a dictionary name");
    if (text.empty())
        object_error(x->object(), "there is no model for dictionary %s", name->s_name);
    else
        fillDictionary(x, dictionary, text);
    dictobj_release(dictionary);
}

void report(TavoProcBox* x, const std::vector<size_t>& ended)
{
    const TavoWeakObject alive(x);
    for (size_t i = 0; alive && i < ended.size(); i++)
        outlet_anything(x->messageOutlet, gensym("alldone"), 0, nullptr);
}

void completeSettings(TavoProcBox* box, VuroSettings& settings)
{
    auto* x = static_cast<TavoModel*>(box);
    x->wholeContainer = x->partition == 0;
    settings.mergeMode = LemuMergeMode(x->mergeMode.load());
    settings.mergeSuffix = x->mergeSuffix;
}

constexpr TavoProcClass modelKind = {
    .kind = TavoClientModel,
    .modulePrefix = "lemu",
    .outputName = "train",
    .priority = VuroPrioritySync,
    .newEngine = [](MaxVuroProcControl& control) -> std::unique_ptr<MaxVuroProc> {
        return std::make_unique<MaxLemuProc>(control);
    },
    .completeSettings = completeSettings,
    .resume = nullptr,
    .report = report};

void* newModel(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoModel>(modelClass);
    if (!x) return nullptr;
    if (const t_symbol* text = tavoProc_init(x, &modelKind, ac, av)) {
        x->control->host.setGraph(text->s_name);
        if (x->control->host.getGraph().instances().size() != 1)
            object_error(x->object(), "need exactly one lemu module");
    }
    tavoProc_exposeAttributes(x);
    attr_args_process(x, short(ac), av);
    tavoTrackClient_start(&x->client);
    return x;
}

void freeModel(TavoModel* x)
{
    tavoProc_free(x);
    maxRecord_destroy(x);
}

t_atom getPartition(TavoModel* x)
{
    return tavoAtom_fromLong(x->partition);
}

void setPartition(TavoModel* x, TavoAtoms atoms)
{
    if (const auto choice = tavoProc_readChoice(x, "partition", {"tavo", "buffer"}, atoms))
        x->partition = *choice;
}

t_atom getMergeMode(TavoModel* x)
{
    return tavoAtom_fromLong(x->mergeMode);
}

void setMergeMode(TavoModel* x, TavoAtoms atoms)
{
    const auto choice = tavoProc_readChoice(
        x, "mergeoutput", {"off", "append", "prepend", "interleave", "interleaveinv"}, atoms);
    if (choice) x->mergeMode = *choice;
}

t_atom getMergeSuffix(TavoModel* x)
{
    return tavoAtom_fromSym(x->mergeSuffix);
}

void setMergeSuffix(TavoModel* x, TavoAtoms atoms)
{
    t_symbol* suffix = tavoAtoms_getSymbol(atoms);
    x->mergeSuffix = suffix ? suffix : gensym("");
}

}

void tavomodel_initClass()
{
    const MaxAttributeRow attributes[] = {
        {.name = "partition",
         .type = "long",
         .label = "Set input data partition",
         .order = "4",
         .style = "enumindex",
         .choices = "tavo buffer",
         .readsWords = true,
         .getter = tavoGetter<getPartition>(),
         .setter = tavoSetter<setPartition>()},
        {.name = "mergeoutput",
         .type = "long",
         .label = "Merge module output with input data",
         .order = "14",
         .style = "enumindex",
         .choices = "off append prepend interleave interleaveinv",
         .readsWords = true,
         .getter = tavoGetter<getMergeMode>(),
         .setter = tavoSetter<setMergeMode>()},
        {.name = "mergesuffix",
         .type = "symbol",
         .label = "Append suffix to merged module output column names",
         .order = "15",
         .getter = tavoGetter<getMergeSuffix>(),
         .setter = tavoSetter<setMergeSuffix>()},
    };
    t_class* c = modelClass = class_new("tavo.model", asMethod(newModel), asMethod(freeModel),
                                        sizeof(TavoModel), nullptr, A_GIMME, 0);
    tavoProc_initClass(c, TavoClientModel, {"11", "Output Transformed Training Data", "16"}, attributes);
    class_addmethod(c, tavoMessageOnMain<bang>(), "bang", A_GIMME, 0);
    class_addmethod(c, tavoMessageOnMain<start>(), "start", A_GIMME, 0);
    class_addmethod(c, tavoMessageOnMain<step>(), "step", A_GIMME, 0);
    class_addmethod(c, tavoMessageOnMain<getModel>(), "getmodel", A_GIMME, 0);
    class_register(gensym("box"), c);
}
