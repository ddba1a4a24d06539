// Buffer info: one table of key symbols and values for each buffer of a container.
//
// Unless a function says otherwise, it takes the buffer-info lock itself, and its caller holds the container
// lock for reading. A buffer that doesn't exist has no table: nothing is changed and nothing found.
#pragma once

#include "core/container/record.h"

/** The table itself, for callers that hold the container lock for writing. Takes no lock. A buffer index that
    is out of range means the nearest buffer. */
TavoHashTable* tavoContainer_getBufferInfoTable(const TavoContainer* container, int buffer);

void tavoContainer_clearBufferInfo(TavoContainer* container, int buffer);
/** Sets the entry of a key, or removes it when `value` is NULL. */
void tavoContainer_setBufferInfo(TavoContainer* container, int buffer, t_symbol* key, const t_atom* value);
/** Changes the value of the entry at a position, and its key unless `key` is NULL. When `value` is NULL, the
    entry of the key is removed. */
void tavoContainer_setBufferInfoAtIndex(TavoContainer* container, int buffer, int position, t_symbol* key,
                                        const t_atom* value);

// Getters answer whether the entry exists and has the type asked for. If not, they leave the output alone.
bool tavoContainer_getBufferInfo(const TavoContainer* container, t_symbol* key, t_atom* value, int buffer);
bool tavoContainer_getBufferInfoAtIndex(const TavoContainer* container, int position, t_symbol** key,
                                        t_atom* value, int buffer);

bool tavoContainer_getBufferInfoLong(const TavoContainer* container, t_symbol* key, int32_t* value,
                                     int buffer);
bool tavoContainer_getBufferInfoFloat(const TavoContainer* container, t_symbol* key, double* value,
                                      int buffer);
bool tavoContainer_getBufferInfoSym(const TavoContainer* container, t_symbol* key, t_symbol** value,
                                    int buffer);

/** All entries as key, value, key, value … in a new array, which the caller frees with sysmem_freeptr. When
    the caller brings an array of its own in `count` and `atoms`, nothing is written. */
bool tavoContainer_getBufferInfoAtoms(const TavoContainer* container, int* count, t_atom** atoms, int buffer);

/** The name and info that a request gives to the buffer that it fills. */
struct TavoBufferAttrs
{
    TavoHashTable info;
    int32_t bufferIndex = -1; // -1: not given
    t_symbol* name = nullptr; // NULL: not given
};

void tavoBufferAttrs_init(TavoBufferAttrs* attrs);
void tavoBufferAttrs_deinit(TavoBufferAttrs* attrs);
/** Forgets everything that was given. */
void tavoBufferAttrs_clear(TavoBufferAttrs* attrs);

/** Gives the buffer the name, unless another buffer has it, and adds the info entries to its table. Takes no
    lock: the caller holds the container lock for writing. */
void tavoContainer_applyBufferAttrs(TavoContainer* container, int buffer, const TavoBufferAttrs* attrs);
