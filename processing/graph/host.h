// Connects a graph to a box: modules are loaded from externals, and their attributes become attributes of the
// box.
//
// The host's own graph never gets a frame. It keeps the values of the attributes for engines that are made
// later.
#pragma once

#include "processing/graph/modules.h"

#include <mutex>
#include <span>

class MaxVuroHost final : Vuro::Parent, VuroModuleFactory
{
public:
    /** The module "name" is the class "prefix.name", or, if there is none, "lemu.name". */
    MaxVuroHost(t_object* box, const char* modulePrefix) : object(box), prefix(modulePrefix) {}

    /** Reads a graph's text. After a syntax error, or if a module is missing, returns false, and the graph is
        empty. */
    bool setGraph(const char* text);
    const VuroGraph& getGraph() const { return graph; }
    /** Copies the graph for an engine. The copied modules report to the engine. */
    void copyGraph(VuroGraph& copy, Vuro::Parent* engine);

    /** Adds "instance.attribute" to the box, for all attributes of all modules. */
    void exposeAttributes(method getter, method setter);

    // These two work on the host's graph or on a copy, which must not run meanwhile. Any thread may call
    // `getAttr`.
    std::vector<t_atom> getAttr(const t_symbol* name, const VuroGraph& of);
    /** Returns false if the values are refused, which has been reported. */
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
