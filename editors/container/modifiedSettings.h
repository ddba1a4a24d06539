// Names the settings of a container that differ from those of a new one, for code that saves or shows only
// what was changed.
#pragma once

#include <vector>

class EditorContainer;

struct ModifiedSettings
{
    using Names = std::vector<const char*>;

    Names container;
    Names domainScrollbar;
    Names tabs;
    Names domainRuler;
};

/** A colour counts when the setting holds one, not when the widget follows the background. */
ModifiedSettings getModifiedSettings(const EditorContainer&);
