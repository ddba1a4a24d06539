// The info list of a track. The getters for one type of value call tavoTrack_getInfo, which copies the value
// while it holds the lock.

#include "core/track/info.h"

#include "core/support/atomValues.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/listeners.h"

#include <algorithm>

namespace {

void noteInfoChange(TavoTrack* track, t_symbol* key)
{
    tavoTrack_setChangedFlags(track, TavoTrackInfoChanged);
    track->changedInfoKey = key;
}

/** Whether an info entry says in which file a sound is. */
bool namesSoundFile(const t_symbol* key)
{
    static const t_symbol* const keys[] = {gensym("ExternalFile"), gensym("FileName"), gensym("FilePath"),
                                           gensym("RelativeFilePath")};
    return std::ranges::count(keys, key) > 0;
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
    // A track that has frames keeps its note that some of the file's were removed.
    if (value && namesSoundFile(key) && tavoTrack_getShownSize(track) < 1) track->detachedFromFile = false;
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

bool tavoTrack_mayWaitForFile(const TavoTrack* track)
{
    return tavoTrack_getShownSize(track) < 1 && !track->detachedFromFile;
}

bool tavoTrack_isMarkedExternal(const TavoTrack* track)
{
    int32_t isMarked = 0;
    tavoTrack_getInfoLong(track, gensym("ExternalFile"), &isMarked);
    return isMarked;
}

bool tavoTrack_isReference(const TavoTrack* track)
{
    return tavoTrack_mayWaitForFile(track) && tavoTrack_isMarkedExternal(track);
}

bool tavoTrack_hasContent(const TavoTrack* track)
{
    return tavoTrack_getShownSize(track) > 0 || tavoTrack_isReference(track);
}

void tavoTrack_setLabel(TavoTrack* track, int frame, t_symbol* label)
{
    if (track->extraType != TavoExtraLabel || frame < 0 || frame >= track->pendingSize) return;
    *tavoTrack_frameExtra(track, frame) = label;
}
