// SDIF files of other programs (".sdif"), as tracks and back.
//
// Every matrix type on every stream of a file becomes a time-tagged track, and every name-value table an
// empty track whose info list holds it. The info entries "SDIF.StreamId", "SDIF.FrameSignature",
// "SDIF.MatrixSignature" and "SDIF.MatrixName" tell where a track came from; a track with them can be written
// again, one without can't.
//
// Buffer and track indices count from 0; below 0 means all of them, and an index that is too large the last
// one. Results are those of fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

/**
    Reads into a new or cleared buffer (buffer below 0), into a given one, or everything into one given track.
    The selection (or NULL) restricts what is read, for example "#1:1TRC/1TRC@0-2". Of the attributes (or
    NULL), only the name is used: the names of the new tracks are made from it.
*/
int tavoSdif_read(TavoFileTarget& target, const char* path, const char* selection,
                  TavoTrackAttrs* attributes);

/**
    Writes a new file, which replaces the old one when it is complete. Of the options, only the range of frames
    is used, and only for tracks without time tags. The caller holds the container lock for reading.
*/
int tavoSdif_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoFileOptions& options = {});

/** Whether any track in this range has the info entries that it needs to be written to an SDIF file. */
bool tavoSdif_hasSdifTracks(const TavoContainer* container, int firstBuffer, int firstTrack, int numBuffers,
                            int numTracks);
