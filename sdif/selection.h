// What the text of a selection and its lists share.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** Streams, rows and columns above this can't be selected: their masks have a flag for every lower number. */
constexpr uint32_t maxSelectedNumber = (1 << 26) - 1;

/** Adds what the text selects to the selection's lists and rebuilds its masks. Returns 1, 0 when a part could not
 *  be read, 2 when there was nothing to read. */
int parseSelection(SdifSelection* selection, const char* text);

}
