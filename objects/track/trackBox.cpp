// The class "tavo.track", its attributes, and how a box is made and freed. The track attributes show the
// values of the current track, or, if there is none, those that the box was given.

#include "objects/track/trackBox.h"

#include "container/messages/predefinedTracks.h"
#include "core/container/record.h"
#include "core/vocabulary/attrKeywords.h"
#include "maxhelpers/liveObjects.h"
#include "maxhelpers/mainThread.h"
#include "maxhelpers/record.h"
#include "objects/classes.h"
#include "objects/client/boxTexts.h"
#include "objects/client/trackAttributes.h"

#include <max/max.h>

namespace {

t_class* boxClass = nullptr;

TavoTrackBox* boxOf(void* client)
{
    return static_cast<TavoTrackBox*>(client);
}

// Following the track

/** Finds the selected column by its name. The caller must hold the client's lock. */
void tavoTrackClient_resolveColumn(TavoTrackBox* x)
{
    if (!x->columnName || !x->client.track) return;
    const TavoContainer* container = &x->client.data->container;
    TavoReadGuard guard(container->lock);
    x->column = tavoContainer_getTrackMxColIndex(container, x->client.resolvedIndex, x->columnName);
}

void refreshAttributes(TavoTrackBox* x)
{
    const TavoWeakObject box(x);
    for (const char* name : {"tavoname", "trackid", "bufferindex", "matrixrow", "matrixcol", "connected",
                             "verbose", "name", "maxsize", "size", "ring", "ringtail", "ringoffset",
                             "matrixcols", "matrixrows", "matrixdims", "matrixcolnames", "matrixvarrows"})
        if (box) object_attr_touch(x, gensym(name));
}

void refreshRingOffset(TavoTrackBox* x)
{
    object_attr_touch(x, gensym("ringoffset"));
}

constexpr TavoClientClass clientClass = {
    .kind = TavoClientTrack,
    .trackListener =
        [](void* x, TavoTrack*, int, int, uint32_t flags) {
            if (flags == TavoTrackRingAdvanced) qelem_set(boxOf(x)->ringQueue);
        },
    .resolved =
        [](TavoTrackClient* x, bool isAnother) {
            if (isAnother) qelem_set(boxOf(x)->windowQueue);
            if (!x->track) return;
            tavoTrackClient_resolveColumn(boxOf(x));
            if (isAnother) qelem_set(boxOf(x)->refreshQueue);
        },
    .containerChanged =
        [](TavoTrackClient* x, t_symbol* message, void*) {
            if (message) qelem_set(boxOf(x)->windowQueue);
        },
};

t_max_err notify(TavoTrackBox* x, t_symbol* senderName, t_symbol* message, void* sender, void* data)
{
    if (message != common_symbols_gettable()->s_free)
        return tavoTrackClient_notify(&x->client, senderName, message, sender, data);
    tavotrack_noteFreed(x, sender);
    return MAX_ERR_NONE;
}

// Attributes

bool meansAll(TavoAtoms atoms)
{
    return atoms.empty() || tavoAtoms_getSymbol(atoms) == gensym("");
}

t_atom numberOrAll(int index)
{
    return index < 0 || index == TavoAll ? tavoAtom_fromSym(gensym("")) : tavoAtom_fromLong(index);
}

t_atom getRow(TavoTrackBox* x)
{
    std::lock_guard lock(x->client.lock);
    return numberOrAll(x->row);
}

void setRow(TavoTrackBox* x, TavoAtoms atoms)
{
    const bool isNumber = tavoAtoms_beginWithNumber(atoms);
    if (!isNumber && !meansAll(atoms))
        return object_error(&x->client.object, "missing or invalid arguments for attribute @matrixrow");
    std::lock_guard lock(x->client.lock);
    x->row = isNumber ? tavoAtom_getInt(atoms[0]) : TavoAll;
}

t_atom getColumn(TavoTrackBox* x)
{
    std::lock_guard lock(x->client.lock);
    return x->columnName ? tavoAtom_fromSym(x->columnName) : numberOrAll(x->column);
}

void setColumn(TavoTrackBox* x, TavoAtoms atoms)
{
    std::lock_guard lock(x->client.lock);
    x->columnName = meansAll(atoms) ? nullptr : tavoAtoms_getSymbol(atoms);
    if (tavoAtoms_beginWithNumber(atoms))
        x->column = tavoAtom_getInt(atoms[0]) < 0 ? TavoAll : tavoAtom_getInt(atoms[0]);
    else
        x->column = x->columnName ? -1 : TavoAll;
    tavoTrackClient_resolveColumn(x);
}

t_atom getConnected(TavoTrackClient* x)
{
    return tavoAtom_fromLong(bool(tavoTrackClient_getTrack(x)));
}

void ignore(TavoTrackClient*, TavoAtoms) {}

t_atom getVerbose(TavoTrackClient* x)
{
    return tavoAtom_fromLong(x->verbose);
}

void setVerbose(TavoTrackClient* x, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms)) x->verbose = tavoAtom_getInt(atoms[0]);
}

t_max_err getTrackAttr(TavoTrackClient* x, void* attribute, long* ac, t_atom** av)
{
    const int id = tavoTrackClient_getAttrId(attribute);
    if (const TavoTrackRef track = tavoTrackClient_getTrack(x))
        return maxAttribute_answer(ac, av, tavoTrack_getAttr(track.get(), id, 0, nullptr));
    if (id != TavoAttrName) return tavoTrackClient_getTrackAttr(x, attribute, ac, av);
    const t_atom unconnected = tavoAtom_fromSym(gensym("<unconnected>"));
    return maxAttribute_answer(ac, av, {&unconnected, 1});
}

/** Whether the box that has declared the track would lose it under its new name, which is reported. This box
    follows its own track to another name, but not to none. */
bool refusesName(TavoTrackClient* x, TavoAtoms values)
{
    const TavoClientContainer container(x);
    const bool isFollowed = x->predef && tavoAtoms_getSymbol(values) != gensym("");
    if (!container || container.trackIndex < 0 || isFollowed) return false;
    const TavoContext context = {.data = container.data, .verbose = x->verbose != 0, .warn = &x->object};
    return tavoPredef_refuseAttribute(context, container.trackIndex, TavoAttrName, values);
}

/** Renames the track, on which the box stays. A track that loses its name goes by its number. Among the
    creation arguments there is no track yet, and the name stands beside the number that they give. */
void setName(TavoTrackClient* x, void* attribute, TavoAtoms values)
{
    const TavoTrackRef track = tavoTrackClient_getTrack(x);
    if (refusesName(x, values) || !tavoTrackClient_setTrackAttr(x, attribute, values, track.get())) return;
    const bool isNameless = track && tavoAtoms_getSymbol(values) == gensym("");
    std::vector<t_atom> id;
    if (isNameless) id.push_back(tavoAtom_fromLong(track->trackIndex + 1));
    if (x->initialising && x->trackIndex >= 0) id.push_back(tavoAtom_fromLong(x->trackIndex + 1));
    if (!isNameless) id.push_back(values[0]);
    tavoTrackClient_setTrackId(x, id);
}

t_max_err setTrackAttr(TavoTrackClient* x, void* attribute, long ac, t_atom* av)
{
    const TavoAtoms values(av, size_t(ac));
    if (tavoTrackClient_getAttrId(attribute) == TavoAttrName)
        setName(x, attribute, values);
    else
        tavoTrackClient_setTrackAttr(x, attribute, values, tavoTrackClient_getTrack(x).get());
    return MAX_ERR_NONE;
}

const MaxAttributeRow attributes[] = {
    {.name = "matrixrow",
     .type = "atom",
     .label = "Matrix Row",
     .order = "7",
     .getter = tavoGetter<getRow>(),
     .setter = tavoSetter<setRow>()},
    {.name = "matrixcol",
     .type = "atom",
     .label = "Matrix Column",
     .order = "8",
     .getter = tavoGetter<getColumn>(),
     .setter = tavoSetter<setColumn>()},
    {.name = "connected",
     .type = "atom_long",
     .label = "Connected",
     .order = "9",
     .style = "onoff",
     .getter = tavoGetter<getConnected>(),
     .setter = tavoSetter<ignore>()},
    {.name = "verbose",
     .type = "atom_long",
     .label = "Print Errors and Warning",
     .order = "10",
     .style = "onoff",
     .save = true,
     .getter = tavoGetter<getVerbose>(),
     .setter = tavoSetter<setVerbose>()},
};

// The box

void* newBox(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoTrackBox>(boxClass);
    if (!x) return nullptr;
    tavoLive_add(x);
    tavoTrackClient_init(&x->client, &clientClass);
    x->parameterOutlet = outlet_new(x, nullptr);
    x->infoOutlet = outlet_new(x, nullptr);
    x->dataOutlet = outlet_new(x, nullptr);
    x->refreshQueue = qelem_new(x, asMethod(&refreshAttributes));
    x->ringQueue = qelem_new(x, asMethod(&refreshRingOffset));
    x->windowQueue = qelem_new(x, asMethod(&tavotrack_showTrack));

    tavoTrackClient_takeArguments(&x->client, ac, av);
    attr_args_process(x, short(ac), av);
    tavoTrackClient_start(&x->client);
    return x;
}

void freeBox(TavoTrackBox* x)
{
    tavoLive_remove(x);
    tavoReply_freeList(x->pendingReplies);
    // The client lets go of the container before the window is closed: the window may be the container's last
    // user, and a box that is being freed isn't notified when the container is freed.
    tavoTrackClient_free(&x->client);
    tavotrack_close(x, nullptr, 0, nullptr);
    for (void* queue : {x->refreshQueue, x->ringQueue, x->windowQueue}) qelem_free(queue);
    maxRecord_destroy(x);
}

void assist(TavoTrackBox*, void*, long kind, long index, char* text)
{
    constexpr const char* outlets[] = {"track matrix data and prefixed output values", "track info values",
                                       "track parameters"};
    tavoBox_assist(kind, index, text, "messages", outlets);
}

void doubleClick(TavoTrackBox* x)
{
    const auto open =
        +[](TavoTrackBox* box, t_symbol*, short, t_atom*) { tavotrack_open(box, nullptr, 0, nullptr); };
    defer_low(x, asMethod(open), nullptr, 0, nullptr);
}

}

void tavotrack_initClass()
{
    t_class* c = class_new("tavo.track", asMethod(&newBox), asMethod(&freeBox), sizeof(TavoTrackBox), nullptr,
                           A_GIMME, 0);
    tavoTrackClient_initClass(c);
    class_addmethod(c, asMethod(&notify), "notify", A_CANT, 0); // replaces the method of the track clients
    class_addmethod(c, asMethod(&assist), "assist", A_CANT, 0);
    class_addmethod(c, asMethod(&tavoBox_helpName), "helpname", A_CANT, 0);
    class_addmethod(c, asMethod(&doubleClick), "dblclick", A_CANT, 0);
    class_addmethod(c, asMethod(&maxMethod_onMainThread<tavotrack_open, TavoTrackBox>), "open", A_GIMME, 0);
    class_addmethod(c, asMethod(&maxMethod_onMainThread<tavotrack_close, TavoTrackBox>), "close", A_GIMME, 0);
    tavotrack_addFrameMessages(c);
    tavotrack_addTrackMessages(c);

    tavoTrackClient_addSlotAttributes(c);
    maxClass_addAttributes(c, attributes);
    tavoTrackClient_addTrackAttributes(c, TavoClientTrack, asMethod(&getTrackAttr), asMethod(&setTrackAttr));
    class_register(gensym("box"), c);
    boxClass = c;
}
