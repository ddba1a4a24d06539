// How an `itavo` box keeps up with its container.
//
// Its two listeners run on whatever thread changes something, the audio thread too. They only note the change
// here and schedule a task. The main thread takes each note and clears it in one step, so none is lost, and any
// number of commits between two redraws reach a view as one.
#pragma once

#include "container/data/audioBuffers.h"
#include "editors/framework/interfaces/kinds.h"
#include "gui/box/itavo.h"

#include <array>
#include <atomic>

/** The least stretch of indices that holds all that were added since it was last taken. */
class IndexHull
{
public:
    void add(int first, int end);
    /** Empty when nothing was added. */
    FrameRange take();

private:
    struct alignas(8) Ends
    {
        int32_t first = INT32_MAX;
        int32_t end = 0;
    };
    std::atomic<Ends> ends;
};

/** What has happened to the track of one view. */
struct ChangeSlot
{
    void note(TrackChange change) { changes |= 1u << unsigned(change); }

    std::atomic<unsigned> changes = 0; // a bit for each TrackChange: for the view, at the next redraw
    IndexHull appended;                // frames; added before the bit is set
    std::atomic<unsigned> news = 0;    // for the box, at once
    std::atomic<int> guiBuffer = 0;    // whose track's entry "gui" was set last
};

struct ITavoChanges
{
    explicit ITavoChanges(ITavo* x);
    ~ITavoChanges();

    std::array<ChangeSlot, itavoMaxTrackViews> tracks; // by track slot
    ChangeSlot audio;
    IndexHull buffers; // whose thumbnails are out of date
    std::atomic<unsigned> containerNews = 0;
    AudioBufferArrayRef audioBuffers;
};

// The hooks of the common part, and the tasks that they schedule (changes.cpp)

void itavo_containerChanged(TavoObj* x, int event, int buffer, int trackIndex, int ac, t_atom* av);
void itavo_trackChanged(TavoObj* x, TavoTrack* track, uint32_t flags);
void itavo_takeContainerNews(ITavo* x);
void itavo_takeTrackChanges(ITavo* x);

/** The slot of a view's track or buffer~. */
ChangeSlot& itavo_changeSlotOf(ITavo* x, ViewIndex view);

// The buffer~ of the audio view (views.cpp)

/** At once, since the buffer~ is being freed. */
void itavo_dropAudioView(ITavo* x);
