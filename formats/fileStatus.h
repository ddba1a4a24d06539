// The results of reading and writing files, and the console texts for them.
//
// Readers and writers post nothing to the console: the request that called them looks up the text for the
// result here. 0 is success. Results above 0 are successes, too, but with something that the user should
// know. For a result without a text nothing is posted.
#pragma once

enum TavoFileStatus : int
{
    TavoFileEarlierTimes = 9,   // done, but times that went back became those of the frame before
    TavoFileTitles = 8,         // done, but the first frame seems to be a line of titles
    TavoFileMarkersOutside = 7, // done, but without markers that stand outside the sound
    TavoFileOnlyValues = 6,     // done, but without the time tags and labels
    TavoFileMissingMarkers = 5, // done, but without the markers that the request asked for
    TavoFileNoMarkers = 4,      // done, but without the cue points and loops, whose frames have moved
    TavoFileOnlyWritable = 3,   // done, but the file is larger than its reader takes
    TavoFileOtherRate = 2,      // done, but sound was appended to a track of another sample rate
    TavoFilePartly = 1,         // done, but a part of the data couldn't be read, or didn't fit into the file
    TavoFileDone = 0,
    TavoFileFailed = -1,   // also: no such track
    TavoFileNotFound = -2, // also: a dialog was cancelled
    TavoFileCannotOpen = -3,
    TavoFileInvalidFormat = -4, // not a file of this format; another reader may know it
    TavoFileInvalidNumTracks = -5,
    TavoFileDoesNotFit = -6, // the data that was read can't go into this track
    TavoFileNoContent = -7,
    TavoFileOutOfMemory = -8,
    TavoFileReadWrite = -9,
    TavoFileInvalidBuffer = -10,
    TavoFileInvalidTracks = -11, // data that the format can't hold
    TavoFileEmpty = -12,         // a warning, no error
    TavoFileTooLarge = -13,
    TavoFileInvalidSelection = -14, // the text that chooses a part of the file is wrong
    TavoFileOnlyReadable = -15,     // there is no writer for this kind of file
};

/** A console text. Its "%s", if any, is the file's path or the kind of file, such as "SDIF ". */
struct TavoFileText
{
    const char* format = nullptr;
    enum
    {
        Path,
        Kind
    } argument = Path;
};

struct TavoFileStatusInfo
{
    int status;
    const char* kind; // what a box answers with "fileerror"
    TavoFileText reading;
    TavoFileText writing;
};

/** One row for each result. Texts that name a buffer, a track or a message aren't here: the request that
    knows these names makes them. */
inline constexpr TavoFileStatusInfo tavoFileStatuses[] = {
    {TavoFilePartly,
     "",
     {"file '%s' is damaged, a part of its data is missing"},
     {"not all tracks fit into %sfile", TavoFileText::Kind}},
    {TavoFileNoMarkers,
     "",
     {},
     {"cue points and loops are left out of file '%s', since frames were added to the sound or removed"}},
    {TavoFileMissingMarkers,
     "",
     {"the markers of file '%s' are left out: they only come with a new track"},
     {"file '%s' is written without markers: they need a time-tagged track, and a WAV or AIFF file"}},
    {TavoFileTitles, "", {"the first line of file '%s' has no numbers, but was read as a frame"}, {}},
    {TavoFileEarlierTimes,
     "",
     {"times in file '%s' go back, and became those of the line before: sort it by time"},
     {}},
    {TavoFileMarkersOutside,
     "",
     {},
     {"markers before the sound or behind its end are left out of file '%s'"}},
    {TavoFileOnlyValues, "", {}, {"time tags and labels are left out of file '%s'"}},
    {TavoFileOnlyWritable, "", {}, {"file '%s' has more than 1 GB and cannot be read again"}},
    {TavoFileOtherRate,
     "",
     {"file '%s' has another sample rate than the track, and sounds at another pitch there"},
     {}},
    {TavoFileFailed, "generic", {}, {}},
    {TavoFileNotFound, "invalidpath", {}, {}},
    {TavoFileCannotOpen,
     "cannnotopen", // spelled so, and patches compare it
     {"cannot open file '%s' to read"},
     {"cannot open file '%s' to write"}},
    {TavoFileInvalidFormat,
     "invalidformat",
     {"cannot open file '%s' with invalid or not supported format"},
     {"invalid file extension"}},
    {TavoFileInvalidNumTracks,
     "invalidnumtracks",
     {"cannot read data from %sfile into a specific track", TavoFileText::Kind},
     {"cannot write data of multiple tracks into %sfile", TavoFileText::Kind}},
    {TavoFileDoesNotFit,
     "cannotappend",
     {"cannot append data from %sfile to existing data", TavoFileText::Kind},
     {}},
    {TavoFileNoContent, "nocontent", {"cannot read data from file '%s'"}, {"no data to write"}},
    {TavoFileOutOfMemory, "outofmemory", {"out of memory reading data from file '%s'"}, {}},
    {TavoFileReadWrite,
     "readwrite",
     {"cannot read data from file '%s'"},
     {"cannot write data into file '%s'"}},
    {TavoFileInvalidBuffer, "invalidbufferindex", {}, {}},
    {TavoFileInvalidTracks,
     "invalidtracksformat",
     {"cannot read file '%s' in track with invalid format"},
     {"data format incompatible with %sfile", TavoFileText::Kind}},
    {TavoFileEmpty, "emptyfile", {"no data in file '%s'"}, {"no data to write"}},
    {TavoFileTooLarge, "cannnotopen", {"file '%s' is too large, it has more than 1 GB"}, {}},
    {TavoFileInvalidSelection, "invalidselection", {"invalid selection, file '%s' isn't read"}, {}},
    {TavoFileOnlyReadable, "invalidformat", {}, {"%sfiles can only be read", TavoFileText::Kind}},
};

/** The row of a failure, or NULL. */
constexpr const TavoFileStatusInfo* tavoFile_findStatus(int status)
{
    for (const TavoFileStatusInfo& info : tavoFileStatuses)
        if (info.status == status) return &info;
    return nullptr;
}
