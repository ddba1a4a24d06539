// Graphs in pairs of tracks.
//
// A node track has a node a frame, a connection track a connection a frame: two extra types. A node track is
// bound to one connection track of its buffer or to none. While they are bound, a connection stands in the
// outgoing list of the node it leaves and in the incoming list of the node it enters, and no two connections
// link the same two nodes in the same direction. Unbound connections remember their nodes by frame index, so
// binding again, also after a copy or a file, restores the links.
//
// Each graph has a lock. Of two, that of the nodes comes first.
#pragma once

#include "core/track/record.h"

#include <mutex>

struct TavoNode;

struct TavoConnection
{
    t_symbol* label = nullptr;
    TavoNode* from = nullptr;
    TavoNode* to = nullptr;
    int32_t fromIndex = -1; // the nodes' frames, while the connection is not linked
    int32_t toIndex = -1;
    TavoConnection* nextOutgoing = nullptr;
    TavoConnection* nextIncoming = nullptr;
    bool discarded = false; // its frame is about to go
};

/** Both lists begin with the latest connection. */
struct TavoNode
{
    t_symbol* label = nullptr;
    TavoConnection* outgoing = nullptr;
    int32_t numOutgoing = 0;
    TavoConnection* incoming = nullptr;
    int32_t numIncoming = 0;
};

/** What the extra types keep for a track. */
struct TavoGraph
{
    TavoTrack* track = nullptr;
    TavoHashTable elementIndex; // element to frame, made anew when it is needed and out of date
    std::atomic<bool> indexValid{false};
    std::mutex indexMutex;
    int32_t count = 0;            // nodes or connections
    TavoGraph* partner = nullptr; // the graph of the other kind
    TavoRwLock lock;
};

/** Registers the extra types "node" and "connection", once. */
void tavoGraph_registerTypes();

/**
    The graph of a node track with its lock and that of its partner held, or NULL with nothing held. With a
    connection track, only when the two belong together; two that are both free are bound. Edit neither track
    while holding the locks.
*/
TavoGraph* tavoGraph_lockRead(TavoTrack* nodes, TavoTrack* connections);
TavoGraph* tavoGraph_lockWrite(TavoTrack* nodes, TavoTrack* connections);
void tavoGraph_unlock(TavoGraph* graph);

// For callers that hold the locks. They take the graph of the nodes; a missing graph or frame answers NULL or -1.
TavoNode* tavoGraph_getNode(const TavoGraph* graph, int i);
int tavoGraph_getNodeIndex(TavoGraph* graph, const TavoNode* node);
TavoConnection* tavoGraph_getConnection(const TavoGraph* graph, int i);
int tavoGraph_getConnectionIndex(TavoGraph* graph, const TavoConnection* connection);
