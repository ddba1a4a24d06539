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
