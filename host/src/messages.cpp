// Messages: how atoms become the arguments of a method, and which method a message reaches.
//
// A method is a function of any signature. The processor's calling convention passes integers and pointers in
// one set of registers and doubles in another, each in the order of the arguments, and further integers on
// the stack. So one call with all of them filled serves every signature. Nothing here allocates; classes are
// read without locks.

#include "internal.h"

namespace {

constexpr int maximalIntegers = 10;
constexpr int maximalFloats = 8;

struct Arguments
{
    t_ptr_int integers[maximalIntegers] = {};
    double floats[maximalFloats] = {};
    int integerCount = 0;
    int floatCount = 0;

    template <typename T>
    void add(T value)
    {
        if (integerCount < maximalIntegers) integers[integerCount++] = (t_ptr_int)value;
    }
    void addFloat(double value)
    {
        if (floatCount < maximalFloats) floats[floatCount++] = value;
    }
};

void* call(method function, const Arguments& arguments)
{
    using I = t_ptr_int;
    using D = double;
    using Any = void* (*)(I, I, I, I, I, I, D, D, D, D, D, D, D, D, I, I, I, I);
    const auto& i = arguments.integers;
    const auto& d = arguments.floats;
    return host::asFunction<Any>(function)(i[0], i[1], i[2], i[3], i[4], i[5], d[0], d[1], d[2], d[3], d[4],
                                           d[5], d[6], d[7], i[6], i[7], i[8], i[9]);
}

/** One atom (or NULL for an absent one) as an argument of the type; false when it can't be. */
bool addArgument(Arguments& arguments, short type, const t_atom* a)
{
    const bool optional = type == A_DEFLONG || type == A_DEFFLOAT || type == A_DEFSYM;
    if (!a && !optional) return false;
    switch (type) {
    case A_LONG:
    case A_DEFLONG: arguments.add(atom_getlong(a)); return !a || host::isNumber(*a);
    case A_FLOAT:
    case A_DEFFLOAT: arguments.addFloat(atom_getfloat(a)); return !a || host::isNumber(*a);
    case A_SYM:
    case A_DEFSYM: arguments.add(atom_getsym(a)); return !a || !host::isNumber(*a);
    case A_OBJ: arguments.add(atom_getobj(a)); return a->a_type == A_OBJ;
    default: return false;
    }
}

bool takesAtoms(const std::vector<short>& types)
{
    return !types.empty() && (types[0] == A_GIMME || types[0] == A_GIMMEBACK);
}

bool addArguments(Arguments& arguments, const std::vector<short>& types, t_symbol* selector, long ac,
                  const t_atom* av)
{
    if (takesAtoms(types)) {
        arguments.add(selector);
        arguments.add(ac);
        arguments.add(av);
        return true;
    }
    for (size_t i = 0; i < types.size(); ++i) {
        if (!addArgument(arguments, types[i], static_cast<long>(i) < ac ? av + i : nullptr)) return false;
    }
    return true;
}

/** A number also reaches the method for the other kind of numbers. */
const MethodEntry* findNumberMethod(const t_class* c, t_symbol* selector)
{
    const t_common_symbols_table& s = *common_symbols_gettable();
    if (selector == s.s_int) return host::findMethod(c, s.s_float);
    if (selector == s.s_float) return host::findMethod(c, s.s_int);
    return nullptr;
}

/** Notes through which inlet a message came, as long as the message is handled. The message may free the
    object. */
class InletScope
{
public:
    InletScope(t_object* x, uint64_t number, long inlet)
        : object(x), life(number), before(x->o_host->currentInlet)
    {
        set(inlet);
    }
    ~InletScope()
    {
        if (host::liveNumber(object) == life) set(before);
    }

private:
    void set(long inlet)
    {
        hostrecord& record = *object->o_host;
        record.currentInlet.store(inlet, std::memory_order_relaxed);
        for (Proxy* proxy : record.proxies) {
            if (proxy->variable) *proxy->variable = inlet;
        }
    }

    t_object* object;
    uint64_t life;
    long before;
};

/** Delivers a message to the object. No value when the object has nothing for it. */
std::optional<t_max_err> dispatch(t_object* x, t_symbol* selector, long ac, const t_atom* av, t_atom* result)
{
    const MethodEntry* entry = host::findMethod(x->o_class, selector);
    if (!entry) entry = findNumberMethod(x->o_class, selector);
    if (entry) return host::callMethod(x, *entry, selector, ac, av, result);
    if (const auto done = host::attributeMessage(x, selector, ac, av)) return done;
    entry = host::findMethod(x->o_class, common_symbols_gettable()->s_anything);
    if (!entry) return {};
    return host::callMethod(x, *entry, selector, ac, av, result);
}

}

const MethodEntry* host::findMethod(const t_class* c, t_symbol* selector)
{
    auto found = c->methods.find(selector);
    return found == c->methods.end() || found->second.isPrivate() ? nullptr : &found->second;
}

t_max_err host::callMethod(t_object* x, const MethodEntry& entry, t_symbol* selector, long ac,
                           const t_atom* av, t_atom* result)
{
    Arguments arguments;
    arguments.add(x);
    if (!addArguments(arguments, entry.types, selector, ac, av)) {
        object_error(x, "bad arguments for message \"%s\"", selector->s_name);
        return MAX_ERR_GENERIC;
    }
    t_atom unused = {};
    const bool answers = !entry.types.empty() && entry.types[0] == A_GIMMEBACK;
    if (answers) arguments.add(result ? result : &unused);
    const auto returned = reinterpret_cast<t_max_err>(call(entry.function, arguments));
    if (unused.a_type == A_OBJ && unused.a_w.w_obj)
        object_free(unused.a_w.w_obj); // it was made for the caller
    return answers ? returned : t_max_err(MAX_ERR_NONE);
}

void* host::callNew(const t_class* c, long ac, const t_atom* av)
{
    Arguments arguments;
    if (!c->newRoutine || !addArguments(arguments, c->newTypes, c->name, ac, av)) return nullptr;
    return call(c->newRoutine, arguments);
}

bool host::deliver(t_object* x, int inlet, t_symbol* selector, long ac, const t_atom* av)
{
    const uint64_t life = liveNumber(x);
    if (!life) return false;
    const InletScope scope(x, life, inlet);
    return dispatch(x, selector, ac, av, nullptr).has_value();
}

void host::deliverOrComplain(t_object* x, int inlet, t_symbol* selector, long ac, const t_atom* av)
{
    if (!deliver(x, inlet, selector, ac, av) && isLive(x))
        object_error(x, "doesn't understand \"%s\"", selector->s_name);
}

t_max_err object_method_typed(void* x, t_symbol* name, long ac, t_atom* av, t_atom* rv)
{
    const uint64_t life = host::liveNumber(x);
    if (!name || !life) return MAX_ERR_INVALID_PTR;
    auto* object = static_cast<t_object*>(x);
    const InletScope scope(object, life, 0);
    return dispatch(object, name, ac, av, rv).value_or(MAX_ERR_INVALID_PTR);
}

void* object_method_imp(void* x, void* name, void* p1, void* p2, void* p3, void* p4, void* p5, void* p6,
                        void* p7, void* p8)
{
    if (!host::isLive(x)) return nullptr;
    return zgetfn(static_cast<t_object*>(x), static_cast<t_symbol*>(name))(x, p1, p2, p3, p4, p5, p6, p7, p8);
}
