// Classes, messages and notifications, as far as a patch doesn't see them.

#include "host/src/internal.h"
#include "running.h"

namespace {

// The header has to come first, because the host uses a pointer to a Probe as a pointer to its
// t_object. The vector belongs to the test and has to outlive the probe; null means that nobody
// listens.
struct Probe
{
    t_object header;
    std::vector<std::string>* heard;
};

// Writes down "name message" for what an attached object sends. " too late" is added when the
// sender is no longer a live object of its class, so a comparison with the plain text also proves
// that the sender was whole.
t_max_err notify(Probe* x, t_symbol* name, t_symbol* message, t_object* sender, void*)
{
    const bool whole = object_islive(sender) && object_classname(sender) == gensym("probe");
    if (x->heard)
        x->heard->push_back(std::string(name->s_name) + " " + message->s_name + (whole ? "" : " too late"));
    return MAX_ERR_NONE;
}

// The methods below leave here what they got, and send() reads it. Empty means that no method ran.
std::string received;

// Doubles and integers take turns, since common calling conventions pass them in different
// registers. A host that lined the arguments up as if they were of one kind would mix them up.
void mixed(Probe*, double a, t_atom_long b, t_symbol* c, double d, t_atom_long e)
{
    received = std::to_string(a) + " " + std::to_string(b) + " " + c->s_name + " " + std::to_string(d) + " " +
               std::to_string(e);
}

// Reads the first atom whatever ac says, so a message that ends up here needs an argument, as
// "other 7" has.
void anything(Probe*, t_symbol* selector, long ac, t_atom* av)
{
    received =
        selector->s_name + std::string(" of ") + std::to_string(ac) + " " + std::to_string(atom_getlong(av));
}

void inner(Probe*, t_symbol*)
{
    received = "private";
}

// The class is made at the first call and kept for the whole process, while each test starts and
// stops a host of its own.
t_class* probeClass()
{
    static t_class* c = [] {
        t_class* made = class_new("probe", nullptr, nullptr, sizeof(Probe), nullptr, 0);
        class_addmethod(made, asMethod(notify), "notify", A_CANT, 0);
        // The same name is added again in the next line with a typed signature. The later one
        // counts: "mixed" with good arguments must never answer "private".
        class_addmethod(made, asMethod(inner), "mixed", A_CANT, 0);
        class_addmethod(made, asMethod(mixed), "mixed", A_FLOAT, A_LONG, A_SYM, A_DEFFLOAT, A_DEFLONG, 0);
        class_addmethod(made, asMethod(anything), "anything", A_GIMME, 0);
        class_addmethod(made, asMethod(inner), "inner", A_CANT, 0);
        return made;
    }();
    return c;
}

class Objects : public RunningHost
{
protected:
    // object_alloc runs no new routine that could set the fields, so heard is set here. The caller
    // frees the probe.
    Probe* make(std::vector<std::string>* heard = nullptr)
    {
        auto* x = static_cast<Probe*>(object_alloc(probeClass()));
        x->heard = heard;
        return x;
    }

    /** Sends a message as typed, and answers what the method received. */
    std::string send(Probe* x, const char* message)
    {
        long ac = 0;
        t_atom* av = nullptr;
        // The selector is parsed along with its arguments: "mixed 1 2" gives three atoms, of which
        // the first names the method and the other two are passed on.
        atom_setparse(&ac, &av, message);
        // Without this, a refused message would answer what the one before it left.
        received.clear();
        object_method_typed(x, atom_getsym(av), ac - 1, av + 1, nullptr);
        sysmem_freeptr(av);
        return received;
    }
};

TEST_F(Objects, MethodsOfAnySignatureGetTheirArgumentsConverted)
{
    Probe* x = make();
    EXPECT_EQ(send(x, "mixed 1 2.9 three 4.5 -5"), "1.000000 2 three 4.500000 -5");
    // The two arguments with defaults may be left out and arrive as 0, but the three before them
    // are required, as the next check shows.
    EXPECT_EQ(send(x, "mixed 1 2 three"), "1.000000 2 three 0.000000 0");
    EXPECT_EQ(send(x, "mixed 1 2"), "") << "too few arguments";
    EXPECT_EQ(send(x, "mixed one 2 three"), "") << "a word for a number";
    EXPECT_EQ(send(x, "other 7"), "other of 1 7");
    EXPECT_EQ(send(x, "inner 7"), "inner of 1 7") << "private methods hear no messages";
    object_free(x);
}

TEST_F(Objects, AnUnknownMethodIsTheOneForAnything)
{
    const method missing = class_method(probeClass(), gensym("nosuchmethod"));
    // A lookup that finds nothing answers the method for "anything" and not null, so callers can't
    // test for null to learn whether a method exists.
    EXPECT_EQ(missing, class_method(probeClass(), gensym("anything")));
    EXPECT_NE(missing, class_method(probeClass(), gensym("inner")));

    // A class without a method for "anything" still answers something callable, which returns
    // null.
    t_class* bare = class_new("bare", nullptr, nullptr, 0, nullptr, 0);
    EXPECT_EQ(class_method(bare, gensym("nosuchmethod")), class_method(bare, gensym("anything")));
    EXPECT_EQ(class_method(bare, gensym("nosuchmethod"))(nullptr), nullptr) << "and can be called";
}

TEST_F(Objects, WhoIsAttachedHearsTheEndWhileTheObjectIsWhole)
{
    std::vector<std::string> heard;
    Probe* listener = make(&heard);
    Probe* sender = make();
    // The listener is attached here and again in the next line, and the sender gets the name
    // "sender" only after that. Still each message is heard once, and under the new name.
    object_attach_byptr_register(sender, listener, gensym("nobox"));
    object_attach_byptr(sender, listener);
    object_unregister(sender);
    object_register(gensym("nobox"), gensym("sender"), sender);
    object_notify(sender, gensym("hello"), nullptr);
    object_free(sender);
    // Both "willfree" and "free" come before the memory goes, or notify would have added " too
    // late".
    EXPECT_EQ(heard, (std::vector<std::string>{"sender hello", "sender willfree", "sender free"}));
    EXPECT_EQ(object_findregistered(gensym("nobox"), gensym("sender")), nullptr);

    Probe* next = make();
    object_attach_byptr(next, listener);
    // Freeing the listener detaches it from what it listens to. Otherwise the next notification
    // would call a method on freed memory.
    object_free(listener);
    object_notify(next, gensym("hello"), nullptr);
    EXPECT_EQ(heard.size(), 3u) << "nothing reaches who is gone";
    object_free(next);
}

TEST_F(Objects, ATakenNameAnswersItsHolder)
{
    Probe* holder = make();
    Probe* other = make();
    t_symbol* space = gensym("probes");
    t_symbol* name = gensym("name");
    EXPECT_EQ(object_register(space, name, holder), holder);
    // The second object doesn't get the name. It is answered the holder, and the registration is
    // counted, so it takes two calls of object_unregister before the name is free.
    EXPECT_EQ(object_register(space, name, other), holder);
    object_unregister(holder);
    EXPECT_EQ(object_findregistered(space, name), holder) << "the other one still counts on it";
    object_unregister(holder);
    EXPECT_EQ(object_findregistered(space, name), nullptr);
    object_free(holder);
    object_free(other);
}

TEST_F(Objects, GlobalNamesTellWhoWaits)
{
    std::vector<std::string> heard;
    Probe* listener = make(&heard);
    // Null says that nobody holds the name yet. The listener is still remembered, and hears when a
    // "probe" is bound to it later.
    EXPECT_EQ(globalsymbol_reference(&listener->header, "place", "probe"), nullptr);
    t_object* stranger =
        static_cast<t_object*>(object_alloc(class_new("stranger", nullptr, nullptr, 0, nullptr, 0)));
    globalsymbol_bind(stranger, "place", 0);
    EXPECT_EQ(heard.size(), 0u) << "an object of another class";

    Probe* bound = make();
    // The stranger is still bound to the name. The newest object is in s_thing until it goes, then
    // the one before it returns.
    globalsymbol_bind(&bound->header, "place", 0);
    EXPECT_EQ(gensym("place")->s_thing, &bound->header);
    EXPECT_EQ(globalsymbol_reference(stranger, "place", "probe"), bound);
    // There is no call to unbind: freeing the object does it, and tells the listener.
    object_free(bound);
    EXPECT_EQ(gensym("place")->s_thing, stranger);
    EXPECT_EQ(heard,
              (std::vector<std::string>{"place globalsymbol_binding", "place globalsymbol_unbinding"}));
    object_free(stranger);
    object_free(listener);
}

TEST_F(Objects, AListIsRefusedWhenItIsTooLong)
{
    Probe* x = make();
    void* outlet = listout(x);
    // One atom more than the limit, so that the refused call has real atoms behind its count as
    // well.
    const std::vector<t_atom> atoms(MAX_LIST_ATOMS + 1, t_atom{.a_type = A_LONG, .a_w = {.w_long = 1}});
    EXPECT_NE(outlet_list(outlet, nullptr, MAX_LIST_ATOMS, atoms.data()), nullptr);
    EXPECT_EQ(outlet_list(outlet, nullptr, MAX_LIST_ATOMS + 1, atoms.data()), nullptr);
    object_free(x);
}

TEST_F(Objects, ALoopOfCordsComesToAnEnd)
{
    // Static, because a lambda that becomes a plain function pointer can't capture anything.
    static int passed = 0;
    t_class* c = class_new("loop", nullptr, nullptr, 0, nullptr, 0);
    const auto pass = +[](t_object* x) {
        ++passed;
        outlet_bang(host::outletAt(x, 0));
    };
    class_addmethod(c, asMethod(pass), "bang", 0);
    auto* x = static_cast<t_object*>(object_alloc(c));
    outlet_new(x, nullptr);
    // The outlet leads back to the object's own inlet, so each bang sends the next one from within
    // itself. The host has to cut this off before the stack runs out, yet let more than 100
    // through.
    host::addCord(host::outletAt(x, 0), {x, 0});
    object_method_typed(x, gensym("bang"), 0, nullptr, nullptr);
    EXPECT_GT(passed, 100);
    object_free(x);
}

TEST_F(Objects, AMessageMayFreeItsReceiverAndThoseAfterIt)
{
    static t_class* const c = class_new("killer", nullptr, nullptr, sizeof(Probe), nullptr, 0);
    static std::vector<t_object*> victims, successors;
    static int heard;
    heard = 0;
    const auto kill = +[](t_object*) {
        ++heard;
        // The list is emptied before anything is freed, so a second call of this method would find
        // no victim to free twice.
        for (t_object* x : std::exchange(victims, {})) {
            object_free(x);
            // An object at the address of a freed one must not get the bang that was meant for its
            // predecessor. A host that compares only addresses while it walks the cords would
            // count more than one call.
            successors.push_back(static_cast<t_object*>(object_alloc(c))); // often at the same place
        }
    };
    class_addmethod(c, asMethod(kill), "bang", 0);
    Probe* sender = make();
    void* outlet = bangout(sender);
    for (int i = 0; i < 5; ++i) {
        victims.push_back(static_cast<t_object*>(object_alloc(c)));
        host::addCord(host::outletAt(&sender->header, 0), {victims.back(), 0});
    }
    // The first of five receivers frees all five, itself included, while the outlet is still
    // sending.
    outlet_bang(outlet);
    EXPECT_EQ(heard, 1) << "who comes after has no cord";
    for (t_object* x : std::exchange(successors, {})) object_free(x);
    object_free(sender);
}

TEST_F(Objects, AttributesOfAttributesAreReadLikeAnyOthers)
{
    static t_class* c = class_new("described", nullptr, nullptr, 0, nullptr, 0);
    // From here until the clear, each attribute added to the class gets this category: "one" does,
    // "two" doesn't. The inner quotes keep the two words one symbol.
    class_sticky_attr(c, "category", gensym("symbol"), 0, "\"first group\"");
    class_addattr(c, attribute_new("one", gensym("long"), ATTR_SET_OPAQUE_USER, nullptr, nullptr));
    class_sticky_attr_clear(c, "category");
    class_addattr(c, attribute_new("two", gensym("long"), 0, nullptr, nullptr));

    void* x = object_alloc(c);
    void* one = object_attr_get(x, gensym("one"));
    EXPECT_EQ(object_method(one, gensym("getname")), gensym("one"));
    EXPECT_EQ(attr_getflags(one), ATTR_SET_OPAQUE_USER);
    EXPECT_EQ(object_attr_getsym(one, gensym("category")), gensym("first group"));
    // Starts at 1, so that the 0 afterwards shows that the failed call has set it.
    long count = 1;
    t_atom* atoms = nullptr;
    EXPECT_EQ(object_attr_getvalueof(object_attr_get(x, gensym("two")), gensym("category"), &count, &atoms),
              MAX_ERR_GENERIC);
    EXPECT_EQ(count, 0);

    // one added at run time belongs to its object alone
    object_addattr(x, attr_offset_array_new("three", gensym("atom"), 10, 0, nullptr, nullptr, 0, 0));
    // Made after the attribute was added to x, so it would have "three" if the class had been
    // changed.
    void* other = object_alloc(c);
    EXPECT_NE(object_attr_get(x, gensym("three")), nullptr);
    EXPECT_EQ(object_attr_get(other, gensym("three")), nullptr);
    object_free(x);
    object_free(other);
}

TEST_F(Objects, AnUnknownTypeOfAttributeTouchesNoField)
{
    struct Small
    {
        t_object header;
        float value, next[8];
    };
    static t_class* c = class_new("small", nullptr, nullptr, sizeof(Small), nullptr, 0);
    class_addattr(c, attr_offset_new("value", gensym("float"), 0, nullptr, nullptr, offsetof(Small, value)));
    auto* x = static_cast<Small*>(object_alloc(c));
    object_attr_setfloat(x, gensym("value"), 1.5);
    EXPECT_EQ(object_attr_getfloat(x, gensym("value")), 1.5);
    // An atom takes 16 bytes. Written at value, it would reach over next[1] and next[2], which
    // begin 8 and 12 bytes after it. The check counts on object_alloc giving zeroed memory.
    EXPECT_EQ(x->next[1], 0);
    EXPECT_EQ(x->next[2], 0);
    object_free(x);
}

TEST_F(Objects, AWorkerMayAskForAClassThatNobodyHasLoaded)
{
    // Starts true, so the false at the end proves that the lookup ran and came back with null.
    bool found = true;
    Task task{[&] { found = class_findbyname(gensym("box"), gensym("nosuchclass")); }};
    const t_systhread thread = task.start();
    EXPECT_TRUE(host::settle());
    // The thread uses task and found by address, so it has to end before they are read or go out
    // of scope.
    systhread_join(thread, nullptr);
    EXPECT_FALSE(found);
}

// Not a test of the fixture, since the host has to stop before the result can be checked. The
// tasks go in as a, b, c; b is taken out again and the rest run backwards, which gives "ca".
TEST(QuitTasks, RunLatestFirstWhenTheHostStops)
{
    struct Silent : host::Observer
    {
        void output(t_object*, int, t_symbol*, long, const t_atom*) override {}
        void console(host::Line, t_object*, const std::string&) override {}
    } observer;
    static std::string order;
    const method add = asMethod(+[](const char* name) { order += name; });
    host::start(observer);
    for (const char* name : {"a", "b", "c"}) quittask_install(add, const_cast<char*>(name));
    quittask_remove2(add, const_cast<char*>("b"));
    host::stop();
    EXPECT_EQ(order, "ca");
}

}
