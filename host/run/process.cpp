// The process that runs a script, and the one that waits for it.

#include "process.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <new>
#include <stdexcept>

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

/** A fresh folder, removed with all that is in it. */
struct TemporaryFolder
{
    TemporaryFolder()
    {
        std::string pattern = (fs::canonical(fs::temp_directory_path()) / "patchrun-XXXXXX").string();
        if (!mkdtemp(pattern.data())) throw std::runtime_error("can't make a temporary folder");
        path = pattern;
    }
    ~TemporaryFolder()
    {
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    std::string path;
};

/** What the new process tells the other one while it runs. */
struct Progress
{
    std::atomic<int> line = 0;
    std::atomic<bool> ended = false;
};

Progress& sharedProgress()
{
    static void* const shared =
        mmap(nullptr, sizeof(Progress), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) throw std::bad_alloc();
    return *new (shared) Progress;
}

constexpr int endings[] = {SIGINT, SIGTERM, SIGHUP}; // what asks a program from outside to end

/** As long as this object exists, signals that end a program are held back and passed on to the child process
    instead. So the child ends, and its folder is removed. */
class Signals
{
public:
    Signals()
    {
        sigemptyset(&waiting);
        sigaddset(&waiting, SIGCHLD);
        for (int signal : endings) sigaddset(&waiting, signal);
        sigprocmask(SIG_BLOCK, &waiting, &before);
    }
    ~Signals() { release(); }
    void release() const { sigprocmask(SIG_SETMASK, &before, nullptr); }

    /** How the child ended, as waitpid tells it. */
    int waitFor(pid_t child) const
    {
        int status = 0;
        for (int signal = 0; waitpid(child, &status, WNOHANG) == 0; sigwait(&waiting, &signal))
            if (std::ranges::find(endings, signal) != std::end(endings)) kill(child, signal);
        return status;
    }

private:
    sigset_t waiting, before;
};

std::FILE* firstOutput = stdout;

void divertStandardOutput()
{
    firstOutput = fdopen(dup(STDOUT_FILENO), "w");
    if (!firstOutput) throw std::runtime_error("can't print");
    dup2(STDERR_FILENO, STDOUT_FILENO);
}

}

std::FILE* transcript()
{
    return firstOutput;
}

void complain(const std::string& file, int line, const std::string& problem)
{
    std::fflush(transcript());
    std::fprintf(stderr, "%s:%d: %s\n", file.c_str(), line, problem.c_str());
}

bool runApart(const std::string& file,
              const std::function<bool(const std::string& temporary, std::atomic<int>& line)>& run)
{
    Progress& progress = sharedProgress();
    int status = 0;
    {
        const Signals signals;
        const TemporaryFolder temporary;
        std::fflush(stdout);
        const pid_t child = fork();
        if (child < 0) throw std::runtime_error("can't make a process");
        if (child == 0) {
            signals.release();
            divertStandardOutput();
            const bool good = run(temporary.path, progress.line);
            progress.ended = true;
            std::exit(good ? 0 : 1);
        }
        status = signals.waitFor(child);
    }
    const int signal = WIFSIGNALED(status) ? WTERMSIG(status) : 0;
    if (std::ranges::find(endings, signal) != std::end(endings)) std::raise(signal);
    if (signal)
        complain(file, progress.line, std::string("the program crashed: ") + strsignal(signal));
    else if (!progress.ended)
        complain(file, progress.line, "the program ended here");
    return WIFEXITED(status) && WEXITSTATUS(status) == 0;
}
