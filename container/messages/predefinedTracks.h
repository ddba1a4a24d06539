// What messages and scripts must not do to predefined tracks: an object that has declared a track would lose
// it, and what it records next. Each function tells whether a change is refused, and reports it. The
// container is locked, unless a function says otherwise.
#pragma once

#include "container/messages/context.h"

#include <span>

/** Whether a track can't be removed. */
bool tavoPredef_refuseRemoval(const TavoContext& context, int trackIndex);
/** Whether a track can't get a name. Its own name is never refused. NULL stands for no new name. */
bool tavoPredef_refuseName(const TavoContext& context, int trackIndex, const t_symbol* name);
/** Whether a track can't move to a place. That is so for every place among the predefined tracks at the
    front, and for negative ones. */
bool tavoPredef_refuseMove(const TavoContext& context, const char* message, int trackIndex, int destination);
/** Whether a new track can't be inserted at a place. */
bool tavoPredef_refuseInsertion(const TavoContext& context, int position);

/** Whether a track can't get a value of an attribute: "name" and "index" are refused as above. Takes the
    container lock. */
bool tavoPredef_refuseAttribute(const TavoContext& context, int trackIndex, int id,
                                std::span<const t_atom> value);
