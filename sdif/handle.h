// The part of a file's handle that callers don't see, and the way from its stream to memory.
//
// SDIF is big-endian throughout. A frame is a few dozen bytes and a file holds millions of them, so the
// stream has a large buffer and takes no lock: a handle belongs to one thread at a time.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** What every SdifFile really is. */
struct Handle : SdifFile
{
    char* streamBuffer; // of `Stream`
};

/** Where the stream stands; 0 on a standard stream. */
int64_t position(const SdifFile* file);

/** Read or write `bytes` bytes as they are and return how many it were; a short write is reported, a short read is
 *  the caller's matter. */
size_t readBytes(SdifFile* file, void* destination, size_t bytes);
size_t writeBytes(SdifFile* file, const void* source, size_t bytes);

/** Reads up to `bytes` bytes into the record's data. Memory grows with what arrives, so that a size that only the
 *  file claims costs nothing. A short read is reported; 0 also when there is no memory. */
size_t readGrowing(SdifFile* file, MatrixData& data, size_t bytes);

/** Reads the rest of the frame header whose signature is the current one; false, with a report, at the end of the
 *  stream. */
bool readFrameHeader(SdifFile* file);
/** Reads a matrix header as it stands in the file; false at the end of the stream. */
bool readMatrixHeader(SdifFile* file, MatrixHeader& header);

/** Passes over the data of the current frame and adds its size to `bytes`; false, with a report, when that can't
 *  be done: then nothing more can be read. */
bool skipFrame(SdifFile* file, size_t& bytes);
/** The same for the data of the current matrix, without a report. */
bool skipMatrixData(SdifFile* file, size_t& bytes);

/** Report that the stream ended before everything was read. */
void reportShortRead(SdifFile* file);

/** Converts `n` values of `width` bytes (1, 2, 4, 8) between big-endian and the order of this machine. Source and
 *  destination may be the same. */
void swapValues(void* destination, const void* source, uint32_t width, size_t n);

/** Writes `n` values in big-endian order, a block at a time; returns the number of values written. */
size_t writeValues(SdifFile* file, const void* source, uint32_t width, size_t n);

/** A big-endian record being taken apart or put together, field by field. */
template <class Field>
Field takeField(const char*& from)
{
    Field field;
    swapValues(&field, from, sizeof field, 1);
    from += sizeof field;
    return field;
}

template <class Field>
void putField(char*& to, Field field)
{
    swapValues(to, &field, sizeof field, 1);
    to += sizeof field;
}

}
