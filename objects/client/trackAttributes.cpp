// The track attributes of all classes, in one table: what each attribute is, and its position in the
// inspector of each class that has it. The names are those of core/vocabulary, which reads and writes the
// values.

#include "objects/client/trackAttributes.h"

#include "container/messages/lostRoom.h"
#include "core/track/room.h"
#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/edit.h"
#include "core/vocabulary/mistakes.h"
#include "objects/client/attributes.h"
#include "objects/client/predefinition.h"

#include <max/console.h>

#include <string>

namespace {

constexpr int absent = 0, hidden = -1; // used in place of a position

struct Row
{
    const char* name;
    const char* type;
    const char* label;
    int inTrack, inRecord, inProcess, inModel;
    const char* style = nullptr;
    const char* outputLabel = nullptr; // label for classes whose track is the output of a computation
    const char* choices = nullptr;
    long arraySize = 0;
};

constexpr Row rows[] = {
    {"name", "symbol", "Track Name", 101, absent, 101, 101, nullptr, "Output Track Name"},
    {"maxsize", "atom", "Maximum Size", 102, 102, 102, absent},
    {"size", "atom_long", "Current Size", 104, absent, absent, absent},
    {"ring", "atom_long", "Ring Track", 105, 118, 114, absent, "onoff", "Ring Out Track"},
    {"ringtail", "atom_long", "Ring track tail", hidden, absent, hidden, absent, nullptr, "Track Ring Tail"},
    {"ringoffset", "float64", "Ring track offset", 106, absent, absent, absent},
    {"matrixcols", "atom_long", "Matrix Columns", 107, 105, 105, absent},
    {"matrixrows", "atom_long", "Matrix Rows", 108, 106, 106, absent},
    {"matrixdims", "atom_long", "Matrix Dimensions", hidden, hidden, hidden, absent, nullptr, nullptr,
     nullptr, 2},
    {"matrixcolnames", "atom", "Matrix Column Names", 109, 107, 107, absent, nullptr, nullptr, nullptr, 256},
    {"matrixvarrows", "atom_long", "Variable Matrix Rows", 110, 108, 108, absent, "onoff"},
    {"matrixrowsvar", "atom_long", nullptr, hidden, absent, absent, absent},
    {"extradata", "symbol", "Extra Data Type", 111, 109, 109, 109, "enum", nullptr, "none label"},
    {"timetagged", "atom_long", "Time-Tagged Data", 112, 110, 110, absent, "onoff"},
    {"samplerate", "float64", "Sample Rate", 113, 111, 111, absent},
    {"framerate", "float64", nullptr, absent, absent, hidden, absent},
    {"sampleperiod", "float64", "Sample Period", 114, 112, 112, absent},
    {"sampleoffset", "float64", "Sample Offset", 115, 113, 113, absent},
    {"info", "atom", "Track Info Entries", 116, 116, 116, 116},
    {"silent", "atom_long", "Update Silently", 117, 117, 117, 117, "onoff"},
};

int orderIn(TavoClientKind kind, const Row& row)
{
    switch (kind) {
    case TavoClientTrack: return row.inTrack;
    case TavoClientRecord: return row.inRecord;
    case TavoClientProcess: return row.inProcess;
    case TavoClientModel: return row.inModel;
    default: return absent;
    }
}

/** The type of an attribute. `tavo.track` declares its info list as numbers, whatever it contains. */
const char* typeIn(TavoClientKind kind, const Row& row)
{
    return kind == TavoClientTrack && row.name == std::string("info") ? "float64" : row.type;
}

/** Whether setting the attribute to a word ends with an error. Switches and the tail of a ring take it for 0. */
bool reportsWords(const Row& row)
{
    return !row.style && row.name != std::string("ringtail");
}

}

void tavoTrackClient_addTrackAttributes(t_class* c, TavoClientKind kind, method getter, method setter)
{
    const bool isOutput = kind == TavoClientProcess || kind == TavoClientModel;
    tavoClass_setCategory(c, isOutput ? "\"output track attributes\"" : "\"track attributes\"");
    for (const Row& row : rows) {
        const int order = orderIn(kind, row);
        if (order == absent) continue;
        const std::string orderText = std::to_string(order);
        const MaxAttributeRow attribute = {.name = row.name,
                                           .type = typeIn(kind, row),
                                           .label = isOutput && row.outputLabel ? row.outputLabel : row.label,
                                           .order = order == hidden ? nullptr : orderText.c_str(),
                                           .style = row.style,
                                           .choices = row.choices,
                                           .invisible = order == hidden,
                                           .readsWords = reportsWords(row),
                                           .getter = getter,
                                           .setter = setter,
                                           .arraySize = row.arraySize};
        maxClass_addAttributes(c, {&attribute, 1});
    }
    if (!isOutput) tavoTrackClient_addPredefAttribute(c, kind == TavoClientTrack ? "118" : "201");
    class_sticky_attr_clear(c, "category");
}

int tavoTrackClient_getAttrId(void* attribute)
{
    return tavoTrackAttrs_lookupId(attr_getname(attribute));
}

t_max_err tavoTrackClient_getTrackAttr(TavoTrackClient* x, void* attribute, long* ac, t_atom** av)
{
    const int id = tavoTrackClient_getAttrId(attribute);
    std::lock_guard lock(x->lock);
    const TavoClientAttrsGuard guard(x);
    std::vector<t_atom> atoms(size_t(tavoTrackAttrs_getNumAtoms(&x->attrs, id)) + 1);
    atoms.resize(size_t(tavoTrackAttrs_getAtoms(&x->attrs, atoms.data(), id)));
    return maxAttribute_answer(ac, av, atoms);
}

bool tavoTrackClient_setTrackAttr(TavoTrackClient* x, void* attribute, TavoAtoms values, TavoTrack* track)
{
    const int id = tavoTrackClient_getAttrId(attribute);
    const char* loss = track ? tavoTrackAttr_findLoss(track, id) : nullptr;
    const TavoClientContainer container(x);
    const TavoRoomWatch room(track);
    const bool isStored = tavoTrackClient_storeTrackAttr(x, id, values, track);
    if (!x->verbose) return isStored;
    room.warn({.data = container.data, .warn = &x->object});
    if (!isStored)
        object_error(&x->object, "missing or invalid arguments for attribute %s",
                     attr_getname(attribute)->s_name);
    else if (const int leftOut = track ? tavoTrack_takeLeftOut(track) : 0) // "size" is larger than the room
        object_warn(&x->object, TavoFullTrackWarning, tavoTrackClient_nameTrack(x).c_str(), leftOut);
    else if (loss)
        object_warn(&x->object, "track %s %s", tavoTrackClient_nameTrack(x).c_str(), loss);
    return isStored;
}

bool tavoTrackClient_storeTrackAttr(TavoTrackClient* x, int id, TavoAtoms values, TavoTrack* track)
{
    // Changing the track notifies this very client, so it happens before the lock is taken.
    const int count = int(values.size());
    if (track && !tavoTrackAttrs_setFromAtoms(track, nullptr, id, count, values.data())) return false;
    std::lock_guard lock(x->lock);
    const TavoClientAttrsGuard guard(x);
    if (id == TavoAttrSamplePeriod) x->attrs.rateFromPeriod = true; // so that it replaces an earlier rate
    return tavoTrackAttrs_parseOne(&x->attrs, id, count, values.data()) || track;
}
