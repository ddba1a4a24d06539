// Track attributes in messages: reading them, applying them to tracks and answering queries.
//
// Each attribute has three keywords: its name, "@NAME" in lists of arguments, and "getNAME" for the message
// that asks for it. How its values are read, stored, applied and read back stands in one table (attrTable.h):
// to add an attribute, add a row there.
//
// Applying an attribute that changes a track's layout replaces the track in its container slot: look the new
// track up afterwards, since a reference only keeps the old one alive. Don't hold the container lock when you
// apply attributes.
#pragma once

#include "core/track/attrs.h"

#include <vector>

/** Makes the symbols of all keywords. Classes call this when they are set up, so that it doesn't happen in
    the first message. */
void tavoTrackAttrs_initSymbols();

/** The symbols that attributes, messages and their answers share. */
struct TavoTrackSymbols
{
    t_symbol *yes, *no, *none, *label, *repeatedtimes, *audio, *empty, *dumpdone, *index;
};
const TavoTrackSymbols& tavoTrackSymbols();

/** The id of an attribute for "NAME" and "@NAME", its negative id for "getNAME", 0 for any other symbol. */
int tavoTrackAttrs_lookupId(const t_symbol* keyword);
/** The plain name of an attribute. Answers to queries begin with it. */
t_symbol* tavoTrackAttrs_getKeyword(int id);

/** Makes a set with an owner, which is named in warnings about the set. */
void tavoTrackAttrs_initWithOwner(TavoTrackAttrs* set, t_object* owner);
void tavoTrackAttrs_deinitWithOwner(TavoTrackAttrs* set);

/** Reads "@name value … @name value …" into a set and answers how many attributes it read. Atoms in front of
    the first "@" are skipped, and reading stops at an unknown "@" word. `message` is named in warnings. */
int tavoTrackAttrs_parseArgs(TavoTrackAttrs* set, const t_symbol* message, int ac, const t_atom* av);
/** Reads the values of one attribute into a set. False when they are invalid. */
bool tavoTrackAttrs_parseOne(TavoTrackAttrs* set, int id, int ac, const t_atom* av);

/** Stores the values of an attribute into a set, applies them to a track, or both; `set` or `track` may be
    NULL. False when the values are invalid or can't be applied. */
bool tavoTrackAttrs_setFromAtoms(TavoTrack* track, TavoTrackAttrs* set, int id, int ac, const t_atom* av);

// Reading attributes back as atoms. `atoms` must have room for as many as the matching "NumAtoms" function
// answers.
int tavoTrackAttrs_getNumAtoms(const TavoTrackAttrs* set, int id);
int tavoTrackAttrs_getAtoms(TavoTrackAttrs* set, t_atom* atoms, int id);
int tavoTrack_getAttrNumAtoms(const TavoTrack* track, int id);
/** `ac` and `av` are the arguments of the query: the attribute for row counts takes the number of a frame. */
int tavoTrack_getAttrAtoms(const TavoTrack* track, t_atom* atoms, int id, int ac, const t_atom* av);
/** Reads an attribute of a track in one call. Unlike the pair above, it is safe when another thread adds info
    entries. */
std::vector<t_atom> tavoTrack_getAttr(const TavoTrack* track, int id, int ac, const t_atom* av);

// Like the getters of track/attrs.h, but for every attribute that a message can bring: also for those that
// are calculated from others, such as the frame rate.
int tavoTrackAttrs_getMsgLong(TavoTrackAttrs* set, int id, int32_t* value);
int tavoTrackAttrs_getMsgFloat(TavoTrackAttrs* set, int id, double* value);
int tavoTrackAttrs_getMsgPointer(TavoTrackAttrs* set, int id, void** value);
/** Reads a value and marks it consumed. Answers `otherwise` when it wasn't given, or `set` is NULL. */
int tavoTrackAttrs_takeLong(TavoTrackAttrs* set, int id, int otherwise);

/** Applies the sample rate, the sample offset and the info entries of a set to a track. */
void tavoTrackAttrs_applyToTrack(TavoTrackAttrs* set, TavoTrack* track);
void tavoTrackAttrs_applyInfo(TavoTrackAttrs* set, TavoTrack* track);

/** Warns of every attribute that was given and not consumed. */
void tavoTrackAttrs_warnUnused(const TavoTrackAttrs* set, const t_symbol* message);
/** Converts the values with units to frames and milliseconds. Call it after every change of such a value. */
void tavoTrackAttrs_resolveUnits(TavoTrackAttrs* set);
