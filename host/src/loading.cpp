// Externals: finding the file that provides a class, and loading it once.
//
// A file is marked as tried before its entry point runs. So an entry point may ask for classes of any file,
// its own too, and a file that registers nothing isn't tried again. Entry points run on the main thread;
// another thread that needs one waits until the main thread serves its queue.

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include <dlfcn.h>

#include "work.h"

namespace {

namespace fs = std::filesystem;

// the main thread's only
std::vector<fs::path> folders;
std::set<std::string> hidden;
std::set<std::string> tried;
std::set<std::string> loaded;

/** The lists stand beside the externals: a line for each class that isn't in the file of its name, "class
    file". */
constexpr const char* listName = "externals.txt";

/** The external file of that name; an empty path when there is none, or it is hidden. */
fs::path externalFile(const std::string& name)
{
    for (const fs::path& folder : folders) {
        const fs::path file = folder / (name + ".so");
        std::error_code ignored;
        if (fs::exists(file, ignored) && !hidden.contains(name)) return file;
    }
    return {};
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
    const fs::path file = externalFile(name);
    if (file.empty()) return "there is no such file";
    tried.insert(name);
    void* library = dlopen(file.c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!library) return dlerror();
    auto entry = reinterpret_cast<void (*)(void*)>(dlsym(library, "ext_main"));
    if (!entry) return "it has no entry point";
    loaded.insert(name);
    entry(nullptr);
    return {};
}

/** False, with an error on the console, when it can't be loaded. */
bool load(const std::string& name)
{
    const std::string problem = loadFile(name);
    if (!problem.empty()) error("can't load the external %s: %s", name.c_str(), problem.c_str());
    return problem.empty();
}

}

void host::loadForClass(const std::string& classname)
{
    if (classname.empty() || classname.find('/') != std::string::npos) return;
    onMain([&] {
        const std::string file = externalFile(classname).empty() ? listedFile(classname) : classname;
        const TerminalOnly quiet;
        if (!tried.contains(file) && !externalFile(file).empty()) load(file);
    });
}

bool host::loadExternal(const std::string& name)
{
    return loaded.contains(name) || load(name);
}

void host::hideExternal(const std::string& name)
{
    hidden.insert(name);
}

void host::addExternalFolder(const std::string& folder)
{
    folders.emplace_back(folder);
}
