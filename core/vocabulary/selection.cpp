// Selecting values of a frame. Matrices are stored row after row: the values of a row or a whole matrix are
// contiguous, those of a column are the length of a row apart.

#include "core/vocabulary/selection.h"

#include <algorithm>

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
