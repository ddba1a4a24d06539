// The table of traces: every row of a frame is a point of some trace. Views read the points through a
// `FrameAccess`. Any column index may be passed; one that the track doesn't have counts as no column.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

struct WexaTracesInterface : WexaGuiInterface
{
    /** -1 when there is no column of that name. */
    int (*getColumnIndex)(WexaData, const char* name) = nullptr;
    /** Writes one number of a point, if it is finite. */
    void (*setTracePoint)(WexaData, int frame, int row, int column, double) = nullptr;
    /** The range of a column's values, over all rows that the frames use. */
    ValueRange (*getValueRange)(WexaData, int column, FrameRange) = nullptr;
};
