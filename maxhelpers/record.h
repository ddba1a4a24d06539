// Host objects as C++ records.
//
// The host hands out zeroed memory with its own header in front and takes it back the same way. In between,
// the rest of the record is constructed and destroyed like any other, so members may own what they hold. The
// record's first member is its `t_object`.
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
