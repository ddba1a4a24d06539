// A look-up table from words to numbers, for the keywords of attributes and messages.
#pragma once

#include "core/support/hash.h"

/** Filled once and then only read, by any thread. It lives as long as the process. */
class TavoKeywordIds
{
public:
    TavoKeywordIds() { tavoHash_init(&table, 2); }

    void add(const char* word, int id)
    {
        tavoHash_put(&table, tavoAtom_fromSym(gensym(word)), tavoAtom_fromLong(id));
    }

    /** 0 for an unknown word. */
    int find(const t_symbol* word) const
    {
        t_atom id;
        const t_atom key = tavoAtom_fromSym(const_cast<t_symbol*>(word));
        return tavoHash_get(&table, key, &id) ? int(id.a_w.w_long) : 0;
    }

private:
    TavoHashTable table;
};
