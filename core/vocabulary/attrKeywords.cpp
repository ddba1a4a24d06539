// Track attributes in messages. One look-up table holds all three forms of a keyword. Frame rate, period and
// duration of a set are calculated from its sample rate and size. Values with units are converted again from
// what was written whenever one of them or the rate changes, so that the rate may follow them in a message.

#include "core/vocabulary/attrKeywords.h"

#include "core/support/atomValues.h"
#include "core/support/keywordIds.h"
#include "core/track/time.h"
#include "core/vocabulary/attrTable.h"
#include "core/vocabulary/edit.h"

#include <max/console.h>

#include <algorithm>
#include <string>

namespace {

// The range of rates for converting units: from a frame in a thousand years to 96 GHz.
constexpr double minConversionRate = 3.1709791983764586e-11;
constexpr double maxConversionRate = 9.6e10;

struct Vocabulary
{
    TavoTrackSymbols symbols{gensym("yes"),           gensym("no"),    gensym("none"), gensym("label"),
                             gensym("repeatedtimes"), gensym("audio"), gensym(""),     gensym("dumpdone"),
                             gensym("index")};
    t_symbol* names[TavoNumTrackAttrs];
    TavoKeywordIds ids;

    Vocabulary()
    {
        for (int id = 0; id < TavoNumTrackAttrs; ++id) names[id] = gensym(tavoTrackAttributes[id].name);
        for (int id = 1; id < TavoNumTrackAttrs; ++id) add(tavoTrackAttributes[id].name, id);
        add("matrixrowsvar", TavoAttrMatrixVarRows);
    }

    void add(const std::string& name, int id)
    {
        ids.add(name.c_str(), id);
        ids.add(("@" + name).c_str(), id);
        ids.add(("get" + name).c_str(), -id);
    }
};

const Vocabulary& vocabulary()
{
    static const Vocabulary words;
    return words;
}

const TavoTrackAttribute* findAttribute(int id)
{
    return id > 0 && id < TavoNumTrackAttrs ? &tavoTrackAttributes[id] : nullptr;
}

bool isKeyword(const t_atom& atom)
{
    return atom.a_type == A_SYM && atom.a_w.w_sym->s_name[0] == '@';
}

double toConversionRate(double rate)
{
    return std::clamp(rate, minConversionRate, maxConversionRate);
}

bool isGivenInVain(const TavoTrackAttrs* set, int id)
{
    if (id <= TavoAttrMatrixColNames) return !tavoTrackAttrs_isConsumedOrUnset(set, id);
    if (set->consumed[id]) return false;
    return (id == TavoAttrSelection && set->selection) ||
           (id == TavoAttrTimeScale && set->timeScale > TavoNotGiven) ||
           (id == TavoAttrDurationCol && set->durationColumn >= 0);
}

}

void tavoTrackAttrs_initSymbols()
{
    vocabulary();
    tavoTrackMsg_lookupId(vocabulary().symbols.empty);
}

const TavoTrackSymbols& tavoTrackSymbols()
{
    return vocabulary().symbols;
}

int tavoTrackAttrs_lookupId(const t_symbol* keyword)
{
    return vocabulary().ids.find(keyword);
}

t_symbol* tavoTrackAttrs_getKeyword(int id)
{
    return vocabulary().names[findAttribute(id) ? id : 0];
}

void tavoTrackAttrs_initWithOwner(TavoTrackAttrs* set, t_object* owner)
{
    tavoTrackAttrs_init(set);
    set->owner = owner;
}

void tavoTrackAttrs_deinitWithOwner(TavoTrackAttrs* set)
{
    tavoTrackAttrs_deinit(set);
}

int tavoTrackAttrs_parseArgs(TavoTrackAttrs* set, const t_symbol* message, int ac, const t_atom* av)
{
    const t_atom* const end = av + ac;
    int taken = 0;
    for (const t_atom* keyword = std::find_if(av, end, isKeyword); keyword != end;) {
        const char* name = keyword->a_w.w_sym->s_name;
        const int id = tavoTrackAttrs_lookupId(keyword->a_w.w_sym);
        if (id < 1) {
            if (set->owner)
                object_warn(set->owner, "invalid track attribute '%s' in %s message", name, message->s_name);
            break;
        }
        const t_atom* values = keyword + 1;
        keyword = std::find_if(values, end, isKeyword);
        if (tavoTrackAttrs_parseOne(set, id, int(keyword - values), values))
            ++taken;
        else if (set->owner)
            object_warn(set->owner, "invalid or missing arguments for track attribute %s in %s message", name,
                        message->s_name);
    }
    return taken;
}

bool tavoTrackAttrs_parseOne(TavoTrackAttrs* set, int id, int ac, const t_atom* av)
{
    return tavoTrackAttrs_setFromAtoms(nullptr, set, id, ac, av);
}

bool tavoTrackAttrs_setFromAtoms(TavoTrack* track, TavoTrackAttrs* set, int id, int ac, const t_atom* av)
{
    const TavoTrackAttribute* attribute = findAttribute(id);
    TavoAttrValues values{.count = ac, .atoms = av};
    if (!attribute || !attribute->read || !attribute->read(values)) return false;
    // The row count of a single frame can't be an attribute of a track that doesn't exist yet.
    const bool isOfOneFrame = id == TavoAttrMatrixRows && ac > 1 && tavoAtom_isNumber(av[1]);
    if (!track && isOfOneFrame) return false;
    if (!set && !attribute->apply) return false;
    // With surplus values something else is meant: "matrixcols 2 3" must not remove columns.
    if (track && ac > attribute->mostValues) return false;

    if (track && attribute->apply && !attribute->apply(*track, set, values)) return false;
    if (set && !isOfOneFrame) attribute->store(*set, values);
    return true;
}

int tavoTrackAttrs_getNumAtoms(const TavoTrackAttrs* set, int id)
{
    switch (id) {
    case TavoAttrInfo: return 2 * set->info.count;
    case TavoAttrMatrixDims: return 2;
    case TavoAttrFrameRate:
    case TavoAttrSamplePeriod: return tavoTrackAttrs_countValues(set, TavoAttrSampleRate);
    case TavoAttrDuration: return tavoTrackAttrs_countValues(set, TavoAttrSize);
    default: return tavoTrackAttrs_countValues(set, id);
    }
}

int tavoTrackAttrs_getAtoms(TavoTrackAttrs* set, t_atom* atoms, int id)
{
    const TavoTrackAttribute* attribute = findAttribute(id);
    return attribute && attribute->fromSet ? attribute->fromSet(*set, atoms) : 0;
}

int tavoTrack_getAttrNumAtoms(const TavoTrack* track, int id)
{
    const TavoTrackAttribute* attribute = findAttribute(id);
    if (!attribute || !attribute->fromTrack) return 0;
    switch (id) {
    case TavoAttrInfo: {
        TavoReadGuard guard(track->infoLock);
        return 2 * track->info.count;
    }
    case TavoAttrMatrixColNames: return track->cols;
    case TavoAttrMatrixDims: return 2;
    default: return 1;
    }
}

int tavoTrack_getAttrAtoms(const TavoTrack* track, t_atom* atoms, int id, int ac, const t_atom* av)
{
    const TavoTrackAttribute* attribute = findAttribute(id);
    if (!attribute || !attribute->fromTrack) return 0;
    return attribute->fromTrack(*track, atoms, TavoAttrValues{.count = ac, .atoms = av});
}

std::vector<t_atom> tavoTrack_getAttr(const TavoTrack* track, int id, int ac, const t_atom* av)
{
    const auto read = [=] {
        std::vector<t_atom> atoms(size_t(tavoTrack_getAttrNumAtoms(track, id)));
        atoms.resize(size_t(tavoTrack_getAttrAtoms(track, atoms.data(), id, ac, av)));
        return atoms;
    };
    // Only the info list needs this lock. Reading names takes the container lock, which must come before it.
    if (id != TavoAttrInfo) return read();
    TavoReadGuard guard(track->infoLock);
    return read();
}

int tavoTrackAttrs_getMsgLong(TavoTrackAttrs* set, int id, int32_t* value)
{
    if (id != TavoAttrDurationCol) return tavoTrackAttrs_getLong(set, id, value);
    if (set->durationColumn < 0) return 0;
    set->consumed[id] = true;
    *value = set->durationColumn;
    return 1;
}

int tavoTrackAttrs_takeLong(TavoTrackAttrs* set, int id, int otherwise)
{
    int32_t value = otherwise;
    if (set) tavoTrackAttrs_getMsgLong(set, id, &value);
    return value;
}

int tavoTrackAttrs_getMsgFloat(TavoTrackAttrs* set, int id, double* value)
{
    if (id == TavoAttrTimeScale) {
        if (!(set->timeScale > TavoNotGiven)) return 0;
        set->consumed[id] = true;
        *value = set->timeScale;
        return 1;
    }
    if (id != TavoAttrFrameRate && id != TavoAttrSamplePeriod && id != TavoAttrDuration)
        return tavoTrackAttrs_getFloat(set, id, value);

    double rate;
    if (!tavoTrackAttrs_getFloat(set, TavoAttrSampleRate, &rate)) return 0;
    if (id == TavoAttrFrameRate) {
        *value = rate;
        return 1;
    }
    const double period = 1000.0 / std::max(rate, TavoMinSampleRate);
    int32_t size = 1;
    if (id == TavoAttrDuration && !tavoTrackAttrs_getLong(set, TavoAttrSize, &size)) return 0;
    *value = size * period;
    return 1;
}

int tavoTrackAttrs_getMsgPointer(TavoTrackAttrs* set, int id, void** value)
{
    if (id != TavoAttrSelection) return tavoTrackAttrs_getPointer(set, id, value);
    if (!set->selection) return 0;
    set->consumed[id] = true;
    *value = const_cast<char*>(set->selection);
    return 1;
}

void tavoTrackAttrs_applyToTrack(TavoTrackAttrs* set, TavoTrack* track)
{
    double value;
    if (tavoTrackAttrs_getMsgFloat(set, TavoAttrSampleRate, &value)) tavoTrack_setSampleRate(track, value);
    if (tavoTrackAttrs_getMsgFloat(set, TavoAttrSampleOffset, &value))
        tavoTrack_setSampleOffset(track, value);
    tavoTrackAttrs_applyInfo(set, track);
}

void tavoTrackAttrs_applyInfo(TavoTrackAttrs* set, TavoTrack* track)
{
    void* info;
    if (!tavoTrackAttrs_getMsgPointer(set, TavoAttrInfo, &info)) return;
    TavoWriteGuard guard(track->infoLock);
    tavoHash_putAll(&track->info, static_cast<TavoHashTable*>(info));
}

void tavoTrackAttrs_warnUnused(const TavoTrackAttrs* set, const t_symbol* message)
{
    if (!set->owner) return;
    for (int id = 1; id < TavoNumTrackAttrs; ++id) {
        const char* name = tavoTrackAttributes[id].unusedName;
        if (name && isGivenInVain(set, id))
            object_warn(set->owner, "invalid track attribute %s in %s message", name, message->s_name);
    }
}

void tavoTrackAttrs_resolveUnits(TavoTrackAttrs* set)
{
    const bool hasOwnRate = set->sampleRate > TavoNotGiven && !set->rateFromPeriod;
    if (!hasOwnRate && set->periodValue > TavoNotGiven) {
        set->sampleRate = toConversionRate(1000.0 / tavoUnit_toMs(set->periodValue, set->periodUnit));
        set->rateFromPeriod = true;
    }
    const double rate = set->sampleRate > TavoNotGiven ? toConversionRate(set->sampleRate) : 1000.0;

    if (set->offsetValue > TavoNotGiven) set->sampleOffset = tavoUnit_toMs(set->offsetValue, set->offsetUnit);
    if (set->maxSizeValue > TavoNotGiven)
        set->maxSize = std::max(tavoUnit_toFrames(set->maxSizeValue, set->maxSizeUnit, rate), 0);
    if (set->sizeValue >= 0.0)
        set->size = std::max(tavoUnit_toFrames(set->sizeValue, set->sizeUnit, rate), 0);
}
