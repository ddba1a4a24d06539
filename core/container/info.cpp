// Buffer info, and the name and info that requests give to buffers.
//
// Values are copied out while the lock is held, so no caller keeps a pointer into a table that another thread
// may change. The functions that take the lock don't clamp the buffer index: an entry for a buffer that
// doesn't exist would land in another buffer's table.

#include "core/container/info.h"

#include "core/container/slots.h"
#include "core/support/atomValues.h"

TavoHashTable* tavoContainer_getBufferInfoTable(const TavoContainer* container, int buffer)
{
    return tavoHashArray_get(&container->bufferInfo, tavoContainer_clampBuffer(container, buffer));
}

void tavoContainer_clearBufferInfo(TavoContainer* container, int buffer)
{
    TavoWriteGuard guard(container->bufferInfoLock);
    if (TavoHashTable* table = tavoHashArray_get(&container->bufferInfo, buffer)) tavoHash_clear(table);
}

void tavoContainer_setBufferInfo(TavoContainer* container, int buffer, t_symbol* key, const t_atom* value)
{
    TavoWriteGuard guard(container->bufferInfoLock);
    TavoHashTable* table = tavoHashArray_get(&container->bufferInfo, buffer);
    if (!table) return;
    if (value)
        tavoHash_put(table, tavoAtom_fromSym(key), *value);
    else
        tavoHash_remove(table, tavoAtom_fromSym(key));
}

void tavoContainer_setBufferInfoAtIndex(TavoContainer* container, int buffer, int position, t_symbol* key,
                                        const t_atom* value)
{
    TavoWriteGuard guard(container->bufferInfoLock);
    TavoHashTable* table = tavoHashArray_get(&container->bufferInfo, buffer);
    t_atom entryKey, entryValue;
    if (!table || !tavoHash_getAtIndex(table, position, &entryKey, &entryValue)) return;
    if (key) entryKey = tavoAtom_fromSym(key);
    if (value)
        tavoHash_setAtIndex(table, position, entryKey, *value);
    else
        tavoHash_remove(table, entryKey);
}

bool tavoContainer_getBufferInfo(const TavoContainer* container, t_symbol* key, t_atom* value, int buffer)
{
    TavoReadGuard guard(container->bufferInfoLock);
    const TavoHashTable* table = tavoHashArray_get(&container->bufferInfo, buffer);
    return table && tavoHash_get(table, tavoAtom_fromSym(key), value);
}

bool tavoContainer_getBufferInfoAtIndex(const TavoContainer* container, int position, t_symbol** key,
                                        t_atom* value, int buffer)
{
    TavoReadGuard guard(container->bufferInfoLock);
    const TavoHashTable* table = tavoHashArray_get(&container->bufferInfo, buffer);
    t_atom entryKey;
    if (!table || !tavoHash_getAtIndex(table, position, &entryKey, value)) return false;
    if (key && entryKey.a_type == A_SYM) *key = entryKey.a_w.w_sym;
    return true;
}

bool tavoContainer_getBufferInfoLong(const TavoContainer* container, t_symbol* key, int32_t* value,
                                     int buffer)
{
    t_atom found;
    if (!tavoContainer_getBufferInfo(container, key, &found, buffer) || !tavoAtom_isNumber(found))
        return false;
    *value = tavoAtom_getInt(found);
    return true;
}

bool tavoContainer_getBufferInfoFloat(const TavoContainer* container, t_symbol* key, double* value,
                                      int buffer)
{
    t_atom found;
    if (!tavoContainer_getBufferInfo(container, key, &found, buffer) || !tavoAtom_isNumber(found))
        return false;
    *value = tavoAtom_getNumber(found);
    return true;
}

bool tavoContainer_getBufferInfoSym(const TavoContainer* container, t_symbol* key, t_symbol** value,
                                    int buffer)
{
    t_atom found;
    if (!tavoContainer_getBufferInfo(container, key, &found, buffer) || found.a_type != A_SYM) return false;
    *value = atom_getsym(&found);
    return true;
}

bool tavoContainer_getBufferInfoAtoms(const TavoContainer* container, int* count, t_atom** atoms, int buffer)
{
    TavoReadGuard guard(container->bufferInfoLock);
    const TavoHashTable* table = tavoHashArray_get(&container->bufferInfo, buffer);
    return table && tavoHash_getAtoms(table, count, atoms);
}

void tavoBufferAttrs_init(TavoBufferAttrs* attrs)
{
    tavoHash_init(&attrs->info, 1);
    attrs->bufferIndex = -1;
    attrs->name = nullptr;
}

void tavoBufferAttrs_deinit(TavoBufferAttrs* attrs)
{
    tavoHash_deinit(&attrs->info);
}

void tavoBufferAttrs_clear(TavoBufferAttrs* attrs)
{
    tavoHash_clear(&attrs->info);
    attrs->bufferIndex = -1;
    attrs->name = nullptr;
}

void tavoContainer_applyBufferAttrs(TavoContainer* container, int buffer, const TavoBufferAttrs* attrs)
{
    if (attrs->name) tavoContainer_setBufferName(container, buffer, attrs->name);
    if (TavoHashTable* table = tavoContainer_getBufferInfoTable(container, buffer))
        tavoHash_putAll(table, &attrs->info);
}
