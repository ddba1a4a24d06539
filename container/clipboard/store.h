// The clipboard: what was copied last, for all boxes and editors of the process.
//
// The clipboard is a container of its own, with some notes about what it holds. A recursive mutex guards it.
// Take the mutex before any container lock; a thread that holds it may call every function here. Times of its
// tracks count from the start of the copied range.
#pragma once

#include "container/messages/context.h"
#include "container/messages/timeSpans.h"
#include "core/container/paste.h"

struct TavoTrack;

struct TavoClipboard
{
    TavoContainer container;
    double duration = 0;          // ms
    double start = 0;             // ms: the time in the source that is 0 in the copy
    bool isTrack = true;          // true: it holds one track, false: all tracks of a buffer
    bool wholeTrack = true;       // the track or buffer was copied completely, not a range of time
    bool fromAudioBuffer = false; // the first track is the sound of a buffer~
};

/** Called once, after maxTavo_initClass. */
void tavoClipboard_init();
/** Frees what was copied, when the library is no longer needed. The clipboard is empty then, and can be used
    again. */
void tavoClipboard_free();
TavoClipboard* tavoClipboard_lock();
void tavoClipboard_unlock();

/** Holds the clipboard as long as it lives. */
class TavoClipboardGuard
{
public:
    TavoClipboardGuard() : clipboard(tavoClipboard_lock()) {}
    ~TavoClipboardGuard() { tavoClipboard_unlock(); }
    TavoClipboardGuard(const TavoClipboardGuard&) = delete;
    TavoClipboardGuard& operator=(const TavoClipboardGuard&) = delete;
    TavoClipboard* operator->() const { return clipboard; }

private:
    TavoClipboard* clipboard;
};

/** The clipboard's first track, which the caller releases; NULL when it is empty. */
TavoTrack* tavoClipboard_retainFirstTrack();
/** The clipboard's track to paste into a track, which the caller releases. When a buffer with the same track
    names was copied, it is the one of the same name, else the first. */
TavoTrack* tavoClipboard_retainTrackFor(const TavoContainer* container, int trackIndex);
bool tavoClipboard_hasFrames();

/** Copies a range of a track, or of all tracks of the buffer (-1). False when nothing was copied, which is
    reported. */
bool tavoObj_copyToClipboard(const TavoContext& context, int buffer, int trackIndex, double time,
                             double duration, bool whole);
/** Copies a span of a track, or of all tracks (-1). The span may reach beyond the last frame, so the
    clipboard notes `duration` as its length. */
bool tavoObj_copySpanToClipboard(const TavoContext& context, int buffer, int trackIndex, const TavoSpan& span,
                                 double duration);
/** Copies a span in the same way and removes it from the tracks. False when nothing was removed. */
bool tavoObj_cutToClipboard(const TavoContext& context, int buffer, int trackIndex, const TavoSpan& span,
                            double duration);

// Pasting (paste.cpp). Each function answers the pasted duration in ms, or the number of pasted tracks; 0
// when nothing was pasted, -1 when the content doesn't fit. Listeners are notified after the clipboard and
// the container have been unlocked.

/** Pastes the clipboard into a track, or into all tracks of a buffer (track index -1). */
double tavoObj_pasteTrackFromClipboard(const TavoContext& context, const TavoPastePlace& place);

/** What happens to the tracks beside the one that is pasted into. */
enum class TavoPasteBeside
{
    stays,     // nothing, even if frames move in the track that is pasted into
    makesRoom, // the same span is replaced by a gap as long as what is pasted
    isKept     // nothing, and no frame moves: what is pasted replaces as much time as it takes
};

/** Pastes a source track of this duration into a track. */
double tavoObj_pasteBufferFromClipboard(const TavoContext& context, const TavoPastePlace& place,
                                        const TavoTrack* source, double sourceDuration,
                                        TavoPasteBeside beside);

/** Completes a paste that has only changed the sound of a buffer~: in all tracks of the buffer, replaces the
    same span by blank time as long as the content of the clipboard. */
void tavoObj_pasteBlank(const TavoContext& context, const TavoPastePlace& place);

/** Whether the clipboard's content can be pasted into a track or buffer. If not, the reason is reported. */
bool tavoObj_canPasteFromClipboard(const TavoContext& context, int buffer, int trackIndex);
