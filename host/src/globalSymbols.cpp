// Global names: which objects are bound to a symbol, and which objects wait for that.
//
// Several objects may be bound to one name. The symbol's `s_thing` is the object that was bound last; when it
// is unbound, the object before it takes its place again. The lock is never held while an object is called.

#include <algorithm>

#include "internal.h"

namespace {

struct Reference
{
    t_object* listener;
    t_symbol* classname; // NULL for any
};

struct GlobalName
{
    std::vector<t_object*> bound; // the latest last
    std::vector<Reference> references;
};

std::mutex namesLock;
std::unordered_map<t_symbol*, GlobalName>& names()
{
    static auto& all = *new std::unordered_map<t_symbol*, GlobalName>;
    return all;
}

/** The entry of a name that x has to leave when it goes. */
GlobalName& use(t_symbol* symbol, t_object* x)
{
    auto& own = x->o_host->globalNames;
    if (std::ranges::find(own, symbol) == own.end()) own.push_back(symbol);
    return names()[symbol];
}

bool isOfClass(t_object* x, const t_symbol* classname)
{
    return !classname || x->o_class->name == classname;
}

/** The objects that are notified when x is bound to a name or unbound: those that wait for objects of its
    class, and the others that are bound to the name. */
std::vector<t_object*> audience(const GlobalName& name, t_object* x)
{
    std::vector<t_object*> all;
    auto addOnce = [&](t_object* listener) {
        if (std::find(all.begin(), all.end(), listener) == all.end()) all.push_back(listener);
    };
    for (const Reference& reference : name.references) {
        if (isOfClass(x, reference.classname)) addOnce(reference.listener);
    }
    for (t_object* other : name.bound) {
        if (other != x) addOnce(other);
    }
    return all;
}

void notify(const std::vector<t_object*>& audience, t_symbol* name, const char* message, t_object* sender)
{
    for (t_object* listener : audience) {
        if (!host::isLive(listener)) continue;
        auto notify = listener->o_class->methods.find(common_symbols_gettable()->s_notify);
        if (notify != listener->o_class->methods.end())
            notify->second.function(listener, name, gensym(message), sender, nullptr);
    }
}

void unbind(t_object* x, t_symbol* symbol)
{
    std::vector<t_object*> listeners;
    {
        std::lock_guard guard(namesLock);
        GlobalName& name = names()[symbol];
        if (std::erase(name.bound, x) == 0) return;
        if (symbol->s_thing == x) symbol->s_thing = name.bound.empty() ? nullptr : name.bound.back();
        listeners = audience(name, x);
    }
    notify(listeners, symbol, "globalsymbol_unbinding", x);
}

}

void globalsymbol_bind(t_object* x, const char* name, long)
{
    if (!name || !host::isLive(x)) return;
    t_symbol* symbol = gensym(name);
    std::vector<t_object*> listeners;
    {
        std::lock_guard guard(namesLock);
        GlobalName& entry = use(symbol, x);
        std::erase(entry.bound, x);
        entry.bound.push_back(x);
        symbol->s_thing = x;
        listeners = audience(entry, x);
    }
    notify(listeners, symbol, "globalsymbol_binding", x);
}

void globalsymbol_unbind(t_object* x, const char* name, long)
{
    if (name && host::isLive(x)) unbind(x, gensym(name));
}

void* globalsymbol_reference(t_object* listener, const char* name, const char* classname)
{
    if (!name || !host::isLive(listener)) return nullptr;
    t_symbol* wanted = classname ? gensym(classname) : nullptr;
    std::lock_guard guard(namesLock);
    GlobalName& entry = use(gensym(name), listener);
    entry.references.push_back({listener, wanted});
    auto found = std::find_if(entry.bound.rbegin(), entry.bound.rend(),
                              [&](t_object* x) { return isOfClass(x, wanted); });
    return found == entry.bound.rend() ? nullptr : *found;
}

void globalsymbol_dereference(t_object* listener, const char* name, const char* classname)
{
    if (!name) return;
    t_symbol* wanted = classname ? gensym(classname) : nullptr;
    std::lock_guard guard(namesLock);
    auto& references = names()[gensym(name)].references;
    auto found = std::find_if(references.begin(), references.end(), [&](const Reference& reference) {
        return reference.listener == listener && reference.classname == wanted;
    });
    if (found != references.end()) references.erase(found);
}

void host::leaveGlobalSymbols(t_object* x)
{
    if (x->o_host->globalNames.empty()) return;
    std::vector<t_symbol*> bound;
    {
        std::lock_guard guard(namesLock);
        for (t_symbol* symbol : x->o_host->globalNames) {
            GlobalName& name = names()[symbol];
            std::erase_if(name.references,
                          [&](const Reference& reference) { return reference.listener == x; });
            if (std::find(name.bound.begin(), name.bound.end(), x) != name.bound.end())
                bound.push_back(symbol);
        }
    }
    for (t_symbol* symbol : bound) unbind(x, symbol);
}
