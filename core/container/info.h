// Buffer info: one table of key symbols and values for each buffer of a container.
//
// The functions that take the buffer-info lock themselves may be called while the container is locked for
// reading. A buffer that doesn't exist has no table: nothing is changed and nothing found.
#pragma once

#include "core/container/record.h"

/** The table without a lock, for those who hold the container for writing. The buffer is clamped. */
TavoHashTable* tavoContainer_getBufferInfoTable(const TavoContainer* container, int buffer);

void tavoContainer_clearBufferInfo(TavoContainer* container, int buffer);
/** Without a value the entry is removed. */
void tavoContainer_setBufferInfo(TavoContainer* container, int buffer, t_symbol* key, const t_atom* value);
/** Changes the entry at a position where it stands, with a new key if one is given. Without a value the entry
    of that key is removed. */
void tavoContainer_setBufferInfoAtIndex(TavoContainer* container, int buffer, int position, t_symbol* key,
                                        const t_atom* value);

// Getters answer 1 when the entry exists (and has the kind asked for), else 0 and leave the output alone.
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
    the caller brings an array of its own, nothing is written. */
bool tavoContainer_getBufferInfoAtoms(const TavoContainer* container, int* count, t_atom** atoms, int buffer);

/** What a request says of the buffer that it fills. */
struct TavoBufferAttrs
{
    TavoHashTable info;
    int32_t bufferIndex = -1; // -1: not given
    t_symbol* name = nullptr; // NULL: not given
};

void tavoBufferAttrs_init(TavoBufferAttrs* attrs);
void tavoBufferAttrs_deinit(TavoBufferAttrs* attrs);
/** Back to nothing given. */
void tavoBufferAttrs_clear(TavoBufferAttrs* attrs);

/** Gives the buffer the name, unless a buffer has it, and puts the info entries into its table. Takes no
    lock. */
void tavoContainer_applyBufferAttrs(TavoContainer* container, int buffer, const TavoBufferAttrs* attrs);
