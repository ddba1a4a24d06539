// Makes a graph's modules and connects them. A group (a sequence or a parallel) is made after its parts, and
// connected to them at once.

#include "processing/graph/modules.h"

#include "processing/graph/parallel.h"

namespace {

/** Several modules in a row, which look like one module from outside: the first takes the input, and the last
    gives the output. */
class VuroSequence : public Vuro
{
public:
    VuroSequence(Parent* host, const std::vector<Vuro*>& parts) : Vuro(host), members(parts)
    {
        receivers = {members.front()};
        for (size_t i = 1; i < members.size(); i++) members[i - 1]->setReceiver(members[i], false);
    }

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool hasVarSize, double domain, uint32_t maxFrames) override
    {
        return propagate(&Vuro::streamAttributes, hasTimeTags, rate, offset, width, height, labels,
                         hasVarSize, domain, maxFrames);
    }
    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
    {
        return propagate(&Vuro::frames, time, weight, values, size, count);
    }
    void setReceiver(Vuro* receiver, bool add) override { members.back()->setReceiver(receiver, add); }
    void setParent(Parent* host) override
    {
        parent = host;
        for (Vuro* member : members) member->setParent(host);
    }

private:
    const std::vector<Vuro*> members;
};

}

Vuro* VuroGraph::make(const VuroGraphNode& node, VuroModuleFactory& factory, Vuro::Parent* parent)
{
    if (node.type == VuroGraphType::Module) {
        std::unique_ptr<Vuro> module = factory.create(node.moduleName, parent);
        if (!module) {
            std::printf("Vuro Host ERROR: can't create Vuro %s, not found.\n", node.moduleName.c_str());
            return nullptr;
        }
        module->setParent(parent);
        return modules.emplace_back(Instance{node.instanceName, std::move(module)}).module.get();
    }
    std::vector<Vuro*> parts;
    for (const VuroGraphNode& part : node.parts)
        if (!parts.emplace_back(make(part, factory, parent))) return nullptr;
    if (node.type == VuroGraphType::Sequence)
        return groups.emplace_back(std::make_unique<VuroSequence>(parent, parts)).get();
    auto parallel = std::make_unique<VuroParallel>(parent);
    for (Vuro* branch : parts) parallel->addBranch(branch);
    return groups.emplace_back(std::move(parallel)).get();
}

bool VuroGraph::instantiate(const VuroGraphNode& tree, VuroModuleFactory& factory, Vuro::Parent* parent)
{
    madeFrom = tree;
    head = make(tree, factory, parent);
    if (!head) *this = VuroGraph();
    return head;
}

bool VuroGraph::copyFrom(const VuroGraph& other, VuroModuleFactory& factory, Vuro::Parent* parent)
{
    if (!other.head || !instantiate(other.madeFrom, factory, parent)) return false;
    for (size_t m = 0; m < modules.size(); m++) {
        const auto &to = modules[m].module->attributes, &from = other.modules[m].module->attributes;
        for (size_t i = 0; i < std::min(to.size(), from.size()); i++)
            if (to[i] && from[i]) to[i]->copyFrom(from[i]);
    }
    return true;
}

Vuro::Attr* VuroGraph::findAttr(std::string_view name) const
{
    const size_t dot = name.rfind('.');
    if (dot == name.npos) return nullptr;
    for (const auto& [instance, module] : modules) {
        if (instance != name.substr(0, dot)) continue;
        for (Vuro::Attr* attribute : module->attributes)
            if (attribute && attribute->name && name.substr(dot + 1) == attribute->name) return attribute;
        break;
    }
    return nullptr;
}
