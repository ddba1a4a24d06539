// Test fixtures: a running host with the data class, whose console texts can be read.
#pragma once

#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "container/data/maxTavo.h"
#include "container/data/references.h"
#include "core/container/tracks.h"
#include "core/track/record.h"
#include "host/src/control.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

class RunningData : public testing::Test, host::Observer
{
protected:
    RunningData()
    {
        host::start(*this);
        maxTavo_initClass();
    }
    ~RunningData() override { host::stop(); }

    /** What was posted since the last call. */
    std::vector<std::string> takeConsole() { return std::exchange(lines, {}); }

    static void addTrack(MaxTavo* data, const char* name = nullptr)
    {
        tavoContainer_addTrack(&data->container, 0, tavoTrack_new(10, 1, 1, 0, false, false),
                               name ? gensym(name) : nullptr);
    }

private:
    void output(t_object*, int, t_symbol*, long, const t_atom*) override {}
    void console(host::Line, t_object*, const std::string& text) override { lines.push_back(text); }

    std::vector<std::string> lines;
};

/** A running host that also has `tavo` boxes. */
class RunningBoxes : public RunningData
{
protected:
    RunningBoxes()
    {
        tavoClipboard_init();
        tavo_initClass();
    }

    static void send(t_object* box, const std::string& text)
    {
        std::vector<t_atom> atoms;
        host::parseAtoms(text, atoms);
        host::send(box, 0, atoms[0].a_w.w_sym, long(atoms.size()) - 1, atoms.data() + 1);
    }
};

/** An object that refers to containers in own mode. */
struct User
{
    MaxTavo* data = nullptr;

    int own(const char* wanted, bool create = true)
    {
        std::lock_guard lock(maxTavo_registryMutex());
        name = wanted ? gensym(wanted) : nullptr;
        return maxTavo_refOwnUnlocked(&data, nullptr, &name, nullptr, true, create);
    }
    std::string chosen() const { return name ? name->s_name : ""; }

    t_symbol* name = nullptr;
};
