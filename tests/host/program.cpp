// patchrun as its user meets it: what it prints, what it writes into a script, and how it ends.

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// Each test works in a folder that is made before it and removed with everything in it afterwards.
// patchrun is started there as a process of its own, through the shell.
class Program : public testing::Test
{
protected:
    Program() { fs::create_directory(folder); }
    ~Program() override { fs::remove_all(folder); }

    /** Runs patchrun with the script on its standard input, too; `output` gets what it says on both
        streams. */
    int run(const std::string& arguments, const std::string& script, const std::string& starter = "")
    {
        // The stream is a temporary that closes at the end of this line, so the script is complete
        // on disk before the program starts.
        std::ofstream(folder / "script.txt") << script;
        return runAgain(arguments, starter);
    }

    // Leaves the script as it is, so a second run works on what an --update has written. The
    // starter goes right before the program and therefore has to end with a space.
    int runAgain(const std::string& arguments, const std::string& starter = "")
    {
        // Two steps up from the test program itself: from build/tests/name this finds
        // build/patchrun. The link in /proc exists on Linux.
        const fs::path program = fs::read_symlink("/proc/self/exe").parent_path().parent_path() / "patchrun";
        const std::string command = "cd " + folder.string() + " && " + starter + program.string() + " " +
                                    arguments + " < script.txt > output.txt 2>&1";
        const int status = std::system(command.c_str());
        output = read("output.txt");
        return WEXITSTATUS(status);
    }

    // A file that can't be opened gives an empty string, so a missing file looks like an empty
    // one.
    std::string read(const char* name) const
    {
        std::ifstream file(folder / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const fs::path folder = fs::temp_directory_path() / ("program-" + std::to_string(getpid()));
    std::string output;
};

}

TEST_F(Program, PrintsTheScriptWithWhatReallyCameOut)
{
    // The recorded line "b nonsense" gives way to the error that really came. Comments and empty
    // lines are printed as they stand.
    EXPECT_EQ(run("script.txt", "# first\nb = buffer~ x\n\nb foo\n  b nonsense\n.samples b\n"), 0);
    EXPECT_EQ(
        output,
        "# first\nb = buffer~ x\n\nb foo\n  error b: doesn't understand \"foo\"\n.samples b\n  b.samples\n");
}

TEST_F(Program, TracesOfClassesGoToTheErrorStream)
{
    // The shell gets the program as $0 and its arguments as $@. Its inner redirection wins over
    // the 2>&1 of runAgain, which parts the two streams.
    EXPECT_EQ(run("script.txt", ".load host.tracing\n", R"(sh -c '"$0" "$@" 2> errors.txt' )"), 0);
    EXPECT_EQ(output, ".load host.tracing\n");
    EXPECT_EQ(read("errors.txt"), "a trace\n");
}

TEST_F(Program, CheckShowsDifferencesAndUpdateRemovesThem)
{
    // The script mixes what has to differ with what has to pass. "old" and "more" are lines too
    // many, and 1 isn't the float 1., but 0.10000001 is accepted as it stands, and "..." matches
    // any error text.
    const std::string script =
        "b = buffer~ x\n.samples b = 1 0.1 \n  old\n.samples b  \n  b.samples 1. 0.10000001\n"
        "b foo\n  error b: ...\n  more\n.samples b 0 1\n  b.samples 1\n";
    EXPECT_EQ(run("--check script.txt", script), 1);
    EXPECT_EQ(output, "script.txt:2: .samples b = 1 0.1 \n-   old\n"
                      "script.txt:6: b foo\n    error b: ...\n-   more\n"
                      "script.txt:9: .samples b 0 1\n-   b.samples 1\n+   b.samples 1.\n");
    // --check only tells and must not write.
    EXPECT_EQ(read("script.txt"), script);

    EXPECT_EQ(runAgain("--update script.txt"), 0);
    const std::string updated =
        "b = buffer~ x\n.samples b = 1 0.1 \n.samples b  \n  b.samples 1. 0.10000001\n"
        "b foo\n  error b: ...\n.samples b 0 1\n  b.samples 1.\n";
    EXPECT_EQ(read("script.txt"), updated);
    EXPECT_EQ(runAgain("--check script.txt"), 0);
    EXPECT_EQ(output, "");
    // A second update finds nothing to do and leaves the file the same, including the spaces at
    // the ends of lines.
    EXPECT_EQ(runAgain("--update script.txt"), 0);
    EXPECT_EQ(read("script.txt"), updated);
}

TEST_F(Program, MalformedLinesAreToldAndTheRestRuns)
{
    const char* malformed[] = {"a",           "a =",        "a \"open",  "a: 5",     "a:x 5",  "a:-1 5",
                               "post = sig~", "a:1 = sig~", "a -> b c",  "a -> 5",   "9a 5",   ".nosuchword",
                               ".run",        ".run soon",  ".dsp fast", ".run 1 2", "delete", "delete a b",
                               ".get a",      ".samples",   "a.b 5",     "= 5",      "\"a\" 5"};
    std::string script;
    for (const char* line : malformed) script += std::string(line) + "\n  kept\n";
    script += "b = sig~\nb foo\n";

    EXPECT_EQ(run("--check script.txt", script), 1);
    for (size_t i = 0; i < std::size(malformed); i++)
        EXPECT_NE(output.find("script.txt:" + std::to_string(2 * i + 1) + ": "), std::string::npos)
            << malformed[i];
    EXPECT_TRUE(output.ends_with(": b foo\n+   error b: doesn't understand \"foo\"\n")) << output;
    // Still 1, because the malformed lines stay in the script. What is recorded below them is
    // kept, and only the error of "b foo" is added.
    EXPECT_EQ(runAgain("--update script.txt"), 1);
    EXPECT_EQ(read("script.txt"), script + "  error b: doesn't understand \"foo\"\n");
}

TEST_F(Program, ReadsTheTerminalWithoutAFile)
{
    EXPECT_EQ(run("", "b = buffer~ x\nb foo\n  pasted\n.nix\n.samples b\n"), 1);
    EXPECT_EQ(output, "  error b: doesn't understand \"foo\"\n"
                      "terminal:4: the host knows no word \".nix\"\n  b.samples\n");
}

TEST_F(Program, UnreadableFilesAndUnknownOptionsEndWithAnError)
{
    EXPECT_EQ(run("--check nothing.txt script.txt", "b = sig~\n"), 1);
    // The script that can be read has no differences and prints nothing, but the missing file
    // alone makes the run end with 1.
    EXPECT_EQ(output, "nothing.txt: can't be read\n");
    EXPECT_EQ(runAgain("--nonsense"), 1);
}

TEST_F(Program, AnInterruptEndsTheWholeRunAndLeavesNoFolder)
{
    const fs::path temporary = folder / "temporary";
    fs::create_directory(temporary);
    // The program started by the shell inherits this, so any folder it leaves behind turns up
    // where the test can see it.
    setenv("TMPDIR", temporary.c_str(), 1);
    // The run is far longer than the second after which timeout sends the interrupt, so it arrives
    // during the first of the two scripts.
    run("script.txt script.txt", ".dsp 48000 1\n.run 1e9\n", "timeout -s INT 1 ");
    // Later tests ask for the temporary folder again, and this one is removed with the fixture.
    unsetenv("TMPDIR");
    EXPECT_EQ(output.find(".run"), output.rfind(".run")) << "the second script doesn't begin";
    EXPECT_TRUE(fs::is_empty(temporary));
}
