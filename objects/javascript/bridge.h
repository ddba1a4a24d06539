// What the two classes for scripts share: owning a container, answers, tables of methods, and new tracks from
// a text.
//
// A method that answers gives one atom back. Lists and tracks are objects, which then belong to the script.
#pragma once

#include "container/messages/bodies.h"
#include "container/messages/trackArguments.h"
#include "objects/client/attributes.h"
#include "objects/client/trackRef.h"

#include <algorithm>
#include <utility>

/** A user's reference to the container of a name, which is made if there is none; NULL without memory. */
MaxTavo* tavoBridge_own(t_object* x, t_symbol* name);

/** For messages on behalf of the bridge. */
TavoContext tavoBridge_context(t_object* x, MaxTavo* data);

/** The atoms, and behind them those of a text as the host would read it in a message. NULL is no text. */
std::vector<t_atom> tavoBridge_withText(std::vector<t_atom> atoms, const t_symbol* text);

/** Runs the body of a clipboard message: on a buffer, or a buffer and a track, counted from 0, and on
    "[start [end]]" in ms. The start is 0 unless it is given. */
void tavoBridge_runOnSpan(TavoMessageBody* body, const TavoContext& context, std::initializer_list<int> place,
                          TavoAtoms span);

// Answers

constexpr t_atom TavoNoAnswer = {A_NOTHING, {}};
constexpr t_atom TavoNullAnswer = {A_OBJ, {.w_obj = nullptr}};
t_atom tavoBridge_list(TavoAtoms atoms);

/** A track as a description says, not yet in a container: "[name] [maxsize] [columns] [rows] @attribute …". */
struct TavoScriptedTrack
{
    /** With a model it is a converted copy, and the model's container is locked. */
    TavoScriptedTrack(const TavoContext& context, const char* method, TavoAtoms description,
                      const TavoTrack* model = nullptr, bool copyColNames = false);

    /** When it has got a slot (-1: none) in a container, which is still locked. */
    void finish(TavoContainer* container, int trackIndex);

    TavoArgs args;
    TavoMessageAttrs attrs;
    TavoTrackRef track; // none without memory
    t_symbol* name;
};

// Tables of methods. `On` is what a method works on: made of the object for each call, and false when there is
// nothing to work on.

template <typename On>
struct TavoBridgeMethod
{
    const char* name;
    void (*act)(On& on, TavoAtoms atoms) = nullptr;      // either
    t_atom (*answer)(On& on, TavoAtoms atoms) = nullptr; // or
    t_atom otherwise = TavoNullAnswer;                   // the answer when there is nothing to work on
};

/** The row of a table that has the selector's name. There must be one. */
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
        if (On on(x); on) tavoBridge_findRow<Methods>(selector).act(on, {av, size_t(ac)});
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
