// Who may edit: whether the mouse and the keys may change the data of a view just now.
//
// Every press and every key is checked here, and so is an edit that began earlier, such as a drag. Messages
// aren't. The user has to see what an edit changes, so a view can't be edited while something covers it, or
// while it draws only other buffers than its own. With the lock tool, and in a frozen box, no view can.
#include "editors/container/arrangement.h"
#include "editors/container/editorContainer.h"
#include "editors/container/toolSet.h"
#include "editors/container/widgets.h"
#include "editors/framework/interfaces/editorListener.h"

bool EditorContainer::isLocked() const
{
    return tools().getToolNumber() == int(ToolKind::lock) || getListener()->isFrozen();
}

bool EditorContainer::mayEdit(const WexaEditor& view) const
{
    return !isLocked() && isInSight(view) && (view.showsAllBuffers() || view.drawsOwnBuffer());
}

bool EditorContainer::isInSight(const WexaEditor& view) const
{
    const WexaEditor* outermost = &view;
    const Component* inner = nullptr;
    for (const Component* part = &view; part != this; part = part->getParentComponent()) {
        // Sub-editors have no parent once their layout was left.
        if (!part || !part->isVisible()) return false;
        if (const auto* around = dynamic_cast<const WexaEditor*>(part)) {
            // A hidden view may keep its place, for a placeholder.
            const WexaEditor* opened = around->getOpenedEditor();
            if (!around->placement.visible || (opened && opened != inner)) return false;
            outermost = around;
        }
        inner = part;
    }
    if (&outermost->container != this) return true; // in the buffer chooser's strip
    if (const WexaEditor* panel = widgets().getShownPanel()) return outermost == panel;
    const bool isTab = getEditorIndex(outermost) != ViewIndex() && arrangement().getTabs().holds(*outermost);
    return !isTab || outermost->placement.isForemost;
}
