// Checks the pages with the Ogg library, which finds their beginnings and tests their checksums.

#include "formats/audio/oggPages.h"

#include <cstring>

void TavoOggPages::restart()
{
    ogg_sync_reset(&sync);
    isInSync = false;
    hasGap &= hasBegun;
}

void TavoOggPages::add(const void* bytes, int count)
{
    char* room = ogg_sync_buffer(&sync, count);
    if (!room) return;
    std::memcpy(room, bytes, size_t(count));
    ogg_sync_wrote(&sync, count);

    ogg_page page;
    while (const long found = ogg_sync_pageseek(&sync, &page)) {
        if (found < 0) {
            // These bytes belong to no page. After the last page, they may be another program's notes.
            hasGap |= isInSync && !isEnded;
            continue;
        }
        const bool isSameSound = isInSync && ogg_page_serialno(&page) == sound;
        hasGap |= isSameSound && ogg_page_pageno(&page) != number + 1;
        sound = ogg_page_serialno(&page);
        number = ogg_page_pageno(&page);
        isEnded = ogg_page_eos(&page) != 0;
        isInSync = true;
    }
}
