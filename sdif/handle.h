// The private part of a file's handle, and the functions that move bytes between its stream and memory.
//
// All numbers in SDIF files are big-endian. A frame often has only a few dozen bytes, and a file millions of
// frames, so the stream has a large buffer and is used without a lock: only one thread at a time may use a
// handle.
#pragma once

#include "sdif/byteOrder.h"
#include "sdif/sdif.h"

#include <span>

namespace sdif {

/** What every SdifFile really is. */
struct Handle : SdifFile
{
    char* streamBuffer;          // of `Stream`
    std::span<const char> ahead; // bytes that were taken from the stream, but not read yet
    char aheadBuffer[1 << 14];
};

/** Where the next byte is read or written; 0 on a standard stream. */
int64_t position(const SdifFile* file);

/** These two read or write `bytes` bytes unchanged, and return how many bytes were really read or written. A
 *  short write is reported; whether a short read is an error is for the caller to decide. */
size_t readBytes(SdifFile* file, void* destination, size_t bytes);
size_t writeBytes(SdifFile* file, const void* source, size_t bytes);

/** Shows the next `bytes` bytes without reading them, or fewer at the end of the stream. `Stream` itself then
 *  stands further on, so this isn't for handles that other externals use. */
std::span<const char> lookAhead(Handle* file, size_t bytes);

/** Reads up to `bytes` bytes into the record's data. Memory is only allocated as data arrives, so a huge size
 *  in a damaged file does no harm. A short read is reported. Returns 0 also when there is no memory. */
size_t readGrowing(SdifFile* file, MatrixData& data, size_t bytes);

/** These two take a header from memory, a frame's without its signature, and move the pointer behind it. */
void takeFrameHeader(const char*& from, FrameHeader& header);
void takeMatrixHeader(const char*& from, MatrixHeader& header);

/** Reads a frame header after its signature, which has been read already. False, with a report, at the end of
 *  the stream. */
bool readFrameHeader(SdifFile* file);
/** Reads a matrix header as it stands in the file; false at the end of the stream. */
bool readMatrixHeader(SdifFile* file, MatrixHeader& header);

/** Skips the data of the current frame and adds its size to `bytes`. False, with a report, when it can't be
 *  skipped; then nothing more can be read from the file. */
bool skipFrame(SdifFile* file, size_t& bytes);
/** Skips the data of the current matrix and adds its size to `bytes`. False, without a report, when it can't
 *  be skipped. */
bool skipMatrixData(SdifFile* file, size_t& bytes);

/** Report that the stream ended before everything was read. */
void reportShortRead(SdifFile* file);

/** Writes `n` values in big-endian order, a block at a time; returns the number of values written. */
size_t writeValues(SdifFile* file, const void* source, uint32_t width, size_t n);

}
