// An external that uses the main library as a stranger would: it only knows the host, finds the class "Tavo"
// and calls its methods by name.
//
// Each method is a message of that name, with the arguments behind the data object; the result comes out
// behind the name. Tracks that methods answer are kept under numbers from 1, and 0 stands for NULL.
// Notifications and track changes come out of the right outlet.

#include <max/max.h>

#include <cstring>
#include <span>
#include <tuple>
#include <vector>

namespace {

// Lets a script call the methods of a class known only by name, one message for each method. A
// message enters an instantiation of run, whose template arguments spell out the method's
// signature; Call turns the atoms into arguments of those types, call looks the method up, and the
// result leaves under the message's own name. The data pointer and the table of tracks carry state
// from one message to the next, so a message that fills the pointer has to come before those that
// use it. The box is registered only if the class has exactly the methods of the table, in its
// order.
struct Data;
struct Track;
using Listener = void (*)(void* owner, Track* track, int32_t buffer, int32_t index, uint32_t flags);

t_class* probeClass;
// Set in ext_main before the box is registered, so call can use it without a check.
t_class* dataClass;

struct Probe
{
    t_object object;
    void *results, *news;
    Data* data;
    // Slot 0 has to stay null, as it is what a message passes for no track; kept tracks have the
    // numbers 1 to 31. newProbe sets only the outlets, so this slot and the count rely on
    // object_alloc giving zeroed memory.
    Track* tracks[32];
    // The number given last. A track that is answered twice gets two numbers, and releasing a
    // track doesn't free its number.
    int numTracks;
};

t_atom number(t_atom_long n)
{
    return {A_LONG, {.w_long = n}};
}
t_atom real(double x)
{
    return {A_FLOAT, {.w_float = x}};
}
t_atom word(t_symbol* s)
{
    // A missing symbol leaves as the same word that next reads as a NULL pointer, so a result can
    // be sent back as an argument.
    return {A_SYM, {.w_sym = s ? s : gensym("null")}};
}

void send(void* outlet, t_symbol* selector, const std::vector<t_atom>& atoms)
{
    outlet_anything(outlet, selector, long(atoms.size()), atoms.data());
}

// The function type is made from Result and the types of the arguments as they are passed, and
// nothing compares it with the real method. A caller must therefore pass exactly the parameter
// types: an int for int32_t, but not a long.
template <typename Result, typename... Args>
Result call(const char* name, Args... args)
{
    return reinterpret_cast<Result (*)(Args...)>(
        reinterpret_cast<void*>(class_method(dataClass, gensym(name))))(args...);
}

// The owner is cast back to a Probe, so this listener may only be registered together with one.
void trackChanged(void* owner, Track*, int32_t buffer, int32_t index, uint32_t flags)
{
    send(static_cast<Probe*>(owner)->news, gensym("changed"), {number(buffer), number(index), number(flags)});
}

/** One message: makes arguments of its atoms, and atoms of the results. "null" is a NULL pointer. */
struct Call
{
    Probe* x;
    std::span<const t_atom> atoms;
    // The method gets a pointer into this vector, so it must not grow once its address is taken.
    // No signature in the table has two such parameters.
    std::vector<t_symbol*> names = {}; // given by address
    // Starts as A_NOTHING, by which run can tell whether the method has written a value here.
    t_atom filled = {};

    // Takes one atom off the front. The end of the message gives the same null as the word "null",
    // so arguments at the end may be left out.
    const t_atom* next()
    {
        if (atoms.empty()) return nullptr;
        const t_atom* atom = atoms.data();
        atoms = atoms.subspan(1);
        return atom->a_type == A_SYM && atom->a_w.w_sym == gensym("null") ? nullptr : atom;
    }

    // The type of the parameter selects the overload. The data, its slot and the probe come from x
    // and use up no atom, so "xGetTrack 0 1" is enough for a method that takes the data and two
    // numbers.
    void take(Data*& data) { data = x->data; }
    // With the address of the slot, a method can replace the data that later messages use.
    void take(Data**& slot) { slot = &x->data; }
    void take(Probe*& client) { client = x; }
    void take(int32_t& n) { n = int32_t(atom_getlong(next())); }
    void take(double& value) { value = atom_getfloat(next()); }
    // Points into the atoms of the message itself, so it's valid only while the message runs.
    void take(const t_atom*& value) { value = next(); }
    void take(t_atom*& value) { value = &filled; }
    void take(Track*& track) { track = x->tracks[atom_getlong(next())]; }
    // The value of the atom doesn't matter: "null" or no atom passes no callback, and anything
    // else passes trackChanged.
    void take(Listener& listener) { listener = next() ? trackChanged : nullptr; }
    void take(t_symbol*& name)
    {
        const t_atom* atom = next();
        name = atom ? atom_getsym(atom) : nullptr;
    }
    // Takes symbols up to the first number or the end. In "xSetTrackMxColNames 0 a b 2" the 0 goes
    // to the first number, a and b become the list, and 2 is left for the last parameter.
    void take(t_symbol**& address)
    {
        while (!atoms.empty() && atoms[0].a_type == A_SYM) take(names.emplace_back());
        // Asked for only after the loop, because a growing vector may move its elements.
        address = names.empty() ? nullptr : names.data();
    }
    /** The callbacks of an extra type that only has user data. */
    void take(void**& record)
    {
        // Static, so that the table is still there after the message if its address is kept. The
        // callback stores a symbol, because the result of xTrkGetUserData is read as one.
        static void* callbacks[] = {
            reinterpret_cast<void*>(+[](void** userData, Track*) { *userData = gensym("mine"); })};
        record = callbacks;
    }

    t_atom answer(int32_t n) { return number(n); }
    t_atom answer(t_symbol* name) { return word(name); }
    // A pointer would mean nothing to a script, so the name of the object's class is sent, or
    // "null" if there is no object.
    t_atom answer(t_object* object) { return word(object ? object_classname(object) : nullptr); }
    t_atom answer(Track* track)
    {
        // Counts before it stores, so that the first track gets 1 and slot 0 stays empty.
        if (track) x->tracks[++x->numTracks] = track;
        return number(track ? x->numTracks : 0);
    }
};

template <typename Result, typename... Args>
void run(Probe* x, t_symbol* name, long ac, t_atom* av)
{
    // Has to outlive the call, since arguments may point to its names and its filled atom.
    Call message{x, {av, size_t(ac)}};
    std::tuple<Args...> args;
    // The comma fold goes from left to right, which matters because each take removes atoms from
    // the front.
    std::apply([&](Args&... arg) { (message.take(arg), ...); }, args);
    const auto callIt = [&](Args... arg) { return call<Result>(name->s_name, arg...); };
    if constexpr (std::is_void_v<Result>)
        std::apply(callIt, args);
    else {
        // The call must be over before the next two lines look at what the method has written
        // through its pointers.
        std::vector<t_atom> result = {message.answer(std::apply(callIt, args))};
        if (message.filled.a_type != A_NOTHING) result.push_back(message.filled);
        // A single name is sent behind the result, since the method may have replaced it through
        // its address; a longer list isn't sent back.
        if (message.names.size() == 1) result.push_back(word(message.names[0]));
        send(x->results, name, result);
    }
}

using I = int32_t;
using D = Data*;
using T = Track*;
using S = t_symbol*;

// In the order in which the class has to have them.
const std::pair<const char*, void (*)(Probe*, t_symbol*, long, t_atom*)> methods[] = {
    {"xRefOwn", run<I, D*, Probe*, S*>},
    {"xRefSet", run<I, D*, Probe*, S>},
    {"xRefConnect", run<I, D*, Probe*, S>},
    {"xEnableNotify", run<void, D, I>},
    {"xNotify", run<I, D, I, I, I>},
    {"xGetNumBuffers", run<I, D>},
    {"xGetNumTracks", run<I, D>},
    {"xSetNumBuffers", run<I, D, I>},
    {"xClearContainer", run<void, D>},
    {"xClearAllContainer", run<void, D>},
    {"xPreDefTrack", run<I, D, I, S, I, I, I, I, I>},
    {"xReDefTrack", run<I, D, I, S, I, I, I, I, I>},
    {"xUnDefTrack", run<I, D, I, S>},
    {"xAddTrackEmpty", run<I, D, I, S, I, I, I, I, I, I>},
    {"xCreateTrackEmpty", run<T, D, I, I, I, I, I, I>},
    {"xReplaceTrack", run<I, D, I, I, I, I, I, I, I, I, I>},
    {"xRemoveTrack", run<I, D, I>},
    {"xCropTrack", run<I, D, I, I, double>},
    {"xReadContainer", run<I, D, S*, I>},
    {"xReadBuffer", run<I, D, I, S*>},
    {"xReadTrack", run<I, D, I, I, S*, I>},
    {"xWriteContainer", run<I, D, S*>},
    {"xWriteBuffer", run<I, D, I, S*>},
    {"xWriteTrack", run<I, D, I, I, S*>},
    {"xSetTrackName", run<I, D, I, S>},
    {"xGetTrackName", run<S, D, I>},
    {"xGetTrackIndex", run<I, D, S>},
    {"xSetTrackMxColNames", run<I, D, I, S*, I>},
    {"xGetTrackMxColName", run<S, D, I, I>},
    {"xGetTrackMxColIndex", run<I, D, I, S>},
    {"xGetResampledTrack", run<T, D, I, I, double>},
    {"xInsertTrack", run<I, D, I, I, T, S>},
    {"xAddTrack", run<I, D, I, T, S>},
    {"xTryTrack", run<T, D, I, I>},
    {"xGetTrack", run<T, D, I, I>},
    {"xTrkListen", run<I, T, Probe*, Listener>},
    {"xTrkRelease", run<void, T>},
    {"xTrkRetain", run<void, T>},
    {"xTrkClear", run<I, T>},
    {"xTrkInsert", run<I, T, I, I, double>},
    {"xTrkRemove", run<I, T, I, I, double>},
    {"xTrkSetInfo", run<I, T, S, const t_atom*>},
    {"xTrkGetInfo", run<I, T, S, t_atom*>},
    {"xTrkClearInfo", run<I, T>},
    {"xTrkSetSampleRate", run<void, T, double>},
    {"xTrkSetSamplePeriod", run<void, T, double>},
    {"xTrkSetSampleOffset", run<void, T, double>},
    {"xTrkSetEndTime", run<void, T, double>},
    {"xTrkChanged", run<I, T>},
    {"xTrkGetChangedInfo", run<S, T>},
    {"xExtraTypeRegister", run<I, S, void**, I>},
    {"xTrkGetUserData", run<S, T>},
    {"xGetBufferTilda", run<t_object*, D, I>},
    {"xGetBufferInfo", run<I, D, S, t_atom*, I>},
    {"xSetBufferInfo", run<I, D, S, const t_atom*, I>},
    {"xSetBufferInfoAtIndex", run<I, D, I, S, const t_atom*, I>},
};

// Only a forward declaration of Track is known here, so fields are copied out by their byte
// offset.
template <typename Field>
Field fieldAt(const Track* track, size_t offset)
{
    Field field;
    std::memcpy(&field, reinterpret_cast<const char*>(track) + offset, sizeof field);
    return field;
}

/** Rows, columns, capacity, size, ring tail, rate, offset or end, and the last frame's time tag and first
    value. */
void head(Probe* x, t_atom_long which)
{
    // The track is read without a check, so the number must be that of a kept track and not 0.
    const Track* t = x->tracks[which];
    // These offsets and those below repeat the memory layout of a track with pointers of eight
    // bytes. If a field moves, they have to move too, and the compiler won't notice.
    const I rows = fieldAt<I>(t, 0), cols = fieldAt<I>(t, 4), size = fieldAt<I>(t, 84);
    std::vector<t_atom> atoms = {number(rows),
                                 number(cols),
                                 number(fieldAt<I>(t, 80)),
                                 number(size),
                                 number(fieldAt<I>(t, 88)),
                                 real(fieldAt<double>(t, 56)),
                                 real(fieldAt<double>(t, 72))};
    // Time tag and value are left out when there are none, so the answer has seven to nine atoms.
    if (const auto* times = fieldAt<double*>(t, 48); times && size > 0)
        atoms.push_back(real(times[size - 1]));
    // The first value of the last frame: with 3 frames of 2 rows and 4 columns it is at (3 - 1) *
    // 2 * 4 = 16.
    if (const auto* values = fieldAt<float*>(t, 8); values && size > 0)
        atoms.push_back(real(values[(size - 1) * rows * cols]));
    send(x->results, gensym("head"), atoms);
}

/** Says what it hears. When predefined tracks come it asks for them at once, which takes both of their
    locks. */
t_max_err notify(Probe* x, t_symbol*, t_symbol* message, void*, const int32_t* where)
{
    // Other notifications of the host come here as well and are dropped.
    if (std::strncmp(message->s_name, "Tavo", 4) != 0) return MAX_ERR_NONE;
    std::vector<t_atom> atoms;
    if (where) atoms = {number(where[0]), number(where[1])};
    // The number of tracks and the answer to removing "?" take the place of the two numbers.
    // Braces evaluate in order, so the tracks are counted before the removal.
    if (message == gensym("TavoPredefTracksAdded"))
        atoms = {number(call<I>("xGetNumTracks", x->data)),
                 number(call<I>("xUnDefTrack", x->data, -1, gensym("?")))};
    send(x->news, message, atoms);
    return MAX_ERR_NONE;
}

void* newProbe()
{
    auto* x = static_cast<Probe*>(object_alloc(probeClass));
    // Outlets are added from right to left, so the one made first is the right one.
    x->news = outlet_new(x, nullptr);
    x->results = outlet_new(x, nullptr);
    return x;
}

bool hasAllMethodsInOrder()
{
    long count = 0;
    t_symbol** names = nullptr;
    class_getmethodnames(dataClass, &count, &names);
    // Equal counts also keep the loop below within both lists.
    bool same = count == std::ssize(methods);
    // Symbols are unique, so comparing the pointers compares the names.
    for (long i = 0; same && i < count; i++) same = names[i] == gensym(methods[i].first);
    sysmem_freeptr(names);
    return same;
}

}

extern "C" void ext_main(void*)
{
    class_findbyname(gensym("box"), gensym("tavo")); // loads the main library
    dataClass = class_findbyname(gensym("nobox"), gensym("Tavo"));
    // Without class_register the box can't be made, so a missing or moved method shows at once and
    // not as a wrong call later.
    if (!dataClass || !hasAllMethodsInOrder()) return;
    probeClass = class_new("client.probe", asMethod(&newProbe), nullptr, sizeof(Probe), nullptr, 0);
    for (const auto& [name, function] : methods)
        class_addmethod(probeClass, asMethod(function), name, A_GIMME, 0);
    class_addmethod(probeClass, asMethod(&head), "head", A_LONG, 0);
    // A_CANT keeps patches from sending this message, whose arguments are pointers.
    class_addmethod(probeClass, asMethod(&notify), "notify", A_CANT, 0);
    class_register(gensym("box"), probeClass);
}
