// Looks for damage in an Ogg file while its reader takes it in.
//
// Such a file is a row of numbered pages, each with a checksum, and the last one of a sound says so. JUCE's reader
// makes silence of a page that is missing and tells nobody.
#pragma once

#include <ogg/ogg.h>

class TavoOggPages
{
public:
    TavoOggPages() { ogg_sync_init(&sync); }
    ~TavoOggPages() { ogg_sync_clear(&sync); }
    TavoOggPages(const TavoOggPages&) = delete;
    TavoOggPages& operator=(const TavoOggPages&) = delete;

    /** The next bytes come from another place in the file, which may be in the middle of a page. */
    void restart();
    /** Takes the bytes that follow the last ones. */
    void add(const void* bytes, int count);

    /** A reader looks around in the file before it begins. Until this is set, a restart forgets the gap. */
    bool hasBegun = false;
    bool hasGap = false;  // a page was missing or damaged
    bool isEnded = false; // the latest page is the last one of its sound

private:
    ogg_sync_state sync;
    bool isInSync = false; // a page was found since the restart
    int sound = 0;
    long number = 0;
};
