// The console, and the observer to which everything is reported that a patch posts and sends.
//
// Lines and outputs reach the observer one at a time, in the order in which they happened, from whatever
// thread.

#include <cstdarg>
#include <cstdio>

#include "internal.h"

namespace {

// Formats the lines that objects post and hands them, along with the outputs of the top patcher's
// objects, to the observer. The posting functions all go through `host::console`, which falls back
// to stderr when no observer is set or the thread holds a `TerminalOnly`. `observerLock` is held
// during each call of the observer and isn't recursive, so an observer must not post from within
// its own methods.
std::mutex observerLock;
std::atomic<host::Observer*> theObserver = nullptr;
// A count rather than a flag, so `TerminalOnly` objects can be nested; other threads still reach
// the observer.
thread_local int terminalOnly = 0;

std::string formatted(const char* format, va_list arguments)
{
    va_list again;
    // Measuring uses up a list of arguments, and the second pass needs them again.
    va_copy(again, arguments);
    const int length = std::vsnprintf(nullptr, 0, format, again);
    va_end(again);
    if (length < 0) return format;
    // One more for the closing zero, which is cut off afterwards: "x=%d" with 5 needs 4 bytes and
    // yields 3.
    std::string text(length + 1, 0);
    std::vsnprintf(text.data(), text.size(), format, arguments);
    text.resize(length);
    return text;
}

void toTerminal(host::Line kind, const std::string& text)
{
    // In the order of the values of `Line`, which serve as the index.
    constexpr const char* prefixes[] = {"", "warning: ", "error: "};
    std::fprintf(stderr, "%s%s\n", prefixes[static_cast<int>(kind)], text.c_str());
}

}

void host::setObserver(Observer* observer)
{
    // Waits for a call in progress, so the former observer is no longer in use once this returns.
    std::lock_guard guard(observerLock);
    theObserver = observer;
}

void host::console(Line kind, t_object* source, const std::string& text)
{
    std::lock_guard guard(observerLock);
    if (theObserver && terminalOnly == 0)
        theObserver.load()->console(kind, source, text);
    else
        toTerminal(kind, text);
}

void host::observeOutput(const Outlet* outlet, t_symbol* selector, long ac, const t_atom* av)
{
    t_object* patcher = outlet->owner->o_host->patcher;
    // A quick way out without the lock. Outputs inside subpatchers aren't reported.
    if (!theObserver.load(std::memory_order_relaxed) || !patcher || patcher != topPatcher()) return;
    std::lock_guard guard(observerLock);
    // Asked again, as the observer may have been removed before the lock was taken.
    if (theObserver) theObserver.load()->output(outlet->owner, numberOf(outlet), selector, ac, av);
}

host::TerminalOnly::TerminalOnly()
{
    ++terminalOnly;
}

host::TerminalOnly::~TerminalOnly()
{
    --terminalOnly;
}

// Expects the last named parameter to be called `format`, and declares a variable, so it fits only
// once in a function.
#define HOST_LINE(kind, source)                                                                              \
    va_list arguments;                                                                                       \
    va_start(arguments, format);                                                                             \
    host::console(host::Line::kind, source, formatted(format, arguments));                                   \
    va_end(arguments)

void post(const char* format, ...)
{
    HOST_LINE(Post, nullptr);
}

void error(const char* format, ...)
{
    HOST_LINE(Error, nullptr);
}

void object_post(t_object* x, const char* format, ...)
{
    HOST_LINE(Post, x);
}

void object_warn(t_object* x, const char* format, ...)
{
    HOST_LINE(Warning, x);
}

void object_error(t_object* x, const char* format, ...)
{
    HOST_LINE(Error, x);
}

void object_bug(t_object* x, const char* format, ...)
{
    HOST_LINE(Error, x);
}
