// What state managers ask of objects: parameters and presets.
//
// A class with parameters has the attribute "parameter_enable", and its state, as its methods "getvalueof"
// and "setvalueof" exchange it, is the hidden attribute "parameter_value", so that a patch reaches it.

#include "internal.h"

namespace {

t_max_err getState(t_object* x, void*, long* ac, t_atom** av)
{
    auto found = x->o_class->methods.find(gensym("getvalueof"));
    if (found == x->o_class->methods.end()) return MAX_ERR_GENERIC;
    *ac = 0;
    *av = nullptr;
    found->second.function(x, ac, av);
    return MAX_ERR_NONE;
}

t_max_err setState(t_object* x, void*, long ac, t_atom* av)
{
    auto found = x->o_class->methods.find(gensym("setvalueof"));
    if (found == x->o_class->methods.end()) return MAX_ERR_GENERIC;
    found->second.function(x, ac, av);
    return MAX_ERR_NONE;
}

/** Keeps something about an object's parameter as a hidden attribute of its own. */
t_max_err keepInfo(t_object* x, const std::string& name, long ac, t_atom* av)
{
    if (!host::isLive(x)) return MAX_ERR_INVALID_PTR;
    object_addattr(x, attribute_new(name.c_str(), nullptr, 0, nullptr, nullptr));
    object_attr_addattr_parse(x, name.c_str(), "invisible", gensym("long"), 0, "1");
    return object_attr_setvalueof(x, gensym(name.c_str()), ac, av);
}

}

t_max_err class_parameter_init(t_class* c)
{
    if (!c) return MAX_ERR_INVALID_PTR;
    class_addattr(c, attr_offset_new("parameter_enable", gensym("long"), 0, nullptr, nullptr,
                                     offsetof(t_object, b_parameter_enable)));
    class_attr_addattr_parse(c, "parameter_enable", "style", gensym("symbol"), 0, "onoff");
    class_attr_addattr_parse(c, "parameter_enable", "save", gensym("long"), 0, "1");
    class_addattr(c, attribute_new("parameter_value", nullptr, 0, asMethod(getState), asMethod(setState)));
    return class_attr_addattr_parse(c, "parameter_value", "invisible", gensym("long"), 0, "1");
}

t_max_err object_parameter_init(t_object* x, long type)
{
    t_atom a;
    atom_setlong(&a, type);
    return keepInfo(x, "_parameter_type", 1, &a);
}

t_max_err object_parameter_setinfo(t_object* x, long index, long ac, t_atom* av)
{
    return keepInfo(x, "_parameter_info" + std::to_string(index), ac, av);
}

t_max_err object_parameter_notify(t_object* x, t_symbol*, t_symbol*, void*, void*)
{
    // a state manager reads "parameter_value" when it stores, so there is nothing to bring up to date
    return host::isLive(x) ? 0 : MAX_ERR_INVALID_PTR;
}

t_max_err object_parameter_free(t_object* x)
{
    // what is kept about the parameter are attributes of the object, which go with it
    return host::isLive(x) ? 0 : MAX_ERR_INVALID_PTR;
}

void host::registerPresets()
{
    static t_class* const c = class_new("binbuf", nullptr, nullptr, sizeof(t_object), nullptr, 0);
    static auto* const presets = static_cast<t_object*>(object_alloc(c));
    gensym("_preset")->s_thing = presets;
}

void binbuf_insert(void* x, t_symbol* selector, short ac, t_atom* av)
{
    if (!x || !av) return;
    std::string line = "preset:";
    if (selector && *selector->s_name) line += std::string(" ") + selector->s_name;
    for (short i = 0; i < ac; i++) {
        const std::string box = av[i].a_type == A_OBJ ? host::nameOf(av[i].a_w.w_obj) : "";
        line += " " + (box.empty() ? host::textOf(1, &av[i]) : box);
    }
    post("%s", line.c_str());
}
