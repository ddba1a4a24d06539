// Reading the text of header chunks and of types files into a handle.
//
// The same declarations come in three dresses: as the Char matrix of a chunk, in braces directly after a
// chunk's frame header (an older form), and in a types file.
#pragma once

#include "sdif/tokens.h"

namespace sdif {

/** Each reads a chunk whose frame header has just been read into the handle; returns the bytes read. */
size_t readTypesChunk(SdifFile* file);
size_t readNameValuesChunk(SdifFile* file);
size_t readStreamIDsChunk(SdifFile* file);

/** The same text as types files hold it, from the opening to the closing brace. */
void parseTypesInBraces(SdifFile* file, TextSource& text);
void parseNameValuesInBraces(SdifFile* file, TextSource& text, bool semicolons);
void parseStreamIDsInBraces(SdifFile* file, TextSource& text);

/** Reads the handle's text stream. */
void readTypesFile(SdifFile* file);

/** Declares the types that every file knows without declaring them. */
void loadBuiltInTypes(SdifFile* file);

}
