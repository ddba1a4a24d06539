// Families of buffer~ objects. The host reports changes of a buffer~ to an object, so each member of a family
// has a small object (BufferRef) that passes them on to all references.
//
// Look-ups take no lock. When the table of members is full, a larger one replaces it, and the old one is kept
// until the array is freed. A new member is counted only when it stands in the table. Releasing the last
// reference frees the array; before that it waits for look-ups through the reference to end.

#include "container/data/audioBuffers.h"

#include "core/support/lock.h"
#include "maxhelpers/record.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace {

/** The index of the buffer~ that is named like the container: it is used for all of its buffers. */
constexpr int everyIndex = -1;
constexpr size_t smallestTable = 256;

struct BufferRef
{
    t_object object;
    AudioBufferArray* array = nullptr;
    t_buffer_ref* reference = nullptr;
    int32_t index = everyIndex;
    std::atomic<bool> counted = false; // whether `existing` includes this member
    std::atomic<uint32_t> version = 0; // counts changes of the samples
};

}

struct AudioBufferArray
{
    t_object object;
    t_symbol* name = nullptr;
    BufferRef* main = nullptr;

    std::atomic<BufferRef* const*> members = nullptr;
    std::atomic<int32_t> count = 0;
    std::atomic<int32_t> existing = 0;           // members that have a buffer~
    std::vector<std::vector<BufferRef*>> tables; // the last one is in use
    std::mutex growing;

    std::vector<AudioBufferArrayRef*> holders; // the newest first
    TavoRwLock holdersLock;
};

namespace {

struct Registry
{
    std::mutex mutex;
    std::map<t_symbol*, AudioBufferArray*> arrays;
};

Registry& registry()
{
    static auto* all = new Registry; // never freed, since references may outlive static objects
    return *all;
}

/** The empty buffer~ that stands for missing members. Exists as long as there is any array. */
std::atomic<t_buffer_obj*> placeholder = nullptr;

void updateCount(BufferRef* member)
{
    const bool exists = member->index != everyIndex && buffer_ref_exists(member->reference);
    if (member->counted.exchange(exists) != exists) member->array->existing += exists ? 1 : -1;
}

bool looksAt(const AudioBufferArrayRef* holder, const BufferRef* member)
{
    if (holder->hearsOfAll) return true;
    return member->index == everyIndex ? holder->currentIndex >= 0 : holder->currentIndex == member->index;
}

t_max_err bufferRef_notify(BufferRef* member, t_symbol* senderName, t_symbol* message, void* sender,
                           void* data)
{
    static const t_symbol* const modified = gensym("buffer_modified");
    static const t_symbol* const binding = gensym("globalsymbol_binding");
    const t_max_err result = buffer_ref_notify(member->reference, senderName, message, sender, data);
    const int code = message == modified  ? AudioBufferModified
                     : message == binding ? AudioBufferBound
                                          : AudioBufferOther;
    if (code == AudioBufferOther && result != MAX_ERR_NONE) return result;
    if (code != AudioBufferModified) updateCount(member);
    member->version++;

    TavoReadGuard guard(member->array->holdersLock);
    for (const AudioBufferArrayRef* holder : member->array->holders)
        if (holder->callback && (code != AudioBufferModified || looksAt(holder, member)))
            holder->callback(holder->owner, code);
    return result;
}

void bufferRef_free(BufferRef* member)
{
    object_free(member->reference);
    maxRecord_destroy(member);
}

void array_free(AudioBufferArray* array)
{
    object_free(array->main);
    for (int i = 0; i < array->count; i++) object_free(array->members[i]);
    maxRecord_destroy(array);
}

/** Makes an object of a host class that only this file uses. The class is registered with the first
    object. */
template <typename Record>
Record* newObject(const char* className, void (*free)(Record*), method notify = nullptr)
{
    t_class* c = class_findbyname(gensym("nobox"), gensym(className));
    if (!c) {
        c = class_new(className, nullptr, asMethod(free), sizeof(Record), nullptr, 0);
        if (notify) class_addmethod(c, notify, "notify", A_CANT, 0);
        class_register(gensym("nobox"), c);
    }
    return maxRecord_new<Record>(c);
}

BufferRef* bufferRef_new(AudioBufferArray* array, t_symbol* name, int index)
{
    BufferRef* member = newObject("BufferRefClass", bufferRef_free, asMethod(&bufferRef_notify));
    if (!member) return nullptr;
    member->array = array;
    member->index = index;
    member->reference = buffer_ref_new(&member->object, name);
    updateCount(member);
    return member;
}

void grow(AudioBufferArray* array, int count)
{
    std::lock_guard lock(array->growing);
    for (int i = array->count; i < count; i++) {
        if (array->tables.empty() || size_t(i) == array->tables.back().size()) {
            std::vector<BufferRef*> larger(std::max(smallestTable, 2 * size_t(i)));
            std::copy_n(array->members.load(), i, larger.data());
            array->members = array->tables.emplace_back(std::move(larger)).data();
        }
        BufferRef* member = bufferRef_new(array, audioBufferArray_memberName(array->name, i), i);
        if (!member) return;
        array->tables.back()[i] = member;
        array->count = i + 1;
    }
}

/** The caller holds the registry's mutex. NULL when out of memory. */
AudioBufferArray* findOrCreate(t_symbol* name)
{
    auto& arrays = registry().arrays;
    if (const auto found = arrays.find(name); found != arrays.end()) return found->second;
    AudioBufferArray* array = newObject("AudioBufferArrayClass", array_free);
    if (!array) return nullptr;
    array->name = name;
    array->main = bufferRef_new(array, name, everyIndex);
    if (!array->main) {
        object_free(array);
        return nullptr;
    }
    if (arrays.empty())
        placeholder = static_cast<t_object*>(object_new_typed(gensym("box"), gensym("buffer~"), 0, nullptr));
    return arrays[name] = array;
}

/** Calls look(array) and keeps the array from being freed meanwhile. `array` is NULL for a detached
    reference. */
template <typename Look>
auto lookUp(const AudioBufferArrayRef* ref, Look look)
{
    ref->lookUps++;
    const auto result = look(ref->array.load());
    ref->lookUps--;
    return result;
}

}

void audioBufferArrayRef_init(AudioBufferArrayRef* ref, void* owner, AudioBufferCallback callback)
{
    std::construct_at(ref);
    ref->owner = owner;
    ref->callback = callback;
}

void audioBufferArrayRef_setName(AudioBufferArrayRef* ref, t_symbol* name)
{
    if (name && name == ref->name) return;
    if (ref->name || !name) audioBufferArrayRef_release(ref);
    if (!name) return;
    std::lock_guard lock(registry().mutex);
    AudioBufferArray* array = findOrCreate(name);
    if (!array) return;
    ref->name = name;
    ref->array = array;
    TavoWriteGuard guard(array->holdersLock);
    array->holders.insert(array->holders.begin(), ref);
}

void audioBufferArrayRef_release(AudioBufferArrayRef* ref)
{
    AudioBufferArray* array = ref->array.exchange(nullptr);
    ref->name = nullptr;
    ref->currentIndex = -1;
    ref->numBuffers = 0;
    if (!array) return;
    while (ref->lookUps > 0) std::this_thread::yield();

    std::lock_guard lock(registry().mutex);
    {
        TavoWriteGuard guard(array->holdersLock);
        std::erase(array->holders, ref);
        if (!array->holders.empty()) return;
    }
    registry().arrays.erase(array->name);
    object_free(array);
    if (registry().arrays.empty()) object_free(placeholder.exchange(nullptr));
}

void audioBufferArrayRef_setNumBuffers(AudioBufferArrayRef* ref, int count)
{
    ref->numBuffers = lookUp(ref, [count](AudioBufferArray* array) {
        if (array) grow(array, count);
        return array ? std::min<int>(count, array->count) : 0;
    });
}

int audioBufferArrayRef_countMembers(AudioBufferArrayRef* ref)
{
    AudioBufferArray* array = ref->array;
    for (int count = 0; array; count++) {
        grow(array, count + 1);
        if (count == array->count || !buffer_ref_exists(array->members[count]->reference)) return count;
    }
    return 0;
}

int audioBufferArrayRef_getNumBuffers(const AudioBufferArrayRef* ref)
{
    if (const int own = ref->numBuffers; own > 0) return own;
    return lookUp(ref, [](const AudioBufferArray* array) { return array ? array->count.load() : 1; });
}

t_buffer_obj* audioBufferArrayRef_peekBuffer(const AudioBufferArrayRef* ref, int index)
{
    return lookUp(ref, [index](const AudioBufferArray* array) -> t_buffer_obj* {
        if (!array) return nullptr;
        if (t_buffer_obj* main = buffer_ref_getobject(array->main->reference)) return main;
        if (index < 0 || index >= array->count) return nullptr;
        if (t_buffer_obj* member = buffer_ref_getobject(array->members[index]->reference)) return member;
        return array->existing > 0 ? placeholder.load() : nullptr;
    });
}

uint32_t audioBufferArrayRef_getVersion(const AudioBufferArrayRef* ref, int index)
{
    return lookUp(ref, [index](const AudioBufferArray* array) -> uint32_t {
        if (!array) return 0;
        const bool isMember =
            !buffer_ref_getobject(array->main->reference) && index >= 0 && index < array->count;
        return (isMember ? array->members[index] : array->main)->version;
    });
}

t_buffer_obj* audioBufferArrayRef_getBuffer(AudioBufferArrayRef* ref, int index)
{
    ref->currentIndex = index;
    return audioBufferArrayRef_peekBuffer(ref, index);
}

t_buffer_obj* audioBufferArrayRef_getCurrentBuffer(const AudioBufferArrayRef* ref)
{
    return audioBufferArrayRef_peekBuffer(ref, ref->currentIndex);
}

t_buffer_obj* audioBufferArrayRef_getWritableBuffer(AudioBufferArrayRef* ref, int index)
{
    t_buffer_obj* buffer = audioBufferArrayRef_getBuffer(ref, index);
    return audioBufferArray_isPlaceholder(buffer) ? nullptr : buffer;
}

bool audioBufferArray_isPlaceholder(const t_buffer_obj* buffer)
{
    return !buffer || buffer == placeholder;
}

bool audioBufferArrayRef_isPolyBuffer(const AudioBufferArrayRef* ref)
{
    if (!ref->name || !ref->name->s_thing) return false;
    const t_symbol* className = object_classname(ref->name->s_thing);
    return className == gensym("polybuffer~") || className == gensym("polybuffer");
}

t_symbol* audioBufferArray_memberName(const t_symbol* name, int index)
{
    return gensym((name->s_name + ("." + std::to_string(int64_t(index) + 1))).c_str());
}
