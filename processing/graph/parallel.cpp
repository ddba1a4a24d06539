// Joins the outputs of parallel branches. The announced sizes of the branches aren't relied on: a block is as
// large as what really arrives, and where a branch delivers less than the first one, the block has zeros.

#include "processing/graph/parallel.h"

#include <algorithm>
#include <sstream>
#include <utility>

void VuroParallel::addBranch(Vuro* branch)
{
    receivers.push_back(branch);
    branch->setReceiver(&merge, false);
}

template <typename... Parameters>
int VuroParallel::callBranches(int (Vuro::*operation)(Parameters...),
                               std::type_identity_t<Parameters>... arguments)
{
    int result = -1;
    for (size_t i = 0; i < receivers.size(); i++) {
        merge.turnTo(i, receivers.size());
        if ((result = (receivers[i]->*operation)(arguments...)) < 0) break;
        if (!merge.isEven() && !std::exchange(hasWarned, true))
            signalWarning(
                "parallel branches give different numbers of frames: a part of the result is missing");
    }
    return result;
}

void VuroParallel::setParent(Parent* host)
{
    parent = host;
    merge.setParent(host);
    for (Vuro* branch : receivers) branch->setParent(host);
}

int VuroParallel::streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width,
                                   uint32_t height, const char** labels, bool hasVarSize, double domain,
                                   uint32_t maxFrames)
{
    if (receivers.empty()) return 0; // a format can be announced before there are branches
    return callBranches(&Vuro::streamAttributes, hasTimeTags, rate, offset, width, height, labels, hasVarSize,
                        domain, maxFrames);
}

int VuroParallel::reset()
{
    hasWarned = false;
    return callBranches(&Vuro::reset);
}

int VuroParallel::frames(double time, double weight, float* values, uint32_t size, uint32_t count)
{
    return callBranches(&Vuro::frames, time, weight, values, size, count);
}

int VuroParallel::segment(double time, bool start)
{
    return callBranches(&Vuro::segment, time, start);
}

int VuroParallel::finalize(double inputEnd)
{
    return callBranches(&Vuro::finalize, inputEnd);
}

void VuroParallel::VuroMerge::turnTo(size_t index, size_t total)
{
    columns.resize(total);
    branch = index;
    isLast = index + 1 == total;
    blocksDelivered = 0;
    if (index == 0) blocksBegun = 0;
    isCut = false;
}

std::string VuroParallel::VuroMerge::differences(bool hasTimeTags, double rate, uint32_t height,
                                                 bool hasVarSize) const
{
    std::ostringstream text;
    if (hasTimeTags != format.hasTimeTags)
        text << "Streams must be either all sampled or all timetagged (" << format.hasTimeTags << " vs. "
             << hasTimeTags << ").  ";
    if (rate != format.rate) text << "Streams differ in rate (" << format.rate << " and " << rate << ").  ";
    if (height != format.height)
        text << "Streams differ in frame height (" << format.height << " and " << height << ").  ";
    if (hasVarSize || format.hasVarSize)
        text << "Only streams with fixed frame size can be put in parallel.  ";
    return text.str();
}

int VuroParallel::VuroMerge::streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width,
                                              uint32_t height, const char** labels, bool hasVarSize,
                                              double domain, uint32_t maxFrames)
{
    if (branch == 0) {
        format.hasTimeTags = hasTimeTags;
        format.rate = rate;
        format.offset = offset;
        format.height = height;
        format.hasVarSize = hasVarSize;
        format.domain = domain;
        format.maxFrames = maxFrames;
        names.clear();
        std::ranges::fill(columns, Columns());
    } else if (width > 0 && height > 0) {
        if (const std::string text = differences(hasTimeTags, rate, height, hasVarSize); !text.empty()) {
            signalError("Incompatible parallel streams: " + text);
            return -1;
        }
    }
    columns[branch] = {names.size(), width};
    for (uint32_t i = 0; i < width; i++) names.emplace_back(labels && labels[i] ? labels[i] : "");
    if (!isLast) return 0;

    std::vector<const char*> merged;
    for (const std::string& name : names) merged.push_back(name.c_str());
    return propagate(&Vuro::streamAttributes, format.hasTimeTags, format.rate, format.offset,
                     uint32_t(names.size()), format.height, merged.data(), format.hasVarSize, format.domain,
                     format.maxFrames);
}

VuroParallel::VuroMerge::Block& VuroParallel::VuroMerge::nextBlock(double time, size_t rows, size_t count)
{
    if (blocksDelivered == blocks.size()) blocks.emplace_back();
    Block& block = blocks[blocksDelivered++];
    if (blocksDelivered <= blocksBegun) return block;
    blocksBegun++;
    block.time = time;
    block.rows = rows;
    block.count = count;
    block.values.assign(count * rows * names.size(), 0);
    return block;
}

int VuroParallel::VuroMerge::frames(double time, double, float* values, uint32_t size, uint32_t count)
{
    const auto [first, width] = columns[branch];
    const size_t rows = width > 0 ? size / width : 1;
    isCut |= branch > 0 && blocksDelivered == blocksBegun;
    Block& block = nextBlock(time, rows, count);
    isCut |= count != block.count;
    for (size_t f = 0; f < std::min<size_t>(count, block.count); f++)
        for (size_t r = 0; r < std::min(rows, block.rows); r++)
            std::copy_n(values + f * size + r * width, width,
                        block.values.data() + (f * block.rows + r) * names.size() + first);
    if (!isLast) return 0;
    return propagate(&Vuro::frames, block.time, 0, block.values.data(), uint32_t(block.rows * names.size()),
                     uint32_t(block.count));
}

int VuroParallel::VuroMerge::finalize(double inputEnd)
{
    return isLast ? propagateFinalize(inputEnd) : 0;
}
