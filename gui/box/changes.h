// How an `itavo` box keeps up with its container.
//
// The box has two listeners, for its container and for the tracks. They run on whatever thread changes
// something, the audio thread too, so they only note the change here and schedule a task. The main thread
// takes each note and clears it in one step, so none is lost, and any number of commits between two redraws
// reach a view as one.
#pragma once

#include "container/data/audioBuffers.h"
#include "editors/framework/interfaces/kinds.h"
#include "gui/box/itavo.h"

#include <array>
#include <atomic>

/** The smallest range of indices that holds all ranges added since the last `take`. Any thread may add. */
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

    std::atomic<unsigned> changes = 0; // one bit for each TrackChange; the view is told at the next redraw
    IndexHull appended;                // the appended frames; set before their bit in `changes`
    std::atomic<unsigned> news = 0;    // what the box itself handles without waiting for the redraw
    std::atomic<int> guiBuffer = 0;    // the buffer whose track last had its info entry "gui" set
};

struct ITavoChanges
{
    explicit ITavoChanges(ITavo* x);
    ~ITavoChanges();

    std::array<ChangeSlot, itavoMaxTrackViews> tracks; // by track slot
    ChangeSlot audio;
    IndexHull buffers; // the buffers whose thumbnails are out of date
    std::atomic<unsigned> containerNews = 0;
    std::atomic<bool> isPastingByHand = false; // a paste by key selects the frames itself
    AudioBufferArrayRef audioBuffers;
};

// Called by `TavoObj`, the part that `itavo` shares with `tavo`, and by the tasks that these calls schedule
// (changes.cpp, containerNews.cpp)

void itavo_containerChanged(TavoObj* x, int event, int buffer, int trackIndex, int ac, t_atom* av);
void itavo_trackChanged(TavoObj* x, TavoTrack* track, uint32_t flags);
void itavo_takeContainerNews(ITavo* x);
void itavo_takeTrackChanges(ITavo* x);

/** Where changes of a view's track or buffer~ are noted. */
ChangeSlot& itavo_changeSlotOf(ITavo* x, ViewIndex view);

// The buffer~ of the audio view (views.cpp)

/** Removes the audio view at once, because its buffer~ is being freed. */
void itavo_dropAudioView(ITavo* x);
