// Writes the frames of several tracks to an SDIF file, in the order of their times. For every entry that has
// frames left, the fields for its next frame are up to date.

#include "formats/sdif/writer.h"

#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/time.h"
#include "formats/sdif/info.h"
#include "sdif/file.h"

#include <algorithm>
#include <cstring>
#include <queue>

namespace {

bool isOver(const TavoSdifWriteEntry& entry)
{
    return entry.next >= entry.end;
}

/** The characters of the next frame's label; 0 when it has none. An empty label has its closing zero, so that
    the frame gets it back. */
uint32_t labelSize(const TavoSdifWriteEntry& entry)
{
    return entry.label ? std::max(uint32_t(std::strlen(entry.label->s_name)), 1u) : 0;
}

/** Looks at the entry's next frame, if it has one. */
void look(TavoSdifWriteEntry& entry)
{
    if (isOver(entry)) return;
    const TavoTrack* track = entry.track;
    const double time = tavoTrack_getFrameTime(track, entry.next);
    if (time == time) entry.time = time; // a frame whose time is NaN keeps the time of the frame before
    if (entry.values)
        entry.rows = track->varRows
                         ? std::clamp(track->varRows[tavoTrack_ringIndex(track, entry.next)], 0, track->rows)
                         : track->rows;
    if (entry.labels) entry.label = tavoTrack_getExtraSym(track, entry.next);
}

/** Finds the time of the stream's next frame. False when no entry has a frame left. */
bool findTime(TavoSdifWriteStream& stream)
{
    bool found = false;
    for (const TavoSdifWriteEntry& entry : stream.entries) {
        if (isOver(entry) || (found && entry.time >= stream.time)) continue;
        stream.time = entry.time;
        found = true;
    }
    return found;
}

}

TavoSdifWriter::TavoSdifWriter(const char* path)
    : reports([this](const sdif::Report& report) { failed |= report.level < SdifLevelWarning; }),
      newFile(path)
{
    if (newFile.path().empty()) return;
    SdifGenInitCond(nullptr);
    // Ignores errors in a user's types file, which the library reports when it starts; they harm no file.
    failed = false;
    handle = sdif::openPath(newFile.path().c_str(), SdifWriteMode);
}

TavoSdifWriter::~TavoSdifWriter()
{
    sdif::closeFile(handle);
}

TavoSdifWriteStream& TavoSdifWriter::addStream(uint32_t id, SdifSignature frame)
{
    streams.push_back(std::make_unique<TavoSdifWriteStream>());
    TavoSdifWriteStream& stream = *streams.back();
    stream.id = id;
    stream.frame = frame;
    return stream;
}

TavoFileStatus TavoSdifWriter::write()
{
    SdifFWriteGeneralHeader(handle);
    SdifFWriteAllASCIIChunks(handle);
    writeFrames();
    const bool arrived = sdif::closeFile(handle);
    handle = nullptr;
    return arrived && !failed && newFile.takePlace() ? TavoFileDone : TavoFileReadWrite;
}

void TavoSdifWriter::writeFrames()
{
    using Next = std::pair<double, size_t>; // the time of a stream's next frame, and the stream's index
    std::priority_queue<Next, std::vector<Next>, std::greater<>> waiting;
    for (size_t i = 0; i < streams.size(); ++i) {
        std::ranges::for_each(streams[i]->entries, look);
        if (findTime(*streams[i])) waiting.emplace(streams[i]->time, i);
    }
    while (!waiting.empty() && !failed) {
        const size_t i = waiting.top().second;
        waiting.pop();
        TavoSdifWriteStream& stream = *streams[i];
        bool goesOn;
        do {
            writeFrame(stream);
            goesOn = findTime(stream);
        } while (goesOn && !failed && (waiting.empty() || Next(stream.time, i) < waiting.top()));
        if (goesOn) waiting.emplace(stream.time, i);
    }
}

void TavoSdifWriter::writeFrame(TavoSdifWriteStream& stream)
{
    const double time = stream.time;
    const auto takesPart = [time](const TavoSdifWriteEntry& entry) {
        return !isOver(entry) && entry.time == time;
    };
    uint64_t size = SdifSizeOfFrameHeader();
    uint32_t numMatrices = 0;
    const auto count = [&](uint32_t type, uint32_t rows, size_t cols) {
        size += SdifSizeOfMatrix(type, rows, uint32_t(cols));
        ++numMatrices;
    };
    for (const TavoSdifWriteEntry& entry : stream.entries) {
        if (!takesPart(entry)) continue;
        if (entry.values) count(SdifFloat4, uint32_t(entry.rows), size_t(entry.track->cols));
        if (const uint32_t size = labelSize(entry)) count(SdifChar, 1, size);
    }
    SdifFSetCurrFrameHeader(handle, stream.frame, sdif::frameSizeField(size), numMatrices, stream.id,
                            time / 1000.0);
    SdifFWriteFrameHeader(handle);

    for (TavoSdifWriteEntry& entry : stream.entries) {
        if (!takesPart(entry)) continue;
        if (entry.values)
            SdifFWriteMatrix(handle, entry.matrix, SdifFloat4, uint32_t(entry.rows),
                             uint32_t(entry.track->cols), tavoTrack_frameValues(entry.track, entry.next));
        if (const uint32_t size = labelSize(entry))
            SdifFWriteMatrix(handle, tavoSdif_labelSignature, SdifChar, 1, size, entry.label->s_name);
        ++entry.next;
        look(entry);
    }
}
