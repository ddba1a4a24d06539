// The main library's entry point.
//
// The host calls the entry point once, on the main thread, when a patch first needs one of the classes. This
// is the only file that knows every class. Two kinds of builds can't share containers with this one: if an
// older main library is already loaded in the process, this one refuses to start; if an older sibling
// external is loaded at any time, the user gets a warning.

#include "container/box/instances.h"
#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "container/data/maxTavo.h"
#include "container/data/version.h"
#include "gui/box/itavoClass.h"
#include "objects/classes.h"
#include "processing/objects/classes.h"

#include <max/max.h>

namespace {

constexpr TavoVersion oldestCompatible = {1, 5, 0};

constexpr int generation(const TavoVersion& v)
{
    return v.major * 256 + v.minor;
}

/** The data that another build of the library shares under the name "_TavoSharedDataClass". */
struct OtherBuild
{
    char unused[40];
    int32_t minor, major, patch;
};
static_assert(offsetof(OtherBuild, major) == 44);

void* watchdogClock = nullptr;
void* watchdogQueue = nullptr;

void postRemoval()
{
    error("  Please remove all older versions of Tavo from your search path and restart Max...");
}

/** Reports the other build, once in a process. */
void refuse(const OtherBuild& other)
{
    static bool complained = false;
    if (complained) return;
    complained = true;
    error("Tavo %d.%d.%d container version missmatch.", tavoVersion.major, tavoVersion.minor,
          tavoVersion.patch);
    error("  Tavo has detected that an older version of the Tavo container (%d.%d.%d) has been loaded.",
          other.major, other.minor, other.patch);
    postRemoval();
}

/** Checks every five seconds whether a sibling external is loaded that is too old, until one is found. */
void tavo_checkCompatibility(void*)
{
    if (!systhread_ismainthread()) {
        qelem_set(watchdogQueue);
        return;
    }
    if (!gensym("_AudioBufferArrayTable")->s_thing) {
        clock_delay(watchdogClock, 5000);
        return;
    }
    error("Tavo %d.%d.%d external version missmatch.", tavoVersion.major, tavoVersion.minor,
          tavoVersion.patch);
    error(
        "  Tavo has detected that an incompatible tavo.granular~ or tavo.concat~ external has been loaded.");
    error("  Externals prior to version %d.%d are not able to connect to a newer Tavo container.",
          oldestCompatible.major, oldestCompatible.minor);
    postRemoval();
}

void startWatchdog()
{
    watchdogClock = clock_new(nullptr, asMethod(&tavo_checkCompatibility));
    watchdogQueue = qelem_new(nullptr, asMethod(&tavo_checkCompatibility));
    qelem_set(watchdogQueue);
}

}

extern "C" void ext_main(void*)
{
    if (const auto* other = reinterpret_cast<OtherBuild*>(gensym("_TavoSharedDataClass")->s_thing)) {
        if (generation({other->major, other->minor, other->patch}) < generation(oldestCompatible)) {
            refuse(*other);
            return;
        }
    } else
        startWatchdog();

    post("Tavo for Max, version %d.%d.%d %s", tavoVersion.major, tavoVersion.minor, tavoVersion.patch, "");
    maxTavo_initClass();
    tavoClipboard_init();
    tavo_initGlobals();
    tavo_initClass();
    itavo_initClass();
    tavotrack_initClass();
    tavorecord_initClasses();
    tavoplay_initClasses();
    tavoprocess_initClass();
    tavomodel_initClass();
    tavojavascript_initClass();
    tavotrackjavascript_initClass();
}
