// What the files of the host library share: the record behind every object, and how messages travel.
//
// An object's `o_host` points to its `hostrecord`, made by object_alloc and freed with the object. The set of
// live objects decides whether a pointer is an object; nothing is ever probed.
#pragma once

#include <array>
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include <max/max.h>

#include "control.h"

/** One registered method: the function, and the types of the arguments that it takes. */
struct MethodEntry
{
    method function = nullptr;
    std::vector<short> types;

    /** Called by the host and by other externals with a signature of its own, never by a patch's message. */
    bool isPrivate() const { return !types.empty() && types[0] == A_CANT; }
};

struct maxclass
{
    t_symbol* name = nullptr;
    method newRoutine = nullptr;
    method freeRoutine = nullptr;
    long size = 0;
    std::vector<short> newTypes;
    long flags = 0;
    bool audio = false;
    bool draws = false;
    std::unordered_map<t_symbol*, MethodEntry> methods = {};
    std::vector<t_symbol*> methodNames = {}; // in the order in which they were added
    std::vector<t_object*> attributes = {};  // in the order in which they were added
    std::unordered_map<t_symbol*, t_object*> attributeByName = {};
    std::vector<t_object*> stickyAttributes = {}; // given to every attribute that is added from now on
};

/** A cord's end: the inlet of an object, counted from 0 from the left. */
struct Inlet
{
    t_object* object = nullptr;
    int number = 0;
    uint64_t life = 0; // the object's live number; given by addCord
};

/** The cords of an outlet, in the order in which they are served. A change replaces the list, so whoever has
    loaded it walks on undisturbed. */
using Cords = std::shared_ptr<const std::vector<Inlet>>;

struct Outlet
{
    t_object* owner = nullptr;
    t_symbol* type = nullptr; // the only message it sends; NULL for any
    std::atomic<Cords> cords = std::make_shared<const std::vector<Inlet>>();
};

/** A further inlet. */
struct Proxy
{
    t_object header;
    t_object* owner;
    long number;
    long* variable; // the owner's, told the inlet of every message
};

/** What the host keeps about an object. Guarded by the locks of the files that own the parts. */
struct hostrecord
{
    std::vector<std::unique_ptr<Outlet>> outlets; // in the order of making, so the last stands leftmost
    std::vector<Proxy*> proxies;                  // in the order of making
    std::vector<Outlet*> sources;                 // outlets with a cord to this object
    std::atomic<long> currentInlet = 0;           // while a message is delivered
    long signalInlets = -1;                       // -1: no audio object
    bool beingFreed = false;
    std::vector<t_symbol*> globalNames; // that it ever was bound to or waited for
    std::vector<t_object*> attributes;  // the object's own, added at run time
    std::vector<t_symbol*> disabledAttributes;
    std::map<t_symbol*, t_object*> obex;
    std::vector<t_object*> clients; // the objects that are attached to this one
    std::vector<t_object*> attachedTo;
    t_symbol* registeredSpace = nullptr;
    t_symbol* registeredName = nullptr;
    t_object* patcher = nullptr;           // for boxes
    t_symbol* varname = nullptr;           // for boxes: the scripting name
    std::string text;                      // for boxes: as typed
    std::shared_ptr<struct Canvas> canvas; // for boxes that draw
    std::function<void()> cleanUp;         // host-side data of a class of the host's own, freed last
};

namespace host {

/** The function behind a method, with its real signature. */
template <typename Function>
Function asFunction(method m)
{
    return reinterpret_cast<Function>(reinterpret_cast<void*>(m));
}

inline bool isNumber(const t_atom& a)
{
    return a.a_type == A_LONG || a.a_type == A_FLOAT;
}

// What start.cpp calls when the program starts and stops, besides startThreads and endThreads

void setObserver(Observer* observer); // console.cpp
/** Frees all boxes of the top patcher, and the patcher (patcher.cpp). */
void freeTopPatcher();
/** Registers the host's own classes; each file that has some has a function of this kind. */
void registerBuffers();
void registerSignals();
void registerLists();
void registerPatcher();
void registerPresets();

// objects.cpp, classes.cpp, messages.cpp

bool isLive(const void* x);
/** A number that only this object has ever had, or 0 when x is no object now. Whoever keeps a pointer for
    later (a deferred call) keeps the number too: memory of a freed object may already hold another one. */
uint64_t liveNumber(const void* x);
/** What the host shows of every box besides the class's own attributes. */
void addBoxAttributes(t_class* c);
/** The method that a message of this name calls, or NULL: private methods don't count. */
const MethodEntry* findMethod(const t_class* c, t_symbol* selector);
/** Calls a method with the arguments converted to its types; an error on the console when they can't be. */
t_max_err callMethod(t_object* x, const MethodEntry& entry, t_symbol* selector, long ac, const t_atom* av,
                     t_atom* result);
/** Calls a class's new routine in the same way. */
void* callNew(const t_class* c, long ac, const t_atom* av);
/** Delivers a message as from a cord: the method of its name, else an attribute ("name value …", "getname"),
    else "anything". False when the object has none of them. */
bool deliver(t_object* x, int inlet, t_symbol* selector, long ac, const t_atom* av);
/** As deliver, with an error on the console when the object has nothing for the message. */
void deliverOrComplain(t_object* x, int inlet, t_symbol* selector, long ac, const t_atom* av);

// outlets.cpp

/** Counted from 0 from the left; NULL when there is none. */
Outlet* outletAt(t_object* x, int number);
int numberOf(const Outlet* outlet);
bool hasInlet(t_object* x, int number);
/** Cords are served from right to left as their targets stand in the patch, then from bottom to top. */
void addCord(Outlet* from, Inlet to);
/** Removes the outlets and all cords of an object. */
void removeCords(t_object* x);

// registry.cpp, globalSymbols.cpp, attributes.cpp: what object_free asks for

/** Detaches an object in both directions and takes it out of the registry. */
void leaveRegistry(t_object* x);
/** The objects to which x is attached. */
std::vector<t_object*> attachmentsOf(const t_object* x);
/** Unbinds an object from all global symbols and ends its references to them. */
void leaveGlobalSymbols(t_object* x);

// attributes.cpp

/** "name value …" and "getname"; nothing when the object has no such attribute. */
std::optional<t_max_err> attributeMessage(t_object* x, t_symbol* selector, long ac, const t_atom* av);

// console.cpp

void console(Line kind, t_object* source, const std::string& text);
/** Tells the observer what leaves an outlet of a box of the top patcher. */
void observeOutput(const Outlet* outlet, t_symbol* selector, long ac, const t_atom* av);
/** As long as such an object exists, console lines of this thread are only printed to the terminal. */
struct TerminalOnly
{
    TerminalOnly();
    ~TerminalOnly();
};

// loading.cpp

/** Loads the external that provides the class, unless that was tried before. */
void loadForClass(const std::string& classname);

// idle.cpp

/** For `start` and `stop`: makes the calling thread the main thread, and time begins at 0; drops what still
    waits in the queues. */
void startThreads();
void endThreads();

// files.cpp

/** The whole path of what a name means in the default folder or on the search path; empty when nothing is
    there. */
std::string findFile(const std::string& name);
std::string folderPath(short path);
short folderNumber(const std::string& path);

// boxes.cpp

/** object_alloc calls this for every new object. While a box is being made, the first new object of the box's
    class becomes that box. */
void becomesBox(t_object* x);
std::array<t_atom, 4> atomsOf(const t_rect& rect);

// dictionaries.cpp

/** The dictionary of the box that is being made is bound to "#D" during `call`. */
void withBoxDictionary(t_dictionary* d, const std::function<void()>& call);

}
