// The paths by which a track remembers its audio file.
#pragma once

#include <max/atoms.h>

/** The file's name: the part after the last "/". Without `keepExtension`, it ends before its last dot. */
t_symbol* tavoAudioFile_baseName(const char* path, bool keepExtension);
/** The folder of a path, with the "/" at its end; empty when the path has no "/". */
t_symbol* tavoAudioFile_folderPath(const char* path);

t_symbol* tavoAudioFile_makeRelativePath(const t_symbol* path, const t_symbol* folder);
/** Appends the path to the folder, even when the path begins with "/". */
t_symbol* tavoAudioFile_makeAbsolutePath(const t_symbol* path, const t_symbol* folder);
bool tavoAudioFile_isRelativePath(const t_symbol* path);

/** Whether the path is in the host's own notation for its folders. Such a path is never made relative or
    absolute. */
bool tavoAudioFile_isInMaxFolder(const t_symbol* path);
