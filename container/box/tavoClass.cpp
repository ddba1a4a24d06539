// The class "tavo": its messages and attributes, and how a box is made and freed. When making a box fails, it
// is freed like any other, so `freeBox` must work for incomplete boxes. Messages for the editor run on the
// main thread only. "open" and "close" may be called on any thread, since they defer their work.

#include "container/box/tavoClass.h"

#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "maxhelpers/attributeTable.h"
#include "maxhelpers/mainThread.h"
#include "maxhelpers/record.h"

#include <max/max.h>

#include <algorithm>

namespace {

t_class* boxClass = nullptr;

/** Messages that are settings of the whole editor. */
constexpr const char* guiMessages[] = {
    "autobounds",
    "autoupdate",
    "bgcolor",
    "bufferchooser",
    "cursor",
    "domain",
    "domainruler",
    "domainscrollbar",
    "layout",
    "maintrack",
    "orientation",
    "opacity",
    "foremost",
    "outputkeys",
    "outputmouse",
    "outputselection",
    "outputtimeselection",
    "outputvalues",
    "rangeruler",
    "region",
    "split",
    "toolbar",
    "tabs",
};

void* newBox(t_symbol*, long ac, t_atom* av)
{
    // While the host makes a box of a patch, this symbol is bound to the box's saved dictionary.
    auto* dictionary = reinterpret_cast<t_dictionary*>(gensym("#D")->s_thing);
    if (!dictionary) return nullptr;
    auto* x = maxRecord_new<TavoBox>(boxClass);
    if (!x) return nullptr;
    z_dsp_setup(&x->obj.object, 0);
    x->obj.bufferIndexChangedHook = tavo_bufferIndexChanged;
    x->obj.containerChangedHook = tavo_containerChanged;
    if (!tavoObj_init(&x->obj, ac > 0 && av->a_type == A_SYM ? av->a_w.w_sym : nullptr, dictionary)) {
        object_free(x);
        return nullptr;
    }
    x->obj.initialising = 1;
    attr_args_process(x, short(ac), av);
    x->obj.initialising = 0;
    return x;
}

void freeBox(TavoBox* x)
{
    z_dsp_free(&x->obj.object);
    tavo_closeWindow(x);
    tavoObj_free(&x->obj);
    maxRecord_destroy(x);
}

void assist(TavoBox*, void*, long kind, long, char* text)
{
    constexpr long inlet = 1;
    strncpy_zero(text, kind == inlet ? "messages to the container and tracks" : "prefixed output values",
                 512);
}

void helpName(TavoBox*, char* name)
{
    strncpy_zero(name, "tavo", sizeof "tavo");
}

t_max_err getGuiBounds(TavoBox* x, void*, long* ac, t_atom** av)
{
    std::vector<t_atom> bounds;
    if (x->saveGui > 0)
        for (const int32_t bound : x->guiBounds) bounds.push_back(tavoAtom_fromLong(bound));
    return maxAttribute_answer(ac, av, bounds);
}

void setGuiBounds(TavoBox* x, long ac, t_atom* av)
{
    if (ac < 4 || !std::all_of(av, av + 4, tavoAtom_isNumber)) return;
    std::transform(av, av + 4, x->guiBounds, tavoAtom_getInt);
    if (x->window) object_attr_setvalueof(x->window, gensym("rect"), 4, av);
}

template <auto Method>
method onMainThread()
{
    return asMethod(&maxMethod_onMainThread<Method, TavoBox>);
}

template <auto Set>
method setter()
{
    return asMethod(&maxSetter_onMainThread<Set, TavoBox>);
}

const MaxAttributeRow attributes[] = {
    {.name = "savegui",
     .type = "long",
     .offset = offsetof(TavoBox, saveGui),
     .label = "Save Gui Config",
     .order = "1",
     .style = "onoff",
     .save = true},
    {.name = "globalgui_config",
     .type = "symbol",
     .order = "2",
     .save = true,
     .getter = asMethod(&tavo_getGlobalGuiConfig),
     .setter = setter<tavo_setGlobalGuiConfig>()},
    {.name = "viewgui_config",
     .type = "symbol",
     .order = "3",
     .save = true,
     .getter = asMethod(&tavo_getViewGuiConfig),
     .setter = setter<tavo_setViewGuiConfig>(),
     .arraySize = 256},
    {.name = "guibounds",
     .type = "long",
     .label = "Gui Windows Bounds",
     .order = "4",
     .save = true,
     .getter = asMethod(&getGuiBounds),
     .setter = setter<setGuiBounds>(),
     .arraySize = 4},
};

}

void tavo_initClass()
{
    t_class* c =
        class_new("tavo", asMethod(&newBox), asMethod(&freeBox), sizeof(TavoBox), nullptr, A_GIMME, 0);
    class_dspinit(c);
    class_addmethod(c, asMethod(&tavo_open), "dblclick", A_CANT, 0);
    class_addmethod(c, asMethod(&assist), "assist", A_CANT, 0);
    class_addmethod(c, asMethod(&helpName), "helpname", A_CANT, 0);
    for (const char* name : guiMessages)
        class_addmethod(c, onMainThread<tavo_guiMessage>(), name, A_GIMME, 0);
    class_addmethod(c, onMainThread<tavo_view>(), "view", A_GIMME, 0);
    class_addmethod(c, asMethod(&tavo_open), "open", A_GIMME, 0);
    class_addmethod(c, asMethod(&tavo_close), "close", A_GIMME, 0);
    class_addmethod(c, onMainThread<tavo_clearGui>(), "cleargui", A_GIMME, 0);
    class_addmethod(c, onMainThread<tavo_dumpGui>(), "dumpgui", A_GIMME, 0);
    tavoObj_initClass(c);
    maxClass_addAttributes(c, attributes);
    class_addmethod(c, asMethod(&tavo_notify), "notify", A_CANT, 0); // replaces that of the common part
    class_register(gensym("box"), c);
    boxClass = c;
}
