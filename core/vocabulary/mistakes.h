// What is wrong with a message that edits a track, for those who send it to say.
//
// A message with a mistake isn't run, since it would remove or write over something else than was meant. A loss
// is that of a message that is run, but not wholly: the track has no place for a part of it. Patches send
// streams of messages, so a loss is told once for each track and message.
#pragma once

#include "core/vocabulary/selection.h"

#include <string>

/** The mistake in a message with this id (edit.h), for an error such as "MISTAKE in set message". Empty when
    there is none. */
std::string tavoTrackMsg_findMistake(const TavoTrack* track, int id, int row, int col, int ac,
                                     const t_atom* av);

/** What of a message has no place in the track, for a warning "track NAME LOSS". Empty when all has, or when
    that was told before. */
std::string tavoTrackMsg_takeLoss(TavoTrack* track, int id, int row, int col, int ac, const t_atom* av);

/** Why an attribute means nothing to a track, in the same form; NULL when it has a meaning. */
const char* tavoTrackAttr_findLoss(const TavoTrack* track, int id);
/** The same for resampling, which leaves tracks with time tags as they are. */
const char* tavoTrack_findResampleLoss(const TavoTrack* track);
