// Symbols: interned texts.
//
// The table is split by hash, so that threads that look up different texts seldom wait for each other.
// Symbols and the table itself live until the process ends, also for code that runs while it exits.

#include <algorithm>
#include <array>
#include <cstring>
#include <string_view>

#include <strings.h>

#include "internal.h"

namespace {

// Gives equal texts the same t_symbol, so that symbols can be compared by address. gensym and
// symbol_unique both go through intern, which picks a shard by hash and searches and inserts under
// that shard's lock. The table of common symbols is filled through gensym on first use.
struct Shard
{
    std::mutex lock;
    std::unordered_map<std::string_view, t_symbol*> symbols;
};

Shard& shardOf(std::string_view text)
{
    static auto& shards = *new std::array<Shard, 64>;
    return shards[std::hash<std::string_view>()(text) % shards.size()];
}

t_symbol* makeSymbol(std::string_view text)
{
    auto* name = new char[text.size() + 1];
    std::memcpy(name, text.data(), text.size());
    name[text.size()] = 0;
    return new t_symbol{name, nullptr};
}

/** The symbol of a text, and whether it is new. */
std::pair<t_symbol*, bool> intern(std::string_view text)
{
    Shard& shard = shardOf(text);
    // Held over both search and insertion, or two threads could each make a symbol for the same
    // text.
    std::lock_guard guard(shard.lock);
    auto found = shard.symbols.find(text);
    if (found != shard.symbols.end()) return {found->second, false};
    t_symbol* symbol = makeSymbol(text);
    // The key must view the symbol's own copy of the text, because the caller's may be gone after
    // the call.
    shard.symbols.emplace(symbol->s_name, symbol);
    return {symbol, true};
}

t_common_symbols_table makeCommonSymbols()
{
    return {.s_nothing = gensym(""),
            .s_int = gensym("int"),
            .s_float = gensym("float"),
            .s_list = gensym("list"),
            .s_bang = gensym("bang"),
            .s_anything = gensym("anything"),
            .s_long = gensym("long"),
            .s_float32 = gensym("float32"),
            .s_float64 = gensym("float64"),
            .s_symbol = gensym("symbol"),
            .s_atom = gensym("atom"),
            .s_atom_long = gensym("atom_long"),
            .s_box = gensym("box"),
            .s_nobox = gensym("nobox"),
            .s_notify = gensym("notify"),
            .s_free = gensym("free"),
            .s_willfree = gensym("willfree"),
            .s_modified = gensym("modified"),
            .s_attr_modified = gensym("attr_modified")};
}

}

t_symbol* gensym(const char* text)
{
    // Null counts as the empty text.
    return intern(text ? text : "").first;
}

t_symbol* gensym_tr(const char* text)
{
    return gensym(text);
}

t_symbol* symbol_unique(void)
{
    static std::atomic<unsigned> counter = 0;
    // Skips names that are already interned: if gensym("u1") came first, the first unique symbol
    // is "u2".
    for (;;) {
        auto [symbol, isNew] = intern("u" + std::to_string(++counter));
        if (isNew) return symbol;
    }
}

void symbolarray_sort(long count, t_symbol** symbols)
{
    // A negative count sorts nothing.
    std::sort(symbols, symbols + std::max(count, 0L), [](const t_symbol* a, const t_symbol* b) {
        const int order = strcasecmp(a->s_name, b->s_name);
        // Texts that differ only in case are ordered by their bytes, so "ABC" comes before "abc"
        // and the result doesn't depend on the input order.
        return order != 0 ? order < 0 : std::strcmp(a->s_name, b->s_name) < 0;
    });
}

t_common_symbols_table* common_symbols_gettable(void)
{
    static t_common_symbols_table table = makeCommonSymbols();
    return &table;
}

void common_symbols_init(void)
{
    // Fills the table now instead of at its first use.
    common_symbols_gettable();
}
