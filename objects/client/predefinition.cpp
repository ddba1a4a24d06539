// Registers and removes the track descriptions of clients. `predef` is what the user wants, `predefined`
// tells whether the container has the description. They differ while there is no container. A container that
// is freed needs no call: its registrations end with it.

#include "objects/client/predefinition.h"

#include "container/data/predefined.h"
#include "objects/client/attributes.h"

#include <max/console.h>

#include <string>

namespace {

/** Describes the track in the container that conflicts with the client's track id. */
std::string describeConflict(const TavoTrackClient* x, int status)
{
    const std::string start = std::string("Tavo container ") + x->containerName->s_name + " already has ";
    const std::string number = std::to_string(x->attrs.index + 1);
    if (!(status & TavoPredefName)) return start + "a predefined track " + number;
    const std::string name = x->attrs.name->s_name;
    if (!(status & TavoPredefIndex)) return start + "a predefined track " + name;
    if (!(status & TavoPredefSame) && x->ofClass->kind == TavoClientRecord)
        return start + "predefined tracks " + number + " and " + name;
    return start + "a predefined track " + number + " " + name;
}

/** Tries to register the client's track. Returns the description of a conflict, or an empty text. */
std::string tryToPredefine(TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    if (!x->data || x->predefined) return {};
    if (const int status = maxTavo_getPredefStatus(x->data, x->attrs.index, x->attrs.name)) {
        const bool areTwoTracks = status == (TavoPredefIndex | TavoPredefName);
        if (!areTwoTracks) maxTavo_sharePredefTrack(x->data, &x->attrs);
        return describeConflict(x, status);
    }
    maxTavo_predefTrack(x->data, &x->attrs);
    x->predefined = true;
    return {};
}

void setPredef(TavoTrackClient* x, TavoAtoms atoms)
{
    const int on = tavoAtoms_beginWithNumber(atoms) ? tavoAtom_getInt(atoms[0]) != 0
                                                    : tavoAtom_parseBool(int(atoms.size()), atoms.data());
    if (on < 0)
        object_error(&x->object, "invalid argument for attribute @predef");
    else if (x->predef.exchange(on) != bool(on))
        (on ? tavoTrackClient_predefine : tavoTrackClient_undefine)(x);
}

t_atom getPredef(TavoTrackClient* x)
{
    return tavoAtom_fromLong(x->predef);
}

}

void tavoTrackClient_predefine(TavoTrackClient* x)
{
    if (!x->predef || x->initialising) return;
    const std::string conflict = tryToPredefine(x);
    if (conflict.empty()) return;
    x->predef = false;
    object_error(&x->object, "%s", conflict.c_str());
    object_attr_touch(x, gensym("predef"));
}

void tavoTrackClient_undefine(TavoTrackClient* x)
{
    const TavoClientContainer container(x);
    if (container) maxTavo_undefTrack(container.data, &x->attrs);
    std::lock_guard lock(x->lock);
    x->predefined = false;
}

void tavoTrackClient_addPredefAttribute(t_class* c, const char* order)
{
    const MaxAttributeRow predef = {.name = "predef",
                                    .type = "atom_long",
                                    .label = "Predefine Track",
                                    .order = order,
                                    .style = "onoff",
                                    .readsWords = true,
                                    .getter = tavoGetter<getPredef>(),
                                    .setter = tavoSetter<setPredef>()};
    maxClass_addAttributes(c, {&predef, 1});
}
