// Getters for one kind of value build on the one that copies the value out under the lock. How the label
// index marks a label that stands more often is known only to isRepeated, firstFrame and repeatedEntry. Of
// such a label only the first frame is known, so taking one away builds the whole index anew.

#include "core/track/info.h"

#include "core/support/atomValues.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <algorithm>
#include <climits>

namespace {

void noteInfoChange(TavoTrack* track, t_symbol* key)
{
    tavoTrack_setChangedFlags(track, TavoTrackInfoChanged);
    track->changedInfoKey = key;
}

// Labels

bool isIndexable(const t_symbol* label)
{
    return label && label->s_name[0];
}

bool isRepeated(int entry)
{
    return entry < 0;
}

int firstFrame(int entry)
{
    return entry == INT_MIN ? 0 : entry < 0 ? -entry : entry;
}

int repeatedEntry(int firstFrame)
{
    return firstFrame > 0 ? -firstFrame : INT_MIN;
}

/** Reads the entry of a label; false when it has none. */
bool findEntry(const TavoTrack* track, t_symbol* label, int* entry)
{
    t_atom value;
    if (!isIndexable(label) || !tavoHash_get(&track->labelIndex, tavoAtom_fromSym(label), &value) ||
        !tavoAtom_isNumber(value))
        return false;
    *entry = tavoAtom_getInt(value);
    return true;
}

}

void tavoTrack_setInfo(TavoTrack* track, t_symbol* key, const t_atom* value)
{
    {
        TavoWriteGuard guard(track->infoLock);
        if (value)
            tavoHash_put(&track->info, tavoAtom_fromSym(key), *value);
        else
            tavoHash_remove(&track->info, tavoAtom_fromSym(key));
    }
    noteInfoChange(track, key);
}

void tavoTrack_setInfoAt(TavoTrack* track, int position, t_symbol* key, const t_atom* value)
{
    t_atom name;
    {
        TavoWriteGuard guard(track->infoLock);
        if (!tavoHash_getAtIndex(&track->info, position, &name, nullptr)) return;
        if (key) name = tavoAtom_fromSym(key);
        if (!value)
            tavoHash_remove(&track->info, name);
        else if (!tavoHash_setAtIndex(&track->info, position, name, *value))
            return;
    }
    noteInfoChange(track, value ? atom_getsym(&name) : nullptr);
}

void tavoTrack_clearInfo(TavoTrack* track)
{
    TavoWriteGuard guard(track->infoLock);
    tavoHash_clear(&track->info);
}

void tavoTrack_copyInfo(TavoTrack* dst, const TavoTrack* src)
{
    if (dst == src) return;
    TavoReadGuard readGuard(src->infoLock);
    TavoWriteGuard writeGuard(dst->infoLock);
    tavoHash_clear(&dst->info);
    tavoHash_putAll(&dst->info, &src->info);
}

int tavoTrack_getInfo(const TavoTrack* track, t_symbol* key, t_atom* value)
{
    TavoReadGuard guard(track->infoLock);
    return tavoHash_get(&track->info, tavoAtom_fromSym(key), value);
}

int tavoTrack_getInfoAt(const TavoTrack* track, int position, t_symbol** key, t_atom* value)
{
    TavoReadGuard guard(track->infoLock);
    t_atom name;
    if (!tavoHash_getAtIndex(&track->info, position, &name, value)) return 0;
    if (key && name.a_type == A_SYM) *key = atom_getsym(&name);
    return 1;
}

int tavoTrack_getInfoLong(const TavoTrack* track, t_symbol* key, int32_t* value)
{
    t_atom atom;
    if (!tavoTrack_getInfo(track, key, &atom) || !tavoAtom_isNumber(atom)) return 0;
    *value = tavoAtom_getInt(atom);
    return 1;
}

int tavoTrack_getInfoFloat(const TavoTrack* track, t_symbol* key, double* value)
{
    t_atom atom;
    if (!tavoTrack_getInfo(track, key, &atom) || !tavoAtom_isNumber(atom)) return 0;
    *value = tavoAtom_getNumber(atom);
    return 1;
}

int tavoTrack_getInfoSym(const TavoTrack* track, t_symbol* key, t_symbol** value)
{
    t_atom atom;
    if (!tavoTrack_getInfo(track, key, &atom) || atom.a_type != A_SYM) return 0;
    *value = atom_getsym(&atom);
    return 1;
}

void tavoTrack_setLabel(TavoTrack* track, int frame, t_symbol* label)
{
    if (track->extraType != TavoExtraLabel || frame < 0 || frame >= track->pendingSize) return;
    void*& element = *tavoTrack_frameExtra(track, frame);
    if (!track->labelIndexOn) {
        element = label;
        return;
    }
    TavoWriteGuard guard(track->labelIndexLock);
    auto* old = static_cast<t_symbol*>(element);
    element = nullptr; // or the index would find the old label here again
    tavoTrack_unindexLabel(track, old);
    element = label;
    tavoTrack_indexLabel(track, label, frame);
}

void tavoTrack_enableLabelIndex(TavoTrack* track, bool on)
{
    TavoWriteGuard guard(track->labelIndexLock);
    tavoTrack_setLabelIndexOn(track, on);
}

void tavoTrack_rebuildLabelIndex(TavoTrack* track)
{
    if (!track->labelIndexOn) return;
    TavoWriteGuard guard(track->labelIndexLock);
    tavoTrack_buildLabelIndex(track);
}

int tavoTrack_findLabel(const TavoTrack* track, t_symbol* label, int* unique)
{
    if (track->extraType != TavoExtraLabel) return -1;
    TavoReadGuard guard(track->labelIndexLock);
    int entry;
    if (!track->labelIndexOn || !findEntry(track, label, &entry)) return -1;
    if (unique) *unique = !isRepeated(entry);
    return firstFrame(entry);
}

void tavoTrack_setLabelIndexOn(TavoTrack* track, bool on)
{
    if (track->extraType != TavoExtraLabel || bool(track->labelIndexOn) == on) return;
    if (on)
        tavoTrack_buildLabelIndex(track);
    else
        tavoHash_clear(&track->labelIndex);
    track->labelIndexOn = on;
}

void tavoTrack_buildLabelIndex(TavoTrack* track)
{
    if (track->extraType != TavoExtraLabel) return;
    tavoHash_clear(&track->labelIndex);
    for (int i = 0; i < track->pendingSize; ++i)
        tavoTrack_indexLabel(track, static_cast<t_symbol*>(*tavoTrack_frameExtra(track, i)), i);
}

void tavoTrack_indexLabel(TavoTrack* track, t_symbol* label, int frame)
{
    if (!isIndexable(label)) return;
    int entry = std::max(frame, 0);
    int known;
    if (findEntry(track, label, &known)) entry = repeatedEntry(std::min(entry, firstFrame(known)));
    tavoHash_put(&track->labelIndex, tavoAtom_fromSym(label), tavoAtom_fromLong(entry));
}

void tavoTrack_unindexLabel(TavoTrack* track, t_symbol* label)
{
    int entry;
    if (!findEntry(track, label, &entry)) return;
    tavoHash_remove(&track->labelIndex, tavoAtom_fromSym(label));
    if (isRepeated(entry)) tavoTrack_buildLabelIndex(track);
}
