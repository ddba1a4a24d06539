// The interface and the configuration text that a new view starts with. They come from the declaration of a
// predefined track, or from the slot's track in the first buffer.

#include "gui/box/viewSlots.h"

#include "container/data/predefined.h"
#include "core/track/info.h"
#include "gui/box/itavo.h"
#include "gui/tables/registry.h"

t_symbol* itavo_getSlotConfiguration(MaxTavo* data, int slot)
{
    const t_symbol* name = tavoContainer_getTrackName(&data->container, slot);
    t_symbol* text = maxTavo_getPredefTrackGui(data, slot, name);
    if (*text->s_name) return text;
    const bool isSymbol =
        tavoTrack_getInfoSym(tavoContainer_getTrack(&data->container, 0, slot), gensym("gui"), &text);
    return isSymbol && *text->s_name && !itavo_isViewInterfaceName(text) ? text : nullptr;
}

std::vector<ViewSlot> itavo_readViewSlots(MaxTavo* data, int buffer)
{
    TavoContainer* container = &data->container;
    const std::vector<const char*> interfaces = itavo_getInterfacesOfSlots(container, false);
    std::vector<ViewSlot> slots;
    for (int slot = 0; slot < std::min(container->numTracks, itavoMaxTrackViews); slot++) {
        TavoTrack* track = tavoContainer_getTrack(container, buffer, slot);
        // Chosen for the first buffer's track. The track of this buffer may have another layout.
        t_symbol* chosen = gensym(interfaces[slot]);
        slots.push_back({.track = track,
                         .name = tavoContainer_getTrackName(container, slot),
                         .interfaceName = itavo_trackSupportsInterface(track, chosen)
                                              ? chosen
                                              : itavo_getTrackInterfaceKind(track),
                         .text = itavo_getSlotConfiguration(data, slot)});
    }
    return slots;
}

bool itavo_isViewInterfaceName(const t_symbol* text)
{
    constexpr std::string_view names[] = {"bpf",   "multibpf", "wave",    "multiwave", "markers", "matrix",
                                          "score", "sonogram", "summary", "traces",    "info"};
    return std::ranges::find(names, text->s_name) != std::end(names);
}
