// Sorts the views of an `itavo` box. They stand in the order of their tracks, except for views with a display
// order of their own, which is the index of the place that they ask for.

#include "gui/bridge/rearrangement.h"
#include "gui/properties/boxProperty.h"

namespace {

using Order = std::vector<WexaEditor*>;

void move(Order& views, int from, int to)
{
    WexaEditor* moved = views[from];
    views.erase(views.begin() + from);
    views.insert(views.begin() + to, moved);
}

/** Moves each view to the place that it asks for, unless the view there asks for the same place. Returns
    whether a view was moved. */
bool moveToPlaces(Order& views)
{
    const int last = int(views.size()) - 1;
    const auto placeOf = [&](int i) { return std::min(views[i]->getDisplayOrder(), last); };
    bool moved = false;
    for (int i = 0; i <= last; i++) {
        const int place = placeOf(i);
        if (place < 0 || placeOf(place) == place) continue;
        move(views, i, place);
        moved = true;
    }
    return moved;
}

void sortByDisplayOrder(Order& views)
{
    const auto asksForPlace = [](const WexaEditor* view) { return view->getDisplayOrder() >= 0; };
    if (views.size() == 2 && std::ranges::all_of(views, asksForPlace)) {
        if (views[0]->getDisplayOrder() > views[1]->getDisplayOrder()) move(views, 0, 1);
        return;
    }
    // The number of passes is limited, because some views push each other out of their places for ever.
    for (size_t pass = 0; pass < 2 * views.size() && moveToPlaces(views); pass++) {
    }
}

}

void ITavoEditorContainer::sortViewsByDisplayOrder()
{
    Order views;
    if (audio.editor) views.push_back(audio.editor);
    for (const Binding& binding : bindings)
        if (binding.editor) views.push_back(binding.editor);
    sortByDisplayOrder(views);
    if (std::ranges::equal(views, editorContainer->getEditors(), {}, {}, &std::unique_ptr<WexaEditor>::get))
        return;

    {
        const Rearrangement rearrangement(*this);
        for (ViewIndex to{0}; to.value < int(views.size()); to.value++)
            if (const ViewIndex from = editorContainer->getEditorIndex(views[to.value]); from != to)
                editorContainer->moveEditor(from, to);
    }
    // The number of the main track leaves out the audio view, which may stand elsewhere now.
    if (audio.editor && owner.settings.mainTrackNumber >= 0) itavo_applyMainTrack(&owner, true);
}
