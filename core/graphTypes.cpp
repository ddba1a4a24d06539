// The extra types "node" and "connection": what the track core calls when it makes, opens, closes, copies,
// writes and reads elements, and the messages that users send to a track of these types.

#include "core/atomValues.h"
#include "core/container.h"
#include "core/extraTypes.h"
#include "core/graph.h"
#include "core/graphEdit.h"
#include "core/trackListeners.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <new>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace {

// Lets the track core handle graph elements through two tables of callbacks, one per type. A node
// track and a connection track each have a TavoGraph as user data; `partner` leads from one to the
// other once they are bound, and changes of nodes reach the connections through it. Callbacks that
// edit elements hold a TavoGraphEdit meanwhile. Connections are first discarded and later removed
// from their track together, which commitConnections completes. Copies and texts name nodes by
// number, since a pointer means nothing in another track. tavoGraph_registerTypes has to run
// before any message is recognised.
constexpr size_t maxTargets = 256; // that a node's text may list

int nodeType = -1;
int connectionType = -1;

// Symbols that nodeMessage and connectionMessage compare by pointer. That works because gensym
// gives the same pointer for the same name.
struct
{
    t_symbol *label, *connect, *disconnect, *bind;
} messages;

// Also the result of reading a text. A selector that a track doesn't know counts as Done, not as
// an error.
enum MessageResult : long
{
    Done = 0,
    NoGraph = -1,
    BadArgument = -2
};

TavoGraph* asGraph(void* userData)
{
    return static_cast<TavoGraph*>(userData);
}

// Life

void trackChanged(void* graph, TavoTrack*, int, int, uint32_t flags)
{
    // The flags are compared as a whole: if timing changed together with something else, the index
    // is voided as well.
    if (flags != TavoTrackInfoChanged && flags != TavoTrackTimingChanged) asGraph(graph)->indexValid = false;
}

void createGraph(void** userData, TavoTrack* track)
{
    auto graph = std::unique_ptr<TavoGraph>(new (std::nothrow) TavoGraph);
    // Until the index exists nothing outside knows the graph, so returning here needs no clean-up
    // beyond the unique_ptr.
    if (!graph || !tavoHash_init(&graph->elementIndex, 2)) return;
    graph->track = track;
    tavoTrack_addListener(track, graph.get(), trackChanged);
    *userData = graph.release();
}

template <typename Element>
void freeGraph(void* userData)
{
    TavoGraph* graph = asGraph(userData);
    if (!graph) return;
    // Unbinding comes first, while the elements of this graph still exist, and the listener goes
    // before the graph that it is registered with.
    tavoGraph_unbind(graph);
    tavoTrack_removeListener(graph->track, graph);
    // Elements can lie behind `count`, for instance where a ring left them, so every slot of the
    // storage is visited. Empty slots are harmless to delete.
    const int64_t elements = tavoTrack_storageFrames(graph->track) * graph->track->extraPerFrame;
    for (void* element : std::span(graph->track->extra, size_t(elements)))
        delete static_cast<Element*>(element);
    tavoHash_deinit(&graph->elementIndex);
    delete graph;
}

/** Ends changes of connections that a change of nodes brought along. */
void commitConnections(TavoGraph* connections)
{
    if (!connections) return;
    tavoGraph_removeDiscarded(connections);
    // A change of nodes that touched no connection leaves no flags, and then the connection track
    // announces nothing.
    if (connections->track->changedFlags) tavoTrack_changed(connections->track);
}

// Opening and closing elements

void letGo(TavoNode* node)
{
    // The connections have to let go while the node still exists, or they would keep a pointer to
    // freed memory. They stay in the partner's track, marked, until removeDiscarded takes them
    // out.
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
    // The cast picks the overload for the type of element. An empty or reversed range does
    // nothing.
    for (; first < last; ++first) letGo(static_cast<Element*>(std::exchange(*first, nullptr)));
}

// Opens `delta` frames at `from`, or closes the `-delta` frames before `from`. With `count` 5,
// `from` 2 and `delta` 2, slots 5 and 6 are cleared, the elements of 2 to 4 move to 4 to 6, new
// ones fill 2 and 3, and `count` becomes 7.
template <typename Element>
void shiftElements(void* userData, void** elements, int from, int delta, int)
{
    TavoGraph* graph = asGraph(userData);
    if (!graph) return;
    TavoGraphEdit edit(graph);
    // `from` may lie behind the last counted frame. With `count` 2 and `from` 4, `end` is 4, so
    // nothing moves and the range to move can't be reversed.
    const int end = std::max(graph->count, from);
    if (delta > 0) {
        // The move below overwrites these slots, and any element still in them would leak.
        letGo<Element>(elements + end, elements + end + delta); // what a ring left there
        // Source and target overlap with the target higher up, so the last element has to move
        // first. The old pointers left at `from` are overwritten by the new elements.
        std::move_backward(elements + from, elements + end, elements + end + delta);
        std::generate_n(elements + from, delta, [] { return new (std::nothrow) Element; });
    } else {
        letGo<Element>(elements + from + delta, elements + from);
        // std::move returns the end of what it moved. The slots from there on still hold pointers
        // that now also stand further down, and freeGraph would delete those elements twice.
        std::fill(std::move(elements + from, elements + end, elements + from + delta), elements + end,
                  nullptr);
    }
    graph->count = end + delta;
    graph->indexValid = false;
    if constexpr (std::is_same_v<Element, TavoNode>) commitConnections(graph->partner);
}

// Copying. What the source holds is noted first: it may be the same track, or the partner of another thread.

/** Elements that a copy reaches exist, also where none was opened. */
template <typename Element>
void prepareCopy(TavoGraph* graph, void** elements, int index, int count)
{
    // `elements` already points to the first frame of the copy; `index` only serves the count. If
    // memory runs out a slot stays null, which is why the callers test each element again.
    for (void*& element : std::span(elements, size_t(count)))
        if (!element) element = new (std::nothrow) Element;
    // With `count` 5, `index` 6, four copied frames and a capacity of 8, the result is 8 and not
    // 10. Copying into frames that exist already doesn't lower the count.
    graph->count = std::min(std::max(graph->count, index + count), graph->track->capacity);
    graph->indexValid = false;
}

struct NodeCopy
{
    t_symbol* label = nullptr;
    std::vector<int> targets; // among the copied nodes, the oldest connection first
};

// Notes labels and the connections among the copied nodes. If nodes 3, 4 and 5 are copied and 3
// leads to 4 and 9, the first copy gets the single target 1, for 9 has no place in the copy. A
// missing source gives blank entries, which clear the labels of the destination.
std::vector<NodeCopy> noteNodes(TavoGraph* graph, void** elements, int count)
{
    std::vector<NodeCopy> copies(static_cast<size_t>(count));
    if (!graph || !elements) return copies;
    TavoGraphRead read(graph);
    // From an element to its place in the copy, so that each connection finds its target without a
    // search through all nodes.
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
        // The list of outgoing connections starts with the newest. Turned round, it lets copyNodes
        // make them in their original order.
        std::ranges::reverse(copy.targets);
    }
    return copies;
}

void copyNodes(void* dstData, void** dst, int dstIndex, void* srcData, void** src, int, int count)
{
    TavoGraph* graph = asGraph(dstData);
    if (!graph || count < 1) return;
    // The read lock of noteNodes ends with that call, before the edit begins. Source and
    // destination may be the same graph, so the two must not overlap.
    const std::vector<NodeCopy> copies = noteNodes(asGraph(srcData), src, count);

    TavoGraphEdit edit(graph);
    prepareCopy<TavoNode>(graph, dst, dstIndex, count);
    const auto node = [dst](int i) { return static_cast<TavoNode*>(dst[i]); };
    for (int i = 0; i < count; ++i) {
        if (!node(i)) continue;
        // Nodes that exist already are reused and not replaced, so their former connections have
        // to go explicitly.
        tavoGraph_discardConnections(node(i));
        node(i)->label = copies[size_t(i)].label;
    }
    // Without a partner there is no track to hold connections, and the copy consists of labels
    // alone.
    if (!graph->partner) return;
    tavoGraph_removeDiscarded(graph->partner);
    // Connecting waits until all copied nodes are cleared and labelled. In a single loop, clearing
    // a later node could take away a connection just made to it.
    for (int i = 0; i < count; ++i)
        for (int target : copies[size_t(i)].targets)
            if (node(i) && node(target)) tavoGraph_connect(graph->partner, node(i), node(target));
    commitConnections(graph->partner);
}

// An index of -1 stands for a missing node; an empty source slot gives -1 for both ends and no
// label.
struct ConnectionCopy
{
    t_symbol* label = nullptr;
    int from = -1;
    int to = -1;
};

/** A connection as its label and the frames of its nodes, linked or not. */
ConnectionCopy noteConnection(const TavoGraph* graph, const TavoConnection* connection)
{
    if (!connection) return {};
    // An unbound connection has only the frames it remembers. A bound one is looked up through its
    // nodes, since these may have moved to other frames.
    if (!graph->partner) return {connection->label, connection->fromIndex, connection->toIndex};
    return {connection->label, tavoGraph_getElementIndex(graph->partner, connection->from),
            tavoGraph_getElementIndex(graph->partner, connection->to)};
}

std::vector<ConnectionCopy> noteConnections(TavoGraph* graph, void** elements, int count)
{
    std::vector<ConnectionCopy> copies(static_cast<size_t>(count));
    if (!graph || !elements) return copies;
    TavoGraphRead read(graph);
    std::transform(elements, elements + count, copies.begin(), [=](void* element) {
        return noteConnection(graph, static_cast<TavoConnection*>(element));
    });
    return copies;
}

// Passes on the frames of the nodes as they are, unlike copyNodes, which counts from the start of
// the copy: a connection from 2 to 5 is linked to frames 2 and 5 again, wherever its own copy
// lands.
void copyConnections(void* dstData, void** dst, int dstIndex, void* srcData, void** src, int, int count)
{
    TavoGraph* graph = asGraph(dstData);
    if (!graph || count < 1) return;
    const std::vector<ConnectionCopy> copies = noteConnections(asGraph(srcData), src, count);

    TavoGraphEdit edit(graph);
    prepareCopy<TavoConnection>(graph, dst, dstIndex, count);
    for (int i = 0; i < count; ++i) {
        auto* connection = static_cast<TavoConnection*>(dst[i]);
        if (!connection) continue;
        const ConnectionCopy& copy = copies[size_t(i)];
        connection->label = copy.label;
        tavoGraph_relinkConnection(graph, connection, copy.from, copy.to);
    }
}

// Texts: the label, then the frames of nodes.

/** Writes items behind each other; one that has no room is left out, for half a number is another number. */
class TextWriter
{
public:
    // One byte is kept for the closing zero, so a size of 8 leaves room for 7 characters. With a
    // size of 0 nothing at all may be written; that holds because the items added here have at
    // least one character.
    TextWriter(char* text_, int size) : text(text_), room(size > 0 ? size_t(size) - 1 : 0)
    {
        if (size > 0) *text = 0;
    }

    void add(const std::string& item)
    {
        // What was written before stays a complete text, and a later, shorter item may still fit:
        // with room for 3, "120 " is left out but "7 " goes in.
        if (item.size() > room) return;
        // Copies the closing zero too, which the next item then overwrites.
        std::memcpy(text, item.c_str(), item.size() + 1);
        text += item.size();
        room -= item.size();
    }

    void addLabel(const t_symbol* label)
    {
        if (label && label->s_name[0]) add(std::string(label->s_name) + ' ');
    }

private:
    char* text;
    size_t room;
};

void nodeToText(void* userData, void* element, char* text, int size)
{
    // Made before the tests below, so that the caller gets an empty text and not an old one if
    // there is nothing to write.
    TextWriter writer(text, size);
    const auto* node = static_cast<TavoNode*>(element);
    if (!userData || !node) return;
    TavoGraph* graph = asGraph(userData);
    TavoGraphRead read(graph);
    writer.addLabel(node->label);
    for (auto* connection = node->outgoing; connection; connection = connection->nextOutgoing)
        writer.add(std::to_string(tavoGraph_getNodeIndex(graph, connection->to)) + ' ');
}

void connectionToText(void* userData, void* element, char* text, int size)
{
    TextWriter writer(text, size);
    if (!userData || !element) return;
    TavoGraph* graph = asGraph(userData);
    TavoGraphRead read(graph);
    const ConnectionCopy connection = noteConnection(graph, static_cast<TavoConnection*>(element));
    writer.addLabel(connection.label);
    // Both frames form one item, so that a short buffer can't hold a start without its end. If
    // either node is missing, only the label is written.
    if (connection.from >= 0 && connection.to >= 0)
        writer.add(std::to_string(connection.from) + ' ' + std::to_string(connection.to));
}

struct ElementText
{
    std::string firstWord;
    std::string wordBeforeNumbers; // the last one
    std::vector<int> numbers;
};

// Splits at spaces and sorts words from numbers. "low kick 3 7" gives the first word "low", the
// word before the numbers "kick", and the numbers 3 and 7. In "3 kick" the word comes too late for
// `wordBeforeNumbers` but still is the first word.
ElementText parse(const char* text)
{
    ElementText parsed;
    while (*(text += std::strspn(text, " "))) {
        const std::string token(text, std::strcspn(text, " "));
        text += token.size();
        char* end;
        // Base 0 also takes hexadecimal and octal forms: "0x10" is 16 and "010" is 8. A token
        // counts as a number if it merely starts with one, so "3rd" gives 3.
        const long number = std::strtol(token.c_str(), &end, 0);
        if (end != token.c_str()) {
            // A long may exceed an int; going through tavoInt_fromNumber limits it instead of
            // wrapping round.
            parsed.numbers.push_back(tavoInt_fromNumber(double(number)));
            continue;
        }
        if (parsed.firstWord.empty()) parsed.firstWord = token;
        if (parsed.numbers.empty()) parsed.wordBeforeNumbers = token;
    }
    return parsed;
}

t_symbol* labelOf(const std::string& word)
{
    return word.empty() ? nullptr : gensym(word.c_str());
}

/** Makes the outgoing connections of a node exactly those to the given frames. */
void setTargets(TavoGraph* nodes, TavoNode* node, std::span<const int> targets)
{
    // Connections to wanted frames stay as they are. With connections to 2 and 5 and the targets 5
    // and 8, only the one to 2 is discarded; the loop further down then asks for 5 and 8.
    for (auto* connection = node->outgoing; connection;) {
        // Read before the discard, so that the walk doesn't depend on the links of a discarded
        // connection.
        auto* next = connection->nextOutgoing;
        const int target = tavoGraph_getNodeIndex(nodes, connection->to);
        if (std::ranges::find(targets, target) == targets.end()) tavoGraph_discardConnection(connection);
        connection = next;
    }
    tavoGraph_removeDiscarded(nodes->partner);
    // A frame without a node is passed over, and the other targets are still connected.
    for (int target : targets)
        if (TavoNode* to = tavoGraph_getNode(nodes, target)) tavoGraph_connect(nodes->partner, node, to);
    commitConnections(nodes->partner);
}

// A text without words clears the label, and one without numbers ends all outgoing connections.
// Without a partner only the label is taken.
long nodeFromText(void* userData, void* element, const char* text)
{
    TavoGraph* graph = asGraph(userData);
    auto* node = static_cast<TavoNode*>(element);
    if (!graph || !node) return NoGraph;
    const ElementText parsed = parse(text);
    TavoGraphEdit edit(graph);
    node->label = labelOf(parsed.wordBeforeNumbers);
    if (graph->partner)
        setTargets(graph, node, std::span(parsed.numbers).first(std::min(parsed.numbers.size(), maxTargets)));
    return Done;
}

long connectionFromText(void* userData, void* element, const char* text)
{
    TavoGraph* graph = asGraph(userData);
    auto* connection = static_cast<TavoConnection*>(element);
    if (!graph || !connection) return NoGraph;
    ElementText parsed = parse(text);
    // Missing frames become -1, so "soft 4" gives 4 and -1. The maximum keeps the list from being
    // cut, and numbers after the second are ignored.
    parsed.numbers.resize(std::max<size_t>(parsed.numbers.size(), 2), -1);
    TavoGraphEdit edit(graph);
    connection->label = labelOf(parsed.firstWord);
    tavoGraph_relinkConnection(graph, connection, parsed.numbers[0], parsed.numbers[1]);
    tavoTrack_changed(graph->track);
    return Done;
}

// Messages

using Arguments = std::span<const t_atom>;

/** The element that an argument names by its frame, or NULL. */
template <typename Element>
Element* elementOf(const TavoGraph* graph, Arguments arguments, size_t i)
{
    // The number is truncated, so 2.7 names frame 2.
    if (i >= arguments.size() || !tavoAtom_isNumber(arguments[i])) return nullptr;
    return tavoGraph_element<Element>(graph, tavoAtom_getInt(arguments[i]));
}

template <typename Element>
long setLabel(TavoGraph* graph, Arguments arguments)
{
    // The edit begins before the element is looked up, so that the element can't go away between
    // the look-up and the change.
    TavoGraphEdit edit(graph);
    auto* element = elementOf<Element>(graph, arguments, 0);
    if (!element || arguments.size() < 2 || arguments[1].a_type != A_SYM) return BadArgument;
    element->label = atom_getsym(&arguments[1]);
    return Done;
}

// The first argument is the source and each further one a target. Those that name no node are
// skipped, and one commit at the end serves all new connections.
long connect(TavoGraph* graph, Arguments arguments)
{
    TavoGraphEdit edit(graph);
    if (!graph->partner) return NoGraph;
    auto* from = elementOf<TavoNode>(graph, arguments, 0);
    if (!from) return BadArgument;
    for (size_t i = 1; i < arguments.size(); ++i)
        if (auto* to = elementOf<TavoNode>(graph, arguments, i)) tavoGraph_connect(graph->partner, from, to);
    commitConnections(graph->partner);
    return Done;
}

long disconnect(TavoGraph* graph, Arguments arguments)
{
    TavoGraphEdit edit(graph);
    if (!graph->partner) return Done;
    // Without a leading number the whole connection track is cleared. This includes a first
    // argument that is a word.
    if (arguments.empty() || !tavoAtom_isNumber(arguments[0])) {
        tavoTrack_clear(graph->partner->track);
        tavoTrack_changed(graph->partner->track);
        return Done;
    }
    auto* from = elementOf<TavoNode>(graph, arguments, 0);
    if (!from) return BadArgument;
    // A lone frame loses its connections altogether; with more arguments only the connections to
    // those nodes go, and the loop below does that.
    if (arguments.size() == 1) tavoGraph_discardConnections(from);
    for (size_t i = 1; i < arguments.size(); ++i) {
        const auto* to = elementOf<TavoNode>(graph, arguments, i);
        if (auto* connection = to ? tavoGraph_findConnection(from, to) : nullptr)
            tavoGraph_discardConnection(connection);
    }
    commitConnections(graph->partner);
    return Done;
}

/** The track index that an argument names; a number may name none. */
std::optional<int> trackIndexOf(const TavoContainer* container, const t_atom& argument)
{
    // A number is passed on unchecked, even if negative, while an unknown name gives no index and
    // so a BadArgument in bind.
    if (tavoAtom_isNumber(argument)) return tavoAtom_getInt(argument);
    const int index =
        argument.a_type == A_SYM ? tavoContainer_getTrackIndex(container, atom_getsym(&argument)) : -1;
    return index < 0 ? std::nullopt : std::optional(index);
}

long bind(TavoGraph* graph, Arguments arguments)
{
    TavoTrack* track = graph->track;
    // The other track is looked up by its index in the same buffer, so a track that has no place
    // in a container can't be bound.
    if (!track->owner || track->bufferIndex < 0 || track->trackIndex < 0) return NoGraph;
    TavoReadGuard guard(track->owner->lock);
    if (arguments.empty()) {
        tavoGraph_unbind(graph);
        return Done;
    }
    const std::optional<int> index = trackIndexOf(track->owner, arguments[0]);
    if (!index) return BadArgument;
    const TavoTrack* other = tavoContainer_getTrack(track->owner, track->bufferIndex, *index);
    // A number that leads to no track, or to one of another type, is no error: the present binding
    // simply stays.
    if (!tavoGraph_isConnectionTrack(other)) return Done;
    // Announced only if tavoGraph_bind returns true, and as a timing change, which on its own
    // leaves the index valid in trackChanged.
    if (tavoGraph_bind(graph, asGraph(other->extraUserData)))
        tavoTrack_changedWithFlags(track, TavoTrackTimingChanged);
    return Done;
}

long nodeMessage(void* userData, t_symbol* selector, int argc, t_atom* argv)
{
    TavoGraph* graph = asGraph(userData);
    // A negative count would turn into a huge size_t, hence the maximum.
    const Arguments arguments(argv, size_t(std::max(argc, 0)));
    if (!graph) return NoGraph;
    if (selector == messages.label) return setLabel<TavoNode>(graph, arguments);
    if (selector == messages.connect) return connect(graph, arguments);
    if (selector == messages.disconnect) return disconnect(graph, arguments);
    if (selector == messages.bind) return bind(graph, arguments);
    return Done;
}

long connectionMessage(void* userData, t_symbol* selector, int argc, t_atom* argv)
{
    TavoGraph* graph = asGraph(userData);
    if (!graph) return NoGraph;
    return selector == messages.label
               ? setLabel<TavoConnection>(graph, Arguments(argv, size_t(std::max(argc, 0))))
               : long(Done);
}

// Elements come from shiftElements and copyElements alone, so the entries for initialising and
// freeing them stay null. Designated initialisers have to keep the order in which the struct
// declares its members.
constexpr TavoExtraTypeCallbacks nodeCallbacks{
    .createUserData = createGraph,
    .freeUserData = freeGraph<TavoNode>,
    .copyUserData = nullptr,
    .unused = nullptr,
    .message = nodeMessage,
    .initElements = nullptr,
    .freeElements = nullptr,
    .shiftElements = shiftElements<TavoNode>,
    .moveElements = nullptr,
    .copyElements = copyNodes,
    .elementToText = nodeToText,
    .elementFromText = nodeFromText,
};

constexpr TavoExtraTypeCallbacks connectionCallbacks{
    .createUserData = createGraph,
    .freeUserData = freeGraph<TavoConnection>,
    .copyUserData = nullptr,
    .unused = nullptr,
    .message = connectionMessage,
    .initElements = nullptr,
    .freeElements = nullptr,
    .shiftElements = shiftElements<TavoConnection>,
    .moveElements = nullptr,
    .copyElements = copyConnections,
    .elementToText = connectionToText,
    .elementFromText = connectionFromText,
};

}

void tavoGraph_registerTypes()
{
    // Makes further calls harmless: the types aren't added twice, and the numbers that existing
    // tracks carry stay valid.
    if (nodeType >= 0) return;
    nodeType = tavoType_add(gensym("node"), &nodeCallbacks, sizeof nodeCallbacks);
    connectionType = tavoType_add(gensym("connection"), &connectionCallbacks, sizeof connectionCallbacks);
    messages = {gensym("label"), gensym("connect"), gensym("disconnect"), gensym("bind")};
}

bool tavoGraph_isNodeTrack(const TavoTrack* track)
{
    return track && track->extraType == nodeType && track->extraUserData;
}

bool tavoGraph_isConnectionTrack(const TavoTrack* track)
{
    return track && track->extraType == connectionType && track->extraUserData;
}
