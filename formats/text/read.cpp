// Reads text tables. The file is read twice: first to find out its number of lines and columns, then to fill
// a track that has room for all of them. A column is the position of a number or word on its line. Words
// among the values take up a column but give no value. The first line that has no time, no label and no value
// ends the table, unless it is "()", which stands for a frame without anything. Empty lines are skipped.

#include "core/track/attrs.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"
#include "formats/text/file.h"
#include "formats/text/tokens.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace {

struct Shape
{
    int64_t numLines = 0;
    int64_t numColumns = 0;      // of the longest line
    int64_t timeColumn = -1;     // that of the first number
    int64_t labelColumn = -1;    // that of the last word
    bool longestHasWord = false; // whether there is a word in one of the longest lines
    bool irregular = false;      // lengths differ among the lines with a word, or among those without
};

Shape scan(TavoTextFile& file)
{
    Shape shape;
    int64_t lengths[2] = {}; // lengths of the last line without a word and of the last line with one
    int64_t column = 0;
    bool hasWord = false;
    for (TavoTextToken token; file.nextToken(token, false);) {
        if (token.kind == TavoTextToken::Number && shape.timeColumn < 0) shape.timeColumn = column;
        if (token.kind == TavoTextToken::Word) {
            shape.labelColumn = column;
            hasWord = true;
        }
        ++column;
        if (!token.endsLine) continue;
        ++shape.numLines;
        if (column > shape.numColumns) shape.longestHasWord = false;
        shape.longestHasWord |= hasWord && column >= shape.numColumns;
        shape.numColumns = std::max(shape.numColumns, column);
        shape.irregular |= lengths[hasWord] > 0 && lengths[hasWord] != column;
        lengths[hasWord] = column;
        column = 0;
        hasWord = false;
    }
    return shape;
}

int divideUp(int64_t count, int by)
{
    return int(std::min<int64_t>((count + by - 1) / by, INT_MAX));
}

/** How many values the longest line has. */
int64_t countValues(const TavoTrackLayout& layout, const Shape& shape)
{
    return shape.numColumns - (layout.timeTags && shape.timeColumn >= 0) -
           (layout.extraType == TavoExtraLabel && shape.longestHasWord);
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
TavoTrackLayout chooseLayout(const Shape& shape, const TavoTargetTrack& old, bool append,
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
    const int64_t numValues = countValues(layout, shape);
    keepMatrix(layout, old.layout, numValues);
    fitMatrix(layout, numValues);
    return layout;
}

/** Fills a new track, a line a frame. */
class LineReader
{
public:
    LineReader(TavoTextFile& file, const Shape& shape, const TavoTextTimes& times, TavoTrack* track)
        : file(file), times(times), track(track), room(tavoTrack_frameSize(track)),
          timeColumn(track->timeTags ? shape.timeColumn : -1),
          durationColumn(timeColumn >= 0 && times.durationColumn
                             ? timeColumn + std::abs(int64_t(times.durationColumn))
                             : -1),
          labelColumn(track->extraType == TavoExtraLabel ? shape.labelColumn : -1),
          labelMoves(labelColumn > timeColumn && shape.irregular)
    {}

    void fill()
    {
        // The track's size is set once at the end: appending each frame on its own would take longer than
        // reading it.
        std::vector<t_symbol*> labels;
        int size = 0;
        for (; size < track->capacity && readLine(tavoTrack_frameValues(track, size)); ++size) {
            if (track->timeTags)
                track->timeTags[size] = size > 0 ? std::max(track->timeTags[size - 1], time) : time;
            if (track->varRows && room > 0) track->varRows[size] = divideUp(count, track->cols);
            if (labelColumn >= 0) labels.push_back(label);
        }
        tavoTrack_setSize(track, size);
        for (size_t i = 0; i < labels.size(); ++i) tavoTrack_setLabel(track, int(i), labels[i]);
    }

    bool isCut = false; // a line had more values than a frame

private:
    /** False when it gives neither a time, nor a label, nor a value, nor stands for an empty frame. */
    bool readLine(float* values)
    {
        time = 0.0;
        label = nullptr;
        count = 0;
        bool hasTime = false, isEmptyFrame = false;
        for (int64_t column = 0; file.nextToken(token, true); ++column) {
            const bool isNumber = token.kind == TavoTextToken::Number;
            isEmptyFrame |= token.kind == TavoTextToken::Nothing;
            if (column == timeColumn) {
                hasTime = isNumber;
                if (isNumber && std::isfinite(token.number * times.scale)) time = token.number * times.scale;
            } else if (column == durationColumn && count < room) {
                const double given = isNumber ? token.number * times.scale : 0.0;
                values[count++] = float(times.durationColumn < 0 ? given - time : given);
            } else if (isLabel(column)) {
                label = gensym(token.word.c_str());
            } else if (isNumber && count < room) {
                values[count++] = float(token.number);
            } else {
                isCut |= isNumber && column != labelColumn;
            }
            if (token.endsLine) break;
        }
        return hasTime || label || count > 0 || isEmptyFrame;
    }

    /** Whether there is the frame's label in this column. When lines have different lengths, a label at the
        end of a line isn't always in the same column. */
    bool isLabel(int64_t column) const
    {
        if (token.kind != TavoTextToken::Word) return false;
        return column == labelColumn || (labelMoves && token.endsLine && !label);
    }

    TavoTextFile& file;
    const TavoTextTimes times;
    TavoTrack* track;
    const int64_t room; // for values in a frame
    const int64_t timeColumn, durationColumn, labelColumn;
    const bool labelMoves;

    TavoTextToken token;
    double time = 0.0;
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

void describe(const TavoFileTarget& target, TavoTrack* track, TavoTrackAttrs* attributes)
{
    void* names = nullptr;
    if (const int count = tavoTrackAttrs_getPointer(attributes, TavoAttrMatrixColNames, &names))
        tavoContainer_setTrackMxColNames(target.container, target.trackIndex, static_cast<t_symbol**>(names),
                                         count);
    tavoFile_applyAttrs(attributes, track);
    tavoTrack_changed(track);
}

}

int tavoText_read(TavoFileTarget& target, const char* path, const TavoTextTimes& times,
                  TavoTrackAttrs* attributes)
{
    TavoTextFile file(path);
    if (!file.isOpen()) return TavoFileCannotOpen;
    if (!file.rewind()) return TavoFileInvalidFormat;
    const Shape shape = scan(file);
    if (file.hasFailed()) return TavoFileReadWrite;
    if (shape.numLines < 1) return TavoFileNoContent;

    const TavoTargetTrack old(target);
    const TavoTrackLayout layout = chooseLayout(shape, old, target.append, attributes);
    TavoTrackLayout own = layout;
    if (own.capacity < 0) own.capacity = tavoFile_capacityFor(shape.numLines);
    const TavoHeldTrack track = tavoFile_newTrack(own);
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
    describe(target, placing.track(), attributes);
    return endedEarly ? TavoFilePartly : TavoFileDone;
}
