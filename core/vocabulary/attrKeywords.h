// The words with which messages describe tracks, and what they do.
//
// Each attribute has a name, the name with "@" in front as it stands in lists of arguments, and with "get" as
// the message that asks for it. One table says for each how its values are read, stored into a set, applied
// to a live track and read back; a new attribute is a new row.
//
// Applying an attribute that changes a track's layout puts another track record into its container slot: the
// caller's reference keeps the old one alive, and the new one must be looked up. Call it without holding the
// container lock.
#pragma once

#include "core/track/attrs.h"

#include <vector>

/** Interns every keyword. Called by class set-ups; the functions below also do it by themselves. */
void tavoTrackAttrs_initSymbols();

/** The symbols that attributes, messages and their answers share. */
struct TavoTrackSymbols
{
    t_symbol *yes, *no, *none, *label, *repeatedtimes, *audio, *empty, *dumpdone, *index;
};
const TavoTrackSymbols& tavoTrackSymbols();

/** An attribute's id for its name or "@" form, the negative id for its "get" form, 0 for any other symbol. */
int tavoTrackAttrs_lookupId(const t_symbol* keyword);
/** The plain name of an attribute, with which queries are answered. */
t_symbol* tavoTrackAttrs_getKeyword(int id);

/** A set whose owner gets its warnings. */
void tavoTrackAttrs_initWithOwner(TavoTrackAttrs* set, t_object* owner);
void tavoTrackAttrs_deinitWithOwner(TavoTrackAttrs* set);

/**
    Reads "@name value … @name value …" into a set and answers how many attributes it took. What stands in
    front of the first "@" is skipped, a word that is no attribute ends it. The message is named in warnings.
*/
int tavoTrackAttrs_parseArgs(TavoTrackAttrs* set, const t_symbol* message, int ac, const t_atom* av);
bool tavoTrackAttrs_parseOne(TavoTrackAttrs* set, int id, int ac, const t_atom* av);

/**
    Stores values into a set, applies them to a track, or both. 1, or 0 when they are invalid or can't be
    applied.
*/
bool tavoTrackAttrs_setFromAtoms(TavoTrack* track, TavoTrackAttrs* set, int id, int ac, const t_atom* av);

// Reading back. The caller provides as many atoms as the first function of a pair answers.
int tavoTrackAttrs_getNumAtoms(const TavoTrackAttrs* set, int id);
int tavoTrackAttrs_getAtoms(TavoTrackAttrs* set, t_atom* atoms, int id);
int tavoTrack_getAttrNumAtoms(const TavoTrack* track, int id);
/** `ac` and `av` are the query's own arguments: a frame, for its row count. */
int tavoTrack_getAttrAtoms(const TavoTrack* track, t_atom* atoms, int id, int ac, const t_atom* av);
/** Both in one, safe from info entries that come meanwhile. */
std::vector<t_atom> tavoTrack_getAttr(const TavoTrack* track, int id, int ac, const t_atom* av);

// As the getters of track/attrs.h, for every attribute that a message can bring.
int tavoTrackAttrs_getMsgLong(TavoTrackAttrs* set, int id, int32_t* value);
int tavoTrackAttrs_getMsgFloat(TavoTrackAttrs* set, int id, double* value);
int tavoTrackAttrs_getMsgPointer(TavoTrackAttrs* set, int id, void** value);
/** The value that a message gave, consumed; `otherwise` without one or without a set. */
int tavoTrackAttrs_takeLong(TavoTrackAttrs* set, int id, int otherwise);

/** Rate, offset and info. */
void tavoTrackAttrs_applyToTrack(TavoTrackAttrs* set, TavoTrack* track);
void tavoTrackAttrs_applyInfo(TavoTrackAttrs* set, TavoTrack* track);

/** Warns of every attribute that was given and not consumed. */
void tavoTrackAttrs_warnUnused(const TavoTrackAttrs* set, const t_symbol* message);
/** Makes frames and milliseconds of the values with units. Every change of such a value does it. */
void tavoTrackAttrs_resolveUnits(TavoTrackAttrs* set);
