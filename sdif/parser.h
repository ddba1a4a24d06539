// Reads the text of header chunks and of types files into a handle.
//
// The same declarations come in three forms: as the Char matrix of a chunk; in braces directly after a
// chunk's frame header, in older files; and in braces in a types file.
#pragma once

#include "sdif/tokens.h"

namespace sdif {

/** Each of these functions reads a chunk whose frame header has just been read, and returns the number of
 *  bytes read. */
size_t readTypesChunk(SdifFile* file);
size_t readNameValuesChunk(SdifFile* file);
size_t readStreamIDsChunk(SdifFile* file);

/** Each of these functions reads declarations in braces, from the opening to the closing brace. */
void parseTypesInBraces(SdifFile* file, TextSource& text);
void parseNameValuesInBraces(SdifFile* file, TextSource& text, bool semicolons);
void parseStreamIDsInBraces(SdifFile* file, TextSource& text);

/** Reads the handle's text stream. */
void readTypesFile(SdifFile* file);

/** Declares the types that every file knows without declaring them. */
void loadBuiltInTypes(SdifFile* file);

}
