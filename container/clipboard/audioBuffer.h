// Copy and paste between the clipboard and buffer~ objects.
//
// On the clipboard, the samples of a buffer~ are a track with one row and a column for each channel. Times
// are milliseconds at the buffer~'s own sample rate. A range includes the frame at its start and not the one
// at its end. An operation that fails leaves the buffer~ as it was. Nothing is ever written into the
// placeholder that stands for a missing buffer~. Main thread.
#pragma once

#include "container/messages/context.h"

#include <vector>

struct TavoTrack;

/** The duration in ms; 0 for an empty buffer~ and for NULL. */
double tavoAudioBuffer_getDuration(t_buffer_obj* buffer);
/** Whether the buffer~ holds anything but zeros. A new buffer~ is filled with zeros. */
bool tavoAudioBuffer_hasSound(t_buffer_obj* buffer);
/** Removes a range: the samples behind it move forward. */
void tavoAudioBuffer_deleteRange(t_buffer_obj* buffer, double time, double duration);
/** Warns that an edit of all tracks of a buffer, from a time on, leaves the sound in its buffer~ as it is.
    Does nothing if there is no sound from that time on. */
void tavoAudioBuffer_warnThatItStays(const TavoContext& context, int buffer, double time);
/** Removes all samples, which leaves one empty channel. */
void tavoAudioBuffer_clear(t_buffer_obj* buffer);

/** Replaces a range by a track's frames. With `replaceAll` they replace all samples, and the number of
    channels changes to the track's. A buffer~ that keeps none of its samples takes the track's sample rate.
    Answers the time from the first pasted frame to the last, or 0 when nothing was pasted. */
double tavoAudioBuffer_pasteTrack(const TavoContext& context, t_buffer_obj* buffer, const TavoTrack* track,
                                  double time, double duration, bool replaceAll);
/** Pastes the clipboard's first track in the same way. */
double tavoClipboard_pasteAudioBuffer(const TavoContext& context, t_buffer_obj* buffer, double time,
                                      double duration, bool replaceAll);

/** Copies a range to the clipboard. It becomes the only track there, or with `append` the first one, in front
    of the tracks of a buffer that was just copied. False when there are no samples or no memory. */
bool tavoClipboard_copyAudioBuffer(t_buffer_obj* buffer, double time, double duration, bool append);

/** Pastes the sound of a copied buffer into a buffer~. While this object lives, the sound is taken off the
    clipboard, so that the other tracks can be pasted like those of any buffer. */
class TavoClipboardSound
{
public:
    /** Takes the sound for the buffer~ of a buffer. If that buffer~ can't take it, the sound stays on the
        clipboard, and the reason is reported. With -1 the sound of a buffer~ is only put aside, so that the
        other tracks are pasted without it; it stays on the clipboard when nothing else was copied. */
    TavoClipboardSound(const TavoContext& context, int buffer);
    ~TavoClipboardSound();
    TavoClipboardSound(const TavoClipboardSound&) = delete;
    TavoClipboardSound& operator=(const TavoClipboardSound&) = delete;

    /** Whether there is a sound to paste. */
    explicit operator bool() const { return track && buffer >= 0; }
    /** Whether the buffer~ holds another sound, which would be replaced. */
    bool wouldReplaceSound() const;
    /** False when the buffer~ didn't take it. */
    bool paste(double time, double duration, bool replaceAll) const;

private:
    void takeFirstTrack(TavoContainer* content);

    const TavoContext& context;
    int buffer;
    TavoTrack* track = nullptr; // retained
    t_symbol* name = nullptr;
    std::vector<t_symbol*> colNames;
    int64_t arrivals = 0; // of the clipboard's container; has changed when something else was copied
};
