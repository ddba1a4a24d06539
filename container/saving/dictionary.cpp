// Containers as dictionaries. formats/tree decides which members are written and how they are read. This file
// turns its objects into dictionaries and its lists into atom arrays. Each is put into its parent when it is
// begun, so that the outermost dictionary owns them all.

#include "container/saving/dictionary.h"

#include "container/saving/atoms.h"
#include "core/container/record.h"
#include "core/support/atomValues.h"
#include "formats/target.h"
#include "formats/tree/tree.h"

#include <vector>

namespace {

class DictionaryWriter : public TavoTreeWriter
{
public:
    explicit DictionaryWriter(t_dictionary* top) : open{top} {}

    void beginObject(const char* key) override { begin(key, dictionary_new()); }
    void beginList(const char* key) override { begin(key, atomarray_new(0, nullptr)); }
    void end() override { open.pop_back(); }
    void putFlag(const char* key, bool value) override { put(key, tavoAtom_fromLong(value)); }
    void put(const char* key, const t_atom& value) override
    {
        const t_atom atom = value.a_type == A_NOTHING ? tavoAtom_fromLong(0) : value;
        if (key)
            dictionary_appendatom(static_cast<t_dictionary*>(open.back()), gensym(key), &atom);
        else
            atomarray_appendatom(static_cast<t_atomarray*>(open.back()), &atom);
    }

private:
    void begin(const char* key, void* made)
    {
        put(key, tavoAtom_fromObj(made));
        open.push_back(made);
    }

    std::vector<void*> open;
};

class DictionaryObject : public TavoTreeObject
{
public:
    explicit DictionaryObject(const t_dictionary* d) : dictionary(d) {}

    double number(const char* key, double missing) const override
    {
        dictionary_getfloat(dictionary, gensym(key), &missing);
        return missing;
    }
    t_symbol* text(const char* key) const override
    {
        t_symbol* text = nullptr;
        dictionary_getsym(dictionary, gensym(key), &text);
        return text;
    }
    std::unique_ptr<TavoTreeList> list(const char* key) const override;

private:
    const t_dictionary* dictionary;
};

class AtomList : public TavoTreeList
{
public:
    explicit AtomList(TavoAtoms all) : atoms(all) {}

    int size() const override { return int(atoms.size()); }
    double number(int i) const override
    {
        return tavoAtom_isNumber(atoms[i]) ? tavoAtom_getNumber(atoms[i]) : 0;
    }
    t_symbol* text(int i) const override { return tavoAtom_getText(atoms[i]); }
    t_atom value(int i) const override { return tavoAtom_getInfoValue(atoms[i]); }
    std::unique_ptr<TavoTreeList> list(int i) const override
    {
        const auto inner = tavoAtom_getList(atoms[i]);
        return inner ? std::make_unique<AtomList>(*inner) : nullptr;
    }
    std::unique_ptr<TavoTreeObject> object(int i) const override
    {
        if (!tavoAtom_holds(atoms[i], "dictionary")) return nullptr;
        return std::make_unique<DictionaryObject>(reinterpret_cast<t_dictionary*>(atoms[i].a_w.w_obj));
    }

private:
    TavoAtoms atoms;
};

std::unique_ptr<TavoTreeList> DictionaryObject::list(const char* key) const
{
    long ac = 0;
    t_atom* av = nullptr;
    if (dictionary_getatoms(dictionary, gensym(key), &ac, &av) != MAX_ERR_NONE) return nullptr;
    return std::make_unique<AtomList>(TavoAtoms(av, ac));
}

void clearContent(t_dictionary* dictionary)
{
    std::vector<std::pair<t_symbol*, t_atom_long>> kept;
    for (t_symbol* key : {gensym("tavo_internal"), gensym("tavo_count")})
        if (t_atom_long value; dictionary_getlong(dictionary, key, &value) == MAX_ERR_NONE)
            kept.emplace_back(key, value);
    dictionary_clear(dictionary);
    for (const auto& [key, value] : kept) dictionary_appendlong(dictionary, key, value);
}

}

void tavoContainer_toDict(const TavoContainer* container, t_dictionary* dictionary,
                          const TavoFileOptions& options)
{
    dictionary_transaction_lock(dictionary);
    clearContent(dictionary);
    {
        DictionaryWriter writer(dictionary);
        TavoReadGuard guard(container->lock);
        tavoTree_write(writer, container, -1, -1, options);
    }
    dictionary_transaction_unlock(dictionary);
}

bool tavoContainer_fromDict(TavoContainer* container, t_dictionary* dictionary)
{
    const TavoOwnedContainer read(tavoContainer_new());
    if (!read) return false;
    dictionary_transaction_lock(dictionary);
    const int status = tavoTree_read(DictionaryObject(dictionary), read.get());
    dictionary_transaction_unlock(dictionary);
    if (status < TavoFileDone) return false;
    TavoWriteGuard guard(container->lock);
    tavoTree_takeOver(container, read.get());
    return true;
}
