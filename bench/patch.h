// A running host with `tavo` boxes, and messages for them, for the measurements that go through a patch.
#pragma once

#include "bench/figures.h"
#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "host/src/control.h"

#include <max/max.h>

#include <string>
#include <vector>

/** Counts what leaves the boxes. */
struct Patch : host::Observer
{
    Patch()
    {
        host::start(*this);
        maxTavo_initClass();
        tavoClipboard_init();
        tavo_initClass();
        // A destructor would run too late, after JUCE's static objects are destroyed.
        callAfterMeasuring(&host::stop);
    }
    void output(t_object*, int, t_symbol*, long, const t_atom*) override { outputs++; }
    /** Only errors and warnings are printed: they may mean that something else is measured than intended. */
    void console(host::Line kind, t_object*, const std::string& text) override
    {
        if (kind != host::Line::Post) std::puts(text.c_str());
    }

    long outputs = 0;
};

inline Patch& patch()
{
    static Patch one;
    return one;
}

/** A message as a patch cord brings it. */
struct Message
{
    explicit Message(const char* text)
    {
        long ac = 0;
        t_atom* av = nullptr;
        atom_setparse(&ac, &av, text);
        selector = av->a_w.w_sym;
        atoms.assign(av + 1, av + ac);
        sysmem_freeptr(av);
    }
    void sendTo(t_object* box) { host::send(box, 0, selector, long(atoms.size()), atoms.data()); }

    t_symbol* selector;
    std::vector<t_atom> atoms;
};

inline t_object* makeBox(const char* name, const char* text)
{
    patch();
    return host::makeBox(name, text);
}

/** Sends a message, and waits for all that comes of it. */
inline void tell(t_object* box, const std::string& text)
{
    Message(text.c_str()).sendTo(box);
    host::settle();
}
