// Copy and paste between the clipboard and buffer~ objects.
//
// A buffer~'s samples are a track of one row with a column for each channel. Times are milliseconds at the
// buffer~'s own rate; a range holds the frame of its start and not that of its end. Whatever can't be done
// leaves the buffer~ as it was, and nothing is ever written into the placeholder of a missing one. Main thread.
#pragma once

#include "container/messages/context.h"

#include <vector>

struct TavoTrack;

/** 0 for an empty one, and for NULL. */
double tavoAudioBuffer_getDuration(t_buffer_obj* buffer);
/** Whether it holds anything but zeros, with which a new one is filled. */
bool tavoAudioBuffer_hasSound(t_buffer_obj* buffer);
/** Takes a range out; what follows moves up. */
void tavoAudioBuffer_deleteRange(t_buffer_obj* buffer, double time, double duration);
/** Leaves one channel without frames. */
void tavoAudioBuffer_clear(t_buffer_obj* buffer);

/** Puts a track's frames in place of a range, or with `replaceAll` of everything, channels too. A buffer~ of which
    nothing stays takes the track's rate. Answers the time from the first pasted frame to the last, or 0 when
    nothing was pasted. */
double tavoAudioBuffer_pasteTrack(const TavoContext& context, t_buffer_obj* buffer, const TavoTrack* track,
                                  double time, double duration, bool replaceAll);
/** The same with the clipboard's first track. */
double tavoClipboard_pasteAudioBuffer(const TavoContext& context, t_buffer_obj* buffer, double time,
                                      double duration, bool replaceAll);

/** Copies a range: as the clipboard's only track, or with `append` in front of the tracks of a buffer that was
    just copied. False when there are no samples or no memory. */
bool tavoClipboard_copyAudioBuffer(t_buffer_obj* buffer, double time, double duration, bool append);

/** The sound of a copied buffer, on its way into a buffer~. As long as this lives, the clipboard holds only the
    other tracks, which can be pasted like any buffer's. */
class TavoClipboardSound
{
public:
    /** For the buffer~ of a buffer; with -1 for none. Where it can't go it stays, and the reason is reported. */
    TavoClipboardSound(const TavoContext& context, int buffer);
    ~TavoClipboardSound();
    TavoClipboardSound(const TavoClipboardSound&) = delete;
    TavoClipboardSound& operator=(const TavoClipboardSound&) = delete;

    explicit operator bool() const { return track; }
    /** Whether it would go over another sound. */
    bool wouldReplaceSound() const;
    /** False when the buffer~ didn't take it. */
    bool paste(double time, double duration, bool replaceAll) const;

private:
    const TavoContext& context;
    int buffer;
    TavoTrack* track = nullptr; // retained
    t_symbol* name = nullptr;
    std::vector<t_symbol*> colNames;
    int64_t arrivals = 0; // of the clipboard's container: more mean that it has been filled anew
};
