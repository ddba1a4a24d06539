// Graphs: nodes and connections, kept in a pair of tracks.
//
// Each frame of a node track holds a node, and each frame of a connection track a connection, as extra
// elements. A node track is bound to one connection track of its buffer, or to none. While they are bound, a
// connection stands in the outgoing list of the node it leaves and in the incoming list of the node it
// enters, and no two connections link the same two nodes in the same direction. Unbound connections remember
// their nodes by frame index, so binding again, also after a copy or a file, restores the links.
//
// Each of the two tracks has a TavoGraph with a lock. To take both locks, take that of the nodes first.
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

/** The lists of outgoing and incoming connections begin with the latest one. */
struct TavoNode
{
    t_symbol* label = nullptr;
    TavoConnection* outgoing = nullptr;
    int32_t numOutgoing = 0;
    TavoConnection* incoming = nullptr;
    int32_t numIncoming = 0;
};

/** The user data of a node track or a connection track. */
struct TavoGraph
{
    TavoTrack* track = nullptr;
    TavoHashTable elementIndex; // from element to frame; rebuilt when it is needed and out of date
    std::atomic<bool> indexValid{false};
    std::mutex indexMutex;
    int32_t count = 0;            // nodes or connections
    TavoGraph* partner = nullptr; // the graph of the other kind
    TavoRwLock lock;
};

/** Registers the extra types "node" and "connection", once. */
void tavoGraph_registerTypes();

/** Locks the graph of a node track and its partner, and answers the former. With a connection track, the two
    tracks must be bound to each other, or both free: then they are bound. Otherwise answers NULL and locks
    nothing. Edit neither track while holding the locks. */
TavoGraph* tavoGraph_lockRead(TavoTrack* nodes, TavoTrack* connections);
TavoGraph* tavoGraph_lockWrite(TavoTrack* nodes, TavoTrack* connections);
void tavoGraph_unlock(TavoGraph* graph);

/** Binds a track to the partner of the one whose place it takes, if both hold graphs of one kind. */
void tavoGraph_takePartner(TavoTrack* track, TavoTrack* old);

// For callers that hold these locks. `graph` is always that of the nodes. A missing graph or frame answers
// NULL or -1.
TavoNode* tavoGraph_getNode(const TavoGraph* graph, int i);
int tavoGraph_getNodeIndex(TavoGraph* graph, const TavoNode* node);
TavoConnection* tavoGraph_getConnection(const TavoGraph* graph, int i);
int tavoGraph_getConnectionIndex(TavoGraph* graph, const TavoConnection* connection);
