// The screen, the mouse and the keyboard that aren't there: pictures of boxes, and events for them.
//
// Whatever a box is called with may free it, so nothing of it is touched after a call.

#include "screen.h"

#include <algorithm>
#include <bit>

#include <png.h>

#include "canvas.h"
#include "patchers.h"

namespace {

// Plays events to boxes and keeps what they draw as pictures in memory. host::paint resets the
// picture of each view and calls the box's "paint" method; colourAt and writePicture then read the
// picture of the box's current view. Mouse, wheel and key events take the same path through
// callWithView, which reaches a box only if its Canvas is ready. The Canvas also holds the last
// mouse position, the cursor and whether the box was painted.
constexpr uint32_t white = 0xffffffff;

// The function type is built from the types of the arguments as passed, so callers must pass
// exactly what the method takes, for example a long and not an int. The method's result is
// dropped.
template <typename Result, typename... Arguments>
void callWithView(t_object* box, t_object* view, const char* name, Arguments... arguments)
{
    const Canvas* canvas = host::canvasOf(box);
    if (!canvas || !canvas->ready) return;
    using Function = Result (*)(t_object*, t_object*, Arguments...);
    if (const auto function = host::privateMethod<Function>(box->o_class, name))
        function(box, view, arguments...);
}

void paintInView(t_object* box, t_object* view)
{
    t_rect place;
    if (jbox_get_rect_for_view(box, view, &place) != MAX_ERR_NONE) return;
    // A share of its own keeps the canvas and its picture alive if the paint method frees the box.
    const std::shared_ptr<Canvas> canvas = box->o_host->canvas;
    host::pictureOf(*canvas, view).reset(place.width, place.height, patcherview_get_zoomfactor(view), white);
    callWithView<void>(box, view, "paint");
}

}

t_object* host::drawingBoxOf(t_object* box)
{
    if (canvasOf(box)) return box;
    if (!isLive(box)) return nullptr;
    const std::vector<t_object*> others = attachmentsOf(box);
    const auto found = std::ranges::find_if(others, canvasOf);
    return found == others.end() ? nullptr : *found;
}

void host::paint(t_object* box)
{
    if (!canvasOf(box)) return;
    const std::shared_ptr<Canvas> canvas = box->o_host->canvas;
    canvas->painted = true;
    // Done before painting: this paint answers a pending request, while one made by the paint
    // method itself must stay pending.
    qelem_unset(canvas->redraw);
    const Patcher* patcher = asPatcher(jbox_get_patcher(box));
    t_object* second = patcher ? patcher->secondView : nullptr;
    paintInView(box, patcher ? patcher->view : nullptr);
    if (second) paintInView(box, second);
}

bool host::isOnScreen(t_object* box)
{
    const Canvas* canvas = canvasOf(box);
    return canvas && canvas->painted;
}

std::optional<std::array<int, 3>> host::colourAt(t_object* box, t_pt point)
{
    Canvas* canvas = canvasOf(box);
    if (!canvas) return {};
    jgraphics& picture = pictureOf(*canvas, viewOf(box));
    // From box units to pixels: at zoom 2 the point (10.4, 3) is read from column 20 of row 6.
    const double x = point.x * picture.zoom, y = point.y * picture.zoom;
    // Written as a negation so that NaN, which fails every comparison, also yields nothing.
    if (!(x >= 0 && x < picture.width && y >= 0 && y < picture.height)) return {};
    const uint32_t pixel = picture.surface().row(int(y))[int(x)];
    // Alpha is in the top byte and left out: 0xff204060 gives 32, 64, 96.
    return std::array{int(pixel >> 16 & 255), int(pixel >> 8 & 255), int(pixel & 255)};
}

bool host::writePicture(t_object* box, const std::string& path)
{
    Canvas* canvas = canvasOf(box);
    if (!canvas) return false;
    const jgraphics& picture = pictureOf(*canvas, viewOf(box));
    if (picture.pixels.empty()) return false;
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    // The pixels are 32-bit numbers with alpha on top, so on a little-endian machine their bytes
    // lie in memory as blue, green, red, alpha.
    image.format = std::endian::native == std::endian::little ? PNG_FORMAT_BGRA : PNG_FORMAT_ARGB;
    // The row stride of 0 tells libpng that the rows follow each other without gaps.
    return png_image_write_to_file(&image, path.c_str(), 0, picture.pixels.data(), 0, nullptr);
}

void host::sendMouse(t_object* box, const std::string& name, t_pt point, long modifiers)
{
    Canvas* canvas = canvasOf(box);
    if (!canvas) return;
    // Stored for every mouse event, so that the first drag counts from the press: down at (10, 10)
    // and a drag to (13, 9) give the delta (3, -1).
    const t_pt last = std::exchange(canvas->mouse, point);
    if (name == "mousedrag" && canvas->wantsDragDeltas)
        callWithView<void>(box, viewOf(box), "mousedragdelta", t_pt{point.x - last.x, point.y - last.y},
                           modifiers);
    else
        callWithView<void>(box, viewOf(box), name.c_str(), point, modifiers);
}

void host::sendWheel(t_object* box, t_pt point, long modifiers, double dx, double dy)
{
    callWithView<void>(box, viewOf(box), "mousewheel", point, modifiers, dx, dy);
}

void host::sendKey(t_object* box, long code, long modifiers, long character)
{
    callWithView<long>(box, viewOf(box), "key", code, modifiers, character);
}

long host::cursorOf(t_object* box)
{
    const Canvas* canvas = canvasOf(box);
    return canvas ? canvas->cursor : long(JMOUSE_CURSOR_ARROW);
}
