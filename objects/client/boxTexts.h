// Texts that a box gives the host: for its inlets and outlets, and the name of its help patch.
#pragma once

#include <max/files.h>

#include <span>

/** The body of an "assist" method, for a box whose inlets all have one text. */
inline void tavoBox_assist(long kind, long index, char* text, const char* inlet,
                           std::span<const char* const> outlets)
{
    constexpr long isInlet = 1, room = 512;
    const char* outlet = size_t(index) < outlets.size() ? outlets[size_t(index)] : "";
    strncpy_zero(text, kind == isInlet ? inlet : outlet, room);
}

/** A "helpname" method for classes whose help patch is named like them. */
inline void tavoBox_helpName(t_object* x, char* name)
{
    strncpy_zero(name, object_classname(x)->s_name, MAX_FILENAME_CHARS);
}
