// Refuses changes of predefined tracks, with an error that names the track.

#include "container/messages/predefinedTracks.h"

#include "container/data/predefined.h"
#include "core/support/atomValues.h"
#include "core/vocabulary/attrKeywords.h"

#include <climits>

bool tavoPredef_refuseRemoval(const TavoContext& context, int trackIndex)
{
    if (!maxTavo_isPredefTrack(context.data, trackIndex)) return false;
    if (const t_symbol* name = tavoContainer_getTrackName(context.container(), trackIndex))
        tavoContext_error(context, "cannot remove predefined track %s", name->s_name);
    else
        tavoContext_error(context, "cannot remove predefined track %d", trackIndex + 1);
    return true;
}

bool tavoPredef_refuseName(const TavoContext& context, int trackIndex, const t_symbol* name)
{
    if (!name || name == tavoContainer_getTrackName(context.container(), trackIndex)) return false;
    if (!maxTavo_isPredefTrack(context.data, trackIndex)) return false;
    tavoContext_error(context, "cannot rename predefined track %d", trackIndex + 1);
    return true;
}

bool tavoPredef_refuseMove(const TavoContext& context, const char* message, int trackIndex, int destination)
{
    if (destination >= maxTavo_getPredefRun(context.data) && destination >= 0 &&
        !maxTavo_isPredefTrack(context.data, trackIndex))
        return false;
    tavoContext_error(context, "cannot move predefined track %d in message %s", trackIndex + 1, message);
    return true;
}

bool tavoPredef_refuseInsertion(const TavoContext& context, int position)
{
    if (position < 0 || position >= maxTavo_getPredefRun(context.data)) return false;
    tavoContext_error(context, "cannot insert at predefined track %d", position + 1);
    return true;
}

bool tavoPredef_refuseAttribute(const TavoContext& context, int trackIndex, int id,
                                std::span<const t_atom> value)
{
    if (value.empty()) return false;
    TavoReadGuard guard(context.container()->lock);
    if (id == TavoAttrName && value[0].a_type == A_SYM)
        return tavoPredef_refuseName(context, trackIndex, value[0].a_w.w_sym);
    if (id != TavoAttrIndex || !tavoAtom_isNumber(value[0])) return false;
    const int place = tavoAtom_getInt(value[0]);
    const int destination = place < 0 ? INT_MAX : place; // a negative one means the last
    return tavoPredef_refuseMove(context, "index", trackIndex, destination);
}
