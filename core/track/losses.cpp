// Each kind of loss is a row of one table: how a warning names it, and when it happens.

#include "core/track/losses.h"

namespace {

struct Loss
{
    const char* what;
    bool (*happens)(const TavoTrack* track, const TavoTrackLayout& to);
};
// In the order of TavoLoss.
constexpr Loss table[TavoNumLosses] = {
    {"frames", [](auto* track, auto& to) { return to.capacity < track->size; }},
    {"columns", [](auto* track, auto& to) { return to.cols < track->cols; }},
    {"rows", [](auto* track, auto& to) { return to.rows < track->rows; }},
    {"time tags", [](auto* track, auto& to) { return track->timeTags && !to.timeTags; }},
    {"labels", [](auto* track, auto& to) { return track->extra && to.extraType != track->extraType; }},
};

}

TavoLosses tavoTrack_findLosses(const TavoTrack* track, const TavoTrackLayout& to)
{
    TavoLosses losses;
    for (size_t i = 0; track->size > 0 && i < losses.size(); i++) losses[i] = table[i].happens(track, to);
    return losses;
}

std::string tavoLosses_describe(TavoLosses losses)
{
    std::string text;
    for (size_t i = 0; i < losses.size(); i++)
        if (losses[i]) text += (text.empty() ? "" : ", ") + std::string(table[i].what);
    return text;
}
