// The paths by which a track remembers its audio file.
#pragma once

#include <max/atoms.h>

/** What stands behind the last "/", without the extension cut at its last point. */
t_symbol* tavoAudioFile_baseName(const char* path, bool keepExtension);
/** Up to the last "/" and with it; empty without one. */
t_symbol* tavoAudioFile_folderPath(const char* path);

t_symbol* tavoAudioFile_makeRelativePath(const t_symbol* path, const t_symbol* folder);
/** The path is taken as a relative one even when it begins with "/". */
t_symbol* tavoAudioFile_makeAbsolutePath(const t_symbol* path, const t_symbol* folder);
bool tavoAudioFile_isRelativePath(const t_symbol* path);

/** Whether it is a path in the host's own notation, which is never made relative or resolved. */
bool tavoAudioFile_isInMaxFolder(const t_symbol* path);
