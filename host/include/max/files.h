// Files as the host names them: a folder's number and a name in it. Folder 0 means that the name is a whole
// path.
//
// Buffers for names hold MAX_FILENAME_CHARS, buffers for whole paths MAX_PATH_CHARS; what does not fit is an
// error.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

enum
{
    MAX_PATH_CHARS = 2048,
    MAX_FILENAME_CHARS = 512
};
typedef uint32_t t_fourcc;
#define FOUR_CHAR_CODE(a, b, c, d)                                                                           \
    (((t_fourcc)(a) << 24) | ((t_fourcc)(b) << 16) | ((t_fourcc)(c) << 8) | (t_fourcc)(d))

/** Searches the default folder and the search path for the name (or takes an absolute path as it is); 0 when
    found. `name` is replaced by the name inside the folder, and `outtype` is what the extension says, 0 when
    it says nothing. With no types (`typelist` NULL, `numtypes` 0) any file counts. */
short locatefile_extended(char* name, short* outvol, t_fourcc* outtype, const t_fourcc* typelist,
                          short numtypes);
/** The absolute path; 0 when the file is there. An empty name means the folder itself. */
short path_topathname(short path, const char* file, char* name);
/** As path_topathname, for a file that need not exist (`check` 0). */
short path_topotentialname(short path, const char* file, char* name, short check);
short path_getdefault(void);
/** Splits an absolute path into a folder and the name in it; the name is empty when the path is a folder. 0
    when it exists. */
short path_frompathname(const char* name, short* path, char* filename);
char path_getseparator(void);

enum
{
    PATH_FOLDER_FLAG = 0x1
};
/** The entries of a folder, in the order of their names. NULL when there is no such folder. */
void* path_openfolder(short path);
/** 0 at the end. `flags` gets PATH_FOLDER_FLAG for a folder. */
short path_foldernextfile(void* folder, t_fourcc* filetype, char* name, short* flags);
void path_closefolder(void* folder);

/** Dialogs answer non-zero when the user cancels. `open_promptset` and `saveas_promptset` give the next one
    its text. */
void open_promptset(const char* text);
void saveas_promptset(const char* text);
short open_dialog(char* name, short* volptr, t_fourcc* typeptr, const t_fourcc* types, short ntypes);
/** `name` comes with the file name that the dialog offers. */
short saveasdialog_extended(char* name, short* vol, t_fourcc* type, const t_fourcc* typelist, short numtypes);
/** The folder's number. */
short getfolder(short* vol);

/** A drag over a box asks its methods "acceptsdrag_locked" and "acceptsdrag_unlocked" (box, drag, view): the
    box says with `jdrag_box_add` which message the drop sends to it, with the file's path behind the
    atoms. */
long jdrag_matchdragrole(t_object* drag, t_symbol* role, long flags);
void jdrag_box_add(t_object* drag, t_object* box, t_symbol* message, long ac, const t_atom* av);

/** Copies at most size - 1 characters and always ends the text. */
char* strncpy_zero(char* dst, const char* src, long size);

#ifdef __cplusplus
}
#endif
