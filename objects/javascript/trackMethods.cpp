// The methods with which scripts work on a track as a whole: its info list, statistics, the clipboard, files
// and resampling. Files are read and written before the method returns, and it returns nothing.

#include "objects/javascript/trackBridge.h"

#include "container/files/requests.h"
#include "container/messages/bodies.h"
#include "container/messages/resampling.h"
#include "core/container/listeners.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/mistakes.h"
#include "core/vocabulary/statistics.h"
#include "objects/client/atomList.h"

namespace {

using On = TavoBoundTrack;

TavoContext contextOf(const On& on)
{
    return tavoBridge_context(&on.x->object, on.x->data);
}

t_atom getInfo(On& on, TavoAtoms atoms)
{
    if (t_symbol* key = tavoAtoms_getSymbol(atoms)) {
        t_atom value;
        return tavoTrack_getInfo(on.track, key, &value) ? value : TavoNullAnswer;
    }
    const std::vector<t_atom> entries = tavoTrack_getAttr(on.track, TavoAttrInfo, 0, nullptr);
    return entries.empty() ? TavoNoAnswer : tavoBridge_list(entries);
}

void setInfo(On& on, TavoAtoms atoms)
{
    tavoTrackAttrs_setFromAtoms(on.track, nullptr, TavoAttrInfo, int(atoms.size()), atoms.data());
}

/** Statistics. The arguments are [column [row]], counted from 0; a negative number stands for all. */
template <TavoStatisticMsg* Statistic>
t_atom measure(On& on, TavoAtoms atoms)
{
    if (!on.track->data) return TavoNoAnswer;
    const auto choice = [&](size_t i) {
        const double number = tavoAtoms_getNumber(atoms, i, -1);
        return number < 0 ? TavoAll : std::min(tavoInt_fromNumber(number), TavoAll - 1);
    };
    TavoAtomList list;
    const int count =
        Statistic(on.track, choice(1), choice(0), 0, nullptr, {nullptr, &list.capacity, &list.atoms});
    return tavoBridge_list({list.atoms, size_t(count)});
}

/** Runs a clipboard message. The arguments are [start [end]], in ms. */
template <TavoMessageBody* Body>
void clipboard(On& on, TavoAtoms atoms)
{
    tavoBridge_runOnSpan(Body, contextOf(on), {on.bufferIndex, on.trackIndex}, atoms);
}

void resample(On& on, TavoAtoms atoms)
{
    const double rate = maxTavo_readRate(atoms);
    if (rate <= 0) return object_error(&on.x->object, "%s in resample message", TavoInvalidArgument);
    if (rate == on.track->sampleRate) return;
    if (const char* loss = tavoTrack_findResampleLoss(on.track))
        object_warn(&on.x->object, "track %s %s", tavotrackjavascript_nameTrack(on).c_str(), loss);
    if (maxTavo_resampleInPlace(on.x->data, on.bufferIndex, on.trackIndex, rate) < 0)
        object_error(&on.x->object, "%s in resample message", TavoOutOfMemory);
    tavoContainer_notify(&on.x->data->container, TavoContentChanged, -1, -1);
}

constexpr TavoBridgeMethod<On> methods[] = {
    {"getinfo", nullptr, getInfo},
    {"setinfo", setInfo},
    {"getmean", nullptr, measure<tavoTrackMsg_getMean>, TavoNoAnswer},
    {"getmedian", nullptr, measure<tavoTrackMsg_getMedian>, TavoNoAnswer},
    {"getstddev", nullptr, measure<tavoTrackMsg_getStddev>, TavoNoAnswer},
    {"getmin", nullptr, measure<tavoTrackMsg_getMin>, TavoNoAnswer},
    {"getmax", nullptr, measure<tavoTrackMsg_getMax>, TavoNoAnswer},
    {"copy", clipboard<maxTavo_trackCopy>},
    {.name = "cut", .act = clipboard<maxTavo_trackCut>, .most = 2},
    {.name = "paste", .act = clipboard<maxTavo_trackPaste>, .most = 2},
    {"resample", resample},
};

// Files. These methods also report errors if there is no track.

struct FileMethod
{
    const char* name;
    const char* nameInErrors;
    bool reads;
    bool appends;
};

constexpr FileMethod fileMethods[] = {
    {"read", "readTrack", true, false},
    {"readappend", "readTrackAppend", true, true},
    {"write", "writeTrack", false, false},
};

/** The arguments are: file [options]. */
void requestFile(t_object* x, t_symbol* selector, long ac, t_atom* av)
{
    const FileMethod& method = tavoBridge_findRow<fileMethods>(selector);
    const TavoAtoms atoms(av, size_t(ac));
    const On on(x);
    if (!on || atoms.empty()) return object_error(x, "%s method: missing argument", method.nameInErrors);
    if (!tavoAtoms_getSymbol(atoms)) return object_error(x, "%s method: wrong argument", method.nameInErrors);

    const TavoContext context = contextOf(on);
    const auto options = tavoBridge_withText({}, method.reads ? tavoAtoms_getSymbol(atoms, 1) : nullptr);
    TavoArgs args(context, selector, long(options.size()), options.data());
    TavoFileRequest request{.buffer = on.bufferIndex,
                            .trackIndex = on.trackIndex,
                            .file = tavoAtoms_getSymbol(atoms),
                            .append = method.appends,
                            .perTrack = method.appends};
    if (!method.reads)
        maxTavo_writeFile(args, request);
    else if (maxTavo_readFile(args, request) == TavoFileDone)
        if (const On after(x); after) tavoTrack_changed(after.track);
}

}

void tavotrackjavascript_addTrackMethods(t_class* c)
{
    tavoBridge_addMethods<On, methods>(c);
    for (const FileMethod& method : fileMethods)
        class_addmethod(c, asMethod(&requestFile), method.name, A_GIMME, 0);
}
