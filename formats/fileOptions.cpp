// Sets the options to their default values. A default-constructed record is not ready for use yet: its empty
// symbol can only be made by the host, so it is set here.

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
