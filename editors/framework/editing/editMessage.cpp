// Splitting long messages, and sending them.

#include "editors/framework/editing/editMessage.h"

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/properties/values.h"

void EditMessage::add(std::initializer_list<EditorAtom> element)
{
    if (parts.empty() || parts.back().size() + element.size() > maxAtoms) parts.push_back(head);
    parts.back().insert(parts.back().end(), element);
}

void EditMessage::post() const
{
    WexaEditorListener* listener = view.container.getUnmutedListener();
    if (!listener) return;
    const ViewIndex index = view.getViewIndex();
    if (parts.empty()) listener->postEditorMessage(index, head);
    for (const std::vector<EditorAtom>& part : parts) listener->postEditorMessage(index, part);
}

bool isOpenedColumn(const WexaEditor& view)
{
    const WexaEditor* outer = view.getEditContext();
    return outer && outer->isMultiColumn();
}

std::optional<int> indexIn(const EditorAtom& atom)
{
    if (!atom.isNumber() || atom.number() != integerOf(atom)) return std::nullopt;
    return integerOf(atom);
}

std::vector<int> indicesIn(EditorAtoms atoms)
{
    std::vector<int> indices;
    for (const EditorAtom& atom : atoms)
        if (const std::optional<int> index = indexIn(atom)) indices.push_back(*index);
    return indices;
}
