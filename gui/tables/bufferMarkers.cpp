// The table "bufferchooser_markers": the buffers of a container as markers, one behind the other.
//
// A buffer is as long as its first track. Moving, removing and labelling a marker moves, removes and names
// its buffer. The start of a buffer is the sum of all durations before it, so code that needs many starts
// goes through the buffers once.

#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/watches.h"

namespace {

class Buffers : private ContainerLock
{
public:
    explicit Buffers(WexaData data, bool forWriting = false)
        : ContainerLock(static_cast<TavoContainer*>(data.track), forWriting),
          container(static_cast<TavoContainer*>(data.track))
    {}

    int count() const { return container->numBuffers; }
    bool has(int buffer) const { return buffer >= 0 && buffer < count(); }

    double duration(int buffer) const
    {
        const TavoTrack* track = tavoContainer_getTrack(container, buffer, 0);
        if (!track) return 0;
        if (!track->timeTags) return track->size * track->samplePeriod + tavoTrack_getSampleOffset(track);
        return track->size > 0 ? tavoTrack_getTimeTag(track, track->size - 1) : 0;
    }

    double start(int buffer) const
    {
        double sum = 0;
        for (int before = 0; before < buffer; ++before) sum += duration(before);
        return sum;
    }

    /** The last buffer that starts at this time or before. */
    int bufferAt(double time) const
    {
        int buffer = 0;
        for (double next = duration(0); has(buffer + 1) && next <= time;) next += duration(++buffer);
        return buffer;
    }

    std::string label(int buffer) const
    {
        const t_symbol* name = tavoContainer_getBufferName(container, buffer);
        return name ? name->s_name : '[' + std::to_string(buffer + 1) + ']';
    }

    void post(TavoContainerEvent event) const { itavo_postEditNotification(container, -1, -1, event); }

    TavoContainer* const container;
};

/** The first track of a buffer, by which the buffer is recognised. */
const TavoTrack* getFirstTrack(WexaData data, int buffer)
{
    const Buffers buffers(data);
    return tavoContainer_getTrack(buffers.container, buffer, 0);
}

void visitMarkers(WexaData data, FrameRange range, const MarkerColumns&, const MarkerVisitor& visit)
{
    const Buffers buffers(data);
    if (!buffers.has(range.first)) return;
    double time = buffers.start(range.first);
    for (int i = range.first; i < range.end() && buffers.has(i); time += buffers.duration(i++))
        visit(i, {.time = time, .duration = buffers.duration(i), .label = buffers.label(i)});
}

double getMarkerTime(WexaData data, int index)
{
    const Buffers buffers(data);
    return buffers.has(index) ? buffers.start(index) : 0;
}

double getEndTime(WexaData data, const MarkerColumns&)
{
    const Buffers buffers(data);
    return buffers.start(buffers.count());
}

/** Moves buffers. A buffer takes the place of the one in which the middle of its marker lies after the
    move. */
void moveMarkers(WexaData data, std::span<MarkerMove> moves)
{
    const Buffers buffers(data, true);
    for (MarkerMove& move : moves) {
        if (!buffers.has(move.index)) continue;
        const int place = buffers.bufferAt(std::max(move.time, 0.0) + buffers.duration(move.index) / 2);
        if (place == move.index) continue;
        tavoContainer_moveBuffer(buffers.container, std::exchange(move.index, place), place);
        buffers.post(TavoContentChanged);
    }
}

void removeMarkers(WexaData data, std::span<const FrameRange> runs)
{
    const Buffers buffers(data, true);
    for (const FrameRange run : runs)
        for (int buffer = run.end() - 1; buffer >= run.first; --buffer) {
            if (!buffers.has(buffer)) continue;
            tavoContainer_removeBuffer(buffers.container, buffer);
            buffers.post(TavoNumBuffersChanged);
        }
}

void setMarkerLabel(WexaData data, int index, const char* label, int)
{
    const Buffers buffers(data, true);
    if (!buffers.has(index)) return;
    tavoContainer_setBufferName(buffers.container, index, gensym(label));
    buffers.post(TavoBufferNameChanged);
}

}

WexaMarkersInterface itavo_makeBufferMarkersTable()
{
    WexaMarkersInterface table;
    static_cast<WexaGuiInterface&>(table) = itavo_containerHead("bufferchooser_markers");
    table.holdElement = &itavo_holdRow<getFirstTrack>;
    table.getNumMarkers = [](WexaData data) { return Buffers(data).count(); };
    table.getColumnIndices = [](WexaData, const MarkerColumnNames&) {
        constexpr int none = markerColumnNone;
        return MarkerColumns{2, none, none, none, 1, none, none};
    };
    table.visitMarkers = &visitMarkers;
    table.getMarkerTime = &getMarkerTime;
    table.getEndTime = &getEndTime;
    table.getNumColumns = [](WexaData) { return 0; };
    table.getColumnRange = [](WexaData, int) { return noValues; };
    table.insertMarker = [](WexaData, const Marker&, const MarkerColumns&) { return std::optional<int>(); };
    table.moveMarkers = &moveMarkers;
    table.removeMarkers = &removeMarkers;
    table.setMarkerLabel = &setMarkerLabel;
    table.setMarkerValue = [](WexaData, int, double, int) {};
    table.getInspectorInterface = []() -> const WexaGuiInterface* { return nullptr; };
    return table;
}
