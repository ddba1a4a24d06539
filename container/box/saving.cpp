// Saving and restoring the container of a box: as a dictionary for messages and presets, and as the attribute
// "content" in the patch file.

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

/** The registered dictionary that the first atom of a message names, or NULL. */
t_dictionary* namedDictionary(long ac, const t_atom* av)
{
    if (ac < 1 || av->a_type != A_SYM) return nullptr;
    return static_cast<t_dictionary*>(object_findregistered(gensym("dictionary"), av->a_w.w_sym));
}

/** Sends the message's name and atoms through the outlet when everything that it started has finished. */
void answerLater(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const auto answer =
        +[](TavoObj* y, t_symbol* s, short n, t_atom* atoms) { outlet_anything(y->outlet, s, n, atoms); };
    defer_low(x, asMethod(answer), selector, short(ac), const_cast<t_atom*>(av));
}

/** Called after tracks were restored: notifies listeners, who may free the box. */
void finishRestoring(TavoObj* x, const char* selector, bool reload)
{
    MaxTavo* data = x->data;
    const MaxTavoHold hold(data);
    if (reload) maxTavo_reloadExternalFiles(tavoObj_getSoundKeeping(x, gensym(selector)));
    maxTavo_checkSoundRates(data);
    qelem_set(data->predefined.queue); // later: other boxes of the patch must still find the container empty
    tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
}

void tavoObj_toDict(TavoObj* x, t_dictionary* dictionary)
{
    tavoContainer_noteRelativePaths(tavoObj_container(x), tavoObj_getPatcherFolder(x));
    tavoContainer_toDict(tavoObj_container(x), dictionary, {.withSounds = !x->externalFiles});
    if (x->dictionaryWrittenHook) x->dictionaryWrittenHook(x, dictionary);
}

/** The dictionary in which presets get the box's content: the shared one. If a user has made a dictionary of
    that name, its entries must stay, and the box uses one of its own. */
t_dictionary* getPresetDict(TavoObj* x)
{
    t_dictionary* shared = tavoObj_getSharedDict(x);
    t_atom_long isOurs = 0;
    dictionary_getlong(shared, gensym("tavo_internal"), &isOurs);
    if (isOurs) return shared;
    if (!x->presetDict) x->presetDict = dictionary_new();
    return x->presetDict;
}

/** Whether the dictionary holds a container. Other dictionaries may have entries of the same names. */
bool holdsContainer(t_dictionary* dictionary)
{
    t_atom_long count = 0;
    if (dictionary_getlong(dictionary, gensym("numBuffers"), &count) == MAX_ERR_NONE) return true;
    long ac = 0;
    t_atom* tracks = nullptr;
    return dictionary_getatoms(dictionary, gensym("tracks"), &ac, &tracks) == MAX_ERR_NONE && ac > 0 &&
           tavoAtom_holds(tracks[0], "dictionary");
}

/** Restores the box from a dictionary. False after an error. A dictionary without a container is no error for
    a class that reads settings of its own from it. */
bool tavoObj_fromDict(TavoObj* x, t_dictionary* dictionary)
{
    if (!holdsContainer(dictionary)) {
        if (x->dictionaryReadHook && x->dictionaryReadHook(x, dictionary)) return true;
        tavoContext_report(tavoObj_context(x), gensym("fromdict"), "dictionary without a container");
        return false;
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

/** Decides which frames are saved in the patch. When edited sounds make the content too large, they are left
    out and the rest is saved. */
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

/** Removes the frames of sounds that were read for a restored layout. They are read again with the
    content. */
void clearFrames(TavoContainer* container)
{
    for (int b = 0; b < container->numBuffers; b++) tavoContainer_clearBuffer(container, b);
}

/** Restores the container from the attribute "content". False when reading had to stop because of damage. */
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
    t_dictionary* dictionary = getPresetDict(x);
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
    TavoContainer* container = tavoObj_container(x);
    tavoContainer_noteRelativePaths(container, tavoObj_getPatcherFolder(x));
    TavoReadGuard guard(container->lock);
    const auto frames = chooseEmbedded(x);
    return maxAttribute_answer(ac, av, frames ? tavoContent_write(x->data, *frames) : std::vector<t_atom>());
}

void tavoObj_setContent(TavoObj* x, long ac, const t_atom* av)
{
    finishRestoring(x, "contentattribute", readContent(x, TavoAtoms(av, ac)));
}
