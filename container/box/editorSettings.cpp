// Settings of the editor window. A `tavo` box sends them to its editor and keeps them for the next time that
// the window is opened.

#include "container/box/tavoClass.h"
#include "container/messages/arguments.h"
#include "core/support/atomValues.h"
#include "maxhelpers/attributeTable.h"

#include <max/max.h>

#include <algorithm>

namespace {

constexpr int mostViewsSaved = 128;

/** Whether a word behind "view" edits the track once instead of setting how the view looks. Edits aren't
    saved. */
bool isEdit(std::string_view word)
{
    constexpr std::string_view edits[] = {"set", "add", "delete", "name", "storeparams"};
    return std::ranges::find(edits, word) != std::end(edits);
}

/** Whether the name of a setting has a second word: the column or the part of the view that it is for. */
bool isFirstOfTwo(std::string_view word)
{
    constexpr std::string_view firstWords[] = {"paramcol", "paramdisplayrange", "paramdatarange", "header",
                                               "grid",     "highlight",         "scrollbars",     "toolbar"};
    return std::ranges::find(firstWords, word) != std::end(firstWords);
}

void growViews(TavoBox* x, size_t count)
{
    if (x->settings.views.size() < count) x->settings.views.resize(count);
}

std::vector<TavoTrackMark> readTrackMarks(const TavoContainer* container)
{
    TavoReadGuard guard(container->lock);
    std::vector<TavoTrackMark> marks;
    for (int i = 0; i < container->numTracks; i++) {
        const TavoTrack* track = tavoContainer_getTrack(container, 0, i);
        marks.push_back({container, track ? track->arrival : 0, tavoContainer_getTrackName(container, i)});
    }
    return marks;
}

/** Sorts the settings of the views by the tracks as they are now. They go to the same track as before, or
    else to one of its name, or else stay at their number. Settings are dropped if those of another view
    belong at that number. */
void followTracks(TavoBox* x)
{
    const std::vector<TavoTrackMark> now = readTrackMarks(tavoObj_container(&x->obj));
    std::vector<TavoTrackMark> before = std::exchange(x->settings.tracks, now);
    if (before == now) return;
    std::vector<TavoSettingTable> views = std::exchange(x->settings.views, {});
    before.resize(std::max(before.size(), views.size())); // settings may wait for tracks that come later
    std::vector<int> places(before.size(), -1), owners(now.size(), -1);
    const auto claim = [&](auto isSame) {
        for (size_t view = 0; view < before.size(); view++)
            for (size_t track = 0; track < now.size() && places[view] < 0; track++)
                if (owners[track] < 0 && isSame(before[view], now[track])) {
                    places[view] = int(track);
                    owners[track] = int(view);
                }
    };
    claim([](const TavoTrackMark& a, const TavoTrackMark& b) {
        return a.container == b.container && a.arrival == b.arrival;
    });
    claim([](const TavoTrackMark& a, const TavoTrackMark& b) { return a.name && a.name == b.name; });
    for (size_t view = 0; view < views.size(); view++) {
        const size_t place = places[view] < 0 ? view : size_t(places[view]);
        const bool isTaken = places[view] < 0 && view < now.size() && owners[view] >= 0;
        if (views[view].empty() || isTaken) continue;
        growViews(x, place + 1);
        x->settings.views[place] = std::move(views[view]);
    }
}

/** Settings are kept as text. The name of a column that can't be read back from a text, since it has a blank for
    example, is replaced by the column's number. */
t_atom withoutBlanks(TavoBox* x, int view, const t_atom& atom)
{
    if (atom.a_type != A_SYM || tavoSettings_isWord(atom.a_w.w_sym)) return atom;
    const TavoContainer* container = tavoObj_container(&x->obj);
    TavoReadGuard guard(container->lock);
    const int column = tavoContainer_getTrackMxColIndex(container, view - 1, atom.a_w.w_sym);
    return column < 0 ? atom : tavoAtom_fromLong(column);
}

/** Keeps a setting of a view. `words` are its name and the values. */
void storeForView(TavoBox* x, int view, std::span<const t_atom> words)
{
    if (words.size() < 2 || words[0].a_type != A_SYM) return;
    std::string key = words[0].a_w.w_sym->s_name;
    if (isEdit(key)) return;
    if (key == "config" && words[1].a_type == A_SYM) { // a text of several settings
        for (const auto& setting : tavoSettings_parse(words[1].a_w.w_sym->s_name))
            storeForView(x, view, setting);
        return;
    }
    const bool hasTwoWords = isFirstOfTwo(key) && words[1].a_type == A_SYM;
    if (hasTwoWords) key += std::string(" ") + words[1].a_w.w_sym->s_name;
    std::vector<t_atom> values;
    for (const t_atom& value : words.subspan(hasTwoWords ? 2 : 1))
        values.push_back(withoutBlanks(x, view, value));
    growViews(x, size_t(view));
    tavoSettings_put(x->settings.views[size_t(view) - 1], key, tavoSettings_toText(values));
}

/** Whether a key consists of the name of a message and a keyword, and the editor expects these as two
    words. */
bool isTwoWords(TavoBox* x, const std::string& key)
{
    const bool isAttributeOnly =
        key == "region_bounds" || key == "cursor_position" || key == "cursor_circlefilled";
    const size_t joint = key.find('_');
    return !isAttributeOnly && joint != key.npos &&
           zgetfn(&x->obj.object, gensym(key.substr(0, joint).c_str()));
}

/** Sends a setting to the editor in the form in which the box received it. The key can't always be used as an
    attribute name: "region_begin" isn't an attribute, and "cursor_color" doesn't take a colour of three
    values. */
void applyToEditor(TavoBox* x, const TavoViewSetting& setting)
{
    auto atoms = tavoSettings_toAtoms(setting.values);
    if (atoms.empty()) return;
    std::string message = setting.key;
    if (isTwoWords(x, message)) {
        const size_t joint = message.find('_');
        atoms.insert(atoms.begin(), tavoAtom_fromSym(gensym(message.c_str() + joint + 1)));
        message.resize(joint);
    }
    tavo_tellEditor(x, message.c_str(), std::move(atoms));
}

void applyToView(TavoBox* x, int view, const TavoViewSetting& setting)
{
    std::vector<t_atom> atoms = {tavoAtom_fromLong(view)};
    for (const std::string& text : {setting.key, setting.values}) {
        const auto words = tavoSettings_toAtoms(text);
        atoms.insert(atoms.end(), words.begin(), words.end());
    }
    tavo_tellEditor(x, "view", std::move(atoms));
}

t_max_err answerTexts(long* ac, t_atom** av, const std::vector<std::string>& texts)
{
    std::vector<t_atom> symbols;
    for (const std::string& text : texts) symbols.push_back(tavoAtom_fromSym(gensym(text.c_str())));
    return maxAttribute_answer(ac, av, symbols);
}

}

void tavo_tellEditor(TavoBox* x, const char* message, std::vector<t_atom> atoms)
{
    if (x->editor) object_method_typed(x->editor, gensym(message), long(atoms.size()), atoms.data(), nullptr);
}

void tavo_guiMessage(TavoBox* x, t_symbol* selector, long ac, t_atom* av)
{
    const std::span<const t_atom> atoms(av, ac);
    tavo_tellEditor(x, selector->s_name, {av, av + ac});
    if (atoms.empty()) return;
    // "bufferchooser visible 1" is kept as "bufferchooser_visible".
    const bool isPart = ac > 1 && av->a_type == A_SYM;
    const std::string key = selector->s_name + (isPart ? std::string("_") + av->a_w.w_sym->s_name : "");
    tavoSettings_put(x->settings.global, key, tavoSettings_toText(atoms.subspan(isPart ? 1 : 0)));
}

void tavo_view(TavoBox* x, t_symbol* selector, long ac, t_atom* av)
{
    tavo_tellEditor(x, selector->s_name, {av, av + ac});
    if (ac < 2) return;
    const std::span<const t_atom> words(av + 1, ac - 1);
    const TavoContainer* container = tavoObj_container(&x->obj);
    int view = -1;
    int numTracks;
    {
        TavoReadGuard guard(container->lock);
        numTracks = container->numTracks;
        if (tavoAtom_isNumber(*av)) view = tavoAtom_getInt(*av);
        if (av->a_type == A_SYM) view = tavoContainer_getTrackIndex(container, av->a_w.w_sym) + 1;
    }
    followTracks(x);
    const bool isAll = view == 0 && av->a_type != A_SYM;
    if (isAll)
        for (int i = 1; i <= numTracks; i++) storeForView(x, i, words);
    else if (view >= 1 && view <= numTracks)
        storeForView(x, view, words);
    else
        object_warn(&x->obj.object, "invalid view name or index in message!");
}

void tavo_clearGui(TavoBox* x, t_symbol*, long, t_atom*)
{
    x->settings = {};
    tavo_tellEditor(x, "reset", {});
}

void tavo_dumpGui(TavoBox* x, t_symbol*, long, t_atom*)
{
    for (size_t i = 0; i < x->settings.views.size(); i++) {
        const TavoSettingTable& table = x->settings.views[i];
        post("dump view table %d size %d //////////////////////////////////////////////////\n", int(i),
             int(table.size()));
        for (const TavoViewSetting& setting : table)
            post("key %s --> value %s \n", setting.key.c_str(), setting.values.c_str());
        post("end dump /////////////////////////////////////////////////////\n");
    }
}

void tavo_applySettings(TavoBox* x)
{
    followTracks(x);
    const TavoViewSettings settings = x->settings; // the editor may answer with messages
    for (const TavoViewSetting& setting : settings.global) applyToEditor(x, setting);

    const int count = std::min(int(settings.views.size()), tavoObj_container(&x->obj)->numTracks);
    for (int i = 0; i < count; i++)
        for (const bool isInterface : {true, false}) // first the kind of view, then its other settings
            for (const TavoViewSetting& setting : settings.views[size_t(i)])
                if ((setting.key == "interface") == isInterface) applyToView(x, i + 1, setting);
}

t_max_err tavo_getGlobalGuiConfig(TavoBox* x, void*, long* ac, t_atom** av)
{
    if (x->saveGui < 1) return answerTexts(ac, av, {});
    return answerTexts(ac, av, {tavoSettings_serialise(x->settings.global)});
}

void tavo_setGlobalGuiConfig(TavoBox* x, long ac, t_atom* av)
{
    if (ac != 1 || av->a_type != A_SYM) return;
    for (const auto& words : tavoSettings_parse(av->a_w.w_sym->s_name))
        if (words[0].a_type == A_SYM)
            tavoSettings_put(x->settings.global, words[0].a_w.w_sym->s_name,
                             tavoSettings_toText(std::span(words).subspan(1)));
}

t_max_err tavo_getViewGuiConfig(TavoBox* x, void*, long* ac, t_atom** av)
{
    followTracks(x);
    std::vector<std::string> texts;
    if (x->saveGui > 0)
        for (const TavoSettingTable& table : x->settings.views)
            texts.push_back(tavoSettings_serialise(table));
    texts.resize(std::min<size_t>(texts.size(), mostViewsSaved));
    return answerTexts(ac, av, texts);
}

void tavo_setViewGuiConfig(TavoBox* x, long ac, t_atom* av)
{
    const int count = int(std::min<long>(ac, mostViewsSaved));
    followTracks(x); // the texts are in the present order of the tracks
    growViews(x, count);
    for (int i = 0; i < count; i++)
        for (const auto& words : tavoSettings_parse(atom_getsym(av + i)->s_name))
            storeForView(x, i + 1, words);
}
