// The text of a graph of modules, read into a tree.
//
// "a:b" is a sequence. "<a,b>" are branches that get the same input, and whose outputs are joined side by
// side. "a(name)" gives a module the name under which its attributes appear. A ":" before a group may be left
// out, and after a group there must be none: "a<b,c>d".
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

enum class VuroGraphType
{
    Module,
    Sequence,
    Parallel
};

struct VuroGraphNode
{
    VuroGraphType type = VuroGraphType::Module;
    std::string moduleName;
    std::string instanceName;
    std::vector<VuroGraphNode> parts; // the elements of a sequence or the branches of a parallel
};

/** Reads a graph's text. No value if it has a syntax error. The root is always a sequence, even if it has
    only one module. */
std::optional<VuroGraphNode> vuroGraph_parse(std::string_view text);
