// What the parser of selection texts (selectionText.cpp) and the lists of a selection (selection.cpp) share.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** The highest stream, row or column that can be selected: the masks have a flag for every number up to
 *  it. */
constexpr uint32_t maxSelectedNumber = (1 << 26) - 1;

/** Adds what the text selects to the selection's lists and rebuilds its masks. Returns 1, 0 when a part could
 *  not be read, 2 when there was nothing to read. */
int parseSelection(SdifSelection* selection, const char* text);

}
