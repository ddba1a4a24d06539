// The numbers that belong to nodes and connections.

#include "core/graph/values.h"

#include "core/track/elements.h"

namespace {

// Checks data, frame and column before a matrix is touched, so that a bad index reads as 0 and
// writes nothing.
bool hasValue(const TavoTrack* track, int i, int col)
{
    return track->data && i >= 0 && i < track->size && col >= 0 && col < track->cols;
}

}

float tavoGraph_getMatrixValue(const TavoGraph* graph, int i, int col)
{
    return graph && hasValue(graph->track, i, col) ? tavoTrack_getElement(graph->track, i, 0, col) : 0.f;
}

void tavoGraph_setMatrixValue(TavoGraph* graph, int i, int col, float value)
{
    if (graph && hasValue(graph->track, i, col)) tavoTrack_setElement(graph->track, i, 0, col, value);
}

// The value lies in the partner's track. Without a partner, the null test in the matrix getter
// gives the 0.
float tavoGraph_getConnectionValue(const TavoGraph* graph, int i, int col)
{
    return graph ? tavoGraph_getMatrixValue(graph->partner, i, col) : 0.f;
}

void tavoGraph_setConnectionValue(TavoGraph* graph, int i, int col, float value)
{
    if (graph) tavoGraph_setMatrixValue(graph->partner, i, col, value);
}
