// The client interface of the main library. All of its names are looked up, even those that are never called:
// when one is missing, the main library is of another version, and the records of its tracks may be
// different, too.

#include "knn/client.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

// clang-format off
constexpr std::string_view names[] = {
    "xRefOwn", "xRefSet", "xRefConnect",
    "xGetNumTracks", "xGetNumBuffers", "xSetNumBuffers", "xClearContainer", "xClearAllContainer",
    "xPreDefTrack", "xReDefTrack", "xUnDefTrack",
    "xAddTrackEmpty", "xCreateTrackEmpty", "xReplaceTrack", "xRemoveTrack", "xCropTrack", "xGetResampledTrack",
    "xEnableNotify", "xNotify", "xInsertTrack", "xAddTrack",
    "xReadContainer", "xWriteContainer", "xReadBuffer", "xWriteBuffer", "xReadTrack", "xWriteTrack",
    "xSetTrackName", "xGetTrackName", "xGetTrackIndex",
    "xSetTrackMxColNames", "xGetTrackMxColName", "xGetTrackMxColIndex",
    "xTryTrack", "xGetTrack", "xTrkListen", "xTrkRetain", "xTrkRelease",
    "xTrkClear", "xTrkInsert", "xTrkRemove",
    "xTrkGetInfo", "xTrkSetInfo", "xTrkClearInfo",
    "xTrkSetSampleRate", "xTrkSetSamplePeriod", "xTrkSetSampleOffset",
    "xTrkChanged", "xTrkGetChangedInfo",
    "xExtraTypeRegister", "xTrkGetUserData", "xGetBufferTilda",
    "xGetBufferInfo", "xSetBufferInfo", "xSetBufferInfoAtIndex",
};
// clang-format on
static_assert(std::size(names) == 55);

std::array<method, std::size(names)> methods;
bool bound = false;

consteval size_t placeOf(std::string_view name)
{
    return size_t(std::ranges::find(names, name) - names);
}

template <size_t Place, typename Result, typename... Args>
Result call(Args... args)
{
    return reinterpret_cast<Result (*)(Args...)>(reinterpret_cast<void*>(std::get<Place>(methods)))(args...);
}

}

int tavoExt_init()
{
    if (bound) return 0;
    void* box =
        object_new_typed(gensym("box"), gensym("tavo"), 0, nullptr); // makes the host load the library
    t_class* c = class_findbyname(gensym("nobox"), gensym("Tavo"));
    if (box) object_free(box);
    if (!c) return TavoExtNoContainer;

    const method missing = class_method(c, gensym("anything"));
    for (size_t i = 0; i < methods.size(); i++) {
        methods[i] = class_method(c, gensym(names[i].data()));
        if (methods[i] == missing) return -1;
    }
    bound = true;
    return 0;
}

int tavoRef_set(MaxTavo** slot, t_object* client, t_symbol* name)
{
    return call<placeOf("xRefSet"), int>(slot, client, name);
}

int tavoRef_connect(MaxTavo** slot, t_object* client, t_symbol* name)
{
    return call<placeOf("xRefConnect"), int>(slot, client, name);
}

int tavo_getNumBuffers(MaxTavo* data)
{
    return data ? call<placeOf("xGetNumBuffers"), int>(data) : 0;
}

int tavo_getNumTracks(MaxTavo* data)
{
    return data ? call<placeOf("xGetNumTracks"), int>(data) : 0;
}

int tavo_getTrackIndex(MaxTavo* data, t_symbol* name)
{
    return data ? call<placeOf("xGetTrackIndex"), int>(data, name) : -1;
}

int tavo_getTrackMxColIndex(MaxTavo* data, int trackIndex, t_symbol* name)
{
    return data ? call<placeOf("xGetTrackMxColIndex"), int>(data, trackIndex, name) : -1;
}

TavoTrackHead* tavo_getTrack(MaxTavo* data, int buffer, int trackIndex)
{
    return data ? call<placeOf("xGetTrack"), TavoTrackHead*>(data, buffer, trackIndex) : nullptr;
}

void tavoTrk_retain(TavoTrackHead* track)
{
    call<placeOf("xTrkRetain"), void>(track);
}

void tavoTrk_release(TavoTrackHead* track)
{
    call<placeOf("xTrkRelease"), void>(track);
}

void tavoTrk_listen(TavoTrackHead* track, void* owner, TavoTrackListener listener)
{
    call<placeOf("xTrkListen"), void>(track, owner, listener);
}
