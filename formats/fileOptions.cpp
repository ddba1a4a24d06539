// The records bring their own default values, except for the empty symbol: only the host can make that one.
// So a record of audio options is ready when it has been through here, not before.

#include "formats/fileOptions.h"

void tavoAudioFile_initOptions(TavoFileOptions* options)
{
    *options = {};
    options->markersName = gensym("");
}

void tavoSdif_initReadOptions(TavoReadOptions* options)
{
    *options = {};
}
