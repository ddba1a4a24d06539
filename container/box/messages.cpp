// The messages of all boxes on a container, in one table.
//
// On the main thread, a message runs at once. From any other thread it is put into the main thread's queue,
// which keeps the order of the messages. It works on the buffer that is current when it runs, so that a
// sequence of messages does the same on every thread. While it waits, a message holds the data object: it
// runs even if the box has been freed by then. The receiver of an event or an answer may also free the box.

#include "container/box/tavoObj.h"
#include "container/messages/arguments.h"
#include "container/messages/bodies.h"
#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "formats/audio/paths.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <utility>

namespace {

enum class Atoms
{
    None,          // no atoms
    AsReceived,    // the atoms of the message
    BufferFirst,   // the number of the current buffer, then the atoms of the message
    FolderOfPatch, // like BufferFirst, but a relative folder becomes the path of a folder beside the patch
    BufferIfTwo    // for two atoms like BufferFirst, else like AsReceived
};

// What a message does to the current buffer after its body has run. A refused message leaves it as it is.

void selectNumber(TavoObj* x, int number)
{
    const t_atom atom = tavoAtom_fromLong(number);
    tavoObj_selectBuffer(x, nullptr, 1, &atom);
}

void selectLast(TavoObj* x, t_symbol*, long, const t_atom*)
{
    selectNumber(x, tavoObj_numBuffers(x));
}

void selectFirst(TavoObj* x, t_symbol*, long, const t_atom*)
{
    selectNumber(x, 1);
}

void selectFirstAndSay(TavoObj* x, t_symbol* selector, long, const t_atom*)
{
    const TavoWeakObject box(x);
    selectNumber(x, 1);
    if (box) outlet_anything(x->outlet, selector, 0, nullptr);
}

/** Selects the buffer that an argument names. A number is rounded in the same way as in the message body. */
template <int Argument>
void selectArgument(TavoObj* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac <= Argument) return;
    const t_atom& buffer = av[Argument];
    if (tavoAtom_isNumber(buffer))
        selectNumber(x, tavoInt_fromNumber(std::round(tavoAtom_getNumber(buffer))));
    else
        tavoObj_selectBuffer(x, nullptr, 1, &buffer);
}

struct Message
{
    const char* name;
    Atoms atoms;
    TavoMessageBody* body;               // works on the data object
    TavoObjBody* answer = nullptr;       // instead of `body`: works on the box
    TavoObjBody* after = nullptr;        // called with the atoms of the message, unless the body refused it
    TavoReplyCallback onReply = nullptr; // for file requests: sends the answer later
};

constexpr Message messages[] = {
    {"todict", Atoms::AsReceived, nullptr, tavoObj_toDictMessage},
    {"fromdict", Atoms::AsReceived, nullptr, tavoObj_fromDictMessage},
    {"getversion", Atoms::AsReceived, nullptr, tavoObj_getVersion},
    {"refer", Atoms::AsReceived, nullptr, tavoObj_refer},
    {"addtrackpaste", Atoms::AsReceived, nullptr, tavoObj_addTrackPaste},
    {"addbufferpaste", Atoms::AsReceived, nullptr, tavoObj_addBufferPaste},
    {"namebuffers", Atoms::AsReceived, maxTavo_nameBuffers},
    {"nametracks", Atoms::AsReceived, maxTavo_nameTracks},
    {"getname", Atoms::None, nullptr, tavoObj_outputName},
    {"getbuffers", Atoms::AsReceived, nullptr, tavoObj_outputBufferNames},
    {"gettracks", Atoms::AsReceived, nullptr, tavoObj_outputTrackNames},
    {"infobuffer", Atoms::BufferIfTwo, maxTavo_infoBuffer},
    {"getinfobuffer", Atoms::AsReceived, nullptr, tavoObj_outputBufferInfo},
    {"getnumbuffers", Atoms::None, nullptr, tavoObj_outputNumBuffers},
    {"getnumtracks", Atoms::None, nullptr, tavoObj_outputNumTracks},
    {"hasbuffer", Atoms::AsReceived, nullptr, tavoObj_outputHasBuffer},
    {"hastrack", Atoms::AsReceived, nullptr, tavoObj_outputHasTrack},
    {"getbufferindex", Atoms::AsReceived, nullptr, tavoObj_outputBufferIndex},
    {"addbuffer", Atoms::AsReceived, maxTavo_addBuffer, nullptr, selectLast},
    {"insertbuffer", Atoms::AsReceived, maxTavo_insertBuffer, nullptr, selectArgument<0>},
    {"movebuffer", Atoms::AsReceived, maxTavo_moveBuffer, nullptr, selectArgument<1>},
    {"copybuffer", Atoms::AsReceived, maxTavo_copyBuffer, nullptr, selectLast},
    {"removebuffer", Atoms::AsReceived, maxTavo_removeBuffer},
    {"addtrack", Atoms::BufferFirst, maxTavo_addTrack},
    {"appendtrack", Atoms::AsReceived, maxTavo_appendTrack, nullptr, selectLast},
    {"inserttrack", Atoms::BufferFirst, maxTavo_insertTrack},
    {"movetrack", Atoms::BufferFirst, maxTavo_moveTrack},
    {"removetrack", Atoms::BufferFirst, maxTavo_removeTrack},
    {"deltrack", Atoms::BufferFirst, maxTavo_removeTrack},
    {"removetracks", Atoms::BufferFirst, maxTavo_removeTracks},
    {"replacetrack", Atoms::BufferFirst, maxTavo_replaceTrack},
    {"copytrack", Atoms::BufferFirst, maxTavo_copyTrack},
    {"splittrack", Atoms::BufferFirst, maxTavo_splitTrack},
    {"merge", Atoms::BufferFirst, maxTavo_merge},
    {"crop", Atoms::BufferFirst, maxTavo_crop},
    {"join", Atoms::BufferFirst, maxTavo_join},
    {"modifytrack", Atoms::BufferFirst, maxTavo_modifyTrack},
    {"croptrack", Atoms::BufferFirst, maxTavo_cropTrack},
    {"readall", Atoms::AsReceived, maxTavo_readAll, nullptr, nullptr, tavoObj_onReadDone},
    {"readappend", Atoms::AsReceived, maxTavo_readAppend, nullptr, nullptr, tavoObj_onReadDone},
    {"read", Atoms::BufferFirst, maxTavo_readBuffer, nullptr, nullptr, tavoObj_onReadDone},
    {"readtrack", Atoms::BufferFirst, maxTavo_readTrack, nullptr, nullptr, tavoObj_onReadDone},
    {"readtrackappend", Atoms::BufferFirst, maxTavo_readTrackAppend, nullptr, nullptr, tavoObj_onReadDone},
    {"readfolder", Atoms::FolderOfPatch, maxTavo_readFolder, nullptr, nullptr, tavoObj_onReadDone},
    {"writedata", Atoms::BufferFirst, maxTavo_writeData, nullptr, nullptr, tavoObj_onWriteDone},
    {"writeall", Atoms::AsReceived, maxTavo_writeAll, nullptr, nullptr, tavoObj_onWriteDone},
    {"write", Atoms::BufferFirst, maxTavo_writeBuffer, nullptr, nullptr, tavoObj_onWriteDone},
    {"writetrack", Atoms::BufferFirst, maxTavo_writeTrack, nullptr, nullptr, tavoObj_onWriteDone},
    {"writealltracks", Atoms::AsReceived, maxTavo_writeAllTracks, nullptr, nullptr, tavoObj_onWriteDone},
    {"clearall", Atoms::AsReceived, maxTavo_clearAll, nullptr, selectFirstAndSay},
    {"clear", Atoms::AsReceived, maxTavo_clear, nullptr, selectFirst},
    {"cleartrack", Atoms::BufferFirst, maxTavo_clearTrack},
    {"clearbuffers", Atoms::AsReceived, maxTavo_clearBuffers, nullptr, selectFirst},
    {"printall", Atoms::None, maxTavo_printAll},
    {"printdebug", Atoms::None, maxTavo_printDebug},
    {"print", Atoms::BufferFirst, maxTavo_print},
    {"printtrack", Atoms::BufferFirst, maxTavo_printTrack},
    {"buffer", Atoms::AsReceived, nullptr, tavoObj_bufferMessage},
    {"list", Atoms::AsReceived, nullptr, tavoObj_bufferMessage},
    {"track", Atoms::AsReceived, nullptr, tavoObj_track},
};

bool takesBuffer(Atoms atoms, long ac)
{
    return atoms == Atoms::BufferFirst || atoms == Atoms::FolderOfPatch ||
           (atoms == Atoms::BufferIfTwo && ac == 2);
}

void runBody(const Message& message, const TavoContext& context, t_symbol* selector, long ac,
             const t_atom* av)
{
    if (!takesBuffer(message.atoms, ac)) {
        message.body(context, selector, ac, av);
        return;
    }
    std::vector<t_atom> atoms;
    atoms.reserve(ac + 1);
    atoms.push_back(tavoAtom_fromLong(context.bufferIndex + 1));
    atoms.insert(atoms.end(), av, av + ac);
    message.body(context, selector, ac + 1, atoms.data());
}

/** The atoms, with a relative path in the first one made absolute. Unchanged when the patch has no file
    yet. */
std::vector<t_atom> besidePatch(TavoObj* x, long ac, const t_atom* av)
{
    std::vector<t_atom> atoms(av, av + ac);
    const t_symbol* patchFolder = tavoObj_getPatcherFolder(x);
    if (!patchFolder || ac < 1 || av->a_type != A_SYM || tavoArgs_isKeyword(*av)) return atoms;
    const t_symbol* path = av->a_w.w_sym;
    if (tavoAudioFile_isRelativePath(path) && !tavoAudioFile_isInMaxFolder(path))
        atoms[0].a_w.w_sym = tavoAudioFile_makeAbsolutePath(path, patchFolder);
    return atoms;
}

/** Runs a message on the main thread. */
void run(const Message& message, TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const MaxTavoHold hold(x->data);
    if (message.answer) {
        message.answer(x, selector, ac, av);
        return;
    }
    const TavoWeakObject box(x);
    const TavoReplyScope scope(x, x->pendingReplies, message.onReply, selector);
    TavoContext context = tavoObj_dataContext(x);
    context.reply = scope.reply;
    bool refused = false;
    context.refused = &refused;
    runBody(message, context, selector, ac,
            message.atoms == Atoms::FolderOfPatch ? besidePatch(x, ac, av).data() : av);
    if (message.after && !refused && box) message.after(x, selector, ac, av);
}

/** A message from another thread that waits for the main thread. */
struct Deferred
{
    const Message& message;
    TavoObj* x;
    TavoWeakObject box; // tells whether x still exists
    TavoContext context;
    MaxTavoHold hold;
    t_symbol* selector;
    std::vector<t_atom> atoms;
};

void arrive(MaxTavo*, t_symbol*, short, t_atom* av)
{
    const std::unique_ptr<Deferred> deferred(static_cast<Deferred*>(atom_getobj(av)));
    auto& [message, x, box, context, hold, selector, atoms] = *deferred;
    if (box) {
        run(message, x, selector, long(atoms.size()), atoms.data());
        return;
    }
    context.bufferIndex = std::min(context.bufferIndex, context.container()->numBuffers - 1);
    if (message.body) runBody(message, context, selector, long(atoms.size()), atoms.data());
}

/** Copies a message with everything that it needs of its box. Meanwhile, the main thread may move the box to
    another container or free it. NULL when the box has been freed. */
Deferred* pack(const Message& message, TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    const TavoWeakObject box(x);
    std::lock_guard lock(maxTavo_registryMutex());
    const TavoLiveObject live(x);
    if (!live || !x->data) return nullptr;
    const TavoContext context = {.data = x->data,
                                 .bufferIndex = x->bufferIndex,
                                 .verbose = x->verbose && x->data->verbose,
                                 .warn = &x->data->object};
    return new Deferred{message, x, box, context, MaxTavoHold(x->data), selector, {av, av + ac}};
}

void receive(const Message& message, TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    if (systhread_ismainthread()) {
        run(message, x, selector, ac, av);
        return;
    }
    Deferred* deferred = pack(message, x, selector, ac, av);
    if (!deferred) return;
    t_atom atom = tavoAtom_fromObj(deferred);
    defer_medium(deferred->context.data, asMethod(&arrive), selector, 1, &atom);
}

// The host needs a separate function for each message.

template <size_t Row>
void receiveAtoms(TavoObj* x, t_symbol* selector, long ac, t_atom* av)
{
    receive(messages[Row], x, selector, ac, av);
}

template <size_t Row>
void receiveNothing(TavoObj* x)
{
    receive(messages[Row], x, gensym(messages[Row].name), 0, nullptr);
}

template <size_t Row>
void addMessage(t_class* c)
{
    if constexpr (messages[Row].atoms == Atoms::None)
        class_addmethod(c, asMethod(&receiveNothing<Row>), messages[Row].name, 0);
    else
        class_addmethod(c, asMethod(&receiveAtoms<Row>), messages[Row].name, A_GIMME, 0);
}

template <size_t... Rows>
void addMessages(t_class* c, std::index_sequence<Rows...>)
{
    (addMessage<Rows>(c), ...);
}

}

void tavoObj_addMessages(t_class* c)
{
    addMessages(c, std::make_index_sequence<std::size(messages)>());
}
