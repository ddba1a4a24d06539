// New tracks and new buffers from the clipboard: "addtrackpaste" and "addbufferpaste".

#include "container/box/tavoObj.h"
#include "container/clipboard/audioBuffer.h"
#include "container/clipboard/store.h"
#include "container/data/predefined.h"
#include "container/messages/arguments.h"
#include "container/messages/bodies.h"
#include "core/container/listeners.h"
#include "core/container/paste.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/layout.h"
#include "maxhelpers/liveObjects.h"

#include <algorithm>

namespace {

/** The options of "addbufferpaste". */
struct NewBuffer
{
    t_symbol* name = nullptr;
    int position = -1;    // -1: behind the last buffer
    bool fit = false;     // make the tracks just large enough for their frames
    bool toSound = false; // paste the clipboard's first track into the buffer~
};

/** Reads "[name] options". False after an error. */
bool readNewBuffer(TavoArgs& args, NewBuffer& made)
{
    made.name = tavoArgs_getSymbol(args);
    if (const auto v = tavoArgs_takeOption(args, "@buffername"); !v.empty() && v[0].a_type == A_SYM)
        made.name = v[0].a_w.w_sym;
    if (const auto v = tavoArgs_takeOption(args, "@bufferindex"); !v.empty() && tavoAtom_isNumber(v[0]))
        made.position = std::max(tavoAtom_getRounded(v[0]), 0) - 1;
    if (!tavoArgs_takeSwitch(args, "@fitmaxsize", &made.fit)) return false;
    if (!tavoArgs_takeSwitch(args, "@buffer~", &made.toSound)) return false;
    tavoArgs_warnOptions(args);
    return true;
}

bool isFresh(const TavoContainer* container)
{
    return container->numTracks < 1 && container->numBuffers == 1;
}

/** The buffer whose buffer~ gets the sound; -1: none. */
int soundBuffer(const TavoContainer* container, const NewBuffer& made)
{
    if (!made.toSound) return -1;
    TavoReadGuard guard(container->lock);
    return made.position >= 0 ? made.position : isFresh(container) ? 0 : container->numBuffers;
}

/** Copies the clipboard's tracks into the only buffer of a container without tracks. */
void fillFirstBuffer(TavoContainer* container, const TavoContainer* content, const NewBuffer& made)
{
    for (int t = 0; t < content->numTracks; t++) {
        const TavoTrack* source = tavoContainer_getTrack(content, 0, t);
        TavoTrackLayout layout = TavoTrackLayout::withRoom(source);
        if (made.fit) layout.capacity = source->size + 1;
        TavoTrack* track = tavoTrack_newConverted(source, layout);
        if (!track) continue;
        const TavoTrackHold hold(track);
        const int index = tavoContainer_addTrack(container, 0, track, tavoContainer_getTrackName(content, t));
        tavoContainer_setColNameListAt(&container->colNames, index, &content->colNames, t);
    }
    if (made.name) tavoContainer_setBufferName(container, 0, made.name);
}

/** Makes the buffer for a paste. `empty` becomes its index when it still has to be filled. False after an
    error. */
bool addBuffer(const TavoArgs& args, const TavoContainer* content, const NewBuffer& made, int* empty)
{
    TavoContainer* container = args.context.container();
    TavoWriteGuard guard(container->lock);
    if (isFresh(container)) {
        fillFirstBuffer(container, content, made);
        return true;
    }
    t_symbol* name = tavoArgs_getFreeBufferName(args, made.name);
    *empty = tavoContainer_insertBufferFor(container, made.position, name, made.fit, content);
    if (*empty >= 0) {
        maxTavo_formNewBuffers(args.context.data, *empty);
        return true;
    }
    if (*empty == -1)
        tavoContext_report(args.context, args.selector, TavoOutOfMemory);
    else
        tavoContext_error(args.context, "addbufferpaste: incompatible tracks structure from clipboard");
    return false;
}

}

void tavoObj_addTrackPaste(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_dataContext(x);
    const TavoClipboardSound notPasted(context, -1);
    TavoTrack* model = tavoClipboard_retainFirstTrack();
    if (!model) {
        tavoContext_error(tavoObj_context(x), "no clip board content");
        return;
    }
    std::vector<t_atom> atoms = {tavoAtom_fromLong(context.bufferIndex + 1)};
    atoms.insert(atoms.end(), av, av + ac);
    maxTavo_addTrackFromTemplate(context, selector, long(atoms.size()), atoms.data(), model);
    tavoTrack_release(model);
}

void tavoObj_addBufferPaste(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoContext context = tavoObj_context(x);
    TavoArgs args(context, selector, ac, av);
    NewBuffer made;
    if (!readNewBuffer(args, made)) return;
    const TavoClipboardSound sound(context, soundBuffer(context.container(), made));
    if (sound.wouldReplaceSound()) {
        tavoContext_error(context, "addbufferpaste: the buffer~ of the new buffer holds another sound");
        return;
    }
    int buffer = -1;
    {
        const TavoClipboardGuard clipboard;
        const bool hasTracks = clipboard->container.numTracks > 0;
        if (!hasTracks && !sound) {
            tavoContext_error(context, "no clip board content");
            return;
        }
        if (hasTracks && !addBuffer(args, &clipboard->container, made, &buffer)) return;
    }
    const TavoWeakObject box(x);
    if (sound) sound.paste(0, 0, true);
    tavoContainer_notify(context.container(), TavoContentChanged, -1, -1);
    if (buffer < 0) return;
    tavoObj_pasteTrackFromClipboard(context, {buffer, -1, 0});
    if (box) tavoObj_selectBufferIndex(x, buffer);
}
