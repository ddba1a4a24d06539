// Feeds a graph block by block. A block ends at the block size, at the last frame of the input, or where the
// storage of a ring begins again. Frames that a ring has dropped before they were read are lost. An output
// with time tags goes on behind such a gap. Any other output can't hold one, so it is emptied, and begins
// anew with the ring's oldest frame.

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

/** Whether a commit may be part of a change of several tracks, such as a paste: that holds the container's
    lock for writing. */
bool isInEdit(TavoContainer* container)
{
    if (!container || !container->lock.tryLockRead()) return container;
    container->lock.unlock();
    return false;
}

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
    hasFrames = true;
    const double period = shape.timeTagged == 0 && shape.rate > 0 ? 1000 / shape.rate : 0;
    return output->write(time, values, size, count, period) ? 0 : -1;
}

int VuroProcReceiver::finalize(double)
{
    output->finish();
    return 0;
}

bool MaxStreamProc::setupStream()
{
    const VuroInputFormat& input = lane().input.format();
    announcedRate = input.rate;
    announcedOffset = input.offset;
    if (!hasModules) {
        announced = VuroOutputShape::of(input);
        return true;
    }
    if (!graph.top()) return false;
    const size_t blockValues = size_t(std::min(settings.blockSize, settings.prepad)) * input.frameSize();
    zeros.resize(std::max({std::min<size_t>(blockValues, mostPaddingValues), input.frameSize(), size_t(1)}));

    std::vector<const char*> labels(input.labels.empty() ? 0 : size_t(input.width));
    for (size_t i = 0; i < std::min(labels.size(), input.labels.size()); i++)
        labels[i] = input.labels[i] ? input.labels[i]->s_name : nullptr;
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
    const double toCome = std::ceil(double(frames.end() - std::max(next, frames.first)) * perFrame);
    return lane().output.hasRoomFor(std::max(tavoInt_fromNumber(toCome), 1));
}

/** Whether the run can begin where the last one ended: a ring that has already dropped frames is treated as a
    stream that continues, and the output keeps its frames as long as there is room for more. */
bool MaxStreamProc::canGoOn(const VuroFrames& frames)
{
    const TavoTrack* input = lane().input.peekTrack();
    const bool hasMovedOn = input && input->ringTail > 0 && input->ringOffset > 0;
    const bool isComplete = next >= frames.first && !isClosed;
    return hasMovedOn && hasFed && next <= frames.end() && (isComplete || lane().output.hasTimeTags()) &&
           hasRoom(frames);
}

/** Whether the output has no room for a ring's new frames, but could have: the ring has dropped as many
    frames as it holds since the output was emptied. So no frame is processed more than twice on average. */
bool MaxStreamProc::isFullOfDropped(const VuroFrames& frames)
{
    const VuroInputFormat& input = lane().input.format();
    return input.ringTail > 0 && frames.first - oldest >= input.capacity && next < frames.end() &&
           !hasRoom(frames);
}

void MaxStreamProc::rewind()
{
    const VuroFrames frames = lane().input.frames();
    if (inputWasEdited.exchange(false) | std::exchange(isChanged, false)) hasFed = false;
    const bool goesOn = canGoOn(frames);
    if (goesOn && next >= frames.first && !isClosed) return;
    if (hasModules) graph.top()->reset();
    isClosed = false;
    if (goesOn)
        next = std::max(next, frames.first);
    else
        begin(frames);
}

/** Begins with the oldest frame of the input and an empty output. */
void MaxStreamProc::begin(const VuroFrames& frames)
{
    VuroProcInput& input = lane().input;
    hasFed = false;
    next = oldest = frames.first;
    padding = input.format().hasTimeTags ? 0 : settings.prepad;
    const double start = input.timeOf(next);
    timeOrigin = start - double(next) * input.format().period();

    // A ring that has dropped frames begins later than its offset says, and so does the output.
    lane().output.clear(shapeOf(lane()).offset + (start - input.format().offset));
}

/** Feeds frames to the graph. Without data, they are padding, or have no values. */
bool MaxStreamProc::feed(const VuroFrameData& data, int count)
{
    const VuroInputFormat& input = lane().input.format();
    if (!hasModules) {
        block = {TavoTrackRef(lane().input.peekTrack()), next, count, padding > 0};
        return true;
    }
    float* values = data.values ? data.values : zeros.data();
    const auto size = uint32_t(input.frameSize());
    const double time = timeOrigin + double(next - padding) * input.period();
    if (!data.timeTags && !data.varRows)
        return graph.top()->frames(time, 1, values, size, uint32_t(count)) >= 0;
    for (int i = 0; i < count; i++) {
        const int rows = data.varRows ? std::clamp(data.varRows[i], 0, input.height) : input.height;
        const double frameTime = data.timeTags ? data.timeTags[i] : time + i * input.period();
        if (graph.top()->frames(frameTime, 1, values + size_t(i) * size, uint32_t(rows * input.width), 1) < 0)
            return false;
    }
    return true;
}

/** Feeds one block to the graph. Returns false if there was none, or if the graph has failed. */
bool MaxStreamProc::feedBlock()
{
    VuroProcInput& input = lane().input;
    const VuroFrames frames = input.frames();
    // A ring may have been faster, and an input may have become shorter.
    if (next < frames.first || next > frames.end() || isFullOfDropped(frames)) {
        restart();
        return false;
    }
    const size_t frameSize = input.format().frameSize();
    const int paddingAtOnce =
        hasModules ? std::min(padding, int(zeros.size() / std::max<size_t>(frameSize, 1))) : padding;
    const int count = std::min(settings.blockSize, padding > 0 ? paddingAtOnce : frames.runFrom(next));
    if (count < 1) return false;

    VuroFrameData data;
    if (padding == 0) data = frames.dataFrom(next);
    if (const int tail = input.format().ringTail; hasModules && padding == 0 && tail > 0) {
        data = ringBlock.take(frames, next, count, frameSize);
        if (input.frames().first - tail / 2 > next) { // the recorder may have overwritten frames meanwhile
            restart();
            return false;
        }
    }
    isClosed = !feed(data, count);
    if (isClosed) return false;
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
    inputEnd = lane().input.getDuration();
    if (!fed && !hasModules) lane().output.setEnd(inputEnd); // a patch may leave out the last frames
    if (!fed && control.continuous) lane().output.silenceRest();
    noteProgress();
    return fed ? Turn::More : Turn::Over;
}

void MaxStreamProc::finish()
{
    receiver.hasFrames = false;
    if (hasModules && hasFed)
        graph.top()->finalize(inputEnd);
    else if (hasModules)
        lane().output.finish();     // so that a buffer~ doesn't keep its former sound
    isClosed |= receiver.hasFrames; // they were made of all frames until now
    noteProgress();
}

void MaxStreamProc::noteProgress()
{
    const VuroFrames input = lane().input.frames();
    progress[int(VuroProgress::Input)] =
        input.size > 0 ? std::max(double(next - input.first), 0.0) / input.size : 0;
    noteOutput();
}

void MaxStreamProc::noteOutput()
{
    const TavoTrack* track = lane().output.peekTrack();
    std::optional<TavoGateGuard> gate; // because another box may write to the same output
    if (track) gate.emplace(track);
    progress[int(VuroProgress::Time)] = track ? tavoTrack_getLastTime(track) : 0;
    progress[int(VuroProgress::Index)] = track ? track->size - 1 : 0;
    progress[int(VuroProgress::Fill)] = track ? double(track->size) / track->capacity : 0;
}

void MaxStreamProc::noteOutput(const TavoTrack* answered, int frames)
{
    if (lane().output.peekTrack() == answered) lane().output.noteWritten(frames);
    noteOutput();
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
    const TavoFrameNews news = tavoTrack_getFrameNews(track, flags);
    if (news.order != TavoFrameOrder::kept) {
        inputWasEdited = true;
        // A patch that edits the input in answer to each frame would otherwise restart the run forever.
        if (control.continuous || MaxVuroProcControl::currentSender != &control) restart();
    }
    if (news.haveAppended && isInEdit(track->owner)) inputWasPasted = true;
    const bool hasNewTiming =
        flags & TavoTrackTimingChanged &&
        (track->sampleRate != announcedRate || tavoTrack_getSampleOffset(track) != announcedOffset);
    if (hasNewTiming && isRunning()) requestSetup();
    if (!control.continuous) return;
    if (news.haveAppended || news.hasRingAdvanced) liveInput = track;
    wake();
}
