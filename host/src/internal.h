// What the files of the host library share: the record behind every object, and how messages travel.
//
// An object's `o_host` points to its `hostrecord`, made by object_alloc and freed with the object. The set of live
// objects decides whether a pointer is an object; nothing is ever probed.
#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include <max/max.h>

#include "control.h"

/** One registered method: the function, and the types of the arguments that it takes. */
struct MethodEntry
{
    method function = nullptr;
    std::vector<short> types;
};

struct maxclass
{
    t_object header; // a class answers object calls, too
    t_symbol* name = nullptr;
    t_symbol* nameSpace = nullptr;
    method newRoutine = nullptr;
    method freeRoutine = nullptr;
    long size = 0;
    std::vector<short> newTypes;
    long flags = 0;
    bool audio = false;
    bool parameter = false;
    std::unordered_map<t_symbol*, MethodEntry> methods;
    std::vector<t_object*> attributes; // in the order in which they were added
    std::unordered_map<t_symbol*, t_object*> attributeByName;
};

/** A cord's end: the inlet of an object, counted from 0 from the left. */
struct Inlet
{
    t_object* object = nullptr;
    int number = 0;
};

struct Outlet
{
    t_object* owner = nullptr;
    t_symbol* type = nullptr; // the only message it sends; NULL for any
    std::vector<Inlet> cords; // served from right to left
};

/** What the host keeps about an object. Guarded by the locks of the files that own the parts. */
struct hostrecord
{
    std::vector<std::unique_ptr<Outlet>> outlets; // in the order of making, so the last stands leftmost
    std::vector<t_object*> proxies;               // further inlets, in the order of making
    long currentInlet = 0;                        // while a message is delivered
    long signalInlets = -1;                       // -1: no audio object
    std::vector<t_object*> attributes;            // the object's own, added at run time
    std::map<t_symbol*, t_object*> obex;
    std::vector<t_object*> clients; // who is attached to this object
    std::vector<t_object*> attachedTo;
    t_symbol* registeredSpace = nullptr;
    t_symbol* registeredName = nullptr;
    t_object* patcher = nullptr;   // for boxes
    t_symbol* varname = nullptr;   // for boxes: the scripting name
    std::string text;              // for boxes: as typed
    std::function<void()> cleanUp; // host-side data of a class of the host's own, freed last

    // Tells an object from a later one at the same address.
    static inline std::atomic<uint64_t> made = 0;
    const uint64_t serial = ++made;
};

namespace host {

// objects.cpp, classes.cpp, messages.cpp

bool isLive(const void* x);
/** The method for a selector, "anything" where there is none; NULL when there is neither. */
const MethodEntry* findMethod(const t_class* c, t_symbol* selector);
/** Calls a method with the arguments converted to its types. */
void* callMethod(t_object* x, const MethodEntry& entry, t_symbol* selector, long ac, const t_atom* av,
                 t_atom* result);
/** Delivers a message as from a cord: the method of its name, else an attribute ("name value …", "getname"), else
    "anything". False when the object has none of them. */
bool deliver(t_object* x, int inlet, t_symbol* selector, long ac, const t_atom* av);
/** Registers the host's own classes; each file that has some has a function of this kind. */
void registerBuffers();
void registerSignals();
void registerLists();
void registerPatcher();
void registerAttributes();

// console.cpp

Observer* observer();
void console(Line kind, t_object* source, const std::string& text);

// loading.cpp

/** Loads the external that provides the class, once; true when something was loaded. */
bool loadForClass(const std::string& classname);

// idle.cpp, queues.cpp

/** A count of running threads and waiting work: whoever signals, counts. The main thread waits for it to settle. */
void workBegins();
void workEnds();
/** Runs `call` on the main thread when its queue is served next. */
void postToMain(std::function<void()> call);
/** For `start` and `stop`: makes the calling thread the main thread; ends the scheduler and audio threads, and drops
    what still waits for them or in the queues. */
void startThreads();
void endThreads();

// files.cpp

std::string folderPath(short path);
short folderNumber(const std::string& path);

// dictionaries.cpp

/** The dictionary of the box that is being made is bound to "#D" during `call`. */
void withBoxDictionary(t_dictionary* d, const std::function<void()>& call);

}
