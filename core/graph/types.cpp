// The extra types "node" and "connection": their registration, and how elements come and go with the frames
// of their tracks.

#include "core/graph/types.h"

#include "core/graph/edit.h"
#include "core/track/extraTypes.h"
#include "core/track/listeners.h"

#include <algorithm>
#include <memory>
#include <new>
#include <span>
#include <type_traits>
#include <utility>

namespace {

// Ties a TavoGraph, and the elements in its frames, to the life of a track. Registration hands two
// tables of callbacks to the track core; createGraph attaches the graph and a listener,
// shiftElements opens and closes frames, and freeGraph takes it all down. The templates serve
// nodes and connections alike, and the letGo overloads hold the difference: an element leaves the
// links of the graph before its memory goes.
int nodeType = -1;
int connectionType = -1;

void trackChanged(void* graph, TavoTrack*, int, int, uint32_t flags)
{
    // Compares the whole value, not single bits, so only a change of just info or just timing
    // leaves the index valid.
    if (flags != TavoTrackInfoChanged && flags != TavoTrackTimingChanged)
        static_cast<TavoGraph*>(graph)->indexValid = false;
}

void createGraph(void** userData, TavoTrack* track)
{
    auto graph = std::unique_ptr<TavoGraph>(new (std::nothrow) TavoGraph);
    // On either failure `*userData` stays untouched and the graph is freed here. The listener
    // comes later, so there is none to remove.
    if (!graph || !tavoHash_init(&graph->elementIndex, 2)) return;
    graph->track = track;
    tavoTrack_addListener(track, graph.get(), trackChanged);
    *userData = graph.release();
}

template <typename Element>
void freeGraph(void* userData)
{
    auto* graph = static_cast<TavoGraph*>(userData);
    if (!graph) return;
    tavoGraph_unbind(graph);
    tavoTrack_removeListener(graph->track, graph);
    // Covers the whole storage and not just `count` frames, since elements may also lie behind
    // them.
    const int64_t elements = tavoTrack_storageFrames(graph->track) * graph->track->extraPerFrame;
    for (void* element : std::span(graph->track->extra, size_t(elements)))
        delete static_cast<Element*>(element);
    tavoHash_deinit(&graph->elementIndex);
    delete graph;
}

void letGo(TavoNode* node)
{
    if (node) tavoGraph_discardConnections(node);
    delete node;
}

void letGo(TavoConnection* connection)
{
    if (connection) tavoGraph_unlinkConnection(connection);
    delete connection;
}

template <typename Element>
void letGo(void** first, void** last)
{
    // Empties the slot before its element goes, so that it can't point to a deleted one.
    for (; first < last; ++first) letGo(static_cast<Element*>(std::exchange(*first, nullptr)));
}

template <typename Element>
void shiftElements(void* userData, void** elements, int from, int delta, int)
{
    auto* graph = static_cast<TavoGraph*>(userData);
    if (!graph) return;
    TavoGraphEdit edit(graph);
    const int end = std::max(graph->count, from);
    if (delta > 0) {
        letGo<Element>(elements + end, elements + end + delta); // elements that a ring or a copy left there
        std::move_backward(elements + from, elements + end, elements + end + delta);
        std::generate_n(elements + from, delta, [] { return new (std::nothrow) Element; });
    } else {
        // With `count` 5, `from` 3 and `delta` -2, slots 1 and 2 are let go, the elements of 3 and
        // 4 move down into them, slots 3 and 4 become null and `count` becomes 3.
        letGo<Element>(elements + from + delta, elements + from);
        std::fill(std::move(elements + from, elements + end, elements + from + delta), elements + end,
                  nullptr);
    }
    graph->count = end + delta;
    graph->indexValid = false;
    // Letting go of nodes discards connections that live in the partner, so the change has to be
    // ended there too.
    if constexpr (std::is_same_v<Element, TavoNode>) tavoGraph_commitConnections(graph->partner);
}

constexpr TavoExtraTypeCallbacks nodeCallbacks{
    .createUserData = createGraph,
    .freeUserData = freeGraph<TavoNode>,
    .copyUserData = nullptr,
    .unused = nullptr,
    .message = tavoGraph_nodeMessage,
    .initElements = nullptr,
    .freeElements = nullptr,
    .shiftElements = shiftElements<TavoNode>,
    .moveElements = nullptr,
    .copyElements = tavoGraph_nodeCopy,
    .elementToText = tavoGraph_nodeToText,
    .elementFromText = tavoGraph_nodeFromText,
};

constexpr TavoExtraTypeCallbacks connectionCallbacks{
    .createUserData = createGraph,
    .freeUserData = freeGraph<TavoConnection>,
    .copyUserData = nullptr,
    .unused = nullptr,
    .message = tavoGraph_connectionMessage,
    .initElements = nullptr,
    .freeElements = nullptr,
    .shiftElements = shiftElements<TavoConnection>,
    .moveElements = nullptr,
    .copyElements = tavoGraph_connectionCopy,
    .elementToText = tavoGraph_connectionToText,
    .elementFromText = tavoGraph_connectionFromText,
};

}

void tavoGraph_registerTypes()
{
    if (nodeType >= 0) return;
    nodeType = tavoType_add(gensym("node"), &nodeCallbacks, sizeof nodeCallbacks);
    connectionType = tavoType_add(gensym("connection"), &connectionCallbacks, sizeof connectionCallbacks);
}

bool tavoGraph_isNodeTrack(const TavoTrack* track)
{
    // A track whose graph couldn't be made doesn't count, so callers may use the user data as a
    // graph.
    return track && track->extraType == nodeType && track->extraUserData;
}

bool tavoGraph_isConnectionTrack(const TavoTrack* track)
{
    return track && track->extraType == connectionType && track->extraUserData;
}
