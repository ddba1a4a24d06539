// The methods with which scripts read and write files. Each runs the message of the same name on the main
// thread. The message's options are a single text after the other arguments. Scripts get no result.

#include "objects/javascript/containerBridge.h"

#include "container/files/sounds.h"
#include "container/messages/bodies.h"
#include "maxhelpers/mainThread.h"

#include <algorithm>
#include <string_view>

namespace {

void tavojavascript_readDone(void* bridge, const TavoReply& reply)
{
    const TavoBridgedContainer on(static_cast<t_object*>(bridge));
    if (on && reply.status == 0) maxTavo_settleSounds({on.context}, reply);
}

/** Reads a folder, whose first file goes to the bridge's current buffer. */
void readFolder(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    std::vector<t_atom> atoms = {tavoAtom_fromLong(context.bufferIndex + 1)};
    atoms.insert(atoms.end(), av, av + ac);
    maxTavo_readFolder(context, selector, long(atoms.size()), atoms.data());
}

struct FileMethod
{
    const char* name;
    std::string_view arguments; // the types of the arguments: i a number, s a symbol, t either
    TavoMessageBody* body;
    TavoReplyCallback onReply = nullptr;
    bool needsOptions = false;
};

constexpr FileMethod methods[] = {
    {"readall", "s", maxTavo_readAll, tavojavascript_readDone},
    {"readbuffer", "is", maxTavo_readBuffer, tavojavascript_readDone},
    {"readappend", "s", maxTavo_readAppend, tavojavascript_readDone},
    {"readtrack", "its", maxTavo_readTrack, tavojavascript_readDone, true},
    {"readtrackappend", "iis", maxTavo_readTrackAppend, tavojavascript_readDone, true},
    {"readfolder", "s", readFolder, tavojavascript_readDone},
    {"writeall", "s", maxTavo_writeAll},
    {"writebuffer", "is", maxTavo_writeBuffer},
    {"writetrack", "its", maxTavo_writeTrack},
};

bool fits(char kind, const t_atom& atom)
{
    return (kind != 's' && tavoAtom_isNumber(atom)) || (kind != 'i' && atom.a_type == A_SYM);
}

void requestFile(t_object* x, t_symbol* selector, long ac, t_atom* av)
{
    const FileMethod& method = tavoBridge_findRow<methods>(selector);
    const TavoAtoms atoms(av, size_t(ac));
    const size_t fixed = method.arguments.size();
    TavoBridgedContainer on(x);
    if (!on || atoms.size() < fixed + method.needsOptions ||
        !std::ranges::equal(method.arguments, atoms.first(fixed), fits))
        return;

    const auto request = tavoBridge_withText({av, av + fixed}, tavoAtoms_getSymbol(atoms, fixed));
    const TavoReplyScope scope(x, on.x->pendingReplies, method.onReply, selector);
    on.context.reply = scope.reply;
    on.context.bufferIndex = std::min(on.x->bufferIndex, on.container->numBuffers - 1);
    method.body(on.context, selector, long(request.size()), request.data());
}

}

void tavojavascript_addFileMethods(t_class* c)
{
    for (const FileMethod& method : methods)
        class_addmethod(c, asMethod(&maxMethod_onMainThread<requestFile, t_object>), method.name, A_GIMME, 0);
}
