// The table of file kinds. Readers and writers have different parameters. The functions here take them from
// the job, so that requests can handle all kinds in the same way. The name of a kind ends with a blank:
// console texts say "audio file", or just "file" when the kind isn't known.

#include "container/files/kinds.h"

#include "container/files/paths.h"
#include "core/vocabulary/attrKeywords.h"
#include "formats/container/file.h"
#include "formats/json/file.h"
#include "formats/midi/file.h"
#include "formats/sdif/file.h"
#include "formats/text/file.h"

namespace {

int readContainer(TavoFileJob& job)
{
    return tavoSdif_readContainer(job.target, job.path.c_str(), &job.part);
}

int writeContainer(const TavoFileJob& job)
{
    const TavoFileTarget& from = job.target;
    return tavoSdif_writeContainer(from.container, from.buffer, from.trackIndex, job.path.c_str(),
                                   &job.options);
}

int readSdif(TavoFileJob& job)
{
    void* selection = nullptr;
    tavoTrackAttrs_getMsgPointer(job.attributes, TavoAttrSelection, &selection);
    return tavoSdif_read(job.target, job.path.c_str(), static_cast<const char*>(selection), job.attributes);
}

int writeSdif(const TavoFileJob& job)
{
    const TavoFileTarget& from = job.target;
    return tavoSdif_write(from.container, from.buffer, from.trackIndex, job.path.c_str(), job.options);
}

int readJson(TavoFileJob& job)
{
    return tavoJson_read(job.target, job.path.c_str(), job.part);
}

int writeJson(const TavoFileJob& job)
{
    const TavoFileTarget& from = job.target;
    return tavoJson_write(from.container, from.buffer, from.trackIndex, job.path.c_str(), job.options);
}

int readMidi(TavoFileJob& job)
{
    return tavoMidi_read(job.target, job.path.c_str(), job.attributes);
}

int refuseToWrite(const TavoFileJob&)
{
    return TavoFileOnlyReadable;
}

int readAudio(TavoFileJob& job)
{
    return tavoAudioFile_read(job.target, job.path.c_str(), job.attributes, job.options, &job.sound);
}

int writeAudio(const TavoFileJob& job)
{
    const TavoFileTarget& from = job.target;
    return tavoAudioFile_write(from.container, from.buffer, from.trackIndex, job.path.c_str(), job.options);
}

TavoTextTimes takeTimes(const TavoFileJob& job)
{
    TavoTextTimes times;
    tavoTrackAttrs_getMsgFloat(job.attributes, TavoAttrTimeScale, &times.scale);
    times.durationColumn = tavoTrackAttrs_takeLong(job.attributes, TavoAttrDurationCol, job.durationColumn);
    return times;
}

int readText(TavoFileJob& job)
{
    return tavoText_read(job.target, job.path.c_str(), takeTimes(job), job.attributes, job.options.room);
}

int writeText(const TavoFileJob& job)
{
    const TavoFileTarget& from = job.target;
    return tavoText_write(from.container, from.buffer, from.trackIndex, job.path.c_str(), takeTimes(job),
                          job.options);
}

constexpr TavoFileKind kinds[] = {
    {"tavo", "Tavo ", readContainer, writeContainer},
    {"sdif", "SDIF ", readSdif, writeSdif},
    {"json", "JSON ", readJson, writeJson},
    {"mid", "MIDI ", readMidi, refuseToWrite},
    {"midi", "MIDI ", readMidi, refuseToWrite},
    {"txt", "text ", readText, writeText}, // the last one, see tavoFile_textKind
};

}

const TavoFileKind tavoFile_audioKind = {"", "audio ", readAudio, writeAudio};
const TavoFileKind tavoFile_textKind = kinds[std::size(kinds) - 1];

const TavoFileKind* tavoFile_findKind(const std::string& path)
{
    const std::string extension = tavoFile_getLowerExtension(path);
    for (const TavoFileKind& kind : kinds)
        if (extension == kind.extension) return &kind;
    return &tavoFile_audioKind;
}
