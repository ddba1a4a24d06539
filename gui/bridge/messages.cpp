// Sends what the editors report through the box's outlet and to the console.
//
// Messages about a view name it "~" if it is the audio view, by its name if the box is set to do so, and else
// by a number. This number counts from 0 in edits and from 1 in selections: patches rely on both.

#include "core/support/hash.h"
#include "editors/container/editorContainer.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/listener.h"

#include <max/max.h>

namespace {

constexpr size_t longestMessage = 1024;
constexpr size_t longestSelection = 4096;

using Atoms = std::vector<t_atom>;

t_atom wordAtom(const juce::String& text)
{
    return tavoAtom_fromSym(itavo_stringToSymbol(text));
}

t_atom referenceTo(const ITavo* x, ViewIndex view, int number)
{
    const WexaEditor* editor = x->views->getEditor(view);
    const bool isNamed = x->settings.outputViewName && editor && editor->getEditorName().isNotEmpty();
    return isNamed ? wordAtom(editor->getEditorName()) : tavoAtom_fromLong(number);
}

Atoms editMessage(const ITavo* x, ViewIndex view, EditorAtoms values, size_t limit)
{
    const bool isAudio = view.value >= 0 && view == x->views->audioView();
    Atoms atoms = itavo_toAtoms(values, limit);
    atoms.insert(atoms.begin(), isAudio ? wordAtom("~") : referenceTo(x, view, view.value));
    return atoms;
}

/** Sends indices; an empty list is sent as -1. */
void sendIndices(ITavo* x, Atoms atoms, const juce::String& dimension, const Indices& indices)
{
    if (dimension.isNotEmpty()) atoms.push_back(wordAtom(dimension));
    const size_t count = std::min(indices.size(), longestSelection - atoms.size());
    if (count < indices.size() && x->obj.verbose)
        object_warn(&x->obj.object, "selection too big, output length clipped to %d!", int(count));
    std::transform(indices.begin(), indices.begin() + ptrdiff_t(count), std::back_inserter(atoms),
                   tavoAtom_fromLong);
    if (indices.empty()) atoms.push_back(tavoAtom_fromLong(-1));
    itavo_outputLater(x, gensym("view"), atoms);
}

void sendNumbers(ITavo* x, Atoms atoms, std::initializer_list<double> numbers)
{
    std::ranges::transform(numbers, std::back_inserter(atoms), tavoAtom_fromFloat);
    itavo_outputLater(x, gensym("view"), atoms);
}

void sendSelection(ITavo* x, t_atom reference, const WexaEditor& editor, const SelectionRecord& area,
                   const juce::String& column)
{
    const Atoms head = {reference, wordAtom("selection")};
    if (const int lists = editor.getSelectionFormat(); lists > 1) {
        for (int list = 0; list < lists; list++) {
            juce::String dimension;
            const Indices indices = editor.getSelectionDataAt(list, dimension);
            sendIndices(x, head, dimension, indices);
        }
    } else
        sendIndices(x, head, column,
                    column.isEmpty() ? editor.getSelectionData() : editor.getSelectionDataFor(column));
    if (!editor.isSampled() && area.domain.extent() > 0 && area.value.extent() > 0 &&
        editor.getNumHeaderLines() != 0)
        sendNumbers(x, {reference, wordAtom("selection"), wordAtom("bounds")},
                    {area.domain.lower, area.value.lower, area.domain.upper, area.value.upper});
}

}

void ITavoListener::editorNotification(ViewIndex view, const juce::String& property)
{
    itavo_notifyProperty(x, view, itavo_stringToSymbol(property));
}

void ITavoListener::selectionChanged(WexaEditor& editor, const SelectionRecord& area,
                                     const juce::String& column)
{
    const ViewIndex view = views.viewAround(editor);
    const t_atom reference = referenceTo(x, view, view.value + 1);
    if (x->settings.outputSelection > 0) {
        if (editor.showsAllBuffers())
            sendIndices(x, {reference, wordAtom("selectionbufferindices")}, {}, editor.getSelectionExtra());
        sendSelection(x, reference, editor, area, column);
    }
    if (x->settings.outputTimeSelection > 0)
        sendNumbers(x, {reference, wordAtom("timeselection")}, {area.domain.lower, area.domain.upper});
}

void ITavoListener::postEditorMessage(ViewIndex view, EditorAtoms atoms)
{
    if (x->settings.outputValues > 0)
        itavo_output(x, gensym("view"), editMessage(x, view, atoms, longestMessage - 1));
}

void ITavoListener::outputEditorValues(ViewIndex view, EditorAtoms atoms)
{
    if (!atoms.empty()) itavo_output(x, gensym("view"), editMessage(x, view, atoms, longestMessage - 2));
}

void ITavoListener::outputAtoms(EditorAtoms atoms)
{
    if (!atoms.empty()) itavo_output(x, nullptr, itavo_toAtoms(atoms, longestMessage));
}

void ITavoListener::mouseEvent(EditorMouseEventCode code, double domain, double value)
{
    constexpr const char* words[] = {"down", "up", "drag", "move", "enter", "exit", "doubleclick", "wheel"};
    const EditorAtom atoms[] = {"mouse", words[size_t(code)], domain, value};
    if (x->settings.outputMouse > 0) outputAtoms(atoms);
}

void ITavoListener::keyEvent(int keyCode)
{
    const EditorAtom atoms[] = {"key", itavo_toMaxKeyCode(keyCode)};
    if (x->settings.outputKeys) outputAtoms(atoms);
}

void ITavoListener::modifierEvent(EditorModifier modifier, bool down)
{
    constexpr const char* names[] = {"command", "control", "alt", "shift"};
    const EditorAtom atoms[] = {"key", names[size_t(modifier)], down ? "down" : "up"};
    if (x->settings.outputKeys) outputAtoms(atoms);
}

void ITavoListener::domainBoundsChanged()
{
    const EditorContainer& editors = views.editors();
    const EditorAtom atoms[] = {"domain", "bounds", editors.getVisibleDomainStart(),
                                editors.getVisibleDomainEnd()};
    if (editors.getNumEditors() > 0) outputAtoms(atoms);
}

void ITavoListener::cursorPositionChanged(double position, double value, double ringOffset,
                                          EditorMouseEventCode code)
{
    ITavoSettings& settings = x->settings;
    Atoms atoms;
    if (settings.cursorShape != gensym("hbar"))
        atoms.push_back(tavoAtom_fromFloat(settings.cursorNoRingOffset ? position - ringOffset : position));
    if (settings.cursorShape != gensym("bar")) atoms.push_back(tavoAtom_fromFloat(value));
    if (code != EditorMouseEventCode::up) itavo_output(x, gensym("cursor"), atoms);
    settings.cursorPosition = position;
    settings.cursorValue = value;
    itavo_invalidateLayers(x, ITavoCursorLayer);
}

void ITavoListener::postMessage(const juce::String& text)
{
    post("%s", text.toRawUTF8());
}

void ITavoListener::postWarning(const juce::String& text)
{
    if (x->obj.verbose) object_warn(&x->obj.object, "%s", text.toRawUTF8());
}

void ITavoListener::postError(const juce::String& text)
{
    itavo_error(x, "%s", text.toRawUTF8());
}

void ITavoListener::outOfMemory(const void* track)
{
    if (tracksWithoutMemory.insert(track).second) itavo_error(x, "out of memory: a view stays empty");
}
