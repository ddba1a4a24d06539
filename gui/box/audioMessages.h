// "copyaudiobuffer" and its kin: the clipboard and the buffer~ of a buffer.
#pragma once

#include <max/objects.h>

void itavo_addAudioBufferMessages(t_class* c);
