// A graph of modules, made from its tree and connected so that it behaves as one module.
//
// The graph owns its modules. A box has one graph, which holds the values of its attributes. Each of the
// box's engines has a copy of this graph, with modules of its own.
#pragma once

#include "processing/graph/text.h"
#include "processing/module/vuro.h"

#include <memory>

class VuroModuleFactory
{
public:
    /** Makes a module. NULL if there is none with this name. */
    virtual std::unique_ptr<Vuro> create(const std::string& moduleName, Vuro::Parent* parent) = 0;

protected:
    ~VuroModuleFactory() = default;
};

class VuroGraph
{
public:
    struct Instance
    {
        std::string name;
        std::unique_ptr<Vuro> module;
    };

    /** Makes the modules of a tree. If one can't be made, returns false and leaves the graph empty. */
    bool instantiate(const VuroGraphNode& tree, VuroModuleFactory& factory, Vuro::Parent* parent);
    /** Makes the modules of the other graph's tree, with the values of their attributes. */
    bool copyFrom(const VuroGraph& other, VuroModuleFactory& factory, Vuro::Parent* parent);

    /** The module that takes the graph's input. Its receiver gets the graph's output. NULL if the graph is
        empty. */
    Vuro* top() const { return head; }
    /** The modules, in the order in which the text names them. */
    const std::vector<Instance>& instances() const { return modules; }
    /** The attribute that is called "instance.attribute", or NULL. */
    Vuro::Attr* findAttr(std::string_view name) const;

private:
    Vuro* make(const VuroGraphNode& node, VuroModuleFactory& factory, Vuro::Parent* parent);

    VuroGraphNode madeFrom;
    std::vector<Instance> modules;
    std::vector<std::unique_ptr<Vuro>> groups; // sequences and parallels
    Vuro* head = nullptr;
};
