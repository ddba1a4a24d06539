// What changes graphs, for the two extra types only.
//
// Every change happens inside a `TavoGraphEdit`, which holds the locks of a pair. Changing connections
// changes their track, and that calls the connection type back on the same thread: an edit inside an edit
// finds the locks held and takes none.
#pragma once

#include "core/graph/nodes.h"
#include "core/track/frames.h"

class TavoGraphEdit
{
public:
    /** Locks a graph of either kind and its partner. */
    explicit TavoGraphEdit(TavoGraph* graph);
    /** Locks two graphs that are to be bound. */
    TavoGraphEdit(TavoGraph* nodes, TavoGraph* connections);
    ~TavoGraphEdit();
    TavoGraphEdit(const TavoGraphEdit&) = delete;
    TavoGraphEdit& operator=(const TavoGraphEdit&) = delete;

    /** Whether an edit of this thread holds the graph. */
    static bool holds(const TavoGraph* graph);

private:
    TavoGraph* locked[2] = {};
    TavoGraphEdit* outer;
};

/**
    Holds a graph for reading, unless this thread is editing it. One lock is enough: who edits holds that of
    the partner too.
*/
class TavoGraphRead
{
public:
    explicit TavoGraphRead(TavoGraph* graph);
    ~TavoGraphRead();
    TavoGraphRead(const TavoGraphRead&) = delete;
    TavoGraphRead& operator=(const TavoGraphRead&) = delete;

private:
    TavoGraph* locked;
};

bool tavoGraph_isNodeTrack(const TavoTrack* track);
bool tavoGraph_isConnectionTrack(const TavoTrack* track);

/** The node or connection of frame i, or NULL. */
template <typename Element>
Element* tavoGraph_element(const TavoGraph* graph, int i)
{
    if (!graph || i < 0 || i >= graph->count) return nullptr;
    return static_cast<Element*>(*tavoTrack_frameExtra(graph->track, i));
}

/** The frame of a node or connection, or -1. */
int tavoGraph_getElementIndex(TavoGraph* graph, const void* element);

/** The frames of the two nodes that a connection links, or will link when it is bound; -1 for none. */
struct TavoConnectionEnds
{
    int from = -1;
    int to = -1;
};
TavoConnectionEnds tavoGraph_getConnectionEnds(const TavoGraph* connections,
                                               const TavoConnection* connection);

/** False, and nothing happens, unless both are free. */
bool tavoGraph_bind(TavoGraph* nodes, TavoGraph* connections);
void tavoGraph_unbind(TavoGraph* graph);

/** False when the nodes are linked already. */
bool tavoGraph_linkConnection(TavoConnection* connection, TavoNode* from, TavoNode* to);
void tavoGraph_unlinkConnection(TavoConnection* connection);
/** Links the nodes of two frames instead, or remembers the frames while there is no partner. */
void tavoGraph_relinkConnection(TavoGraph* connections, TavoConnection* connection, int from, int to);
TavoConnection* tavoGraph_findConnection(const TavoNode* from, const TavoNode* to);

/** Appends a connection to its track, unless there is one already or the track is full. */
void tavoGraph_connect(TavoGraph* connections, TavoNode* from, TavoNode* to);

// Removing connections: first they are unlinked and marked, then their frames go together.
void tavoGraph_discardConnection(TavoConnection* connection);
void tavoGraph_discardConnections(TavoNode* node);
void tavoGraph_removeDiscarded(TavoGraph* connections);

/** Ends an edit that may have changed connections: what is discarded goes, and their track is committed. */
void tavoGraph_commitConnections(TavoGraph* connections);
