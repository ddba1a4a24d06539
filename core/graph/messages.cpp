// Messages to node and connection tracks.

#include "core/container/record.h"
#include "core/graph/edit.h"
#include "core/graph/types.h"
#include "core/support/atomValues.h"
#include "core/track/listeners.h"

#include <algorithm>
#include <cstring>
#include <optional>
#include <span>

namespace {

// Looks up a message by name in the table for the kind of track and calls its body with the graph
// and the arguments, which name nodes and connections by frame number. Bodies that work on
// elements open a TavoGraphEdit before they turn a frame number into a pointer, so the pointer
// holds until they end. Connections are changed through the partner graph. Binding instead holds
// the container's lock while it finds the other track, and leaves the graphs' locks to
// tavoGraph_bind and tavoGraph_unbind.
enum MessageResult : long
{
    Done = 0,
    NoGraph = -1,
    BadArgument = -2
};

using Arguments = std::span<const t_atom>;

/** The element that an argument names by its frame, or NULL. */
template <typename Element>
Element* elementOf(const TavoGraph* graph, Arguments arguments, size_t i)
{
    // A missing argument or one that is no number ends here; a frame number out of range gives
    // NULL in tavoGraph_element.
    if (i >= arguments.size() || !tavoAtom_isNumber(arguments[i])) return nullptr;
    return tavoGraph_element<Element>(graph, tavoAtom_getInt(arguments[i]));
}

template <typename Element>
long setLabel(TavoGraph* graph, Arguments arguments)
{
    TavoGraphEdit edit(graph);
    auto* element = elementOf<Element>(graph, arguments, 0);
    if (!element || arguments.size() < 2 || arguments[1].a_type != A_SYM) return BadArgument;
    element->label = atom_getsym(&arguments[1]);
    return Done;
}

long connect(TavoGraph* graph, Arguments arguments)
{
    TavoGraphEdit edit(graph);
    if (!graph->partner) return NoGraph;
    auto* from = elementOf<TavoNode>(graph, arguments, 0);
    if (!from) return BadArgument;
    // Targets that name no node are skipped, and connected pairs stay as they are: in a graph of
    // three unconnected nodes, 0 1 1 9 adds a single connection, from 0 to 1.
    for (size_t i = 1; i < arguments.size(); ++i)
        if (auto* to = elementOf<TavoNode>(graph, arguments, i)) tavoGraph_connect(graph->partner, from, to);
    tavoGraph_commitConnections(graph->partner);
    return Done;
}

long disconnect(TavoGraph* graph, Arguments arguments)
{
    TavoGraphEdit edit(graph);
    // Unlike connect, this succeeds without a partner, since there is nothing to take away.
    if (!graph->partner) return Done;
    // Without a number in front, the whole connection track is emptied. A single frame takes away
    // what leaves or enters that node, while 0 1 2 takes away 0 to 1 and 0 to 2 but not the
    // connections back to 0.
    if (arguments.empty() || !tavoAtom_isNumber(arguments[0])) {
        tavoTrack_clear(graph->partner->track);
        tavoTrack_changed(graph->partner->track);
        return Done;
    }
    auto* from = elementOf<TavoNode>(graph, arguments, 0);
    if (!from) return BadArgument;
    if (arguments.size() == 1) tavoGraph_discardConnections(from);
    for (size_t i = 1; i < arguments.size(); ++i) {
        const auto* to = elementOf<TavoNode>(graph, arguments, i);
        if (auto* connection = to ? tavoGraph_findConnection(from, to) : nullptr)
            tavoGraph_discardConnection(connection);
    }
    tavoGraph_commitConnections(graph->partner);
    return Done;
}

/** The track index that an argument names; a number may name none. */
std::optional<int> trackIndexOf(const TavoContainer* container, const t_atom& argument)
{
    // Passed on unchecked, even when negative, so the caller must test the track that it gets.
    if (tavoAtom_isNumber(argument)) return tavoAtom_getInt(argument);
    const int index =
        argument.a_type == A_SYM ? tavoContainer_getTrackIndex(container, atom_getsym(&argument)) : -1;
    return index < 0 ? std::nullopt : std::optional(index);
}

long bind(TavoGraph* graph, Arguments arguments)
{
    TavoTrack* track = graph->track;
    if (!track->owner || track->bufferIndex < 0 || track->trackIndex < 0) return NoGraph;
    // No TavoGraphEdit may be open here: tavoGraph_bind takes both graph locks without asking
    // whether this thread has them.
    TavoReadGuard guard(track->owner->lock);
    if (arguments.empty()) {
        tavoGraph_unbind(graph);
        return Done;
    }
    const std::optional<int> index = trackIndexOf(track->owner, arguments[0]);
    if (!index) return BadArgument;
    const TavoTrack* other = tavoContainer_getTrack(track->owner, track->bufferIndex, *index);
    if (!tavoGraph_isConnectionTrack(other)) return Done;
    // When either graph is bound already, the old binding stays, no change is reported and the
    // answer is still Done.
    if (tavoGraph_bind(graph, static_cast<TavoGraph*>(other->extraUserData)))
        tavoTrack_changedWithFlags(track, TavoTrackTimingChanged);
    return Done;
}

struct Message
{
    const char* name;
    // run rejects a missing graph, so a body uses its graph unchecked.
    long (*body)(TavoGraph* graph, Arguments arguments);
};

constexpr Message nodeMessages[] = {
    {"label", setLabel<TavoNode>},
    {"connect", connect},
    {"disconnect", disconnect},
    {"bind", bind},
};

constexpr Message connectionMessages[] = {
    {"label", setLabel<TavoConnection>},
};

/** Runs a message by its name; others do nothing. */
long run(std::span<const Message> messages, void* userData, t_symbol* selector, int argc, const t_atom* argv)
{
    if (!userData) return NoGraph;
    // An unknown name falls through to Done. A negative argc counts as zero, since as size_t it
    // would become a huge length.
    for (const Message& message : messages)
        if (std::strcmp(message.name, selector->s_name) == 0)
            return message.body(static_cast<TavoGraph*>(userData), {argv, size_t(std::max(argc, 0))});
    return Done;
}

}

long tavoGraph_nodeMessage(void* userData, t_symbol* selector, int argc, t_atom* argv)
{
    return run(nodeMessages, userData, selector, argc, argv);
}

long tavoGraph_connectionMessage(void* userData, t_symbol* selector, int argc, t_atom* argv)
{
    return run(connectionMessages, userData, selector, argc, argv);
}
