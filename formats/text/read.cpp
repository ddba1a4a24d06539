// Reads text tables. The file is read twice: first to find out its shape, then to fill a track that has room
// for all of its lines. Words among the values take up a column but give no value. The first line that has no
// time, no label and no value ends the table, unless it is "()", which stands for a frame without anything.
// Empty lines are skipped.

#include "core/container/columnNames.h"
#include "core/container/tracks.h"
#include "core/track/attrs.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"
#include "formats/juceText.h"
#include "formats/text/file.h"
#include "formats/text/shape.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

int divideUp(int64_t count, int by)
{
    return int(std::min<int64_t>((count + by - 1) / by, INT_MAX));
}

/** A matrix that the file replaces keeps its columns, if the longest line fills whole rows of them. With row
    counts it also keeps room for its rows. */
void keepMatrix(TavoTrackLayout& layout, const TavoTrackLayout& old, int64_t numValues)
{
    if (layout.rows >= 0 || layout.cols >= 0) return;
    if (old.rows < 2 || old.cols < 1 || numValues % old.cols != 0) return;
    layout.cols = old.cols;
    if (layout.varRows) layout.rows = std::max(int(old.rows), divideUp(numValues, old.cols));
}

/** Sets rows and columns that are below 0 to what the longest line needs. */
void fitMatrix(TavoTrackLayout& layout, int64_t numValues)
{
    if (layout.rows < 0 && layout.cols < 0) layout.rows = 1;
    if (layout.rows < 0 && layout.cols > 0) layout.rows = divideUp(numValues, layout.cols);
    if (layout.cols < 0 && layout.rows > 0) layout.cols = divideUp(numValues, layout.rows);
    if (layout.rows < 1 || layout.cols < 1) layout.rows = layout.cols = 0;
}

/** The layout of the new track. The message's attributes count most, then the track that it replaces or is
    appended to, then the file. The capacity is -1 when the message gives none. */
TavoTrackLayout chooseLayout(const TavoTextShape& shape, const TavoTargetTrack& old, bool append,
                             TavoTrackAttrs* attributes)
{
    TavoTrackLayout layout{.rows = -1, .cols = -1, .varRows = shape.irregular || old.layout.varRows};
    if (old.exists && append) layout = old.layout;
    layout.capacity = tavoTrackAttrs_takeLong(attributes, TavoAttrMaxSize, -1);
    layout.rows = tavoTrackAttrs_takeLong(attributes, TavoAttrMatrixRows, layout.rows);
    layout.cols = tavoTrackAttrs_takeLong(attributes, TavoAttrMatrixCols, layout.cols);
    layout.varRows = tavoTrackAttrs_takeLong(attributes, TavoAttrMatrixVarRows, layout.varRows) > 0;
    layout.timeTags = tavoTrackAttrs_takeLong(attributes, TavoAttrTimeTagged, 0) > 0 || old.layout.timeTags;
    layout.extraType = tavoTrackAttrs_takeLong(attributes, TavoAttrExtraData, old.layout.extraType);
    const int ringTail = tavoTrackAttrs_takeLong(attributes, TavoAttrRingTail, layout.ringTail);
    if (old.exists) layout.ringTail = ringTail;
    const int64_t numValues = shape.countValues(layout);
    keepMatrix(layout, old.layout, numValues);
    fitMatrix(layout, numValues);
    return layout;
}

/** The word in UTF-8, since spreadsheets may save tables in another encoding. */
t_symbol* toSymbol(const std::string& word)
{
    return tavoJuce_toSymbol(tavoJuce_toString(word));
}

/** Fills a new track, a line a frame. */
class LineReader
{
public:
    LineReader(TavoTextFile& file, const TavoTextShape& shape, const TavoTextTimes& times, TavoTrack* track)
        : file(file), shape(shape), times(times), track(track), room(tavoTrack_frameSize(track)),
          timeColumn(shape.getTimeColumn(TavoTrackLayout::of(track))),
          durationColumn(timeColumn >= 0 && times.durationColumn ? timeColumn + durationDistance() : -1),
          labelColumn(track->extraType == TavoExtraLabel ? shape.labelColumn : -1),
          labelMoves(labelColumn > timeColumn && shape.irregular && !hasCells)
    {}

    void fill()
    {
        // The track's size is set once at the end: appending each frame on its own would take longer than
        // reading it.
        std::vector<t_symbol*> labels;
        if (shape.hasTitles) readTitles();
        const int numLines = int(std::min<int64_t>(track->capacity, shape.numLines));
        int size = 0;
        for (; size < numLines && readLine(tavoTrack_frameValues(track, size)); ++size) {
            if (track->timeTags) {
                const double last = size > 0 ? track->timeTags[size - 1] : time;
                hasEarlierTimes |= hasTime && time < last;
                track->timeTags[size] = std::max(last, time);
            }
            if (track->varRows && room > 0) track->varRows[size] = divideUp(count, track->cols);
            if (labelColumn >= 0) labels.push_back(label);
        }
        tavoTrack_setSize(track, size);
        for (size_t i = 0; i < labels.size(); ++i) tavoTrack_setLabel(track, int(i), labels[i]);
    }

    bool isCut = false;            // a line had more values than a frame
    bool hasEarlierTimes = false;  // a line has an earlier time than the line before
    std::vector<t_symbol*> titles; // of the columns with values

private:
    /** How many columns the duration is behind the time. The option "@durationcol" also counts each comma or
        semicolon between them as a column. */
    int64_t durationDistance() const
    {
        const int64_t places = std::abs(int64_t(times.durationColumn));
        const char separator = file.cellSeparator();
        return separator == ',' || separator == ';' ? (places + 1) / 2 : places;
    }

    void readTitles()
    {
        for (int64_t column = 0; file.nextToken(token, true); ++column) {
            const bool isOfValue =
                column != timeColumn && column != labelColumn && shape.isValue(token, column);
            if (isOfValue && int64_t(titles.size()) < room)
                titles.push_back(token.word.empty() ? nullptr : toSymbol(token.word));
            if (token.endsLine) break;
        }
    }

    /** False when the line gives neither a time, nor a label, nor a value, nor stands for an empty frame. In
        a table of cells that has times, labels or values at all, each line stands for a frame: all its values
        may be missing. */
    bool readLine(float* values)
    {
        time = 0.0;
        hasTime = false;
        label = nullptr;
        count = 0;
        bool givesAny = hasCells && (shape.hasNumbers() || labelColumn >= 0);
        for (int64_t column = 0; file.nextToken(token, true); ++column) {
            givesAny |= takeToken(column, values) || token.kind == TavoTextToken::Nothing;
            if (token.endsLine) break;
        }
        return givesAny;
    }

    /** Puts the token into the frame as a time, duration, label or value, depending on its column. False when
        it gives the frame nothing. */
    bool takeToken(int64_t column, float* values)
    {
        const bool isNumber = token.hasNumber();
        if (column == timeColumn) {
            hasTime = isNumber && std::isfinite(token.number * times.scale);
            if (hasTime) time = token.number * times.scale;
            return isNumber;
        }
        if (column == durationColumn && count < room) {
            const double given = isNumber ? token.number * times.scale : 0.0;
            values[count++] = float(times.durationColumn < 0 ? given - time : given);
            return true;
        }
        if (isLabel(column)) {
            label = toSymbol(token.word);
            return true;
        }
        if (hasCells && column == labelColumn) return false;
        if (!shape.isValue(token, column)) return false;
        if (count < room) {
            values[count++] = float(token.number);
            return isNumber;
        }
        isCut |= isNumber && column != labelColumn;
        return false;
    }

    /** Whether there is the frame's label in this column. When lines have different lengths, a label at the
        end of a line isn't always in the same column. */
    bool isLabel(int64_t column) const
    {
        const bool isText = token.kind == TavoTextToken::Word || (hasCells && token.hasNumber());
        return isText && (column == labelColumn || (labelMoves && token.endsLine && !label));
    }

    TavoTextFile& file;
    const bool hasCells = file.cellSeparator() != 0;
    const TavoTextShape& shape;
    const TavoTextTimes times;
    TavoTrack* track;
    const int64_t room; // for values in a frame
    const int64_t timeColumn, durationColumn, labelColumn;
    const bool labelMoves;

    TavoTextToken token;
    double time = 0.0;
    bool hasTime = false;
    t_symbol* label = nullptr;
    int64_t count = 0; // of the line's values
};

TavoFileStatus putIn(TavoPlacing& placing, TavoTrack* read, const TavoTrackLayout& layout, bool append)
{
    const TavoTrack* old = placing.track();
    if (!old) return TavoFileFailed;
    // A track without time tags may get some now. Its frames then keep their times.
    const bool hasEnd = old->timeTags || old->size > 0;
    if (append) return placing.appendFrames(read, layout, hasEnd ? tavoTrack_getLastTime(old) : 0.0);
    tavoFile_inheritSettings(read, old);
    return placing.replaceTrack(read);
}

TavoFileStatus add(TavoPlacing& placing, TavoTrack* read, const char* path, t_symbol* name)
{
    tavoFile_setInfo(read, "FileName", tavoAtom_fromSym(tavoFile_nameOf(path)));
    return placing.openBuffer() ? placing.addTrack(read, name) : TavoFileOutOfMemory;
}

bool areAmong(TavoColumnNameSpan some, TavoColumnNameSpan others)
{
    return std::ranges::all_of(
        some, [=](t_symbol* name) { return std::ranges::find(others, name) != others.end(); });
}

/** Whether the names seem to be the titles that the table had when it was read before: since then, columns
    were only added, removed or moved. Otherwise the names are the user's own. */
bool areFromTitles(TavoColumnNameSpan names, TavoColumnNameSpan titles)
{
    return areAmong(names, titles) || areAmong(titles, names);
}

/** Names the columns of a track after the titles of the table that was read into it. But names stay if a box
    has declared them, if the user has chosen them, or if the track has other frames, in this buffer or in
    others. Titles then only name columns that have no name. If a title contradicts a present name, no name
    changes, and the titles are noted for a warning. */
void takeTitles(TavoFileTarget& target, TavoTrack* track, TavoColumnNameSpan titles, bool wasAppended)
{
    const TavoColumnNameSpan names = tavoContainer_getColumnNames(target.container, target.trackIndex);
    if (std::ranges::equal(names, titles)) return; // what follows takes long for very many columns
    const bool areShared =
        wasAppended || tavoContainer_holdsOtherFrames(target.container, target.trackIndex, {&track, 1});
    if (!areShared && !target.hasDeclaredNames && areFromTitles(names, titles))
        return tavoFile_nameColumns(target, titles);
    std::vector<t_symbol*> others;
    bool fits = true;
    for (size_t i = 0; i < titles.size(); ++i) {
        const t_symbol* name = i < names.size() ? names[i] : nullptr;
        if (!titles[i] || titles[i] == name) continue;
        fits = fits && !name && !areAmong(titles.subspan(i, 1), names);
        others.push_back(titles[i]);
    }
    if (fits)
        tavoFile_nameColumns(target, tavoColumnNames_join(names, titles));
    else
        target.leftOut = std::move(others);
}

/** Gives the track its column names and the attributes of the message. */
void describe(TavoFileTarget& target, TavoTrack* track, TavoTrackAttrs* attributes, TavoColumnNameSpan titles,
              bool wasAppended)
{
    void* names = nullptr;
    if (const int count = tavoTrackAttrs_getPointer(attributes, TavoAttrMatrixColNames, &names))
        tavoFile_nameColumns(target, {static_cast<t_symbol**>(names), size_t(count)});
    else
        takeTitles(target, track, titles, wasAppended);
    tavoFile_applyAttrs(attributes, track);
    tavoTrack_changed(track);
}

}

int tavoText_read(TavoFileTarget& target, const char* path, const TavoTextTimes& times,
                  TavoTrackAttrs* attributes, int room)
{
    TavoTextFile file(path);
    if (!file.isOpen()) return TavoFileCannotOpen;
    if (!file.begin()) return TavoFileInvalidFormat;
    const TavoTextShape shape(file);
    if (file.hasFailed()) return TavoFileReadWrite;
    if (shape.numLines < 1) return TavoFileNoContent;

    const TavoTargetTrack old(target);
    const TavoTrackLayout layout = chooseLayout(shape, old, target.append, attributes);
    TavoTrackLayout own = layout;
    if (own.capacity < 0) own.capacity = std::max(room, tavoFile_capacityFor(shape.numLines));
    const TavoOwnedTrack track = tavoFile_newTrack(own);
    if (!track) return TavoFileOutOfMemory;
    file.rewind();
    LineReader reader(file, shape, times, track.get());
    reader.fill();
    if (old.exists && target.append && reader.isCut)
        tavoFile_noteLosses(target, target.trackIndex, 1 << TavoLossColumns);
    if (file.hasFailed()) return TavoFileReadWrite;
    if (track->size < 1) return TavoFileNoContent;
    const bool endedEarly = track->size < track->capacity && track->size + 1 < shape.numLines;

    TavoPlacing placing(target);
    const TavoFileStatus status = old.exists ? putIn(placing, track.get(), layout, target.append)
                                             : add(placing, track.get(), path, tavoFile_takeName(attributes));
    if (status != TavoFileDone) return status;
    describe(target, placing.track(), attributes, reader.titles, target.append && old.size > 0);
    if (endedEarly || file.hasOpenQuote()) return TavoFilePartly;
    if (shape.mayHaveTitles) return TavoFileTitles;
    return reader.hasEarlierTimes ? TavoFileEarlierTimes : TavoFileDone;
}
