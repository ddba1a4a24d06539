// Message arguments: what a message says, read from front to back.
//
// A message has positional atoms, which end at the first word that begins with "@", and behind them keywords
// with their values: track attributes, and options of the message. A TavoArgs has a copy of the atoms, since
// the host shares them with other receivers. Options are taken out by keyword wherever they stand; the
// positional atoms are then taken one by one; what is left goes on to the parser of track attributes.
//
// These functions report problems with arguments themselves. The message body then stops and leaves the
// container as it was. Callers of the functions that read buffers and tracks hold the container lock for
// reading.
#pragma once

#include "container/messages/context.h"

#include <climits>
#include <span>
#include <vector>

/** The result for an invalid buffer or track argument, which has been reported. */
constexpr int TavoInvalid = INT_MIN;

/** How a buffer or track argument is read. */
struct TavoIndexRule
{
    int lowest = 0;                // -1: the number 0 means all of them
    bool truncate = false;         // floats are truncated, not rounded
    bool dash = false;             // "-" is the current buffer
    const char* message = nullptr; // the message that errors name; NULL: the selector
};

struct TavoArgs
{
    TavoArgs(const TavoContext& from, const t_symbol* message, long ac, const t_atom* av);

    const TavoContext& context;
    const t_symbol* selector;
    std::vector<t_atom> atoms; // those from `next` on have not been taken yet
    int next = 0;
    int positionalEnd = 0;

    /** Positional atoms not yet taken. */
    int count() const { return positionalEnd - next; }
    /** All atoms not yet taken, keywords too. */
    std::span<t_atom> rest() { return std::span(atoms).subspan(next); }
    /** The next positional atom, or NULL. */
    const t_atom* peek() const { return count() > 0 ? &atoms[next] : nullptr; }
    /** Takes the next positional atom and answers it, or NULL. */
    const t_atom* take() { return count() > 0 ? &atoms[next++] : nullptr; }
};

/** Whether n positional atoms are left; otherwise the problem is reported. */
bool tavoArgs_require(const TavoArgs& args, int n, const char* problem = TavoMissingArgument);
/** Whether a name for a new track is reserved for a predefined track. Reports it. */
bool tavoArgs_refuseReservedName(const TavoArgs& args, const t_symbol* name);
/** The name, if a new buffer or track can have it. NULL, with a warning, when the name is taken. */
t_symbol* tavoArgs_getFreeBufferName(const TavoArgs& args, t_symbol* name);
t_symbol* tavoArgs_getFreeTrackName(const TavoArgs& args, t_symbol* name);
/** For messages that take no attributes: warns once when there are any, and drops them. */
void tavoArgs_refuseAttributes(TavoArgs& args);
/** Whether atoms are left that the message doesn't take. Reports the first. Messages that remove or overwrite
    something ask this before they change anything. */
bool tavoArgs_refuseRest(const TavoArgs& args);

// Each of these functions takes the next positional atom.

/** A buffer by number (from 1) or name, as an index from 0; -1 for all, TavoInvalid after an error. */
int tavoArgs_getBuffer(TavoArgs& args, const TavoIndexRule& rule = {});
/** A track by number (from 1) or name, as an index from 0; -1 for all, TavoInvalid after an error. */
int tavoArgs_getTrack(TavoArgs& args, const TavoIndexRule& rule = {});
/** A buffer and a track, with which most messages about tracks begin. False after an error. */
bool tavoArgs_getSlot(TavoArgs& args, int* buffer, int* trackIndex, const TavoIndexRule& rule = {});
/** The atom as a symbol. NULL when it is of another type; it is taken all the same. */
t_symbol* tavoArgs_getSymbol(TavoArgs& args);
/** Reads a time, which may have a unit ("1.5s"), in ms. Without an atom, `ms` stays as it is. False for an
    atom that is no time, which is reported. */
bool tavoArgs_getTime(TavoArgs& args, double* ms);
/** Reads a number. False when the atom isn't one, and `value` stays as it was. */
bool tavoArgs_getNumber(TavoArgs& args, double* value);
bool tavoArgs_getInteger(TavoArgs& args, int* value); // rounded
/** Takes up to `most` positional atoms as times, in ascending order. False after an error. */
bool tavoArgs_getSortedTimes(TavoArgs& args, std::vector<double>* times, int most = INT_MAX);

/** The index of the buffer or track that an atom names. Takes nothing: for lists of buffers or tracks. */
int tavoArgs_readBuffer(const TavoArgs& args, const t_atom& atom, const TavoIndexRule& rule = {});
int tavoArgs_readTrack(const TavoArgs& args, const t_atom& atom, const TavoIndexRule& rule = {});

// Options

/** Removes an option from the atoms not yet taken and answers its values. Empty when the option isn't there
    or has no values. */
std::vector<t_atom> tavoArgs_takeOption(TavoArgs& args, const char* keyword);
/** Removes an option that is a switch: "yes" and any number but 0 are on, "no" and 0 are off. Without the
    option or its value, `on` stays as it is. False for any other word, which is reported. */
bool tavoArgs_takeSwitch(TavoArgs& args, const char* keyword, bool* on);
/** For messages that have taken their options: warns of each one that is left, and drops it. */
void tavoArgs_warnOptions(TavoArgs& args);

// Functions that the ones above are made of.

bool tavoArgs_isKeyword(const t_atom& atom);
bool tavoArgs_isKeywordSymbol(const t_symbol* symbol);
/** Where the first keyword stands, or the number of atoms. */
int tavoArgs_findFirstKeyword(std::span<const t_atom> atoms);
/** The values behind a keyword, at its first place. */
std::span<const t_atom> tavoArgs_getKeywordValues(std::span<const t_atom> atoms, const t_symbol* keyword);
/** Removes a keyword with its values, at its first place. False when it isn't there or has no values: then it
    stays. */
bool tavoArgs_removeKeyword(std::vector<t_atom>& atoms, const t_symbol* keyword);
