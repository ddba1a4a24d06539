// The common part of the two classes for scripts, whose objects are called bridges: owning a container,
// answers, tables of methods, and new tracks from a text.
//
// A method returns at most one atom. Lists and tracks are returned as objects, which then belong to the
// script.
#pragma once

#include "container/messages/bodies.h"
#include "container/messages/trackArguments.h"
#include "core/support/atomText.h"
#include "objects/client/attributes.h"
#include "objects/client/trackRef.h"

#include <algorithm>
#include <climits>
#include <optional>
#include <utility>

/** Retains the container of this name, and makes it if there is none. NULL if memory runs out. */
MaxTavo* tavoBridge_own(t_object* x, t_symbol* name);

/** The context for messages that a bridge runs. */
TavoContext tavoBridge_context(t_object* x, MaxTavo* data);

/** Appends the atoms of a text to `atoms`. The text is read as the host reads a message; NULL adds
    nothing. */
std::vector<t_atom> tavoBridge_withText(std::vector<t_atom> atoms, const t_symbol* text);

/** The atom as a number. A text counts if it is a number: in a loop such as "for (i in list)" the index is a
    text. */
std::optional<double> tavoBridge_getNumber(TavoAtoms atoms, size_t i);

/** Runs a clipboard message on a buffer, or on a buffer and a track. `place` has their indices, counted from
    0. `span` is "[start [end]]", with times as the message takes them; the start is 0 if it isn't given. */
void tavoBridge_runOnSpan(TavoMessageBody* body, const TavoContext& context, std::initializer_list<int> place,
                          TavoAtoms span);

// Answers

constexpr t_atom TavoNoAnswer = {A_NOTHING, {}};
constexpr t_atom TavoNullAnswer = {A_OBJ, {.w_obj = nullptr}};
t_atom tavoBridge_list(TavoAtoms atoms);

/** A new track that isn't in a container yet, made from the description "[name] [maxsize] [columns] [rows]
    @attribute …". */
struct TavoScriptedTrack
{
    /** If there is a model, the new track is a converted copy of it. The model's container must be locked. */
    TavoScriptedTrack(const TavoContext& context, const char* method, TavoAtoms description,
                      const TavoTrack* model = nullptr, bool copyColNames = false);

    /** To be called when the track has got a slot in a container (-1: none), while the container is still
        locked. */
    void finish(TavoContainer* container, int trackIndex);

    TavoArgs args;
    TavoMessageAttrs attrs;
    TavoTrackRef track; // empty if memory ran out
    t_symbol* name;
};

// Tables of methods. `On` is the type that a method works on. It is made from the bridge for each call, and
// converts to false if there is nothing to work on.

template <typename On>
struct TavoBridgeMethod
{
    const char* name;
    void (*act)(On& on, TavoAtoms atoms) = nullptr;      // for a method without a result
    t_atom (*answer)(On& on, TavoAtoms atoms) = nullptr; // for a method with a result; one of the two is set
    t_atom otherwise = TavoNullAnswer;                   // the result if there is nothing to work on
    long most = LONG_MAX; // arguments; methods that remove or move something refuse more
};

/** The row with the selector's name. It must exist. */
template <const auto& Table>
const auto& tavoBridge_findRow(const t_symbol* selector)
{
    static const std::vector<t_symbol*> names = [] {
        std::vector<t_symbol*> all;
        for (const auto& row : Table) all.push_back(gensym(row.name));
        return all;
    }();
    return Table[std::ranges::find(names, selector) - names.begin()];
}

template <typename On, const auto& Methods>
void tavoBridge_addMethods(t_class* c)
{
    const auto act = +[](t_object* x, t_symbol* selector, long ac, t_atom* av) {
        const TavoBridgeMethod<On>& row = tavoBridge_findRow<Methods>(selector);
        On on(x);
        if (on && ac > row.most)
            object_error(x, "%s in %s message", tavoAtom_describeSurplus(av[row.most]).c_str(), row.name);
        else if (on)
            row.act(on, {av, size_t(ac)});
    };
    const auto answer =
        +[](t_object* x, t_symbol* selector, long ac, t_atom* av, t_atom* result) -> t_max_err {
        const TavoBridgeMethod<On>& row = tavoBridge_findRow<Methods>(selector);
        On on(x);
        *result = on ? row.answer(on, {av, size_t(ac)}) : row.otherwise;
        return MAX_ERR_NONE;
    };
    for (const TavoBridgeMethod<On>& row : Methods)
        class_addmethod(c, row.act ? asMethod(act) : asMethod(answer), row.name,
                        row.act ? A_GIMME : A_GIMMEBACK, 0);
}
