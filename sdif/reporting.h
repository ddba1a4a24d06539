// Failures of the library, and who hears of them.
//
// Every failure goes through SdifReportError: it is noted in the file's error list and handed to the
// callbacks that other externals may have installed for the whole process. Code that must not depend on
// those, nor end the process, puts a ReportScope around its calls: while it lives, everything reported on its
// thread goes to its receiver alone, also what no file handle belongs to (lost memory, a frame that can't be
// skipped).
#pragma once

#include "sdif/sdif.h"

#include <functional>

namespace sdif {

struct Report
{
    unsigned code;    // SdifErrorCode
    int level;        // SdifErrorLevel
    const char* text; // what failed, without the code's own message; lives for the call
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
