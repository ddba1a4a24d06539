// What the package itself needs of SDIF files beyond the exported interface: files named by their exact path,
// however many "::" it holds, and an answer to the question whether everything written has arrived.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** No single allocation on behalf of a file is larger: far above hours of audio in one track. Memory that only a
 *  number in a file asks for may be reserved up to here, but not touched. */
constexpr uint64_t allocationLimit = uint64_t(1) << 36;

/** Opens exactly this path. The handle's selection is empty; SdifReplaceSelection gives it one. */
SdifFile* openPath(const char* path, int mode);

/** As SdifFClose. False when something that was written did not reach the file. */
bool closeFile(SdifFile* file);

/** The callbacks of SdifReadFile. */
struct FileReader
{
    SdifOpenFileFunc openFile = nullptr;
    SdifFrameFunc frame = nullptr;
    SdifMatrixFunc matrix = nullptr;
    SdifMatrixDataFunc matrixData = nullptr;
    SdifCloseFileFunc closeFile = nullptr;
    void* userData = nullptr;
};

/** As SdifReadFile for exactly this path, but errors in the header chunks don't end it: a broken type declaration
 *  costs names, not frames. */
size_t readPath(const char* path, const FileReader& reader);

/** What a frame's size field says of `bytes`: too many for 32 bits are "unknown", and readers then go from matrix
 *  to matrix. */
constexpr uint32_t frameSizeField(uint64_t bytes)
{
    return bytes < SDIF_UNKNOWN_SIZE ? uint32_t(bytes) : SDIF_UNKNOWN_SIZE;
}

}

/** The index of the element of this signature, parent element (-1 for frames) and stream; a new one has count
    0. */
int SdifQueryTreeFindOrAddElement(SdifQueryTree* tree, SdifSignature signature, int parent,
                                  uint32_t streamID);
