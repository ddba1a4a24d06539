// The numbers that belong to a node or a connection: the first matrix row of its frame.
//
// Callers hold the locks of the graph (nodes.h), for writing when they set a value. For a missing graph,
// frame or column the getters answer 0 and the setters do nothing.
#pragma once

#include "core/graph/nodes.h"

float tavoGraph_getMatrixValue(const TavoGraph* graph, int i, int col);
void tavoGraph_setMatrixValue(TavoGraph* graph, int i, int col, float value);

// The numbers of a connection. `graph` is that of the nodes.
float tavoGraph_getConnectionValue(const TavoGraph* graph, int i, int col);
void tavoGraph_setConnectionValue(TavoGraph* graph, int i, int col, float value);
