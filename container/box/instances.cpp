// A hidden box makes a patch name the library, so that the library goes wherever the patch does. There is one
// for each patcher, and it stays.

#include "container/box/instances.h"

#include "core/support/lock.h"

#include <max/patcher.h>

#include <unordered_map>

namespace {

struct HiddenBox
{
    t_object* box = nullptr;
    int32_t uses = 0;
};

struct HiddenBoxes
{
    std::unordered_map<t_object*, HiddenBox> byPatcher;
    TavoRwLock lock;
};

HiddenBoxes* hiddenBoxes = nullptr;

}

void tavo_initGlobals()
{
    if (!hiddenBoxes) hiddenBoxes = new HiddenBoxes;
}

void tavoInstance_created(t_object*) {}

void tavoInstance_freed(t_object*) {}

void tavo_ensureHiddenBox(t_object* x, const char*)
{
    t_object* patcher = nullptr;
    if (object_obex_lookup(x, gensym("#P"), &patcher) != MAX_ERR_NONE || !patcher) return;
    TavoWriteGuard guard(hiddenBoxes->lock);
    HiddenBox& hidden = hiddenBoxes->byPatcher[patcher];
    if (hidden.uses++ > 0) return;
    hidden.box = newobject_sprintf(patcher, "@maxclass newobj @hidden 1 @fontsize 1 @patching_rect 0 0 1 1 "
                                            "@presentation_rect 0 0 1 1 @bgcolor 255 255 255 0. "
                                            "@color 0 0 0 0. @textcolor 0 0 0 0. @text \"tavo\"");
}
