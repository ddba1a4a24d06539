// The class's methods, and how a box is made, moves to another container and is freed.
//
// When a box is freed, each part goes before the parts that it uses: first the views, then the listeners of
// `TavoObj` (the part that `itavo` shares with `tavo`), then the clocks, and last the queue element, which
// all of them set.

#include "gui/box/itavoClass.h"

#include "container/box/instances.h"
#include "core/support/atomValues.h"
#include "editors/container/editorContainer.h"
#include "gui/box/audioMessages.h"
#include "gui/box/changes.h"
#include "gui/box/juceRuntime.h"
#include "gui/box/screen.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"
#include "gui/properties/properties.h"
#include "maxhelpers/mainThread.h"
#include "maxhelpers/record.h"

#include <max/max.h>

ITavo::ITavo()
    : work(std::make_unique<ITavoWork>(this)), changes(std::make_unique<ITavoChanges>(this)),
      screen(std::make_unique<ITavoScreen>(this))
{}

ITavo::~ITavo() = default;

namespace {

// How the application decorates and resizes the box.
constexpr long classFlags = 0x80000;
constexpr long boxFlags = 0x11014D;

t_class* boxClass = nullptr;

std::span<t_atom> entryOf(t_dictionary* d, const char* key)
{
    long ac = 0;
    t_atom* av = nullptr;
    return dictionary_getatoms(d, gensym(key), &ac, &av) == MAX_ERR_NONE ? std::span(av, size_t(ac))
                                                                         : std::span<t_atom>();
}

t_symbol* symbolOf(t_dictionary* d, const char* key)
{
    const auto atoms = entryOf(d, key);
    return !atoms.empty() && (atoms[0].a_type == A_SYM || atoms[0].a_type == A_OBJ) ? atom_getsym(&atoms[0])
                                                                                    : nullptr;
}

/** The text that was typed into the box; null for one that comes from a saved patch. */
t_symbol* typedText(t_dictionary* d)
{
    t_symbol* text = symbolOf(d, "text");
    return text ? text : symbolOf(d, "boxtext");
}

/** The container's name: the word after "itavo" in the typed text. */
t_symbol* typedName(t_dictionary* d)
{
    const t_symbol* text = typedText(d);
    long ac = 0;
    t_atom* av = nullptr;
    t_symbol* name = nullptr;
    if (text && atom_setparse(&ac, &av, text->s_name) == MAX_ERR_NONE && ac >= 2 &&
        atom_getsym(av) == gensym("itavo")) {
        if (av[1].a_type == A_SYM) name = av[1].a_w.w_sym;
        if (av[1].a_type == A_LONG) name = gensym(std::to_string(av[1].a_w.w_long).c_str());
    }
    sysmem_freeptr(av);
    return name;
}

/** Old patches saved both colours of the tabs as black. Such colours are removed, so that the tabs get the
    defaults. */
void dropOldTabColours(t_dictionary* d)
{
    const auto isBlack = [&](const char* key) {
        const auto colour = entryOf(d, key);
        const auto isZero = [](const t_atom& a) {
            return tavoAtom_isNumber(a) && tavoAtom_getNumber(a) == 0;
        };
        return colour.size() >= 3 && std::ranges::all_of(colour.first(3), isZero);
    };
    if (!isBlack("tabs_bgcolor") || !isBlack("tabs_fgcolor")) return;
    dictionary_deleteentry(d, gensym("tabs_bgcolor"));
    dictionary_deleteentry(d, gensym("tabs_fgcolor"));
}

// Hooks that `TavoObj` calls

ITavo* boxOf(TavoObj* obj)
{
    return reinterpret_cast<ITavo*>(obj);
}

/** Rebuilds the views at once, because they point to the old container, which may be freed after this
    call. */
void itavo_containerSwitched(TavoObj* obj, MaxTavo*)
{
    itavo_rebuildViews(boxOf(obj));
    boxOf(obj)->views->editors().refreshDomain(SeenDomain::all);
}

void bufferIndexChanged(TavoObj* obj)
{
    itavo_schedule(boxOf(obj), ITavoTask::bufferChanged);
}

void showCurrentTrack(ITavo* x, t_symbol*, short, t_atom*)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    const ViewIndex view = x->views->viewOfSlot(TrackSlot(x->obj.trackIndex));
    if (view.value >= 0) itavo_setForemost(x, view);
}

void trackIndexChanged(TavoObj* obj)
{
    defer_low(obj, asMethod(&showCurrentTrack), nullptr, 0, nullptr);
}

void writeLook(TavoObj* obj, t_dictionary* d)
{
    itavo_writeGuiConfig(boxOf(obj), d);
}

void applyLook(ITavo* x, t_dictionary* d)
{
    // New views and their look are applied in one update.
    const EditorContainer::Batch batch(x->views->editors());
    itavo_readGuiConfig(x, d);
}

void applyWaitingLook(ITavo* x, t_symbol*, short, t_atom*)
{
    t_dictionary* look = x->work->look.exchange(nullptr);
    if (look) applyLook(x, look);
    object_free(look);
}

/** Reads the look from a dictionary. False when it has none. On other threads than the main one, a copy of
    the look (without the container's data) waits for the main thread. */
bool readLook(TavoObj* obj, t_dictionary* d)
{
    ITavo* x = boxOf(obj);
    t_object* gui = nullptr;
    if (dictionary_getdictionary(d, gensym("gui"), &gui) != MAX_ERR_NONE) return false;
    if (systhread_ismainthread()) {
        applyLook(x, d);
        return true;
    }
    t_dictionary *look = dictionary_new(), *copy = dictionary_new();
    dictionary_clone_to_existing(reinterpret_cast<t_dictionary*>(gui), copy);
    dictionary_appenddictionary(look, gensym("gui"), reinterpret_cast<t_object*>(copy));
    object_free(x->work->look.exchange(look));
    defer_low(x, asMethod(&applyWaitingLook), nullptr, 0, nullptr);
    return true;
}

void makeEditorHost(ITavo* x)
{
    x->views = std::make_unique<ITavoEditorContainer>(*x);
    x->views->editors().onLayerChanged = [x](EditorLayer layer) {
        x->screen->invalid |= 1u << unsigned(layer);
    };
    itavo_applySettings(x);
    itavo_fitToView(x, nullptr);
}

void forgetAwaitedDomain(ITavo* x, t_symbol*, short, t_atom*)
{
    x->screen->awaitedDomain.reset();
}

/** Restores a saved box. Its views are made when an attribute first needs them, so that they find the saved
    content and their saved look. */
void restore(ITavo* x, t_dictionary* box)
{
    itavo_setViewConfigs(x, entryOf(box, "viewconfig"));
    if (const auto text = entryOf(box, "audiobuffergui_config"); text.size() == 1 && text[0].a_type == A_SYM)
        x->settings.audioViewConfig = text[0].a_w.w_sym;
    dropOldTabColours(box);
    itavo_schedule(x, ITavoTask::rebuildViews);
    const EditorContainer::Batch batch(x->views->editors());
    x->obj.initialising = 1;
    attr_dictionary_process(x, box);
    itavo_settleViews(x);
    x->obj.initialising = 0;
    // The part of the domain that a patch has saved is for the data of that time, and not for any that come later.
    if (!typedText(box)) defer_low(x, asMethod(&forgetAwaitedDomain), nullptr, 0, nullptr);
}

bool itavo_init(ITavo* x, t_dictionary* box)
{
    x->obj.containerEventHook = itavo_containerChanged;
    x->obj.trackCommittedHook = itavo_trackChanged;
    x->obj.bufferIndexChangedHook = bufferIndexChanged;
    if (!tavoObj_init(&x->obj, typedName(box), box)) return false;
    makeEditorHost(x);
    x->obj.containerChangedHook = itavo_containerSwitched;
    x->obj.trackIndexChangedHook = trackIndexChanged;
    x->obj.dictionaryWrittenHook = writeLook;
    x->obj.dictionaryReadHook = readLook;
    x->screen->isVisible = itavo_isInSight(x);
    clock_fdelay(x->screen->refreshClock, x->settings.refreshRate);
    restore(x, box);
    return true;
}

void* itavo_new(t_symbol*, long ac, t_atom* av)
{
    t_dictionary* box = object_dictionaryarg(ac, av);
    if (!box) return nullptr;
    itavo_startJuce();
    auto* x = maxRecord_new<ITavo>(boxClass);
    if (!x) return nullptr;
    z_jbox_dsp_setup(&x->obj.object, 0);
    jbox_new(&x->obj.object, boxFlags, ac, av);
    x->obj.object.b_firstin = x;
    if (!itavo_init(x, box)) {
        object_free(x);
        return nullptr;
    }
    tavoInstance_created(&x->obj.object);
    jbox_ready(&x->obj.object);
    return x;
}

void itavo_free(ITavo* x)
{
    z_jbox_dsp_free(&x->obj.object);
    for (t_object* view : x->screen->patcherViews) object_detach_byptr(view, x);
    x->views.reset();
    tavoObj_free(&x->obj);
    x->screen->freeClocks();
    tavoInstance_freed(&x->obj.object);
    maxRecord_destroy(x);
    jbox_free(reinterpret_cast<t_jbox*>(x));
}

void itavo_setContainer(ITavo* x, MaxTavo* data, t_ptr_int bufferNumber)
{
    if (!data) return;
    tavoObj_moveTo(&x->obj, data);
    if (tavoObj_selectBufferIndex(&x->obj, int(bufferNumber) - 1)) itavo_outputBufferIndex(x);
}

/** In an older form of a typed box, the arguments begin with the box's rectangle. */
t_max_err itavo_stdargs(t_dictionary* d, t_symbol*, long ac, t_atom* av)
{
    if (!d) return MAX_ERR_NONE;
    if (ac >= 4 && std::all_of(av, av + 4, tavoAtom_isNumber))
        dictionary_appendatoms(d, gensym("patching_rect"), 4, av);
    if (ac >= 5 && tavoAtom_isNumber(av[4]))
        dictionary_appendlong(d, gensym("persistence"), tavoAtom_getInt(av[4]));
    return MAX_ERR_NONE;
}

void itavo_assist(ITavo*, void*, long kind, long index, char* text)
{
    constexpr long inlet = 1;
    if (index == 0)
        strncpy_zero(text,
                     kind == inlet ? "messages to the container, tracks, and views"
                                   : "prefixed message and user interaction output values",
                     512);
}

void itavo_helpName(ITavo*, char* name)
{
    strncpy_zero(name, "itavo", sizeof "itavo");
}

void forceRedraw(ITavo* x, t_symbol*, long, t_atom*)
{
    itavo_forceRedraw(x);
}

void itavo_guiReset(ITavo* x, t_symbol*, long, t_atom*)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    itavo_resetProperties(x);
    x->views->forgetTexts();
    itavo_rebuildViews(x);
    itavo_setForemost(x, ViewIndex(0)); // not before the views stand in the order of their tracks again
    x->views->editors().refreshDomain(SeenDomain::all);
}

/** Returns -1 also on success, as the application has always been answered. */
t_max_err itavo_getValueOf(ITavo* x, long* ac, t_atom** av)
{
    return tavoObj_getValueOf(&x->obj, ac, av) == MAX_ERR_OUT_OF_MEM ? MAX_ERR_OUT_OF_MEM : MAX_ERR_GENERIC;
}

template <auto Method>
method onMainThread()
{
    return asMethod(&maxMethod_onMainThread<Method, ITavo>);
}

struct Method
{
    const char* name;
    method function;
    short arguments;
};

/** The methods of `itavo`. They replace those of the same name that `TavoObj` adds. */
const Method methods[] = {
    {"assist", asMethod(&itavo_assist), A_CANT},
    {"helpname", asMethod(&itavo_helpName), A_CANT},
    {"stdargs", asMethod(&itavo_stdargs), A_CANT},
    {"paint", asMethod(&itavo_paint), A_CANT},
    {"notify", asMethod(&itavo_notify), A_CANT},
    {"setcontainer", asMethod(&itavo_setContainer), A_CANT},
    {"getvalueof", asMethod(&itavo_getValueOf), A_CANT},
    {"reset", onMainThread<itavo_guiReset>(), A_GIMME},
    {"guireset", onMainThread<itavo_guiReset>(), A_GIMME},
    {"forceredraw", onMainThread<forceRedraw>(), A_GIMME},
    {"writepict", onMainThread<itavo_writePict>(), A_GIMME},
    {"saveimage", onMainThread<itavo_writePict>(), A_GIMME},
};

}

void itavo_initClass()
{
    t_class* c =
        class_new("itavo", asMethod(&itavo_new), asMethod(&itavo_free), sizeof(ITavo), nullptr, A_GIMME, 0);
    class_setflags(c, CLASS_FLAG_NEWDICTIONARY);
    jbox_initclass(c, classFlags);
    class_dspinitjbox(c);
    class_attr_addattr_parse(c, "patching_rect", "default", gensym("float64"), 0, "0. 0. 256. 128.");

    class_sticky_attr(c, "category", gensym("symbol"), 0, "01-Globals");
    tavoObj_initClass(c);
    class_sticky_attr_clear(c, "category");
    for (const Method& m : methods) class_addmethod(c, m.function, m.name, m.arguments, 0);
    itavo_addInputMethods(c);
    itavo_addAudioBufferMessages(c);
    itavo_addProperties(c);
    class_register(gensym("box"), c);
    boxClass = c;
}
