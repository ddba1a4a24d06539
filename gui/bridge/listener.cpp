// Keeps the box's own state up to date when its editors change, and gives the buffer chooser the names and
// tables that it asks for.

#include "gui/bridge/listener.h"

#include "core/support/hash.h"
#include "editors/container/editorContainer.h"
#include "editors/framework/properties/accessors.h"
#include "gui/box/changes.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/properties/boxProperty.h"
#include "gui/tables/access.h"
#include "gui/tables/registry.h"

#include <max/max.h>

namespace {

void openHelp()
{
    static void* control = object_new_typed(gensym("box"), gensym("pcontrol"), 0, nullptr);
    t_atom name = tavoAtom_fromSym(gensym("itavo"));
    if (control) object_method_typed(control, gensym("help"), 1, &name, nullptr);
}

/** Runs from the main thread's queue. The atom is the view's index. */
void itavo_setViewInterface(ITavo* x, t_symbol* interfaceName, short, t_atom* av)
{
    itavo_requestViewInterface(x, ViewIndex(int(atom_getlong(av))), interfaceName);
}

bool editorShowsBuffer(const WexaEditor& editor, int buffer)
{
    const Indices& shown = editor.buffers.visibleIndices;
    return accessors::showsEveryBuffer(editor) || shown.empty() ||
           std::ranges::find(shown, buffer) != shown.end();
}

}

void ITavoListener::touch(const char* attribute)
{
    itavo_touch(x, gensym(attribute));
}

void ITavoListener::setCurrentViewIndex(ViewIndex view)
{
    x->obj.trackIndex = views.slotOfView(view).value;
}

void ITavoListener::foremostChanged(ViewIndex view)
{
    if (views.isRearranging()) return;
    x->settings.foremost = x->settings.viewTrack = view.value;
    touch("foremost");
    itavo_schedule(x, ITavoTask::attributeLists);
    itavo_touchViewAttributes(x);
}

void ITavoListener::domainChanged(ValueRange shown)
{
    x->settings.domain = shown;
}

void ITavoListener::regionChanged(ValueRange region)
{
    x->settings.region = region;
    touch("region_bounds");
}

void ITavoListener::toolChanged(int tool)
{
    if (x->settings.freeze && tool == int(ToolKind::lock)) return;
    const juce::String name = itavoToolNames.nameOf(tool);
    x->settings.tool = itavo_stringToSymbol(name.isEmpty() || name == "lasso" ? "edit" : name);
}

void ITavoListener::cursorMoved(double position, double value)
{
    x->settings.cursorValue = value;
    cursorPositionChanged(position);
}

void ITavoListener::cursorPositionChanged(double position)
{
    x->settings.cursorPosition = position;
    touch("cursor_position");
}

void ITavoListener::cursorVisibilityChanged(bool visible)
{
    x->settings.cursorVisible = visible;
    touch("cursor_visible");
}

void ITavoListener::editorCommand(EditorCommand command)
{
    switch (command) {
    case EditorCommand::help: return openHelp();
    case EditorCommand::refresh: return itavo_refreshLayers(x);
    case EditorCommand::refreshProgress: return itavo_refreshLayers(x, ITavoProgressLayer);
    case EditorCommand::unboundMouseDrag: return jbox_set_mousedragdelta(&x->obj.object, 1);
    case EditorCommand::infiniteMouseDrag: return jbox_set_mousedragdelta(&x->obj.object, 0);
    }
}

void ITavoListener::setMouseCursor(juce::MouseCursor::StandardCursorType kind)
{
    const long shape = kind >= 1 && kind <= 19 ? long(kind) - 1 : long(JMOUSE_CURSOR_ARROW);
    for (t_object* view : x->screen->patcherViews) jmouse_setcursor(view, &x->obj.object, shape);
}

void ITavoListener::requestInterfaceChange(WexaEditor& editor, const juce::String& interfaceName)
{
    // For a column that is open alone, the button of the view around it shows all columns again.
    WexaEditor* around = editor.getEditContext();
    if (around && interfaceName == around->getInterface()->name) return around->finishEdit();
    t_atom view = tavoAtom_fromLong(editor.getViewIndex().value);
    defer_low(x, asMethod(&itavo_setViewInterface), itavo_stringToSymbol(interfaceName), 1, &view);
}

int ITavoListener::getNumBuffers()
{
    const ContainerLock lock(tavoObj_container(&x->obj));
    return tavoObj_container(&x->obj)->numBuffers;
}

juce::String ITavoListener::getBufferName(int buffer)
{
    TavoContainer* container = tavoObj_container(&x->obj);
    if (!itavo_tryLockContainer(container)) return {};
    const t_symbol* name = tavoContainer_getBufferName(container, buffer);
    itavo_unlockContainer(container);
    return name ? itavo_symbolToString(name) : juce::String();
}

bool ITavoListener::isIndexSelectable(int buffer)
{
    const WexaEditor* editor = views.editors().getForemostEditor();
    return buffer == getCurrentBufferIndex() || !editor || editorShowsBuffer(*editor, buffer);
}

void ITavoListener::bufferChosen(int buffer)
{
    tavoObj_selectBufferIndex(&x->obj, buffer);
    itavo_outputBufferIndex(x);
}

void ITavoListener::showBuffers(std::vector<int> buffers)
{
    const ViewIndex view = views.editors().getForemostEditorIndex();
    views.editors().changeViews(view, {.domain = DomainRefresh::keepView}, [&](WexaEditor& editor) {
        editor.setVisibleBufferIndices(false, buffers);
        editor.buffers.hiddenByHand = true;
    });
    views.editors().clearBufferImages();
    itavo_changeSlotOf(x, view).note(TrackChange::everything);
    itavo_refreshLayers(x);
}

void ITavoListener::indexClicked(int buffer)
{
    const WexaEditor* editor = views.editors().getForemostEditor();
    if (!editor || !editor->getAllBuffersVisible()) return;
    std::vector<int> shown;
    for (int other = 0, count = getNumBuffers(); other < count; other++)
        if (editorShowsBuffer(*editor, other) != (other == buffer)) shown.push_back(other);
    showBuffers(std::move(shown));
}

void ITavoListener::indexActivated(int buffer)
{
    const WexaEditor* editor = views.editors().getForemostEditor();
    if (!editor || !editor->getAllBuffersVisible()) return;
    bufferChosen(buffer);
    showBuffers({buffer});
}

WexaDataSource ITavoListener::buffersSource(const char* interfaceName)
{
    return {tavoObj_container(&x->obj), &x->obj.bufferIndex, itavo_findGuiInterface(gensym(interfaceName))};
}

WexaDataSource ITavoListener::getMarkersInterface()
{
    return buffersSource("bufferchooser_markers");
}

WexaDataSource ITavoListener::getSummaryInterface()
{
    return buffersSource("buffers_summary");
}

WexaDataSource ITavoListener::getInfoInterface()
{
    return buffersSource("buffers_info");
}
