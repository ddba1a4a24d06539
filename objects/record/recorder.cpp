// The two classes of recorders, their attributes, and how a box is made and freed.

#include "objects/record/recorder.h"

#include "maxhelpers/liveObjects.h"
#include "maxhelpers/record.h"
#include "objects/classes.h"
#include "objects/client/boxTexts.h"
#include "objects/client/trackAttributes.h"

#include <max/max.h>

#include <algorithm>

namespace {

t_class* messageClass = nullptr;
t_class* signalClass = nullptr;

constexpr TavoClientClass clientClass = {
    .kind = TavoClientRecord,
    .trackListener = tavorecord_trackChanged,
    .resolved =
        [](TavoTrackClient* client, bool isAnother) {
            auto* x = reinterpret_cast<TavoRecord*>(client);
            if (x->signal.channels > 0) x->signal.track.setTrack(client->track.get());
            if (isAnother && client->track) tavorecord_joinTrack(x, client->track.get());
        },
    .staysOnTrack =
        [](const TavoTrackClient* client) {
            return tavorecord_hasTake(reinterpret_cast<const TavoRecord*>(client));
        },
};

// Attributes

void setAppend(TavoRecord* x, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms))
        tavorecord_changeMode(x, x->append, tavoAtom_getInt(atoms[0]) != 0);
    else
        object_error(&x->client.object, "missing or invalid arguments for append");
}

void setOverdub(TavoRecord* x, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms))
        tavorecord_changeMode(x, x->overdub,
                              std::clamp<int>(tavoAtom_getInt(atoms[0]), TavoOverdubOff, TavoOverdubMix));
    else
        object_error(&x->client.object, "missing or invalid arguments for overdub");
}

void setProgressMode(TavoRecord* x, TavoAtoms atoms)
{
    if (tavoAtoms_beginWithNumber(atoms))
        x->progressMode = std::clamp<int>(tavoAtom_getInt(atoms[0]), TavoProgressOff, TavoProgressFill);
    else
        object_error(&x->client.object, "%s argument for progressOutputMode",
                     atoms.empty() ? "missing" : "invalid");
}

t_atom getDefer(TavoRecord* x)
{
    return tavoAtom_fromFloat(x->defer);
}

void setDefer(TavoRecord* x, TavoAtoms atoms)
{
    const double delay = tavorecord_readTime(atoms);
    if (std::isnan(delay))
        object_error(&x->client.object, "missing or invalid arguments for defer");
    else
        x->defer = std::max(delay, 0.0);
}

/** What follows from the audio engine and the number of channels, as errors name it; NULL for all else. */
const char* fixedBySignal(int id)
{
    switch (id) {
    case TavoAttrSampleRate: return "sample rate";
    case TavoAttrSamplePeriod: return "sample period";
    case TavoAttrMatrixRows:
    case TavoAttrMatrixCols:
    case TavoAttrMatrixDims: return "matrix dimensions";
    default: return nullptr;
    }
}

t_max_err tavorecord_setTrackAttr(TavoRecord* x, void* attribute, long ac, t_atom* av)
{
    const char* fixed =
        x->signal.channels > 0 ? fixedBySignal(tavoTrackClient_getAttrId(attribute)) : nullptr;
    if (fixed)
        object_error(&x->client.object, "cannot set %s", fixed);
    else if (tavoTrackClient_setTrackAttr(&x->client, attribute, {av, size_t(ac)}))
        x->hasNewAttributes = true;
    return MAX_ERR_NONE;
}

const MaxAttributeRow attributes[] = {
    {.name = "record",
     .type = "long",
     .label = "Enable/Disable Recording",
     .order = "4",
     .style = "onoff",
     .readsWords = true,
     .getter = tavoNumberGetter<&TavoRecord::record>(),
     .setter = tavoSetter<tavorecord_setRecord>()},
    {.name = "append",
     .type = "long",
     .label = "Enable/Disable Recording Append",
     .order = "5",
     .style = "onoff",
     .readsWords = true,
     .getter = tavoNumberGetter<&TavoRecord::append>(),
     .setter = tavoSetter<setAppend>()},
    {.name = "overdub",
     .type = "long",
     .label = "Enable/Disable Overdub Mode (record then punches in/out)",
     .order = "6",
     .style = "enumindex",
     .choices = "off on mix",
     .readsWords = true,
     .getter = tavoNumberGetter<&TavoRecord::overdub>(),
     .setter = tavoSetter<setOverdub>()},
    {.name = "progressoutput",
     .type = "atom_long",
     .label = "Progress Output Mode",
     .order = "7",
     .style = "enumindex",
     .choices = "off time index fill",
     .getter = tavoNumberGetter<&TavoRecord::progressMode>(),
     .setter = tavoSetter<setProgressMode>()},
    {.name = "defer",
     .type = "float64",
     .label = "Defer Recording",
     .order = "8",
     .readsWords = true,
     .getter = tavoGetter<getDefer>(),
     .setter = tavoSetter<setDefer>()},
};

// The boxes

/** Without channels it records messages only. */
TavoRecord* tavorecord_new(t_class* c, int channels, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoRecord>(c);
    if (!x) return nullptr;
    tavoLive_add(x);
    tavoTrackClient_init(&x->client, &clientClass);
    x->recordSwitch.clock = clock_new(x, asMethod(&tavorecord_recordTask));
    x->punchSwitch.clock = clock_new(x, asMethod(&tavorecord_punchTask));
    x->infoOutlet = outlet_new(x, nullptr);
    x->progressOutlet = outlet_new(x, nullptr);
    if (channels > 0) tavorecord_initSignal(x, channels);

    tavoTrackClient_takeArguments(&x->client, ac, av);
    attr_args_process(x, short(ac), av);
    const bool hasAttributes = x->hasNewAttributes.exchange(false);
    if (channels == 0 && hasAttributes && !x->client.predef)
        object_warn(&x->client.object, "ignored definition of track attributes");
    tavoTrackClient_start(&x->client);
    const t_atom on = tavoAtom_fromLong(1);
    if (x->recordsFromStart) tavorecord_setRecord(x, {&on, 1});
    return x;
}

void* tavorecord_newMessages(t_symbol*, long ac, t_atom* av)
{
    return tavorecord_new(messageClass, 0, ac, av);
}

void* tavorecord_newSignal(t_symbol*, long ac, t_atom* av)
{
    if (!tavoAtoms_beginWithNumber({av, size_t(ac)})) return tavorecord_new(signalClass, 1, ac, av);
    return tavorecord_new(signalClass, std::clamp(tavoAtom_getInt(*av), 1, TavoMaxChannels), ac - 1, av + 1);
}

void tavorecord_free(TavoRecord* x)
{
    tavoLive_remove(x);
    if (x->signal.channels > 0) z_dsp_free(&x->client.object);
    for (void* clock : {x->signal.clock, x->recordSwitch.clock, x->punchSwitch.clock}) clock_free(clock);
    qelem_free(x->signal.collectQueue);
    tavoTrackClient_free(&x->client);
    maxRecord_destroy(x);
}

void setLabel(TavoRecord* x, t_symbol* label)
{
    x->label = label;
}

void assist(TavoRecord*, void*, long kind, long index, char* text)
{
    constexpr const char* outlets[] = {"output recording progress according to progressoutput mode",
                                       "outputs a bang when the track is full"};
    tavoBox_assist(kind, index, text, "messages and data to record", outlets);
}

void helpName(TavoRecord*, char* name)
{
    strncpy_zero(name, "tavo.record", sizeof "tavo.record");
}

t_class* tavorecord_initClass(bool isSignal)
{
    t_class* c = class_new(isSignal ? "tavo.record~" : "tavo.record",
                           asMethod(isSignal ? &tavorecord_newSignal : &tavorecord_newMessages),
                           asMethod(&tavorecord_free), sizeof(TavoRecord), nullptr, A_GIMME, 0);
    tavoTrackClient_initClass(c);
    for (const char* name : {"list", "int", "float", "bang"})
        class_addmethod(c, tavoMessage<tavorecord_list>(), name, A_GIMME, 0);
    class_addmethod(c, tavoMessage<tavorecord_clear>(), "clear", A_GIMME, 0);
    class_addmethod(c, tavoMessage<tavorecord_punch>(), "punch", A_GIMME, 0);
    class_addmethod(c, tavoMessage<tavorecord_setTime>(), "settime", A_GIMME, 0);
    class_addmethod(c, asMethod(&setLabel), "setlabel", A_SYM, 0);
    class_addmethod(c, tavoMessage<tavorecord_getTimeStats>(), "gettimestats", A_GIMME, 0);
    class_addmethod(c, asMethod(&assist), "assist", A_CANT, 0);
    class_addmethod(c, asMethod(&helpName), "helpname", A_CANT, 0);
    if (isSignal) {
        class_dspinit(c);
        class_addmethod(c, asMethod(&tavorecord_dsp64), "dsp64", A_CANT, 0);
    }

    tavoTrackClient_addSlotAttributes(c);
    maxClass_addAttributes(c, attributes);
    class_attr_setminimum(c, "defer", 0.0);
    tavoTrackClient_addTrackAttributes(c, TavoClientRecord, asMethod(&tavoTrackClient_getTrackAttr),
                                       asMethod(&tavorecord_setTrackAttr));
    class_register(gensym("box"), c);
    return c;
}

}

void tavorecord_initClasses()
{
    messageClass = tavorecord_initClass(false);
    signalClass = tavorecord_initClass(true);
}
