// A running host with an `itavo` box of 100 by 100 pixels on one track, and a patch that answers it.
#pragma once

#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "editors/container/editorContainer.h"
#include "gui/box/itavo.h"
#include "gui/box/itavoClass.h"
#include "gui/bridge/editorHost.h"
#include "host/src/control.h"
#include "host/src/screen.h"

#include <gtest/gtest.h>
#include <max/max.h>

// Starts a host for each test, registers the classes and builds a small patch: a data object, a
// box that shows it, and a receiver on the first outlet of the box. Messages go in through tell(),
// what the box sends out arrives at answer, and lines of the console are collected in posted. The
// destructor undoes this by dropping answer and then stopping the host.
class RunningBox : public testing::Test, host::Observer
{
protected:
    RunningBox()
    {
        // Comes first, as the classes and objects below are made in the running host.
        host::start(*this);
        maxTavo_initClass();
        tavoClipboard_init();
        tavo_initClass();
        itavo_initClass();
        data = host::makeBox("data", "tavo shown");
        tell(data, "addtrack level 100000");
        tell(data, "track level append 0.5 0.5 0.5");
        // The name shown, which the data object has too, links the box to its data.
        box = host::makeBox("box", "itavo shown @patching_rect 0 0 102 102");
        host::connect(box, 0, makeReceiver(), 0);
        for (const char* text : {"visiblecomponents none", "view 1 thickness 9", "view 1 bounds -1 1"})
            tell(box, text);
    }
    ~RunningBox() override
    {
        // Being static, answer would outlive the test, and it may refer to locals of a test body
        // that has already ended.
        answer = nullptr;
        host::stop();
    }

    static void tell(t_object* receiver, const std::string& text)
    {
        std::vector<t_atom> atoms;
        host::parseAtoms(text, atoms);
        // The first word is the selector and the rest are arguments: "view 1 bounds -1 1" sends
        // view with four atoms. So the text must start with a word.
        host::send(receiver, 0, atoms[0].a_w.w_sym, long(atoms.size()) - 1, atoms.data() + 1);
        host::settle();
    }
    ITavo* x() const { return reinterpret_cast<ITavo*>(box); }
    TavoContainer* container() const { return tavoObj_container(reinterpret_cast<TavoObj*>(data)); }
    TavoTrack* track(int buffer = 0) const { return tavoContainer_getTrack(container(), buffer, 0); }
    /** Whether the line runs through this value in the middle of the picture. */
    bool showsValue(double value) const
    {
        host::paint(box);
        // Values from 1 to -1 run from row 1 down to row 101, so 0.5 is at 51 - 25 = 26. This
        // holds only for the bounds set in the constructor.
        return host::colourAt(box, {50, 51 - 50 * value})->at(0) == 0;
    }

    t_object* data;
    t_object* box;
    // Static because the method of the receiver is a plain function, which cannot reach the
    // fixture.
    static inline std::function<void(t_symbol* selector, std::span<t_atom> atoms)> answer;
    std::vector<std::string> posted;

private:
    /** A box that hands what it gets to `answer`. */
    static t_object* makeReceiver()
    {
        // Static so that make, a lambda without captures, can use it. It is set anew for each
        // fixture.
        static t_class* c;
        const auto make = +[](t_symbol*, long, t_atom*) { return object_alloc(c); };
        const auto hear = +[](t_object*, t_symbol* selector, long ac, t_atom* av) {
            if (answer) answer(selector, {av, size_t(ac)});
        };
        c = class_new("receiver", asMethod(make), nullptr, sizeof(t_object), nullptr, A_GIMME, 0);
        // Under "anything", one method gets messages of whatever selector along with all their
        // arguments.
        class_addmethod(c, asMethod(hear), "anything", A_GIMME, 0);
        class_register(gensym("box"), c);
        return host::makeBox("receiver", "receiver");
    }

    void output(t_object*, int, t_symbol*, long, const t_atom*) override {}
    void console(host::Line, t_object*, const std::string& text) override { posted.push_back(text); }
};
