// The numbers that a frame of a graph's tracks holds beside its node or connection.
//
// They are those of the first matrix row. Callers hold the locks of the graph (nodes.h), for writing in order to set. A
// missing graph, frame or column answers 0, and there nothing is set.
#pragma once

#include "core/graph/nodes.h"

float tavoGraph_getMatrixValue(const TavoGraph* graph, int i, int col);
void tavoGraph_setMatrixValue(TavoGraph* graph, int i, int col, float value);

// The same in the connection track that belongs to a graph of nodes.
float tavoGraph_getConnectionValue(const TavoGraph* graph, int i, int col);
void tavoGraph_setConnectionValue(TavoGraph* graph, int i, int col, float value);
