// The selection is stored twice: as a sorted list, and as a mark for each index. Both always agree.

#include "editors/framework/editing/indexSelection.h"

void IndexSelection::clear()
{
    sorted.clear();
    marks.clear();
}

void IndexSelection::add(int index)
{
    if (index < 0 || contains(index)) return;
    if (size_t(index) >= marks.size()) marks.resize(size_t(index) + 1);
    marks[size_t(index)] = true;
    sorted.insert(std::ranges::lower_bound(sorted, index), index);
}

void IndexSelection::add(FrameRange range)
{
    const int first = std::max(range.first, 0);
    if (range.end() <= first) return;
    marks.resize(std::max(marks.size(), size_t(range.end())));
    std::fill(marks.begin() + first, marks.begin() + range.end(), true);
    collect();
}

void IndexSelection::remove(int index)
{
    if (!contains(index)) return;
    marks[size_t(index)] = false;
    sorted.erase(std::ranges::lower_bound(sorted, index));
}

void IndexSelection::assign(const std::vector<int>& list, bool asRanges, int count)
{
    marks.assign(size_t(std::max(count, 0)), false);
    const size_t reach = asRanges ? 1 : 0;
    for (size_t i = 0; i + reach < list.size(); i += 1 + reach) {
        const int first = std::max(list[i], 0), last = std::min(list[i + reach], count - 1);
        if (first <= last) std::fill(marks.begin() + first, marks.begin() + last + 1, true);
    }
    collect();
}

void IndexSelection::prune(int count)
{
    sorted.erase(std::ranges::lower_bound(sorted, count), sorted.end());
    marks.resize(std::min(marks.size(), size_t(std::max(count, 0))));
}

void IndexSelection::makeRoomAt(int index)
{
    if (size_t(index) >= marks.size()) return;
    marks.insert(marks.begin() + index, false);
    collect();
}

std::vector<FrameRange> IndexSelection::runsFromLast() const
{
    std::vector<FrameRange> runs;
    for (auto index = sorted.rbegin(); index != sorted.rend(); ++index) {
        if (runs.empty() || runs.back().first != *index + 1) runs.emplace_back();
        runs.back() = {*index, runs.back().count + 1};
    }
    return runs;
}

void IndexSelection::collect()
{
    sorted.clear();
    for (size_t i = 0; i < marks.size(); ++i)
        if (marks[i]) sorted.push_back(int(i));
}
