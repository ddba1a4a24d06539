// Finds the values of a frame that a row and a column select, and the frames among the atoms of a message.
// Matrices are stored row after row: the values of a row or a whole matrix are contiguous, those of a column
// are the length of a row apart.

#include "core/vocabulary/selection.h"

#include "core/support/atomValues.h"
#include "core/support/units.h"

#include <algorithm>

namespace {

/** Whether a message has a word that can only be a label. A word such as "1s" may also be the time of a
    frame. */
bool hasWordForLabel(const TavoTrack* track, int64_t atomsWithoutLabel, int ac, const t_atom* av)
{
    for (int i = 0; i < ac; ++i) {
        if (tavoAtom_isNumber(av[i])) continue;
        double time;
        const bool isTime = track->timeTags && i % atomsWithoutLabel == 0 && tavoAtom_parseTime(av[i], &time);
        if (!isTime) return true;
    }
    return false;
}

/** Whether each frame ends with what can be a label: a 0 or, on a track of markers, a word behind a number,
    as in "1000 30s". */
bool endsWithLabels(int64_t perFrame, int ac, const t_atom* av)
{
    const bool isMarker = perFrame == 2;
    for (int64_t i = perFrame - 1; i < ac; i += perFrame) {
        const bool isLabel = tavoAtom_isNumber(av[i]) ? tavoAtom_getNumber(av[i]) == 0.0
                                                      : isMarker && tavoAtom_isNumber(av[i - 1]);
        if (!isLabel) return false;
    }
    return true;
}

}

TavoSelection tavoTrack_getSelectionLayout(const TavoTrack* track, int frame, int row, int col)
{
    if (!track->data) return {};
    const int64_t cols = track->cols;
    const int64_t rowsInUse =
        frame >= 0 && track->varRows ? std::clamp(track->varRows[frame], 0, track->rows) : track->rows;

    if (row == TavoAll && col == TavoAll) return {0, rowsInUse * cols, 1};
    if (row == TavoAll) return {std::clamp(col, 0, track->cols - 1), rowsInUse, cols};
    const int64_t rowStart = std::clamp(row, 0, track->rows - 1) * cols;
    if (col == TavoAll) return {rowStart, cols, 1};
    return {rowStart + std::clamp(col, 0, track->cols - 1), 1, 1};
}

int64_t tavoTrack_getAtomsPerFrame(const TavoTrack* track, int row, int col)
{
    return tavoTrack_getSelectionLayout(track, -1, row, col).count + (track->timeTags != nullptr) +
           (track->extraType == TavoExtraLabel);
}

TavoFrameForm tavoTrack_getFrameForm(const TavoTrack* track, int row, int col, int ac, const t_atom* av)
{
    const int64_t perFrame = tavoTrack_getAtomsPerFrame(track, row, col);
    if (track->extraType != TavoExtraLabel) return {perFrame, false};
    if (perFrame < 2) return {perFrame, true}; // nothing but labels
    const int64_t withoutLabel = perFrame - 1;
    const bool fitsWithLabels = ac > 0 && ac % perFrame == 0;
    if (hasWordForLabel(track, withoutLabel, ac, av) ||
        (fitsWithLabels && (ac % withoutLabel != 0 || endsWithLabels(perFrame, ac, av))))
        return {perFrame, true};
    return {withoutLabel, false};
}
