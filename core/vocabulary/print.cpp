// Printing the description of a track. The names of the track and its columns belong to the container, which
// is therefore locked for reading from the first line to the last. A track in no container is printed without
// them.

#include "core/vocabulary/print.h"

#include "core/container/record.h"
#include "core/track/extraTypes.h"
#include "core/track/record.h"

#include <max/console.h>

#include <cmath>
#include <string>

namespace {

constexpr size_t maxColumnText = 1023;

const char* yesOrNo(bool is)
{
    return is ? "yes" : "no";
}

void postHeader(t_object* object, const TavoTrack* track)
{
    if (!track->owner) {
        post("Tavo track:");
        return;
    }
    const int buffer = track->bufferIndex + 1;
    if (const t_symbol* name = tavoContainer_getTrackName(track->owner, track->trackIndex))
        object_post(object, "Tavo track '%s' (buffer %d):", name->s_name, buffer);
    else
        object_post(object, "Tavo track %d (buffer %d):", track->trackIndex + 1, buffer);
}

void postSize(const TavoTrack* track)
{
    const double filled = track->capacity > 0 ? 100.0 * track->size / track->capacity : 0.0; // percent
    const int percent = int(std::ceil(filled));
    post("  size/maxsize: %d/%d (%s%d percent)", track->size, track->capacity,
         percent == 1 && filled < 1.0 ? "< " : "", percent);
}

void postColumnNames(const TavoTrack* track)
{
    if (!track->owner) return;
    std::string text;
    bool isNamed = false;
    for (int i = 0; i < track->cols && text.size() <= maxColumnText; ++i) {
        const t_symbol* name = tavoContainer_getTrackMxColName(track->owner, track->trackIndex, i);
        isNamed |= name != nullptr;
        text += std::string(" ") + (name ? name->s_name : "<unnamed>");
    }
    if (isNamed) post("  matrix column names:%s", text.substr(0, maxColumnText).c_str());
}

const char* extraTypeName(int type)
{
    const t_symbol* name = tavoType_getName(type);
    return name ? name->s_name : "<unknown user type>";
}

void postInfoEntry(const char* key, const t_atom& value)
{
    if (value.a_type == A_LONG) post("    %s: %lld", key, static_cast<long long>(value.a_w.w_long));
    if (value.a_type == A_FLOAT) post("    %s: %g", key, value.a_w.w_float);
    if (value.a_type == A_SYM) post("    %s: %s", key, value.a_w.w_sym->s_name);
}

void postInfo(const TavoTrack* track)
{
    TavoReadGuard guard(track->infoLock);
    const int count = track->info.count;
    if (count < 1) return;
    post("  info table: %d %s", count, count == 1 ? "entry" : "entries");
    for (const TavoHashEntry& entry : track->info)
        if (entry.key.a_type == A_SYM) postInfoEntry(entry.key.a_w.w_sym->s_name, entry.value);
}

}

void tavoTrack_print(t_object* object, const TavoTrack* track)
{
    TavoContainer* container = tavoContainer_lockRead(track->owner);
    postHeader(object, track);
    postSize(track);
    post("  matrix columns: %d", track->cols);
    post("  matrix rows: %d", track->rows);
    postColumnNames(track);
    post("  variable matrix rows: %s", yesOrNo(track->varRows));
    post("  time-tagged: %s", yesOrNo(track->timeTags));
    post("  sample rate: %g Hz", track->sampleRate);
    post("  sample period: %g ms", track->samplePeriod);
    post("  %s: %g ms", track->timeTags ? "end time" : "sample offset", track->offsetOrEndTime);
    post("  extra data: %s", extraTypeName(track->extraType));
    postInfo(track);
    tavoContainer_unlock(container);
}
