// How a program drives the host: what `patchrun` calls besides the interface that externals see.
//
// All functions are called on the main thread, the one that called `host::start`. Boxes live in one top
// patcher. Whatever leaves an outlet of a box of that patcher, and whatever reaches the console, is told to
// the observer, in the order in which it happened, from whatever thread (calls never overlap).
#pragma once

#include <atomic>
#include <functional>
#include <string>
#include <vector>

#include <max/max.h>

namespace host {

enum class Line
{
    Post,
    Warning,
    Error
};

struct Observer
{
    virtual ~Observer() = default;
    /** `outlet` counts from 0 from the left. The selector is "int", "float", "bang", "list" or a message's
        name. */
    virtual void output(t_object* box, int outlet, t_symbol* selector, long ac, const t_atom* av) = 0;
    /** `source` is NULL, or an object that may be no box. */
    virtual void console(Line kind, t_object* source, const std::string& text) = 0;
};

void start(Observer& observer);
/** Frees the boxes, runs the quit tasks, ends the threads. */
void stop();

// Time (idle.cpp, clocks.cpp, engine.cpp)

/** Does one line of a script: makes the call, then settles. When the host hangs, in the call (a lock that is
    never released, a thread that never ends) or after it, the thread report goes to the standard error
    stream, and the program ends with exit code 1. Only calls made through here are watched; the terminal may
    keep its user waiting. */
void perform(const std::function<void()>& line);
/** Real seconds that the host may take until it is idle. */
inline std::atomic<double> patience = 20;
/** Serves the queues until the host is idle; false when it isn't within `seconds` of real time. */
bool settle(double seconds = patience);
/** Lets scheduler time pass: every due clock and audio vector in the order of their times, idle before each.
    False when the host didn't become idle before one of them. */
bool pass(double ms);
/** What each thread waits for, a line each. */
std::vector<std::string> threadReport();
void startEngine(double samplerate, long vectorsize);
void stopEngine();
/** Calls on the scheduler thread and waits until the call is over. */
void onScheduler(const std::function<void()>& call);

// Boxes (patcher.cpp)

/** NULL when the host doesn't run. */
t_object* topPatcher();
/** Makes a box from its text, as typed into an object box; `varname` is the script's name for it. NULL, with
    an error on the console, when the class can't be found or its new routine answers nothing. */
t_object* makeBox(const std::string& varname, const std::string& text);
/** An object without a box, of a class that text languages may use; its external is loaded first. NULL with
    an error on the console. */
t_object* makeForScripts(const std::string& classname, const std::vector<t_atom>& arguments);
t_object* findBox(const std::string& varname);
void deleteBox(t_object* box);
/** Errors on the console when an inlet or outlet is missing. */
bool connect(t_object* from, int outlet, t_object* to, int inlet);
/** Sends a message to an inlet; without a method for it, an error on the console. */
void send(t_object* box, int inlet, t_symbol* selector, long ac, const t_atom* av);
/** The box's scripting name, or "" when the object is no box. */
std::string nameOf(t_object* x);
/** Saves all boxes and cords as a patch file, from which the patcher then has its path and name. */
bool savePatch(const std::string& path);
/** Adds the boxes and cords of a patch file, which is looked for on the search path. A box whose scripting
    name is taken gets the next free one ("a1"). */
bool openPatch(const std::string& path);

// Texts (atoms.cpp, json.cpp)

/** The atoms of a text, as typed into a box; false when a quote isn't closed. */
bool parseAtoms(const std::string& text, std::vector<t_atom>& atoms);
/** A text that reads back to the same atoms; atom arrays stand between "[" and "]". */
std::string textOf(long ac, const t_atom* av);
/** A dictionary as JSON to be read by people: floats are as short as `textOf` writes them. */
std::string textOf(const t_dictionary* d);

// Files and dialogs (files.cpp)

/** An error on the console when there is no such folder. */
void addSearchPath(const std::string& folder);
/** Answers the next dialog; without a path it is cancelled. */
void answerDialog(const std::string* path);
/** What the latest dialog asked: its kind, prompt, offered name and file types. */
std::string latestDialog();
/** Drops a file on the box; an error on the console when the box doesn't take it. */
void dropFile(t_object* box, const std::string& path);
/** Makes the external file of that name impossible to find. */
void hideExternal(const std::string& name);
/** Folders in which externals are looked for, and the list that says which file provides a class. */
void addExternalFolder(const std::string& folder);
/** Loads an external file by name; false, with an error on the console, when it can't be. */
bool loadExternal(const std::string& name);

}
