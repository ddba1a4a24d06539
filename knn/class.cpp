// The external's entry point, and the class "tavo.knn": its tables, and how an object is made and freed.
//
// The class is registered only when the main library has been found and speaks the same interface.

#include "knn/object.h"
#include "maxhelpers/attributeTable.h"
#include "maxhelpers/commonSymbols.h"
#include "maxhelpers/liveObjects.h"
#include "maxhelpers/mainThread.h"
#include "maxhelpers/record.h"

#include <algorithm>
#include <initializer_list>
#include <string_view>

namespace {

constexpr char className[] = "tavo.knn";
t_class* knnClass = nullptr;

/** Reads a mode, given by its name or number. Reports an invalid one and answers nothing. */
std::optional<int> readMode(TavoKnn* x, const char* what, std::initializer_list<std::string_view> names,
                            long ac, const t_atom* av)
{
    if (ac < 1) {
        object_error(&x->object, "missing argument for %s mode", what);
    } else if (knnAtom_isNumber(*av)) {
        return knnAtom_getInt(*av);
    } else if (av->a_type != A_SYM) {
        object_error(&x->object, "invalid argument for %s mode", what);
    } else {
        const char* name = av->a_w.w_sym->s_name;
        if (const auto found = std::ranges::find(names, name); found != names.end())
            return int(found - names.begin());
        object_error(&x->object, "invalid %s mode '%s'", what, name);
    }
    return std::nullopt;
}

void setAutoUpdateAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    if (const auto mode = readMode(x, "auto update", {"off", "on"}, ac, av)) x->autoUpdate = *mode;
}

void setScalingAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    const auto mode = readMode(x, "scaling", {"off", "minmax", "meanstddev"}, ac, av);
    std::lock_guard guard(x->mutex);
    if (mode) x->scaling = Scaling(*mode);
}

void referMethod(TavoKnn* x, t_symbol*, long ac, t_atom* av)
{
    object_attr_setvalueof(x, gensym("tavoname"), ac, av);
}

void updateMethod(TavoKnn* x, t_symbol*, long, t_atom*)
{
    updateKdTree(x);
}

void floatMethod(TavoKnn* x, double value)
{
    t_atom atom;
    atom_setfloat(&atom, value);
    selectMethod(x, nullptr, 1, &atom);
}

void intMethod(TavoKnn* x, t_atom_long value)
{
    floatMethod(x, double(value));
}

void bangMethod(TavoKnn* x)
{
    selectMethod(x, gensym("bang"), 0, nullptr);
}

void assistMethod(TavoKnn*, void*, long kind, long index, char* text)
{
    constexpr long inlet = 1, textSize = 256;
    constexpr const char* outlets[] = {"data indices", "buffer indices", "distances",
                                       "prefixed output values"};
    strncpy_zero(text, kind == inlet ? "messages" : outlets[std::clamp(index, 0L, 3L)], textSize);
}

void getVersionMethod(int* major, int* minor, int* patch, const char** tag, const char** date)
{
    *major = 1;
    *minor = 10;
    *patch = 12;
    *tag = "";
    *date = "21/12/2024";
}

void* newMethod(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoKnn>(knnClass);
    if (!x) return nullptr;
    tavoLive_add(x);
    x->numberedWeights.fill(1);
    x->updateQueue = qelem_new(x, asMethod(followChange));
    for (void** outlet : {&x->infoOutlet, &x->distanceOutlet, &x->bufferOutlet, &x->frameOutlet})
        *outlet = outlet == &x->infoOutlet ? outlet_new(x, nullptr) : listout(x);

    const long arguments = attr_args_offset(short(ac), av);
    setContainerNameAttribute(x, arguments, av);
    if (arguments > 1) setTrackIdAttribute(x, 1, av + 1);
    attr_args_process(x, short(ac), av);
    return x;
}

void freeMethod(TavoKnn* x)
{
    tavoLive_remove(x);
    tavoRef_set(&x->reference, &x->object, nullptr);
    qelem_free(x->updateQueue);
    maxRecord_destroy(x);
}

template <auto Set>
t_max_err setter(TavoKnn* x, void*, long ac, t_atom* av)
{
    Set(x, ac, av);
    return MAX_ERR_NONE;
}

const MaxAttributeRow attributes[] = {
    {.name = "tavoname",
     .type = "symbol",
     .offset = offsetof(KnnAttributes, containerName),
     .label = "Tavo Container Name",
     .order = "1",
     .setter = asMethod(&maxSetter_onMainThread<setContainerNameAttribute, TavoKnn>)},
    {.name = "trackid",
     .type = "atom",
     .offset = offsetof(KnnAttributes, trackId),
     .label = "Track Id",
     .order = "2",
     .setter = asMethod(&setter<setTrackIdAttribute>)},
    {.name = "autoupdate",
     .type = "long",
     .offset = offsetof(KnnAttributes, autoUpdate),
     .label = "Auto Update Mode",
     .order = "3",
     .style = "enumindex",
     .choices = "off on",
     .readsWords = true,
     .setter = asMethod(&setter<setAutoUpdateAttribute>)},
    {.name = "k",
     .type = "long",
     .offset = offsetof(KnnAttributes, k),
     .label = "Maximum Number of Returned Neighbors (zero for all in radius)",
     .order = "20"},
    {.name = "radius",
     .type = "float32",
     .offset = offsetof(KnnAttributes, radius),
     .label = "Maximum Distance (zero for unlimited)",
     .order = "21"},
    {.name = "radiusmode",
     .type = "long",
     .offset = offsetof(KnnAttributes, radiusMode),
     .label = "Radius Distance Mode",
     .order = "22",
     .style = "enumindex",
     .choices = "circle square"},
    {.name = "weights",
     .type = "atom",
     .label = "Selection Weights",
     .order = "30",
     .getter = asMethod(getWeightsAttribute),
     .setter = asMethod(&setter<setWeightsAttribute>),
     .arraySize = ZanMaxDimensions},
    {.name = "activecolumn",
     .type = "atom",
     .offset = offsetof(KnnAttributes, activeColumnId),
     .label = "Frame Activation Column",
     .order = "31",
     .setter = asMethod(&setter<setActiveColumnAttribute>)},
    {.name = "scaling",
     .type = "long",
     .offset = offsetof(KnnAttributes, scaling),
     .label = "Scaling Mode",
     .order = "40",
     .style = "enumindex",
     .choices = "off minmax meanstddev",
     .readsWords = true,
     .setter = asMethod(&setter<setScalingAttribute>)},
};

struct Message
{
    const char* name;
    method handler;
    int arguments = A_GIMME;
};

const Message messages[] = {
    {"assist", asMethod(assistMethod), A_CANT},
    {"notify", asMethod(notifyMethod), A_CANT},
    {"getVersion", asMethod(getVersionMethod), A_CANT},
    {"refer", asMethod(referMethod)},
    {"int", asMethod(intMethod), A_LONG},
    {"float", asMethod(floatMethod), A_FLOAT},
    {"bang", asMethod(bangMethod), A_NOTHING},
    {"list", asMethod(selectMethod)},
    {"select", asMethod(selectMethod)},
    {"columns", asMethod(columnsMethod)},
    {"setweight", asMethod(setweightMethod)},
    {"update", asMethod(updateMethod)},
    {"bufferindex", asMethod(bufferindexMethod)},
    {"include", asMethod(includeMethod)},
    {"exclude", asMethod(excludeMethod)},
};

}

extern "C" void ext_main(void*)
{
    if (const int result = tavoExt_init(); result == TavoExtNoContainer)
        return error("%s: cannot find Tavo container", className);
    else if (result != 0)
        return error("%s: client interface version mismatches loaded Tavo container", className);

    knnClass =
        class_new(className, asMethod(newMethod), asMethod(freeMethod), sizeof(TavoKnn), nullptr, A_GIMME, 0);
    class_initDovraMax(knnClass);
    for (const Message& message : messages)
        class_addmethod(knnClass, message.handler, message.name, message.arguments, 0);
    addAnswerMethods(knnClass);
    maxClass_addAttributes(knnClass, attributes);
    for (const char* name : {"k", "radius"}) class_attr_setminimum(knnClass, name, 0);
    class_register(gensym("box"), knnClass);
}
