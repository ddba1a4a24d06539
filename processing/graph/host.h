// What binds a graph to a box: modules come from externals, and their attributes become the box's.
//
// The host's own graph never sees a frame. It keeps the values of the attributes, for the engines that are
// made later.
#pragma once

#include "processing/graph/modules.h"

#include <mutex>
#include <span>

class MaxVuroHost final : Vuro::Parent, VuroModuleFactory
{
public:
    /** The module "name" is the class "prefix.name", or else "lemu.name". */
    MaxVuroHost(t_object* box, const char* modulePrefix) : object(box), prefix(modulePrefix) {}

    /** False after a syntax error, or when a module is missing; the graph is empty then. */
    bool setGraph(const char* text);
    const VuroGraph& getGraph() const { return graph; }
    /** For an engine, whose modules report to it. */
    void copyGraph(VuroGraph& copy, Vuro::Parent* engine);

    /** Adds "instance.attribute" to the box, for all attributes of all modules. */
    void exposeAttributes(method getter, method setter);

    // Of the host's graph or a copy, which doesn't run meanwhile. Reading is for any thread.
    std::vector<t_atom> getAttr(const t_symbol* name, const VuroGraph& of);
    /** False when the values were refused, which has been reported. */
    bool setAttr(const t_symbol* name, std::span<const t_atom> values, const VuroGraph& of, bool silent);

private:
    std::unique_ptr<Vuro> create(const std::string& moduleName, Vuro::Parent* parent) override;
    void streamAttributesChanged(Vuro*, Vuro::Attr*) override;
    void signalError(Vuro*, std::string message) override;
    void signalWarning(Vuro*, std::string message) override;

    t_object* object;
    std::string prefix;
    VuroGraph graph;
    std::recursive_mutex attributesLock;
};
