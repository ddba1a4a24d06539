// Locking, binding and linking graphs.
//
// Each thread keeps a chain of its open edits, the innermost first. An edit that finds a graph in that chain
// takes no lock for it. `partner` changes only while both graphs are locked, so either lock is enough to read
// it. A discarded connection has no links any more, but keeps its frame until tavoGraph_removeDiscarded.

#include "core/graph/nodes.h"

#include "core/graph/edit.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <sched.h>

#include <utility>

namespace {

// Keeps the links between nodes and connections consistent while their two tracks are locked,
// bound, edited and released. Connections have two forms: bound ones point to their nodes and
// stand in the nodes' lists, unbound ones hold frame numbers, and binding and unbinding translate
// between the two. Lookups from element to frame go through a hash table that is rebuilt on
// demand. Editing functions rely on the caller's TavoGraphEdit; those that bind or unbind open
// their own.
thread_local TavoGraphEdit* innermostEdit = nullptr;

// The caller holds indexMutex. Frames without an element are entered too, but
// tavoGraph_getElementIndex turns NULL away before it looks anything up.
void rebuildIndex(TavoGraph* graph)
{
    tavoHash_clear(&graph->elementIndex);
    for (int i = 0; i < graph->count; ++i)
        tavoHash_put(&graph->elementIndex, tavoAtom_fromObj(tavoGraph_element<void>(graph, i)),
                     tavoAtom_fromLong(i));
    graph->indexValid = true;
}

// A connection stands in two linked lists. `next` is the member that links the one that is meant.
using Link = TavoConnection* TavoConnection::*;

// The new connection becomes the head, so lists run from the latest to the oldest. One function
// serves both lists, as `next` selects the member to chain through.
void pushFront(TavoConnection** list, int32_t* count, TavoConnection* connection, Link next)
{
    connection->*next = *list;
    *list = connection;
    ++*count;
}

// The connection must be in the list, as the walk has no other end. `list` moves along the
// addresses of the links, so the head needs no special case: to take B out of A, B, C, it stops at
// A's link and points that to C.
void takeOut(TavoConnection** list, int32_t* count, TavoConnection* connection, Link next)
{
    while (*list != connection) list = &((*list)->*next);
    *list = connection->*next;
    connection->*next = nullptr;
    --*count;
}

}

// Locks

TavoGraphEdit::TavoGraphEdit(TavoGraph* graph) : outer(innermostEdit)
{
    // `locked` is still empty here, so the search in holds finds only outer edits, not this one.
    innermostEdit = this;
    // Both entries of `locked` stay NULL then, and the destructor releases nothing: the outer edit
    // keeps its locks.
    if (holds(graph)) return;
    locked[0] = graph;
    graph->lock.lockWrite();
    if (tavoGraph_isNodeTrack(graph->track)) {
        if ((locked[1] = graph->partner)) locked[1]->lock.lockWrite();
        return;
    }
    // The lock of the nodes must come first, but this is the graph of the connections. The nodes' graph can't
    // be freed while this lock is held, so it is safe to try its lock, and to release this one when another
    // thread has it.
    while (graph->partner && !graph->partner->lock.tryLockWrite()) {
        // While the lock is released, another thread may bind or unbind this graph, so the loop
        // condition reads `partner` afresh after each new lock.
        graph->lock.unlock();
        sched_yield();
        graph->lock.lockWrite();
    }
    // Either NULL, or the graph whose lock the loop has just obtained.
    locked[1] = graph->partner;
}

TavoGraphEdit::TavoGraphEdit(TavoGraph* nodes, TavoGraph* connections)
    : locked{nodes, connections}, outer(innermostEdit)
{
    // This constructor doesn't ask holds, so the thread must not have either graph locked yet.
    innermostEdit = this;
    nodes->lock.lockWrite();
    connections->lock.lockWrite();
}

TavoGraphEdit::~TavoGraphEdit()
{
    for (TavoGraph* graph : {locked[1], locked[0]})
        if (graph) graph->lock.unlock();
    // Restoring the outer edit requires that edits end in the reverse order of their start, on the
    // same thread, as local variables do.
    innermostEdit = outer;
}

bool TavoGraphEdit::holds(const TavoGraph* graph)
{
    for (const TavoGraphEdit* edit = innermostEdit; edit; edit = edit->outer)
        if (edit->locked[0] == graph || edit->locked[1] == graph) return true;
    return false;
}

// When this thread edits the graph, `locked` stays NULL, and neither the constructor nor the
// destructor touches the lock.
TavoGraphRead::TavoGraphRead(TavoGraph* graph) : locked(TavoGraphEdit::holds(graph) ? nullptr : graph)
{
    if (locked) locked->lock.lockRead();
}

TavoGraphRead::~TavoGraphRead()
{
    if (locked) locked->lock.unlock();
}

namespace {

/** Locks the graphs of a pair. `lock` is the function that takes a lock for reading or writing. */
TavoGraph* lockGraph(TavoTrack* nodeTrack, TavoTrack* connectionTrack, void (TavoRwLock::*lock)())
{
    if (!tavoGraph_isNodeTrack(nodeTrack)) return nullptr;
    auto* nodes = static_cast<TavoGraph*>(nodeTrack->extraUserData);
    TavoGraph* wanted = tavoGraph_isConnectionTrack(connectionTrack)
                            ? static_cast<TavoGraph*>(connectionTrack->extraUserData)
                            : nullptr;
    (nodes->lock.*lock)();
    // Binding needs both write locks, so the lock on the nodes is given up for it. Another thread
    // may bind either graph meanwhile; therefore the result is ignored and the partner compared
    // again below.
    if (wanted && !nodes->partner) {
        nodes->lock.unlock();
        tavoGraph_bind(nodes, wanted);
        (nodes->lock.*lock)();
    }
    if (wanted && nodes->partner != wanted) {
        nodes->lock.unlock();
        return nullptr;
    }
    // Without a wanted track, whatever partner there is gets locked, after the nodes as the lock
    // order demands.
    if (nodes->partner) (nodes->partner->lock.*lock)();
    return nodes;
}

}

TavoGraph* tavoGraph_lockRead(TavoTrack* nodes, TavoTrack* connections)
{
    return lockGraph(nodes, connections, &TavoRwLock::lockRead);
}

TavoGraph* tavoGraph_lockWrite(TavoTrack* nodes, TavoTrack* connections)
{
    return lockGraph(nodes, connections, &TavoRwLock::lockWrite);
}

void tavoGraph_unlock(TavoGraph* graph)
{
    // The partner goes first, because `graph->partner` may be read only while a lock of the pair
    // is held.
    if (graph->partner) graph->partner->lock.unlock();
    graph->lock.unlock();
}

// Elements

int tavoGraph_getElementIndex(TavoGraph* graph, const void* element)
{
    if (!graph || !element) return -1;
    // Threads that share the read lock may get here together, and the first one rebuilds the
    // table; the mutex keeps the others out meanwhile.
    std::lock_guard guard(graph->indexMutex);
    if (!graph->indexValid) rebuildIndex(graph);
    t_atom frame;
    const t_atom key = tavoAtom_fromObj(const_cast<void*>(element));
    return tavoHash_get(&graph->elementIndex, key, &frame) ? int(atom_getlong(&frame)) : -1;
}

TavoConnectionEnds tavoGraph_getConnectionEnds(const TavoGraph* connections, const TavoConnection* connection)
{
    // A bound connection that isn't linked has NULL nodes, which gives -1 for both ends.
    if (!connections->partner) return {connection->fromIndex, connection->toIndex};
    return {tavoGraph_getElementIndex(connections->partner, connection->from),
            tavoGraph_getElementIndex(connections->partner, connection->to)};
}

TavoNode* tavoGraph_getNode(const TavoGraph* graph, int i)
{
    return tavoGraph_element<TavoNode>(graph, i);
}

int tavoGraph_getNodeIndex(TavoGraph* graph, const TavoNode* node)
{
    return tavoGraph_getElementIndex(graph, node);
}

TavoConnection* tavoGraph_getConnection(const TavoGraph* graph, int i)
{
    // `graph` is that of the nodes, so connections are looked up in its partner; without one the
    // answer is NULL.
    return graph ? tavoGraph_element<TavoConnection>(graph->partner, i) : nullptr;
}

int tavoGraph_getConnectionIndex(TavoGraph* graph, const TavoConnection* connection)
{
    return graph ? tavoGraph_getElementIndex(graph->partner, connection) : -1;
}

// Binding

bool tavoGraph_bind(TavoGraph* nodes, TavoGraph* connections)
{
    TavoGraphEdit edit(nodes, connections);
    if (nodes->partner || connections->partner) return false;
    // Both partners must be set before the loop, since relinking finds the nodes through
    // `connections->partner`.
    nodes->partner = connections;
    connections->partner = nodes;
    // Remembered frames 2 and 5 become pointers to the nodes there. A connection whose frames hold
    // no nodes, or that repeats an earlier link, stays unlinked with -1 at both ends.
    for (int i = 0; i < connections->count; ++i) {
        auto* connection = tavoGraph_element<TavoConnection>(connections, i);
        if (connection)
            tavoGraph_relinkConnection(connections, connection, connection->fromIndex, connection->toIndex);
    }
    return true;
}

void tavoGraph_unbind(TavoGraph* graph)
{
    TavoGraphEdit edit(graph);
    if (!graph->partner) return;
    TavoGraph* connections = tavoGraph_isNodeTrack(graph->track) ? graph->partner : graph;
    for (int i = 0; i < connections->count; ++i) {
        auto* connection = tavoGraph_element<TavoConnection>(connections, i);
        if (!connection) continue;
        // The ends must be read before unlinking clears the pointers, and while the partner is
        // still set, or the stale frame numbers would be answered.
        const TavoConnectionEnds ends = tavoGraph_getConnectionEnds(connections, connection);
        tavoGraph_unlinkConnection(connection);
        connection->fromIndex = ends.from;
        connection->toIndex = ends.to;
    }
    // The right assignment runs first, while `graph->partner` still leads to the other graph.
    graph->partner = graph->partner->partner = nullptr;
}

void tavoGraph_takePartner(TavoTrack* track, TavoTrack* old)
{
    const bool areNodes = tavoGraph_isNodeTrack(track) && tavoGraph_isNodeTrack(old);
    if (!areNodes && !(tavoGraph_isConnectionTrack(track) && tavoGraph_isConnectionTrack(old))) return;
    auto* graph = static_cast<TavoGraph*>(track->extraUserData);
    auto* oldGraph = static_cast<TavoGraph*>(old->extraUserData);
    TavoGraph* partner = oldGraph->partner;
    if (!partner) return;
    // Unbinding comes first, as tavoGraph_bind refuses a bound partner. It also turns links into
    // frame numbers, so when a node track is replaced, the connections link the new nodes of the
    // same frames.
    tavoGraph_unbind(oldGraph);
    tavoGraph_bind(areNodes ? graph : partner, areNodes ? partner : graph);
}

// Links

TavoConnection* tavoGraph_findConnection(const TavoNode* from, const TavoNode* to)
{
    TavoConnection* connection = from->outgoing;
    while (connection && connection->to != to) connection = connection->nextOutgoing;
    return connection;
}

bool tavoGraph_linkConnection(TavoConnection* connection, TavoNode* from, TavoNode* to)
{
    // On failure the connection is left untouched. It must be unlinked beforehand, or it would
    // stay in its old lists. A node may link to itself and then has the connection in both of its
    // lists.
    if (!from || !to || tavoGraph_findConnection(from, to)) return false;
    connection->from = from;
    connection->to = to;
    connection->fromIndex = connection->toIndex = -1;
    pushFront(&from->outgoing, &from->numOutgoing, connection, &TavoConnection::nextOutgoing);
    pushFront(&to->incoming, &to->numIncoming, connection, &TavoConnection::nextIncoming);
    return true;
}

void tavoGraph_unlinkConnection(TavoConnection* connection)
{
    // Does nothing for a connection without links, so repeating it does no harm. The frame numbers
    // aren't filled in here; tavoGraph_unbind does that itself.
    TavoNode* from = std::exchange(connection->from, nullptr);
    TavoNode* to = std::exchange(connection->to, nullptr);
    if (from) takeOut(&from->outgoing, &from->numOutgoing, connection, &TavoConnection::nextOutgoing);
    if (to) takeOut(&to->incoming, &to->numIncoming, connection, &TavoConnection::nextIncoming);
}

void tavoGraph_relinkConnection(TavoGraph* connections, TavoConnection* connection, int from, int to)
{
    // Unlinking first keeps the connection's own old link from counting as a duplicate when the
    // ends stay the same.
    tavoGraph_unlinkConnection(connection);
    // Frames are remembered in pairs or not at all: 3 and -1 are stored as -1 and -1.
    const bool known = !connections->partner && from >= 0 && to >= 0;
    connection->fromIndex = known ? from : -1;
    connection->toIndex = known ? to : -1;
    // Without a partner both nodes are NULL and nothing is linked, so just the frame numbers
    // remain.
    tavoGraph_linkConnection(connection, tavoGraph_getNode(connections->partner, from),
                             tavoGraph_getNode(connections->partner, to));
}

void tavoGraph_connect(TavoGraph* connections, TavoNode* from, TavoNode* to)
{
    // Read before appending, since the new frame takes this index: with a pending size of 4, the
    // connection is at frame 4.
    const int at = connections->track->pendingSize;
    if (tavoGraph_findConnection(from, to) || tavoTrack_appendFrames(connections->track, 1) < 1) return;
    if (auto* connection = tavoGraph_element<TavoConnection>(connections, at))
        tavoGraph_linkConnection(connection, from, to);
}

void tavoGraph_discardConnection(TavoConnection* connection)
{
    tavoGraph_unlinkConnection(connection);
    connection->discarded = true;
}

// Each call takes the head off its list, which ends the loops. A connection from the node to
// itself leaves both lists in the first one.
void tavoGraph_discardConnections(TavoNode* node)
{
    while (node->outgoing) tavoGraph_discardConnection(node->outgoing);
    while (node->incoming) tavoGraph_discardConnection(node->incoming);
}

void tavoGraph_removeDiscarded(TavoGraph* connections)
{
    const auto isDiscarded = [=](int i) {
        const auto* connection = tavoGraph_element<TavoConnection>(connections, i);
        return connection && connection->discarded;
    };
    // Going from the back keeps the frames still to be tested in place, and neighbours go in one
    // call. With frames 1, 2 and 4 of five discarded, frame 4 is removed first, then 1 and 2
    // together.
    for (int last = connections->count; last > 0; --last) {
        int first = last;
        while (first > 0 && isDiscarded(first - 1)) --first;
        if (first == last) continue;
        tavoTrack_removeFrames(connections->track, first, last - first, 0.0);
        // The loop's decrement turns this into `first`, where the search goes on.
        last = first + 1;
    }
}

void tavoGraph_commitConnections(TavoGraph* connections)
{
    // Callers may pass the partner of an unbound graph.
    if (!connections) return;
    tavoGraph_removeDiscarded(connections);
    if (connections->track->changedFlags) tavoTrack_changed(connections->track);
}
