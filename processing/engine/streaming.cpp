// Feeds a graph block by block. A block ends at the block size, at the last frame of the input, or where the
// storage of a ring begins again. Frames that a ring has dropped before they were read are lost; the frames
// after them keep their times.

#include "processing/engine/streaming.h"

#include "core/support/atomValues.h"
#include "core/track/gate.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int blocksInTurn = 64;
constexpr int mostPaddingValues = 1 << 20; // the most values of padding in a block

}

int VuroProcReceiver::streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width,
                                       uint32_t height, const char** labels, bool hasVarSize, double,
                                       uint32_t)
{
    shape = VuroOutputShape::of(hasTimeTags, rate, offset, width, height, labels, hasVarSize);
    return 0;
}

int VuroProcReceiver::frames(double time, double, float* values, uint32_t size, uint32_t count)
{
    return output->write(time, values, size, count) ? 0 : -1;
}

int VuroProcReceiver::finalize(double)
{
    output->finish();
    return 0;
}

bool MaxStreamProc::setupStream()
{
    const VuroInputFormat& input = lane().input.format();
    if (!hasModules) {
        announced = VuroOutputShape::of(input, lane().input.getDuration());
        return true;
    }
    if (!graph.top()) return false;
    const size_t blockValues = size_t(std::min(settings.blockSize, settings.prepad)) * input.frameSize();
    zeros.resize(std::max({std::min<size_t>(blockValues, mostPaddingValues), input.frameSize(), size_t(1)}));

    std::vector<const char*> labels(input.labels.empty() ? 0 : size_t(input.width));
    std::ranges::transform(input.labels, labels.begin(),
                           [](t_symbol* name) { return name ? name->s_name : nullptr; });
    receiver.output = &lane().output;
    graph.top()->setReceiver(&receiver, false);
    return graph.top()->streamAttributes(input.hasTimeTags, input.rate, input.offset, uint32_t(input.width),
                                         uint32_t(input.height), labels.empty() ? nullptr : labels.data(),
                                         input.hasVarRows, input.period(), uint32_t(settings.blockSize)) >= 0;
}

/** Whether the output has room for everything that the graph will make of the rest of the input. */
bool MaxStreamProc::hasRoom(const VuroFrames& frames)
{
    const double perFrame = announced.rate > 0 ? announced.rate / lane().input.format().rate : 1;
    const double toCome = std::ceil(double(frames.end() - next) * perFrame);
    return lane().output.hasRoomFor(std::max(tavoInt_fromNumber(toCome), 1));
}

// Begins a run. If the input is a ring that has already dropped frames, it is treated as a stream that
// continues: the run begins where the last one ended, and the output keeps its frames, as long as there is
// room for more.
void MaxStreamProc::rewind()
{
    VuroProcInput& input = lane().input;
    if (hasModules) graph.top()->reset();
    if (inputWasEdited.exchange(false) | std::exchange(tracksAreNew, false)) hasFed = false;

    const VuroFrames frames = input.frames();
    const bool hasMovedOn =
        input.peekTrack() && input.peekTrack()->ringTail > 0 && input.peekTrack()->ringOffset > 0;
    timeOrigin = input.startTime() - double(frames.first) * input.format().period();
    if (hasMovedOn && hasFed && next <= frames.end() && hasRoom(frames)) return;
    hasFed = false;
    next = frames.first;
    padding = input.format().hasTimeTags ? 0 : settings.prepad;
    lane().output.clear();
}

bool MaxStreamProc::feed(const VuroFrames& frames, int count)
{
    const VuroInputFormat& input = lane().input.format();
    if (!hasModules) {
        block = {TavoTrackRef(lane().input.peekTrack()), next, count, padding > 0};
        return true;
    }
    float* values = padding > 0 || input.frameSize() == 0 ? zeros.data() : frames.values(next);
    const auto size = uint32_t(input.frameSize());
    const double* tags = frames.timeTags(next);
    if (!tags)
        return graph.top()->frames(timeOrigin + double(next - padding) * input.period(), 1, values, size,
                                   uint32_t(count)) >= 0;
    for (size_t i = 0; i < size_t(count); i++)
        if (graph.top()->frames(tags[i], 1, values + i * size, size, 1) < 0) return false;
    return true;
}

/** Feeds one block to the graph. Returns false if there was none, or if the graph has failed. */
bool MaxStreamProc::feedBlock()
{
    const VuroFrames frames = lane().input.frames();
    next = std::max(next, frames.first);
    if (next > frames.end() && control.continuous) restart(); // the input has become shorter
    const size_t frameSize = std::max<size_t>(lane().input.format().frameSize(), 1);
    const int paddingAtOnce = hasModules ? std::min(padding, int(zeros.size() / frameSize)) : padding;
    const int count = std::min(settings.blockSize, padding > 0 ? paddingAtOnce : frames.runFrom(next));
    if (count < 1 || !feed(frames, count)) return false;
    hasFed |= padding == 0;
    if (padding > 0)
        padding -= count;
    else
        next += count;
    return true;
}

MaxVuroProc::Turn MaxStreamProc::advance()
{
    bool fed = feedBlock();
    for (int i = 1; fed && hasModules && i < blocksInTurn && !isInterrupted(); i++) fed = feedBlock();
    noteProgress();
    return fed ? Turn::More : Turn::Over;
}

void MaxStreamProc::finish()
{
    if (hasFed && hasModules) graph.top()->finalize(lane().input.getDuration());
    noteProgress();
}

void MaxStreamProc::noteProgress()
{
    const VuroFrames input = lane().input.frames();
    progress[int(VuroProgress::Input)] =
        input.size > 0 ? std::max(double(next - input.first), 0.0) / input.size : 0;
    const TavoTrack* track = lane().output.peekTrack();
    std::optional<TavoGateGuard> gate; // because another box may write to the same output
    if (track) gate.emplace(track);
    progress[int(VuroProgress::Time)] = track ? tavoTrack_getLastTime(track) : 0;
    progress[int(VuroProgress::Index)] = track ? track->size - 1 : 0;
    progress[int(VuroProgress::Fill)] = track ? double(track->size) / track->capacity : 0;
}

std::optional<VuroFrameRange> MaxStreamProc::takeBlock()
{
    if (!work(false)) return std::nullopt;
    return std::exchange(block, {});
}

// A track that is being recorded shows no progress: only its recorder may commit it.
TavoTrack* MaxStreamProc::trackInProgress() const
{
    return isRunning() && !(control.continuous && inputTrack() == liveInput) ? inputTrack() : nullptr;
}

void MaxStreamProc::inputChanged(const TavoTrack* track, uint32_t flags)
{
    const bool isEdit = flags & (TavoTrackCleared | TavoTrackFramesInserted | TavoTrackFramesRemoved);
    if (isEdit) inputWasEdited = true;
    if (!control.continuous) return;
    if (flags & (TavoTrackFramesAppended | TavoTrackRingAdvanced)) liveInput = track;
    if (isEdit) restart();
    wake();
}
