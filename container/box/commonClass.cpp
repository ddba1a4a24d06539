// Registers the methods, messages and attributes that all classes of boxes on a container share.

#include "container/box/tavoObj.h"
#include "container/data/predefined.h"
#include "core/container/listeners.h"
#include "core/support/atomValues.h"
#include "core/vocabulary/attrKeywords.h"
#include "maxhelpers/attributeTable.h"
#include "maxhelpers/commonSymbols.h"
#include "maxhelpers/mainThread.h"

#include <max/max.h>

#include <algorithm>

namespace {

// Gives every class of boxes on a container the same attributes and system methods, through one
// table and one function that installs them. Most values are read through small getters whose
// single atom is wrapped by this template, and setters are called by way of
// maxSetter_onMainThread. Setters check their arguments first and leave the box as it was if these
// don't fit. Indices are shown to the user from 1 and kept from 0.
template <auto Get>
t_max_err answer(TavoObj* x, void*, long* ac, t_atom** av)
{
    const t_atom value = Get(x);
    return maxAttribute_answer(ac, av, {&value, 1});
}

// The count is tested first, so `av` isn't read when there are no arguments. Setters that use this
// directly ignore a wrong value silently; those that use requireNumber report it.
bool isNumber(long ac, const t_atom* av)
{
    return ac > 0 && tavoAtom_isNumber(*av);
}

/** Whether an attribute gets a number. If not, reports an error. */
bool requireNumber(TavoObj* x, const char* attribute, long ac, const t_atom* av)
{
    const bool given = isNumber(ac, av);
    if (!given)
        tavoContext_error(tavoObj_context(x), "missing or invalid arguments for attribute @%s", attribute);
    return given;
}

t_atom getNumBuffers(TavoObj* x)
{
    return tavoAtom_fromLong(tavoObj_numBuffers(x));
}

// Changes the number under the write lock and does all the rest after it. A new box with
// "numbuffers 1" on a container of 4 buffers asks for 4, so nothing is removed. An existing box
// with the same message asks for 1.
void setNumBuffers(TavoObj* x, long ac, const t_atom* av)
{
    const long values = ac == 1 ? 1 : 0; // "numbuffers 1 2" must not remove buffers
    if (!requireNumber(x, "numbuffers", values, av)) return;
    int wanted = tavoAtom_getInt(*av);
    TavoContainer* container = tavoObj_container(x);
    // Reading the present number and changing it must happen under one lock, or another thread
    // could add buffers in between that a new box would then remove.
    tavoContainer_lockWrite(container);
    // A new box must not remove buffers of an existing container.
    if (x->initialising) wanted = std::max(wanted, container->numBuffers);
    const int reached = maxTavo_setNumBuffers(x->data, wanted);
    tavoContainer_unlock(container);
    // Listeners are told after the lock is released, so that they can take it themselves to read
    // the container.
    tavoContainer_notify(container, TavoNumBuffersChanged, -1, -1);
    // This goes by the number asked for and not by the one reached: "numbuffers 0" brings the
    // predefined tracks back.
    if (wanted < 1) maxTavo_restorePredefTracks(x->data);
    // The index is selected again because the buffers behind it may have changed, or it may lie
    // past the end after some were removed.
    tavoObj_selectBufferIndex(x, tavoObj_bufferIndex(x));
    if (reached < wanted && x->verbose)
        object_error(&x->object, "out of memory setting numBuffers to %d; actual numBuffers is %d", wanted,
                     reached);
}

t_atom getBufferIndex(TavoObj* x)
{
    return tavoAtom_fromLong(tavoObj_bufferIndex(x) + 1);
}

void setBufferIndex(TavoObj* x, long ac, const t_atom* av)
{
    // 3 becomes index 2, while 0 and all negative numbers become -1. Raising the value to 0 before
    // subtracting also keeps the smallest integer from overflowing.
    if (requireNumber(x, "bufferindex", ac, av))
        tavoObj_setBufferIndex(x, std::max(tavoAtom_getInt(*av), 0) - 1, false);
}

t_atom getTrackIndex(TavoObj* x)
{
    // Answers 0 if there are no tracks, whatever the index is; otherwise the first track is 1.
    return tavoAtom_fromLong(tavoObj_numTracks(x) ? tavoObj_trackIndex(x) + 1 : 0);
}

void setTrackIndex(TavoObj* x, long ac, const t_atom* av)
{
    if (requireNumber(x, "trackindex", ac, av))
        tavoObj_setTrackIndex(x, std::max(tavoAtom_getInt(*av), 0) - 1);
}

void setExternalFiles(TavoObj* x, long ac, const t_atom* av)
{
    if (isNumber(ac, av)) tavoObj_setExternalFiles(x, tavoAtom_getInt(*av));
}

void setResampleFiles(TavoObj* x, long ac, const t_atom* av)
{
    if (isNumber(ac, av)) x->resampleFiles = tavoAtom_getInt(*av);
}

void setSnapRate(TavoObj* x, long ac, const t_atom* av)
{
    // Takes exactly one number, unlike the two setters above, which ignore further values.
    if (ac == 1 && isNumber(ac, av)) tavoObj_setSnapRate(x, float(tavoAtom_getNumber(*av)));
}

void setVerbose(TavoObj* x, long ac, const t_atom* av)
{
    if (ac != 1 || !isNumber(ac, av)) return;
    // The setting is held twice, in the box for its own messages and in the data object. Both must
    // change together.
    x->verbose = tavoAtom_getInt(*av);
    x->data->verbose = int32_t(x->verbose);
}

t_atom getRingMaster(TavoObj* x)
{
    // A name takes precedence. The index counts only when there is no name.
    return x->ringMasterName ? tavoAtom_fromSym(x->ringMasterName) : tavoAtom_fromLong(x->ringMasterIndex);
}

void setRingMaster(TavoObj* x, long ac, const t_atom* av)
{
    const bool isName = ac == 1 && av->a_type == A_SYM;
    if (!isName && (ac != 1 || !isNumber(ac, av))) return;
    // Name and index exclude each other: a name sets the index to -1, and a number sets the name
    // to null. The getter depends on this to tell which one was given.
    t_symbol* name = isName ? av->a_w.w_sym : nullptr;
    const int index = isName ? -1 : tavoAtom_getInt(*av);
    // Symbols are unique, so comparing pointers is enough. Going from a name to the number 2
    // counts as a change because the name becomes null; setting 2 again doesn't.
    const bool changed = name != x->ringMasterName || (!isName && index != x->ringMasterIndex);
    x->ringMasterName = name;
    x->ringMasterIndex = index;
    // The box looks for its ring master even if the setting is the same, since the track may have
    // come or gone meanwhile. Only the later check depends on a change.
    tavoObj_followRingMaster(x);
    if (!changed || x->initialising) return;
    // The warning waits: while a patch opens, a later box may bring the ring track. The queue runs when all
    // boxes are there.
    x->ringMasterUnchecked = true;
    qelem_set(x->ringMasterQueue);
}

// A row has either a getter or an offset. With an offset, the value lies in that field of TavoObj,
// so the field's type must fit the row's: snapRate, for instance, must be a float for "float32".
// Getters serve values that are looked up in the container or, like "ringmaster", kept in two
// fields. A row with neither getter nor setter, such as "embed", is read and written directly in
// its field.
const MaxAttributeRow attributes[] = {
    {.name = "name",
     .type = "atom",
     .label = "Tavo Container Name",
     .order = "1",
     .basic = true,
     .getter = asMethod(&tavoObj_getName),
     .setter = asMethod(&maxSetter_onMainThread<tavoObj_setName, TavoObj>)},
    {.name = "numbuffers",
     .type = "atom_long",
     .label = "Number of Buffers",
     .order = "2",
     .basic = true,
     .readsWords = true,
     .getter = asMethod(&answer<getNumBuffers>),
     .setter = asMethod(&maxSetter_onMainThread<setNumBuffers, TavoObj>)},
    {.name = "bufferindex",
     .type = "long",
     .label = "Current Buffer Index",
     .order = "3",
     .basic = true,
     .readsWords = true,
     .getter = asMethod(&answer<getBufferIndex>),
     .setter = asMethod(&maxSetter_onMainThread<setBufferIndex, TavoObj>)},
    {.name = "trackindex",
     .type = "long",
     .label = "Current Track Index",
     .order = "4",
     .basic = true,
     .readsWords = true,
     .getter = asMethod(&answer<getTrackIndex>),
     .setter = asMethod(&maxSetter_onMainThread<setTrackIndex, TavoObj>)},
    {.name = "embed",
     .type = "long",
     .offset = offsetof(TavoObj, embed),
     .label = "Save Content With Patcher",
     .order = "5",
     .style = "enumindex",
     .choices = "no yes layout",
     .save = true,
     .basic = true},
    {.name = "externalfiles",
     .type = "long",
     .offset = offsetof(TavoObj, externalFiles),
     .label = "Sounds As External Files",
     .order = "6",
     .style = "onoff",
     .save = true,
     .basic = true,
     .setter = asMethod(&maxSetter_onMainThread<setExternalFiles, TavoObj>)},
    {.name = "resamplefiles",
     .type = "long",
     .offset = offsetof(TavoObj, resampleFiles),
     .label = "Resample Audio Files On Load",
     .order = "7",
     .style = "onoff",
     .save = true,
     .setter = asMethod(&maxSetter_onMainThread<setResampleFiles, TavoObj>)},
    {.name = "snaprate",
     .type = "float32",
     .offset = offsetof(TavoObj, snapRate),
     .label = "Internal Snapshot Dict Update Delay",
     .order = "108",
     .save = true,
     .paint = true,
     .setter = asMethod(&maxSetter_onMainThread<setSnapRate, TavoObj>)},
    {.name = "verbose",
     .type = "atom_long",
     .offset = offsetof(TavoObj, verbose),
     .label = "Print Errors and Warning",
     .order = "109",
     .style = "onoff",
     .save = true,
     .setter = asMethod(&maxSetter_onMainThread<setVerbose, TavoObj>)},
    {.name = "ringmaster",
     .type = "atom",
     .label = "Ring Master Track Id",
     .order = "110",
     .save = true,
     .paint = true,
     .getter = asMethod(&answer<getRingMaster>),
     .setter = asMethod(&maxSetter_onMainThread<setRingMaster, TavoObj>)},
    {.name = "content",
     .type = "atom",
     .order = "999",
     .save = true,
     .invisible = true,
     .getter = asMethod(&tavoObj_getContent),
     .setter = asMethod(&maxSetter_onMainThread<tavoObj_setContent, TavoObj>),
     .arraySize = 20},
};

}

// Expects a class that has been created already, and adds to it what the boxes have in common.
void tavoObj_initClass(t_class* c)
{
    tavoTrackAttrs_initSymbols();
    class_initDovraMax(c);
    // A_CANT marks methods that Max calls itself and that can't be sent as messages from a patch.
    // Their arguments aren't checked, so each signature must match what Max passes. Dragging has
    // two names, for an unlocked and a locked patcher, and one function answers both.
    class_addmethod(c, asMethod(&tavoObj_acceptsDrag), "acceptsdrag_unlocked", A_CANT, 0);
    class_addmethod(c, asMethod(&tavoObj_acceptsDrag), "acceptsdrag_locked", A_CANT, 0);
    class_addmethod(c, asMethod(&tavoObj_dsp64), "dsp64", A_CANT, 0);
    // These two let Max's pattr system store and recall the state of the box.
    class_addmethod(c, asMethod(&tavoObj_setValueOf), "setvalueof", A_CANT, 0);
    class_addmethod(c, asMethod(&tavoObj_getValueOf), "getvalueof", A_CANT, 0);
    class_addmethod(c, asMethod(&tavoObj_notify), "notify", A_CANT, 0);
    tavoObj_addMessages(c);
    maxClass_addAttributes(c, attributes);
    class_parameter_init(c);
}
