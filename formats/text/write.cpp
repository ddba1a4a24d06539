// Writes text tables. Everything is written so that it can be read back as it was: numbers with all their
// digits, and labels in quotes if they could be taken for a number or for several words.

#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/time.h"
#include "formats/fileRange.h"
#include "formats/text/file.h"
#include "formats/text/tokens.h"
#include "formats/textOutput.h"

#include <charconv>
#include <cmath>

namespace {

class LineWriter
{
public:
    explicit LineWriter(TavoTextOutput& output) : output(output) {}

    void number(double value)
    {
        char room[32];
        const auto made = std::to_chars(room, std::end(room), value, std::chars_format::general, 17);
        const std::string_view text = std::isnan(value) ? "nan" : std::string_view(room, made.ptr);
        beginItem();
        output << text;
        if (text.find_first_not_of("-0123456789") == text.npos) output << ".0";
    }

    /** Writes the values of a frame, followed by zeros up to `count` values. A frame that doesn't exist is
        written as zeros. */
    void values(const TavoTrack* track, int frame, int64_t count)
    {
        const int used = frame < track->size ? tavoFile_usedRows(track, frame) * track->cols : 0;
        const float* values = used > 0 ? tavoTrack_frameValues(track, frame) : nullptr;
        for (int v = 0; v < count; ++v) number(v < used ? values[v] : 0.0);
    }

    /** Writes the frame's time and its values. One of these may be the duration, which is written in the unit
        of the time, or as the time at which the frame ends. */
    void timedValues(const TavoTrack* track, int frame, int count, const TavoTextTimes& times)
    {
        const double time = tavoTrack_getTimeTag(track, frame);
        const float* values = count > 0 ? tavoTrack_frameValues(track, frame) : nullptr;
        number(time * times.scale);
        for (int v = 0; v < count; ++v) {
            const bool isDuration = v + 1 == std::abs(int64_t(times.durationColumn));
            const double start = times.durationColumn < 0 ? time : 0.0;
            number(isDuration ? (values[v] + start) * times.scale : values[v]);
        }
    }

    void word(std::string_view text)
    {
        beginItem();
        if (!text.empty() && text.find_first_of("\t\n\r 0123456789\\\",;$'") == text.npos && text != "()" &&
            text.size() <= tavoText_longestBareWord && !tavoText_toNumber(text)) {
            output << text;
            return;
        }
        output << "\"";
        for (const char& c : text) output << (c == '\\' || c == '"' ? "\\" : "") << std::string_view(&c, 1);
        output << "\"";
    }

    /** An empty line would be passed over by the reader, so a frame that has nothing is written as "()". */
    void endLine()
    {
        output << (isEmpty ? "()\n" : "\n");
        isEmpty = true;
    }

private:
    void beginItem()
    {
        if (!isEmpty) output << " ";
        isEmpty = false;
    }

    TavoTextOutput& output;
    bool isEmpty = true;
};

}

int tavoText_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoTextTimes& times, const TavoFileOptions& options)
{
    const TavoTrack* track = nullptr;
    if (const TavoFileStatus status = tavoFile_chooseTrack(container, buffer, trackIndex, &track))
        return status;
    TavoTextOutput output(path);
    if (!output.isOpen()) return TavoFileCannotOpen;
    const TavoIndexRange frames = tavoFile_chooseFrames(track, &options);
    if (frames.count < 1) return TavoFileNoContent;

    LineWriter line(output);
    for (int i = frames.first; i < frames.end(); ++i) {
        const int count = tavoFile_usedRows(track, i) * track->cols;
        if (track->timeTags)
            line.timedValues(track, i, count, times);
        else
            line.values(track, i, count);
        if (const t_symbol* label = track->extra ? tavoTrack_getExtraSym(track, i) : nullptr)
            line.word(label->s_name);
        line.endLine();
    }
    return output.finish();
}

int tavoText_writeTrack(const TavoContainer* container, int buffer, const char* path)
{
    if (container->numTracks < 1) return TavoFileNoContent;
    std::vector<const TavoTrack*> tracks;
    int numLines = 0;
    for (int t = 0; t < container->numTracks; ++t) {
        const TavoTrack* track = tavoContainer_getTrack(container, buffer, t);
        if (track->rows > 1 && track->cols > 1) return TavoFileInvalidTracks;
        numLines = std::max(numLines, track->size);
        if (track->data) tracks.push_back(track);
    }
    if (numLines < 1) return TavoFileInvalidTracks;

    TavoTextOutput output(path);
    if (!output.isOpen()) return TavoFileCannotOpen;
    LineWriter line(output);
    for (int i = 0; i < numLines && !tracks.empty(); ++i) {
        for (const TavoTrack* track : tracks) line.values(track, i, tavoTrack_frameSize(track));
        line.endLine();
    }
    return output.finish();
}
