// Copying nodes and connections between tracks and within a track.
//
// The content of the source is read completely before anything is written, since the source may be the same
// track, or one that another thread edits. Copying nodes also copies the connections between them. Copied
// connections link the nodes of the same frames as before.

#include "core/graph/edit.h"
#include "core/graph/types.h"

#include <algorithm>
#include <new>
#include <span>
#include <unordered_map>
#include <vector>

namespace {

/** Makes the missing elements at the places that a copy overwrites: it may reach behind the last frame, and
    the track then grows. Without a source the elements are only cleared, and the track doesn't grow. */
template <typename Element>
void prepareCopy(TavoGraph* graph, void** elements, int index, int count, bool hasSource)
{
    for (void*& element : std::span(elements, size_t(count)))
        if (!element) element = new (std::nothrow) Element;
    if (hasSource) graph->count = std::max(graph->count, index + count);
    graph->indexValid = false;
}

struct NodeCopy
{
    t_symbol* label = nullptr;
    std::vector<int> targets; // indices among the copied nodes, the oldest connection first
};

std::vector<NodeCopy> noteNodes(TavoGraph* graph, void** elements, int count)
{
    std::vector<NodeCopy> copies(static_cast<size_t>(count));
    if (!graph || !elements) return copies;
    TavoGraphRead read(graph);
    std::unordered_map<const void*, int> places;
    for (int i = 0; i < count; ++i) places[elements[i]] = i;
    for (int i = 0; i < count; ++i) {
        const auto* node = static_cast<TavoNode*>(elements[i]);
        if (!node) continue;
        NodeCopy& copy = copies[size_t(i)];
        copy.label = node->label;
        for (auto* connection = node->outgoing; connection; connection = connection->nextOutgoing)
            if (const auto place = places.find(connection->to); place != places.end())
                copy.targets.push_back(place->second);
        std::ranges::reverse(copy.targets);
    }
    return copies;
}

struct ConnectionCopy
{
    t_symbol* label = nullptr;
    TavoConnectionEnds ends;
};

std::vector<ConnectionCopy> noteConnections(TavoGraph* graph, void** elements, int count)
{
    std::vector<ConnectionCopy> copies(static_cast<size_t>(count));
    if (!graph || !elements) return copies;
    TavoGraphRead read(graph);
    for (int i = 0; i < count; ++i)
        if (const auto* connection = static_cast<TavoConnection*>(elements[i]))
            copies[size_t(i)] = {connection->label, tavoGraph_getConnectionEnds(graph, connection)};
    return copies;
}

}

void tavoGraph_nodeCopy(void* dstData, void** dst, int dstIndex, void* srcData, void** src, int, int count)
{
    auto* graph = static_cast<TavoGraph*>(dstData);
    if (!graph || count < 1) return;
    const std::vector<NodeCopy> copies = noteNodes(static_cast<TavoGraph*>(srcData), src, count);

    TavoGraphEdit edit(graph);
    prepareCopy<TavoNode>(graph, dst, dstIndex, count, src);
    const auto node = [dst](int i) { return static_cast<TavoNode*>(dst[i]); };
    for (int i = 0; i < count; ++i) {
        if (!node(i)) continue;
        tavoGraph_discardConnections(node(i));
        node(i)->label = copies[size_t(i)].label;
    }
    if (!graph->partner) return;
    tavoGraph_removeDiscarded(graph->partner);
    for (int i = 0; i < count; ++i)
        for (int target : copies[size_t(i)].targets)
            if (node(i) && node(target)) tavoGraph_connect(graph->partner, node(i), node(target));
    tavoGraph_commitConnections(graph->partner);
}

void tavoGraph_connectionCopy(void* dstData, void** dst, int dstIndex, void* srcData, void** src, int,
                              int count)
{
    auto* graph = static_cast<TavoGraph*>(dstData);
    if (!graph || count < 1) return;
    const std::vector<ConnectionCopy> copies = noteConnections(static_cast<TavoGraph*>(srcData), src, count);

    TavoGraphEdit edit(graph);
    prepareCopy<TavoConnection>(graph, dst, dstIndex, count, src);
    for (int i = 0; i < count; ++i) {
        auto* connection = static_cast<TavoConnection*>(dst[i]);
        if (!connection) continue;
        const ConnectionCopy& copy = copies[size_t(i)];
        connection->label = copy.label;
        tavoGraph_relinkConnection(graph, connection, copy.ends.from, copy.ends.to);
    }
}
