// An object that was deleted is forgotten when it is next looked for. Its place in memory may be another
// object's by then, so the script's objects carry a mark.

#include "scriptObjects.h"

#include <algorithm>
#include <utility>

namespace {

// Keeps the names of objects that ".new" made or ".call" answered with. `keep` marks an object in
// its obex and lists it; the lookups drop or skip entries whose object no longer has the mark. The
// list is guarded by `objectsLock`, which isn't recursive, so `isFree`, which goes through
// `findScriptObject`, must be called without it. At the end `freeScriptObjects` empties the list
// and frees what is still there.
struct ScriptObject
{
    std::string name;
    t_object* object;
};

std::mutex objectsLock;
std::vector<ScriptObject> objects;

t_symbol* markKey()
{
    return gensym("#script");
}

bool isGone(const ScriptObject& entry)
{
    t_object* mark = nullptr;
    object_obex_lookup(entry.object, markKey(), &mark);
    return !mark;
}

void keep(const std::string& name, t_object* x)
{
    std::lock_guard guard(objectsLock);
    // Has to come before the new mark is stored: if the new object has the address of a deleted
    // one, its mark would make the old entry look alive, and the old name would lead to the new
    // object.
    std::erase_if(objects, isGone);
    object_obex_store(x, markKey(), x);
    objects.push_back({name, x});
}

bool isFree(const std::string& name)
{
    if (!host::findBox(name) && !findScriptObject(name)) return true;
    error("there is a box named %s already", name.c_str());
    return false;
}

/** The text of an answer. An object in it is freed. */
std::string describe(const t_atom& answer)
{
    if (answer.a_type != A_OBJ) return host::textOf(1, &answer);
    t_object* x = answer.a_w.w_obj;
    if (!x) return "null";
    std::string text = object_classname(x)->s_name;
    if (text == "atomarray") {
        long ac = 0;
        t_atom* av = nullptr;
        atomarray_getatoms(reinterpret_cast<t_atomarray*>(x), &ac, &av);
        text = host::textOf(ac, av);
    }
    // Comes last, because the class name and the atoms are read out of the object.
    object_free(x);
    return text;
}

std::string wordAt(const std::vector<t_atom>& atoms, size_t i)
{
    if (i >= atoms.size() || atoms[i].a_type != A_SYM) throw Malformed("a name is missing");
    return atoms[i].a_w.w_sym->s_name;
}

}

t_object* findScriptObject(const std::string& name)
{
    std::lock_guard guard(objectsLock);
    std::erase_if(objects, isGone);
    const auto found = std::ranges::find(objects, name, &ScriptObject::name);
    return found == objects.end() ? nullptr : found->object;
}

std::string nameOfScriptObject(const t_object* x)
{
    std::lock_guard guard(objectsLock);
    const auto found = std::ranges::find(objects, x, &ScriptObject::object);
    return found == objects.end() || isGone(*found) ? "" : found->name;
}

void freeScriptObjects()
{
    std::unique_lock guard(objectsLock);
    const std::vector<ScriptObject> all = std::exchange(objects, {});
    // Freed without the lock: an object that posts while it is freed leads to `Session::console`,
    // which calls `nameOfScriptObject` and so needs this lock.
    guard.unlock();
    for (const ScriptObject& entry : all)
        if (!isGone(entry)) object_free(entry.object);
}

void newScriptObject(Session&, const std::vector<t_atom>& atoms, const std::string&)
{
    const std::string name = wordAt(atoms, 0), classname = wordAt(atoms, 1);
    if (!isFree(name)) return;
    if (t_object* x = host::makeForScripts(classname, {atoms.begin() + 2, atoms.end()})) keep(name, x);
}

void callScriptObject(Session& session, const std::vector<t_atom>& atoms, const std::string&)
{
    const bool keeps = wordAt(atoms, 1) == "=";
    // "r = obj get 1" has the object's name at 2, the method at 3 and arguments from 4; "obj get
    // 1" has them at 0, 1 and 2.
    const size_t first = keeps ? 2 : 0;
    const std::string name = wordAt(atoms, first), method = wordAt(atoms, first + 1);
    t_object* x = boxNamed(name);
    // The name for the result is checked before the call, so a name that is taken leaves the
    // method uncalled.
    if (!x || (keeps && !isFree(wordAt(atoms, 0)))) return;

    std::vector<t_atom> arguments(atoms.begin() + long(first) + 2, atoms.end());
    t_atom answer = {};
    if (object_method_typed(x, gensym(method.c_str()), long(arguments.size()), arguments.data(), &answer) ==
        MAX_ERR_INVALID_PTR)
        object_error(x, "doesn't understand \"%s\"", method.c_str());
    else if (keeps && answer.a_type == A_OBJ && answer.a_w.w_obj)
        keep(wordAt(atoms, 0), answer.a_w.w_obj);
    else if (answer.a_type != A_NOTHING)
        session.show(name + "." + method + " " + describe(answer));
}
