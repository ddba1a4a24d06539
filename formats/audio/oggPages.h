// Detects missing and damaged parts of an Ogg file while JUCE's reader reads it.
//
// An Ogg file consists of numbered pages, each with a checksum, and the last page of a sound is marked as
// such. JUCE's reader reads a missing page as silence and reports nothing.
#pragma once

#include <ogg/ogg.h>

class TavoOggPages
{
public:
    TavoOggPages() { ogg_sync_init(&sync); }
    ~TavoOggPages() { ogg_sync_clear(&sync); }
    TavoOggPages(const TavoOggPages&) = delete;
    TavoOggPages& operator=(const TavoOggPages&) = delete;

    /** Call this after a seek: the next bytes come from another place in the file, possibly from the middle
        of a page. */
    void restart();
    /** Takes the bytes that follow the last ones. */
    void add(const void* bytes, int count);

    /** Set this when the samples are read. Before that, JUCE's reader seeks around in the file, and `restart`
        forgets the gaps that this seems to make. */
    bool hasBegun = false;
    bool hasGap = false;  // a page was missing or damaged
    bool isEnded = false; // the latest page is the last one of its sound

private:
    ogg_sync_state sync;
    bool isInSync = false; // a page was found since the restart
    int sound = 0;
    long number = 0;
};
