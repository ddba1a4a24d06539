// Error codes, their levels and texts, and the way of a report to its receiver.
//
// A damaged file can cause an error every few bytes, so a file's list only keeps the newest errors. The
// counts for each level include all of them.

#include "sdif/handle.h"
#include "sdif/memory.h"

#include <atomic>
#include <cstdarg>
#include <cstdio>
#include <iterator>

namespace {

constexpr uint32_t maxErrorRecords = 10000;
constexpr size_t maxReportSize = 4096;

struct ErrorKind
{
    int level;
    const char* message; // its placeholder takes the text of the report
};

constexpr ErrorKind errorKinds[] = {
    {SdifLevelMessage, "Warning unknown"},
    {SdifLevelMessage, "No Error"},
    {SdifLevelWarning, "Type of data not actualy supported : %s\n"},
    {SdifLevelWarning, "Badly formatted string : '%s'\n"},
    {SdifLevelFatal, "End of file : %s\n"},
    {SdifLevelError, "%s redefined\n"},
    {SdifLevelError, "%s undefined\n"},
    {SdifLevelWarning, "Syntax error: %s\n"},
    {SdifLevelWarning, "%s is not a Types Definitions file\n"},
    {SdifLevelWarning, "Bad Type used : %s\n"},
    {SdifLevelError, "Bad Sdif Header : %s\n"},
    {SdifLevelWarning, "Recursive declaration detected : %s\n"},
    {SdifLevelWarning, "Attempt to interpret %s failed\n"},
    {SdifLevelWarning, "There can be only 0 or 1 '%s' chunk.\n"},
    {SdifLevelWarning, "%s has been completed in this file yet\n"},
    {SdifLevelError, "Bad mode at sdif file opening (%d), %s\n"},
    {SdifLevelError, "Bad standart file or bad mode (%d), %s\n"},
    {SdifLevelError, "Read file and Write file are the same file : %s"},
    {SdifLevelError, "Bad Format Version : %s"},
    {SdifLevelWarning, "Matrix has been used in this frame yet : %s\n"},
    {SdifLevelWarning, "Matrix is not in frames components : %s\n"},
    {SdifLevelFatal, "Attempt to free a NULL pointer : '%s'\n"},
    {SdifLevelFatal, "Attempt to allocate memory : '%s'\n"},
    {SdifLevelFatal, "Attempt to access to a non-existing square in an array : '%s'\n"},
    {SdifLevelWarning, "File not found or permission denied: \"%s\"\n"},
    {SdifLevelWarning, "Invalid Predefined Type : %s\n"},
    {SdifLevelWarning, "Affectation must be in order : '%s'\n"},
    {SdifLevelWarning, "Type has been defined yet: '%s'\n"},
    {SdifLevelFatal, "Type of data Not in DataTypeUnion  : '%s'\n"},
    {SdifLevelWarning, "Not Find : '%s'\n"},
    {SdifLevelWarning, "Object Exists Yet : '%s'\n"},
    {SdifLevelWarning, "Word cut read : '%s'\n"},
    {SdifLevelFatal, "Token too long : '%s'\n"},
};
static_assert(std::size(errorKinds) == SdifNumErrors);

constexpr const char* levelNames[] = {"Fatal Error", "Error", "Warning", "Remark", "Message"};

FILE* errorStream()
{
    return SdifStdErr ? SdifStdErr : stderr;
}

void printReport(unsigned, int, const char* message, SdifFile*, SdifError*, const char*, int)
{
    if (!gSdifErrorOutputEnabled) return;
    std::fputs(message, errorStream());
    std::fflush(errorStream());
}

void exitProcess()
{
    std::exit(1);
}

// These are atomic because a thread may install other functions while another one reads files.
std::atomic<SdifErrorFunc> errorFunction = printReport;
std::atomic<SdifErrorFunc> warningFunction = printReport;
std::atomic<SdifExitFunc> exitFunction = exitProcess;

thread_local const sdif::ReportScope* innermostScope = nullptr;

/** A text of limited length that grows piece by piece; what doesn't fit is cut. */
class ReportText
{
public:
    [[gnu::format(printf, 2, 3)]] void add(const char* format, ...)
    {
        va_list arguments;
        va_start(arguments, format);
        add(format, arguments);
        va_end(arguments);
    }
    void add(const char* format, va_list arguments)
    {
        const int length = std::vsnprintf(text + used, sizeof text - used, format, arguments);
        if (length > 0) used = std::min(used + size_t(length), sizeof text - 1);
    }
    const char* get() const { return text; }

private:
    char text[maxReportSize] = "";
    size_t used = 0;
};

void describeFile(ReportText& report, SdifFile* file)
{
    if (file->Stream) file->Pos = sdif::position(file);
    if (const auto pos = static_cast<unsigned long long>(file->Pos)) {
        report.add(" (byte:%6llu=0x%04llx=0%06llo)", pos, pos, pos);
    }
    if (file->TextStream) {
        report.add(", TextFile: %s\n", file->TextStreamName ? file->TextStreamName : "");
    } else {
        report.add("\n");
    }
    if (const FrameHeader* frame = file->CurrFramH) {
        report.add("  FramH : %s   Size: 0x%04x   NbMatrix: %u   NumID: %u   Time: %g\n",
                   SdifSignatureToString(frame->Signature), frame->Size, frame->NbMatrix, frame->NumID,
                   frame->Time);
    }
    if (const MatrixHeader* matrix = file->CurrMtrxH; matrix && matrix->Signature != 0) {
        report.add("  MtrxH :   %s   DataWidth: %04x   Rows: %d   Columns: %d\n",
                   SdifSignatureToString(matrix->Signature), matrix->DataType, int(matrix->NbRow),
                   int(matrix->NbCol));
    }
}

#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
void describeError(ReportText& report, const SdifFile* file, unsigned code, const char* text)
{
    const char* message = errorKinds[code].message;
    report.add("--> ");
    if (code == SdifErrBadMode || code == SdifErrBadStandardFile) {
        report.add(message, file ? file->Mode : -1, text);
    } else {
        report.add(message, text);
    }
    report.add("\n");
}
#pragma GCC diagnostic pop

void killError(void* error)
{
    std::free(static_cast<SdifError*>(error)->UserMess);
    std::free(error);
}

/** Keeps the error in the file's list; null when there is no list or no memory for it. */
SdifError* recordError(SdifFile* file, unsigned code, const char* text)
{
    ++file->NbErrorsByLevel[errorKinds[code].level];
    if (!file->Errors) return nullptr;
    auto* error = sdif::newRecord<SdifError>("Error allocation");
    if (!error) return nullptr;
    *error = {code, uint32_t(errorKinds[code].level), sdif::copyText(text)};
    List* errors = file->Errors->Errors;
    if (!SdifListPutTail(errors, error)) {
        killError(error);
        return nullptr;
    }
    if (errors->NbData > maxErrorRecords) SdifKillListHead(errors);
    return error;
}

void callBack(unsigned code, const char* text, SdifFile* file, SdifError* error, const char* sourceFile,
              int line)
{
    const int level = errorKinds[code].level;
    const SdifErrorFunc function = level <= SdifLevelError     ? errorFunction.load()
                                   : level == SdifLevelWarning ? warningFunction.load()
                                                               : printReport;
    if (function) {
        ReportText report;
        report.add("*Sdif* %s %u:\n  SdifFile: %s", levelNames[level], code,
                   file ? (file->Name ? file->Name : "") : "(no sdiffile)");
        if (file) describeFile(report, file);
        describeError(report, file, code, text);
        function(code, level, report.get(), file, error, sourceFile, line);
    }
    const SdifExitFunc exit = exitFunction;
    if (level == SdifLevelFatal && exit) exit();
}

}

uint32_t gSdifErrorOutputEnabled = 1;
FILE* SdifStdErr = nullptr;
char gSdifErrorMess[1024] = "unused buffer";
char gSdifString[1024] = "unused buffer";
char gSdifString2[1024] = "unused buffer";

namespace sdif {

ReportScope::ReportScope(Receiver receiver) : receiver(std::move(receiver)), outer(innermostScope)
{
    innermostScope = this;
}

ReportScope::~ReportScope()
{
    innermostScope = outer;
}

const ReportScope* ReportScope::current()
{
    return innermostScope;
}

unsigned report(Reporter reporter, unsigned code, const char* format, ...)
{
    ReportText text;
    va_list arguments;
    va_start(arguments, format);
    text.add(format, arguments);
    va_end(arguments);
    return SdifReportError(reporter.file, code, text.get(), reporter.sourceFile, reporter.line);
}

SdifErrorList* newErrorList(SdifFile* file)
{
    auto* errors = newRecord<SdifErrorList>("ErrorList allocation");
    if (!errors) return nullptr;
    *errors = {SdifCreateList(killError), file};
    if (errors->Errors) return errors;
    std::free(errors);
    return nullptr;
}

void killErrorList(SdifErrorList* errors)
{
    SdifKillList(errors->Errors);
    std::free(errors);
}

void notice(const char* text)
{
    std::fprintf(errorStream(), "*Sdif* %s\n", text);
}

}

unsigned SdifReportError(SdifFile* file, unsigned code, const char* text, const char* sourceFile, int line)
{
    if (code >= SdifNumErrors) code = SdifErrUnknown;
    SdifError* error = file ? recordError(file, code, text) : nullptr;
    if (const auto* scope = sdif::ReportScope::current()) {
        scope->receive({code, errorKinds[code].level, text, file});
    } else {
        callBack(code, text, file, error, sourceFile, line);
    }
    return file ? file->NbErrorsByLevel[errorKinds[code].level] : 0;
}

void SdifSetErrorFunc(SdifErrorFunc function)
{
    errorFunction = function;
}
void SdifSetWarningFunc(SdifErrorFunc function)
{
    warningFunction = function;
}
void SdifSetExitFunc(SdifExitFunc function)
{
    exitFunction = function;
}
void SdifEnableErrorOutput(void)
{
    gSdifErrorOutputEnabled = 1;
}
void SdifDisableErrorOutput(void)
{
    gSdifErrorOutputEnabled = 0;
}

SdifError* SdifFLastError(SdifFile* file)
{
    return file->Errors ? static_cast<SdifError*>(SdifListGetTail(file->Errors->Errors)) : nullptr;
}

unsigned SdifFLastErrorTag(SdifFile* file)
{
    const SdifError* error = SdifFLastError(file);
    return error ? error->Tag : unsigned(SdifErrNone);
}
