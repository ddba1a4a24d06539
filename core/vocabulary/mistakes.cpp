// What each message takes stands in one table. Everything else compares the atoms of a message with its row.

#include "core/vocabulary/mistakes.h"

#include "core/support/atomText.h"
#include "core/support/atomValues.h"
#include "core/support/units.h"
#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/edit.h"

#include <algorithm>
#include <climits>
#include <span>

namespace {

using Atoms = std::span<const t_atom>;

struct Arguments
{
    size_t most = INT_MAX;
    size_t integers = 0; // in front: a word there would count as 0
};

/** In the order of TavoTrackMsgId. */
constexpr Arguments argumentsOf[TavoNumTrackMsgs] = {
    {},
    {.most = 0},                // clear
    {.most = 0},                // clearall
    {.integers = 1},            // insert
    {},                         // append
    {.most = 2, .integers = 2}, // remove
    {},                         // insertpoints
    {},                         // appendpoints
    {.most = 2},                // removepoints
    {.integers = 1},            // set
    {.integers = 1},            // settime
    {.integers = 1},            // setmatrix
    {.integers = 1},            // setlabel
    {},                         // fill
    {.most = 1},                // filltime
    {},                         // fillmatrix
    {.most = 1},                // filllabel
    {},                         // extramess
};

constexpr const char* noTimeTags = "has no time tags (see timetagged)";

bool isWord(const t_atom& atom)
{
    return atom.a_type == A_SYM;
}

bool isTime(const t_atom& atom)
{
    double time;
    return tavoAtom_parseTime(atom, &time);
}

std::string invalid(const char* what, const t_atom& atom)
{
    return std::string("invalid ") + what + " '" + tavoAtom_toText(atom) + "'";
}

std::string findMistakeInSpan(Atoms times)
{
    if (!times.empty() && isWord(times[0]) && times[0].a_w.w_sym == tavoTrackSymbols().repeatedtimes)
        return times.size() > 1 ? tavoAtom_describeSurplus(times[1]) : "";
    const auto wrong = std::ranges::find_if_not(times, isTime);
    return wrong != times.end() ? invalid("time", *wrong) : "";
}

}

std::string tavoTrackMsg_findMistake(const TavoTrack* track, int id, int row, int col, int ac,
                                     const t_atom* av)
{
    const Arguments& arguments = argumentsOf[id];
    const Atoms atoms(av, size_t(std::max(ac, 0)));
    const Atoms integers = atoms.first(std::min(arguments.integers, atoms.size()));
    if (const auto word = std::ranges::find_if(integers, isWord); word != integers.end())
        return invalid("frame index", *word);
    if (atoms.size() > arguments.most) return tavoAtom_describeSurplus(atoms[arguments.most]);
    if (id == TavoMsgRemovePoints) return findMistakeInSpan(atoms);

    const bool hasValues = tavoTrack_getSelectionLayout(track, -1, row, col).count > 0;
    if (id == TavoMsgFill && track->timeTags && hasValues && atoms.size() == 1)
        return "missing value behind the start time";
    return {};
}

const char* tavoTrackAttr_findLoss(const TavoTrack* track, int id)
{
    if (id == TavoAttrEndTime && !track->timeTags) return noTimeTags;
    return id == TavoAttrSampleOffset ? tavoTrack_findResampleLoss(track) : nullptr;
}

const char* tavoTrack_findResampleLoss(const TavoTrack* track)
{
    return track->timeTags ? "has time tags, not samples (see timetagged)" : nullptr;
}
