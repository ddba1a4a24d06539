// SDIF files of other programs (".sdif"), as tracks and back.
//
// Every matrix type on every stream of a file becomes a time-tagged track, and every name-value table an
// empty track whose info list holds it. The info entries "SDIF.StreamId", "SDIF.FrameSignature",
// "SDIF.MatrixSignature" and "SDIF.MatrixName" tell where a track came from; a track with them can be written
// again, one without can't.
//
// Buffer and track indices count from 0; below 0 means all, one too large the last. Results are those of
// fileStatus.h.
#pragma once

#include "formats/target.h"

/**
    Reads into a new or cleared buffer (buffer below 0), into a given one, or everything into one given track.
    The selection (or NULL) restricts what is read, for example "#1:1TRC/1TRC@0-2". Of the attributes (or
    NULL) it takes the name, from which those of the new tracks are made.
*/
int tavoSdif_read(TavoFileTarget& target, const char* path, const char* selection,
                  TavoTrackAttrs* attributes);

/**
    Writes to a new file that takes the old one's place when it is complete. Every written track learns the
    stream id that it has in the file. The caller holds the container lock for reading.
*/
int tavoSdif_write(TavoContainer* container, int buffer, int trackIndex, const char* path);

/** Whether any track of the range says where in an SDIF file it belongs. */
bool tavoSdif_hasSdifTracks(const TavoContainer* container, int firstBuffer, int firstTrack, int numBuffers,
                            int numTracks);
