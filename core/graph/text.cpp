// Nodes and connections as texts: the label, then the frames of nodes.
//
// A node lists the nodes that its connections enter, a connection the two that it links. A label that would
// not come back as it is, with blanks or beginning like a number, stands in quotes.

#include "core/graph/edit.h"
#include "core/graph/types.h"
#include "core/support/atomValues.h"
#include "core/track/listeners.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <span>
#include <string>
#include <vector>

namespace {

constexpr size_t maxTargets = 256; // the most nodes that the text of a node lists

/** Whether a label needs no quotes to be read as what it is. */
bool isWord(const std::string& label)
{
    char* end;
    std::strtol(label.c_str(), &end, 0);
    return end == label.c_str() && label.find(' ') == std::string::npos && label[0] != '"';
}

/** Writes items one after the other. An item that doesn't fit is left out, since half a number would be
    another number. */
class TextWriter
{
public:
    TextWriter(char* text_, int size) : text(text_), room(size > 0 ? size_t(size) - 1 : 0)
    {
        if (size > 0) *text = 0;
    }

    void add(const std::string& item)
    {
        if (item.size() > room) return;
        std::memcpy(text, item.c_str(), item.size() + 1);
        text += item.size();
        room -= item.size();
    }

    void addLabel(const t_symbol* label)
    {
        if (!label || !label->s_name[0]) return;
        const std::string name = label->s_name;
        add(isWord(name) ? name + ' ' : '"' + name + "\" ");
    }

private:
    char* text;
    size_t room;
};

/** Reads the quoted label at the start of a text and moves `text` behind it. Nothing behind the label has
    quotes, so the last quote ends it. Empty when the text doesn't begin so, or the label would need no
    quotes: these are then part of it. */
std::string takeQuotedLabel(const char*& text)
{
    const char* end = std::strrchr(text, '"');
    if (*text != '"' || end == text || (end[1] && end[1] != ' ')) return {};
    const std::string label(text + 1, end);
    if (isWord(label)) return {};
    text = end + 1;
    return label;
}

struct ElementText
{
    std::string firstWord;
    std::string wordBeforeNumbers; // the last word in front of the first number
    std::vector<int> numbers;
};

ElementText parse(const char* text)
{
    ElementText parsed;
    const std::string quoted = takeQuotedLabel(text);
    while (*(text += std::strspn(text, " "))) {
        const std::string token(text, std::strcspn(text, " "));
        text += token.size();
        char* end;
        const long number = std::strtol(token.c_str(), &end, 0);
        if (end != token.c_str()) {
            parsed.numbers.push_back(tavoInt_fromNumber(double(number)));
            continue;
        }
        if (parsed.firstWord.empty()) parsed.firstWord = token;
        if (parsed.numbers.empty()) parsed.wordBeforeNumbers = token;
    }
    if (!quoted.empty()) parsed.firstWord = parsed.wordBeforeNumbers = quoted;
    return parsed;
}

t_symbol* labelOf(const std::string& word)
{
    return word.empty() ? nullptr : gensym(word.c_str());
}

/** Connects a node to the nodes of exactly these frames. */
void setTargets(TavoGraph* nodes, TavoNode* node, std::span<const int> targets)
{
    for (auto* connection = node->outgoing; connection;) {
        auto* next = connection->nextOutgoing;
        const int target = tavoGraph_getNodeIndex(nodes, connection->to);
        if (std::ranges::find(targets, target) == targets.end()) tavoGraph_discardConnection(connection);
        connection = next;
    }
    tavoGraph_removeDiscarded(nodes->partner);
    for (int target : targets)
        if (TavoNode* to = tavoGraph_getNode(nodes, target)) tavoGraph_connect(nodes->partner, node, to);
    tavoGraph_commitConnections(nodes->partner);
}

}

void tavoGraph_nodeToText(void* userData, void* element, char* text, int size)
{
    TextWriter writer(text, size);
    const auto* node = static_cast<TavoNode*>(element);
    if (!userData || !node) return;
    auto* graph = static_cast<TavoGraph*>(userData);
    TavoGraphRead read(graph);
    writer.addLabel(node->label);
    for (auto* connection = node->outgoing; connection; connection = connection->nextOutgoing)
        writer.add(std::to_string(tavoGraph_getNodeIndex(graph, connection->to)) + ' ');
}

void tavoGraph_connectionToText(void* userData, void* element, char* text, int size)
{
    TextWriter writer(text, size);
    if (!userData || !element) return;
    auto* graph = static_cast<TavoGraph*>(userData);
    TavoGraphRead read(graph);
    const auto* connection = static_cast<TavoConnection*>(element);
    const TavoConnectionEnds ends = tavoGraph_getConnectionEnds(graph, connection);
    writer.addLabel(connection->label);
    if (ends.from >= 0 && ends.to >= 0) writer.add(std::to_string(ends.from) + ' ' + std::to_string(ends.to));
}

long tavoGraph_nodeFromText(void* userData, void* element, const char* text)
{
    auto* graph = static_cast<TavoGraph*>(userData);
    auto* node = static_cast<TavoNode*>(element);
    if (!graph || !node) return -1;
    const ElementText parsed = parse(text);
    TavoGraphEdit edit(graph);
    node->label = labelOf(parsed.wordBeforeNumbers);
    if (graph->partner)
        setTargets(graph, node, std::span(parsed.numbers).first(std::min(parsed.numbers.size(), maxTargets)));
    return 0;
}

long tavoGraph_connectionFromText(void* userData, void* element, const char* text)
{
    auto* graph = static_cast<TavoGraph*>(userData);
    auto* connection = static_cast<TavoConnection*>(element);
    if (!graph || !connection) return -1;
    ElementText parsed = parse(text);
    parsed.numbers.resize(std::max<size_t>(parsed.numbers.size(), 2), -1);
    TavoGraphEdit edit(graph);
    connection->label = labelOf(parsed.firstWord);
    tavoGraph_relinkConnection(graph, connection, parsed.numbers[0], parsed.numbers[1]);
    tavoTrack_changed(graph->track);
    return 0;
}
