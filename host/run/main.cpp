// patchrun: runs patch scripts, checks them, or writes into them what comes out.

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include <unistd.h>

#include "compare.h"
#include "process.h"
#include "session.h"

namespace fs = std::filesystem;

namespace {

// main prints this for an unknown option and for an option without a file. Running without any
// arguments is no error: it reads from the terminal.
constexpr const char* usage = "usage: patchrun [--check | --update] [FILE…]\n"
                              "  FILE            prints the script with what comes out\n"
                              "  --check FILE…   compares that with what the script says\n"
                              "  --update FILE…  writes what comes out into the script\n"
                              "  without a file  reads lines from the terminal\n";

constexpr const char* greeting =
    "docs/patch-scripts.md explains the lines to type; control-D ends the run.\n";

// Print compares nothing. Check and Update both compare, but only Check counts a difference as a
// failure; Update puts it into the script.
enum class Mode
{
    Print,
    Check,
    Update
};

/** Adds the folders in which externals and files are looked for. */
void addFolders(const fs::path& scripts)
{
    // The externals stand beside the program itself, so they are found from any working directory.
    host::addExternalFolder(fs::read_symlink("/proc/self/exe").parent_path() / "externals");
    if (!scripts.empty()) host::addSearchPath(scripts);
}

void printIndented(const std::vector<std::string>& lines)
{
    // The indent of two spaces marks output; runLinesOfTerminal relies on it to skip such lines
    // when a script is pasted.
    for (const std::string& line : lines) std::fprintf(transcript(), "  %s\n", line.c_str());
    std::fflush(transcript());
}

/** Runs the lines of one script, as a mode wants it. */
class ScriptRun
{
public:
    // `current` is the counter that runApart hands over. The waiting process reads it when this
    // one has crashed, so it is a reference and not a copy.
    ScriptRun(std::string name, Mode runMode, std::atomic<int>& current)
        : file(std::move(name)), mode(runMode), currentLine(current)
    {}

    /** Runs all lines of a script; false when something was wrong. */
    bool operator()(const std::string& text, const std::string& temporary)
    {
        std::vector<ScriptLine> lines = readScript(text);
        {
            // The inner block ends the session before anything is written. A crash while the
            // session closes therefore leaves the script untouched.
            Session session(temporary);
            // A bare name such as "a.txt" has an empty parent path, which addFolders would take
            // for "no folder"; made absolute first, it gives the working directory.
            addFolders(fs::absolute(file).parent_path());
            for (ScriptLine& line : lines) runLine(session, line);
        }
        if (mode == Mode::Update && differs) write(writeScript(lines));
        return good;
    }

private:
    void runLine(Session& session, ScriptLine& line)
    {
        // This must come before the line is performed, or a crash would be reported at the line
        // before.
        currentLine = line.number;
        if (mode == Mode::Print) {
            std::fprintf(transcript(), "%s\n", line.text.c_str());
            std::fflush(transcript()); // the line may be the one that hangs
        }
        // A malformed line fails the run but doesn't stop it: the next lines are still performed,
        // and the expected lines of this one stay as they are.
        try {
            const std::vector<std::string> shown = session.perform(line.text);
            if (mode == Mode::Print)
                printIndented(shown);
            else
                compareWith(shown, line);
        } catch (const Malformed& malformed) {
            complain(file, line.number, malformed.what());
            good = false;
        }
    }

    void compareWith(const std::vector<std::string>& shown, ScriptLine& line)
    {
        const std::vector<Difference> differences = compare(line.expected, shown);
        const bool same = std::ranges::all_of(differences, [](const Difference& d) { return d.sign == ' '; });
        if (same) return;
        differs = true;
        if (mode == Mode::Check) {
            good = false;
            std::fprintf(transcript(), "%s:%d: %s\n", file.c_str(), line.number, line.text.c_str());
            for (const Difference& d : differences)
                std::fprintf(transcript(), "%c   %s\n", d.sign, d.text.c_str());
            std::fflush(transcript());
        } else {
            // Lines with ' ' keep the wording of the script, so its "..." survives an update. With
            // "a" and "b..." expected and "b1" and "c" shown, "a" is dropped, "b..." stays and "c"
            // is added.
            line.expected.clear();
            for (const Difference& d : differences)
                if (d.sign != '-') line.expected.push_back(d.text);
        }
    }

    void write(const std::string& text)
    {
        // The text goes into a neighbouring file that then takes the place of the script, so a
        // failed write doesn't leave half a script.
        const std::string part = file + ".part";
        std::ofstream stream(part, std::ios::binary);
        stream << text;
        // Closing writes out what is still buffered; only after it does the state of the stream
        // tell whether everything arrived.
        stream.close();
        std::error_code failed;
        if (stream) fs::rename(part, file, failed);
        if (stream && !failed) return;
        complain(file, 0, "can't be written");
        good = false;
    }

    const std::string file;
    const Mode mode;
    std::atomic<int>& currentLine;
    bool good = true;
    // Set in Check and in Update, but only Update reads it, to leave a matching script unwritten.
    bool differs = false;
};

bool runFile(const std::string& file, Mode mode)
{
    std::ifstream stream(file, std::ios::binary);
    std::stringstream text;
    if (stream.peek() != EOF) text << stream.rdbuf();
    if (!stream.is_open() || stream.bad() || fs::is_directory(file)) {
        std::fprintf(stderr, "%s: can't be read\n", file.c_str());
        return false;
    }

    // The lambda runs in the new process, on its copy of the text. Only its result and `line` get
    // back to this one.
    return runApart(file, [&](const std::string& temporary, std::atomic<int>& line) {
        return ScriptRun(file, mode, line)(text.str(), temporary);
    });
}

/** Whether all lines were well-formed. */
bool runLinesOfTerminal(const std::string& temporary, std::atomic<int>& number)
{
    Session session(temporary);
    addFolders({});
    const bool prompts = isatty(STDIN_FILENO);
    if (prompts) std::fprintf(transcript(), "%s", greeting);
    bool good = true;
    std::string line;
    // The number goes up for skipped lines, too, and is set before the line is read, so complaints
    // name the line as counted in the input.
    for (number = 1;; ++number) {
        if (prompts) std::fprintf(transcript(), "> ");
        std::fflush(transcript());
        if (!std::getline(std::cin, line)) break;
        if (line.starts_with("  ")) continue; // a pasted script brings along what came out
        try {
            printIndented(session.perform(line));
        } catch (const Malformed& malformed) {
            complain("terminal", number, malformed.what());
            good = false;
        }
    }
    if (prompts) std::fprintf(transcript(), "\n");
    return good;
}

}

int main(int count, char** arguments)
{
    std::vector<std::string> files(arguments + 1, arguments + count);
    Mode mode = Mode::Print;
    if (!files.empty() && files[0].starts_with("--")) {
        // An unknown option becomes Update here for a moment; the test of `known` ends the program
        // before the mode is used.
        mode = files[0] == "--check" ? Mode::Check : Mode::Update;
        const bool known = files[0] == "--check" || files[0] == "--update";
        if (!known || files.size() < 2) {
            std::fputs(usage, stderr);
            return 1;
        }
        files.erase(files.begin());
    }
    if (files.empty()) return runApart("terminal", &runLinesOfTerminal) ? 0 : 1;

    bool good = true;
    // runFile stands on the left of && so that the remaining files still run after one has failed.
    for (const std::string& file : files) good = runFile(file, mode) && good;
    return good ? 0 : 1;
}
