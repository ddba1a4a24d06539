// Writes and reads the look of a box as a dictionary, for presets and for "todict". The look is the entry
// "gui", with a dictionary for each part of the box and a list of dictionaries for its views.
//
// Stored dictionaries rely on the keys and their order. Views stand in the order of their tracks, the audio
// view first. Indices count from 0, and the parts of colours run from 0 to 1. The tables of properties say
// what a key holds and what its absence means.

#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "editors/framework/interfaces/guiInterface.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/boxAccessors.h"
#include "gui/properties/properties.h"
#include "gui/properties/viewProperties.h"
#include "gui/tables/access.h"

#include <max/max.h>

#include <cmath>

/** The values of all keys at one moment. It is made on the main thread, because only there can views be
    asked, and may then be read on any thread. */
struct ITavoLook
{
    struct Entry
    {
        t_symbol* key;
        Values values;
        bool isList = false; // written as a list even if it has one value
    };
    using Entries = std::vector<Entry>;
    std::vector<Entries> sections, views;
};

namespace {

using juce::String;

// "maintarck" is spelled so in stored dictionaries.
constexpr struct Section
{
    const char* name;
    const char* prefix; // the start of its properties' names
    const char* keys;
} sections[] = {
    {"globals", "",
     "orientation layout opacity opacityprogressive foremost domain_bounds bgcolor alignviewbounds "
     "autobounds refreshrate autorefreshrate windresize outputvalues outputmouse outputkeys "
     "outputselection outputtimeselection outputviewname useplaceholders maintarck freeze tool"},
    {"toolbar", "toolbar_", "visible position size bgcolor"},
    {"tabs", "tabs_", "visible position size"},
    {"bufferchooser", "bufferchooser_", "visible position size shape bgcolor fgcolor"},
    {"domainscrollbar", "domainscrollbar_", "visible size color"},
    {"domainruler", "domainruler_", "visible position size grid bgcolor fgcolor unit"},
    {"rangeruler", "rangeruler_", "visible size grid"},
    {"region", "region_", "bounds color visible"},
    {"cursor", "cursor_",
     "position shape visible size circlewidth circleheight sizeunit color followmouse nearest nearestcolor "
     "circlefilled circleedgecolor circlefillcolor"},
    {"split", "splitbars_", "visible size color"},
};

juce::StringArray wordsIn(const char* keys)
{
    return juce::StringArray::fromTokens(keys, false);
}

const BoxProperty& boxPropertyOf(const Section& section, const String& key)
{
    if (key == "maintarck") return *itavo_findBoxProperty("maintrack");
    if (key == "refreshrate")
        return *itavo_findBoxProperty("autoupdate"); // the chosen rate, not the one in use
    return *itavo_findBoxProperty((section.prefix + key).toStdString());
}

/** The key of a property in a view's dictionary, which also begins with the key "interface". */
String savedKeyOf(const ViewProperty& property)
{
    return property.name == std::string_view("grid color") ? "header_gridcolor" : itavo_keyOf(property);
}

std::vector<ViewIndex> viewsInTrackOrder(ITavo* x)
{
    std::vector<ViewIndex> views;
    if (x->views->audioView().value >= 0) views.push_back(x->views->audioView());
    for (int slot = 0; slot < x->views->getNumSlots(); slot++)
        views.push_back(x->views->viewOfSlot(TrackSlot(slot)));
    return views;
}

// Taking the look, on the main thread

using Keys = std::vector<std::pair<t_symbol*, const BoxProperty*>>;

std::vector<Keys> lookUpSections()
{
    std::vector<Keys> found;
    for (const Section& section : sections) {
        Keys& keys = found.emplace_back();
        for (const String& key : wordsIn(section.keys))
            keys.emplace_back(itavo_stringToSymbol(key), &boxPropertyOf(section, key));
    }
    return found;
}

ITavoLook::Entries takeSection(ITavo* x, const Keys& keys)
{
    ITavoLook::Entries entries;
    for (const auto& [key, property] : keys) {
        const bool isForemost = property->name == std::string_view("foremost");
        entries.push_back(
            {key, isForemost ? toValues(boxAccessors::viewInFront(x).value) : property->get(x)});
    }
    return entries;
}

ITavoLook::Entries takeView(const WexaEditor* view)
{
    if (!view) return {};
    ITavoLook::Entries entries = {{gensym("interface"), toValues(view->getInterface()->name)}};
    for (const ViewProperty* property : viewPropertiesIn<&PropertyOptions::inPresets>()) {
        const PropertyGetter& asSaved = property->options.asSaved;
        entries.push_back({itavo_stringToSymbol(savedKeyOf(*property)),
                           asSaved ? asSaved(*view) : itavo_readViewProperty(*view, *property),
                           property->isList()});
    }
    return entries;
}

std::shared_ptr<const ITavoLook> takeLook(ITavo* x)
{
    static const auto keysOfSections = lookUpSections();
    const auto look = std::make_shared<ITavoLook>();
    for (const auto& keys : keysOfSections) look->sections.push_back(takeSection(x, keys));
    for (const ViewIndex view : viewsInTrackOrder(x))
        look->views.push_back(takeView(x->views->getEditor(view)));
    return look;
}

std::shared_ptr<const ITavoLook> currentLook(ITavo* x)
{
    if (!systhread_ismainthread()) {
        const std::lock_guard guard(x->work->keptLookLock);
        return x->work->keptLook;
    }
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    return takeLook(x);
}

// Writing, on any thread

t_object* dictionaryOf(const ITavoLook::Entries& entries)
{
    t_dictionary* d = dictionary_new();
    for (const auto& [key, values, isList] : entries) {
        const std::vector<t_atom> atoms = itavo_toAtoms(values, values.size());
        if (atoms.size() == 1 && !isList)
            dictionary_appendatom(d, key, atoms.data());
        else if (!atoms.empty())
            dictionary_appendatoms(d, key, long(atoms.size()), atoms.data());
    }
    return reinterpret_cast<t_object*>(d);
}

// Reading. A missing dictionary counts as an empty one.

std::span<t_atom> atomsAt(t_dictionary* d, const String& key)
{
    long ac = 0;
    t_atom* av = nullptr;
    const bool isThere = d && dictionary_getatoms(d, itavo_stringToSymbol(key), &ac, &av) == MAX_ERR_NONE;
    return {av, isThere ? size_t(ac) : 0};
}

Values valuesAt(t_dictionary* d, const String& key)
{
    return itavo_toValues(atomsAt(d, key));
}

t_dictionary* dictionaryAt(t_dictionary* d, const char* key)
{
    t_object* inner = nullptr;
    if (d) dictionary_getdictionary(d, gensym(key), &inner);
    return reinterpret_cast<t_dictionary*>(inner);
}

t_dictionary* dictionaryIn(const t_atom& atom)
{
    void* object = atom_getobj(&atom);
    return object_classname(object) == gensym("dictionary") ? static_cast<t_dictionary*>(object) : nullptr;
}

void readSection(ITavo* x, const Section& section, t_dictionary* d)
{
    for (const String& key : wordsIn(section.keys)) {
        // `readWhatIsShown` sets these two, after the views.
        if (key == "foremost" || key == "domain_bounds") continue;
        const BoxProperty& property = boxPropertyOf(section, key);
        const Values values = valuesAt(d, key);
        const bool isRead = !values.empty() && property.set(x, values, Via::dictionary);
        if (!isRead && property.options.absent)
            property.set(x, valuesOfText(property.options.absent), Via::dictionary);
        itavo_touch(x, gensym(property.name));
    }
}

std::optional<Values> checkSaved(const ViewProperty& property, Values values)
{
    if (property.kind == PropertyKind::colour)
        return values.size() < 4 ? std::nullopt : property.check(itavo_asFloats(values));
    if (property.has(wholeGroups)) values.resize(values.size() - values.size() % property.options.group);
    return values.empty() ? std::nullopt : property.check(values);
}

/** Clears the lists that a dictionary doesn't contain if they are empty. */
void forgetLists(WexaEditor& view)
{
    view.buffers.visibleIndices.clear();
    view.buffers.inactiveIndices.clear();
    view.buffers.allBuffersShown = true;
    view.setColourPattern({}, {});
    view.forgetParamRanges();
}

void itavo_readViewDictionary(ITavo* x, ViewIndex view, t_dictionary* d)
{
    if (!d || !x->views->getEditor(view)) return;
    if (const Values name = valuesAt(d, "interface"); !name.empty() && name[0].isText()) {
        itavo_changeViewInterface(x, view, itavo_stringToSymbol(name[0].text));
        forgetLists(*x->views->getEditor(view));
    }
    for (const ViewProperty* property : viewPropertiesIn<&PropertyOptions::inPresets>()) {
        std::optional<Values> values = checkSaved(*property, valuesAt(d, savedKeyOf(*property)));
        if (!values && property->options.absent) values = property->check(*property->options.absent);
        if (values) itavo_storeViewProperty(x, view, *property, *values);
    }
    if (valuesAt(d, "bounds").empty())
        x->views->editors().changeViews(view, {.align = true}, &WexaEditor::forgetBounds);
}

/** How many audio views the box has more than the stored list of views: 1 if a buffer~ has appeared since the
    list was written, -1 if it has gone, else 0. */
int countNewAudioViews(ITavo* x, std::span<t_atom> entries)
{
    const Values first = entries.empty() ? Values() : valuesAt(dictionaryIn(entries[0]), "interface");
    if (first.empty()) return 0;
    return (x->views->audioView().value >= 0) - first[0].text.startsWith("buffer_");
}

/** Has the list that "vieworder" has set name the views as they stand now, or it would undo the recalled order when
    the views are sorted next. */
void keepViewOrder(ITavo* x)
{
    std::vector<t_symbol*>& names = x->settings.viewOrder;
    if (names.empty()) return;
    names.clear();
    for (const auto& view : x->views->editors().getEditors())
        names.push_back(itavo_stringToSymbol(view->getEditorName()));
}

void readViews(ITavo* x, std::span<t_atom> entries)
{
    std::vector<ViewIndex> views = viewsInTrackOrder(x);
    const int newAudioViews = countNewAudioViews(x, entries);
    if (newAudioViews < 0) entries = entries.subspan(1);
    if (newAudioViews > 0) views.erase(views.begin());
    for (size_t i = 0; i < std::min(views.size(), entries.size()); i++)
        itavo_readViewDictionary(x, views[i], dictionaryIn(entries[i]));
    x->views->sortViewsByDisplayOrder();
    keepViewOrder(x);
}

/** Restores the foremost view and the shown domain. The views are told of changed data first: if they were
    told later, they would show the whole domain again. */
void readWhatIsShown(ITavo* x, t_dictionary* globals, int newAudioViews)
{
    {
        const ContainerLock lock(tavoObj_container(&x->obj));
        itavo_catchUpViews(x);
    }
    const Indices stored = integersOf(valuesAt(globals, "foremost"));
    const bool isStored = !stored.empty() && stored[0] >= 0;
    const ViewIndex foremost(isStored ? saturatedInt(stored[0] + double(newAudioViews)) : -1);
    if (foremost.value >= 0) itavo_setForemost(x, foremost);
    const std::vector<double> ends = numbersOf(valuesAt(globals, "domain_bounds"));
    if (ends.size() < 2 || !(ends[0] < ends[1]) || !std::isfinite(ends[1] - ends[0])) return;
    x->settings.domain = {ends[0], ends[1]};
    x->views->editors().domainEngine().setDomain(x->settings.domain);
}

}

void itavo_keepLook(ITavo* x)
{
    constexpr double interval = 50; // ms; asking every view takes too long for every message of a stream
    ITavoScreen& screen = *x->screen;
    double now;
    clock_getftime(&now);
    if (now < screen.nextLookTime) return clock_fdelay(screen.lookClock, screen.nextLookTime - now);
    TavoContainer* container = tavoObj_container(&x->obj); // views read the names of their columns from it
    if (!itavo_tryLockContainer(container)) return clock_fdelay(screen.lookClock, interval);
    screen.nextLookTime = now + interval;
    std::shared_ptr<const ITavoLook> look = takeLook(x);
    itavo_unlockContainer(container);
    const std::lock_guard guard(x->work->keptLookLock);
    x->work->keptLook.swap(look);
}

void itavo_writeGuiConfig(ITavo* x, t_dictionary* d)
{
    const std::shared_ptr<const ITavoLook> look = currentLook(x);
    if (!look) return;
    t_dictionary* gui = dictionary_new();
    for (size_t i = 0; i < std::size(sections); i++)
        dictionary_appenddictionary(gui, gensym(sections[i].name), dictionaryOf(look->sections[i]));
    std::vector<t_atom> views;
    for (const ITavoLook::Entries& view : look->views) atom_setobj(&views.emplace_back(), dictionaryOf(view));
    dictionary_appendatoms(gui, gensym("views"), long(views.size()), views.data());
    dictionary_appenddictionary(d, gensym("gui"), reinterpret_cast<t_object*>(gui));
}

void itavo_readGuiConfig(ITavo* x, t_dictionary* d)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    const t_atom_long verbose = x->obj.verbose.exchange(0);
    if (t_dictionary* gui = dictionaryAt(d, "gui")) {
        const EditorContainer::Batch batch(x->views->editors());
        const Rgba tabsColour = x->settings.tabsBackground;
        const bool haveOwnColour = tabsColour != x->settings.background;
        for (const Section& section : sections)
            if (t_dictionary* part = dictionaryAt(gui, section.name)) readSection(x, section, part);
        // The box's background colour has spread to the tabs. A colour of their own isn't in the dictionary, and stays.
        if (haveOwnColour) x->settings.tabsBackground = tabsColour;
        itavo_pushSettings(x);
        const std::span<t_atom> views = atomsAt(gui, "views");
        readViews(x, views);
        readWhatIsShown(x, dictionaryAt(gui, "globals"), countNewAudioViews(x, views));
    }
    x->obj.verbose = verbose;
    itavo_touchViewAttributes(x);
    itavo_refreshLayers(x);
}
