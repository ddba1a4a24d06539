// Reading a container from lists. A patch file may be damaged or written by hand, so no number in it is
// trusted: counts are limited to the size of their track, and a size that needs much more memory than the
// lists themselves is refused. The functions that read a list answer the name of its first element that is
// wrong, or NULL.
//
// Patches of an earlier layout have no list of buffers, and one CONTENT without brackets in each TRACK, with
// the column names in front of its info.

#include "container/data/predefined.h"
#include "container/saving/content.h"
#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/fileRange.h"
#include "formats/target.h"

#include <algorithm>
#include <utility>

namespace {

/** Reads a list from front to back. Each function reads the next element, if there is one. */
struct Cursor
{
    TavoAtoms atoms;

    t_atom take()
    {
        if (atoms.empty()) return {};
        return std::exchange(atoms, atoms.subspan(1)).front();
    }
    std::optional<TavoAtoms> list() { return tavoAtom_getList(take()); }
    bool number(double* value)
    {
        const t_atom atom = take();
        if (!tavoAtom_isNumber(atom) || !std::isfinite(tavoAtom_getNumber(atom))) return false;
        *value = tavoAtom_getNumber(atom);
        return true;
    }
    bool count(int* value)
    {
        double read = 0;
        const bool isNumber = number(&read);
        *value = std::max(tavoInt_fromNumber(read), 0);
        return isNumber;
    }
};

/** The description of a track index, which is the same for all buffers. */
struct Description
{
    t_symbol* name = nullptr;
    int rows = 0, cols = 0, varRows = 0, timeTags = 0, type = 0;
    std::optional<TavoAtoms> colNames;
    bool isEarlier = false, isDeclared = false;
};

struct Frames
{
    std::optional<TavoAtoms> rowCounts, values, times, elements;

    size_t longest() const
    {
        size_t most = 0;
        for (const auto& list : {rowCounts, values, times, elements})
            most = std::max(most, list ? list->size() : 0);
        return most;
    }
};

/** The name in an atom. NULL for the empty symbol and for other atoms. */
t_symbol* nameOf(const t_atom& atom)
{
    t_symbol* text = tavoAtom_getText(atom);
    return text && *text->s_name ? text : nullptr;
}

/** The label of a frame; NULL when it has none. */
t_symbol* labelOf(const t_atom& atom)
{
    const bool isEmpty = atom.a_type == A_LONG && atom.a_w.w_long == TavoEmptyLabel;
    return isEmpty ? gensym("") : nameOf(atom);
}

const char* readDescription(Cursor& from, Description* d)
{
    d->name = nameOf(from.take());
    if (!from.count(&d->rows)) return "maximum number of matrix rows";
    if (!from.count(&d->cols)) return "maximum number of matrix columns";
    if (!from.count(&d->varRows)) return "flag whether track has variable matrix rows";
    d->isEarlier = !Cursor(from).list();
    if (!d->isEarlier) d->colNames = from.list();
    if (!from.count(&d->timeTags)) return "flag whether track has time-tags";
    t_symbol* type = tavoAtom_getText(from.take());
    if (!type) return "extra data type";
    d->type = tavoType_getId(type);
    return d->type < 0 ? "extra data type name" : nullptr;
}

void readValues(TavoTrack* track, TavoAtoms values)
{
    for (int i = 0; i < track->size && !values.empty(); i++) {
        const size_t count = std::min(size_t(tavoFile_usedRows(track, i)) * track->cols, values.size());
        float* frame = tavoTrack_frameValues(track, i);
        for (size_t v = 0; v < count; v++)
            if (tavoAtom_isNumber(values[v])) frame[v] = float(tavoAtom_getNumber(values[v]));
        values = values.subspan(count);
    }
}

const char* readFrames(TavoTrack* track, const Frames& frames)
{
    if (track->size < 1) return nullptr;
    if (track->varRows && !frames.rowCounts) return "variable matrix rows";
    if (track->data && !frames.values) return "matrix data";
    if (track->timeTags && !frames.times) return "time-tags";
    if (tavoTrack_hasSymbolicExtra(track) && !frames.elements) return "extra data";

    Cursor rowCounts{frames.rowCounts.value_or(TavoAtoms())}, times{frames.times.value_or(TavoAtoms())},
        elements{frames.elements.value_or(TavoAtoms())};
    const bool allRows = rowCounts.atoms.empty();
    for (int i = 0; i < track->size; i++) {
        if (int rows; track->varRows) {
            rowCounts.count(&rows);
            track->varRows[i] = allRows ? track->rows : std::min(rows, track->rows);
        }
        if (double time = 0; track->timeTags) {
            times.number(&time);
            track->timeTags[i] = i > 0 ? std::max(time, track->timeTags[i - 1]) : time;
        }
        if (t_symbol* text = labelOf(elements.take())) tavoTrack_setExtraFromAtom(track, i, text);
    }
    if (track->data) readValues(track, *frames.values);
    return nullptr;
}

const char* readInfo(TavoTrack* track, Cursor& from)
{
    if (from.atoms.empty()) return "track info table";
    for (Cursor pairs{from.list().value_or(TavoAtoms())}; pairs.atoms.size() >= 2;) {
        t_symbol* key = tavoAtom_getText(pairs.take());
        const t_atom value = tavoAtom_getInfoValue(pairs.take());
        if (key) tavoTrack_setInfo(track, key, &value);
    }
    return nullptr;
}

/** The description of the track in one buffer. `list` is the layout from its CONTENT. It is only there if it
    differs from the layout of the track index; then rows and columns come from the CONTENT alone. */
Description describeContent(const std::optional<TavoAtoms>& list, const Description& d)
{
    Cursor kind{list.value_or(TavoAtoms())};
    Description own;
    if (!kind.count(&own.varRows) || !kind.count(&own.timeTags)) return d;
    if (t_symbol* type = tavoAtom_getText(kind.take())) own.type = std::max(tavoType_getId(type), 0);
    return own;
}

const char* tavoObj_restoreTrackContent(Cursor from, Description& d, TavoOwnedTrack& track)
{
    int capacity, size, rows, cols, ringTail, isDeclared;
    double rate, offset;
    if (!from.count(&capacity)) return "maximum size";
    if (!from.count(&size)) return "size";
    if (!from.number(&rate)) return "sample rate";
    if (!from.number(&offset)) return "sample offset";
    if (!from.count(&rows)) return "number of matrix rows";
    if (!from.count(&cols)) return "number of matrix cols";
    Frames frames = {from.list(), from.list(), from.list(), {}};
    from.count(&ringTail);
    from.count(&isDeclared);
    d.isDeclared |= isDeclared > 0;
    frames.elements = from.list();

    Cursor behind = from; // the elements behind the info list
    behind.take();
    const Description own = describeContent(d.isEarlier ? std::nullopt : behind.list(), d);
    double ringOffset = 0;
    if (!d.isEarlier) behind.number(&ringOffset);
    track = tavoFile_newTrack({.capacity = capacity,
                               .rows = rows > 0 ? rows : own.rows,
                               .cols = cols > 0 ? cols : own.cols,
                               .extraType = own.type,
                               .timeTags = own.timeTags > 0,
                               .varRows = own.varRows > 0,
                               .ringTail = ringTail > 0 ? ringTail : -1});
    if (!track) return "maximum size";
    const int64_t accountable = std::max(int64_t(frames.longest()), TavoMaxEmbeddedValues);
    tavoTrack_setSize(track.get(), int(std::min<int64_t>({size, capacity, accountable})));
    tavoTrack_setSampleRate(track.get(), rate);
    tavoFile_setTime(track.get(), {offset, ringOffset});
    if (const char* wrong = readFrames(track.get(), frames)) return wrong;
    if (d.isEarlier && from.atoms.empty()) return "matrix column names";
    if (d.isEarlier) d.colNames = from.list();
    return readInfo(track.get(), from);
}

class Reader
{
public:
    explicit Reader(const TavoContext& from) : context(from) {}

    void readBuffers(TavoAtoms buffers)
    {
        if (buffers.empty())
            return tavoContext_error(context, "invalid data restoring buffer info during load or paste");
        const int count =
            std::min(tavoContainer_setNumBuffers(container, int(buffers.size())), int(buffers.size()));
        for (int b = 0; b < count; b++) {
            Cursor entry{tavoAtom_getList(buffers[b]).value_or(TavoAtoms())};
            if (entry.atoms.size() % 2 == 1 && tavoAtom_getText(entry.atoms[0]))
                tavoContainer_setBufferName(container, b, nameOf(entry.take()));
            while (entry.atoms.size() >= 2) {
                t_symbol* key = tavoAtom_getText(entry.take());
                const t_atom value = tavoAtom_getInfoValue(entry.take());
                if (key) tavoContainer_setBufferInfo(container, b, key, &value);
            }
        }
    }

    /** Reads a track index in all buffers. False when no further track can be read. */
    bool readTrack(int number, Cursor from)
    {
        if (from.atoms.empty()) return skip("data", number);
        Description d;
        if (const char* wrong = readDescription(from, &d)) return stop(wrong, number);
        std::vector<TavoAtoms> contents = {from.atoms};
        if (!d.isEarlier) {
            const auto lists = from.list();
            if (!lists) return skip("buffer data", number);
            contents.clear();
            for (const t_atom& list : *lists)
                contents.push_back(tavoAtom_getList(list).value_or(TavoAtoms()));
            if (number == 0 && !contents.empty())
                tavoContainer_setNumBuffers(container, int(contents.size()));
        }
        // Every buffer gets a track at this index, also buffers that the patch has no content for.
        undescribed += std::max<int64_t>(container->numBuffers - int64_t(contents.size()), 0);
        if (undescribed > TavoMaxEmbeddedValues) return stop("buffer data", number);
        readContents(number, d, contents);
        return true;
    }

private:
    // Both functions report a damaged track and answer whether reading goes on.
    bool stop(const char* element, int number) const { return !skip(element, number); }
    bool skip(const char* element, int number) const
    {
        tavoContext_error(context, "invalid %s restoring track %d during load or paste", element, number + 1);
        return true;
    }

    /** The track index that the container has already for a track of the patch, or -1. Another box may have
        restored the same content: without this, tracks without a name would be added twice. */
    int presentIndex(int number, const Description& d) const
    {
        const bool isThere =
            !d.name && number < presentTracks && !tavoContainer_getTrackName(container, number);
        return isThere ? number : -1;
    }

    void readContents(int number, Description& d, const std::vector<TavoAtoms>& contents)
    {
        int index = presentIndex(number, d);
        for (int b = 0; b < std::min(int(contents.size()), container->numBuffers); b++) {
            if (contents[b].empty()) continue;
            TavoOwnedTrack track;
            const char* wrong = tavoObj_restoreTrackContent({contents[b]}, d, track);
            if (!wrong && !place(b, track.get(), d.name, &index)) wrong = "maximum size";
            if (wrong)
                tavoContext_error(context, "invalid %s restoring track %d of buffer %d during load or paste",
                                  wrong, number + 1, b + 1);
        }
        if (index >= 0 && d.isDeclared) maxTavo_notePredefRestored(context.data, d.name, index);
        if (index < 0 || !d.colNames) return;
        std::vector<t_symbol*> names;
        for (const t_atom& name : *d.colNames) names.push_back(nameOf(name));
        tavoContainer_setTrackMxColNames(container, index, names.data(), int(names.size()));
    }

    /** Puts a track into a buffer. `index` is -1 for the first buffer and then becomes the track index for
        all others. */
    bool place(int buffer, TavoTrack* track, t_symbol* name, int* index)
    {
        tavoTrack_commit(track);
        if (*index >= 0)
            return tavoContainer_replaceTrack(container, buffer, *index, track, TavoReplaceAlways) >= 0;
        *index = tavoContainer_addTrack(container, buffer, track, name);
        return *index >= 0;
    }

    const TavoContext& context;
    TavoContainer* container = context.container();
    const int presentTracks = tavoContainer_isEmpty(container) ? container->numTracks : 0;
    int64_t undescribed = 0;
};

}

bool tavoContent_read(const TavoContext& context, TavoAtoms atoms)
{
    Reader reader(context);
    Cursor from{atoms};
    const bool hasVersion = !atoms.empty() && atoms[0].a_type == A_LONG;
    if (hasVersion && from.take().a_w.w_long >= 2)
        if (const auto buffers = from.list()) reader.readBuffers(*buffers);
    if (Cursor(from).list().value_or(TavoAtoms()).empty()) return true;
    for (int number = 0; !from.atoms.empty(); number++)
        if (const auto description = from.list(); description && !reader.readTrack(number, {*description}))
            return false;
    return true;
}
