// A file may announce tracks that are far larger than the data in it. The system only provides memory that is
// written to, so nothing here writes to frames that the file doesn't have. Sizes from a file are multiplied
// in 64 bits. Times are in seconds in files, and in ms in tracks.

#include "formats/sdif/reading.h"

#include "core/track/frames.h"
#include "core/track/storage.h"
#include "sdif/file.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>

TavoFileStatus tavoSdif_checkHeader(const char* path)
{
    std::FILE* file = std::fopen(path, "rb");
    if (!file) return TavoFileCannotOpen;
    char header[16];
    const bool isLongEnough = std::fread(header, sizeof header, 1, file) == 1;
    std::fclose(file);
    if (!isLongEnough) return TavoFileNoContent;
    // After the size come two version numbers, whose upper bytes are always 0.
    const bool isSdif = std::memcmp(header, "SDIF", 4) == 0 && std::memcmp(header + 8, "\0\0\0", 3) == 0 &&
                        std::memcmp(header + 12, "\0\0\0", 3) == 0;
    return isSdif ? TavoFileDone : TavoFileInvalidFormat;
}

TavoSdifReadReports::TavoSdifReadReports()
    : scope([this](const sdif::Report& report) {
          noMemory |= report.code == SdifErrMemory;
          misread |= report.code == SdifErrSyntax;
          // A type that is declared nowhere does no harm: the readers don't need declarations.
          failed |= report.level < SdifLevelWarning && report.code != SdifErrUndefined && *report.text;
      })
{}

double tavoSdif_getTime(SdifFile* file)
{
    const double seconds = SdifFCurrTime(file);
    const double ms = seconds * 1000.0;
    if (!std::isfinite(ms)) return 0.0;
    const double rounded = std::nearbyint(ms * 1000.0) / 1000.0;
    return rounded / 1000.0 == seconds ? rounded : ms;
}

bool tavoSdif_fitsMemory(int64_t capacity, int64_t rows, int64_t cols)
{
    if (rows < 1 || cols < 1) return capacity < INT_MAX;
    const int64_t values = int64_t(sdif::allocationLimit / sizeof(float));
    return capacity < INT_MAX && rows <= INT_MAX && cols <= INT_MAX &&
           rows * cols <= values / std::max<int64_t>(capacity, 1);
}

t_symbol* tavoSdif_getLabel(SdifFile* file)
{
    const uint64_t rows = SdifFCurrNbRow(file), cols = SdifFCurrNbCol(file);
    // Some programs write a text as one column with a character in each row.
    const uint64_t length = cols == 1 ? rows : rows > 0 ? cols : 0;
    if (length == 0) return gensym("");
    const auto* text = static_cast<const char*>(SdifFCurrMatrixDataPointer(file));
    return gensym(std::string(text, length).c_str());
}

int tavoSdif_openFrame(TavoTrack* track)
{
    const int frame = track->pendingSize;
    if (frame >= track->capacity) return -1;
    // As tavoTrack_setSize does, but without the track's gate, since only its reader knows the track yet.
    tavoTrack_shiftExtra(track, frame, 1, frame);
    track->size = ++track->pendingSize;
    return frame;
}

bool tavoSdif_setFrameRows(TavoTrack* track, int frame, uint32_t rows)
{
    const auto used = int32_t(std::min(rows, uint32_t(track->rows)));
    if (!track->varRows) {
        if (used == track->rows) return true;
        // Row counts are added to the track in place, since only its reader knows it yet. The memory for
        // frames that may never come stays untouched.
        track->varRows =
            static_cast<int32_t*>(std::calloc(size_t(tavoTrack_storageFrames(track)), sizeof(int32_t)));
        if (!track->varRows) return false;
        std::fill_n(track->varRows, frame, track->rows);
    }
    track->varRows[tavoTrack_ringIndex(track, frame)] = used;
    return true;
}
