// Hidden boxes: at most one for each patcher, with a table that notes which patchers have one.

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

void tavo_freeGlobals()
{
    delete hiddenBoxes;
    hiddenBoxes = nullptr;
}

void tavo_ensureHiddenBox(t_object* x, const char*)
{
    t_object* patcher = nullptr;
    if (object_obex_lookup(x, gensym("#P"), &patcher) != MAX_ERR_NONE || !patcher) return;
    const TavoWriteGuard guard(hiddenBoxes->lock);
    HiddenBox& hidden = hiddenBoxes->byPatcher[patcher];
    if (hidden.uses++ > 0) return;
    hidden.box = newobject_sprintf(patcher, "@maxclass newobj @hidden 1 @fontsize 1 @patching_rect 0 0 1 1 "
                                            "@presentation_rect 0 0 1 1 @bgcolor 255 255 255 0. "
                                            "@color 0 0 0 0. @textcolor 0 0 0 0. @text \"tavo\"");
}
