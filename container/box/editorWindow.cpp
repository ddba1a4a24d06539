// The editor window of a `tavo` box.
//
// The user may close the window at any time, and the host then frees the window, its view and the editor. So
// the box is attached to all three, and sets its pointers to NULL when one of them is freed.

#include "container/box/tavoClass.h"
#include "container/box/window.h"
#include "core/support/hash.h"

#include <max/max.h>

#include <algorithm>

namespace {

t_object* patcherOf(TavoBox* x)
{
    t_object* patcher = nullptr;
    object_obex_lookup(x, gensym("#P"), &patcher);
    return patcher;
}

/** Places a window that has never been open beside the box. */
void findPlace(TavoBox* x, t_object* patcher)
{
    auto& [left, top, width, height] = x->guiBounds;
    long ac = 0;
    t_atom* av = nullptr;
    if (patcher && left == 0 && top == 0) object_attr_getvalueof(patcher, gensym("rect"), &ac, &av);
    if (ac >= 2) {
        const t_rect& box = x->obj.object.b_patching_rect;
        left = int32_t(atom_getfloat(av) + box.x);
        top = int32_t(atom_getfloat(av + 1) + box.y + 20);
    }
    sysmem_freeptr(av);
    if (width == 0) width = 400;
    if (height == 0) height = 300;
}

t_object* makeWindow(TavoBox* x)
{
    const t_symbol* name = x->obj.data->name;
    const std::string title = std::string("tavo ") + (name ? name->s_name : "Untitled");
    return tavoWindow_new(title.c_str(), x->guiBounds);
}

void makeEditor(TavoBox* x)
{
    x->editor = tavoWindow_addEditor(x->window, x->guiBounds);
    x->editorIsMissing = !x->editor;
    x->obj.hasFollower = x->editor;
}

void connectEditor(TavoBox* x)
{
    const t_atom on = tavoAtom_fromLong(1);
    const t_atom visible = tavoAtom_fromSym(gensym("visible"));
    tavo_tellEditor(x, "windresize", {on});
    tavo_tellEditor(x, "bufferchooser", {visible, on});
    tavo_tellEditor(x, "bufferchooser", {tavoAtom_fromSym(gensym("size")), tavoAtom_fromLong(20)});
    tavo_tellEditor(x, "rangeruler", {visible, on});
    tavo_tellEditor(x, "domainruler", {visible, on});
    object_attach_byptr_register(x->editor, x, gensym("box"));
    object_attach_byptr(x->view, x->editor);
    object_attach_byptr(x->editor, x->editor);
    tavo_containerChanged(&x->obj, nullptr);
}

void applyLater(TavoBox* x, t_symbol*, short, t_atom*)
{
    tavo_applySettings(x);
}

void openWindow(TavoBox* x, t_symbol*, short, t_atom*)
{
    if (!x->window) {
        findPlace(x, patcherOf(x));
        x->window = makeWindow(x);
        if (!x->window) return;
        if (!x->editorIsMissing) makeEditor(x);
        object_attach_byptr_register(x->window, x, gensym("nobox"));
    }
    object_method_typed(x->window, gensym("vis"), 0, nullptr, nullptr);
    x->view = jpatcher_get_firstview(x->window);
    if (x->view) object_attach_byptr_register(x->view, x, gensym("nobox"));
    if (!x->editor) return;
    connectEditor(x);
    defer_low(x, asMethod(&applyLater), nullptr, 0, nullptr); // later, since the views must exist first
}

void closeLater(TavoBox* x, t_symbol*, short, t_atom*)
{
    tavo_closeWindow(x);
}

/** Sets the pointers to the window to NULL. With `detach` it still exists, and the box also detaches from
    it. */
void forgetWindow(TavoBox* x, bool detach)
{
    for (t_object** part : {&x->window, &x->view, &x->editor}) {
        if (detach && *part) object_detach_byptr(*part, x);
        *part = nullptr;
    }
    x->obj.hasFollower = false;
}

/** Notes the place and size of the window, for the next time that it is opened. */
void noteBounds(TavoBox* x, void* sender, void* attribute)
{
    if (!attribute || attr_getname(attribute) != gensym("rect")) return;
    long ac = 0;
    t_atom* av = nullptr;
    object_attr_getvalueof(sender, gensym("rect"), &ac, &av);
    if (ac >= 4)
        std::transform(av, av + 4, x->guiBounds, [](const t_atom& a) { return int32_t(atom_getlong(&a)); });
    sysmem_freeptr(av);
}

}

void tavo_open(TavoBox* x)
{
    defer_low(x, asMethod(&openWindow), nullptr, 0, nullptr);
}

void tavo_close(TavoBox* x)
{
    defer_low(x, asMethod(&closeLater), nullptr, 0, nullptr);
}

void tavo_closeWindow(TavoBox* x)
{
    t_object* window = x->window;
    t_object* editor = x->editor;
    if (!window) return;
    object_method_typed(window, gensym("invis"), 0, nullptr, nullptr);
    forgetWindow(x, true);
    if (editor) object_free(editor);
    object_free(window);
}

void tavo_bufferIndexChanged(TavoObj* obj)
{
    tavo_tellEditor(reinterpret_cast<TavoBox*>(obj), "bufferindex",
                    {tavoAtom_fromLong(tavoObj_bufferIndex(obj) + 1)});
}

void tavo_containerChanged(TavoObj* obj, MaxTavo*)
{
    auto* x = reinterpret_cast<TavoBox*>(obj);
    if (x->editor)
        zgetfn(x->editor, gensym("setcontainer"))(x->editor, obj->data,
                                                  t_ptr_int(tavoObj_bufferIndex(obj) + 1));
}

t_max_err tavo_notify(TavoBox* x, t_symbol* senderName, t_symbol* message, void* sender, void* data)
{
    const t_common_symbols_table& s = *common_symbols_gettable();
    const bool isWindow = sender && (sender == x->window || sender == x->view);
    const bool isPart = isWindow || (sender && sender == x->editor);
    if (isPart && (message == s.s_willfree || message == s.s_free))
        forgetWindow(x, message == s.s_willfree);
    else if (isWindow && message == s.s_attr_modified)
        noteBounds(x, sender, data);
    else
        return tavoObj_notify(&x->obj, senderName, message, sender, data);
    return MAX_ERR_NONE;
}
