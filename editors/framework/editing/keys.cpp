// Telling the common keys apart, and what the clipboard keys do. Letters have lower-case key codes.

#include "editors/framework/editing/keys.h"

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/editorListener.h"

namespace {

void paste(WexaEditor& view, bool overwrite, const std::function<void()>& countChanged)
{
    const int before = view.getNumElements(view.data);
    view.listener.pasteFromClipboard(view, overwrite);
    if (countChanged && before > 0 && view.getNumElements(view.data) != before) countChanged();
}

void selectEverything(WexaEditor& view)
{
    view.selectAll();
    view.refresh(Stale::data);
    view.listener.editorCommand(EditorCommand::refresh);
}

}

std::optional<juce::Point<int>> getArrow(const juce::KeyPress& key)
{
    if (key.isKeyCode(juce::KeyPress::leftKey)) return juce::Point(-1, 0);
    if (key.isKeyCode(juce::KeyPress::rightKey)) return juce::Point(1, 0);
    if (key.isKeyCode(juce::KeyPress::upKey)) return juce::Point(0, -1);
    if (key.isKeyCode(juce::KeyPress::downKey)) return juce::Point(0, 1);
    return std::nullopt;
}

int getNudgeStep(const juce::KeyPress& key)
{
    return key.getModifiers().isShiftDown() ? 5 : 1;
}

bool isDeleteKey(const juce::KeyPress& key)
{
    return key.isKeyCode(juce::KeyPress::deleteKey) || key.isKeyCode(juce::KeyPress::backspaceKey);
}

bool handleClipboardKey(WexaEditor& view, const juce::KeyPress& key,
                        const std::function<void()>& countChanged)
{
    const int letter = key.getKeyCode();
    if (std::ranges::count(std::string_view("cxvbta"), letter) == 0) return false;
    const juce::ModifierKeys modifiers = key.getModifiers();
    if (!modifiers.isCommandDown()) return true;

    if (letter == 'c' || letter == 'x') view.listener.copyToClipboard(view, letter == 'x');
    if (letter == 'v') paste(view, modifiers.isShiftDown(), countChanged);
    if (letter == 'a') selectEverything(view);
    if (letter == 'b' && modifiers.isAltDown()) view.listener.pasteAsNewBuffer();
    if (letter == 't' && modifiers.isAltDown()) view.listener.pasteAsNewTrack(view);
    return true;
}
