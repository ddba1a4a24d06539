// The methods with which scripts work on buffers, their info lists and the clipboard. If the `tavo` box has a
// message for the same purpose, its function is called, after a check that the buffer exists.

#include "objects/javascript/containerBridge.h"

#include "container/clipboard/audioBuffer.h"
#include "container/clipboard/store.h"
#include "container/data/predefined.h"
#include "container/messages/bodies.h"
#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/container/listeners.h"
#include "core/container/paste.h"

namespace {

using On = TavoBridgedContainer;

/** The index of the buffer that the first argument names, or -1. */
int bufferOf(const On& on, TavoAtoms atoms)
{
    TavoReadGuard guard(on.container->lock);
    return on.findBuffer(atoms, 0);
}

template <TavoMessageBody* Body>
void onBuffer(On& on, TavoAtoms atoms)
{
    const t_atom number = tavoAtom_fromLong(bufferOf(on, atoms) + 1);
    const TavoClipboardSound notPasted(on.context, -1); // a buffer~'s sound on the clipboard is left out
    if (number.a_w.w_long > 0) Body(on.context, nullptr, 1, &number);
}

void clearAll(On& on, TavoAtoms)
{
    on.x->bufferIndex = 0;
    maxTavo_clearAll(on.context, nullptr, 0, nullptr);
    on.notify(TavoNumBuffersChanged);
}

void addBuffer(On& on, TavoAtoms atoms)
{
    maxTavo_addBuffer(on.context, gensym("addbuffer"), tavoAtoms_getSymbol(atoms) ? 1 : 0, atoms.data());
}

/** Inserts a buffer. Returns -1 if memory runs out. */
int insert(const On& on, TavoAtoms atoms)
{
    TavoWriteGuard guard(on.container->lock);
    const int buffer =
        tavoContainer_insertBuffer(on.container, on.findBuffer(atoms, 0), tavoAtoms_getSymbol(atoms, 1), 0);
    if (buffer >= 0) maxTavo_formNewBuffers(on.context.data, buffer);
    return buffer;
}

void insertBuffer(On& on, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms) && insert(on, atoms) >= 0) on.notify(TavoNumBuffersChanged);
}

void moveBuffer(On& on, TavoAtoms atoms)
{
    const int from = bufferOf(on, atoms);
    if (from < 0 || !tavoAtoms_beginWithNumber(atoms.subspan(1))) return;
    const t_atom numbers[] = {tavoAtom_fromLong(from + 1), tavoAtom_fromLong(tavoAtom_getInt(atoms[1]))};
    maxTavo_moveBuffer(on.context, nullptr, 2, numbers);
}

// Info lists

t_atom getBufferInfo(On& on, TavoAtoms atoms)
{
    TavoReadGuard guard(on.container->lock);
    const int buffer = on.findBuffer(atoms, 0);
    t_atom answer = TavoNullAnswer;
    if (t_symbol* key = tavoAtoms_getSymbol(atoms, 1)) {
        tavoContainer_getBufferInfo(on.container, key, &answer, buffer);
        return answer;
    }
    int count = 0;
    t_atom* entries = nullptr;
    tavoContainer_getBufferInfoAtoms(on.container, &count, &entries, buffer);
    if (count > 0) answer = tavoBridge_list({entries, size_t(count)});
    sysmem_freeptr(entries);
    return answer;
}

/** Sets an entry of a buffer's info list. A key without a value removes the entry. */
void setBufferInfo(On& on, TavoAtoms atoms)
{
    int buffer;
    {
        TavoReadGuard guard(on.container->lock);
        buffer = on.findBuffer(atoms, 0);
        if (buffer < 0 || atoms.size() < 2) return;
        for (size_t i = 1; i == 1 || i + 1 < atoms.size(); i += 2)
            if (t_symbol* key = tavoAtoms_getSymbol(atoms, i))
                tavoContainer_setBufferInfo(on.container, buffer, key,
                                            atoms.size() > 2 ? &atoms[i + 1] : nullptr);
    }
    on.notify(TavoBufferInfoChanged, buffer);
}

// The clipboard

/** Runs a clipboard message. The arguments are: buffer [start [end]], with times in ms. */
template <TavoMessageBody* Body>
void onSpan(On& on, TavoAtoms atoms)
{
    on.context.trackIndex = on.x->trackIndex;
    if (const int buffer = bufferOf(on, atoms); buffer >= 0)
        tavoBridge_runOnSpan(Body, on.context, {buffer}, atoms.subspan(1));
}

void addTrackPaste(On& on, TavoAtoms atoms)
{
    const t_atom number = tavoAtom_fromLong(bufferOf(on, atoms) + 1);
    const TavoOwnedTrack model(tavoClipboard_retainFirstTrack());
    if (model && number.a_w.w_long > 0)
        maxTavo_addTrackFromTemplate(on.context, nullptr, 1, &number, model.get());
}

/** Pastes the clipboard as a new buffer. A container without tracks gets its first tracks, in its only
    buffer. */
void addBufferPaste(On& on, TavoAtoms)
{
    int buffer = 0;
    const TavoClipboardSound notPasted(on.context, -1);
    {
        const TavoClipboardGuard clipboard;
        if (clipboard->container.numTracks < 1) return;
        TavoWriteGuard guard(on.container->lock);
        if (on.container->numTracks > 0) {
            buffer = tavoContainer_insertBufferFor(on.container, -1, nullptr, false, &clipboard->container);
            if (buffer >= 0) maxTavo_formNewBuffers(on.context.data, buffer);
        } else if (on.container->numBuffers > 1)
            buffer = -1;
    }
    if (buffer == -4)
        tavoContext_error(on.context, "addbufferpaste: incompatible tracks structure from clipboard");
    if (buffer < 0) return;
    on.x->bufferIndex = buffer;
    if (buffer > 0) on.notify(TavoContentChanged);
    tavoObj_pasteTrackFromClipboard(on.context, {buffer, -1, 0});
}

constexpr TavoBridgeMethod<On> methods[] = {
    {.name = "clearall", .act = clearAll, .most = 0},
    {"addbuffer", addBuffer},
    {"insertbuffer", insertBuffer},
    {.name = "movebuffer", .act = moveBuffer, .most = 2},
    {.name = "removebuffer", .act = onBuffer<maxTavo_removeBuffer>, .most = 1},
    {.name = "clearbuffer", .act = onBuffer<maxTavo_clearBuffer>, .most = 1},
    {"getbufferinfo", nullptr, getBufferInfo},
    {"setbufferinfo", setBufferInfo},
    {.name = "clearbufferinfo", .act = onBuffer<maxTavo_clearBufferInfo>, .most = 1},
    {"copybuffer", onSpan<maxTavo_bufferCopy>},
    {.name = "cutbuffer", .act = onSpan<maxTavo_bufferCut>, .most = 3},
    {.name = "pastebuffer", .act = onSpan<maxTavo_bufferPaste>, .most = 3},
    {"addtrackpaste", addTrackPaste},
    {"addbufferpaste", addBufferPaste},
};

}

void tavojavascript_addBufferMethods(t_class* c)
{
    tavoBridge_addMethods<On, methods>(c);
}
