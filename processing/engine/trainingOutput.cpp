// Writes the output of a modelling module into the output tracks: alone, or merged with the columns of the
// input.

#include "processing/engine/training.h"

#include <max/console.h>
#include <max/time.h>

#include <algorithm>

namespace {

/** Assigns the columns of two sources to places in a row: first all columns of the first source, or
    alternately one of each as long as both have columns. */
void arrange(std::vector<size_t>& first, std::vector<size_t>& second, bool inTurns)
{
    size_t place = 0, i = 0, j = 0;
    while (i < first.size() || j < second.size()) {
        if (i < first.size()) first[i++] = place++;
        if (j < second.size() && (inTurns || i == first.size())) second[j++] = place++;
    }
}

void spread(const float* values, const std::vector<size_t>& columns, float* row)
{
    for (const size_t column : columns) row[column] = *values++;
}

uint32_t rowsOf(const LemuDataBlock& block, size_t frame, uint32_t height)
{
    return block.varRows ? uint32_t(std::clamp(block.varRows[frame], 0, int32_t(height))) : height;
}

void neverCalled(const char* signature)
{
    std::printf("%s should never be called!!!!!!!!\n", signature);
}

}

int MaxLemuProc::LemuProcReceiver::setup(int, int, const int*, const VuroStreamAttributes* formats[])
{
    const VuroStreamAttributes& out = *formats[0];
    const VuroInputFormat& in = engine.lanes.front().input.format();
    const LemuMergeMode mode = engine.settings.mergeMode;
    const bool merges = mode != LemuMergeMode::Off;
    width = out.width;
    height = out.height;

    inputColumns.resize(merges ? size_t(in.width) : 0);
    moduleColumns.resize(width);
    const bool inTurns = mode == LemuMergeMode::Interleave || mode == LemuMergeMode::InterleaveInverse;
    if (mode == LemuMergeMode::Prepend || mode == LemuMergeMode::InterleaveInverse)
        arrange(moduleColumns, inputColumns, inTurns);
    else
        arrange(inputColumns, moduleColumns, inTurns);

    std::vector<const char*> labels(inputColumns.size() + width);
    for (size_t i = 0; i < std::min(inputColumns.size(), in.labels.size()); i++)
        labels[inputColumns[i]] = in.labels[i] ? in.labels[i]->s_name : nullptr;
    for (size_t i = 0; out.labels && i < width; i++) {
        const std::string label = std::string(out.labels[i] ? out.labels[i] : "") +
                                  (merges ? engine.settings.mergeSuffix->s_name : "");
        labels[moduleColumns[i]] = gensym(label.c_str())->s_name;
    }
    engine.announced = VuroOutputShape::of(out.hasTimeTags, out.rate, out.offset, uint32_t(labels.size()),
                                           height, labels.data(), out.hasVarSize);
    return 0;
}

double MaxLemuProc::LemuProcReceiver::timeOf(const LemuDataBlock& block, size_t frame) const
{
    return block.hasTimeTags ? block.timeTags[frame] : block.startTime + double(frame) * period;
}

/** Writes frames as they are: one by one if each has a time or a size of its own. */
void MaxLemuProc::LemuProcReceiver::writePlain(VuroProcOutput& output, const LemuDataBlock& block)
{
    const uint32_t size = width * height;
    if (!output.hasTimeTags() && !block.varRows) {
        output.write(block.startTime, block.values, size, block.numFrames);
        return;
    }
    for (size_t f = 0; f < block.numFrames; f++)
        output.write(timeOf(block, f), block.values + f * size, rowsOf(block, f, height) * width, 1);
}

void MaxLemuProc::LemuProcReceiver::writeMerged(VuroProcOutput& output, const LemuDataBlock& block,
                                                const LemuDataBlock& input, const VuroInputFormat& format)
{
    const size_t rowSize = inputColumns.size() + width;
    std::vector<float> frame(rowSize * height);
    for (size_t f = 0; f < std::min(block.numFrames, input.numFrames); f++) {
        const uint32_t inputRows = std::min(rowsOf(input, f, uint32_t(format.height)), height);
        const uint32_t moduleRows = rowsOf(block, f, height);
        std::ranges::fill(frame, 0.f);
        for (size_t r = 0; r < height; r++) {
            float* row = frame.data() + r * rowSize;
            if (r < inputRows)
                spread(input.values + f * format.frameSize() + r * size_t(format.width), inputColumns, row);
            if (r < moduleRows) spread(block.values + (f * height + r) * width, moduleColumns, row);
        }
        output.write(timeOf(block, f), frame.data(), uint32_t(std::max(inputRows, moduleRows) * rowSize), 1);
    }
}

int MaxLemuProc::LemuProcReceiver::train(int, int, int numBlocks, const LemuDataBlock* blocks)
{
    for (size_t k = 0; k < std::min(size_t(std::max(numBlocks, 0)), engine.records.size()); k++) {
        Lane& lane = engine.lanes[k];
        const LemuDataBlock& block = blocks[k];
        if (!engine.bindTrack(lane, int(std::min<uint32_t>(block.numFrames, INT32_MAX)),
                              VuroShaping::Always)) {
            object_error(engine.control.object, "error creating output track\n");
            return 0;
        }
        period = 1000 / engine.shapeOf(lane).rate;
        lane.output.clear(block.hasTimeTags ? 0 : block.startTime);
        if (engine.settings.mergeMode != LemuMergeMode::Off)
            writeMerged(lane.output, block, engine.records[k], lane.input.format());
        else
            writePlain(lane.output, block);
    }
    engine.control.contentChanged = true;
    qelem_set(engine.control.reportQueue);
    return 1;
}

int MaxLemuProc::LemuProcReceiver::streamAttributes(bool, double, double, uint32_t, uint32_t, const char**,
                                                    bool, double, uint32_t)
{
    neverCalled("int __cdecl LemuProcReceiver::streamAttributes(bool,double,double,unsigned int,unsigned int,"
                "const char **,bool,double,unsigned int)");
    return -1;
}

int MaxLemuProc::LemuProcReceiver::frames(double, double, float*, uint32_t, uint32_t)
{
    neverCalled("int __cdecl LemuProcReceiver::frames(double,double,float *,unsigned int,unsigned int)");
    return -1;
}

lemu_model_data* MaxLemuProc::LemuProcReceiver::getmodel()
{
    neverCalled("class lemu_model_data *__cdecl LemuProcReceiver::getmodel(void)");
    return nullptr;
}
