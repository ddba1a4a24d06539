// Finds out whether the columns of frames would get other names.

#include "core/container/columnNames.h"

#include "core/container/slots.h"
#include "core/track/gate.h"

#include <algorithm>

bool tavoColumnNames_differ(TavoColumnNameSpan some, TavoColumnNameSpan others)
{
    for (size_t column = 0; column < std::min(some.size(), others.size()); column++)
        if (some[column] && others[column] && some[column] != others[column]) return true;
    return false;
}

std::vector<t_symbol*> tavoColumnNames_join(TavoColumnNameSpan some, TavoColumnNameSpan others)
{
    std::vector<t_symbol*> joined(some.begin(), some.end());
    joined.resize(std::max(some.size(), others.size()));
    for (size_t column = 0; column < others.size(); column++)
        if (!joined[column]) joined[column] = others[column];
    return joined;
}

TavoColumnNameSpan tavoContainer_getColumnNames(const TavoContainer* container, int trackIndex)
{
    if (!tavoContainer_hasTrackIndex(container, trackIndex)) return {};
    const TavoSymbolArray& names = container->colNames.items[trackIndex];
    return {names.items, size_t(names.count)};
}

bool tavoContainer_wouldRenameColumns(const TavoContainer* container, int buffer, int trackIndex,
                                      TavoColumnNameSpan names)
{
    if (!tavoColumnNames_differ(tavoContainer_getColumnNames(container, trackIndex), names)) return false;
    for (int b = 0; b < container->numBuffers; b++)
        if (b != buffer && tavoTrack_getShownSize(tavoContainer_slot(container, b, trackIndex)) > 0)
            return true;
    return false;
}
