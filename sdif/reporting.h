// Reports errors of the library to the functions and objects that want to receive them.
//
// Every error goes through SdifReportError. It is added to the file's error list and passed to the callbacks
// that other externals may have installed for the whole process. The package's own code must neither depend
// on these callbacks nor let them end the process, so it creates a ReportScope before it calls the library.
// As long as the scope lives, all errors on its thread go to its receiver only, including those that belong
// to no file handle, such as a lack of memory.
#pragma once

#include "sdif/sdif.h"

#include <functional>

namespace sdif {

struct Report
{
    unsigned code;    // SdifErrorCode
    int level;        // SdifErrorLevel
    const char* text; // what failed, without the general message of the code; valid during the call only
    SdifFile* file;   // or null
};

class ReportScope
{
public:
    using Receiver = std::function<void(const Report&)>;

    explicit ReportScope(Receiver receiver);
    ~ReportScope();
    ReportScope(const ReportScope&) = delete;
    ReportScope& operator=(const ReportScope&) = delete;

    /** The innermost scope of the calling thread, or null. */
    static const ReportScope* current();
    void receive(const Report& report) const { receiver(report); }

private:
    Receiver receiver;
    const ReportScope* outer;
};

/** The file that a report is about, and the line of source that makes it. */
struct Reporter
{
    Reporter(SdifFile* file, const char* sourceFile = __builtin_FILE(), int line = __builtin_LINE())
        : file(file), sourceFile(sourceFile), line(line)
    {}
    SdifFile* file;
    const char* sourceFile;
    int line;
};

/** Reports `code` with a formatted text; `file` may be null. Returns what SdifReportError returns. */
[[gnu::format(printf, 3, 4)]] unsigned report(Reporter file, unsigned code, const char* format, ...);

/** A file's list of errors, and its release. */
SdifErrorList* newErrorList(SdifFile* file);
void killErrorList(SdifErrorList* errors);

/** Prints "*Sdif* TEXT" on the library's error stream: a remark that is no error. */
void notice(const char* text);

}

/** Returns how many errors of this level the file has now, 0 without a file. */
unsigned SdifReportError(SdifFile* file, unsigned code, const char* text, const char* sourceFile, int line);
