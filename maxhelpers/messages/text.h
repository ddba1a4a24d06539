// Atoms as text, for the console and for files.
//
// Atoms that are neither numbers nor symbols have no text, and aren't stored.
#pragma once

#include <max/objects.h>

#include <span>
#include <string>

namespace dovramax {

/** Whether the atom is a number or a symbol. */
bool IsPlain(const t_atom& atom);

std::string LongToString(t_atom_long value);
/** With a point, whatever the user's language. A value that these decimals would change gets as many as it
    needs: those of a float, if it is one. */
std::string FloatToString(double value, int decimals);
void TrimRight(std::string& text);
/** The name of an error code, such as "MAX_ERR_GENERIC". */
const char* ErrorName(t_max_err code);

/** Each atom followed by a blank; floats without the zeros at their end. */
void AtomsToString(long ac, const t_atom* av, std::string& text);
/** One atom as a JSON value, several as an array. */
void AtomsToJsonString(long ac, const t_atom* av, std::string& text);
/** The text in quotes, with special characters escaped as JSON needs it. */
std::string JsonQuoted(const char* text);

void ObjectErrorAtoms(t_object* x, long ac, const t_atom* av, const std::string& prefix);
void ObjectWarnAtoms(t_object* x, long ac, const t_atom* av, const std::string& prefix);
void ObjectPostAtoms(t_object* x, long ac, const t_atom* av, const std::string& prefix);
void ObjectPostFloats(t_object* x, const float* values, long count, const std::string& prefix);
void ObjectPostDoubles(t_object* x, const double* values, long count, const std::string& prefix);

}
