// The dump outlet and the patcher are looked up at every call, so that a record needs no field for them.

#include "maxhelpers/methods/object.h"

#include "maxhelpers/attributes/state.h"

#include <max/max.h>

namespace dovramax {

namespace {

constexpr int version = 0x820; // a hexadecimal digit each: major, minor, patch

t_object* storedWith(t_object* x, const char* key)
{
    t_object* found = nullptr;
    return object_obex_lookup(x, gensym(key), &found) == MAX_ERR_NONE ? found : nullptr;
}

const char* patcherText(t_object* x, t_symbol* (*get)(t_object*))
{
    t_object* patcher = storedWith(x, "#P");
    const t_symbol* text = patcher ? get(patcher) : nullptr;
    return text ? text->s_name : "";
}

}

void* NewObject(t_class* c)
{
    return object_alloc(c);
}

void ResetAllAttributes(t_object* x)
{
    ResetAllAttributesToDefault(x);
}

void CreateDumpOutlet(t_object* x)
{
    object_obex_store(x, gensym("dumpout"), static_cast<t_object*>(outlet_new(x, nullptr)));
}

void* GetDumpOutlet(t_object* x)
{
    void* outlet = storedWith(x, "dumpout");
    if (!outlet) object_error(x, "no dump outlet");
    return outlet;
}

void DspSetup(t_pxobject* x, int signalInlets, int signalOutlets, bool noInPlace)
{
    z_dsp_setup(x, signalInlets);
    for (int i = 0; i < signalOutlets; i++) outlet_new(x, "signal");
    if (noInPlace) x->z_misc = Z_NO_INPLACE;
}

void DspFree(t_pxobject* x)
{
    z_dsp_free(x);
}

bool IsTimerThread()
{
    return systhread_istimerthread() != 0;
}

const char* GetPatcherTitle(t_object* x)
{
    return patcherText(x, jpatcher_get_title);
}

const char* GetPatcherName(t_object* x)
{
    return patcherText(x, jpatcher_get_name);
}

const char* GetPatcherFilePath(t_object* x)
{
    return patcherText(x, jpatcher_get_filepath);
}

const char* GetPatcherFileName(t_object* x)
{
    return patcherText(x, jpatcher_get_filename);
}

void SetPatcherTitle(t_object* x, const char* title)
{
    if (t_object* patcher = storedWith(x, "#P")) jpatcher_set_title(patcher, gensym(title));
}

int GetVersionMajor()
{
    return version >> 8;
}

int GetVersionMinor()
{
    return version >> 4 & 0xf;
}

int GetVersionPatch()
{
    return version & 0xf;
}

std::string GetVersionString()
{
    return std::to_string(GetVersionMajor()) + "." + std::to_string(GetVersionMinor()) + "." +
           std::to_string(GetVersionPatch());
}

}

void dovramax_bangdumpout(t_object* x)
{
    if (void* outlet = dovramax::GetDumpOutlet(x)) outlet_bang(outlet);
}

void dovramax_bangdumpout_deferred(t_object* x)
{
    const auto later = +[](t_object* y, t_symbol*, short, t_atom*) { dovramax_bangdumpout(y); };
    defer_low(x, asMethod(later), gensym("none"), 0, nullptr);
}

void dovramax_dumpout_anything(t_object* x, t_symbol* selector, const char* format, int n, ...)
{
    va_list values;
    va_start(values, n);
    if (void* outlet = dovramax::GetDumpOutlet(x))
        dovramax::OutletArguments(outlet, selector, format, n, values);
    va_end(values);
}

size_t dovramax_poststrings(t_object* x, const std::vector<std::string>& texts)
{
    for (const std::string& text : texts) object_post(x, "%s", text.c_str());
    return texts.size();
}
