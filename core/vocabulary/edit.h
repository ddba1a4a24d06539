// Messages that change the frames of a track.
//
// A frame as atoms is its time tag (on a time-tagged track), the selected values, and its label (on a label
// track). An atom of another kind than its place asks for leaves that place as it is. Frames count from the
// oldest one, on rings too; a negative index counts from the end.
//
// Every message commits once after its edits, and not at all when it changed nothing. None takes a lock: the
// caller keeps the track alive and other writers away.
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

/** A message's id, or 0 for any other symbol. */
int tavoTrackMsg_lookupId(const t_symbol* selector);
/** Runs a message on all rows and columns. */
void tavoTrackMsg_dispatch(TavoTrack* track, int id, int ac, const t_atom* av);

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
/** The same with the time since the point before. */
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
/** index, selector and arguments for the track's extra type; without an index it concerns the whole track */
void tavoTrackMsg_extraMessage(TavoTrack* track, int ac, const t_atom* av);

// What the messages are made of.

/** Writes frames over those from an index on, or inserts them there. Answers how many atoms it took. */
int tavoTrackMsg_writeFrames(TavoTrack* track, int index, int row, int col, int ac, const t_atom* av,
                             bool insert);

/** Writes the selected values of a frame and answers how many atoms it took. */
int tavoTrack_writeFrameValues(TavoTrack* track, int frame, int row, int col, int n, const t_atom* atoms);
/** Writes the same values into every frame. */
int tavoTrack_fillValues(TavoTrack* track, int row, int col, int n, const t_atom* atoms);
/** Brings the rows in use of a frame, or of all (-1), in line with n values that are to be written. */
void tavoTrack_fitVarRows(TavoTrack* track, int frame, int row, int col, int n);
