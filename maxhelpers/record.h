// Creates and destroys the host's objects as C++ records, whose members may have constructors and
// destructors.
//
// The host allocates an object as zeroed memory that begins with the host's header, and expects that header
// when it frees the memory. These functions construct and destroy the record and keep the header. The
// record's first member must be its `t_object`.
#pragma once

#include <max/objects.h>

#include <memory>
#include <new>

/** An object of the class with its members constructed, or NULL. */
template <typename Record>
Record* maxRecord_new(t_class* c)
{
    void* memory = object_alloc(c);
    if (!memory) return nullptr;
    const t_object header = *static_cast<t_object*>(memory);
    auto* record = new (memory) Record;
    *reinterpret_cast<t_object*>(record) = header;
    return record;
}

/** The last thing a free routine does. */
template <typename Record>
void maxRecord_destroy(Record* record)
{
    const t_object header = *reinterpret_cast<t_object*>(record);
    std::destroy_at(record);
    new (static_cast<void*>(record)) t_object(header);
}
