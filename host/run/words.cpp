// The host's own words, ".run 500" and the like: one row each.

#include <algorithm>
#include <sstream>

#include "scriptObjects.h"
#include "words.h"

// Carries out the lines of a script that begin with a dot. `runWord` finds the word's row in a
// table, reads the text into atoms, checks their number against the row and calls its function.
// The functions rely on that check when they index `atoms`, since `textAt` doesn't test the index.
// Wrong syntax is thrown as Malformed, while a box or dictionary that isn't there is posted as an
// error and so becomes part of the output.
std::string textAt(const Atoms& atoms, size_t index)
{
    return atoms[index].a_type == A_SYM ? atoms[index].a_w.w_sym->s_name : host::textOf(1, &atoms[index]);
}

void showValue(Session& session, const std::string& name, const std::string& what, long ac, const t_atom* av)
{
    session.show(name + "." + what + " " + host::textOf(ac, av));
}

namespace {

void showLines(Session& session, const std::string& text)
{
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) session.show(line);
}

void load(Session&, const Atoms& atoms, const std::string&)
{
    host::loadExternal(textAt(atoms, 0));
}

void run(Session&, const Atoms& atoms, const std::string&)
{
    const double ms = atom_getfloat(&atoms[0]);
    // `atom_getfloat` gives 0 for a symbol, which would pass as a time, so the type is tested too.
    // 0 itself is allowed.
    if (atoms[0].a_type == A_SYM || !(ms >= 0)) throw Malformed("\".run\" takes milliseconds");
    host::pass(ms);
}

void dsp(Session&, const Atoms& atoms, const std::string&)
{
    // A missing size becomes 0 and fails the range below, so ".dsp 44100" is refused. So is ".dsp
    // off 64", where the symbol counts as a rate of 0.
    const t_atom_long size = atoms.size() > 1 ? atom_getlong(&atoms[1]) : 0;
    if (atoms.size() == 1 && textAt(atoms, 0) == "off")
        host::stopEngine();
    else if (atom_getfloat(&atoms[0]) >= 1 && size > 0 && size <= 65536)
        host::startEngine(atom_getfloat(&atoms[0]), (long)size);
    else
        throw Malformed("\".dsp\" takes a rate and a vector size, or \"off\"");
}

void scheduler(Session&, const Atoms&, const std::string& text)
{
    // Read from the text and not from `atoms`, because the first word may carry an inlet, as in
    // "a:1 set 5", and `readMessage` wants the rest as text.
    std::string rest = text;
    const BoxEnd end = takeBoxEnd(rest);
    const Message message = readMessage(rest);
    t_object* box = boxNamed(end.name);
    if (!box) return;
    // The function refers to locals of this one, so it must have run by the time `onScheduler`
    // returns.
    host::onScheduler([&] {
        host::send(box, end.number, message.selector, (long)message.atoms.size(), message.atoms.data());
    });
}

void get(Session& session, const Atoms& atoms, const std::string&)
{
    t_object* box = boxNamed(textAt(atoms, 0));
    if (!box) return;
    const std::string attribute = textAt(atoms, 1);
    // With 0 and null the attribute call allocates the atoms itself, and they are freed here once
    // they are shown.
    long ac = 0;
    t_atom* av = nullptr;
    if (object_attr_getvalueof(box, gensym(attribute.c_str()), &ac, &av) == MAX_ERR_NONE)
        showValue(session, textAt(atoms, 0), attribute, ac, av);
    else
        object_error(box, "no attribute %s", attribute.c_str());
    sysmem_freeptr(av);
}

/** Where the JSON text behind a name begins, or the end. */
size_t jsonStart(const std::string& text)
{
    // A search that finds nothing gives npos, the largest size, and so loses. For `d {"a": [1]}`
    // the searches give 1 and 7, and the answer is 1: the blank goes with the JSON.
    return std::min({text.find(" {"), text.find(" ["), text.size()});
}

/** Makes the named dictionary, or gives it new entries. */
void fillDictionary(t_symbol* name, const std::string& json)
{
    t_dictionary* made = nullptr;
    char problem[2048];
    if (dictobj_dictionaryfromstring(&made, json.c_str(), 1, problem) != MAX_ERR_NONE) {
        error("dictionary %s: %s", name->s_name, problem);
        return;
    }
    // A dictionary that exists stays the same object and gets the entries copied in, so whoever
    // holds it sees them. Both references are then given back. A new one isn't released here, as
    // it passes to the registry.
    if (t_dictionary* old = dictobj_findregistered_retain(name)) {
        dictionary_clone_to_existing(made, old);
        dictobj_release(old);
        dictobj_release(made);
    } else {
        dictobj_register(made, &name);
    }
}

void showOrFillDictionary(Session& session, const Atoms& atoms, const std::string& text)
{
    const std::string json = text.substr(jsonStart(text));
    t_symbol* symbol = gensym(textAt(atoms, 0).c_str());
    if (!json.empty()) return fillDictionary(symbol, json);
    t_dictionary* d = dictobj_findregistered_retain(symbol);
    if (!d) return error("there is no dictionary named %s", symbol->s_name);
    showLines(session, host::textOf(d));
    dictobj_release(d);
}

void answer(Session& session, const Atoms& atoms, const std::string&)
{
    if (atoms.empty()) return session.show("dialog: " + host::latestDialog());
    const std::string path = textAt(atoms, 0);
    host::answerDialog(path == "cancel" ? nullptr : &path);
}

void drop(Session&, const Atoms& atoms, const std::string&)
{
    if (t_object* box = boxNamed(textAt(atoms, 0))) host::dropFile(box, textAt(atoms, 1));
}

void path(Session&, const Atoms& atoms, const std::string&)
{
    host::addSearchPath(textAt(atoms, 0));
}
void hide(Session&, const Atoms& atoms, const std::string&)
{
    host::hideExternal(textAt(atoms, 0));
}
void save(Session&, const Atoms& atoms, const std::string&)
{
    host::savePatch(textAt(atoms, 0));
}
void open(Session&, const Atoms& atoms, const std::string&)
{
    host::openPatch(textAt(atoms, 0));
}

/** The samples of a buffer~, locked. The name is that of a box, or the buffer~'s own. */
class Samples
{
public:
    explicit Samples(const std::string& name) : reference(buffer_ref_new(nullptr, bufferName(name)))
    {
        buffer = buffer_ref_getobject(reference);
        if (!buffer) error("there is no buffer~ named %s", name.c_str());
    }
    // Only the reference was made here; `buffer` is borrowed through it. A copy would free the
    // reference a second time, so copying is deleted.
    ~Samples() { object_free(reference); }
    Samples(const Samples&) = delete;

    void show(Session& session, const std::string& name, t_atom_long first, t_atom_long count)
    {
        if (!buffer) return;
        const t_atom_long channels = buffer_getchannelcount(buffer);
        // The first frame is clamped before the count, which is cut to what lies behind it. With
        // 100 frames, a first of 90 and a count of INT64_MAX leave 10.
        first = std::clamp<t_atom_long>(first, 0, buffer_getframecount(buffer));
        count = std::clamp<t_atom_long>(count, 0, buffer_getframecount(buffer) - first);
        Atoms values((size_t)(count * channels));
        if (const float* samples = buffer_locksamples(buffer)) {
            // Samples are interleaved: with two channels, frame 3 begins at sample 6.
            atom_setfloat_array((long)values.size(), values.data(), (long)values.size(),
                                samples + first * channels);
            buffer_unlocksamples(buffer);
        }
        showValue(session, name, "samples", (long)values.size(), values.data());
    }

    void fill(const t_atom* values, size_t count)
    {
        if (!buffer) return;
        const t_atom_long channels = std::max<t_atom_long>(buffer_getchannelcount(buffer), 1);
        // Rounds up to whole frames: 5 values in 2 channels give (5 + 1) / 2 = 3 frames, and the
        // sixth sample stays at the 0 that is filled in first.
        const t_atom_long frames = ((t_atom_long)count + channels - 1) / channels;
        t_atom size[2];
        atom_setlong(&size[0], frames);
        atom_setlong(&size[1], channels);
        // Done before the samples are locked, since a new size may mean other memory.
        if (frames != buffer_getframecount(buffer))
            object_method_typed(buffer, gensym("sizeinsamps"), 2, size, nullptr);
        if (float* samples = buffer_locksamples(buffer)) {
            std::fill_n(samples, frames * channels, 0.f);
            std::transform(values, values + count, samples,
                           [](const t_atom& a) { return (float)atom_getfloat(&a); });
            buffer_unlocksamples(buffer);
        }
        buffer_setdirty(buffer);
    }

private:
    static t_symbol* bufferName(const std::string& name)
    {
        t_buffer_info info;
        t_object* box = host::findBox(name);
        const bool known =
            box && object_classname(box) == gensym("buffer~") && buffer_getinfo(box, &info) == MAX_ERR_NONE;
        return known ? info.b_name : gensym(name.c_str());
    }

    t_buffer_ref* reference;
    t_buffer_obj* buffer = nullptr;
};

void samples(Session& session, const Atoms& atoms, const std::string&)
{
    const std::string name = textAt(atoms, 0);
    const bool fills = atoms.size() > 1 && textAt(atoms, 1) == "=";
    // The table sets no upper limit, for the sake of "=", so showing checks its own: a name, a
    // first frame and a count.
    if (!fills && atoms.size() > 3)
        throw Malformed("\".samples\" takes a first frame and a count, or \"=\" and values");
    Samples buffer(name);
    if (fills)
        buffer.fill(atoms.data() + 2, atoms.size() - 2);
    else
        buffer.show(session, name, atoms.size() > 1 ? atom_getlong(&atoms[1]) : 0,
                    atoms.size() > 2 ? atom_getlong(&atoms[2]) : INT64_MAX);
}

void threads(Session& session, const Atoms&, const std::string&)
{
    for (const std::string& line : host::threadReport()) session.show(line);
}

// The numbers are the fewest and the most atoms, and the usage ends the sentence that `runWord`
// throws. `dictionary` takes just 1, as its JSON is cut off before the atoms are counted.
constexpr Word words[] = {
    {"answer", 0, 1, "path, or \"cancel\"", &answer},
    {"call", 2, many, "name method …, or result = name method …", &callScriptObject},
    {"dictionary", 1, 1, "name, or name and JSON text", &showOrFillDictionary},
    {"drop", 2, 2, "name path", &drop},
    {"dsp", 1, 2, "rate size, or \"off\"", &dsp},
    {"get", 2, 2, "name attribute", &get},
    {"hide", 1, 1, "name", &hide},
    {"load", 1, 1, "name", &load},
    {"new", 2, many, "name class …", &newScriptObject},
    {"open", 1, 1, "file", &open},
    {"path", 1, 1, "folder", &path},
    {"run", 1, 1, "milliseconds", &run},
    {"samples", 1, many, "name first count, or name = value …", &samples},
    {"save", 1, 1, "file", &save},
    {"scheduler", 2, many, "name message …", &scheduler},
    {"threads", 0, 0, "nothing", &threads},
};

// A row in `words` wins over one of the same name in `screenWords`. The result refers to a row
// itself, so both tables have to outlast the call.
const Word& wordNamed(const std::string& name)
{
    for (const std::span<const Word> table : {std::span<const Word>(words), screenWords()}) {
        const auto word = std::ranges::find_if(table, [&](const Word& w) { return name == w.name; });
        if (word != table.end()) return *word;
    }
    throw Malformed("the host knows no word \"." + name + "\"");
}

}

void runWord(Session& session, const std::string& name, const std::string& text)
{
    const Word* word = &wordNamed(name);
    // JSON has a quoting of its own, which only its reader understands.
    const bool endsWithJson = word->run == &showOrFillDictionary;
    // Of `.dictionary d {"a": 1}` only "d" is read as atoms; the function still gets the whole
    // text.
    const std::string readable = endsWithJson ? text.substr(0, jsonStart(text)) : text;
    const Atoms atoms = readAtoms(readable);
    if (atoms.size() < word->fewest || atoms.size() > word->most)
        throw Malformed("\"." + name + "\" takes " + word->usage);
    word->run(session, atoms, text);
}
