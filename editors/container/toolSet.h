// The mouse tools of a container, one of which is current, and the listener through which they reach its parts.
#pragma once

#include "editors/framework/tools/tool.h"

class EditorContainer;

class ToolSet
{
public:
    explicit ToolSet(EditorContainer&);

    /** A number that names no tool chooses the edit tool. */
    void setTool(int number);
    int getToolNumber() const;
    EditorTool& getCurrentTool() const;
};
