// How an `itavo` box reacts to the events of its container. The listener only notes them for the main thread.
// All events that may have put other tracks into the track slots lead to one rebuild of the views.

#include "core/container/listeners.h"
#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "editors/container/editorContainer.h"
#include "editors/container/widgets.h"
#include "gui/box/changes.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"

#include <max/max.h>

namespace {

enum ContainerNews : unsigned
{
    trackNameNews = 1,
    bufferNews = 2, // a buffer's name or info has changed
    bufferGone = 4, // the current buffer was removed: the last one is current now
    elsewhere = 8,  // something has changed in a buffer that isn't the current one
    allContent = 16,
    pastedNews = 32,
    cutNews = 64
};

void note(ITavo* x, unsigned news)
{
    x->changes->containerNews |= news;
    itavo_schedule(x, ITavoTask::containerNews);
}

void noteForAllViews(ITavo* x, TrackChange change)
{
    for (ViewIndex view{0}; view.value < x->views->getNumEditors(); view.value++)
        itavo_changeSlotOf(x, view).note(change);
}

/** Selects a range of time in the view of a track slot; for slot -1, makes it the region. The atoms are the
    slot, the start and the end. */
void markRange(ITavo* x, t_symbol*, short, t_atom* av)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    const TrackSlot slot(tavoAtom_getInt(av[0]));
    const ValueRange range{tavoAtom_getNumber(av[1]), tavoAtom_getNumber(av[2])};
    if (slot.value < 0)
        x->views->setRegion(range);
    else
        x->views->setSelectedTimeRange(x->views->viewOfSlot(slot), range);
    itavo_refreshLayers(x);
}

/** Schedules the selection of a pasted range (`count` is 2) or of the place of a cut (`count` is 1). */
void markLater(ITavo* x, int trackIndex, std::span<const t_atom> times, size_t count)
{
    if (x->changes->isPastingByHand) return;
    if (times.size() < count || !std::ranges::all_of(times.first(count), tavoAtom_isNumber)) return;
    t_atom atoms[] = {tavoAtom_fromLong(trackIndex), times[0], times[count - 1]};
    defer_low(x, asMethod(&markRange), nullptr, short(std::size(atoms)), atoms);
}

bool isBufferGone(ITavo* x)
{
    const TavoContainer* container = x->obj.listensTo;
    if (!container) return false;
    TavoReadGuard guard(container->lock);
    return x->obj.bufferIndex >= container->numBuffers;
}

void noteEventOfCurrentBuffer(ITavo* x, int event, int trackIndex, std::span<const t_atom> times)
{
    switch (event) {
    case TavoBufferPasted: note(x, pastedNews); return markLater(x, -1, times, 2);
    case TavoBufferCutted: note(x, cutNews); return markLater(x, -1, times, 1);
    case TavoTrackPasted:
        itavo_schedule(x, ITavoTask::rebuildViews);
        itavo_schedule(x, ITavoTask::domainReset);
        return markLater(x, trackIndex, times, 2);
    case TavoTrackCutted: return markLater(x, trackIndex, times, 1);
    default: itavo_schedule(x, ITavoTask::rebuildViews);
    }
}

}

void itavo_containerChanged(TavoObj* obj, int event, int buffer, int trackIndex, int ac, t_atom* av)
{
    auto* x = reinterpret_cast<ITavo*>(obj);
    switch (event) {
    case TavoTrackPurged:
    case TavoBufferAppended: return;
    case TavoTrackNameChanged: return note(x, trackNameNews);
    case TavoBufferNameChanged:
    case TavoBufferInfoChanged: return note(x, bufferNews);
    case TavoAllTracksContentChanged: return note(x, allContent);
    case TavoNumBuffersChanged:
        if (isBufferGone(x)) note(x, bufferGone);
        [[fallthrough]];
    case TavoTrackRemoved:
    case TavoRemovedAllTracks:
    case TavoOutputTrackChanged: return itavo_schedule(x, ITavoTask::rebuildViews);
    }
    if (buffer == -1 || buffer == obj->bufferIndex)
        return noteEventOfCurrentBuffer(x, event, trackIndex, {av, av ? size_t(ac) : 0});
    x->changes->buffers.add(buffer, buffer + 1);
    note(x, elsewhere);
}

void itavo_takeContainerNews(ITavo* x)
{
    const unsigned news = x->changes->containerNews.exchange(0);
    EditorContainer& editors = x->views->editors();
    if (news & elsewhere) x->views->followBuffers();
    if (news & elsewhere && !x->views->viewsMatchTracks()) itavo_rebuildViews(x);
    if (news & (trackNameNews | elsewhere)) { // a track that is replaced may get another name, too
        x->views->nameViewsAfterTracks();
        editors.widgets().bufferChanged();
        itavo_schedule(x, ITavoTask::attributeLists);
    }
    if (news & bufferNews) {
        editors.widgets().updateBufferChooser();
        itavo_catchUpViews(x);
        editors.refreshDomain(SeenDomain::asBefore);
    }
    if (news & bufferGone) itavo_outputBufferIndex(x);
    if (news & allContent) editors.clearBufferImages();
    if (news & allContent) noteForAllViews(x, TrackChange::inserted);
    if (news & elsewhere) noteForAllViews(x, TrackChange::everything);
    if (news & pastedNews) noteForAllViews(x, TrackChange::bufferPasted);
    if (news & cutNews) noteForAllViews(x, TrackChange::bufferCut);
    itavo_invalidateLayers(x);
}
