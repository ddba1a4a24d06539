// The class "tavotrack.javascript": how a bridge finds and keeps its track, and its attributes.

#include "objects/javascript/trackBridge.h"

#include "container/messages/lostRoom.h"
#include "container/messages/predefinedTracks.h"
#include "core/container/listeners.h"
#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"
#include "maxhelpers/commonSymbols.h"
#include "maxhelpers/record.h"
#include "objects/classes.h"

#include <max/console.h>

namespace {

t_class* bridgeClass = nullptr;

// Binding

/** Stores the track that was found, or none. The caller must have locked the bridge and its container. */
void note(TavoTrackJavascript* x, TavoTrack* track)
{
    const TavoContainer* container = &x->data->container;
    x->track = TavoTrackRef(track);
    x->arrivals = container->arrivals;
    x->trackIndex = track ? track->trackIndex : -1;
    if (!track) return; // the name is kept, because a track of this name may be added again
    x->bufferIndex = track->bufferIndex;
    x->trackName = tavoContainer_getTrackName(container, track->trackIndex);
}

/** The bridge's own track, or else a new track that has its name or is in its slot. A track that was already
    there is another one, and is never taken. */
TavoTrack* findAgain(const TavoTrackJavascript* x, const TavoContainer* container)
{
    if (x->track && x->track->owner == container) return x->track.get();
    if (!tavoContainer_hasBuffer(container, x->bufferIndex)) return nullptr;
    const int named = tavoContainer_getTrackIndex(container, x->trackName);
    TavoTrack* track = tavoContainer_getTrack(container, x->bufferIndex, named >= 0 ? named : x->trackIndex);
    return track && track->arrival > x->arrivals ? track : nullptr;
}

void tavotrackjavascript_onContainerEvent(void* bridge, TavoContainer* container, int32_t, int32_t, int32_t,
                                          int32_t, void*)
{
    auto* x = static_cast<TavoTrackJavascript*>(bridge);
    std::lock_guard lock(x->lock);
    TavoReadGuard guard(container->lock);
    note(x, findAgain(x, container));
}

void unbind(TavoTrackJavascript* x)
{
    std::lock_guard lock(x->lock);
    x->track = {};
    x->bufferIndex = x->trackIndex = -1;
    x->trackName = nullptr;
}

/** Makes the bridge use another container, or none (NULL). It takes over the caller's reference to `data`,
    and releases its own. */
void moveTo(TavoTrackJavascript* x, MaxTavo* data)
{
    if (x->data) tavoContainer_removeListener(&x->data->container, x);
    unbind(x);
    MaxTavo* before = std::exchange(x->data, data);
    if (data) tavoContainer_addListener(&data->container, x, tavotrackjavascript_onContainerEvent);
    if (before) maxTavo_release(before);
}

void tavotrackjavascript_release(TavoTrackJavascript* x)
{
    moveTo(x, nullptr);
}

/** Binds the bridge to a track. `findTrack` returns the track's index in the locked container. */
template <typename Find>
bool bind(TavoTrackJavascript* x, int buffer, Find findTrack)
{
    const TavoContainer* container = &x->data->container;
    std::lock_guard lock(x->lock);
    TavoReadGuard guard(container->lock);
    note(x, tavoContainer_getTrack(container, buffer, findTrack(container)));
    return bool(x->track);
}

int bufferIn(TavoAtoms atoms)
{
    return tavoAtoms_beginWithNumber(atoms) ? std::max(tavoAtom_getInt(atoms[0]), 1) - 1 : 0;
}

/** The arguments are [container] [buffer [track]]. Returns true if a track is bound. */
bool tavotrackjavascript_refer(TavoTrackJavascript* x, TavoAtoms atoms)
{
    t_symbol* name = tavoAtoms_getSymbol(atoms);
    const TavoAtoms place = atoms.subspan(name ? 1 : 0);
    unbind(x);
    if (place.empty())
        moveTo(x, nullptr);
    else if (name && (!x->data || x->data->name != name))
        moveTo(x, tavoBridge_own(&x->object, name));
    return x->data && bind(x, bufferIn(place), [&](const TavoContainer* container) {
               if (t_symbol* track = tavoAtoms_getSymbol(place, 1))
                   return tavoContainer_getTrackIndex(container, track);
               const int number = tavoInt_fromNumber(tavoAtoms_getNumber(place, 1, 1));
               return std::min(std::max(number, 1), container->numTracks) - 1;
           });
}

/** The arguments are: container [buffer [name [description]]]. */
void tavotrackjavascript_instantiate(TavoTrackJavascript* x, TavoAtoms atoms)
{
    if (!x->data) moveTo(x, tavoBridge_own(&x->object, tavoAtoms_getSymbol(atoms)));
    if (!x->data) return;
    const TavoContext context = tavoBridge_context(&x->object, x->data);
    TavoScriptedTrack made(context, "instantiate", tavoBridge_withText({}, tavoAtoms_getSymbol(atoms, 3)));
    t_symbol* name = tavoAtoms_getSymbol(atoms, 2);
    if (!name) name = made.name;
    if (tavoArgs_refuseReservedName(made.args, name)) return;

    TavoContainer* container = context.container();
    int buffer, index = -1;
    {
        TavoWriteGuard guard(container->lock);
        buffer = tavoContainer_clampBuffer(container, bufferIn(atoms.subspan(1)));
        if (made.track) index = tavoContainer_addTrack(container, buffer, made.track.get(), name);
        made.finish(container, index);
    }
    if (index < 0) return object_error(&x->object, "out of memory in addtrack message\n");
    bind(x, buffer, [=](const TavoContainer*) { return index; });
    tavoContainer_notify(container, TavoTrackAdded, buffer, index);
}

// Attributes

void setSize(TavoTrack* track, const t_atom& value)
{
    int unit = TavoUnitNone;
    const double size =
        value.a_type == A_SYM ? tavoUnit_parse(value.a_w.w_sym, &unit) : atom_getfloat(&value);
    if (!(size >= 0.0)) return;
    tavoTrack_setSize(track, tavoUnit_toFrames(size, unit, track->sampleRate));
    tavoTrack_changed(track);
}

/** Changes the layout of a track. That replaces the track by a new one, which the bridge finds when the
    container notifies it. */
template <int Id>
void setLayout(TavoTrack* track, const t_atom& value)
{
    tavoTrackAttrs_setFromAtoms(track, nullptr, Id, 1, &value);
}

void setRate(TavoTrack* track, const t_atom& value)
{
    if (!tavoAtom_isNumber(value) || !std::isfinite(tavoAtom_getNumber(value))) return;
    tavoTrack_setSampleRate(track, tavoAtom_getNumber(value));
    tavoTrack_changed(track);
}

template <auto Set>
void setTime(TavoTrack* track, const t_atom& value)
{
    double ms;
    if (!tavoAtom_parseTime(value, &ms) || !std::isfinite(ms)) return;
    Set(track, ms);
    tavoTrack_changed(track);
}

struct Attribute
{
    const char* name;
    const char* type;
    double (*get)(const TavoTrack* track);
    double unbound; // the value if there is no track
    void (*set)(TavoTrack* track, const t_atom& value) = nullptr;
};

constexpr Attribute attributes[] = {
    {"size", "long", [](const TavoTrack* t) -> double { return t->size; }, 0, setSize},
    {"maxsize", "long", [](const TavoTrack* t) -> double { return t->capacity; }, 0,
     setLayout<TavoAttrMaxSize>},
    {"mxcols", "long", [](const TavoTrack* t) -> double { return t->cols; }, -1,
     setLayout<TavoAttrMatrixCols>},
    {"mxrows", "long", [](const TavoTrack* t) -> double { return t->rows; }, -1,
     setLayout<TavoAttrMatrixRows>},
    {"timetagged", "long", [](const TavoTrack* t) -> double { return t->timeTags != nullptr; }, 0},
    {"haslabels", "long", [](const TavoTrack* t) -> double { return t->extraType == TavoExtraLabel; }, 0},
    {"samplerate", "float64", tavoTrack_getSampleRate, -1, setRate},
    {"sampleperiod", "float64", tavoTrack_getSamplePeriod, -1, setTime<tavoTrack_setSamplePeriod>},
    {"sampleoffset", "float64", tavoTrack_getSampleOffset, -1, setTime<tavoTrack_setSampleOffset>},
};

const Attribute& rowOf(void* attribute)
{
    return tavoBridge_findRow<attributes>(attr_getname(attribute));
}

t_max_err getAttribute(t_object* x, void* attribute, long* ac, t_atom** av)
{
    const TavoBoundTrack on(x);
    const double number = on ? rowOf(attribute).get(on.track) : rowOf(attribute).unbound;
    const bool isWhole = attr_gettype(attribute) == gensym("long");
    const t_atom value = isWhole ? tavoAtom_fromLong(t_atom_long(number)) : tavoAtom_fromFloat(number);
    return maxAttribute_answer(ac, av, {&value, 1});
}

t_max_err setAttribute(t_object* x, void* attribute, long ac, t_atom* av)
{
    const TavoBoundTrack on(x);
    if (!on || ac < 1 || !rowOf(attribute).set) return MAX_ERR_NONE;
    const TavoRoomWatch room(on.track);
    rowOf(attribute).set(on.track, *av);
    room.warn(tavoBridge_context(x, on.x->data));
    return MAX_ERR_NONE;
}

t_max_err getName(t_object* x, void*, long* ac, t_atom** av)
{
    const TavoBoundTrack on(x);
    std::vector<t_atom> name;
    if (on) name = tavoTrack_getAttr(on.track, TavoAttrName, 0, nullptr);
    if (name.empty()) name.push_back(tavoAtom_fromSym(gensym("")));
    const t_max_err result = maxAttribute_answer(ac, av, name);
    return on ? result : t_max_err(MAX_ERR_GENERIC);
}

void setName(t_object* x, TavoAtoms atoms)
{
    const TavoBoundTrack on(x);
    t_symbol* name = tavoAtoms_getSymbol(atoms);
    if (!on || !name) return;
    if (tavoPredef_refuseAttribute(tavoBridge_context(x, on.x->data), on.trackIndex, TavoAttrName, atoms))
        return;
    {
        TavoContainer* container = &on.x->data->container;
        std::lock_guard lock(on.x->lock);
        TavoWriteGuard guard(container->lock);
        if (tavoContainer_setTrackName(container, on.trackIndex, name) >= 0) on.x->trackName = name;
    }
    tavoTrack_changed(on.track);
}

// The object

void* newBridge(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoTrackJavascript>(bridgeClass);
    const TavoAtoms atoms(av, size_t(ac));
    if (x && tavoAtoms_getSymbol(atoms) && !tavotrackjavascript_refer(x, atoms))
        tavotrackjavascript_instantiate(x, atoms);
    return x;
}

void freeBridge(TavoTrackJavascript* x)
{
    tavotrackjavascript_release(x);
    maxRecord_destroy(x);
}

}

TavoBoundTrack::TavoBoundTrack(t_object* bridge) : x(reinterpret_cast<TavoTrackJavascript*>(bridge))
{
    std::lock_guard lock(x->lock);
    held = x->track;
    track = held.get();
    bufferIndex = x->bufferIndex;
    trackIndex = x->trackIndex;
}

std::string tavotrackjavascript_nameTrack(const TavoBoundTrack& on)
{
    std::lock_guard lock(on.x->lock);
    return on.x->trackName ? on.x->trackName->s_name : std::to_string(on.trackIndex + 1);
}

t_atom tavotrackjavascript_newOn(MaxTavo* data, int buffer, int trackIndex)
{
    auto* x = static_cast<TavoTrackJavascript*>(newBridge(nullptr, 0, nullptr));
    if (!x) return TavoNullAnswer;
    maxTavo_retain(data);
    moveTo(x, data);
    bind(x, buffer, [=](const TavoContainer*) { return trackIndex; });
    return tavoAtom_fromObj(x);
}

void tavotrackjavascript_initClass()
{
    t_class* c = class_new("tavotrack.javascript", asMethod(&newBridge), asMethod(&freeBridge),
                           sizeof(TavoTrackJavascript), nullptr, A_GIMME, 0);
    class_initDovraMax(c);
    class_addmethod(c, tavoMessage<tavotrackjavascript_refer>(), "refer", A_GIMME, 0);
    class_addmethod(c, asMethod(&tavotrackjavascript_release), "release", A_GIMME, 0);
    tavotrackjavascript_addFrameMethods(c);
    tavotrackjavascript_addTrackMethods(c);
    for (const Attribute& a : attributes)
        class_addattr(
            c, attribute_new(a.name, gensym(a.type), 0, asMethod(&getAttribute), asMethod(&setAttribute)));
    class_addattr(c, attribute_new("name", gensym("symbol"), 0, asMethod(&getName), tavoSetter<setName>()));
    class_setflags(c, CLASS_FLAG_POLYGLOT);
    class_register(gensym("nobox"), c);
    bridgeClass = c;
}
