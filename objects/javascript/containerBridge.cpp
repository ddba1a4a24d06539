// The class "tavo.javascript": which container a bridge has, and its attributes.

#include "objects/javascript/containerBridge.h"

#include "container/data/predefined.h"
#include "core/container/listeners.h"
#include "maxhelpers/commonSymbols.h"
#include "maxhelpers/record.h"
#include "objects/classes.h"

#include <algorithm>

namespace {

t_class* bridgeClass = nullptr;

/** Connects the bridge to a container; without a name, disconnects it. */
void refer(TavoJavascript* x, TavoAtoms atoms)
{
    t_symbol* name = tavoAtoms_getSymbol(atoms);
    MaxTavo* before = std::exchange(x->data, name ? tavoBridge_own(&x->object, name) : nullptr);
    if (before) maxTavo_release(before);
}

t_atom getName(TavoJavascript* x)
{
    return tavoAtom_fromSym(x->data && x->data->name ? x->data->name : gensym(""));
}

template <int32_t TavoContainer::*Count>
int countOf(const TavoJavascript* x)
{
    if (!x->data) return 0;
    TavoReadGuard guard(x->data->container.lock);
    return x->data->container.*Count;
}

template <int32_t TavoContainer::*Count>
t_atom getCount(TavoJavascript* x)
{
    return tavoAtom_fromLong(countOf<Count>(x));
}

void setNumBuffers(t_object* x, TavoAtoms atoms)
{
    const TavoBridgedContainer on(x);
    if (!on || !tavoAtoms_beginWithNumber(atoms)) return;
    const int wanted = tavoAtom_getInt(atoms[0]);
    tavoContainer_lockWrite(on.container);
    const int reached = maxTavo_setNumBuffers(on.context.data, wanted);
    tavoContainer_unlock(on.container);
    if (reached < wanted)
        object_error(x, "out of memory setting numBuffers to %d; actual numBuffers is %d", wanted, reached);
    on.notify(TavoContentChanged);
    if (wanted < 1) maxTavo_restorePredefTracks(on.context.data);
}

void ignore(TavoJavascript*, TavoAtoms) {}

template <int32_t TavoJavascript::*Index, int32_t TavoContainer::*Count>
void setIndex(TavoJavascript* x, TavoAtoms atoms)
{
    if (x->data && tavoAtoms_beginWithNumber(atoms))
        x->*Index = std::clamp(tavoAtom_getInt(atoms[0]), 0, countOf<Count>(x));
}

const MaxAttributeRow attributes[] = {
    {.name = "numbuffers",
     .type = "long",
     .getter = tavoGetter<getCount<&TavoContainer::numBuffers>>(),
     .setter = tavoSetter<setNumBuffers>()},
    {.name = "numtracks",
     .type = "long",
     .getter = tavoGetter<getCount<&TavoContainer::numTracks>>(),
     .setter = tavoSetter<ignore>()},
    {.name = "tavoname", .type = "symbol", .getter = tavoGetter<getName>(), .setter = tavoSetter<refer>()},
    {.name = "bufferindex",
     .type = "long",
     .offset = offsetof(TavoJavascript, bufferIndex),
     .setter = tavoSetter<setIndex<&TavoJavascript::bufferIndex, &TavoContainer::numBuffers>>()},
    {.name = "trackindex",
     .type = "long",
     .offset = offsetof(TavoJavascript, trackIndex),
     .setter = tavoSetter<setIndex<&TavoJavascript::trackIndex, &TavoContainer::numTracks>>()},
};

void* newBridge(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoJavascript>(bridgeClass);
    if (x) refer(x, {av, size_t(ac)});
    return x;
}

void freeBridge(TavoJavascript* x)
{
    tavoReply_freeList(x->pendingReplies);
    refer(x, {});
    maxRecord_destroy(x);
}

int indexAt(TavoAtoms atoms, size_t i, int count)
{
    const int number = tavoInt_fromNumber(tavoAtoms_getNumber(atoms, i, 0));
    return number >= 1 && number <= count ? number - 1 : -1;
}

}

TavoBridgedContainer::TavoBridgedContainer(t_object* bridge)
    : x(reinterpret_cast<TavoJavascript*>(bridge)), hold(x->data),
      context(tavoBridge_context(bridge, x->data)), container(x->data ? &x->data->container : nullptr)
{}

int TavoBridgedContainer::findBuffer(TavoAtoms atoms, size_t i) const
{
    return indexAt(atoms, i, container->numBuffers);
}

int TavoBridgedContainer::findTrack(TavoAtoms atoms, size_t i) const
{
    t_symbol* name = tavoAtoms_getSymbol(atoms, i);
    return name ? tavoContainer_getTrackIndex(container, name) : indexAt(atoms, i, container->numTracks);
}

void TavoBridgedContainer::notify(int event, int buffer, int trackIndex) const
{
    tavoContainer_notify(container, event, buffer, trackIndex);
}

void tavojavascript_initClass()
{
    t_class* c = class_new("tavo.javascript", asMethod(&newBridge), asMethod(&freeBridge),
                           sizeof(TavoJavascript), nullptr, A_GIMME, 0);
    class_initDovraMax(c);
    class_addmethod(c, tavoMessage<refer>(), "refer", A_GIMME, 0);
    tavojavascript_addTrackMethods(c);
    tavojavascript_addBufferMethods(c);
    tavojavascript_addFileMethods(c);
    maxClass_addAttributes(c, attributes);
    class_setflags(c, CLASS_FLAG_POLYGLOT);
    class_register(gensym("nobox"), c);
    bridgeClass = c;
    post("Tavo JavaScript support enabled");
}
