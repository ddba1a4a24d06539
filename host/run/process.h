// Runs each script in a process of its own. So no script finds anything that another has left, and one that
// crashes or hangs ends alone, after a report of the line at which it did.
#pragma once

#include <atomic>
#include <cstdio>
#include <functional>
#include <string>

/** Where a script and what comes out of it are printed: the program's standard output. In a script's process
    `stdout` leads to the error stream, so that traces which classes print never mix with it. */
std::FILE* transcript();

/** Says on the standard error stream what is wrong with a line of a file. */
void complain(const std::string& file, int line, const std::string& problem);

/** Calls `run` in a new process with the path of a fresh folder, which is removed afterwards. While it runs
    it keeps `line` up to date. Answers what `run` does, and false when the process ended otherwise. What ends
    it from outside, as an interrupt from the keyboard, ends the calling process, too. */
bool runApart(const std::string& file,
              const std::function<bool(const std::string& temporary, std::atomic<int>& line)>& run);
