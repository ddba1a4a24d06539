// Keeps the edits of time of each track until listeners were told of them.
//
// A commit doesn't remove them, because it may run on an audio thread, which must not free memory. It only
// clears the flag TavoTrackTimeShifted. The next edit finds the flag cleared, and then overwrites the old
// entries. Entries change only under a TavoGateGuard (gate.h), so a committing thread can read them safely.

#include "core/track/timeShifts.h"

#include "core/track/gate.h"
#include "core/track/listeners.h"

#include <mutex>
#include <unordered_map>
#include <vector>

namespace {

constexpr size_t mostShifts = 4096; // a silent track would collect them for ever

using Notes = std::unordered_map<const TavoTrack*, std::vector<TavoTimeShift>>;

std::mutex notesLock; // never held for long: an audio thread may take it

/** Never freed, since tracks may still be freed when the program ends. */
Notes& allNotes()
{
    static auto* notes = new Notes;
    return *notes;
}

}

void tavoTrack_noteTimeShift(TavoTrack* track, const TavoTimeShift& shift)
{
    const TavoGateGuard gate(track);
    const std::lock_guard guard(notesLock);
    std::vector<TavoTimeShift>& shifts = allNotes()[track];
    if (!(track->changedFlags & TavoTrackTimeShifted)) shifts.clear();
    if (shifts.size() < mostShifts) shifts.push_back(shift);
    tavoTrack_setChangedFlags(track, TavoTrackTimeShifted);
}

std::span<const TavoTimeShift> tavoTrack_getTimeShifts(const TavoTrack* track, uint32_t flags)
{
    if (!(flags & TavoTrackTimeShifted)) return {};
    const std::lock_guard guard(notesLock);
    const auto found = allNotes().find(track);
    return found == allNotes().end() ? std::span<const TavoTimeShift>() : found->second;
}

void tavoTrack_forgetTimeShifts(const TavoTrack* track)
{
    const TavoGateGuard gate(track);
    const std::lock_guard guard(notesLock);
    allNotes().erase(track);
}
