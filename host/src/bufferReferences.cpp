// References to buffer~ objects by name.
//
// The owner of a reference is attached to the buffer~ that has the name now, and listens for others that take
// the name. A reference without an owner keeps nothing and looks the name up at every call.

#include <atomic>

#include <max/buffers.h>

struct buffer_ref
{
    t_object header;
    t_object* owner; // NULL: looks up the name at every call
    t_symbol* name;
    std::atomic<t_buffer_obj*> buffer;
};

namespace {

/** The buffer~ that has the name now. */
t_buffer_obj* find(t_buffer_ref* ref)
{
    if (!ref->name) return nullptr;
    void* found = globalsymbol_reference(&ref->header, ref->name->s_name, "buffer~");
    globalsymbol_dereference(&ref->header, ref->name->s_name, "buffer~");
    return static_cast<t_buffer_obj*>(found);
}

/** Points the reference to another buffer~, whose changes its owner hears of from now on. */
void follow(t_buffer_ref* ref, t_buffer_obj* buffer)
{
    t_buffer_obj* before = ref->buffer.exchange(buffer);
    if (before == buffer) return;
    if (before) object_detach_byptr(before, ref->owner);
    if (buffer) object_attach_byptr(buffer, ref->owner);
}

void buffer_ref_free(t_buffer_ref* ref)
{
    buffer_ref_set(ref, nullptr);
}

t_class* referenceClass()
{
    static t_class* c =
        class_new("buffer_ref", nullptr, asMethod(buffer_ref_free), sizeof(buffer_ref), nullptr, 0);
    return c;
}

}

t_buffer_ref* buffer_ref_new(t_object* x, t_symbol* name)
{
    auto ref = static_cast<t_buffer_ref*>(object_alloc(referenceClass()));
    ref->owner = x;
    buffer_ref_set(ref, name);
    return ref;
}

void buffer_ref_set(t_buffer_ref* ref, t_symbol* name)
{
    if (!ref || name == ref->name) return;
    if (ref->owner && ref->name) {
        follow(ref, nullptr);
        globalsymbol_dereference(ref->owner, ref->name->s_name, "buffer~");
    }
    ref->name = name;
    if (ref->owner && name)
        follow(ref, static_cast<t_buffer_obj*>(globalsymbol_reference(ref->owner, name->s_name, "buffer~")));
}

t_atom_long buffer_ref_exists(t_buffer_ref* ref)
{
    return buffer_ref_getobject(ref) != nullptr;
}

t_buffer_obj* buffer_ref_getobject(t_buffer_ref* ref)
{
    if (!ref) return nullptr;
    return ref->owner ? ref->buffer.load() : find(ref);
}

t_max_err buffer_ref_notify(t_buffer_ref* ref, t_symbol* sendername, t_symbol* msg, void*, void*)
{
    if (!ref) return MAX_ERR_INVALID_PTR;
    if (sendername == ref->name &&
        (msg == gensym("globalsymbol_binding") || msg == gensym("globalsymbol_unbinding")))
        follow(ref, find(ref));
    return MAX_ERR_NONE;
}
