// The clipboard: what was copied last, for all boxes and editors of the process.
//
// It is a container of its own with a few words about what it holds, behind one recursive mutex, which comes
// before the container lock. Whoever holds it may call every function here. The time of its tracks counts
// from where the copied range began.
#pragma once

#include "container/messages/context.h"
#include "container/messages/timeSpans.h"
#include "core/container/record.h"

struct TavoTrack;

struct TavoClipboard
{
    TavoContainer container;
    double duration = 0;          // ms
    bool isTrack = true;          // one track; otherwise a whole buffer
    bool wholeTrack = true;       // all of the track or buffer, not a range of it
    bool fromAudioBuffer = false; // the first track is the sound of a buffer~
};

/** Called once, after the data class is there. */
void tavoClipboard_init();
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

/** Its first track, which the caller releases; NULL when it has none. */
TavoTrack* tavoClipboard_retainFirstTrack();
/** What is pasted into a track: of a copied buffer with the same track names the one of its name, else the first. */
TavoTrack* tavoClipboard_retainTrackFor(const TavoContainer* container, int trackIndex);
bool tavoClipboard_hasFrames();

/** Copies a range of one track, or of all of the buffer (-1). False when nothing was copied, which is
    reported. */
bool tavoObj_copyToClipboard(const TavoContext& context, int buffer, int trackIndex, double time,
                             double duration, bool whole);
/** Copies a span, which may reach beyond the last frames, as a piece of some duration. */
bool tavoObj_copySpanToClipboard(const TavoContext& context, int buffer, int trackIndex, const TavoSpan& span,
                                 double duration);
/** The same, and takes the span out of the time of its tracks. False when nothing went. */
bool tavoObj_cutToClipboard(const TavoContext& context, int buffer, int trackIndex, const TavoSpan& span,
                            double duration);

// Pasting (paste.cpp). Each answers the pasted duration in ms, or the number of tracks pasted; 0
// when nothing was, -1 when it doesn't fit. The change is told of after the clipboard and the container are
// free again. `replaced` has the frames that go, where their times don't tell which ones are meant.

/** Pastes the clipboard into a track, or a buffer (-1). */
double tavoObj_pasteTrackFromClipboard(const TavoContext& context, int buffer, int trackIndex, double time,
                                       double duration, bool useClipboardDuration,
                                       const TavoSpan* replaced = nullptr);

/** Pastes a source track into a track. `alignOthers` opens the same gap in the buffer's other tracks. */
double tavoObj_pasteBufferFromClipboard(const TavoContext& context, int buffer, int trackIndex, double time,
                                        double duration, TavoTrack* source, double sourceTime,
                                        double sourceDuration, bool alignOthers, bool replace,
                                        const TavoSpan* replaced = nullptr);

/** Whether the clipboard's content can be pasted there. Otherwise the reason is reported. */
bool tavoObj_canPasteFromClipboard(const TavoContext& context, int buffer, int trackIndex);
