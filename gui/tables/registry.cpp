// The list of all tables. A new table needs a row in `guiInterfaceMap`, and another in `trackInterfaces` if
// it shows tracks.

#include "gui/tables/registry.h"

#include "core/track/info.h"
#include "gui/tables/access.h"
#include "gui/tables/kinds.h"

#include <map>
#include <string>
#include <string_view>

namespace {

/** The tables that were registered at run time. */
std::map<std::string, const WexaGuiInterface*, std::less<>>& registeredTables()
{
    static std::map<std::string, const WexaGuiInterface*, std::less<>> tables;
    return tables;
}

template <auto make>
const WexaGuiInterface* table()
{
    static const auto made = make();
    return &made;
}

constexpr const WexaGuiInterface* (*guiInterfaceMap[])() = {
    &table<itavo_makeMarkersTable>,     &table<itavo_makeBufferMarkersTable>,
    &table<itavo_makeWaveTable>,        &table<itavo_makeBufferWaveTable>,
    &table<itavo_makeMultiwaveTable>,   &table<itavo_makeBufferMultiwaveTable>,
    &table<itavo_makePixelsTable>,      &table<itavo_makeBufferPixelsTable>,
    &table<itavo_makeScoreTable>,       &table<itavo_makeTracesTable>,
    &table<itavo_makeSonogramTable>,    &table<itavo_makeBpfTable>,
    &table<itavo_makeMultibpfTable>,    &table<itavo_makeSplineTable>,
    &table<itavo_makeMatrixTable>,      &table<itavo_makeBufferMatrixTable>,
    &table<itavo_makeInfoTable>,        &table<itavo_makeBuffersInfoTable>,
    &table<itavo_makeSummaryTable>,     &table<itavo_makeBuffersSummaryTable>,
    &table<itavo_makeScatterplotTable>,
};

bool isVector(const TavoTrack& track)
{
    return track.data && (track.rows == 1 || track.cols == 1);
}

bool hasColumn(const TavoTrack& track, const char* name)
{
    return itavo_findColumn(&track, name) >= 0;
}

/** Notes without a column for their duration all have the same. */
bool hasNotes(const TavoTrack& track)
{
    return track.timeTags && hasColumn(track, "pitch");
}

struct TrackInterface
{
    const char* name;
    bool (*suits)(const TavoTrack&);
};

// The interfaces for tracks, in the order of the menu.
constexpr TrackInterface trackInterfaces[] = {
    {"bpf", [](const TavoTrack& t) { return t.timeTags && t.data; }},
    {"multibpf", [](const TavoTrack& t) { return t.timeTags && t.data; }},
    {"wave", [](const TavoTrack& t) { return !t.timeTags && t.data; }},
    {"multiwave", [](const TavoTrack& t) { return !t.timeTags && t.data; }},
    {"matrix", [](const TavoTrack&) { return true; }},
    {"pixels", [](const TavoTrack& t) { return !t.timeTags && isVector(t); }},
    {"scatterplot", [](const TavoTrack& t) { return t.data && t.cols > 1; }},
    {"sonogram", [](const TavoTrack&) { return true; }},
    {"markers", [](const TavoTrack& t) { return t.timeTags != nullptr; }},
    {"score", &hasNotes},
    {"traces", [](const TavoTrack& t) { return t.data != nullptr; }},
    {"spline", [](const TavoTrack& t) { return t.timeTags && t.data && tavoTrack_frameSize(&t) > 2; }},
    {"info", [](const TavoTrack&) { return true; }},
    {"summary", [](const TavoTrack&) { return true; }},
};

constexpr InterfaceChoice bufferInterfaces[] = {
    {"buffer_wave", "wave"},
    {"buffer_multiwave", "multiwave"},
    {"buffer_matrix", "matrix"},
};

/** The interface's name as in the lists, or null if the interface doesn't suit the track. */
const char* suitingName(const TavoTrack& track, std::string_view name)
{
    const auto registered = registeredTables().find(name);
    const bool isOwn = registered != registeredTables().end();
    const std::string_view kind = isOwn                   ? registered->second->kind
                                  : name == "spectrogram" ? "sonogram"
                                                          : name;
    for (const TrackInterface& interface : trackInterfaces)
        if (kind == interface.name && interface.suits(track))
            return isOwn ? registered->first.c_str() : interface.name;
    return nullptr;
}

const char* defaultName(const TavoTrack& track)
{
    constexpr int mostCurves = 8;
    const int64_t values = tavoTrack_frameSize(&track);
    if (!isVector(track)) return "matrix";
    if (hasNotes(track)) return "score";
    if (track.timeTags && track.extraType == TavoExtraLabel) return "markers";
    if (values > mostCurves) return "sonogram";
    if (track.timeTags) return values == 1 ? "bpf" : "multibpf";
    return values == 1 ? "wave" : "multiwave";
}

/** The interface that a track's info entry "gui" names. The entry is just this name, or a text that begins
    with "interface" and the name. */
std::string_view chosenName(const TavoTrack& track)
{
    constexpr std::string_view keyword = "interface ";
    t_symbol* entry = nullptr;
    if (!tavoTrack_getInfoSym(&track, gensym("gui"), &entry)) return {};
    std::string_view text = entry->s_name;
    if (!text.starts_with(keyword)) return text;
    text.remove_prefix(std::min(text.find_first_not_of(' ', keyword.size()), text.size()));
    return text.substr(0, text.find_first_of(" ,"));
}

}

void itavo_registerGuiInterface(const char* name, const WexaGuiInterface& table)
{
    registeredTables().insert_or_assign(name, &table);
}

const WexaGuiInterface* itavo_findGuiInterface(const t_symbol* name)
{
    if (const auto own = registeredTables().find(name ? name->s_name : ""); own != registeredTables().end())
        return own->second;
    for (const auto get : guiInterfaceMap)
        if (name && std::string_view(name->s_name) == get()->name) return get();
    return nullptr;
}

bool itavo_trackSupportsInterface(const TavoTrack* track, const t_symbol* name)
{
    return track && name && suitingName(*track, name->s_name);
}

t_symbol* itavo_getTrackInterfaceKind(const TavoTrack* track)
{
    return gensym(defaultName(*track));
}

t_symbol* itavo_bufferInterfaceFor(const t_symbol* name)
{
    const std::string_view text = name ? name->s_name : "";
    for (const InterfaceChoice& choice : bufferInterfaces)
        if (text == choice.name || text == choice.kind) return gensym(choice.name);
    return nullptr;
}

std::vector<InterfaceChoice> itavo_getInterfacesOfTrack(const TavoTrack* track)
{
    std::vector<InterfaceChoice> choices;
    for (const TrackInterface& interface : trackInterfaces)
        if (track && interface.suits(*track)) choices.push_back({interface.name, interface.name});
    return choices;
}

std::vector<InterfaceChoice> itavo_getInterfacesOfBuffers()
{
    return {std::begin(bufferInterfaces), std::end(bufferInterfaces)};
}

std::vector<const char*> itavo_getInterfacesOfSlots(TavoContainer* container, bool picturesOnly)
{
    const ContainerLock lock(container);
    std::vector<const char*> names;
    for (int slot = 0; container && slot < container->numTracks; ++slot) {
        const TavoTrack& track = *tavoContainer_getTrack(container, 0, slot);
        const std::string_view chosen = chosenName(track);
        const bool isGrid = chosen == "summary" || chosen == "info" || chosen == "matrix";
        const char* name = picturesOnly && isGrid ? nullptr : suitingName(track, chosen);
        names.push_back(name ? name : defaultName(track));
    }
    return names;
}

TrackSlot itavo_getTrackSlot(TavoContainer* container, const TavoTrack* track)
{
    const ContainerLock lock(container);
    return TrackSlot(container ? tavoContainer_getTrackIndexOfTrack(container, track) : -1);
}
