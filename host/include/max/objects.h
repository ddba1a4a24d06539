// Classes, objects, and how objects hear of each other.
//
// A class is a name, a new and a free routine, a record size, methods and attributes; classes of patch boxes
// live in the name space "box", all others in "nobox". Every record begins with `t_object`, whatever kind of
// object it is, so that what follows stands at the same place everywhere. The host calls a method registered
// with argument types with arguments converted to them: long types as t_atom_long, floats as double, symbols
// as t_symbol*.
#pragma once

#include <max/atoms.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef void* (*method)(void*, ...);
typedef struct maxclass t_class;

typedef struct rect
{
    double x, y, width, height;
} t_rect;

enum
{
    OB_MAGIC = 0x68cebd9b
};

/** The header of every object: boxes, audio objects, user-interface objects and all others. */
typedef struct object
{
    t_class* o_class;
    t_ptr_int o_magic;         // OB_MAGIC while the object lives
    struct hostrecord* o_host; // the host's own: inlets, outlets, attachments, attributes
    void* b_firstin;           // what messages to the first inlet reach; the object itself
    t_rect b_patching_rect;
    t_rect b_presentation_rect;
    long z_disabled; // audio objects: muted
    long z_misc;     // audio objects: Z_NO_INPLACE
    int32_t b_parameter_enable;
} t_object;

enum
{
    Z_NO_INPLACE = 1 // output vectors never share memory with input vectors
};

typedef t_object t_pxobject; // audio objects
typedef t_object t_jbox;     // user-interface boxes

// Classes

/** `new_` and `free_` and the methods are functions of any signature. The types end with 0. */
t_class* class_new(const char* name, method new_, method free_, long size, method menu, short type, ...);
/** A later registration of a name replaces the earlier one. The types end with 0. */
t_max_err class_addmethod(t_class* c, method m, const char* name, ...);
t_max_err class_register(t_symbol* name_space, t_class* c);
/** Loads the external file that provides a class not yet registered, when there is one (name space "box"). */
t_class* class_findbyname(t_symbol* name_space, t_symbol* name);
/** The function behind a name; for an unknown name what the class answers for "anything". */
method class_method(t_class* c, t_symbol* name);
enum
{
    CLASS_FLAG_POLYGLOT = 0x2,
    CLASS_FLAG_NEWDICTIONARY = 0x4
};
void class_setflags(t_class* c, long flags);
/** The names of the class's own methods, in the order in which they were added. Free them with
    sysmem_freeptr. */
t_max_err class_getmethodnames(t_class* c, long* count, t_symbol*** names);
t_symbol* class_nameget(t_class* c);

// Objects

/** A zeroed record of the class with its header set up. */
void* object_alloc(t_class* c);
/** Calls the class's new routine with up to eight pointer-sized arguments; a routine with A_GIMME gets the
    class name before them. */
void* object_new_imp(void* name_space, void* name, void* p1, void* p2, void* p3, void* p4, void* p5, void* p6,
                     void* p7, void* p8);
/** As object_new, with atoms as arguments, for classes with A_GIMME. */
void* object_new_typed(t_symbol* name_space, t_symbol* name, long ac, t_atom* av);
/** A box as if typed into a patch. */
void* newinstance(t_symbol* name, short ac, t_atom* av);
/** Notifies all attached objects ("willfree", then "free"), detaches them, and calls the free routine. */
t_max_err object_free(void* x);
t_symbol* object_classname(void* x);
t_class* object_class(void* x);
/** Whether the pointer is that of an existing object. This is a look-up in a set, so any pointer may be
    passed. */
long object_islive(const void* x);

/** Calls a method with up to eight pointer-sized arguments; answers NULL when there is none. */
void* object_method_imp(void* x, void* name, void* p1, void* p2, void* p3, void* p4, void* p5, void* p6,
                        void* p7, void* p8);
/** Sends a message. An error when the object has nothing for it, can't use the arguments, or has a method of
    the type A_GIMMEBACK that answers one; `rv` (may be NULL) receives the result of such a method. */
t_max_err object_method_typed(void* x, t_symbol* name, long ac, t_atom* av, t_atom* rv);
/** The method itself, or a function that does nothing when there is none. */
method zgetfn(t_object* x, t_symbol* name);

/** Named things that belong to an object: "dumpout" (an outlet), "#P" (its patcher), "#B" (its box). */
t_max_err object_obex_store(void* x, t_symbol* key, t_object* value);
t_max_err object_obex_lookup(void* x, t_symbol* key, t_object** value);

// The registry, attachments and notifications

/** Answers the object that is registered under the name: another one than x when the name was taken. Every
    call of object_register for a name asks for one of object_unregister with the answer. */
void* object_register(t_symbol* name_space, t_symbol* name, void* x);
t_max_err object_unregister(void* x);
void* object_findregistered(t_symbol* name_space, t_symbol* name);
t_max_err object_findregisteredbyptr(t_symbol** name_space, t_symbol** name, void* x);

/** An attached object is notified of everything that object_notify is called for, through its method
    "notify". */
void* object_attach(t_symbol* name_space, t_symbol* name, void* client);
t_max_err object_detach(t_symbol* name_space, t_symbol* name, void* client);
t_max_err object_attach_byptr(void* x, void* client);
/** Also registers x in the name space under a unique name when it has none. */
t_max_err object_attach_byptr_register(void* x, void* client, t_symbol* name_space);
t_max_err object_detach_byptr(void* x, void* client);

/** Calls notify(client, sender's name, message, sender, data) on every attached object, now, on this
    thread. */
t_max_err object_notify(void* x, t_symbol* message, void* data);

/** Binds an object to a global name. Objects that reference the name or were bound to it before are notified
    with "globalsymbol_binding", and with "globalsymbol_unbinding" when the object is unbound or freed. */
void globalsymbol_bind(t_object* x, const char* name, long flags);
void globalsymbol_unbind(t_object* x, const char* name, long flags);
/** Answers the object that is bound to the name, or NULL. From now on, the listener is notified when an
    object is bound to that name. Only objects of the class count, unless `classname` is NULL. */
void* globalsymbol_reference(t_object* listener, const char* name, const char* classname);
void globalsymbol_dereference(t_object* listener, const char* name, const char* classname);

/** The function is called when the application quits; the latest one is called first. */
void quittask_install(method m, void* x);
void quittask_remove2(method m, void* x);

#ifdef __cplusplus
}

#include <type_traits>

namespace maxhost {
template <typename T>
void* asPointer(T value)
{
    static_assert(!std::is_floating_point_v<T>, "floats travel by address or through class_method");
    if constexpr (std::is_pointer_v<T>)
        return (void*)value;
    else if constexpr (std::is_null_pointer_v<T>)
        return nullptr;
    else
        return (void*)(t_ptr_int)value;
}

template <typename F, typename... Args>
void* callPadded(F function, void* a, void* b, Args... args)
{
    static_assert(sizeof...(Args) <= 8, "at most eight arguments");
    void* p[8] = {asPointer(args)...};
    return function(a, b, p[0], p[1], p[2], p[3], p[4], p[5], p[6], p[7]);
}
}

/** A method as the class set-up functions take it. */
template <typename R, typename... Args>
method asMethod(R (*function)(Args...))
{
    return reinterpret_cast<method>(reinterpret_cast<void*>(function));
}

template <typename... Args>
void* object_method(void* x, t_symbol* name, Args... args)
{
    return maxhost::callPadded(&object_method_imp, x, name, args...);
}

template <typename... Args>
void* object_new(t_symbol* name_space, t_symbol* name, Args... args)
{
    return maxhost::callPadded(&object_new_imp, name_space, name, args...);
}
#endif
