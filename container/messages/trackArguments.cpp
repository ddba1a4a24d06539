// New tracks from message arguments. Values that are read later replace earlier ones: first come those of the
// template track, then the keywords, then the positional atoms. Attributes whose value was never read are
// reported as unused. So making a track reads every attribute that may be given, even where the value changes
// nothing.

#include "container/messages/trackArguments.h"

#include "core/track/copies.h"
#include "core/track/gate.h"
#include "core/track/layout.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"

#include <max/audio.h>

#include <algorithm>
#include <string>

namespace {

/** Sets the attributes to those of a template track. */
void takeFrom(TavoTrackAttrs* set, const TavoTrack* model)
{
    const TavoGateGuard gate(model); // another thread may be recording into the track
    set->maxSize = model->capacity;
    set->matrixRows = model->rows;
    set->matrixCols = model->cols;
    set->timeTagged = model->timeTags != nullptr;
    set->matrixVarRows = model->varRows != nullptr;
    set->extraType = model->extraType;
    set->sampleRate = tavoTrack_getSampleRate(model);
    set->rateFromPeriod = true; // so that a period in the message replaces the rate
    set->endTime = tavoTrack_getLastTime(model);
    set->ringTail = model->ringTail;
    set->ring = model->ringFlag;
}

void takeColNames(TavoTrackAttrs* set, const TavoTrack* model)
{
    if (!model->owner) return;
    const int n = tavoContainer_getTrackNumMxColNames(model->owner, model->trackIndex);
    for (int i = 0; i < n; i++)
        tavoTrackAttrs_addColName(set, tavoContainer_getTrackMxColName(model->owner, model->trackIndex, i));
}

/** Reads the next positional atom as the value of an attribute, if there is one. False when it is no such
    value, which is reported. */
bool takePositional(TavoTrackAttrs* set, int id, TavoArgs& args)
{
    const t_atom* value = args.take();
    if (!value || tavoTrackAttrs_parseOne(set, id, 1, value)) return true;
    if (set->owner)
        object_warn(set->owner, "invalid argument for track attribute @%s in %s message",
                    tavoTrackAttrs_getKeyword(id)->s_name, args.selector ? args.selector->s_name : "");
    return false;
}

double takeFloat(TavoTrackAttrs* set, int id, double byDefault)
{
    double value = byDefault;
    tavoTrackAttrs_getMsgFloat(set, id, &value);
    return value;
}

const char* shapeOf(const TavoTrack* track)
{
    if (track->rows == 1 && track->cols == 1 && !track->varRows) return "scalars";
    return track->rows == 1 || track->cols == 1 ? "vectors" : "matrices";
}

/** " (first second)", or nothing when no column has a name. */
std::string describeColNames(const TavoContainer* container, int trackIndex, int columns)
{
    std::string text;
    bool anyNamed = false;
    for (int i = 0; i < columns; i++) {
        const t_symbol* name = tavoContainer_getTrackMxColName(container, trackIndex, i);
        anyNamed |= name != nullptr;
        text += (i == 0 ? " (" : " ") + std::string(name ? name->s_name : "<unnamed>");
    }
    return anyNamed ? text + ")" : "";
}

std::string describeMatrix(const TavoContainer* container, int trackIndex, const TavoTrack* track)
{
    const auto counted = [](int n, const char* what) {
        return std::to_string(n) + " " + what + tavoPlural(n);
    };
    return std::string(" ") + shapeOf(track) + " of " + counted(track->cols, "col") +
           describeColNames(container, trackIndex, track->cols) + (track->cols == 1 ? " of " : " and ") +
           (track->varRows ? "max " : "") + counted(track->rows, "row");
}

std::string describe(const TavoContainer* container, int trackIndex, const TavoTrack* track)
{
    const t_symbol* name = tavoContainer_getTrackName(container, trackIndex);
    std::string text = name ? "track '" + std::string(name->s_name) + "': "
                            : "track " + std::to_string(trackIndex + 1) + ":";
    if (track->capacity < 1)
        text += " no temporal data";
    else
        text += " " + std::to_string(track->size) + "/" + std::to_string(track->capacity) +
                (track->timeTags ? " time-tagged" : " sampled");

    const bool hasMatrix = track->cols > 0;
    if (hasMatrix) text += describeMatrix(container, trackIndex, track);
    if (track->extraType == TavoExtraNone) return hasMatrix ? text : text + " elements";
    return text + (hasMatrix ? " with" : "") +
           (track->extraType == TavoExtraLabel ? " labels" : " extra data");
}

}

TavoMessageAttrs::TavoMessageAttrs(TavoArgs& args, const TavoTrack* model, bool copyColNames, int room)
{
    const t_symbol* message = args.selector ? args.selector : gensym("");
    tavoTrackAttrs_initWithOwner(this, args.context.verbose ? args.context.warn : nullptr);
    if (model) takeFrom(this, model);
    if (model) maxSize = std::max(maxSize, room);
    if (model) framesOfModel = tavoTrack_getShownSize(model);
    if (model && copyColNames) takeColNames(this, model);
    const auto rest = args.rest();
    tavoTrackAttrs_parseArgs(this, message, int(rest.size()), rest.data());

    const t_atom* first = args.peek();
    if (first && first->a_type == A_SYM) name = tavoArgs_getSymbol(args);
    for (const int id : {TavoAttrMaxSize, TavoAttrMatrixCols, TavoAttrMatrixRows})
        isUnderstood &= takePositional(this, id, args);
    isUnderstood &= args.count() < 1;
}

TavoMessageAttrs::~TavoMessageAttrs()
{
    tavoTrackAttrs_deinitWithOwner(this);
}

int tavoTrackAttrs_fitRingTail(int ringTail, int ring, double rate, int capacity)
{
    const int vectorSize = int(sys_getblksize());
    if (ring != 1 || ringTail != 1 || rate <= 10000 || vectorSize < 2) return ringTail;
    return std::min(vectorSize, capacity);
}

TavoTrack* tavoTrackAttrs_newTrack(TavoTrackAttrs* set, const TavoTrack* model)
{
    const int capacity = tavoTrackAttrs_takeLong(set, TavoAttrMaxSize, TavoDefaultCapacity);
    const int rows = tavoTrackAttrs_takeLong(set, TavoAttrMatrixRows, 1);
    const int cols = tavoTrackAttrs_takeLong(set, TavoAttrMatrixCols, 1);
    const int extraType = tavoTrackAttrs_takeLong(set, TavoAttrExtraData, TavoExtraNone);
    const bool timeTagged = tavoTrackAttrs_takeLong(set, TavoAttrTimeTagged, 0) > 0;
    const bool varRows = tavoTrackAttrs_takeLong(set, TavoAttrMatrixVarRows, 0) > 0;
    const double rate = takeFloat(set, TavoAttrSampleRate, 1000);
    const int ring = tavoTrackAttrs_takeLong(set, TavoAttrRing, 0);
    const int ringTail =
        tavoTrackAttrs_fitRingTail(tavoTrackAttrs_takeLong(set, TavoAttrRingTail, -1), ring, rate, capacity);
    takeFloat(set, TavoAttrEndTime, 0); // only marks it as used

    TavoTrack* track =
        model ? tavoTrack_newConverted(model, capacity, rows, cols, extraType, timeTagged, varRows, ringTail)
        : ringTail < 1 ? tavoTrack_new(capacity, rows, cols, extraType, timeTagged, varRows)
                       : tavoTrack_newRing(capacity, ringTail, rows, cols, extraType, timeTagged, varRows);
    if (!track) return nullptr;
    tavoTrack_setSampleRate(track, rate);
    tavoTrack_setSampleOffset(track, takeFloat(set, TavoAttrSampleOffset, tavoTrack_getSampleOffset(track)));
    track->ringFlag = ring;
    tavoTrack_commit(track);
    return track;
}

t_symbol* tavoTrackAttrs_getName(TavoTrackAttrs* set)
{
    void* name = nullptr;
    tavoTrackAttrs_getMsgPointer(set, TavoAttrName, &name);
    return static_cast<t_symbol*>(name);
}

void tavoTrackAttrs_applyColNames(TavoTrackAttrs* set, TavoContainer* container, int trackIndex)
{
    void* names;
    if (trackIndex < 0) return;
    if (const int n = tavoTrackAttrs_getMsgPointer(set, TavoAttrMatrixColNames, &names))
        tavoContainer_setTrackMxColNames(container, trackIndex, static_cast<t_symbol**>(names), n);
}

void maxTavo_printTrackInfo(const TavoContainer* container, int buffer, int trackIndex, const char* prefix)
{
    if (const TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex))
        post("%s%s", prefix, describe(container, trackIndex, track).c_str());
}
