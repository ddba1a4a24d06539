// Messages that edit tracks. Their atoms are read from front to back: `Atoms` holds those that are left, and
// an atom of the wrong type is consumed, too. Times of new frames are limited to the range between their
// neighbours. Rings have a function of their own for appending, since a full ring overwrites frames instead
// of adding some.

#include "core/vocabulary/edit.h"

#include "core/support/atomText.h"
#include "core/support/atomValues.h"
#include "core/support/keywordIds.h"
#include "core/support/units.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/ringStage.h"
#include "core/track/room.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/mistakes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double noBound = std::numeric_limits<double>::max();

/** Reads a finite time: calculations in a patch may give NaN or infinity. */
bool readTime(const t_atom& atom, double* time)
{
    double ms;
    if (!tavoAtom_parseTime(atom, &ms) || !std::isfinite(ms)) return false;
    *time = ms;
    return true;
}

/** The atoms of a message that haven't been read yet. */
class Atoms
{
public:
    Atoms(int ac, const t_atom* av) : next(av), end(av + std::max(ac, 0)) {}

    bool hasLabels = true; // false: frames end with their values

    int count() const { return int(end - next); }
    const t_atom* data() const { return next; }
    const t_atom& take() { return *next++; }
    void skip(int n) { next += n; }

    double takeTime(double otherwise)
    {
        readTime(take(), &otherwise);
        return otherwise;
    }

    /** Reads the next atom as an integer; 0 when it isn't a number. */
    int takeInt()
    {
        if (count() < 1) return 0;
        const t_atom& atom = take();
        return tavoAtom_isNumber(atom) ? tavoAtom_getInt(atom) : 0;
    }

private:
    const t_atom* next;
    const t_atom* end;
};

/** Finds out whether the frames of a message end with labels, and answers how many atoms each frame takes. */
int64_t readForm(const TavoTrack* track, int row, int col, Atoms& atoms)
{
    const TavoFrameForm form = tavoTrack_getFrameForm(track, row, col, atoms.count(), atoms.data());
    atoms.hasLabels = form.hasLabels;
    return form.atomsPerFrame;
}

int countFrames(int atoms, int64_t perFrame)
{
    return int((atoms + perFrame - 1) / perFrame);
}

/** How far into a frame's matrix a message writes, as a number of values. */
int64_t reach(const TavoSelection& selection, int64_t n)
{
    return n > 0 ? selection.start + (n - 1) * selection.stride + 1 : 0;
}

/** Writes numbers into a frame. Where an atom isn't a number, the value stays. */
void writeValues(float* frame, const TavoSelection& selection, int64_t n, const t_atom* atoms)
{
    float* value = frame + selection.start;
    for (int64_t i = 0; i < n; ++i, value += selection.stride)
        if (tavoAtom_isNumber(atoms[i])) *value = float(tavoAtom_getNumber(atoms[i]));
}

/** Takes the label of a frame. NULL when it has none. */
t_symbol* takeLabel(const TavoTrack* track, Atoms& atoms)
{
    const bool isThere = track->extraType == TavoExtraLabel && atoms.hasLabels && atoms.count() > 0;
    return isThere ? tavoAtom_toLabelOfFrame(atoms.take()) : nullptr;
}

void takeValuesAndLabel(TavoTrack* track, int frame, int row, int col, Atoms& atoms)
{
    atoms.skip(tavoTrack_writeFrameValues(track, frame, row, col, atoms.count(), atoms.data()));
    if (t_symbol* label = takeLabel(track, atoms)) tavoTrack_setLabel(track, frame, label);
}

/** Sets a time tag, but not before that of the frame in front and not behind `bound`. */
void setOrderedTag(TavoTrack* track, int frame, double t, double bound)
{
    if (frame > 0) {
        const double previous = tavoTrack_getTimeTag(track, frame - 1);
        t = t > previous ? t : previous;
    }
    track->timeTags[tavoTrack_ringIndex(track, frame)] = t < bound ? t : bound;
}

double tagBehind(const TavoTrack* track, int frame)
{
    return track->timeTags && frame < track->pendingSize ? tavoTrack_getTimeTag(track, frame) : noBound;
}

void commitData(TavoTrack* track)
{
    tavoTrack_changedWithFlags(track, TavoTrackDataChanged);
}

/** Makes frames that were just added visible to searches by time, before the commit. */
void showFrames(TavoTrack* track)
{
    track->size = std::max(track->size, track->pendingSize);
}

/** Reads the values and the label of a frame, and appends the frame to a ring. */
void stageFrame(TavoRingStage& stage, const TavoTrack* track, const TavoSelection& selection, double time,
                Atoms& atoms)
{
    const auto n = int(std::min(selection.count, int64_t(atoms.count())));
    const t_atom* values = atoms.data();
    atoms.skip(n);
    t_symbol* label = takeLabel(track, atoms);
    writeValues(stage.add(reach(selection, n), time, label), selection, n, values);
}

/** Appends frames to a ring, which drops its oldest ones when it is full. With `arePoints`, their times count
    from the frame before. */
void appendToRing(TavoTrack* track, int row, int col, Atoms atoms, bool arePoints)
{
    const TavoSelection selection = tavoTrack_getSelectionLayout(track, -1, row, col);
    if (atoms.count() < 1 || readForm(track, row, col, atoms) < 1) return;
    {
        TavoRingStage stage(track, false);
        while (atoms.count() > 0) {
            double time = 0.0;
            if (arePoints)
                time = std::min(stage.lastTime() + std::max(atoms.takeTime(0.0), 0.0), noBound);
            else if (track->timeTags)
                time = atoms.takeTime(stage.lastTime());
            stageFrame(stage, track, selection, time, atoms);
        }
    }
    tavoTrack_changed(track);
}

/** Makes room for n new frames in front of frame `index`. A full ring drops its oldest frames for them, but
    only frames before `index`. Answers the new index of that frame. New frames that still don't fit are older
    than all frames that stay, so the ring moves on by their time, too. */
int makeRoom(TavoTrack* track, int index, int n)
{
    if (track->ringTail < 1) return index;
    const int64_t missing = std::max<int64_t>(int64_t(track->pendingSize) + n - track->capacity, 0);
    const int dropped = tavoTrack_removeFrames(track, 0, int(std::min<int64_t>(missing, index)), 0.0);
    if (!track->timeTags) track->ringOffset += double(missing) * track->samplePeriod;
    return index - dropped;
}

/** Inserts a frame behind those with the same or an earlier time. A full ring drops its oldest frame, which
    is the new one when its time is the earliest. False when there is no room. */
bool insertPoint(TavoTrack* track, double time, int row, int col, int64_t perFrame, Atoms& atoms)
{
    const bool isRing = track->ringTail > 0;
    int index = tavoTrack_getCurrentIndex(track, time, -1) + 1;
    if (isRing && index >= track->pendingSize) {
        TavoRingStage stage(track, false);
        stageFrame(stage, track, tavoTrack_getSelectionLayout(track, -1, row, col), time, atoms);
        return true;
    }
    index = makeRoom(track, index, 1);
    if (tavoTrack_insertFrames(track, index, 1, 0.0) < 1) {
        atoms.skip(int(std::min<int64_t>(perFrame - 1, atoms.count())));
        return isRing;
    }
    setOrderedTag(track, index, time, noBound);
    takeValuesAndLabel(track, index, row, col, atoms);
    return true;
}

void fillTimes(TavoTrack* track, double start)
{
    for (int i = 0; i < track->size; ++i)
        track->timeTags[tavoTrack_ringIndex(track, i)] = start + i * track->samplePeriod;
}

void fillLabels(TavoTrack* track, t_symbol* label)
{
    for (int i = 0; i < track->size; ++i) *tavoTrack_frameExtra(track, i) = label;
}

void clear(TavoTrack* track, int, const t_atom*)
{
    tavoTrack_clear(track);
    tavoTrack_changed(track);
}

void clearAll(TavoTrack* track, int, const t_atom*)
{
    tavoTrack_clear(track);
    tavoTrack_clearInfo(track);
    tavoTrack_changed(track);
}

/** Calls a message that takes a row and a column for all rows and columns. */
template <void message(TavoTrack*, int, int, int, const t_atom*)>
void onAll(TavoTrack* track, int ac, const t_atom* av)
{
    message(track, TavoAll, TavoAll, ac, av);
}

void sendExtraMessage(TavoTrack* track, int ac, const t_atom* av)
{
    tavoTrackMsg_extraMessage(track, ac, av);
}

struct Message
{
    const char* name;
    void (*run)(TavoTrack* track, int ac, const t_atom* av);
};

/** In the order of TavoTrackMsgId. */
constexpr Message messages[TavoNumTrackMsgs] = {
    {"<unknown>", nullptr},
    {"clear", clear},
    {"clearall", clearAll},
    {"insert", onAll<tavoTrackMsg_insert>},
    {"append", onAll<tavoTrackMsg_append>},
    {"remove", tavoTrackMsg_remove},
    {"insertpoints", onAll<tavoTrackMsg_insertPoints>},
    {"appendpoints", onAll<tavoTrackMsg_appendPoints>},
    {"removepoints", tavoTrackMsg_removePoints},
    {"set", onAll<tavoTrackMsg_set>},
    {"settime", tavoTrackMsg_setTime},
    {"setmatrix", onAll<tavoTrackMsg_setMatrix>},
    {"setlabel", tavoTrackMsg_setLabel},
    {"fill", onAll<tavoTrackMsg_fill>},
    {"filltime", tavoTrackMsg_fillTime},
    {"fillmatrix", onAll<tavoTrackMsg_fillMatrix>},
    {"filllabel", tavoTrackMsg_fillLabel},
    {"extramess", sendExtraMessage},
};

struct MessageIds : TavoKeywordIds
{
    MessageIds()
    {
        for (int id = 1; id < TavoNumTrackMsgs; ++id) add(messages[id].name, id);
    }
};

}

int tavoTrackMsg_lookupId(const t_symbol* selector)
{
    static const MessageIds ids;
    return ids.find(selector);
}

void tavoTrackMsg_dispatch(TavoTrack* track, int id, int ac, const t_atom* av)
{
    if (id > 0 && id < TavoNumTrackMsgs &&
        tavoTrackMsg_findMistake(track, id, TavoAll, TavoAll, ac, av).empty())
        messages[id].run(track, ac, av);
}

t_symbol* tavoAtom_toLabel(const t_atom& atom)
{
    if (atom.a_type == A_SYM) return atom.a_w.w_sym;
    return tavoAtom_isNumber(atom) ? gensym(tavoAtom_toText(atom).c_str()) : nullptr;
}

t_symbol* tavoAtom_toLabelOfFrame(const t_atom& atom)
{
    const bool isZero = tavoAtom_isNumber(atom) && tavoAtom_getNumber(atom) == 0.0;
    return isZero ? nullptr : tavoAtom_toLabel(atom);
}

void tavoTrackMsg_set(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (track->size < 1) return;
    Atoms atoms(ac, av);
    const int index = tavoTrack_clampIndex(track, atoms.takeInt());
    if (tavoTrackMsg_writeFrames(track, index, row, col, atoms.count(), atoms.data(), false) > 0)
        tavoTrack_changed(track);
}

void tavoTrackMsg_insert(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (ac < 1) return;
    Atoms atoms(ac, av);
    int index = atoms.takeInt();
    if (index >= track->size || track->size < 1)
        return tavoTrackMsg_append(track, row, col, atoms.count(), atoms.data());
    index = tavoTrack_clampIndex(track, index);
    if (tavoTrackMsg_writeFrames(track, index, row, col, atoms.count(), atoms.data(), true) > 0)
        tavoTrack_changed(track);
}

void tavoTrackMsg_append(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (track->ringTail > 0)
        appendToRing(track, row, col, {ac, av}, false);
    else if (tavoTrackMsg_writeFrames(track, track->pendingSize, row, col, ac, av, true) > 0)
        tavoTrack_changed(track);
}

void tavoTrackMsg_setMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (track->size < 1 || !track->data) return;
    Atoms atoms(ac, av);
    const int index = tavoTrack_clampIndex(track, atoms.takeInt());
    if (atoms.count() < 1) return;
    for (int i = index; i < track->size && atoms.count() > 0; ++i)
        atoms.skip(tavoTrack_writeFrameValues(track, i, row, col, atoms.count(), atoms.data()));
    commitData(track);
}

void tavoTrackMsg_setTime(TavoTrack* track, int ac, const t_atom* av)
{
    if (track->size < 1 || !track->timeTags) return;
    Atoms atoms(ac, av);
    const int index = tavoTrack_clampIndex(track, atoms.takeInt());
    const int end = index + std::min(atoms.count(), track->size - index);
    const double bound = tagBehind(track, end);
    for (int i = index; i < end; ++i)
        setOrderedTag(track, i, atoms.takeTime(tavoTrack_getTimeTag(track, i)), bound);
    if (end > index) commitData(track);
}

void tavoTrackMsg_setLabel(TavoTrack* track, int ac, const t_atom* av)
{
    if (track->size < 1 || track->extraType != TavoExtraLabel) return;
    Atoms atoms(ac, av);
    const int index = tavoTrack_clampIndex(track, atoms.takeInt());
    if (atoms.count() < 1) return;
    for (int i = index; i < track->size && atoms.count() > 0; ++i)
        if (t_symbol* label = tavoAtom_toLabel(atoms.take())) tavoTrack_setLabel(track, i, label);
    commitData(track);
}

void tavoTrackMsg_remove(TavoTrack* track, int ac, const t_atom* av)
{
    const int index = ac > 0 ? tavoAtom_getInt(av[0]) : 0;
    const int count = ac > 1 ? tavoAtom_getInt(av[1]) : 1;
    if (tavoTrack_removeFrames(track, index, count, 0.0) > 0) tavoTrack_changed(track);
}

void tavoTrackMsg_insertPoints(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (!track->timeTags) return;
    double time = 0.0;
    bool inserted = false;
    Atoms atoms(ac, av);
    const int64_t perFrame = readForm(track, row, col, atoms);
    tavoTrack_noteLeftOut(track, countFrames(ac, perFrame));
    for (; atoms.count() > 0; inserted = true) {
        time = atoms.takeTime(time);
        if (!insertPoint(track, time, row, col, perFrame, atoms)) break;
        showFrames(track);
    }
    if (inserted) tavoTrack_changed(track);
}

void tavoTrackMsg_appendPoints(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (!track->timeTags) return;
    if (track->ringTail > 0) return appendToRing(track, row, col, {ac, av}, true);
    Atoms atoms(ac, av);
    tavoTrack_noteLeftOut(track, countFrames(ac, readForm(track, row, col, atoms)));
    const int first = track->pendingSize;
    double time = first > 0 ? tavoTrack_getTimeTag(track, first - 1) : 0.0;
    while (atoms.count() > 0) {
        time += std::max(atoms.takeTime(0.0), 0.0);
        const int index = track->pendingSize;
        if (tavoTrack_appendFrames(track, 1) < 1) break;
        setOrderedTag(track, index, time, noBound);
        takeValuesAndLabel(track, index, row, col, atoms);
    }
    if (track->pendingSize == first) return;
    tavoTrack_noteChange(track, TavoTrackFramesAppended, first, track->pendingSize - first);
    tavoTrack_changed(track);
}

void tavoTrackMsg_removePoints(TavoTrack* track, int ac, const t_atom* av)
{
    if (track->size < 1 || ac < 1) return;
    int removed = 0;
    if (double start; readTime(av[0], &start)) {
        double end = start;
        if (ac > 1 && !tavoAtom_parseTime(av[1], &end)) return;
        const int first = tavoTrack_getNextIndex(track, start, -1);
        const int last = tavoTrack_getCurrentIndex(track, end, -1);
        removed = tavoTrack_removeFrames(track, first, last - first + 1, 0.0);
    } else if (av[0].a_type == A_SYM && av[0].a_w.w_sym == tavoTrackSymbols().repeatedtimes) {
        removed = tavoTrack_removeRepeatedTimes(track);
    }
    if (removed > 0) tavoTrack_changed(track);
}

void tavoTrackMsg_fill(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    Atoms atoms(ac, av);
    const bool hasTime = track->timeTags && atoms.count() > 0;
    if (hasTime) {
        if (double start; readTime(atoms.take(), &start)) fillTimes(track, start);
    }
    const int taken = tavoTrack_fillValues(track, row, col, atoms.count(), atoms.data());
    atoms.skip(taken);
    if (t_symbol* label = takeLabel(track, atoms)) fillLabels(track, label);
    if (hasTime || taken > 0) commitData(track);
}

void tavoTrackMsg_fillTime(TavoTrack* track, int ac, const t_atom* av)
{
    if (!track->timeTags || ac < 1) return;
    if (double start; readTime(*av, &start)) fillTimes(track, start);
    commitData(track);
}

void tavoTrackMsg_fillMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    if (tavoTrack_fillValues(track, row, col, ac, av) > 0) commitData(track);
}

void tavoTrackMsg_fillLabel(TavoTrack* track, int ac, const t_atom* av)
{
    if (track->extraType != TavoExtraLabel || ac < 1) return;
    if (t_symbol* label = tavoAtom_toLabel(*av)) fillLabels(track, label);
    commitData(track);
}

bool tavoTrackMsg_extraMessage(TavoTrack* track, int ac, const t_atom* av)
{
    Atoms atoms(ac, av);
    int index = -1;
    if (atoms.count() > 1 && tavoAtom_isNumber(*atoms.data()))
        index = std::clamp(tavoAtom_getInt(atoms.take()), 0, std::max(track->size - 1, 0));
    if (atoms.count() < 1 || atoms.data()->a_type != A_SYM) return false;
    t_symbol* selector = atoms.take().a_w.w_sym;
    const long result =
        tavoTrack_sendExtraMessage(track, index, selector, atoms.count(), const_cast<t_atom*>(atoms.data()));
    tavoTrack_changed(track);
    return result >= 0;
}

int tavoTrackMsg_writeFrames(TavoTrack* track, int index, int row, int col, int ac, const t_atom* av,
                             bool insert)
{
    Atoms atoms(ac, av);
    const int64_t perFrame = readForm(track, row, col, atoms);
    if (perFrame < 1 || ac < 1) return 0;
    int frames = countFrames(ac, perFrame);
    if (insert) {
        tavoTrack_noteLeftOut(track, frames);
        index = makeRoom(track, index, frames);
        const int inserted = tavoTrack_insertFrames(track, index, frames, 0.0);
        if (inserted < 1) {
            if (track->ringTail < 1 || track->timeTags) return 0;
            tavoTrack_setChangedFlags(track, TavoTrackTimingChanged); // the ring has moved on
            return ac;
        }
        // A ring without room for all new frames keeps the last of them.
        if (track->ringTail > 0) atoms.skip(int((frames - inserted) * perFrame));
        frames = inserted;
    } else {
        frames = std::min(frames, track->size - index);
        if (frames > 0) tavoTrack_setChangedFlags(track, TavoTrackDataChanged);
    }

    const double bound = tagBehind(track, index + frames);
    for (int i = index; i < index + frames && atoms.count() > 0; ++i) {
        if (track->timeTags) setOrderedTag(track, i, atoms.takeTime(tavoTrack_getTimeTag(track, i)), bound);
        takeValuesAndLabel(track, i, row, col, atoms);
    }
    return ac - atoms.count();
}

int tavoTrack_writeFrameValues(TavoTrack* track, int frame, int row, int col, int n, const t_atom* atoms)
{
    const TavoSelection selection = tavoTrack_getSelectionLayout(track, -1, row, col);
    n = int(std::min(int64_t(n), selection.count));
    if (n < 1) return 0;
    tavoTrack_fitVarRows(track, frame, row, col, n);
    writeValues(tavoTrack_frameValues(track, frame), selection, n, atoms);
    return n;
}

int tavoTrack_fillValues(TavoTrack* track, int row, int col, int n, const t_atom* atoms)
{
    const TavoSelection selection = tavoTrack_getSelectionLayout(track, -1, row, col);
    n = int(std::min(int64_t(n), selection.count));
    if (n < 1) return 0;
    tavoTrack_fitVarRows(track, -1, row, col, n);
    for (int i = 0; i < track->size; ++i) writeValues(tavoTrack_frameValues(track, i), selection, n, atoms);
    return n;
}

void tavoTrack_fitVarRows(TavoTrack* track, int frame, int row, int col, int n)
{
    if (!track->varRows || track->cols < 1) return;
    if (frame < 0) {
        for (int i = 0; i < track->size; ++i) tavoTrack_fitVarRows(track, i, row, col, n);
        return;
    }
    if (row != TavoAll || col != TavoAll) {
        tavoTrack_growVarRows(track, frame, std::clamp(row, 0, track->rows - 1) + 1, true);
        return;
    }
    // When the whole matrix is written, the row count may also shrink.
    tavoTrack_setVarRows(track, frame, int((int64_t(n) + track->cols - 1) / track->cols));
}
