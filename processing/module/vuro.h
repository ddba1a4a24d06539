// The interface of processing modules: all that their authors include of this package.
//
// A module receives a stream of frames, processes it and passes the result on to its receivers. Each module
// is an external of its own that was built separately, so the order of fields and virtual functions here must
// never change, and nothing may be added between them. Results below 0 are failures. A module is only called
// by one thread at a time, but not always by the same thread. The folder modules/ has four short examples.
#pragma once

#include <max/objects.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <type_traits>
#include <vector>

enum VuroAttrType : uint32_t
{
    VuroAttrBool = 1,
    VuroAttrEnum, // the value is the index of an item
    VuroAttrInt,
    VuroAttrFloat,
    VuroAttrDouble,
    VuroAttrString,
    VuroAttrOpaque,     // the host does nothing with it
    VuroAttrDictionary, // a VuroDictionaryAttr
    VuroAttrVariant     // each value has its own type
};

struct VuroAttrValue
{
    int32_t type; // VuroAttrInt, VuroAttrDouble or VuroAttrString
    union
    {
        int32_t integer;
        double number;
        const char* text;
    };
};
static_assert(sizeof(VuroAttrValue) == 16);

/** The format of a stream. A frame has `height` rows of `width` values, row after row. */
struct VuroStreamAttributes
{
    /** With a capacity, the record owns an array for that many labels; it never owns their texts. */
    explicit VuroStreamAttributes(int32_t capacity = -1)
        : labels(capacity < 0 ? nullptr : new const char*[size_t(capacity)]()), labelCapacity(capacity)
    {}
    ~VuroStreamAttributes()
    {
        if (labelCapacity >= 0) delete[] labels;
    }
    VuroStreamAttributes(const VuroStreamAttributes&) = delete;
    VuroStreamAttributes& operator=(const VuroStreamAttributes&) = delete;

    bool hasTimeTags = false;
    double rate = 1000; // frames a second
    double offset = 0;  // ms
    uint32_t width = 1;
    uint32_t height = 1;
    const char** labels; // one a column; the array and each of them may be null
    uint32_t numLabels = 0;
    bool hasVarSize = false;
    double domain = 0;
    uint32_t maxFrames = 1; // in one call
    int32_t labelCapacity;
    uint64_t reserved = 0;
};
static_assert(sizeof(VuroStreamAttributes) == 72);

class Vuro
{
public:
    class Attr;

    /** The host that runs the module, as the module sees it. */
    class Parent
    {
    public:
        /** Tells the host that an attribute has changed the format of the module's output. The host then
            announces the format of the input again. */
        virtual void streamAttributesChanged(Vuro* module, Attr* attribute) = 0;
        virtual void signalError(Vuro* module, std::string message) = 0;
        virtual void signalWarning(Vuro* module, std::string message) = 0;

    protected:
        ~Parent() = default;
    };

    /** A setting, which the host shows as an attribute of its box. It is a member of its module. */
    class Attr
    {
    public:
        Attr(Vuro* module, const char* attrName, const char* text, VuroAttrType attrType, bool changesFormat)
            : owner(module), index(uint32_t(module->attributes.size())), name(attrName), description(text),
              changesStream(changesFormat), type(attrType)
        {
            module->attributes.push_back(this);
        }
        Attr(const Attr&) = delete;

        virtual void copyFrom(Attr* other) = 0;
        virtual void setSize(uint32_t size) = 0;
        virtual uint32_t getSize() = 0;
        // Setters call `noteChange` with their argument `silent`.
        virtual void setString(uint32_t i, const char* value, bool silent) = 0;
        virtual void setDouble(uint32_t i, double value, bool silent) = 0;
        virtual void setInt(uint32_t i, int32_t value, bool silent) = 0;
        virtual int32_t getInt(uint32_t i) = 0;
        virtual double getDouble(uint32_t i) = 0;
        virtual const char* getString(uint32_t i) = 0;
        virtual VuroAttrValue getValue(uint32_t i)
        {
            return {.type = VuroAttrDouble, .number = getDouble(i)};
        }
        virtual std::vector<const char*>* getEnumList() { return nullptr; }

        void noteChange(bool silent = false)
        {
            changed = true;
            if (!silent && changesStream && owner->parent)
                owner->parent->streamAttributesChanged(owner, this);
        }

        Vuro* owner;
        uint32_t index;
        const char* name;
        const char* description;
        bool changesStream;
        bool isArray = false;
        bool isVarSize = false;
        bool changed = false;
        uint32_t type;

    protected:
        ~Attr() = default;
    };

    explicit Vuro(Parent* host = nullptr) : parent(host) {}
    Vuro(const Vuro&) = delete;

    virtual ~Vuro() = default;
    virtual void setParent(Parent* host) { parent = host; }
    /** Announces the format of the input before any frames come. The module in turn announces the format of
        its output to its receivers. `domain` is the time in ms that a frame covers: at first the period
        of the input. */
    virtual int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width,
                                 uint32_t height, const char** labels, bool hasVarSize, double domain,
                                 uint32_t maxFrames) = 0;
    /** Before each run. */
    virtual int reset() { return propagateReset(); }
    /** Receives `count` frames of `size` values each, the first of them at `time` in ms. The values are only
        valid during the call. `weight` is for the modules' own use: pass it on unchanged. */
    virtual int frames(double time, double weight, float* values, uint32_t size, uint32_t count) = 0;
    virtual int segment(double time, bool start) { return propagate(&Vuro::segment, time, start); }
    /** After the last frames. */
    virtual int finalize(double inputEnd) { return propagateFinalize(inputEnd); }
    virtual Vuro* getReceiver(uint32_t i) { return i < receivers.size() ? receivers[i] : nullptr; }
    virtual void setReceiver(Vuro* receiver, bool add)
    {
        if (!add) receivers.clear();
        if (receiver) receivers.push_back(receiver);
    }

    /** Calls an operation of each receiver, up to the first that fails. The last result; -1 without any. */
    template <typename... Parameters>
    int propagate(int (Vuro::*operation)(Parameters...), std::type_identity_t<Parameters>... arguments)
    {
        int result = -1;
        for (Vuro* receiver : receivers)
            if ((result = (receiver->*operation)(arguments...)) < 0) break;
        return result;
    }
    int propagateReset() { return propagate(&Vuro::reset); }
    int propagateFinalize(double inputEnd) { return propagate(&Vuro::finalize, inputEnd); }

    void signalError(const std::string& message)
    {
        if (parent)
            parent->signalError(this, message);
        else
            std::printf("Vuro::signalError (not parent): %s\n", message.c_str());
    }
    void signalWarning(const std::string& message)
    {
        if (parent)
            parent->signalWarning(this, message);
        else
            std::printf("Vuro::signalWarning (not parent): %s\n", message.c_str());
    }

    Parent* parent;
    std::vector<Vuro*> receivers;
    std::vector<Attr*> attributes;
};

/** An attribute that is one int32_t, float or double. */
template <typename Number>
class VuroNumberAttr final : public Vuro::Attr
{
public:
    VuroNumberAttr(Vuro* module, const char* attrName, const char* text, bool changesFormat, Number initial)
        : Attr(module, attrName, text, kind, changesFormat), value(initial)
    {}

    void copyFrom(Attr* other) override { setDouble(0, other->getDouble(0), true); }
    void setSize(uint32_t) override {}
    uint32_t getSize() override { return 1; }
    void setString(uint32_t, const char*, bool) override {}
    void setDouble(uint32_t i, double number, bool silent) override
    {
        if (i > 0 || (kind == VuroAttrInt && !(std::abs(number) <= INT32_MAX))) return;
        value = Number(number);
        noteChange(silent);
    }
    void setInt(uint32_t i, int32_t number, bool silent) override { setDouble(i, number, silent); }
    int32_t getInt(uint32_t) override { return int32_t(value); }
    double getDouble(uint32_t) override { return value; }
    const char* getString(uint32_t) override { return nullptr; }

    Number value;

private:
    static constexpr VuroAttrType kind = std::is_integral_v<Number>      ? VuroAttrInt
                                         : std::is_same_v<Number, float> ? VuroAttrFloat
                                                                         : VuroAttrDouble;
};

/** An attribute that is a JSON text. A patch sets it to the name of a dictionary, or to the text itself. */
class VuroDictionaryAttr final : public Vuro::Attr
{
public:
    VuroDictionaryAttr(Vuro* module, const char* attrName, const char* text, bool changesFormat)
        : Attr(module, attrName, text, VuroAttrDictionary, changesFormat)
    {}
    ~VuroDictionaryAttr() { std::free(json); }

    void setJson(const char* text)
    {
        char* copy = text ? strdup(text) : nullptr;
        std::free(json);
        json = copy;
    }

    void copyFrom(Attr* other) override { setJson(other->getString(0)); }
    void setSize(uint32_t) override {}
    uint32_t getSize() override { return 1; }
    void setString(uint32_t i, const char* text, bool silent) override
    {
        if (i == 0) setJson(text);
        noteChange(silent);
    }
    void setDouble(uint32_t, double, bool) override {}
    void setInt(uint32_t, int32_t, bool) override {}
    int32_t getInt(uint32_t) override { return 0; }
    double getDouble(uint32_t) override { return 0; }
    const char* getString(uint32_t) override { return json; }

    void* moduleData = nullptr; // the host leaves it alone
    char* json = nullptr;
};

// Modelling modules get all their input at once, again and again, and learn a model from it.

/** All frames of one buffer. */
struct LemuDataBlock
{
    uint32_t numFrames;
    float* values;
    int32_t* varRows; // or null
    bool hasTimeTags;
    union
    {
        double startTime; // ms
        double* timeTags;
    };
};
static_assert(sizeof(LemuDataBlock) == 40);

class lemu_model_data
{
public:
    /** The bytes that the text needs, with its ending zero. */
    virtual int json_size() = 0;
    virtual void to_json(char* buffer, int size) = 0;

protected:
    ~lemu_model_data() = default;
};

/** A modelling module. Its receivers must be modelling modules, too: it calls their `setup` and `train` with
    its output. */
class Lemu : public Vuro
{
public:
    using Vuro::Vuro;

    virtual int setup(int numBuffers, int numTracks, const int* frameCounts,
                      const VuroStreamAttributes* formats[]) = 0;
    virtual int train(int iteration, int trackPosition, int numBlocks, const LemuDataBlock* blocks) = 0;
    /** The largest number of iterations; 0 means that the training ends only when the model has converged. */
    virtual int maxIter() { return 0; }
    virtual bool converged(double* /*metric*/) { return true; }
    /** The model stays the module's; null when there is none. */
    virtual lemu_model_data* getmodel() = 0;
};

/** The host's object that holds a module. The code that asked for the object deletes the module, but not the
    object. */
struct VuroModuleObject
{
    t_object object;
    Vuro* module;
};

/** Registers the class of a module; a module's `ext_main` needs to do nothing else. The class name is "vuro."
    or "lemu." followed by the module's name. */
template <typename Module>
void vuro_registerModule(const char* className)
{
    static t_class* moduleClass;
    const auto make = +[](t_symbol*, long ac, t_atom* av) -> void* {
        if (ac != 1 || av->a_type != A_OBJ) return nullptr; // a module is no box for patches
        auto* x = static_cast<VuroModuleObject*>(object_alloc(moduleClass));
        if (x) x->module = new Module(static_cast<Vuro::Parent*>(atom_getobj(av)));
        return x;
    };
    moduleClass =
        class_new(className, asMethod(make), nullptr, sizeof(VuroModuleObject), nullptr, A_GIMME, 0);
    class_register(gensym("box"), moduleClass);
}
