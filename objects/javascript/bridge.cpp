// What the objects for scripts have in common. A bridge (the object that a script uses) keeps its container
// alive, unlike the boxes that follow a name: the script may be the container's only user.

#include "objects/javascript/bridge.h"

#include "container/data/references.h"
#include "container/messages/lostRoom.h"
#include "core/support/units.h"
#include "core/vocabulary/attrKeywords.h"

#include <max/dictionaries.h>

MaxTavo* tavoBridge_own(t_object* x, t_symbol* name)
{
    MaxTavo* data = nullptr;
    std::lock_guard lock(maxTavo_registryMutex());
    maxTavo_refOwnUnlocked(&data, nullptr, &name, x, false, true);
    return data;
}

TavoContext tavoBridge_context(t_object* x, MaxTavo* data)
{
    return {.data = data, .warn = x};
}

std::vector<t_atom> tavoBridge_withText(std::vector<t_atom> atoms, const t_symbol* text)
{
    long ac = 0;
    t_atom* av = nullptr;
    if (text && atom_setparse(&ac, &av, text->s_name) == MAX_ERR_NONE) atoms.insert(atoms.end(), av, av + ac);
    sysmem_freeptr(av);
    return atoms;
}

std::optional<double> tavoBridge_getNumber(TavoAtoms atoms, size_t i)
{
    int unit = TavoUnitNone;
    const t_symbol* text = tavoAtoms_getSymbol(atoms, i);
    const double number = text ? tavoUnit_parse(text, &unit) : tavoAtoms_getNumber(atoms, i, TavoNotGiven);
    if (number == TavoNotGiven || unit != TavoUnitNone) return std::nullopt;
    return number;
}

void tavoBridge_runOnSpan(TavoMessageBody* body, const TavoContext& context, std::initializer_list<int> place,
                          TavoAtoms span)
{
    std::vector<t_atom> atoms;
    for (const int index : place) atoms.push_back(tavoAtom_fromLong(index + 1));
    if (span.empty()) atoms.push_back(tavoAtom_fromFloat(0));
    atoms.insert(atoms.end(), span.begin(), span.end());
    body(context, nullptr, long(atoms.size()), atoms.data());
}

t_atom tavoBridge_list(TavoAtoms atoms)
{
    return tavoAtom_fromObj(atomarray_new(long(atoms.size()), atoms.data()));
}

TavoScriptedTrack::TavoScriptedTrack(const TavoContext& context, const char* method, TavoAtoms description,
                                     const TavoTrack* model, bool copyColNames)
    : args(context, gensym(method), long(description.size()), description.data()),
      attrs(args, model, copyColNames), track(tavoTrackAttrs_newTrack(&attrs, model)),
      name(tavoTrackAttrs_getName(&attrs))
{
    if (!track) return;
    if (model && !copyColNames) track->silent = model->silent; // the new track takes the place of the model
    tavoTrackAttrs_applyToTrack(&attrs, track.get());
}

void TavoScriptedTrack::finish(TavoContainer* container, int trackIndex)
{
    if (trackIndex < 0) return;
    tavoTrackAttrs_applyColNames(&attrs, container, trackIndex);
    tavoTrackAttrs_warnUnused(&attrs, args.selector);
    tavoContext_warnOfLostRoom(args.context, track.get(), attrs.framesOfModel);
}
