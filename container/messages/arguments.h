// Message arguments: what a message says, read from front to back.
//
// A message has positional atoms, which end at the first word that begins with "@", and behind them keywords
// with their values: track attributes, and options of the message. A TavoArgs has a copy of the atoms, since
// the host shares them with other receivers. Options are taken out by keyword wherever they stand; the
// positional atoms are then taken one by one; what is left goes on to the parser of track attributes.
//
// A body that finds a problem has it reported here, and stops with the container as it was. Who takes buffer
// and track arguments holds the container lock for reading.
#pragma once

#include "container/messages/context.h"

#include <climits>
#include <span>
#include <vector>

/** The answer for an invalid buffer or track, which has been reported. */
constexpr int TavoInvalid = INT_MIN;

/** How a buffer or track argument is read. */
struct TavoIndexRule
{
    int lowest = 0;                // -1: the number 0 means all of them
    bool truncate = false;         // floats are cut, not rounded
    bool dash = false;             // "-" is the current buffer
    const char* message = nullptr; // named in errors; NULL: the selector
};

struct TavoArgs
{
    TavoArgs(const TavoContext& from, const t_symbol* message, long ac, const t_atom* av);

    const TavoContext& context;
    const t_symbol* selector;
    std::vector<t_atom> atoms; // those not yet taken begin at `next`
    int next = 0;
    int positionalEnd = 0;

    /** Positional atoms not yet taken. */
    int count() const { return positionalEnd - next; }
    /** All atoms not yet taken, keywords too. */
    std::span<t_atom> rest() { return std::span(atoms).subspan(next); }
    /** The next positional atom, or NULL. */
    const t_atom* peek() const { return count() > 0 ? &atoms[next] : nullptr; }
    /** The same, and it is taken. */
    const t_atom* take() { return count() > 0 ? &atoms[next++] : nullptr; }
};

/** Whether n positional atoms are left; otherwise the problem is reported. */
bool tavoArgs_require(const TavoArgs& args, int n, const char* problem = TavoMissingArgument);
/** Whether a name for a new track belongs to a predefined one, which is reported. */
bool tavoArgs_refuseReservedName(const TavoArgs& args, const t_symbol* name);
/** For messages that take no attributes: warns once when there are some. They are never read. */
void tavoArgs_refuseAttributes(const TavoArgs& args);

// Each takes the next positional atom.

/** A buffer by number (from 1) or name, as an index from 0; -1 for all, TavoInvalid after an error. */
int tavoArgs_getBuffer(TavoArgs& args, const TavoIndexRule& rule = {});
/** The same for a track index. */
int tavoArgs_getTrack(TavoArgs& args, const TavoIndexRule& rule = {});
/** Both of them, as most messages about tracks begin. False after an error. */
bool tavoArgs_getSlot(TavoArgs& args, int* buffer, int* trackIndex, const TavoIndexRule& rule = {});
/** The atom when it is a symbol; any other is taken as well and answers NULL. */
t_symbol* tavoArgs_getSymbol(TavoArgs& args);
/** False, with the value as it was, when the atom is no number. */
bool tavoArgs_getNumber(TavoArgs& args, double* value);
bool tavoArgs_getInteger(TavoArgs& args, int* value); // rounded

/** The index that an atom names, without taking anything: for lists of buffers or tracks. */
int tavoArgs_readBuffer(const TavoArgs& args, const t_atom& atom, const TavoIndexRule& rule = {});
int tavoArgs_readTrack(const TavoArgs& args, const t_atom& atom, const TavoIndexRule& rule = {});

// Options

/** Takes an option out of the atoms not yet taken and answers its values; none when it isn't there or has
    none. */
std::vector<t_atom> tavoArgs_takeOption(TavoArgs& args, const char* keyword);
/** An option that is on with a number other than 0. */
bool tavoArgs_takeSwitch(TavoArgs& args, const char* keyword);
/** "@keep": 1 unless it is there and neither 1 nor "yes". */
bool tavoArgs_getKeep(TavoArgs& args);
/** The numbers among the positional atoms not yet taken, up to the first symbol, in ascending order. */
std::vector<double> tavoArgs_getSortedNumbers(const TavoArgs& args);

// What the above is made of.

bool tavoArgs_isKeyword(const t_atom& atom);
bool tavoArgs_isKeywordSymbol(const t_symbol* symbol);
/** Where the first keyword stands, or the number of atoms. */
int tavoArgs_findFirstKeyword(std::span<const t_atom> atoms);
/** The values behind the first such keyword. */
std::span<const t_atom> tavoArgs_getKeywordValues(std::span<const t_atom> atoms, const t_symbol* keyword);
/** Removes the first such keyword with its own values; without values it stays. True when something went. */
bool tavoArgs_removeKeyword(std::vector<t_atom>& atoms, const t_symbol* keyword);
