// Functions for SDIF files that the package itself needs beyond the exported interface: opening a file by its
// exact path, even if it contains "::", and finding out whether everything written has reached the file.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** The largest single allocation that is made for a file: far more than hours of audio in one track need. A
 *  number in a file may cause up to this much memory to be reserved, but not to be written to. */
constexpr uint64_t allocationLimit = uint64_t(1) << 36;

/** Opens exactly this path. The handle's selection is empty; SdifReplaceSelection gives it one. */
SdifFile* openPath(const char* path, int mode);

/** As SdifFClose. False when something that was written did not reach the file. */
bool closeFile(SdifFile* file);

/** The callbacks of SdifReadFile, and a faster way for recorded data, whose frames come in millions. */
struct FileReader
{
    SdifOpenFileFunc openFile = nullptr;
    SdifFrameFunc frame = nullptr;
    SdifMatrixFunc matrix = nullptr;
    SdifMatrixDataFunc matrixData = nullptr;
    SdifCloseFileFunc closeFile = nullptr;
    void* userData = nullptr;

    /** Is called with the headers of a small frame that holds nothing but a matrix of floats, and answers
     *  where the floats go. After null, the frame is read with the other callbacks, as the first frame always
     *  is. Selections don't apply to the frames that it takes. */
    float* (*place)(SdifFile* file, void* userData) = nullptr;
};

/** Reads a file as SdifReadFile does, but from exactly this path, and errors in the header chunks don't end
 *  the reading: a broken type declaration only costs names, not frames. */
size_t readPath(const char* path, const FileReader& reader);

/** The value of a frame's size field for `bytes` bytes. If they are too many for 32 bits, it is
 *  SDIF_UNKNOWN_SIZE, and readers go from matrix to matrix instead. */
constexpr uint32_t frameSizeField(uint64_t bytes)
{
    return bytes < SDIF_UNKNOWN_SIZE ? uint32_t(bytes) : SDIF_UNKNOWN_SIZE;
}

}

/** The index of the element with this signature, parent element (-1 for frames) and stream. If there is none,
 *  a new element is added, whose count is 0. */
int SdifQueryTreeFindOrAddElement(SdifQueryTree* tree, SdifSignature signature, int parent,
                                  uint32_t streamID);
