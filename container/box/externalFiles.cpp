// How a box handles sounds that stay in their files (files/sounds.h). Its attributes decide this, and
// relative paths start at the folder of its patch.

#include "container/box/tavoObj.h"
#include "container/files/sounds.h"
#include "core/support/hash.h"
#include "formats/audio/paths.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <utility>

namespace {

/** Sends "fileerror" later, since a box that is being loaded has no patch cords yet. */
void reportFailure(TavoObj* x, t_symbol* selector, int status, t_symbol* file)
{
    if (selector != gensym("contentattribute"))
        return tavoReply_outputError(x->outlet, selector, status, file);
    const auto later = +[](TavoObj* y, t_symbol* s, short, t_atom* av) {
        tavoReply_outputError(y->outlet, s, int(atom_getlong(av)), atom_getsym(av + 1));
    };
    t_atom atoms[] = {tavoAtom_fromLong(status), tavoAtom_fromSym(file)};
    defer_low(x, asMethod(later), selector, 2, atoms);
}

}

t_symbol* tavoObj_getPatcherFolder(const TavoObj* x)
{
    t_object* patcher = nullptr;
    object_obex_lookup(const_cast<TavoObj*>(x), gensym("#P"), &patcher);
    const t_symbol* path = patcher ? jpatcher_get_filepath(patcher) : nullptr;
    return path && *path->s_name ? tavoAudioFile_folderPath(path->s_name) : nullptr;
}

void tavoObj_setExternalFiles(TavoObj* x, int on)
{
    if (std::exchange(x->externalFiles, on) != on)
        tavoContainer_setExternalFiles(tavoObj_container(x), on, tavoObj_getPatcherFolder(x));
}

TavoSoundKeeping tavoObj_getSoundKeeping(TavoObj* x, t_symbol* selector)
{
    return {.context = tavoObj_dataContext(x),
            .onFailure = [=, box = TavoWeakObject(x)](int status, t_symbol* file) {
                if (box) reportFailure(x, selector, status, file);
            }};
}
