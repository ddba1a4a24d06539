// Brings the editors to the screen: each layer is rendered into an image that the box owns, and this image is
// drawn into the layer that the application caches for each patcher view.
//
// The editors fill the box inside a frame of one pixel. Their images are drawn shifted by that pixel, except
// for the cursor's, which has to match the position of the mouse.

#include "editors/container/arrangement.h"
#include "editors/container/editorContainer.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"
#include "gui/tables/access.h"

namespace {

// In the order of EditorLayer, which is also that of the bits of ITavoLayers.
constexpr const char* layerNames[] = {"background_layer", "cursor_layer", "highlight_layer",
                                      "progress_layer"};

constexpr int largestSide = 16384; // of an image, in pixels

float itavo_getDisplayScale(t_object* view)
{
    t_rect rect;
    if (!view || patcherview_get_rect(view, &rect) != MAX_ERR_NONE) return 1;
    const auto* display = juce::Desktop::getInstance().getDisplays().getDisplayForPoint(
        {saturatedInt(rect.x), saturatedInt(rect.y)});
    return display ? float(display->scale) : 1;
}

/** The small overview of a patcher shows the box unzoomed. */
double zoomOf(const ITavo* x, t_object* view)
{
    t_rect rect;
    const t_object* usedView = x->screen->mouseView;
    const bool isOverview = view && usedView && usedView != view &&
                            patcherview_get_rect(view, &rect) == MAX_ERR_NONE && rect.width == 200 &&
                            rect.height == 200;
    return isOverview ? 1 : patcherview_get_zoomfactor(view);
}

t_rect rectInView(ITavo* x, t_object* view)
{
    t_rect rect = x->obj.object.b_patching_rect;
    if (view) jbox_get_rect_for_view(&x->obj.object, view, &rect);
    return rect;
}

void render(ITavo* x, EditorLayer layer)
{
    ITavoScreen& screen = *x->screen;
    EditorContainer& editors = x->views->editors();
    juce::Image& image = screen.images[size_t(layer)];
    const auto pixels = [&](int size) { return std::min(saturatedInt(size * screen.scale), largestSide); };
    const juce::Rectangle area(pixels(editors.getWidth()), pixels(editors.getHeight()));
    if (area.isEmpty() || editors.isLayerEmpty(layer)) {
        image = {};
        return;
    }
    if (image.getBounds() == area)
        image.clear(area);
    else
        image = juce::Image(juce::Image::ARGB, area.getWidth(), area.getHeight(), true,
                            juce::SoftwareImageType());
    juce::Graphics g(image);
    g.addTransform(juce::AffineTransform::scale(screen.scale));
    const juce::ScopedValueSetter rendering(screen.isRendering, true);
    editors.paintLayer(g, layer);
}

/** All layers read the container, also those of widgets, highlights and progress. While another thread writes
    to it, all images stay as they are. */
void renderStaleLayers(ITavo* x)
{
    ITavoScreen& screen = *x->screen;
    TavoContainer* container = tavoObj_container(&x->obj);
    if (!screen.stale) return;
    if (!itavo_tryLockContainer(container)) return itavo_retryLayers(x, screen.stale);
    const unsigned stale = std::exchange(screen.stale, 0);
    for (size_t layer = 0; layer < std::size(layerNames); layer++)
        if (stale >> layer & 1) render(x, EditorLayer(layer));
    itavo_unlockContainer(container);
}

template <typename T>
t_rect toRect(juce::Rectangle<T> area)
{
    return {double(area.getX()), double(area.getY()), double(area.getWidth()), double(area.getHeight())};
}

void draw(ITavo* x, t_jgraphics* g, EditorLayer layer, const t_rect& box)
{
    const juce::Image::BitmapData pixels(x->screen->images[size_t(layer)], juce::Image::BitmapData::readOnly);
    t_jsurface* surface =
        jgraphics_image_surface_create_for_data(pixels.data, JGRAPHICS_FORMAT_ARGB32, pixels.width,
                                                pixels.height, pixels.lineStride, nullptr, nullptr);
    if (layer == EditorLayer::cursor) {
        const auto area = x->views->editors().arrangement().getViewsArea();
        jgraphics_image_surface_draw(g, surface, toRect(area.toFloat() * x->screen->scale), toRect(area));
    } else {
        jgraphics_translate(g, 1, 1);
        jgraphics_image_surface_draw_fast(g, surface);
    }
    jgraphics_surface_destroy(surface);
    if (layer != EditorLayer::background) return;
    constexpr t_jrgba grey = {0.5, 0.5, 0.5, 1};
    jgraphics_set_source_jrgba(g, &grey);
    jgraphics_rectangle(g, 0, 0, box.width, box.height);
    jgraphics_stroke(g);
}

}

void itavo_makeStale(ITavo* x, unsigned layers)
{
    x->screen->stale |= layers;
    for (size_t layer = 0; layer < std::size(layerNames); layer++)
        if (layers >> layer & 1) jbox_invalidate_layer(&x->obj.object, nullptr, gensym(layerNames[layer]));
}

void itavo_fitToView(ITavo* x, t_object* view)
{
    ITavoScreen& screen = *x->screen;
    const t_rect rect = rectInView(x, view);
    const auto inside = [](double size) { return std::clamp(saturatedInt(size - 2), 0, largestSide); };
    const juce::Rectangle area(inside(rect.width), inside(rect.height));
    const float scale = itavo_getDisplayScale(view) * float(zoomOf(x, view));
    if (area == x->views->getBounds() && scale == screen.scale) return;
    screen.scale = scale;
    x->views->setBounds(area);
    itavo_makeStale(x, ITavoAllLayers);
}

void itavo_paint(ITavo* x, t_object* view)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    ITavoScreen& screen = *x->screen;
    screen.isVisible = true;
    x->settings.takenViewConfig.clear(); // the patch has opened by now
    itavo_attachToView(x, view);
    itavo_fitToView(x, view);
    if (screen.stale == ITavoAllLayers) itavo_takeInvalidLayers(x); // all layers are rendered anyway

    t_object* box = &x->obj.object;
    const t_rect rect = rectInView(x, view);
    renderStaleLayers(x);
    for (size_t layer = 0; layer < std::size(layerNames); layer++) {
        if (screen.images[layer].isNull()) continue;
        t_symbol* name = gensym(layerNames[layer]);
        if (t_jgraphics* g = jbox_start_layer(box, view, name, rect.width, rect.height)) {
            draw(x, g, EditorLayer(layer), rect);
            jbox_end_layer(box, view, name);
        }
        jbox_paint_layer(box, view, name, 0, 0);
    }
}
