// A list of positions in a stream with their times, for callers who build an index of a file.

#include "sdif/memory.h"

// Collects pairs of time and stream position in a list, in the order in which they are added. The
// list is created with SdifKillTimePosition as the function that frees its records, so killing the
// list is enough for the caller.
TimePosition* SdifCreateTimePosition(double time, int64_t pos)
{
    auto* place = sdif::newRecord<TimePosition>("Create TimePosition");
    if (place) *place = {time, pos};
    return place;
}

void SdifKillTimePosition(void* place)
{
    // Null is reported, then passed on to std::free, which ignores it.
    if (!place) sdif::report(nullptr, SdifErrFreeNull, "Kill TimePosition");
    std::free(place);
}

TimePositionL* SdifCreateTimePositionL(void)
{
    TimePositionL* list = SdifCreateList(SdifKillTimePosition);
    if (!list) sdif::report(nullptr, SdifErrMemory, "TimePositionL allocation");
    return list;
}

void SdifKillTimePositionL(TimePositionL* list)
{
    if (list) {
        SdifKillList(list);
    } else {
        sdif::report(nullptr, SdifErrFreeNull, "TimePositionL free");
    }
}

TimePositionL* SdifTimePositionLPutTail(TimePositionL* list, double time, int64_t pos)
{
    TimePosition* place = SdifCreateTimePosition(time, pos);
    if (!place) return nullptr;
    // The list owns the record only after a successful put; otherwise it is freed here.
    if (SdifListPutTail(list, place)) return list;
    SdifKillTimePosition(place);
    return nullptr;
}

TimePosition* SdifTimePositionLGetTail(TimePositionL* list)
{
    return static_cast<TimePosition*>(SdifListGetTail(list));
}
