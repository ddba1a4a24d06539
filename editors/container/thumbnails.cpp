// Which copy a view gets, and how the copies are pointed at a buffer.
#include "editors/container/thumbnails.h"

#include "editors/framework/interfaces/editorListener.h"

namespace {

constexpr size_t mostImages = 512; // several screens full

ContainerSettings bareSettings(const ContainerSettings& main)
{
    ContainerSettings bare = main;
    bare.layout = EditorLayoutMode::superposed;
    bare.listenerMuted = bare.cursorLayer = bare.highlightLayer = bare.progressLayer = true;
    bare.rangeRulerVisible = bare.domainRuler.visible = bare.domainScrollbar.visible = false;
    bare.tabs.visible = bare.bufferChooser.visible = bare.region.visible = false;
    bare.toolbar.mode = ToolbarMode::hidden;
    return bare;
}

/** The table that the view's "snapconfig" asks for, if its data can be shown so; else one that draws. */
const WexaGuiInterface* tableForCopy(const WexaEditor& view)
{
    const WexaGuiInterface& own = *view.getInterface();
    const juce::String asked = view.getSnapInterface();
    if (asked.isNotEmpty())
        for (const InterfaceChoice& choice : own.getInterfaces(view.data))
            if (asked == choice.kind || asked == choice.name) return own.getInterface(choice.name);
    const std::vector<const char*> drawing = own.getTrackDrawingInterfaces(view.data);
    const size_t slot = view.getTrackIndex().value;
    const WexaGuiInterface* table = slot < drawing.size() ? own.getInterface(drawing[slot]) : nullptr;
    return table ? table : &own;
}

/**
    The settings for the copy of a view. Of a table only the modified ones: its description also holds bounds,
    which would cut off the lower half of a sound.
*/
juce::String attributesForCopy(const WexaEditor& view)
{
    return (view.isTable() ? view.getModifiedAttributesString() : view.getSavedDescription()) + ", " +
           view.placement.snapConfig;
}

juce::Image clearedImage(const ThumbnailLook& look)
{
    return {juce::Image::ARGB, std::max(look.width, 1), std::max(look.height, 1), true};
}

}

Thumbnails::Thumbnails(EditorContainer& main)
    : main(main), secondary(main.getListener(), bareSettings(main.getSettings()))
{}

std::vector<Thumbnails::Recipe> Thumbnails::getRecipes() const
{
    std::vector<Recipe> wanted;
    for (const auto& view : main.getEditors())
        if (view->placement.snapVisible)
            wanted.push_back({view.get(), tableForCopy(*view), attributesForCopy(*view)});
    return wanted;
}

void Thumbnails::prepare()
{
    std::vector<Recipe> wanted = getRecipes();
    const ContainerSettings bare = bareSettings(main.getSettings());
    if (wanted == recipes && bare == settings) return;
    dropViews();
    recipes = std::move(wanted);
    settings = bare;
    secondary.setSettings(bare);
}

void Thumbnails::dropViews()
{
    secondary.removeAllEditors();
    recipes.clear();
    copies.clear();
    images.clear();
}

void Thumbnails::showBuffer(int buffer, const ThumbnailLook& look)
{
    secondary.setSettings(settings); // new views take the background, which was that of the last thumbnail
    EditorContainer::Editors views;
    copies.clear();
    for (const auto& [original, table, attributes] : recipes) {
        void* track = table->getTrackAt(original->data, original->getTrackIndex(), buffer);
        auto view = track ? secondary.createEditor(original->data.with(track), table) : nullptr;
        if (!view) continue;
        view->setDomainScale(original->domain.scale);
        view->setDomainShift(original->domain.shift);
        view->applyAttributeString(attributes);
        view->setAllBuffersVisible(false);
        view->setHideNotForemost(false);
        view->setScrollbarsVisible(false);
        view->setToolbarVisible(toolbarInvisible);
        view->setHeaderVisible(noHeaders);
        if (!announced) main.getListener()->postMessage(juce::String(views.size()) + "-- " + table->name);
        copies.push_back({original, view.get()});
        views.push_back(std::move(view));
    }
    announced = true;
    secondary.setEditors(std::move(views));
    secondary.setBackgroundColour(look.background);
    for (const Copy& copy : copies) {
        if (look.foreground != juce::Colour()) copy.view->setForegroundColour(look.foreground);
        if (copy.view->isTable()) copy.view->setBackgroundColour({}); // or it would hide the other tracks
    }
}

void Thumbnails::makeRoomNear(int buffer)
{
    if (images.size() < mostImages) return;
    const auto first = images.begin(), last = std::prev(images.end());
    images.erase(buffer - first->first > last->first - buffer ? first : last);
}

juce::Image Thumbnails::getImage(int buffer, const ThumbnailLook& look)
{
    if (const auto kept = images.find(buffer); kept != images.end() && kept->second.look == look)
        return kept->second.image;
    juce::Image image = clearedImage(look);
    secondary.setBounds(image.getBounds());
    showBuffer(buffer, look);
    juce::Graphics g(image);
    secondary.paintLayer(g, EditorLayer::background);
    makeRoomNear(buffer);
    images[buffer] = {look, image};
    return image;
}

bool Thumbnails::takeProgress(int buffer)
{
    bool isActive = false;
    for (const Copy& copy : copies) {
        const WexaEditor& original = *copy.original;
        copy.view->setProgress(
            original.getInterface()->getProgress(original.data, original.getTrackIndex(), buffer));
        isActive |= copy.view->isProgressActive();
    }
    return isActive;
}

juce::Image Thumbnails::renderProgress(int buffer, const ThumbnailLook& look)
{
    if (copies.empty()) showBuffer(buffer, look);
    if (!takeProgress(buffer)) return {};
    juce::Image image = clearedImage(look);
    secondary.setBounds(image.getBounds());
    const auto drawsData = [](const Copy& copy) {
        return copy.view->isProgressActive() && copy.view->overlays.progressMode != ProgressMode::bar;
    };
    if (std::ranges::any_of(copies, drawsData)) {
        showBuffer(buffer, look);
        takeProgress(buffer);
    }
    juce::Graphics g(image);
    for (const auto& view : secondary.getEditors())
        if (view->isProgressActive()) view->drawProgress(g);
    return image;
}
