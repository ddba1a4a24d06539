// How an `itavo` box reacts when tracks are committed: the listener notes the change, the main thread does a
// few things at once, and the views are told when the box redraws.

#include "gui/box/changes.h"

#include "core/track/info.h"
#include "core/track/listeners.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "gui/box/screen.h"
#include "gui/box/viewSlots.h"
#include "gui/bridge/editorHost.h"
#include "gui/tables/access.h"

namespace {

enum TrackNews : unsigned
{
    framesNews = 1,
    timingNews = 2,
    infoNews = 4,
    guiInfoNews = 8,
    progressNews = 16,
    otherBufferNews = 32 // any change in a buffer that isn't the current one
};

t_symbol* guiKey = nullptr; // made in advance, because the listener may not make symbols
t_symbol* progressKey = nullptr;

TrackChange changeOf(TavoFrameOrder order)
{
    switch (order) {
    case TavoFrameOrder::inserted: return TrackChange::inserted;
    case TavoFrameOrder::removed: return TrackChange::removed;
    case TavoFrameOrder::cleared: return TrackChange::cleared;
    case TavoFrameOrder::recorded: return TrackChange::recorded;
    default: return TrackChange::everything;
    }
}

unsigned newsOf(const TavoTrack* track, uint32_t flags)
{
    unsigned news = flags & TavoTrackTimingChanged ? unsigned(timingNews) : 0;
    if (flags == 0 || flags & ~(TavoTrackInfoChanged | TavoTrackTimingChanged)) news |= framesNews;
    if (!(flags & TavoTrackInfoChanged)) return news;
    const t_symbol* key = tavoTrack_getChangedInfoKey(track);
    return news | infoNews |
           (key == guiKey        ? unsigned(guiInfoNews)
            : key == progressKey ? unsigned(progressNews)
                                 : 0);
}

void noteFrames(ChangeSlot& slot, const TavoTrack* track, uint32_t flags)
{
    const TavoFrameNews news = tavoTrack_getFrameNews(track, flags);
    if (news.hasRingAdvanced) slot.note(TrackChange::ringAdvanced);
    if (news.haveAppended) {
        slot.appended.add(news.from, news.from + news.count);
        slot.note(TrackChange::appended);
    }
    if (news.order != TavoFrameOrder::kept || !(news.haveAppended || news.hasRingAdvanced))
        slot.note(changeOf(news.order));
}

// What the main thread does at once

/** The text of an info entry "gui" that was just set. It applies to the view of the track's slot, whichever
    buffer the track is in. Null if there is none. */
t_symbol* takeGuiInfo(ITavo* x, TrackSlot slot)
{
    TavoContainer* container = tavoObj_container(&x->obj);
    const ContainerLock lock(container);
    const TavoTrack* track =
        tavoContainer_getTrack(container, x->changes->tracks[slot.value].guiBuffer, slot.value);
    t_symbol* text = nullptr;
    if (!track || !tavoTrack_getInfoSym(track, guiKey, &text)) return nullptr;
    // Otherwise the next rebuild of the views would take the text for a new one, and undo what the user has
    // set since.
    x->views->noteText(slot, itavo_getSlotConfiguration(x->obj.data, slot.value));
    return text;
}

void followGuiInfo(ITavo* x, TrackSlot slot)
{
    const ViewIndex view = x->views->viewOfSlot(slot);
    t_symbol* text = takeGuiInfo(x, slot);
    if (!text) return;
    itavo_catchUpViews(x);
    if (itavo_isViewInterfaceName(text))
        itavo_requestViewInterface(x, view, text);
    else
        itavo_applyViewConfigText(x, view, text->s_name);
}

bool showsOtherBuffers(const EditorContainer& editors, const WexaEditor& editor)
{
    return editor.getAllBuffersVisible() || editor.isTable() || editors.isTrackForBuffersLayout();
}

void tellLinkedViews(ITavo* x, TrackSlot slot, const juce::String& trackName)
{
    for (ViewIndex view{0}; const WexaEditor* editor = x->views->getEditor(view); view.value++) {
        const int number = editor->getLinkedTrackNumber();
        if (number >= 0 ? number == slot.value : editor->getLinkedTrackId() == trackName)
            itavo_changeSlotOf(x, view).note(TrackChange::linkedTrack);
    }
}

/** Handles the news of a track, and returns the layers that have to be rendered again. */
unsigned takeNews(ITavo* x, TrackSlot slot, unsigned news)
{
    const ViewIndex view = x->views->viewOfSlot(slot);
    if (!x->views->getEditor(view)) return 0;
    WexaEditor& editor = *x->views->getEditor(view);
    ChangeSlot& changes = x->changes->tracks[slot.value];
    const bool isShown = news & otherBufferNews && showsOtherBuffers(x->views->editors(), editor);
    if (isShown || (news & infoNews && editor.isTable())) changes.note(TrackChange::everything);
    if (news & timingNews) x->views->takeTiming(view);
    if (news & progressNews) x->views->takeProgress(slot);
    if (news & (framesNews | otherBufferNews)) tellLinkedViews(x, slot, editor.getEditorName());
    const bool isProgressOnly = news == (infoNews | progressNews) && !editor.isTable();
    if (news & guiInfoNews) followGuiInfo(x, slot); // comes last, because it may replace the editor
    return isProgressOnly ? ITavoProgressLayer : ITavoAllLayers;
}

// What the views are told when the box redraws

/** Extends the domain to the end of a growing recording. A recording that is shorter than the shown domain
    doesn't change it. */
void followRecording(EditorContainer& editors)
{
    DomainEngine& engine = editors.domainEngine();
    if (engine.widenPlot()) return;
    const ValueRange before = editors.getDomain().shown;
    engine.updateDomainBounds(asBeforeIf(!engine.isDomainZoomOne() || engine.hasRoomForData()));
    if (before.upper > editors.getDomainMax()) engine.setDomain(before);
}

void tellView(EditorContainer& editors, ViewIndex view, TrackChange change, FrameRange frames)
{
    using enum TrackChange;
    if (change == appended) {
        editors.notifyEditorDataRangeChanged(view, change, frames);
        return followRecording(editors);
    }
    editors.notifyEditorDataChanged(view, change);
    if (change == cleared && view == editors.getForemostEditorIndex())
        return editors.domainEngine().restartPlot();
    // A ring that moves on takes the shown stretch of time along, but not another axis, such as that of a plot.
    const WexaEditor* editor = editors.getEditor(view);
    const bool movesAxis = change == ringAdvanced && editor && editor->hasTimeDomain();
    if (change == inserted || (change == ringAdvanced && !movesAxis)) return followRecording(editors);
    const bool showsAll = movesAxis || change == recorded || change == bufferPasted || change == bufferCut;
    if (showsAll || change == removed) editors.domainEngine().updateDomainBounds(asBeforeIf(!showsAll));
}

/** Tells a view all changes since the last redraw. Changes that removed frames come first. */
void tellView(EditorContainer& editors, ViewIndex view, ChangeSlot& slot)
{
    using enum TrackChange;
    const unsigned changes = slot.changes.exchange(0);
    const auto has = [=](TrackChange change) { return (changes >> unsigned(change) & 1) != 0; };
    const FrameRange frames = has(appended) ? slot.appended.take() : FrameRange();
    for (const TrackChange change : {cleared, recorded, removed, inserted, bufferCut, bufferPasted,
                                     has(ringAdvanced) ? ringAdvanced : appended, linkedTrack, everything})
        if (has(change)) tellView(editors, view, change, frames);
}

void audioBufferChanged(void* owner, int)
{
    itavo_schedule(static_cast<ITavo*>(owner), ITavoTask::audioView);
}

}

void IndexHull::add(int first, int end)
{
    Ends old = ends;
    while (
        !ends.compare_exchange_weak(old, {std::min(old.first, std::max(first, 0)), std::max(old.end, end)})) {
    }
}

FrameRange IndexHull::take()
{
    const Ends taken = ends.exchange({});
    return taken.first < taken.end ? FrameRange{taken.first, taken.end - taken.first} : FrameRange{};
}

ITavoChanges::ITavoChanges(ITavo* x)
{
    if (!guiKey) {
        guiKey = gensym("gui");
        progressKey = gensym("progress");
    }
    audioBufferArrayRef_init(&audioBuffers, x, audioBufferChanged);
}

ITavoChanges::~ITavoChanges()
{
    audioBufferArrayRef_release(&audioBuffers);
}

// Real-time safe.
void itavo_trackChanged(TavoObj* obj, TavoTrack* track, uint32_t flags)
{
    auto* x = reinterpret_cast<ITavo*>(obj);
    if (track->trackIndex < 0 || track->trackIndex >= itavoMaxTrackViews) return;
    ChangeSlot& slot = x->changes->tracks[track->trackIndex];
    const unsigned all = newsOf(track, flags);
    const unsigned news =
        track->bufferIndex == obj->bufferIndex ? all : otherBufferNews | (all & guiInfoNews);
    if (news & guiInfoNews) slot.guiBuffer = track->bufferIndex;
    if (news & framesNews) noteFrames(slot, track, flags);
    slot.news |= news;
    const bool isProgressOnly = all == (infoNews | progressNews);
    if (!isProgressOnly) x->changes->buffers.add(track->bufferIndex, track->bufferIndex + 1);
    itavo_schedule(x, ITavoTask::trackChanges);
}

void itavo_takeTrackChanges(ITavo* x)
{
    unsigned layers = 0;
    for (int slot = 0; slot < std::min(x->views->getNumSlots(), itavoMaxTrackViews); slot++)
        if (const unsigned news = x->changes->tracks[slot].news.exchange(0))
            layers |= takeNews(x, TrackSlot(slot), news);
    itavo_invalidateLayers(x, layers);
    if (layers & ITavoBackgroundLayer) itavo_adaptRefreshRate(x);
}

ChangeSlot& itavo_changeSlotOf(ITavo* x, ViewIndex view)
{
    const TrackSlot slot = x->views->slotOfView(view);
    return slot.value < 0 ? x->changes->audio : x->changes->tracks[slot.value];
}

void itavo_resetAllViewStates(ITavo* x)
{
    for (ViewIndex view{0}; view.value < x->views->getNumEditors(); view.value++)
        itavo_changeSlotOf(x, view).note(TrackChange::everything);
    itavo_invalidateLayers(x);
}

bool itavo_catchUpViews(ITavo* x)
{
    TavoContainer* container = tavoObj_container(&x->obj);
    if (!itavo_tryLockContainer(container)) return false;
    EditorContainer& editors = x->views->editors();
    const FrameRange buffers = x->changes->buffers.take();
    for (int buffer = buffers.first; buffer < buffers.end(); buffer++) editors.clearBufferImage(buffer);

    for (ViewIndex view{0}; view.value < editors.getNumEditors(); view.value++)
        tellView(editors, view, itavo_changeSlotOf(x, view));
    itavo_unlockContainer(container);
    return true;
}
