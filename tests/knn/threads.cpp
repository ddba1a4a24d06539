// The built externals, in a host: queries on another thread while the main thread replaces and removes the
// tracks that are searched. The sanitizers see most of what can go wrong here.

#include "host/src/control.h"

#include <gtest/gtest.h>
#include <max/max.h>

#include <atomic>
#include <filesystem>
#include <thread>

namespace {

class KnnThreads : public testing::Test, host::Observer
{
protected:
    KnnThreads()
    {
        host::start(*this);
        host::addExternalFolder(std::filesystem::read_symlink("/proc/self/exe").parent_path() /
                                "../externals");
    }
    ~KnnThreads() override { host::stop(); }

    static void send(t_object* box, const std::string& text)
    {
        std::vector<t_atom> atoms;
        host::parseAtoms(text, atoms);
        object_method_typed(box, atom_getsym(&atoms[0]), std::ssize(atoms) - 1, atoms.data() + 1, nullptr);
    }

    void output(t_object* box, int outlet, t_symbol*, long, const t_atom* av) override
    {
        if (box != knn || outlet != 0) return;
        found++;
        EXPECT_EQ(atom_getlong(av), 2);
    }
    void console(host::Line, t_object*, const std::string&) override {}

    t_object* container = nullptr;
    t_object* knn = nullptr;
    std::atomic<int> found = 0;
};

}

TEST_F(KnnThreads, QueriesGoOnWhileTracksAreReplacedAndRemoved)
{
    host::perform([&] {
        container = host::makeBox("c", "tavo points");
        knn = host::makeBox("n", "tavo.knn points p");
    });
    std::jthread asking([&](std::stop_token stop) {
        while (!stop.stop_requested()) send(knn, "list 29");
    });
    for (int round = 0; round < 50; round++) {
        host::perform([&] {
            for (const char* message : {"addtrack p 8", "track p append 10 20 30 40", "track p maxsize 100"})
                send(container, message);
        });
        for (const int before = found; found == before;) std::this_thread::yield();
        host::perform([&] { send(container, "removetrack p"); });
    }
}
