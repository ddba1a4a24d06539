// Which buffers a view draws its track of, and in what colours.

#include "editors/framework/drawing/columns.h"
#include "editors/framework/editing/indexSelection.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/properties/accessors.h"

int WexaEditor::getNumBuffers() const
{
    return table->getNumBuffers(data);
}

bool WexaEditor::setAllBuffersVisible(bool on)
{
    if (std::exchange(buffers.allBuffersVisible, on) == on) return false;
    if (on && buffers.allBuffersShown) setVisibleBufferIndices(true, {});
    refresh(Stale::dataAndRuler);
    return true;
}

void WexaEditor::setVisibleBufferIndices(bool all, const Indices& given)
{
    buffers.allBuffersShown = all;
    Indices valid = all ? allIndices(getNumBuffers()) : validIndices(given, getNumBuffers());
    if (all || !valid.empty()) buffers.visibleIndices = std::move(valid);
    resized();
    refresh(Stale::dataAndRuler);
}

void WexaEditor::setInactiveBufferIndices(bool all, const Indices& given)
{
    buffers.inactiveIndices = all ? allIndices(getNumBuffers()) : validIndices(given, getNumBuffers());
    resized();
    refresh(Stale::dataAndRuler);
}

void WexaEditor::setReferenceBufferIndex(int buffer)
{
    buffers.referenceIndex = Interval<int>{-1, getNumBuffers() - 1}.clamp(buffer);
    refresh(Stale::dataAndRuler);
}

bool WexaEditor::isBufferVisible(WexaData of) const
{
    return accessors::showsEveryBuffer(*this) ||
           std::ranges::count(buffers.visibleIndices, table->getBufferIndex(of)) > 0;
}

bool WexaEditor::drawsOwnBuffer() const
{
    return !getAllBuffersVisible() || buffers.drawInvisible || isBufferVisible(data);
}

juce::Colour WexaEditor::getBufferColour(Colour colour, WexaData of) const
{
    if (!getAllBuffersVisible()) return colour;
    if (isBufferVisible(of)) {
        const bool isReference =
            buffers.referenceIndex >= 0 && of.track == table->getTrackOfBuffer(data, buffers.referenceIndex);
        return isReference ? colour : colour.withMultipliedAlpha(1 - buffers.otherFade);
    }
    if (!buffers.drawInvisible) return colour;
    return (buffers.useInvisibleColour ? buffers.invisibleColour : colour)
        .withMultipliedAlpha(1 - buffers.invisibleFade);
}

std::vector<WexaEditor::ShownTrack> WexaEditor::getShownTracks(bool withInvisible) const
{
    if (!data.track) return {};
    if (!getAllBuffersVisible()) return {{table->getBufferIndex(data), data}};

    const int count = getNumBuffers();
    IndexSelection listed;
    if (withInvisible || accessors::showsEveryBuffer(*this))
        listed.add(FrameRange{0, count});
    else
        listed.assign(buffers.visibleIndices, false, count);

    const TrackSlot slot = getTrackIndex();
    std::vector<ShownTrack> shown;
    for (const int buffer : listed)
        if (void* track = table->getTrackAt(data, slot, buffer)) shown.push_back({buffer, data.with(track)});
    return shown;
}
