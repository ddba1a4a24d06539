// buffer~ objects as externals see them: references that follow a name, and locks on the samples.

#include "running.h"

namespace {

/** Somebody with a reference, who notes what it is told. */
struct Listener
{
    t_object header;
    t_buffer_ref* ref;
    std::string* heard;

    static t_max_err notify(Listener* x, t_symbol* name, t_symbol* message, void* sender, void* data)
    {
        *x->heard += std::string(name->s_name) + " " + message->s_name + "\n";
        return buffer_ref_notify(x->ref, name, message, sender, data);
    }
};

class Buffers : public RunningHost
{
protected:
    static t_object* newBuffer(const char* name)
    {
        t_atom a;
        atom_setsym(&a, gensym(name));
        return static_cast<t_object*>(newinstance(gensym("buffer~"), 1, &a));
    }
    static t_max_err resize(t_object* buffer, t_atom_long frames)
    {
        t_atom a;
        atom_setlong(&a, frames);
        return object_method_typed(buffer, gensym("sizeinsamps"), 1, &a, nullptr);
    }
};

TEST_F(Buffers, AReferenceFollowsItsName)
{
    static t_class* const c = class_new("listener", nullptr, nullptr, sizeof(Listener), nullptr, 0);
    class_addmethod(c, asMethod(Listener::notify), "notify", A_CANT, 0);
    auto listener = static_cast<Listener*>(object_alloc(c));
    std::string heard;
    listener->heard = &heard;
    listener->ref = buffer_ref_new(&listener->header, gensym("sound"));
    t_buffer_ref* unowned = buffer_ref_new(nullptr, gensym("sound"));
    EXPECT_FALSE(buffer_ref_exists(listener->ref));

    t_object* other = newBuffer("other");
    t_object* buffer = newBuffer("sound");
    EXPECT_EQ(buffer_ref_getobject(listener->ref), buffer);
    EXPECT_EQ(buffer_ref_getobject(unowned), buffer);
    resize(buffer, 10);
    resize(other, 10);
    object_free(buffer);
    EXPECT_FALSE(buffer_ref_exists(listener->ref));
    EXPECT_FALSE(buffer_ref_exists(unowned));
    EXPECT_EQ(heard, "sound globalsymbol_binding\nsound buffer_modified\nsound willfree\nsound free\n"
                     "sound globalsymbol_unbinding\n");

    heard.clear();
    buffer_ref_set(listener->ref, gensym("other"));
    EXPECT_EQ(buffer_ref_getobject(listener->ref), other);
    object_free(newBuffer("sound"));
    buffer_setdirty(other);
    EXPECT_EQ(heard, "other buffer_modified\n");
    object_free(listener->ref);
    object_free(listener);
    object_free(unowned);
    object_free(other);
}

TEST_F(Buffers, SamplesStayWhileTheyAreLocked)
{
    t_object* buffer = newBuffer("sound");
    EXPECT_EQ(buffer_locksamples(buffer), nullptr);
    resize(buffer, 4);

    float* samples = buffer_locksamples(buffer);
    ASSERT_NE(samples, nullptr);
    EXPECT_EQ(buffer_locksamples(buffer), samples);
    buffer_unlocksamples(buffer);
    EXPECT_NE(resize(buffer, 8), MAX_ERR_NONE) << "this thread would wait for itself";
    EXPECT_EQ(buffer_getframecount(buffer), 4);
    buffer_unlocksamples(buffer);

    // Another thread's lock is waited for.
    std::atomic<bool> locked = false;
    Task read{[&] {
        const float* samples = buffer_locksamples(buffer);
        locked = true;
        systhread_sleep(20);
        EXPECT_EQ(buffer_getframecount(buffer), 4);
        EXPECT_EQ(samples[3], 0);
        buffer_unlocksamples(buffer);
    }};
    t_systhread thread = read.start();
    while (!locked) systhread_sleep(1);
    EXPECT_EQ(resize(buffer, 8), MAX_ERR_NONE);
    EXPECT_EQ(buffer_getframecount(buffer), 8);
    systhread_join(thread, nullptr);
    object_free(buffer);
}

}
