// A running host with the classes of the folder objects/, for tests and benchmarks.
#pragma once

#include "container/box/instances.h"
#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "core/container/record.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "host/src/control.h"
#include "objects/classes.h"

#include <functional>
#include <string>
#include <vector>

// Runs a host for the lifetime of a test, with the classes registered and a container box "c" in
// place. Tests make boxes from text and send them messages, which are parsed into atoms on the
// way. What comes back reaches the test through the host's observer calls: outputs go to the
// function in onOutput, if there is one, and console lines gather in posted. The classes must be
// registered before the first box is made from them.
class Patch : host::Observer
{
public:
    Patch()
    {
        host::start(*this);
        maxTavo_initClass();
        tavoClipboard_init();
        tavo_initGlobals();
        tavo_initClass();
        tavotrack_initClass();
        tavorecord_initClasses();
        tavoplay_initClasses();
        tavojavascript_initClass();
        tavotrackjavascript_initClass();
        container = box("tavo c");
        // Tests that compare the console with an empty list count only what comes after the setup.
        posted.clear();
    }
    ~Patch() override
    {
        // The function often refers to local variables of a test body, which have gone by now, so
        // it must not be called while the host stops.
        onOutput = {};
        host::stop();
    }

    t_object* box(const std::string& text) { return host::makeBox("box" + std::to_string(boxes++), text); }

    static std::vector<t_atom> atomsOf(const std::string& text)
    {
        std::vector<t_atom> atoms;
        host::parseAtoms(text, atoms);
        return atoms;
    }
    static void send(t_object* to, const std::vector<t_atom>& message)
    {
        // The first atom is the selector and has to be a symbol; the others are its arguments. An
        // empty text has no first atom and must not be sent.
        host::send(to, 0, message[0].a_w.w_sym, long(message.size()) - 1, message.data() + 1);
    }
    static void send(t_object* to, const std::string& text) { send(to, atomsOf(text)); }

    TavoContainer* content() const { return tavoObj_container(reinterpret_cast<TavoObj*>(container)); }
    TavoTrack* track(int index = 0) const { return tavoContainer_getTrack(content(), 0, index); }

    /** Adds a track of single values to the container "c", full of value(frame). */
    void addSound(const std::string& name, int frames, double rate, const std::function<double(int)>& value)
    {
        send(container,
             "addtrack " + name + " " + std::to_string(frames) + " @samplerate " + std::to_string(rate));
        TavoTrack* sound = tavoContainer_getTrackByName(content(), 0, gensym(name.c_str()));
        tavoTrack_appendFrames(sound, frames);
        for (int i = 0; i < frames; i++) sound->data[i] = float(value(i));
        tavoTrack_changed(sound);
    }

    t_object* container;
    std::vector<std::string> posted;
    std::function<void(t_object* box, int outlet, const t_atom* av)> onOutput;

private:
    void output(t_object* from, int outlet, t_symbol*, long, const t_atom* av) override
    {
        if (onOutput) onOutput(from, outlet, av);
    }
    void console(host::Line, t_object*, const std::string& text) override { posted.push_back(text); }

    int boxes = 0;
};

/** Runs a perform routine on the calling thread, for one vector of one channel. */
inline void performOnce(t_perfroutine64 routine, t_object* box, std::vector<double>& samples)
{
    // Input and output are the same memory, so what the routine writes replaces the samples it was
    // given.
    double* channels[] = {samples.data()};
    routine(box, nullptr, channels, 1, channels, 1, long(samples.size()), 0, nullptr);
}
