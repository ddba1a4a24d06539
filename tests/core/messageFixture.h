// Tracks and messages as texts, for tests that are tables: what a patch would send, and what comes out.
#pragma once

#include "core/vocabulary/attrKeywords.h"
#include "core/vocabulary/edit.h"
#include "core/vocabulary/read.h"
#include "host/src/control.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

inline std::vector<t_atom> atomsOf(const std::string& text)
{
    std::vector<t_atom> atoms;
    host::parseAtoms(text, atoms);
    return atoms;
}

/** A track by its attributes, "@maxsize 8 @timetagged 1", with frames appended from a second text. */
inline TestTrack trackOf(const std::string& attributes, const std::string& frames = "")
{
    TavoTrackAttrs set;
    tavoTrackAttrs_init(&set);
    const std::vector<t_atom> atoms = atomsOf(attributes);
    tavoTrackAttrs_parseArgs(&set, gensym("test"), int(atoms.size()), atoms.data());
    TestTrack track(tavoTrack_newFromAttrs(&set));
    tavoTrackAttrs_deinit(&set);
    const std::vector<t_atom> content = atomsOf(frames);
    tavoTrackMsg_append(track.get(), TavoAll, TavoAll, int(content.size()), content.data());
    return track;
}

/** Runs an edit message: its name and arguments. */
inline void send(const TestTrack& track, const std::string& message)
{
    const std::vector<t_atom> atoms = atomsOf(message);
    const int id = tavoTrackMsg_lookupId(atom_getsym(&atoms[0]));
    ASSERT_GT(id, 0) << message;
    tavoTrackMsg_dispatch(track.get(), id, int(atoms.size()) - 1, atoms.data() + 1);
}

/** All frames, "time values label / time values label …". */
inline std::string framesOf(const TestTrack& track)
{
    std::string text;
    for (int i = 0; i < track->size; ++i) {
        std::vector<t_atom> atoms(size_t(tavoTrack_getAtomsPerFrame(track.get(), TavoAll, TavoAll)));
        const int count = tavoTrackMsg_frameToAtoms(track.get(), i, TavoAll, TavoAll, atoms.data());
        text += (i ? " / " : "") + host::textOf(count, atoms.data());
    }
    return text;
}

/** A box with two outlets. All that leaves them, and all that reaches the console, becomes lines of text. The
    left one leads back into the box. */
class Outlets : public host::Observer
{
public:
    static Outlets& get()
    {
        Outlets& outlets = theOutlets();
        outlets.lines.clear();
        return outlets;
    }

    void* left = nullptr;
    void* right = nullptr;
    t_object* box = nullptr;
    std::vector<std::string> lines;
    std::function<void()> answer; // to the next message that comes back

private:
    Outlets()
    {
        host::start(*this);
        t_class* boxClass = class_new("outlets", reinterpret_cast<method>(reinterpret_cast<void (*)()>(make)),
                                      nullptr, sizeof(t_object), nullptr, 0);
        theClass() = boxClass;
        for (const char* message : {"anything", "list"})
            class_addmethod(boxClass, reinterpret_cast<method>(reinterpret_cast<void (*)()>(receive)),
                            message, A_GIMME, 0);
        class_register(gensym("box"), boxClass);
        box = host::makeBox("box", "outlets");
        right = outlet_new(box, nullptr);
        left = outlet_new(box, nullptr);
        host::connect(box, 0, box, 0);
    }

    /** Says what it got only after the answer, which must not have changed it. */
    static void receive(t_object*, t_symbol*, long ac, t_atom* av)
    {
        Outlets& outlets = theOutlets();
        if (!outlets.answer) return;
        std::exchange(outlets.answer, nullptr)();
        outlets.lines.push_back("received " + host::textOf(ac, av));
    }

    static Outlets& theOutlets()
    {
        static Outlets outlets;
        return outlets;
    }

    static void* make() { return object_alloc(theClass()); }

    static t_class*& theClass()
    {
        static t_class* boxClass;
        return boxClass;
    }

    void output(t_object*, int outlet, t_symbol* selector, long ac, const t_atom* av) override
    {
        const std::string name = selector == gensym("list") ? "" : std::string(selector->s_name) + " ";
        lines.push_back((outlet ? "right: " : "") + name + host::textOf(ac, av));
    }

    void console(host::Line, t_object*, const std::string& text) override { lines.push_back(text); }
};
