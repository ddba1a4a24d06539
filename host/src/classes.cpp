// Classes, and the table of those that are registered.
//
// A class is filled by its set-up on the main thread and never changes once objects of it exist, so methods
// are looked up without a lock. Classes live until the process ends.

#include <cstdarg>

#include "internal.h"

namespace {

// Builds classes, registers them under a namespace and a name, and finds them and their methods
// again. A class is made by `class_new`, filled by `class_addmethod` and becomes visible to
// `class_findbyname` through `class_register`, which loads box classes on demand when the table
// lacks them. This lock guards the table and the list of all classes, but not the contents of a
// class.
std::mutex tableLock;
std::map<std::pair<t_symbol*, t_symbol*>, t_class*>& table()
{
    // Allocated on first use and never destroyed, so it also works while other statics are being
    // set up or torn down.
    static auto& classes = *new std::map<std::pair<t_symbol*, t_symbol*>, t_class*>;
    return classes;
}

/** Keeps a class where leak checkers see it. */
t_class* forEver(t_class* c)
{
    // The table can't do this: it lacks classes that were never registered, and drops one when
    // another takes its name.
    static auto& all = *new std::vector<t_class*>;
    std::lock_guard guard(tableLock);
    all.push_back(c);
    return c;
}

t_class* findRegistered(t_symbol* nameSpace, t_symbol* name)
{
    std::lock_guard guard(tableLock);
    auto found = table().find({nameSpace, name});
    return found == table().end() ? nullptr : found->second;
}

/** Types as variable arguments, ended by 0. */
std::vector<short> readTypes(int type, va_list more)
{
    std::vector<short> types;
    // Shorts arrive as int in variable arguments, hence the type read here. A_FLOAT, A_FLOAT, 0
    // gives two entries; a leading 0 gives none and reads no further.
    for (; type != A_NOTHING; type = va_arg(more, int)) types.push_back(static_cast<short>(type));
    return types;
}

// Stands in for missing methods, so that callers of `class_method` needn't check for NULL.
void* doNothing(void*, ...)
{
    return nullptr;
}

}

void host::addBoxAttributes(t_class* c)
{
    t_symbol* type = gensym("float64");
    constexpr std::pair<const char*, size_t> rectangles[] = {
        {"patching_rect", offsetof(t_object, b_patching_rect)},
        {"presentation_rect", offsetof(t_object, b_presentation_rect)}};
    for (auto [name, offset] : rectangles) {
        // A class that has its own attribute of this name keeps it, and registering twice adds
        // nothing.
        if (!class_attr_get(c, gensym(name)))
            class_addattr(c, attr_offset_array_new(name, type, 4, 0, nullptr, nullptr, 0, offset));
    }
}

t_class* class_new(const char* name, method new_, method free_, long size, method, short type, ...)
{
    va_list more;
    va_start(more, type);
    auto* c = new maxclass{.name = gensym(name),
                           .newRoutine = new_,
                           .freeRoutine = free_,
                           .size = std::max<long>(size, sizeof(t_object)),
                           .newTypes = readTypes(type, more)};
    va_end(more);
    return forEver(c);
}

t_max_err class_addmethod(t_class* c, method m, const char* name, ...)
{
    if (!c || !m || !name) return MAX_ERR_INVALID_PTR;
    va_list types;
    va_start(types, name);
    t_symbol* selector = gensym(name);
    // Adding a method again replaces the function but lists the name once, at its first place.
    if (!c->methods.contains(selector)) c->methodNames.push_back(selector);
    c->methods[selector] = {m, readTypes(va_arg(types, int), types)};
    va_end(types);
    return MAX_ERR_NONE;
}

t_max_err class_register(t_symbol* name_space, t_class* c)
{
    if (!c || !name_space) return MAX_ERR_INVALID_PTR;
    // Done before the class enters the table, so other threads can't find it without these
    // attributes.
    if (name_space == common_symbols_gettable()->s_box) host::addBoxAttributes(c);
    std::lock_guard guard(tableLock);
    // A later class of the same name and namespace takes the place of the earlier one.
    table()[{name_space, c->name}] = c;
    return MAX_ERR_NONE;
}

t_class* class_findbyname(t_symbol* name_space, t_symbol* name)
{
    if (!name) return nullptr;
    t_symbol* box = common_symbols_gettable()->s_box;
    if (!name_space) name_space = box;
    if (t_class* c = findRegistered(name_space, name)) return c;
    // Runs without `tableLock`, because classes that are registered during the load take it
    // themselves and it isn't recursive.
    if (name_space == box) host::loadForClass(name->s_name);
    return findRegistered(name_space, name); // also when another thread has loaded it meanwhile
}

method class_method(t_class* c, t_symbol* name)
{
    if (!c) return doNothing;
    // A method of that very name wins; otherwise `anything` takes the message, if the class has
    // it.
    for (t_symbol* selector : {name, common_symbols_gettable()->s_anything}) {
        auto found = c->methods.find(selector);
        if (found != c->methods.end()) return found->second.function;
    }
    return doNothing;
}

void class_setflags(t_class* c, long flags)
{
    c->flags |= flags; // those that were set before stay
}

t_symbol* class_nameget(t_class* c)
{
    return c ? c->name : common_symbols_gettable()->s_nothing;
}

t_max_err class_getmethodnames(t_class* c, long* count, t_symbol*** names)
{
    if (!c || !count || !names) return MAX_ERR_INVALID_PTR;
    *count = static_cast<long>(c->methodNames.size());
    *names = static_cast<t_symbol**>(sysmem_newptr(*count * sizeof(t_symbol*)));
    // The array belongs to the caller, who frees it with sysmem_freeptr; the names in it are
    // shared symbols.
    if (!*names) return MAX_ERR_OUT_OF_MEM;
    std::copy(c->methodNames.begin(), c->methodNames.end(), *names);
    return MAX_ERR_NONE;
}
