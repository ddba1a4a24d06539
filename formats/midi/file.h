// Standard MIDI Files (".mid", ".midi") as time-tagged tracks. They are read only.
//
// Each MIDI track gives a track of notes (pitch, duration, velocity, channel), one of texts and markers, and
// one for every controller of every channel, as far as it has such events. The info entries "MIDI.Track",
// "MIDI.Type", "MIDI.Channel" and "MIDI.Number" tell what a track is. Results are those of fileStatus.h.
#pragma once

#include "formats/target.h"

/** Of the attributes (or NULL), only the name is used: the names of the new tracks begin with it. */
int tavoMidi_read(TavoFileTarget& target, const char* path, TavoTrackAttrs* attributes);
