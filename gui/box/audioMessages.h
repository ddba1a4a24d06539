// Messages like "copyaudiobuffer": they copy, cut and paste in the buffer~ that belongs to a buffer of the
// container.
#pragma once

#include <max/objects.h>

void itavo_addAudioBufferMessages(t_class* c);
