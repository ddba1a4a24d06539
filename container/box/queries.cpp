// Queries about the container, which a box answers through its outlet. Answers are read under the container
// lock and sent after its release.

#include "container/box/tavoObj.h"
#include "container/data/version.h"
#include "container/messages/arguments.h"
#include "core/container/info.h"
#include "core/support/atomValues.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

namespace {

void send(TavoObj* x, const char* selector, const std::vector<t_atom>& atoms)
{
    outlet_anything(x->outlet, gensym(selector), long(atoms.size()), atoms.data());
}

t_atom fromLong(t_atom_long value)
{
    return tavoAtom_fromLong(value);
}

/** The name, or the number (from 1) when there is no name. */
t_atom nameOrNumber(t_symbol* name, int index)
{
    return name ? tavoAtom_fromSym(name) : fromLong(index + 1);
}

/** What differs between queries about buffers and about track indices. */
struct Kind
{
    const char* names; // the first word of an answer
    const char* count;
    const char* has;
    int longestList;
    int TavoContainer::*number;
    t_symbol* (*name)(const TavoContainer*, int);
    int (*find)(const TavoContainer*, t_symbol*);
};
constexpr Kind buffers = {"buffers",
                          "numbuffers",
                          "hasbuffer",
                          4096,
                          &TavoContainer::numBuffers,
                          &tavoContainer_getBufferName,
                          &tavoContainer_getBufferIndex};
constexpr Kind tracks = {"tracks",
                         "numtracks",
                         "hastrack",
                         256,
                         &TavoContainer::numTracks,
                         &tavoContainer_getTrackName,
                         &tavoContainer_getTrackIndex};

void outputNames(TavoObj* x, const Kind& kind)
{
    const TavoContainer* container = tavoObj_container(x);
    std::vector<t_atom> names;
    int count;
    {
        TavoReadGuard guard(container->lock);
        count = container->*kind.number;
        for (int i = 0; i < std::min(count, kind.longestList); i++)
            names.push_back(nameOrNumber(kind.name(container, i), i));
    }
    if (count > kind.longestList)
        object_warn(&x->object, "%s output list too long (%d), clipped to %d atoms", kind.names, count,
                    kind.longestList);
    send(x, kind.names, names);
}

void outputCount(TavoObj* x, const Kind& kind)
{
    send(x, kind.count, {fromLong(tavoObj_container(x)->*kind.number)});
}

bool has(const TavoContainer* container, const Kind& kind, const t_atom& atom)
{
    TavoReadGuard guard(container->lock);
    if (atom.a_type == A_SYM) return kind.find(container, atom.a_w.w_sym) >= 0;
    if (!tavoAtom_isNumber(atom)) return false;
    const int number = tavoAtom_getInt(atom);
    return number >= 1 && number <= container->*kind.number;
}

void outputHas(TavoObj* x, const Kind& kind, long ac, const t_atom* av)
{
    if (ac < 1)
        send(x, kind.has, {fromLong(tavoObj_container(x)->*kind.number > 0)});
    else
        send(x, kind.has, {fromLong(has(tavoObj_container(x), kind, *av)), *av});
}

struct InfoEntry
{
    t_atom key, value;
};

/** The entry of a key in a buffer's info table, or all entries when `key` is NULL. */
std::vector<InfoEntry> readInfo(const TavoContainer* container, int buffer, t_symbol* key)
{
    if (key) {
        t_atom value;
        if (!tavoContainer_getBufferInfo(container, key, &value, buffer)) return {};
        return {{tavoAtom_fromSym(key), value}};
    }
    std::vector<InfoEntry> entries;
    TavoReadGuard guard(container->bufferInfoLock);
    for (const TavoHashEntry& entry : *tavoContainer_getBufferInfoTable(container, buffer))
        entries.push_back({entry.key, entry.value});
    return entries;
}

}

void tavoObj_outputName(TavoObj* x, t_symbol*, long, const t_atom*)
{
    if (t_symbol* name = x->data->name) send(x, "name", {tavoAtom_fromSym(name)});
}

void tavoObj_outputBufferNames(TavoObj* x, t_symbol*, long, const t_atom*)
{
    outputNames(x, buffers);
}

void tavoObj_outputTrackNames(TavoObj* x, t_symbol*, long, const t_atom*)
{
    outputNames(x, tracks);
}

void tavoObj_outputNumBuffers(TavoObj* x, t_symbol*, long, const t_atom*)
{
    outputCount(x, buffers);
}

void tavoObj_outputNumTracks(TavoObj* x, t_symbol*, long, const t_atom*)
{
    outputCount(x, tracks);
}

void tavoObj_outputHasBuffer(TavoObj* x, t_symbol*, long ac, const t_atom* av)
{
    outputHas(x, buffers, ac, av);
}

void tavoObj_outputHasTrack(TavoObj* x, t_symbol*, long ac, const t_atom* av)
{
    outputHas(x, tracks, ac, av);
}

void tavoObj_outputBufferIndex(TavoObj* x, t_symbol*, long, const t_atom*)
{
    send(x, "bufferindex", {fromLong(tavoObj_bufferIndex(x) + 1)});
}

void tavoObj_outputBufferInfo(TavoObj* x, t_symbol* selector, long ac, const t_atom* av)
{
    if (ac < 1) return;
    const TavoContainer* container = tavoObj_container(x);
    const TavoContext context = tavoObj_context(x);
    TavoArgs args(context, selector, ac, av);
    int buffer = context.bufferIndex;
    const bool isCommand = selector == gensym("buffer"); // its first argument is the buffer
    if (isCommand || ac == 2 || (ac == 1 && tavoAtom_isNumber(*av))) {
        TavoReadGuard guard(container->lock);
        buffer = tavoArgs_getBuffer(
            args, {.lowest = -1, .truncate = true, .dash = true, .message = "buffer get info"});
    }
    if (buffer == TavoInvalid) return;
    t_symbol* key = tavoArgs_getSymbol(args);

    const TavoWeakObject box(x); // the receiver of an answer may free the box
    for (int b = std::max(buffer, 0); b <= (buffer < 0 ? INT_MAX - 1 : buffer); b++) {
        t_atom name;
        std::vector<InfoEntry> entries;
        {
            TavoReadGuard guard(container->lock);
            if (b >= container->numBuffers) return;
            name = nameOrNumber(tavoContainer_getBufferName(container, b), b);
            entries = readInfo(container, b, key);
        }
        for (const auto& [entryKey, value] : entries) {
            send(x, "buffer", {name, tavoAtom_fromSym(gensym("getinfo")), entryKey, value});
            if (!box) return;
        }
    }
}

void tavoObj_getVersion(TavoObj* x, t_symbol*, long, const t_atom*)
{
    const auto [major, minor, patch] = tavoVersion;
    send(x, "version",
         {fromLong(major), fromLong(minor), fromLong(patch), tavoAtom_fromSym(gensym("")),
          tavoAtom_fromSym(gensym(tavoVersionDate)), fromLong(major * 10000 + minor * 100 + patch)});
}
