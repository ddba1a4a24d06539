// How a box hands its container to the host and takes it back: as a dictionary for messages and presets, and as
// the attribute "content" for the patch.

#include "container/box/tavoObj.h"
#include "container/files/sounds.h"
#include "container/saving/content.h"
#include "container/saving/dictionary.h"
#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "maxhelpers/attributeTable.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

namespace {

enum Embed
{
    EmbedContent = 1,
    EmbedLayout = 2
};

/** The registered dictionary of a message's first atom; NULL when that names none. */
t_dictionary* namedDictionary(long ac, const t_atom* av)
{
    if (ac < 1 || av->a_type != A_SYM) return nullptr;
    return static_cast<t_dictionary*>(object_findregistered(gensym("dictionary"), av->a_w.w_sym));
}

/** The message itself comes out of the box when all that it set going is done. */
void answerLater(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const auto answer =
        +[](TavoObj* y, t_symbol* s, short n, t_atom* atoms) { outlet_anything(y->outlet, s, n, atoms); };
    defer_low(x, asMethod(answer), selector, short(ac), const_cast<t_atom*>(av));
}

/** What follows when tracks were restored. Whoever hears of it may free the box. */
void finishRestoring(TavoObj* x, const char* selector, bool reload)
{
    MaxTavo* data = x->data;
    const MaxTavoHold hold(data);
    if (reload) maxTavo_reloadExternalFiles(tavoObj_getSoundKeeping(x, gensym(selector)));
    qelem_set(data->predefined.queue); // not now: a box later in the patch would find the container filled
    tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
}

void tavoObj_toDict(TavoObj* x, t_dictionary* dictionary)
{
    tavoContainer_toDict(tavoObj_container(x), dictionary, {.withSounds = !x->externalFiles});
    if (x->dictionaryWrittenHook) x->dictionaryWrittenHook(x, dictionary);
}

/** Whether it was written by a container. Dictionaries of other things may have entries of the same names. */
bool holdsContainer(t_dictionary* dictionary)
{
    t_atom_long count = 0;
    if (dictionary_getlong(dictionary, gensym("numBuffers"), &count) == MAX_ERR_NONE) return true;
    long ac = 0;
    t_atom* tracks = nullptr;
    return dictionary_getatoms(dictionary, gensym("tracks"), &ac, &tracks) == MAX_ERR_NONE && ac > 0 &&
           tavoAtom_holds(tracks[0], "dictionary");
}

/** False after an error. A box with a look of its own can take that alone. */
bool tavoObj_fromDict(TavoObj* x, t_dictionary* dictionary)
{
    if (!holdsContainer(dictionary)) {
        if (x->dictionaryReadHook)
            x->dictionaryReadHook(x, dictionary);
        else
            tavoContext_report(tavoObj_context(x), gensym("fromdict"), "dictionary without a container");
        return x->dictionaryReadHook != nullptr;
    }
    if (!tavoContainer_fromDict(tavoObj_container(x), dictionary)) {
        tavoContext_report(tavoObj_context(x), gensym("fromdict"), TavoOutOfMemory);
        return false;
    }
    const TavoWeakObject box(x);
    finishRestoring(x, "fromdict", true);
    if (box && x->dictionaryReadHook) x->dictionaryReadHook(x, dictionary);
    return true;
}

/** What goes into the patch, if anything. Edited sounds that are too large don't keep the rest out. */
std::optional<TavoContentFrames> chooseEmbedded(TavoObj* x)
{
    using enum TavoContentFrames;
    if (x->embed < EmbedContent) return std::nullopt;
    if (x->embed != EmbedContent) return None;
    const auto fit = [x](TavoContentFrames frames) {
        return tavoContent_countValues(tavoObj_container(x), frames) <= TavoMaxEmbeddedValues;
    };
    const TavoContentFrames wanted = x->externalFiles ? NotInFiles : All;
    if (fit(wanted)) return wanted;
    tavoContext_error(tavoObj_context(x),
                      "cannot save too large amounts of data with patcher (please use message \"writeall\")");
    if (x->externalFiles && fit(Unmarked)) return Unmarked;
    return std::nullopt;
}

/** Takes away the sounds that came with a layout. They come again with the content. */
void clearFrames(TavoContainer* container)
{
    for (int b = 0; b < container->numBuffers; b++) tavoContainer_clearBuffer(container, b);
}

/** False when the atoms were too damaged to be read to their end. */
bool readContent(TavoObj* x, TavoAtoms atoms)
{
    const TavoContext context = tavoObj_context(x);
    TavoContainer* container = context.container();
    TavoWriteGuard guard(container->lock);
    if (x->embed == EmbedContent && x->data->isLayoutOnly && !atoms.empty()) clearFrames(container);
    if (!x->embed || tavoContainer_isEmpty(container)) {
        if (x->embed) x->data->isLayoutOnly = x->embed == EmbedLayout;
        return tavoContent_read(context, atoms);
    }
    tavoContext_warn(
        context,
        "discarded embedded %s during load or paste (consider disabling \"Save Content With Patcher\")",
        x->embed == EmbedLayout ? "configuration" : "configuration and data");
    return true;
}

}

void tavoObj_toDictMessage(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    t_dictionary* named = namedDictionary(ac, av);
    tavoObj_toDict(x, named ? named : tavoObj_getSharedDict(x));
    answerLater(x, selector, ac, av);
}

void tavoObj_fromDictMessage(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const bool hasName = ac > 0 && av->a_type == A_SYM;
    t_dictionary* dictionary = hasName ? namedDictionary(ac, av) : tavoObj_getSharedDict(x);
    if (!dictionary) {
        tavoContext_error(tavoObj_context(x), "cannot find dictionary '%s'", av->a_w.w_sym->s_name);
        return;
    }
    const TavoWeakObject box(x);
    if (tavoObj_fromDict(x, dictionary) && box) answerLater(x, selector, ac, av);
}

t_max_err tavoObj_getValueOf(TavoObj* x, long* ac, t_atom** av)
{
    if (!ac || !av) return MAX_ERR_GENERIC;
    t_dictionary* dictionary = tavoObj_getSharedDict(x);
    tavoObj_toDict(x, dictionary);
    const t_atom value = tavoAtom_fromObj(dictionary);
    return maxAttribute_answer(ac, av, {&value, 1});
}

t_max_err tavoObj_setValueOf(TavoObj* x, long ac, t_atom* av)
{
    if (ac < 1 || !av || !tavoAtom_holds(*av, "dictionary")) return MAX_ERR_GENERIC;
    return tavoObj_fromDict(x, reinterpret_cast<t_dictionary*>(av->a_w.w_obj)) ? MAX_ERR_NONE
                                                                               : MAX_ERR_GENERIC;
}

t_max_err tavoObj_getContent(TavoObj* x, void*, long* ac, t_atom** av)
{
    if (!ac || !av) return MAX_ERR_NONE;
    const TavoContainer* container = tavoObj_container(x);
    TavoReadGuard guard(container->lock);
    const auto frames = chooseEmbedded(x);
    return maxAttribute_answer(ac, av,
                               frames ? tavoContent_write(container, *frames) : std::vector<t_atom>());
}

void tavoObj_setContent(TavoObj* x, long ac, const t_atom* av)
{
    finishRestoring(x, "contentattribute", readContent(x, TavoAtoms(av, ac)));
}
