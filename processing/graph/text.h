// The text of a graph of modules, read into a tree.
//
// "a:b" is a sequence; "<a,b>" are branches that get the same input and whose outputs are joined side by side;
// "a(name)" gives a module the name under which its attributes appear. A group needs no ":" before it, and must
// have none behind it: "a<b,c>d".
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
    std::vector<VuroGraphNode> parts; // of a sequence or a parallel
};

/** Nothing after a syntax error. The root is never a module, but a sequence of one. */
std::optional<VuroGraphNode> vuroGraph_parse(std::string_view text);
