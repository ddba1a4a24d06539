// Callbacks of the extra types "node" and "connection", for types.cpp, which registers the types.
// track/extraTypes.h tells when they are called. The user data is the track's TavoGraph, or NULL when there
// was no memory for it.
#pragma once

#include "core/graph/nodes.h"

// copies.cpp
void tavoGraph_nodeCopy(void* dstData, void** dst, int dstIndex, void* srcData, void** src, int srcIndex,
                        int count);
void tavoGraph_connectionCopy(void* dstData, void** dst, int dstIndex, void* srcData, void** src,
                              int srcIndex, int count);

// text.cpp
void tavoGraph_nodeToText(void* userData, void* element, char* text, int size);
void tavoGraph_connectionToText(void* userData, void* element, char* text, int size);
long tavoGraph_nodeFromText(void* userData, void* element, const char* text);
long tavoGraph_connectionFromText(void* userData, void* element, const char* text);

// messages.cpp
long tavoGraph_nodeMessage(void* userData, t_symbol* selector, int argc, t_atom* argv);
long tavoGraph_connectionMessage(void* userData, t_symbol* selector, int argc, t_atom* argv);
