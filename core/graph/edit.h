// Functions that change graphs. Only the extra types "node" and "connection" use them.
//
// Every change happens while a `TavoGraphEdit` holds the locks of both graphs of a pair. Changing connections
// changes the frames of their track, which calls the callbacks of the connection type on the same thread: an
// edit that is made there finds the locks held and takes none.
#pragma once

#include "core/graph/nodes.h"
#include "core/track/frames.h"

class TavoGraphEdit
{
public:
    /** Locks a graph of either kind and its partner. */
    explicit TavoGraphEdit(TavoGraph* graph);
    /** Locks two graphs that are about to be bound to each other. */
    TavoGraphEdit(TavoGraph* nodes, TavoGraph* connections);
    ~TavoGraphEdit();
    TavoGraphEdit(const TavoGraphEdit&) = delete;
    TavoGraphEdit& operator=(const TavoGraphEdit&) = delete;

    /** Whether an edit on this thread has locked the graph. */
    static bool holds(const TavoGraph* graph);

private:
    TavoGraph* locked[2] = {};
    TavoGraphEdit* outer;
};

/** Locks a graph for reading, unless this thread is editing it. The partner needs no lock: an edit of either
    graph locks both. */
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

/** The frames of the two nodes that a connection links, or will link when its graph is bound; -1 for none. */
struct TavoConnectionEnds
{
    int from = -1;
    int to = -1;
};
TavoConnectionEnds tavoGraph_getConnectionEnds(const TavoGraph* connections,
                                               const TavoConnection* connection);

/** Binds a graph of nodes to one of connections. False, and nothing happens, when either is bound already. */
bool tavoGraph_bind(TavoGraph* nodes, TavoGraph* connections);
void tavoGraph_unbind(TavoGraph* graph);

/** False when the nodes are linked already. */
bool tavoGraph_linkConnection(TavoConnection* connection, TavoNode* from, TavoNode* to);
void tavoGraph_unlinkConnection(TavoConnection* connection);
/** Makes a connection link the nodes of two frames. While the graph isn't bound, it remembers the frames
    instead. */
void tavoGraph_relinkConnection(TavoGraph* connections, TavoConnection* connection, int from, int to);
TavoConnection* tavoGraph_findConnection(const TavoNode* from, const TavoNode* to);

/** Appends a connection between two nodes to the track of `connections`, unless they are connected already or
    the track is full. */
void tavoGraph_connect(TavoGraph* connections, TavoNode* from, TavoNode* to);

// Removing connections takes two steps: the first two functions unlink connections and mark them as
// discarded, the third removes all discarded frames at once.
void tavoGraph_discardConnection(TavoConnection* connection);
void tavoGraph_discardConnections(TavoNode* node);
void tavoGraph_removeDiscarded(TavoGraph* connections);

/** Ends an edit that may have changed connections: removes the discarded ones and commits their track. */
void tavoGraph_commitConnections(TavoGraph* connections);
