// Connects a graph to a box: modules are loaded from externals, and their attributes become attributes of the
// box.
//
// The host's own graph keeps the values of the attributes for engines that are made later. In the package's
// boxes it never gets a frame; an object that processes without a container can feed it, and give it a
// receiver.
#pragma once

#include "processing/graph/modules.h"

#include <mutex>
#include <span>

/** The format of a stream, with labels of its own (see VuroStreamAttributes). */
struct VuroHostFormat
{
    bool hasTimeTags = false;
    double rate = 1000;
    double offset = 0;
    uint32_t width = 1;
    uint32_t height = 1;
    std::vector<std::string> labels; // of the first columns
    bool hasVarSize = false;
    double domain = 0;
    uint32_t maxFrames = 1;
};

class MaxVuroHost final : Vuro::Parent, VuroModuleFactory
{
public:
    /** The module "name" is the class "prefix.name", or, if there is none, "lemu.name". */
    MaxVuroHost(t_object* box, const char* modulePrefix) : object(box), prefix(modulePrefix) {}

    /** Reads a graph's text. After a syntax error, or if a module is missing, returns false, and the graph is
        empty. The receiver gets what comes out of the host's own graph. */
    bool setGraph(const char* text, Vuro* receiver = nullptr);
    const VuroGraph& getGraph() const { return graph; }
    /** Copies the graph for an engine. The copied modules report to the engine. */
    void copyGraph(VuroGraph& copy, Vuro::Parent* engine);

    /** Announces the format of the input to the graph. The rate is kept within sensible limits. */
    void setInputFormat(VuroHostFormat);
    VuroHostFormat getInputFormat();
    /** The format that the graph has announced last. */
    VuroHostFormat getOutputFormat();

    /** Adds "instance.attribute" to the box, for all attributes of all modules. */
    void exposeAttributes(method getter, method setter);

    // These two work on the host's graph or on a copy, which must not run meanwhile. Any thread may call
    // `getAttr`.
    std::vector<t_atom> getAttr(const t_symbol* name, const VuroGraph& of);
    /** Returns false if the values are refused, which has been reported. */
    bool setAttr(const t_symbol* name, std::span<const t_atom> values, const VuroGraph& of, bool silent);

private:
    /** Stands behind the graph, notes the format and hands everything on. */
    class Output final : public Vuro
    {
    public:
        int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                             const char** labels, bool hasVarSize, double domain,
                             uint32_t maxFrames) override;
        int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
        {
            return propagate(&Vuro::frames, time, weight, values, size, count);
        }

        VuroHostFormat format;
    };

    void announceInput();
    std::unique_ptr<Vuro> create(const std::string& moduleName, Vuro::Parent* parent) override;
    void streamAttributesChanged(Vuro*, Vuro::Attr*) override;
    void signalError(Vuro*, std::string message) override;
    void signalWarning(Vuro*, std::string message) override;

    t_object* object;
    std::string prefix;
    VuroHostFormat input;
    Output output;
    VuroGraph graph;
    std::recursive_mutex attributesLock;
};
