// Compares column names, to warn the user when the columns of existing frames get other names.
//
// All buffers share the column names of a track, although the values of each buffer may be in another order.
// When frames from elsewhere bring other names along, only one of the two lists can stay.
#pragma once

#include "core/container/record.h"

#include <span>
#include <vector>

using TavoColumnNameSpan = std::span<t_symbol* const>;

/** Whether a column has different names in the two lists. A missing name fits any name. */
bool tavoColumnNames_differ(TavoColumnNameSpan some, TavoColumnNameSpan others);
/** The first list, with names from the second one for the columns that have none. */
std::vector<t_symbol*> tavoColumnNames_join(TavoColumnNameSpan some, TavoColumnNameSpan others);

TavoColumnNameSpan tavoContainer_getColumnNames(const TavoContainer* container, int trackIndex);

/** Whether these column names for a track would rename columns of frames in buffers other than `buffer`. */
bool tavoContainer_wouldRenameColumns(const TavoContainer* container, int buffer, int trackIndex,
                                      TavoColumnNameSpan names);

/** The warning that a message or file has renamed columns of frames in other buffers. It needs the title of
    the track. */
constexpr char TavoRenamedColumnsWarning[] = "columns of track %s have other names now, in all buffers";
