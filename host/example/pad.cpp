// host.example.pad: a box that draws. It shows a dot on a coloured ground, and tells of mouse and keys.
//
// The ground and the dot are layers of their own, so a dot that moves costs no new ground. The dot follows
// the mouse; with the alt key it moves by drag deltas.

#include <max/ui.h>

#include "example.h"

namespace {

// The record behind each box. The host reaches it through its header, so box comes first, and the
// colour and grounds attributes read their fields at fixed offsets in it.
struct Pad
{
    t_jbox box;
    void* outlet;
    t_jrgba colour;
    t_pt dot;
    // The attribute type "long" means a 32-bit field, hence int32_t.
    int32_t grounds; // how often the ground was drawn
};

// Set by examplePad_initClass and needed by pad_new to allocate a box.
t_class* padClass;

constexpr double dotSize = 8;

void drawGround(Pad* x, t_jgraphics* g, const t_rect& place)
{
    constexpr t_jrgba black = {0, 0, 0, 1};
    jgraphics_set_source_jrgba(g, &x->colour);
    jgraphics_rectangle(g, 0, 0, place.width, place.height);
    jgraphics_fill(g);
    jgraphics_set_source_jrgba(g, &black);
    // Inset by half a unit on each side: in a box of 60 by 40 the outline runs from 0.5, 0.5 to
    // 59.5, 39.5, so the border isn't cut at the edge.
    jgraphics_rectangle(g, 0.5, 0.5, place.width - 1, place.height - 1);
    jgraphics_stroke(g);
    x->grounds++;
}

/** An image of four pixels, made large: red, green, blue, and half a black. */
void drawDot(Pad* x, t_jgraphics* g, const t_rect&)
{
    uint32_t pixels[] = {0xffff0000, 0xff00ff00, 0xff0000ff, 0x80000000};
    // Two pixels of four bytes make a row of 8 bytes: red and green above, blue and half black
    // below.
    t_jsurface* image = jgraphics_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(pixels), JGRAPHICS_FORMAT_ARGB32, 2, 2, 8, nullptr, nullptr);
    // The dot's position is its top left corner, not its centre. Each pixel of the image then
    // covers 4 by 4 units.
    jgraphics_translate(g, x->dot.x, x->dot.y);
    jgraphics_image_surface_draw(g, image, {0, 0, 2, 2}, {0, 0, dotSize, dotSize});
    jgraphics_surface_destroy(image);
}

void pad_paint(Pad* x, t_object* view)
{
    t_rect place;
    jbox_get_rect_for_view(&x->box, view, &place);
    for (const auto& [name, draw] : {std::pair("ground", &drawGround), std::pair("dot", &drawDot)}) {
        // The host answers NULL while the layer is still valid, so a draw function runs only after
        // its layer was invalidated or the size changed.
        if (t_jgraphics* g = jbox_start_layer(&x->box, view, gensym(name), place.width, place.height)) {
            draw(x, g, place);
            jbox_end_layer(&x->box, view, gensym(name));
        }
        // Outside the condition, because a kept layer must be painted too. The ground goes first,
        // so that the dot lies on top.
        jbox_paint_layer(&x->box, view, gensym(name), 0, 0);
    }
    object_attach_byptr_register(x, x, gensym("box")); // to hear of its own attributes
}

// Sends the values as floats behind the selector; an empty list sends the selector alone.
void tell(Pad* x, const char* what, std::initializer_list<double> values)
{
    std::vector<t_atom> atoms(values.size());
    atom_setdouble_array(long(atoms.size()), atoms.data(), long(values.size()), values.begin());
    outlet_anything(x->outlet, gensym(what), short(atoms.size()), atoms.data());
}

// The one way to move the dot: it stores the position, drops only the dot's layer in all views,
// asks for a redraw and reports.
void moveDot(Pad* x, const char* what, t_pt to, long modifiers)
{
    x->dot = to;
    jbox_invalidate_layer(&x->box, nullptr, gensym("dot"));
    jbox_redraw(&x->box);
    tell(x, what, {to.x, to.y, double(modifiers)});
}

void pad_mouseDown(Pad* x, t_object* view, t_pt point, long modifiers)
{
    // Chosen anew at each press: with alt the host calls pad_mouseDragDelta, otherwise
    // pad_mouseDrag.
    jbox_set_mousedragdelta(&x->box, (modifiers & eAltKey) != 0);
    jmouse_setcursor(view, &x->box, modifiers & eAltKey ? JMOUSE_CURSOR_NONE : JMOUSE_CURSOR_ARROW);
    moveDot(x, "down", point, modifiers);
}

void pad_mouseDrag(Pad* x, t_object*, t_pt point, long modifiers)
{
    moveDot(x, "drag", point, modifiers);
}

void pad_mouseDragDelta(Pad* x, t_object*, t_pt delta, long modifiers)
{
    // A tenth of the mouse's way, added to the last position: from 20, 10 a delta of 5, -10 leads
    // to 20.5, 9.
    moveDot(x, "creep", {x->dot.x + delta.x / 10, x->dot.y + delta.y / 10}, modifiers);
}

void pad_mouseUp(Pad* x, t_object*, t_pt, long)
{
    tell(x, "up", {});
}

void pad_mouseWheel(Pad* x, t_object*, t_pt, long modifiers, double dx, double dy)
{
    moveDot(x, "wheel", {x->dot.x + dx, x->dot.y + dy}, modifiers);
}

long pad_key(Pad* x, t_object*, long code, long modifiers, long character)
{
    tell(x, "key", {double(code), double(modifiers), double(character)});
    // Tells the host that the key is used up.
    return 1;
}

t_max_err pad_notify(Pad* x, t_symbol* senderName, t_symbol* message, void* sender, void* data)
{
    // Symbols are interned, so comparing pointers is enough. The data is an attribute object only
    // with "attr_modified", so the message is tested first.
    if (message == gensym("attr_modified") && attr_getname(data) == gensym("color"))
        jbox_invalidate_layer(&x->box, nullptr, gensym("ground"));
    return jbox_notify(&x->box, senderName, message, sender, data);
}

void* pad_new(t_symbol*, long ac, t_atom* av)
{
    auto* x = static_cast<Pad*>(object_alloc(padClass));
    if (!x) return nullptr;
    jbox_new(&x->box, 0, ac, av);
    x->outlet = outlet_new(x, nullptr);
    // The default must precede the dictionary, whose saved colour replaces it.
    x->colour = {1, 1, 1, 1};
    attr_dictionary_process(x, object_dictionaryarg(ac, av));
    jbox_ready(&x->box);
    return x;
}

}

void examplePad_initClass()
{
    t_class* c = padClass = class_new("host.example.pad", asMethod(&pad_new), asMethod(&jbox_free),
                                      sizeof(Pad), nullptr, A_GIMME, 0);
    // Makes the host pass a dictionary to pad_new, which object_dictionaryarg takes from the
    // atoms.
    class_setflags(c, CLASS_FLAG_NEWDICTIONARY);
    jbox_initclass(c, 0);
    const std::pair<const char*, method> methods[] = {
        {"paint", asMethod(&pad_paint)},
        {"notify", asMethod(&pad_notify)},
        {"mousedown", asMethod(&pad_mouseDown)},
        {"mousedrag", asMethod(&pad_mouseDrag)},
        {"mouseup", asMethod(&pad_mouseUp)},
        {"mousedragdelta", asMethod(&pad_mouseDragDelta)},
        {"key", asMethod(&pad_key)},
        {"mousewheel", asMethod(&pad_mouseWheel)},
    };
    for (const auto& [name, function] : methods) class_addmethod(c, function, name, A_CANT, 0);

    class_attr_addattr_parse(c, "patching_rect", "default", gensym("float64"), 0, "0. 0. 60. 40.");
    // The four doubles of t_jrgba serve as an array of fixed length.
    class_addattr(c, attr_offset_array_new("color", gensym("float64"), 4, 0, nullptr, nullptr, 0,
                                           offsetof(Pad, colour)));
    // "save" puts the colour into the patch file; "paint" has the box redrawn when it changes.
    for (const char* flag : {"save", "paint"})
        class_attr_addattr_parse(c, "color", flag, gensym("long"), 0, "1");
    class_attr_style_alias(c, "color", "rgba");
    // Can be read but not set from outside, so that the count stays that of drawGround.
    class_addattr(c, attr_offset_new("grounds", gensym("long"), ATTR_SET_OPAQUE, nullptr, nullptr,
                                     offsetof(Pad, grounds)));
    class_register(gensym("box"), c);
}
