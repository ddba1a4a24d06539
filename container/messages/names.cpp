// "nametracks" and "namebuffers", which give new names to the tracks or buffers from the first one on.
//
// All old names are taken off before the new ones are given, so that names can change places. When a name is
// wanted twice, the track that has it keeps it, or else the first one gets it. The others keep their old
// names.

#include "container/messages/bodies.h"
#include "container/messages/predefinedTracks.h"
#include "core/container/listeners.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

namespace {

/** What differs between naming buffers and naming tracks. */
struct Axis
{
    int TavoContainer::*count;
    t_symbol* (*get)(const TavoContainer* container, int index);
    int (*set)(TavoContainer* container, int index, t_symbol* name);
    bool (*refuse)(const TavoContext& context, int index, const t_symbol* name);
};
constexpr Axis buffers = {&TavoContainer::numBuffers, tavoContainer_getBufferName,
                          tavoContainer_setBufferName, nullptr};
constexpr Axis tracks = {&TavoContainer::numTracks, tavoContainer_getTrackName, tavoContainer_setTrackName,
                         tavoPredef_refuseName};

using Names = std::vector<t_symbol*>;

/** Gives old names back until no name is there twice. */
void settle(const Names& old, Names& names)
{
    for (bool anyBack = true; anyBack;) {
        anyBack = false;
        std::unordered_set<t_symbol*> taken;
        for (size_t i = 0; i < names.size(); i++)
            if (names[i] == old[i]) taken.insert(names[i]);
        for (size_t i = 0; i < names.size(); i++) {
            if (names[i] == old[i] || !names[i] || taken.insert(names[i]).second) continue;
            names[i] = old[i];
            anyBack = true;
        }
    }
}

/** Answers how many buffers or tracks the message names. */
int rename(const TavoContext& context, const Axis& axis, long ac, const t_atom* av)
{
    TavoContainer* container = context.container();
    TavoWriteGuard guard(container->lock);
    Names old(container->*axis.count);
    for (size_t i = 0; i < old.size(); i++) old[i] = axis.get(container, int(i));
    Names names = old;
    const int named = int(std::min(size_t(ac), names.size()));
    for (int i = 0; i < named; i++) {
        if (av[i].a_type != A_SYM) continue;
        t_symbol* name = av[i].a_w.w_sym;
        if (axis.refuse && axis.refuse(context, i, name)) return 0;
        names[i] = *name->s_name ? name : nullptr;
    }
    settle(old, names);
    for (size_t i = 0; i < names.size(); i++)
        if (names[i] != old[i]) axis.set(container, int(i), nullptr);
    for (size_t i = 0; i < names.size(); i++)
        if (names[i] != old[i]) axis.set(container, int(i), names[i]);
    return named;
}

}

void maxTavo_nameBuffers(const TavoContext& context, t_symbol*, long ac, const t_atom* av)
{
    const int named = rename(context, buffers, ac, av);
    for (int i = 0; i < named; i++) tavoContainer_notify(context.container(), TavoBufferNameChanged, i, -1);
}

void maxTavo_nameTracks(const TavoContext& context, t_symbol*, long ac, const t_atom* av)
{
    const int named = rename(context, tracks, ac, av);
    for (int i = 0; i < named; i++) tavoContainer_notify(context.container(), TavoTrackNameChanged, -1, i);
}
