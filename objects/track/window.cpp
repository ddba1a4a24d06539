// The window of a `tavo.track` box: a patcher with an `itavo` box in it, which is controlled with messages as
// a patch would do it. The user may close the window at any time, so the `tavo.track` box is attached to the
// window's parts and is notified when they are freed.

#include "objects/track/trackBox.h"

#include "container/box/window.h"

#include <max/max.h>

#include <string>

namespace {

constexpr int32_t bounds[4] = {0, 0, 400, 300};

void tell(TavoTrackBox* x, const char* message, std::vector<t_atom> atoms)
{
    if (x->editor) object_method_typed(x->editor, gensym(message), long(atoms.size()), atoms.data(), nullptr);
}

void setVisible(TavoTrackBox* x, int view, bool visible)
{
    tell(x, "view",
         {tavoAtom_fromLong(view), tavoAtom_fromSym(gensym("visible")), tavoAtom_fromLong(visible)});
}

std::string title(TavoTrackClient* x)
{
    std::lock_guard lock(x->lock);
    const std::string track = x->trackName ? x->trackName->s_name : std::to_string(x->trackIndex + 1);
    return "track " + track + " in tavo " + x->containerName->s_name;
}

void makeWindow(TavoTrackBox* x)
{
    x->window = tavoWindow_new(title(&x->client).c_str(), bounds);
    if (!x->window) return;
    x->editor = tavoWindow_addEditor(x->window, bounds);
    x->view = jpatcher_get_firstview(x->window);
    object_attach_byptr_register(x->window, x, gensym("nobox"));
    if (x->view) object_attach_byptr_register(x->view, x, gensym("nobox"));
    if (x->editor) object_attach_byptr_register(x->editor, x, gensym("box"));
}

/** Makes the editor show the view of the track alone. */
void showView(TavoTrackBox* x, const TavoClientContainer& container)
{
    tell(x, "refer", {tavoAtom_fromSym(container.name)});
    tell(x, "bufferindex", {tavoAtom_fromLong(container.bufferIndex + 1)});
    tell(x, "foremost", {tavoAtom_fromLong(container.trackIndex + 1)});
    setVisible(x, 0, false); // view 0 stands for all views
}

void showLater(TavoTrackBox* x, t_symbol*, short, t_atom*)
{
    if (x->window) object_method_typed(x->window, gensym("vis"), 0, nullptr, nullptr);
}

void forgetWindow(TavoTrackBox* x)
{
    for (t_object** part : {&x->window, &x->view, &x->editor})
        if (*part) object_detach_byptr(std::exchange(*part, nullptr), x);
}

}

void tavotrack_open(TavoTrackBox* x, t_symbol*, long, t_atom*)
{
    const TavoClientContainer container(&x->client);
    if (container.trackIndex < 0) return;
    if (!x->window) makeWindow(x);
    tell(x, "windresize", {tavoAtom_fromLong(1)});
    showView(x, container);
    tell(x, "tabs", {tavoAtom_fromSym(gensym("visible")), tavoAtom_fromLong(0)});
    setVisible(x, container.trackIndex + 1, true);
    defer_low(x, asMethod(&showLater), nullptr, 0, nullptr);
}

void tavotrack_close(TavoTrackBox* x, t_symbol*, long, t_atom*)
{
    t_object* window = x->window;
    t_object* editor = x->editor;
    if (!window) return;
    object_method_typed(window, gensym("invis"), 0, nullptr, nullptr);
    forgetWindow(x);
    if (editor) object_free(editor);
    object_free(window);
}

void tavotrack_showTrack(TavoTrackBox* x)
{
    if (!x->editor) return;
    const TavoClientContainer container(&x->client);
    if (container.trackIndex < 0) return setVisible(x, 0, false);
    jpatcher_set_title(x->window, gensym(title(&x->client).c_str()));
    showView(x, container);
    setVisible(x, container.trackIndex + 1, true);
}

void tavotrack_noteFreed(TavoTrackBox* x, const void* object)
{
    if (object == x->window || object == x->view || object == x->editor) forgetWindow(x);
}
