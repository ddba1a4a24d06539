// A graph of modules, made from its tree and wired so that it behaves as one module.
//
// The graph owns its modules. A box has one graph as the model for its attributes, and each of its engines a
// copy with modules of its own.
#pragma once

#include "processing/graph/text.h"
#include "processing/module/vuro.h"

#include <memory>

class VuroModuleFactory
{
public:
    /** NULL when there is no such module. */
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

    /** False, and an empty graph, when a module can't be made. */
    bool instantiate(const VuroGraphNode& tree, VuroModuleFactory& factory, Vuro::Parent* parent);
    /** The same with the other graph's tree and the values of its attributes. */
    bool copyFrom(const VuroGraph& other, VuroModuleFactory& factory, Vuro::Parent* parent);

    /** Takes the input, and is given the receiver of the output. NULL in an empty graph. */
    Vuro* top() const { return head; }
    /** In the order of the text. */
    const std::vector<Instance>& instances() const { return modules; }
    /** Of "instance.attribute"; NULL when there is none. */
    Vuro::Attr* findAttr(std::string_view name) const;

private:
    Vuro* make(const VuroGraphNode& node, VuroModuleFactory& factory, Vuro::Parent* parent);

    VuroGraphNode madeFrom;
    std::vector<Instance> modules;
    std::vector<std::unique_ptr<Vuro>> groups; // sequences and parallels
    Vuro* head = nullptr;
};
