// Finds mistakes in a message that edits a track, before it is run, so that the caller can report them.
//
// A message with a mistake must not be run: it would remove or overwrite something else than was meant. A
// message with a loss is run, but the track can't store all of it. Patches send streams of messages, so each
// loss is reported only once for each track and message.
#pragma once

#include "core/vocabulary/selection.h"

#include <string>

/** The mistake in a message with this id (edit.h), for an error such as "MISTAKE in set message". Empty when
    there is none. */
std::string tavoTrackMsg_findMistake(const TavoTrack* track, int id, int row, int col, int ac,
                                     const t_atom* av);

/** Why a track can't store all of a message, for a warning "track NAME LOSS". Empty when it can, or when this
    was reported before. */
std::string tavoTrackMsg_takeLoss(TavoTrack* track, int id, int row, int col, int ac, const t_atom* av);

/** Why an attribute has no meaning for a track, for a warning "track NAME LOSS". NULL when it has one. */
const char* tavoTrackAttr_findLoss(const TavoTrack* track, int id);
/** Why resampling leaves a track as it is, for a warning "track NAME LOSS". NULL when it doesn't. */
const char* tavoTrack_findResampleLoss(const TavoTrack* track);
