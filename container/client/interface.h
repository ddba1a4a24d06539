// The client interface: the methods of the class "Tavo" through which other externals reach containers.
//
// A client looks a method up by its name and calls its function directly. The names, order, arguments and
// results are a contract with externals that are built separately; docs/client-interface.md describes them.
// The first argument is a data object, a track or the address of the client's slot. Where it is NULL, a
// method does nothing and answers that there is nothing.
#pragma once

#include <max/objects.h>

#include <cstdint>

struct MaxTavo;
struct TavoTrack;

void maxTavo_addClientMethods(t_class* c);

/** Results below 0. There is also TavoPredefConflict (container/data/predefined.h), and methods that read and write
    files answer a TavoFileStatus (formats/fileStatus.h). Other results are 0 for success, or an index. */
enum TavoClientResult : int32_t
{
    TavoClientFailed = -1, // also when there is nothing to act on
    TavoClientNoMemory = -2,
    TavoClientMissing = -4 // there is no such track or column
};

// The methods that change a container's buffers and tracks (changes.cpp). Each takes the container lock,
// releases it, and then notifies listeners.

int32_t xSetNumBuffers(MaxTavo* data, int32_t count);
void xClearContainer(MaxTavo* data);
int32_t xAddTrackEmpty(MaxTavo* data, int32_t buffer, t_symbol* name, int32_t capacity, int32_t cols,
                       int32_t rows, int32_t extraType, int32_t timeTagged, int32_t varRows);
int32_t xReplaceTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, int32_t capacity, int32_t cols,
                      int32_t rows, int32_t extraType, int32_t timeTagged, int32_t varRows, int32_t ringTail);
int32_t xRemoveTrack(MaxTavo* data, int32_t trackIndex);
int32_t xCropTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, double factor);
int32_t xSetTrackName(MaxTavo* data, int32_t trackIndex, t_symbol* name);
int32_t xSetTrackMxColNames(MaxTavo* data, int32_t trackIndex, t_symbol** names, int32_t count);
int32_t xInsertTrack(MaxTavo* data, int32_t buffer, int32_t position, TavoTrack* track, t_symbol* name);
int32_t xAddTrack(MaxTavo* data, int32_t buffer, TavoTrack* track, t_symbol* name);

int32_t xPreDefTrack(MaxTavo* data, int32_t index, t_symbol* name, int32_t cols, int32_t rows,
                     int32_t extraType, int32_t timeTagged, int32_t varRows);
int32_t xReDefTrack(MaxTavo* data, int32_t index, t_symbol* name, int32_t cols, int32_t rows,
                    int32_t extraType, int32_t timeTagged, int32_t varRows);
int32_t xUnDefTrack(MaxTavo* data, int32_t index, t_symbol* name);
