// The messages by which a view tells the patch of its edits, such as "set 3 100. 0.5 4 200. 0.7".
//
// A message is a head and any number of elements. A message that is too long for the outlet is sent in
// several parts, each with the head and whole elements. Collect the elements while the data are locked, and
// post afterwards.
#pragma once

#include "editors/framework/interfaces/editorAtom.h"

#include <optional>
#include <vector>

class WexaEditor;

class EditMessage
{
public:
    /** How many atoms the outlet carries behind the number of the view. */
    static constexpr size_t maxAtoms = 1023;

    EditMessage(const WexaEditor& view, std::initializer_list<EditorAtom> head) : view(view), head(head) {}

    void add(std::initializer_list<EditorAtom> element);
    /** Without elements, the head is sent alone. Nothing is sent while the container is muted. */
    void post() const;

private:
    const WexaEditor& view;
    std::vector<EditorAtom> head;
    std::vector<std::vector<EditorAtom>> parts;
};

/** Whether a view was opened for one column of a view of several. Its messages then name the column. */
bool isOpenedColumn(const WexaEditor&);

/** The index in an atom: an integer, or a float without a fraction, since patches calculate with floats. None
    for anything else. */
std::optional<int> indexIn(const EditorAtom&);
/** All indices among the atoms of a "delete" message. */
std::vector<int> indicesIn(EditorAtoms);
