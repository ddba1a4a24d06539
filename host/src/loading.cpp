// Externals: finding the file that provides a class, and loading it once.
//
// A file is marked as tried before its entry point runs. So an entry point may ask for classes of any file, its own too,
// and a file that registers nothing isn't tried again. Entry points run on the main thread; another thread that needs one
// waits until the main thread serves its queue.

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <optional>
#include <set>
#include <sstream>

#include <dlfcn.h>

#include "internal.h"

namespace {

namespace fs = std::filesystem;

// the main thread's only
std::vector<fs::path> folders;
std::set<std::string> hidden;
std::set<std::string> tried;
std::set<std::string> loaded;

/** The lists stand beside the externals: a line for each class that isn't in the file of its name, "class file". */
constexpr const char* listName = "externals.txt";

bool isThere(const std::string& name)
{
    return !hidden.contains(name) && std::any_of(folders.begin(), folders.end(), [&](const fs::path& folder) {
        return fs::exists(folder / (name + ".so"));
    });
}

std::string listedFile(const std::string& classname)
{
    for (const fs::path& folder : folders) {
        std::ifstream list(folder / listName);
        for (std::string line; std::getline(list, line);) {
            std::istringstream words(line);
            std::string listed;
            std::string file;
            if (words >> listed >> file && listed == classname) return file;
        }
    }
    return {};
}

/** What kept the file from being loaded; empty when it is. */
std::string loadFile(const std::string& name)
{
    for (const fs::path& folder : folders) {
        const fs::path path = folder / (name + ".so");
        if (!fs::exists(path)) continue;
        void* library = dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL);
        if (!library) return dlerror();
        auto entry = reinterpret_cast<void (*)(void*)>(dlsym(library, "ext_main"));
        if (!entry) return "it has no entry point";
        loaded.insert(name);
        entry(nullptr);
        return {};
    }
    return "there is no such file";
}

/** Loads the file unless that was tried before. */
bool tryFile(const std::string& name)
{
    if (!isThere(name) || !tried.insert(name).second) return false;
    const host::TerminalOnly quiet;
    const std::string problem = loadFile(name);
    if (!problem.empty()) error("can't load the external %s: %s", name.c_str(), problem.c_str());
    return problem.empty();
}

/** Calls on the main thread and waits for the answer, in the host's own way, so that the main thread knows of it. */
bool onMainThread(const std::function<bool()>& call)
{
    if (systhread_ismainthread()) return call();
    t_systhread_mutex mutex;
    t_systhread_cond answered;
    systhread_mutex_new(&mutex, SYSTHREAD_MUTEX_NORMAL);
    systhread_cond_new(&answered, 0);
    std::optional<bool> answer;
    host::postToMain([&] {
        const bool result = call();
        systhread_mutex_lock(mutex);
        answer = result;
        systhread_cond_signal(answered);
        systhread_mutex_unlock(mutex);
    });
    systhread_mutex_lock(mutex);
    while (!answer) systhread_cond_wait(answered, mutex);
    systhread_mutex_unlock(mutex);
    systhread_cond_free(answered);
    systhread_mutex_free(mutex);
    return *answer;
}

}

bool host::loadForClass(const std::string& classname)
{
    return onMainThread([&] {
        if (classname.empty() || classname.find('/') != std::string::npos) return false;
        return tryFile(isThere(classname) ? classname : listedFile(classname));
    });
}

bool host::loadExternal(const std::string& name)
{
    if (loaded.contains(name)) return true;
    const std::string problem =
        isThere(name) ? loadFile((tried.insert(name), name)) : "there is no such file";
    if (!problem.empty()) error("can't load the external %s: %s", name.c_str(), problem.c_str());
    return problem.empty();
}

void host::hideExternal(const std::string& name)
{
    hidden.insert(name);
}

void host::addExternalFolder(const std::string& folder)
{
    folders.emplace_back(folder);
}
