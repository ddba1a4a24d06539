// Messages that change the frames of a track.
//
// In a message, a frame is its time tag (on a time-tagged track), the selected values, and its label (on a
// label track). An atom of the wrong type, such as a word in place of a number, leaves its value in the frame
// as it is. Where no frame has a label, each ends with its values (selection.h). Frame 0 is the oldest frame,
// also in rings; a negative index counts from the end.
//
// Every message commits once after its edits, and not at all when it changed nothing. No function takes a
// lock: the caller keeps the track alive and makes sure that no other thread writes to it.
#pragma once

#include "core/vocabulary/selection.h"

enum TavoTrackMsgId : int
{
    TavoMsgClear = 1,
    TavoMsgClearAll,
    TavoMsgInsert,
    TavoMsgAppend,
    TavoMsgRemove,
    TavoMsgInsertPoints,
    TavoMsgAppendPoints,
    TavoMsgRemovePoints,
    TavoMsgSet,
    TavoMsgSetTime,
    TavoMsgSetMatrix,
    TavoMsgSetLabel,
    TavoMsgFill,
    TavoMsgFillTime,
    TavoMsgFillMatrix,
    TavoMsgFillLabel,
    TavoMsgExtraMess,
    TavoNumTrackMsgs
};

/** The id of a message, or 0 when the symbol is none of these messages. */
int tavoTrackMsg_lookupId(const t_symbol* selector);
/** Runs a message on all rows and columns, unless it has a mistake (mistakes.h). */
void tavoTrackMsg_dispatch(TavoTrack* track, int id, int ac, const t_atom* av);

/** For a message that had no room for all its frames (core/track/room.h): the track's name and their number. */
constexpr char TavoFullTrackWarning[] = "track %s is full: no room for %d more (see maxsize)";

// The messages. Each comment gives the arguments, in which the caller has looked for mistakes (mistakes.h).

/** index, frames … */
void tavoTrackMsg_set(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** index, values … */
void tavoTrackMsg_setMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** index, frames … */
void tavoTrackMsg_insert(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** frames … */
void tavoTrackMsg_append(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** start time (on time-tagged tracks), values …, label: the same in every frame */
void tavoTrackMsg_fill(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** values …, the same in every frame */
void tavoTrackMsg_fillMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** time, values, label, time, values, label … */
void tavoTrackMsg_insertPoints(TavoTrack* track, int row, int col, int ac, const t_atom* av);
/** time, values, label …, where each time counts from the point before */
void tavoTrackMsg_appendPoints(TavoTrack* track, int row, int col, int ac, const t_atom* av);

/** index, times … */
void tavoTrackMsg_setTime(TavoTrack* track, int ac, const t_atom* av);
/** index, labels … */
void tavoTrackMsg_setLabel(TavoTrack* track, int ac, const t_atom* av);
/** index (0), count (1) */
void tavoTrackMsg_remove(TavoTrack* track, int ac, const t_atom* av);
/** start time, end time; or "repeatedtimes" */
void tavoTrackMsg_removePoints(TavoTrack* track, int ac, const t_atom* av);
/** start time */
void tavoTrackMsg_fillTime(TavoTrack* track, int ac, const t_atom* av);
/** label */
void tavoTrackMsg_fillLabel(TavoTrack* track, int ac, const t_atom* av);
/** index, selector and arguments for the track's extra type; without an index it concerns the whole track.
    False when the type refuses the message. */
bool tavoTrackMsg_extraMessage(TavoTrack* track, int ac, const t_atom* av);

// Functions that the messages are made of.

/** The label that an atom gives: a word, or a number as text. NULL for other atoms. */
t_symbol* tavoAtom_toLabel(const t_atom& atom);
/** The label that ends a frame. NULL also for a 0, which patches send for "no label". */
t_symbol* tavoAtom_toLabelOfFrame(const t_atom& atom);

/** Overwrites the frames from an index on, or inserts new ones there. Answers how many atoms it used. */
int tavoTrackMsg_writeFrames(TavoTrack* track, int index, int row, int col, int ac, const t_atom* av,
                             bool insert);

/** Writes the selected values of a frame and answers how many atoms it used. */
int tavoTrack_writeFrameValues(TavoTrack* track, int frame, int row, int col, int n, const t_atom* atoms);
/** Writes the same values into every frame. */
int tavoTrack_fillValues(TavoTrack* track, int row, int col, int n, const t_atom* atoms);
/** Sets the row count of a frame, or of all frames (-1), so that n values can be written. */
void tavoTrack_fitVarRows(TavoTrack* track, int frame, int row, int col, int n);
