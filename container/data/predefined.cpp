// Registrations of predefined tracks. They are a short list, which every query searches. A pass over them
// runs under the container lock and the list's mutex, and only notes the events and warnings: these are sent
// afterwards, since their receivers may query predefined tracks or lock the container.

#include "container/data/predefined.h"

#include "container/data/predefinedLayout.h"
#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/track/attrs.h"
#include "core/track/listeners.h"

#include <max/console.h>
#include <max/time.h>

#include <algorithm>
#include <string>
#include <utility>

namespace {

using Entry = TavoPredefTracks::Entry;

// Callers of these functions hold the mutex.

template <typename Matches>
Entry* findEntry(MaxTavo* data, Matches matches)
{
    const auto found = std::ranges::find_if(data->predefined.entries, matches);
    return found == data->predefined.entries.end() ? nullptr : &*found;
}

Entry* atIndex(MaxTavo* data, int index)
{
    return index < 0 ? nullptr : findEntry(data, [=](const Entry& entry) { return entry.index == index; });
}

Entry* ofName(MaxTavo* data, const t_symbol* name)
{
    return name ? findEntry(data, [=](const Entry& entry) { return entry.set->name == name; }) : nullptr;
}

const Entry* lookUp(MaxTavo* data, int index, const t_symbol* name)
{
    if (index >= TavoMaxPredefTracks) return nullptr;
    if (name) return ofName(data, name);
    const Entry* entry = atIndex(data, index);
    return entry && !entry->set->name ? entry : nullptr;
}

/** The registration that holds the track at an index of the locked container, or NULL. */
Entry* holderOf(MaxTavo* data, int trackIndex)
{
    const int run = data->predefined.run;
    Entry* placed = trackIndex < run ? atIndex(data, trackIndex) : nullptr;
    if (placed) return placed;
    Entry* named = ofName(data, tavoContainer_getTrackName(&data->container, trackIndex));
    return named && named->index < run ? named : nullptr; // behind the run, tracks aren't as declared
}

/** Whether the container already has the track of a registration, with frames in some buffer. */
bool isThereWithFrames(const TavoContainer* container, const Entry& entry)
{
    const int index = entry.index < 0 ? tavoContainer_getTrackIndex(container, entry.set->name) : entry.index;
    return tavoContainer_getTrackName(container, index) == entry.set->name &&
           tavoContainer_holdsOtherFrames(container, index, {});
}

/** Whether an opening patch has brought back the track that this registration had made. */
bool isRestored(const MaxTavo* data, const Entry& entry)
{
    return std::ranges::any_of(data->predefined.restored, [&](const TavoPredefTracks::Restored& track) {
        return track.name == entry.set->name && (track.name || track.index == entry.index);
    });
}

bool isShared(const MaxTavo* data, const t_symbol* name)
{
    return std::ranges::count(data->predefined.shared, name) > 0;
}

template <typename Matches>
void dropEntries(MaxTavo* data, Matches matches)
{
    std::erase_if(data->predefined.entries, [&](const Entry& entry) {
        if (!matches(entry)) return false;
        if (entry.owned) {
            tavoTrackAttrs_deinit(entry.set);
            delete entry.set;
        }
        return true;
    });
}

/** Removes the track of a registration, if it still is where it was declared: any other track is the user's
    data, and so is one that had frames before it was declared. Tracks behind it in the run are removed, too,
    unless they hold frames. With `keepsFrames` that also goes for the registration's own track. */
void removeTracksOf(MaxTavo* data, const Entry& entry, bool keepsFrames)
{
    TavoContainer* container = &data->container;
    const auto remove = [&](int trackIndex, bool isOwn) {
        if (isOwn && entry.keepsTrack) return;
        if ((isOwn && !keepsFrames) || !tavoContainer_holdsOtherFrames(container, trackIndex, {}))
            tavoContainer_removeTrack(container, trackIndex);
    };
    if (entry.index < 0) return remove(tavoContainer_getTrackIndex(container, entry.set->name), true);
    for (int32_t& run = data->predefined.run; run > entry.index; run--) {
        const Entry* last = atIndex(data, run - 1);
        if (last && last->set->name == tavoContainer_getTrackName(container, run - 1))
            remove(run - 1, last == &entry);
    }
}

/** What a pass has done, for the events and warnings that follow it. */
struct Pass
{
    TavoPredefChanges changes;
    std::vector<std::string> errors;
    bool outOfMemory = false;

    /** Makes the track of a registration. False when it isn't there as declared afterwards. */
    bool make(MaxTavo* data, Entry& entry)
    {
        TavoContainer* container = &data->container;
        const int holder = tavoContainer_getTrackIndex(container, entry.set->name);
        if (entry.index >= 0 && holder >= 0 && holder != entry.index)
            return refuse(entry,
                          "track " + std::to_string(holder + 1) + " is named " + entry.set->name->s_name);
        if (!std::exchange(entry.isMade, true))
            entry.keepsTrack |= isShared(data, entry.set->name) ||
                                (isThereWithFrames(container, entry) && !isRestored(data, entry));
        if (tavoPredef_makeTrack(container, entry.set, entry.index, &changes)) return true;
        outOfMemory = true;
        errors.push_back("out of memory while creating predefined track");
        return false;
    }

    bool refuse(const Entry& entry, const std::string& reason)
    {
        errors.push_back("cannot predefine track " + std::to_string(entry.index + 1) + " (" + reason + ")");
        return false;
    }

    /** Sends the events and warnings, after all locks have been released. */
    void tell(MaxTavo* data) const
    {
        for (TavoTrack* track : changes.touched) {
            tavoTrack_changed(track);
            tavoTrack_release(track);
        }
        if (!data->verbose) return;
        for (const std::string& text : changes.warnings) object_warn(&data->object, "%s", text.c_str());
        for (const std::string& text : errors) object_error(&data->object, "%s", text.c_str());
    }
};

void makeAll(MaxTavo* data, Pass& pass)
{
    int32_t& run = data->predefined.run = 0;
    for (int index = 0; index < TavoMaxPredefTracks; index++) {
        Entry* entry = atIndex(data, index);
        if (entry && index != run)
            pass.refuse(*entry, "predefined indices are discontinuous");
        else if (entry && pass.make(data, *entry))
            run++;
    }
    for (Entry& entry : data->predefined.entries)
        if (entry.index < 0 && entry.set->name && !pass.make(data, entry)) break;
}

void add(MaxTavo* data, TavoTrackAttrs* set, bool owned)
{
    const int index = std::max(set->index, -1);
    std::lock_guard lock(data->predefined.mutex);
    dropEntries(data, [&](const Entry& other) {
        return other.set == set || (index >= 0 && other.index == index) ||
               (set->name && other.set->name == set->name);
    });
    data->predefined.entries.push_back({set, index, owned});
    qelem_front(data->predefined.queue);
}

bool isDeclaration(const TavoTrackAttrs* set)
{
    return set->index < TavoMaxPredefTracks && (set->index >= 0 || set->name);
}

/** Ends the registrations that match. */
template <typename Matches>
void undefine(MaxTavo* data, Matches matches, bool keepsFrames)
{
    {
        std::lock_guard lock(data->predefined.mutex);
        if (!findEntry(data, matches)) return; // avoids waiting for the container lock
    }
    {
        TavoWriteGuard guard(data->container.lock);
        std::lock_guard lock(data->predefined.mutex);
        for (const Entry& entry : data->predefined.entries)
            if (matches(entry) && entry.index >= 0) removeTracksOf(data, entry, keepsFrames);
        for (const Entry& entry : data->predefined.entries)
            if (matches(entry) && entry.index < 0) removeTracksOf(data, entry, keepsFrames);
        dropEntries(data, matches);
        if (!data->predefined.entries.empty()) qelem_set(data->predefined.queue);
    }
    tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
}

bool anyEntry(const Entry&)
{
    return true;
}

void createQueued(MaxTavo* data)
{
    const MaxTavoHold hold(data); // the last user may be freed during the events
    data->isLayoutOnly = false;   // the patch has been opened
    maxTavo_createPredefTracks(data, true);
    std::lock_guard lock(data->predefined.mutex);
    data->predefined.restored.clear();
}

}

void maxTavo_initPredefTracks(MaxTavo* data)
{
    data->predefined.queue = qelem_new(data, asMethod(&createQueued));
}

void maxTavo_freePredefTracks(MaxTavo* data)
{
    qelem_free(data->predefined.queue);
    dropEntries(data, anyEntry);
}

void maxTavo_predefTrack(MaxTavo* data, TavoTrackAttrs* set)
{
    if (isDeclaration(set)) add(data, set, false);
}

void maxTavo_adoptPredefTrack(MaxTavo* data, TavoTrackAttrs* set)
{
    if (isDeclaration(set)) {
        add(data, set, true);
        return;
    }
    tavoTrackAttrs_deinit(set);
    delete set;
}

void maxTavo_undefTrack(MaxTavo* data, const TavoTrackAttrs* set)
{
    undefine(
        data, [set](const Entry& entry) { return entry.set == set; }, false);
}

void maxTavo_undefAllTracks(MaxTavo* data)
{
    undefine(data, anyEntry, true);
}

int maxTavo_getPredefStatus(MaxTavo* data, int index, const t_symbol* name)
{
    if (index >= TavoMaxPredefTracks) return 0;
    std::lock_guard lock(data->predefined.mutex);
    const Entry *placed = atIndex(data, index), *named = ofName(data, name);
    const bool same = (placed && placed->set->name == name) || (named && named->index == index);
    return (placed ? TavoPredefIndex : 0) | (named ? TavoPredefName : 0) | (same ? TavoPredefSame : 0);
}

bool maxTavo_isNameOfBox(MaxTavo* data, const t_symbol* name)
{
    std::lock_guard lock(data->predefined.mutex);
    const Entry* entry = ofName(data, name);
    return entry && !entry->owned; // what clients have declared is theirs
}

bool maxTavo_isPredefTrack(MaxTavo* data, int index)
{
    std::lock_guard lock(data->predefined.mutex);
    return holderOf(data, index);
}

bool maxTavo_isTrackOfBox(MaxTavo* data, int index)
{
    std::lock_guard lock(data->predefined.mutex);
    const Entry* entry = holderOf(data, index);
    return entry && !entry->owned;
}

bool maxTavo_goesWithPredef(MaxTavo* data, int index)
{
    std::lock_guard lock(data->predefined.mutex);
    const Entry* entry = holderOf(data, index);
    return entry && entry->isMade && !entry->keepsTrack;
}

void maxTavo_keepPredefTrack(MaxTavo* data, int index)
{
    std::lock_guard lock(data->predefined.mutex);
    if (Entry* entry = holderOf(data, index)) entry->keepsTrack = true;
}

void maxTavo_sharePredefTrack(MaxTavo* data, const TavoTrackAttrs* set)
{
    std::lock_guard lock(data->predefined.mutex);
    if (set->name && !isShared(data, set->name)) data->predefined.shared.push_back(set->name);
    Entry* entry = set->name ? ofName(data, set->name) : atIndex(data, set->index);
    if (entry) entry->keepsTrack = true;
}

void maxTavo_notePredefRestored(MaxTavo* data, const t_symbol* name, int index)
{
    std::lock_guard lock(data->predefined.mutex);
    data->predefined.restored.push_back({name, index});
}

int maxTavo_getPredefRun(MaxTavo* data)
{
    std::lock_guard lock(data->predefined.mutex);
    return data->predefined.run;
}

TavoTrackAttrs* maxTavo_findPredefTrack(MaxTavo* data, int index, const t_symbol* name)
{
    std::lock_guard lock(data->predefined.mutex);
    const Entry* entry = lookUp(data, index, name);
    return entry ? entry->set : nullptr;
}

t_symbol* maxTavo_getPredefTrackGui(MaxTavo* data, int index, const t_symbol* name)
{
    std::lock_guard lock(data->predefined.mutex);
    const Entry* entry = lookUp(data, index, name);
    t_atom gui;
    const bool has = entry && tavoHash_get(&entry->set->info, tavoAtom_fromSym(gensym("gui")), &gui);
    return has && gui.a_type == A_SYM ? gui.a_w.w_sym : gensym("");
}

bool maxTavo_createPredefTracks(MaxTavo* data, bool notify)
{
    Pass pass;
    {
        TavoWriteGuard guard(data->container.lock);
        std::lock_guard lock(data->predefined.mutex);
        makeAll(data, pass);
    }
    pass.tell(data);
    if (pass.changes.created > 0 && notify) {
        const int32_t wasNotifying = data->predefined.notifying.exchange(1);
        tavoContainer_notify(&data->container, TavoPredefTracksAdded, -1, -1);
        data->predefined.notifying = wasNotifying;
    }
    return !pass.outOfMemory;
}

void maxTavo_restorePredefTracks(MaxTavo* data)
{
    if (tavoContainer_peekNumTracks(&data->container) < 1) maxTavo_createPredefTracks(data, true);
}

int maxTavo_applyPredefTrack(MaxTavo* data, TavoTrackAttrs* set)
{
    Pass pass;
    bool made;
    {
        TavoWriteGuard guard(data->container.lock);
        std::lock_guard lock(data->predefined.mutex);
        const Entry* entry = set->name ? ofName(data, set->name) : atIndex(data, set->index);
        if (!entry || entry->index >= data->predefined.run) return TavoPredefConflict;
        if (entry->set != set && !tavoPredef_differ(entry->set, set)) return TavoPredefConflict;
        Entry changed = *entry;
        changed.set = set;
        made = pass.make(data, changed);
    }
    pass.tell(data);
    if (pass.changes.created > 0) tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
    return made ? 0 : pass.outOfMemory ? -2 : TavoPredefConflict;
}

void maxTavo_formNewBuffers(MaxTavo* data, int first, int count)
{
    TavoContainer* container = &data->container;
    std::lock_guard lock(data->predefined.mutex);
    for (const Entry& entry : data->predefined.entries) {
        if (entry.index >= data->predefined.run) continue;
        TavoTrackAttrs* set = entry.set;
        const int at = set->name ? tavoContainer_getTrackIndex(container, set->name) : entry.index;
        for (int b = first; b < first + count; b++)
            if (tavoContainer_getTrack(container, b, at)) tavoPredef_formTrack(container, set, b, at);
    }
}

int maxTavo_setNumBuffers(MaxTavo* data, int count)
{
    const int before = data->container.numBuffers;
    const int reached = tavoContainer_setNumBuffers(&data->container, count);
    if (reached > before) maxTavo_formNewBuffers(data, before, reached - before);
    return reached;
}
