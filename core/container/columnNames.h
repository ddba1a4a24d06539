// Column names that don't belong to the values below them.
//
// All buffers share the column names of a track, while the values of each buffer come in an order of their own. So
// frames that are brought together may have had other names, of which only one list can stay.
#pragma once

#include "core/container/record.h"

#include <span>

using TavoColumnNameSpan = std::span<t_symbol* const>;

/** Whether a column has different names in the two lists. A column that one of them doesn't name fits any name. */
bool tavoColumnNames_differ(TavoColumnNameSpan some, TavoColumnNameSpan others);

/** The column names of a track index. */
TavoColumnNameSpan tavoContainer_getColumnNames(const TavoContainer* container, int trackIndex);

/** Whether frames of other buffers than this one would stand under other names than before, if a track index got
    these names. */
bool tavoContainer_wouldRenameColumns(const TavoContainer* container, int buffer, int trackIndex,
                                      TavoColumnNameSpan names);

/** For a message or file that has given such names: the track's title. */
constexpr char TavoRenamedColumnsWarning[] = "columns of track %s have other names now, in all buffers";
