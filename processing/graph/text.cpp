// Reads the text of a graph. Brackets around the whole text are removed, the rest is split at its outermost
// level, and each piece is read in the same way. Blanks count as characters everywhere except in the name of
// a module.

#include "processing/graph/text.h"

#include <algorithm>

namespace {

using Text = std::string_view;
using Pieces = std::vector<Text>;

constexpr int deepest = 256; // the most levels of nested groups

int levelStep(char c)
{
    return (c == '<') - (c == '>');
}

/** Whether the first bracket closes only at the last character. No value if the brackets don't match. */
std::optional<bool> isEnclosed(Text text)
{
    int level = 0;
    bool enclosed = true;
    for (size_t i = 0; i < text.size(); i++) {
        level += levelStep(text[i]);
        if (level < 0) return std::nullopt;
        if (level == 0 && i + 1 < text.size()) enclosed = false;
    }
    return level == 0 ? std::optional(enclosed) : std::nullopt;
}

/** Splits a text at the commas of its outermost level. A comma at the very end begins no branch. */
Pieces splitBranches(Text text)
{
    Pieces branches;
    size_t start = 0;
    int level = 0;
    for (size_t i = 0; i + 1 < text.size(); i++) {
        level += levelStep(text[i]);
        if (text[i] != ',' || level != 0) continue;
        branches.push_back(text.substr(start, i - start));
        start = i + 1;
    }
    branches.push_back(text.substr(start));
    return branches;
}

/** Splits a sequence into its elements. Returns none if the text isn't a sequence. */
Pieces splitElements(Text text)
{
    Pieces elements;
    size_t start = 0;
    const auto endElement = [&](size_t end, size_t next) {
        elements.push_back(text.substr(start, end - start));
        start = next;
    };
    int level = text.starts_with('<');
    for (size_t i = 1; i < text.size(); i++) {
        if (level == 0 && text[i] == ',') return {};
        if (level == 0 && text[i] == ':') endElement(i, i + 1);
        if (level == 0 && text[i] == '<' && i > start) endElement(i, i);
        level += levelStep(text[i]);
        if (level == 0 && text[i] == '>') endElement(i + 1, i + 1);
    }
    if (!text.ends_with('>')) endElement(text.size(), text.size());
    return level == 0 ? elements : Pieces();
}

VuroGraphNode moduleOf(Text element)
{
    std::string name(element);
    std::erase(name, ' ');
    VuroGraphNode node = {VuroGraphType::Module, name, name, {}};
    const size_t open = name.find('('), close = name.find(')');
    if (open == name.npos || close == name.npos) return node;
    node.moduleName = name.substr(0, open);
    node.instanceName = name.substr(open + 1, close > open ? close - open - 1 : name.npos);
    return node;
}

std::optional<VuroGraphNode> parse(Text text, int depth)
{
    const std::optional<bool> enclosed = isEnclosed(text);
    if (!enclosed || depth > deepest) return std::nullopt;
    const size_t wrapped = text.size();
    while (*enclosed && text.starts_with('<') && text.ends_with('>')) text = text.substr(1, text.size() - 2);
    if (text.empty()) return std::nullopt;
    if (text.find_first_of("<>,:") == text.npos) return moduleOf(text);

    VuroGraphNode node;
    Pieces pieces = text.size() < wrapped ? splitBranches(text) : Pieces();
    node.type = pieces.size() > 1 ? VuroGraphType::Parallel : VuroGraphType::Sequence;
    if (node.type == VuroGraphType::Sequence) pieces = splitElements(text);
    if (pieces.empty() || pieces[0].size() == text.size()) return std::nullopt;
    for (const Text piece : pieces) {
        auto part = parse(piece, depth + 1);
        if (!part) return std::nullopt;
        node.parts.push_back(std::move(*part));
    }
    return node;
}

}

std::optional<VuroGraphNode> vuroGraph_parse(std::string_view text)
{
    auto node = parse(text, 0);
    if (!node || node->type != VuroGraphType::Module) return node;
    return VuroGraphNode{VuroGraphType::Sequence, "", "", {std::move(*node)}};
}
