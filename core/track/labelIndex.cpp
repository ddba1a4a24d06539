// The label index is a hash table from each label to the first frame f that has it. When several frames have
// the label, the value is -f - 1: the sign tells whether the label is unique.

#include "core/track/labelIndex.h"

#include "core/track/frames.h"

namespace {

/** The caller has locked the index for writing. */
void build(const TavoTrack* track, TavoLabelIndex& index)
{
    tavoHash_clear(&index.frames);
    index.commits = track->commits;
    for (int i = 0; i < track->size; ++i) {
        auto* label = static_cast<t_symbol*>(*tavoTrack_frameExtra(track, i));
        if (!label || !label->s_name[0]) continue;
        const t_atom key = tavoAtom_fromSym(label);
        t_atom first;
        if (!tavoHash_get(&index.frames, key, &first))
            tavoHash_put(&index.frames, key, tavoAtom_fromLong(i));
        else if (atom_getlong(&first) >= 0)
            tavoHash_put(&index.frames, key, tavoAtom_fromLong(-atom_getlong(&first) - 1));
    }
}

}

void tavoTrack_enableLabelIndex(TavoTrack* track, bool on)
{
    if (track->extraType != TavoExtraLabel) return;
    TavoLabelIndex& index = track->labelIndex;
    const TavoWriteGuard guard(index.lock);
    if (index.isOn == on) return;
    index.isOn = on;
    if (on)
        build(track, index);
    else
        tavoHash_clear(&index.frames);
}

int tavoTrack_findLabel(const TavoTrack* track, t_symbol* label, int* unique)
{
    if (track->extraType != TavoExtraLabel || !label) return -1;
    TavoLabelIndex& index = track->labelIndex;
    const TavoWriteGuard guard(index.lock);
    if (!index.isOn) return -1;
    if (index.commits != track->commits) build(track, index);
    t_atom entry;
    if (!tavoHash_get(&index.frames, tavoAtom_fromSym(label), &entry)) return -1;
    const auto first = int(atom_getlong(&entry));
    if (unique) *unique = first >= 0;
    return first >= 0 ? first : -first - 1;
}

void tavoTrack_rebuildLabelIndex(TavoTrack* track)
{
    const TavoWriteGuard guard(track->labelIndex.lock);
    if (track->labelIndex.isOn) build(track, track->labelIndex);
}
