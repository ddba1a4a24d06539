// Patch files: the boxes and cords of the top patcher as JSON.
//
//     {"patcher": {"boxes": [{"box": {"id": "obj-1", "maxclass": …, "text": …, …}}, …],
//                  "lines": [{"patchline": {"source": ["obj-1", 0], "destination": ["obj-2", 0]}}, …]}}
//
// A box's dictionary is what its new routine finds when it is made again. The attributes marked "save" go
// through their getters and setters, so an object saves whatever it likes, also as arrays within arrays.

#include <filesystem>

#include "patchers.h"
#include "values.h"

namespace fs = std::filesystem;

namespace {

t_atom objectAtom(void* x)
{
    t_atom a;
    atom_setobj(&a, x);
    return a;
}

/** {"name": {…}}, as the lists of a patch file hold their elements. */
t_atom wrapped(const char* name, t_dictionary* inner)
{
    t_dictionary* d = dictionary_new();
    dictionary_appenddictionary(d, gensym(name), (t_object*)inner);
    return objectAtom(d);
}

/** The atoms of an attribute are the caller's, with the atom arrays in them: so the dictionary takes them
    over. */
t_dictionary* saveAttributes(t_object* box, t_dictionary* saved)
{
    long count = 0;
    t_symbol** names = nullptr;
    object_attr_getnames(box, &count, &names);
    for (long i = 0; i < count; i++) {
        if (!object_attr_getlong(object_attr_get(box, names[i]), gensym("save"))) continue;
        long ac = 0;
        t_atom* av = nullptr;
        if (object_attr_getvalueof(box, names[i], &ac, &av) != MAX_ERR_NONE) continue;
        if (ac == 1 && av->a_type != A_OBJ)
            dictionary_appendatom(saved, names[i], av);
        else if (ac > 0 || !box->o_class->draws)
            dictionary_appendatoms(saved, names[i], ac, av);
        sysmem_freeptr(av);
    }
    sysmem_freeptr(names);
    return saved;
}

std::string idOf(size_t index)
{
    return "obj-" + std::to_string(index + 1);
}

t_atom boxEntry(t_object* box, size_t index)
{
    const hostrecord& record = *box->o_host;
    t_dictionary* d = dictionary_new();
    dictionary_appendsym(d, gensym("id"), gensym(idOf(index).c_str()));
    dictionary_appendsym(d, gensym("maxclass"), record.text.empty() ? box->o_class->name : gensym("newobj"));
    if (!record.text.empty()) dictionary_appendsym(d, gensym("text"), gensym(record.text.c_str()));
    dictionary_appendatoms(d, gensym("patching_rect"), 4, host::atomsOf(box->b_patching_rect).data());
    if (record.varname) dictionary_appendsym(d, gensym("varname"), record.varname);
    if (box->o_class->draws)
        saveAttributes(box, d);
    else
        dictionary_appenddictionary(d, gensym("saved_object_attributes"),
                                    (t_object*)saveAttributes(box, dictionary_new()));
    return wrapped("box", d);
}

/** A cord's end: the box's id and the number of its outlet or inlet. */
void appendEnd(t_dictionary* line, const char* key, size_t box, int number)
{
    t_atom end[2];
    atom_setsym(&end[0], gensym(idOf(box).c_str()));
    atom_setlong(&end[1], number);
    dictionary_appendatoms(line, gensym(key), 2, end);
}

std::vector<t_atom> cordEntries(const std::vector<t_object*>& boxes)
{
    std::vector<t_atom> lines;
    for (size_t from = 0; from < boxes.size(); from++) {
        for (int number = 0; const Outlet* outlet = host::outletAt(boxes[from], number); number++) {
            for (const Inlet& inlet : *outlet->cords.load()) {
                const auto target = std::find(boxes.begin(), boxes.end(), inlet.object);
                if (target == boxes.end()) continue;
                t_dictionary* line = dictionary_new();
                appendEnd(line, "source", from, number);
                appendEnd(line, "destination", target - boxes.begin(), inlet.number);
                lines.push_back(wrapped("patchline", line));
            }
        }
    }
    return lines;
}

t_dictionary* patchOf(const Patcher& patcher)
{
    std::vector<t_atom> boxes;
    for (size_t i = 0; i < patcher.boxes.size(); i++) boxes.push_back(boxEntry(patcher.boxes[i], i));
    const std::vector<t_atom> lines = cordEntries(patcher.boxes);

    t_dictionary* d = dictionary_new();
    dictionary_appendatoms(d, gensym("boxes"), (long)boxes.size(), boxes.data());
    dictionary_appendatoms(d, gensym("lines"), (long)lines.size(), lines.data());
    return (t_dictionary*)wrapped("patcher", d).a_w.w_obj;
}

void setPath(Patcher& patcher, const fs::path& path)
{
    std::error_code ignored;
    patcher.path = gensym(fs::absolute(path, ignored).lexically_normal().c_str());
}

/** Calls `use` with every dictionary of that name in a list of them. */
template <typename Use>
void forEach(t_dictionary* patch, const char* list, const char* name, Use use)
{
    long ac = 0;
    t_atom* av = nullptr;
    dictionary_getatoms(patch, gensym(list), &ac, &av);
    for (long i = 0; i < ac; i++) {
        t_object* element = nullptr;
        if (host::holds(av[i], "dictionary") &&
            dictionary_getdictionary((t_dictionary*)av[i].a_w.w_obj, gensym(name), &element) == MAX_ERR_NONE)
            use((t_dictionary*)element);
    }
}

/** A scripting name that is taken gets the smallest number that makes it free. */
void makeNameFree(const Patcher& patcher, t_dictionary* box)
{
    t_symbol* wanted = nullptr;
    if (dictionary_getsym(box, gensym("varname"), &wanted) != MAX_ERR_NONE) return;
    t_symbol* name = wanted;
    for (int n = 1; host::findBox(patcher, name); n++)
        name = gensym((wanted->s_name + std::to_string(n)).c_str());
    dictionary_appendsym(box, gensym("varname"), name);
}

using BoxesById = std::map<t_symbol*, t_object*>;

/** Where a cord of the file ends; without an object when the box isn't there. */
Inlet findEnd(t_dictionary* line, const char* key, const BoxesById& boxes)
{
    long ac = 0;
    t_atom* av = nullptr;
    if (dictionary_getatoms(line, gensym(key), &ac, &av) != MAX_ERR_NONE || ac < 2) return {};
    const auto box = boxes.find(atom_getsym(av));
    return box == boxes.end() ? Inlet{} : Inlet{box->second, (int)atom_getlong(av + 1)};
}

void makePatch(Patcher& patcher, t_dictionary* patch)
{
    BoxesById boxes;
    forEach(patch, "boxes", "box", [&](t_dictionary* box) {
        makeNameFree(patcher, box);
        t_symbol* id = gensym("");
        dictionary_getsym(box, gensym("id"), &id);
        if (t_object* x = host::makeBox(patcher, box)) boxes[id] = x;
    });
    forEach(patch, "lines", "patchline", [&](t_dictionary* line) {
        const Inlet source = findEnd(line, "source", boxes);
        const Inlet destination = findEnd(line, "destination", boxes);
        if (source.object && destination.object)
            host::connect(source.object, source.number, destination.object, destination.number);
    });
}

}

bool host::savePatch(const std::string& path)
{
    t_symbol* before = top().path;
    setPath(top(), path); // first, since boxes save paths that are relative to it
    t_dictionary* patch = patchOf(top());
    const bool written = writeJsonFile(path, patch);
    object_free(patch);
    if (written) return true;
    top().path = before;
    error("can't write %s", path.c_str());
    return false;
}

bool host::openPatch(const std::string& name)
{
    const std::string path = findFile(name);
    std::string problem = "no patch file";
    t_dictionary* whole = readJsonFile(path, problem);
    t_object* patch = nullptr;
    const bool isPatch = dictionary_getdictionary(whole, gensym("patcher"), &patch) == MAX_ERR_NONE;
    if (isPatch) {
        setPath(top(), path);
        makePatch(top(), (t_dictionary*)patch);
    } else {
        error("can't open %s: %s", name.c_str(), problem.c_str());
    }
    object_free(whole);
    return isPatch;
}
