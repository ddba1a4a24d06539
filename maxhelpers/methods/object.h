// Small services for an object: its dump outlet, its signals, its patcher.
//
// The dump outlet is the one that the host keeps for the object under the name "dumpout". If there is none,
// functions that need it post "no dump outlet" and send nothing.
#pragma once

#include "maxhelpers/messages/builder.h"

namespace dovramax {

void* NewObject(t_class* c);
void ResetAllAttributes(t_object* x);

void CreateDumpOutlet(t_object* x);
void* GetDumpOutlet(t_object* x);

void DspSetup(t_pxobject* x, int signalInlets, int signalOutlets, bool noInPlace);
/** The first thing in an audio object's free routine. */
void DspFree(t_pxobject* x);
bool IsTimerThread();

// These texts are empty when the object has no patcher. The host owns them.
const char* GetPatcherTitle(t_object* x);
const char* GetPatcherName(t_object* x);
const char* GetPatcherFilePath(t_object* x);
const char* GetPatcherFileName(t_object* x);
void SetPatcherTitle(t_object* x, const char* title);

// The version of this library.
int GetVersionMajor();
int GetVersionMinor();
int GetVersionPatch();
std::string GetVersionString();

template <typename Number>
void DumpNumbers(t_object* x, t_symbol* selector, int count, const Number* values)
{
    if (void* outlet = GetDumpOutlet(x)) OutletNumbers(outlet, selector, count, values);
}

}

void dovramax_bangdumpout(t_object* x);
/** Schedules a bang, which is sent on the main thread. Any thread may call this. */
void dovramax_bangdumpout_deferred(t_object* x);
inline constexpr auto dovramax_dumpout_longs = &dovramax::DumpNumbers<t_atom_long>;
inline constexpr auto dovramax_dumpout_floats = &dovramax::DumpNumbers<float>;
inline constexpr auto dovramax_dumpout_doubles = &dovramax::DumpNumbers<double>;
/** Sends values as described by a format string (messages/builder.h). */
void dovramax_dumpout_anything(t_object* x, t_symbol* selector, const char* format, int n, ...);
/** Posts each text on a line of its own, and answers how many there were. */
size_t dovramax_poststrings(t_object* x, const std::vector<std::string>& texts);
