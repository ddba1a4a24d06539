// Trains the module: each turn of the engine is one iteration. A module never gets more frames than it was
// set up for, even if more are recorded meanwhile.

#include "processing/engine/training.h"

#include <max/console.h>

#include <algorithm>

MaxLemuProc::MaxLemuProc(MaxVuroProcControl& box) : MaxVuroProc(box)
{
    if (graph.top()) module = dynamic_cast<Lemu*>(graph.instances().front().module.get());
}

void MaxLemuProc::plan(bool recollect, bool step)
{
    const Pause pause(*this);
    recollects = recollect;
    steps = step;
}

std::string MaxLemuProc::getModel()
{
    const Pause pause(*this);
    std::vector<char> text(1);
    try {
        lemu_model_data* model = module ? module->getmodel() : nullptr;
        if (const int size = model ? model->json_size() : 0; size > 0) {
            // One more character, as a terminating zero after all that the module may write.
            text.resize(size_t(size) + 1);
            model->to_json(text.data(), size);
        }
    } catch (const std::exception& problem) {
        std::printf("getmodel threw %s\n", problem.what());
    } catch (...) {
        std::printf("getmodel threw up\n");
    }
    return text.data();
}

bool MaxLemuProc::setupStream()
{
    if (!module) {
        std::printf("DANG!!! not a lemu!\n");
        return false;
    }
    module->setReceiver(&receiver, false);
    try {
        collectInput();
        return true;
    } catch (const std::exception& problem) {
        std::printf("exception in setupProcs: %s\n", problem.what());
    } catch (...) {
        std::printf("exception in setupProcs: Unknown exception\n");
    }
    return false;
}

/** Sets up the module. Returns false if the module refuses, or if the frames of the buffers differ in
    size. */
bool MaxLemuProc::collectInput()
{
    iterations = 0;
    isCollected = false;
    const VuroInputFormat& input = lanes.front().input.format();
    std::vector<int> counts;
    for (const Lane& lane : lanes) {
        if (lane.input.format().width != input.width || lane.input.format().height != input.height)
            return false;
        counts.push_back(lane.size);
    }
    VuroStreamAttributes format(input.labels.empty() ? -1 : input.width);
    format.hasTimeTags = input.hasTimeTags;
    format.rate = input.rate;
    format.offset = input.offset;
    format.width = format.numLabels = uint32_t(input.width);
    format.height = uint32_t(input.height);
    format.hasVarSize = input.hasVarRows;
    format.domain = input.period();
    format.maxFrames = uint32_t(settings.blockSize);
    for (size_t i = 0; i < std::min(input.labels.size(), size_t(input.width)); i++)
        format.labels[i] = input.labels[i] ? input.labels[i]->s_name : nullptr;
    const VuroStreamAttributes* formats[] = {&format};
    isCollected = module->setup(int(counts.size()), 1, counts.data(), formats) >= 0;
    return isCollected;
}

void MaxLemuProc::trace(const char* change) const
{
    if (control.priority != VuroPrioritySync)
        std::printf("lemu proc %p process%s\n", static_cast<const void*>(this), change);
}

void MaxLemuProc::rewind()
{
    trace(": ProcStart --> ProcRunning");
    if (recollects) collectInput();
    if (!isCollected) object_error(control.object, "no input tracks\n");
    limit = !isCollected ? 0 : steps ? iterations + 1 : module->maxIter() > 0 ? module->maxIter() : -1;
}

LemuDataBlock MaxLemuProc::gather(Lane& lane, VuroFrameCopy& copy)
{
    const VuroInputFormat& input = lane.input.format();
    const VuroFrames frames = lane.input.frames();
    const int count = std::min(frames.size, lane.size);
    const bool staysInPlace = lane.input.peekTrack() && input.ringTail < 1;
    const VuroFrameData data = staysInPlace ? frames.dataFrom(frames.first)
                                            : copy.take(frames, frames.first, count, input.frameSize());
    LemuDataBlock block = {
        uint32_t(count), data.values, data.varRows, input.hasTimeTags, {lane.input.timeOf(frames.first)}};
    if (block.hasTimeTags) block.timeTags = data.timeTags;
    return block;
}

MaxVuroProc::Turn MaxLemuProc::advance()
{
    if (limit >= 0 && iterations >= limit) return Turn::Over;
    records.clear();
    copies.resize(lanes.size());
    for (size_t i = 0; i < lanes.size(); i++) records.push_back(gather(lanes[i], copies[i]));
    module->train(iterations, 0, int(records.size()), records.data());
    iterations++;
    double metric = 0;
    return module->converged(&metric) || iterations == limit ? Turn::Over : Turn::More;
}

void MaxLemuProc::finish()
{
    trace(" (continousProcessing == 0): ProcRunning --> ProcStop");
    trace(" (continousProcessing == 0): ProcFinalized --> ProcHalted");
}
