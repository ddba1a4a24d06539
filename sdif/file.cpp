// Opening and closing of handles, and their places in the stream.

#include "sdif/file.h"
#include "sdif/handle.h"
#include "sdif/memory.h"

#include <cfloat>
#include <string_view>
#include <unistd.h>
#ifdef __GLIBC__
#include <stdio_ext.h>
#endif

namespace {

constexpr size_t streamBufferSize = 1 << 16;
constexpr uint32_t tableBuckets = 31;
constexpr uint32_t typeBuckets = 127;

struct StandardStream
{
    std::string_view name;
    FILE* input; // or null when the name can't be read from
    FILE* output;
};

/** The standard stream of this name, or one without a name. */
StandardStream findStandardStream(std::string_view name)
{
    const StandardStream streams[] = {
        {"-", stdin, stdout},
        {"stdin", stdin, nullptr},
        {"stdout", nullptr, stdout},
        {"stderr", nullptr, stderr},
    };
    if (name.empty()) return streams[0];
    for (const StandardStream& stream : streams) {
        if (stream.name == name) return stream;
    }
    return {};
}

bool isStandardStream(const FILE* stream)
{
    return stream == stdin || stream == stdout || stream == stderr;
}

/** Creates everything that the handle owns, except for its selection. False when there is no memory. */
bool fill(sdif::Handle& file, int mode)
{
    file.Mode = mode;
    file.FormatVersion = SdifFormatVersion;
    file.TypesVersion = SdifTypesVersion;
    file.PrevTime = -DBL_MAX;
    file.Errors = sdif::newErrorList(&file);
    file.NameValues = SdifCreateNameValuesL(tableBuckets);
    file.MatrixTypesTable = SdifCreateHashTable(typeBuckets, SdifIntegerKeys, SdifKillMatrixType);
    file.FrameTypesTable = SdifCreateHashTable(typeBuckets, SdifIntegerKeys, SdifKillFrameType);
    file.StreamIDsTable = SdifCreateStreamIDTable(1);
    file.TimePositions = SdifCreateTimePositionL();
    file.MtrxUsed = SdifCreateSignatureTab(16);
    file.CurrOneRow = SdifCreateOneRow(SdifFloat4, 1);
    file.CurrMtrxData = sdif::newRecord<MatrixData>("MatrixData allocation");
    if (file.CurrMtrxData) file.CurrMtrxData->ForeignHeader = 1;
    return file.Errors && file.NameValues && file.MatrixTypesTable && file.FrameTypesTable &&
           file.StreamIDsTable && file.TimePositions && file.MtrxUsed && file.CurrOneRow && file.CurrMtrxData;
}

void openNamedFile(sdif::Handle& file, const char* path)
{
    file.Stream = SdiffBinOpen(path, file.Mode);
    if (!file.Stream) return;
    file.IsSeekable = 1;
    file.streamBuffer = static_cast<char*>(std::malloc(streamBufferSize));
    if (file.streamBuffer) std::setvbuf(file.Stream, file.streamBuffer, _IOFBF, streamBufferSize);
#ifdef __GLIBC__
    __fsetlocking(file.Stream, FSETLOCKING_BYCALLER);
#endif
    // After a first seek, the C library knows the position in the stream without a system call.
    fseeko(file.Stream, 0, SEEK_SET);
}

/** Opens the stream as `file.Mode` asks. The handle has no stream when this fails. */
void openStream(sdif::Handle& file, const char* name, const StandardStream& standard)
{
    if (file.Mode != SdifWriteMode && file.Mode != SdifReadMode && file.Mode != SdifReadWriteMode) {
        sdif::report(&file, SdifErrBadMode, "this mode doesn't exist");
    } else if (standard.name.empty()) {
        openNamedFile(file, name);
    } else {
        file.Stream = file.Mode == SdifWriteMode  ? standard.output
                      : file.Mode == SdifReadMode ? standard.input
                                                  : nullptr;
        if (!file.Stream) sdif::report(&file, SdifErrBadStandardFile, "%s", name);
    }
}

SdifFile* open(const char* name, int mode, bool exact)
{
    if (!name) name = "";
    auto* file = sdif::newRecord<sdif::Handle>("SdifFile");
    if (!file) return nullptr;
    file->Selection = SdifCreateSelection();
    if (file->Selection) {
        file->Name = exact && SdifInitSelection(file->Selection, name, std::strlen(name))
                         ? file->Selection->filename
                         : SdifGetFilenameAndSelection(name, file->Selection);
    }
    if (!file->Name || !fill(*file, mode)) {
        SdifFClose(file);
        return nullptr;
    }
    if (mode == SdifNoStreamMode) return file;

    openStream(*file, file->Name, exact ? StandardStream{} : findStandardStream(file->Name));
    if (file->Stream) return file;
    sdif::report(nullptr, SdifErrFileNotFound, "%s", name);
    SdifFClose(file);
    return nullptr;
}

/** Closes a stream, unless it is a standard stream. False when the system only now reports that data was
 *  lost. */
bool closeStream(FILE* stream)
{
    return !stream || isStandardStream(stream) || std::fclose(stream) == 0;
}

/** Writes out what is still in the buffer, while the handle still exists and can report an error. */
bool flush(SdifFile* file)
{
    if (!file->Stream || file->Mode == SdifReadMode) return true;
    if (std::ferror(file->Stream)) return false; // reported when it happened
    if (std::fflush(file->Stream) == 0) return true;
    sdif::report(file, SdifErrEndOfFile, "Sdiffwrite %ld", long(sdif::position(file)));
    return false;
}

/** Frees a part of the handle, or reports that it is missing. */
template <class Part, class Kill>
void killPart(Part* part, Kill kill, const char* name)
{
    if (part) {
        kill(part);
    } else {
        sdif::report(nullptr, SdifErrFreeNull, "SdifFile->%s", name);
    }
}

void killParts(SdifFile* file)
{
    killPart(file->NameValues, SdifKillNameValuesL, "NameValues");
    killPart(file->MatrixTypesTable, SdifKillHashTable, "MatrixTypesTable");
    killPart(file->FrameTypesTable, SdifKillHashTable, "FrameTypesTable");
    killPart(file->StreamIDsTable, SdifKillStreamIDTable, "StreamIDsTable");
    killPart(file->TimePositions, SdifKillTimePositionL, "TimePositions");
    killPart(file->Selection, SdifFreeSelection, "Selection");
    killPart(file->CurrOneRow, SdifKillOneRow, "CurrOneRow");
    killPart(file->CurrMtrxData, SdifKillMatrixData, "CurrMtrxData");
    killPart(file->Errors, sdif::killErrorList, "Errors");
    if (file->CurrFramH) SdifKillFrameHeader(file->CurrFramH);
    if (file->CurrMtrxH) SdifKillMatrixHeader(file->CurrMtrxH);
    if (file->MtrxUsed) SdifKillSignatureTab(file->MtrxUsed);
    std::free(file->TextStreamName);
}

}

namespace sdif {

SdifFile* openPath(const char* path, int mode)
{
    return open(path, mode, true);
}

bool closeFile(SdifFile* file)
{
    if (!file) return true;
    bool complete = flush(file);
    FILE* stream = file->Stream;
    FILE* textStream = file->TextStream;
    killParts(file);
    complete = closeStream(stream) && complete;
    complete = closeStream(textStream) && complete;
    std::free(static_cast<Handle*>(file)->streamBuffer);
    std::free(file);
    return complete;
}

}

SdifFile* SdifFOpen(const char* name, int mode)
{
    return open(name, mode, false);
}

SdifFile* SdifFOpenText(SdifFile* file, const char* name, int mode)
{
    char* copy = sdif::copyText(name);
    if (!copy) return nullptr;
    std::free(file->TextStreamName);
    file->TextStreamName = copy;
    closeStream(file->TextStream);
    file->TextStream = nullptr;
    if (mode != SdifWriteMode && mode != SdifReadMode && mode != SdifNoStreamMode) {
        sdif::report(file, SdifErrBadMode, "this mode doesn't exist or isn't appropriated");
        return nullptr;
    }

    const bool writing = mode == SdifWriteMode;
    name = copy;
    const StandardStream standard =
        *name && std::strcmp(name, "-") != 0 ? findStandardStream(name) : StandardStream{};
    if (!standard.name.empty()) {
        file->TextStream = writing ? standard.output : standard.input;
        if (!file->TextStream) sdif::report(file, SdifErrBadStandardFile, "%s", name);
    } else {
        file->TextStream = std::fopen(name, writing ? "wb" : "rb");
        if (!file->TextStream)
            sdif::report(nullptr, writing ? SdifErrMemory : SdifErrFileNotFound, "%s", name);
    }
    return file->TextStream ? file : nullptr;
}

void SdifFClose(SdifFile* file)
{
    sdif::closeFile(file);
}

FILE* SdifFGetFILE_SwitchVerbose(SdifFile* file, int which)
{
    if (which == 's') return file->Stream;
    if (which == 't') return file->TextStream;
    FILE* stream = SdifStdErr ? SdifStdErr : stderr;
    std::fprintf(stream, "*Sdif* %c not a verbose ('t': text; 's':SdifFile)\n", which);
    std::fprintf(stream, "*Sdif Debug* %s, %d:\n%s\n", __FILE__, __LINE__, __func__);
    return nullptr;
}

int SdifFGetPos(SdifFile* file, int64_t* pos)
{
    *pos = sdif::position(file);
    return *pos < 0 ? -1 : 0;
}

int SdifFSetPos(SdifFile* file, const int64_t* pos)
{
    if (!file->IsSeekable) return 0;
    const int result = fseeko(file->Stream, *pos, SEEK_SET);
    if (result == 0) static_cast<sdif::Handle*>(file)->ahead = {};
    return result;
}

int SdifFRewind(SdifFile* file)
{
    const int64_t begin = 0;
    return SdifFSetPos(file, &begin) == 0;
}

int SdifFTruncate(SdifFile* file)
{
    return file->IsSeekable && std::fflush(file->Stream) == 0 &&
           ftruncate(fileno(file->Stream), ftello(file->Stream)) == 0;
}

void SdifFAddUserData(SdifFile* file, void* data)
{
    if (file->NbUserData < SdifMaxUserData) {
        file->UserData[file->NbUserData++] = data;
    } else {
        sdif::notice("a file takes ten user data pointers, another one is ignored");
    }
}

void* SdifFGetUserData(SdifFile* file, int index)
{
    return index >= 0 && uint32_t(index) < file->NbUserData ? file->UserData[index] : nullptr;
}

HashTable* SdifFGetMatrixTypesTable(SdifFile* file)
{
    return file->MatrixTypesTable;
}
HashTable* SdifFGetFrameTypesTable(SdifFile* file)
{
    return file->FrameTypesTable;
}
NameValuesL* SdifFNameValueList(SdifFile* file)
{
    return file->NameValues;
}
uint32_t SdifFNameValueNum(SdifFile* file)
{
    return SdifListGetNbData(file->NameValues->NVTList);
}
StreamIDTable* SdifFStreamIDTable(SdifFile* file)
{
    return file->StreamIDsTable;
}
