// Checks the arguments of messages that edit tracks. One table tells what each message takes, and all
// functions compare the atoms of a message with its row there.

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

/** What a message does with the frames in its arguments. */
enum class Frames
{
    none,
    old,   // they are overwritten: a word leaves the old number as it is
    added, // they are new
    same   // one frame, whose content all frames get
};

struct Arguments
{
    size_t most = INT_MAX;
    size_t integers = 0; // how many come first, such as a frame index: a word would count as 0
    bool needsTimeTags = false;
    bool needsLabels = false;
    Frames frames = Frames::none; // in the atoms behind the integers
    bool areOnlyValues = false;   // the frames have neither times nor labels
};

/** In the order of TavoTrackMsgId. */
constexpr Arguments argumentsOf[TavoNumTrackMsgs] = {
    {},
    {.most = 0},                                                   // clear
    {.most = 0},                                                   // clearall
    {.integers = 1, .frames = Frames::added},                      // insert
    {.frames = Frames::added},                                     // append
    {.most = 2, .integers = 2},                                    // remove
    {.needsTimeTags = true, .frames = Frames::added},              // insertpoints
    {.needsTimeTags = true, .frames = Frames::added},              // appendpoints
    {.most = 2},                                                   // removepoints
    {.integers = 1, .frames = Frames::old},                        // set
    {.integers = 1, .needsTimeTags = true},                        // settime
    {.integers = 1, .frames = Frames::old, .areOnlyValues = true}, // setmatrix
    {.integers = 1, .needsLabels = true},                          // setlabel
    {.frames = Frames::same},                                      // fill
    {.most = 1, .needsTimeTags = true},                            // filltime
    {.frames = Frames::same, .areOnlyValues = true},               // fillmatrix
    {.most = 1, .needsLabels = true},                              // filllabel
    {},                                                            // extramess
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

/** Whether atoms fill whole frames. A single frame may be short, and the last label may be missing. */
bool fillFrames(int64_t atoms, const TavoFrameForm& form, Frames frames)
{
    if (atoms <= form.atomsPerFrame) return true;
    const int64_t left = atoms % form.atomsPerFrame;
    return frames != Frames::same && (left == 0 || (form.hasLabels && left == form.atomsPerFrame - 1));
}

/** The first word in a place where a new frame has a number; NULL if there is none. A dash is allowed: it
    stands for a number that isn't given. */
const t_atom* findLostWord(const TavoTrack* track, const TavoFrameForm& form, Atoms atoms)
{
    for (size_t i = 0; i < atoms.size(); ++i) {
        if (!isWord(atoms[i]) || atoms[i].a_w.w_sym == gensym("-")) continue;
        const int64_t place = int64_t(i) % form.atomsPerFrame;
        const bool isLabel = form.hasLabels && place == form.atomsPerFrame - 1;
        if (!isLabel && !(track->timeTags && place == 0 && isTime(atoms[i]))) return &atoms[i];
    }
    return nullptr;
}

std::string findLoss(const TavoTrack* track, const Arguments& arguments, int row, int col, Atoms atoms)
{
    if (arguments.needsTimeTags && !track->timeTags) return noTimeTags;
    if (arguments.needsLabels && track->extraType != TavoExtraLabel) return "has no labels (see extradata)";
    if (arguments.frames == Frames::none) return {};

    atoms = atoms.subspan(std::min(arguments.integers, atoms.size()));
    const TavoFrameForm form = arguments.areOnlyValues
                                   ? TavoFrameForm{tavoTrack_getSelectionLayout(track, -1, row, col).count}
                                   : tavoTrack_getFrameForm(track, row, col, int(atoms.size()), atoms.data());
    if (form.atomsPerFrame < 1) return {};
    if (!fillFrames(int64_t(atoms.size()), form, arguments.frames))
        return "takes " + std::to_string(form.atomsPerFrame) +
               (form.atomsPerFrame == 1 ? " value" : " values") + " a frame, and got " +
               std::to_string(atoms.size());
    const t_atom* word = arguments.frames == Frames::added ? findLostWord(track, form, atoms) : nullptr;
    return word ? "takes a number in place of '" + tavoAtom_toText(*word) + "'" : "";
}

/** Whether a loss is reported for the first time. The `auxTable` of a track goes on to any track that takes
    its place, so the note there holds the `arrival` of the track for which the loss was reported. */
bool isNews(TavoTrack* track, int id)
{
    const t_atom key = tavoAtom_fromSym(gensym(("loss" + std::to_string(id)).c_str()));
    const double arrival = double(track->arrival);
    t_atom told;
    const TavoWriteGuard guard(track->auxTableLock);
    if (tavoHash_get(&track->auxTable, key, &told) && tavoAtom_getNumber(told) == arrival) return false;
    tavoHash_put(&track->auxTable, key, tavoAtom_fromFloat(arrival));
    return true;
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

std::string tavoTrackMsg_takeLoss(TavoTrack* track, int id, int row, int col, int ac, const t_atom* av)
{
    std::string loss = findLoss(track, argumentsOf[id], row, col, {av, size_t(std::max(ac, 0))});
    return !loss.empty() && isNews(track, id) ? loss : "";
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
