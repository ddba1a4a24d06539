// Boxes: how a text becomes an object in a patcher, and what a script does with it.
//
// An object belongs to its patcher and has its scripting name from its allocation on, so that what it says
// and sends while its new routine runs is known as its own.

#include <algorithm>
#include <cstdarg>
#include <span>

#include "canvas.h"
#include "patchers.h"

namespace {

/** The box whose new routine runs. */
struct Making
{
    const t_class* c;
    Patcher& patcher;
    t_symbol* varname;
    std::string text;
    t_rect place;
    // Null until an object is adopted. `becomesBox` tests it so that one making adopts a single
    // object.
    t_object* object = nullptr;
    // A new routine may make further boxes, so makings nest; this leads back to the enclosing one.
    Making* outer = nullptr;
};
// Points to a local variable of the running `makeBox`, and is null when no new routine runs on
// this thread.
thread_local Making* making = nullptr;

void adopt(t_object* x, Making& box)
{
    box.object = x;
    x->o_host->patcher = &box.patcher.header;
    x->o_host->varname = box.varname;
    x->o_host->text = box.text;
    x->b_patching_rect = box.place;
}

// The preset empty text is the result when the dictionary has no such entry.
std::string textEntry(t_dictionary* d, const char* key)
{
    const char* text = "";
    dictionary_getstring(d, gensym(key), &text);
    return text;
}

/** The place for a new box: below all others, in the size that its class asks for. */
t_rect newPlace(t_class* c, const Patcher& patcher)
{
    t_rect place = host::nextPlace(patcher);
    long ac = 0;
    t_atom* av = nullptr;
    // The default is an attribute of the class's "patching_rect" attribute. Without one the count
    // stays 0 and the size from `nextPlace` is kept.
    object_attr_getvalueof(class_attr_get(c, gensym("patching_rect")), gensym("default"), &ac, &av);
    // The default's position is ignored; its third and fourth values give width and height.
    if (ac >= 4) place = {place.x, place.y, atom_getfloat(av + 2), atom_getfloat(av + 3)};
    sysmem_freeptr(av);
    return place;
}

/** The place that the box's dictionary gives. If it gives none, a new place is chosen and added to it. */
t_rect placeOf(t_dictionary* box, t_class* c, const Patcher& patcher)
{
    long ac = 0;
    t_atom* av = nullptr;
    if (dictionary_getatoms(box, gensym("patching_rect"), &ac, &av) == MAX_ERR_NONE && ac >= 4)
        return {atom_getfloat(av), atom_getfloat(av + 1), atom_getfloat(av + 2), atom_getfloat(av + 3)};
    const t_rect place = newPlace(c, patcher);
    // Writing the place back lets a new routine that reads the dictionary see the same place as
    // the box gets.
    dictionary_appendatoms(box, gensym("patching_rect"), 4, host::atomsOf(place).data());
    return place;
}

/** A box that draws knows only its dictionary, so what was typed goes there. */
void addTypedArguments(t_dictionary* box, t_class* c, std::vector<t_atom> words)
{
    // The first word is the class name, so `words` must not be empty, or the subtraction would
    // wrap. The cap is there because the argument functions take a short count.
    const auto count = short(std::min<size_t>(words.size() - 1, INT16_MAX));
    t_atom* arguments = words.data() + 1;
    using Convert = t_max_err (*)(t_dictionary*, t_symbol*, long, t_atom*);
    // The class's own conversion gets just the plain arguments, those before the first "@name".
    if (const auto convert = host::privateMethod<Convert>(c, "stdargs"))
        convert(box, c->name, attr_args_offset(count, arguments), arguments);
    attr_args_dictionary(box, count, arguments);
    for (t_atom& word : std::span(arguments, size_t(count))) {
        // For a single atom the offset is 0 if it is an attribute name and 1 if not, so this skips
        // the values.
        if (attr_args_offset(1, &word) > 0) continue;
        const char* name = word.a_w.w_sym->s_name + 1;
        if (!class_attr_get(c, gensym(name))) error("\"%s\" is not a valid attribute argument", name);
    }
}

/** Class name and arguments of a box: the words of its text, or its "maxclass" alone. */
std::vector<t_atom> wordsOf(t_dictionary* box)
{
    std::vector<t_atom> words;
    const std::string maxclass = textEntry(box, "maxclass");
    const std::string text = textEntry(box, "text");
    // The text wins over "maxclass". A "newobj" without text yields no words at all, which
    // `makeBox` reports as an empty box.
    if (text.empty() && maxclass != "newobj") atom_setsym(&words.emplace_back(), gensym(maxclass.c_str()));
    if (!text.empty()) host::parseAtoms(text, words);
    return words;
}

/** Calls the new routine: with the box's dictionary for classes that are made from one, else with the
    arguments. */
t_object* callNewRoutine(t_class* c, t_dictionary* box, const std::vector<t_atom>& words)
{
    t_atom dictionary;
    atom_setobj(&dictionary, box);
    const bool fromDictionary = c->flags & CLASS_FLAG_NEWDICTIONARY;
    const long ac = fromDictionary ? 1 : (long)words.size() - 1;
    const t_atom* av = fromDictionary ? &dictionary : words.data() + 1;
    void* made = nullptr;
    // The box's dictionary is made available for the duration of the call, also to classes that
    // are given just their arguments.
    host::withBoxDictionary(box, [&] { made = host::callNew(c, ac, av); });
    return host::isLive(made) ? (t_object*)made : nullptr;
}

}

// Takes the first object of the awaited class. Helpers of other classes, and further objects of
// the same class, are not mistaken for the box.
void host::becomesBox(t_object* x)
{
    if (making && !making->object && x->o_class == making->c) adopt(x, *making);
}

std::array<t_atom, 4> host::atomsOf(const t_rect& rect)
{
    const double values[] = {rect.x, rect.y, rect.width, rect.height};
    std::array<t_atom, 4> atoms;
    atom_setdouble_array(4, atoms.data(), 4, values);
    return atoms;
}

t_rect host::nextPlace(const Patcher& patcher)
{
    double bottom = 0;
    for (const t_object* box : patcher.boxes)
        bottom = std::max(bottom, box->b_patching_rect.y + box->b_patching_rect.height);
    // Leaves a gap of 20 below the lowest edge: the first box goes to y 20, and with its height of
    // 22 the next goes to 62.
    return {20, bottom + 20, 200, 22};
}

t_object* host::findBox(const Patcher& patcher, t_symbol* varname)
{
    const auto found = std::ranges::find_if(
        patcher.boxes, [&](const t_object* box) { return box->o_host->varname == varname; });
    return found == patcher.boxes.end() ? nullptr : *found;
}

t_object* host::makeBox(Patcher& patcher, t_dictionary* box)
{
    const std::vector<t_atom> words = wordsOf(box);
    t_symbol* name = words.empty() ? gensym("") : atom_getsym(&words[0]);
    t_class* c = class_findbyname(gensym("box"), name);
    if (!c) {
        error("%s: no such object", words.empty() ? "empty box" : textOf(1, &words[0]).c_str());
        return nullptr;
    }

    // This must come before name and place are read: a typed "@patching_rect" with four numbers
    // enters the dictionary here and then decides the place.
    if (c->draws) addTypedArguments(box, c, words);
    const std::string varname = textEntry(box, "varname");
    Making current{.c = c,
                   .patcher = patcher,
                   .varname = varname.empty() ? nullptr : gensym(varname.c_str()),
                   .text = c->draws ? "" : textEntry(box, "text"),
                   .place = placeOf(box, c, patcher),
                   .outer = making};
    making = &current;
    t_object* x = callNewRoutine(c, box, words);
    // Restored before the result is checked, because `current` ends with this function on either
    // return.
    making = current.outer;
    if (!x) {
        error("%s: no object was made", name->s_name);
        return nullptr;
    }
    // The routine may return an object other than the one adopted during its run, or none was
    // adopted; what it returned is the box.
    if (x != current.object) adopt(x, current);
    patcher.boxes.push_back(x);
    object_attach_byptr(x, &patcher);

    t_object* saved = nullptr;
    // Classes made from a dictionary were handed the whole box and its saved attributes with it.
    // The others get them set here, once the object exists and belongs to its patcher.
    if (!(c->flags & CLASS_FLAG_NEWDICTIONARY) &&
        dictionary_getdictionary(box, gensym("saved_object_attributes"), &saved) == MAX_ERR_NONE)
        attr_dictionary_process(x, (t_dictionary*)saved);
    return x;
}

t_object* host::makeBox(const std::string& varname, const std::string& text)
{
    t_dictionary* box = dictionary_new();
    dictionary_appendsym(box, gensym("maxclass"), gensym("newobj"));
    dictionary_appendsym(box, gensym("text"), gensym(text.c_str()));
    dictionary_appendsym(box, gensym("varname"), gensym(varname.c_str()));
    t_object* x = makeBox(top(), box);
    object_free(box);
    return x;
}

t_object* host::makeForScripts(const std::string& classname, const std::vector<t_atom>& arguments)
{
    // Loading comes first because it may be what registers the class that is looked up next.
    loadForClass(classname);
    const t_class* c = class_findbyname(gensym("nobox"), gensym(classname.c_str()));
    const bool isOffered = c && c->flags & CLASS_FLAG_POLYGLOT;
    void* x = isOffered ? callNew(c, (long)arguments.size(), arguments.data()) : nullptr;
    if (!x) error(isOffered ? "%s: no object was made" : "%s: no such class for scripts", classname.c_str());
    return (t_object*)x;
}

t_object* host::findBox(const std::string& varname)
{
    return findBox(top(), gensym(varname.c_str()));
}

void host::deleteBox(t_object* box)
{
    object_free(box);
}

// Both ends are checked before giving up, so a cord that is wrong at both gets two messages.
// Nothing is connected unless both exist.
bool host::connect(t_object* from, int outlet, t_object* to, int inlet)
{
    Outlet* source = outletAt(from, outlet);
    if (!source) object_error(from, "no outlet %d", outlet);
    if (!hasInlet(to, inlet)) object_error(to, "no inlet %d", inlet);
    if (!source || !hasInlet(to, inlet)) return false;
    addCord(source, {to, inlet});
    return true;
}

void host::send(t_object* box, int inlet, t_symbol* selector, long ac, const t_atom* av)
{
    if (hasInlet(box, inlet))
        deliverOrComplain(box, inlet, selector, ac, av);
    else
        object_error(box, "no inlet %d", inlet);
}

// Gives a name just to boxes directly in the top patcher; a named box in a patcher within it
// yields "".
std::string host::nameOf(t_object* x)
{
    if (!isLive(x) || x->o_host->patcher != topPatcher() || !x->o_host->varname) return "";
    return x->o_host->varname->s_name;
}

t_object* newobject_sprintf(t_object* patcher, const char* format, ...)
{
    va_list arguments, again;
    va_start(arguments, format);
    // The text is formatted twice, once to measure it and once to write it. Each pass uses up its
    // argument list, hence the copy.
    va_copy(again, arguments);
    std::string text(std::vsnprintf(nullptr, 0, format, again) + 1, 0);
    std::vsnprintf(text.data(), text.size(), format, arguments);
    va_end(again);
    va_end(arguments);
    // Drops the terminating zero that the second pass needed room for.
    text.pop_back();

    Patcher* parent = host::asPatcher(patcher);
    std::vector<t_atom> atoms;
    if (!parent || !host::parseAtoms(text, atoms) || atoms.size() > INT16_MAX) return nullptr;
    t_dictionary* box = dictionary_new();
    // The text is read as "@name value …" entries of the box's dictionary, not as the text of a
    // box; words before the first "@name" are ignored.
    attr_args_dictionary(box, (short)atoms.size(), atoms.data());
    t_object* x = host::makeBox(*parent, box);
    object_free(box);
    return x;
}

t_object* jbox_get_patcher(t_object* box)
{
    return host::isLive(box) ? box->o_host->patcher : nullptr;
}
