// Setting, fitting and aligning the value bounds. Like every property of views, they are changed through
// `EditorContainer::changeViews`.
#include "editors/container/valueAxes.h"

#include "editors/container/editorContainer.h"
#include "editors/framework/properties/accessors.h"

#include <numeric>

namespace {

bool showsSetBounds(const WexaEditor& view)
{
    const ValueRange set = view.bounds.user.value_or(ValueRange()); // falls where the ends were given so
    const bool isShown = view.bounds.user && between(set.lower, set.upper) == view.bounds.shown;
    return !view.bounds.areAutomatic() && (view.usesColumnBounds() || isShown);
}

}

bool ValueAxes::setViewBounds(ViewIndex index, ValueRange range)
{
    range = between(range.lower, range.upper);
    if (range.extent() == 0) range.upper += 1;
    return container.changeViews(index, {.align = true},
                                 [&](WexaEditor& view) { return view.setBounds(range); });
}

bool ValueAxes::setSeenBounds(ViewIndex index, ValueRange range)
{
    const WexaEditor* view = container.getEditor(index);
    const WexaEditor* alone = view ? view->getOpenedEditor() : nullptr;
    std::vector<double> pairs = alone ? view->getColumnBounds() : std::vector<double>();
    const size_t place = alone ? 2 * size_t(alone->getColumnIndex()) : 0;
    if (place + 1 >= pairs.size()) return setViewBounds(index, range);
    pairs[place] = range.lower;
    pairs[place + 1] = range.upper;
    return container.changeViews(index, {}, [&](WexaEditor& outer) { return outer.setBoundsList(pairs); });
}

void ValueAxes::shareBoundsOf(ViewIndex index)
{
    const WexaEditor* view = container.getEditor(index);
    if (!view || !container.getAlignViewBounds()) return;
    const std::vector<double> columns = view->innermost().getOwnColumnBounds();
    setViewBounds(allViews, columns.size() < 2 ? view->innermost().getValueBounds()
                                               : ValueRange{columns[0], columns[1]});
}

void ValueAxes::setValueRange(ViewIndex index, std::optional<double> centre, std::optional<double> extent)
{
    const auto views = container.getAddressed(index);
    if (views.empty()) return;
    const ValueRange old = views.front()->getValueBounds();
    const double width = extent.value_or(std::abs(old.extent()));
    const double lower = centre.value_or(std::midpoint(old.lower, old.upper)) - width / 2;
    setViewBounds(index, {lower, lower + width});
}

void ValueAxes::fitBounds(ViewIndex index)
{
    container.changeViews(index, {.align = true}, &WexaEditor::updateBounds);
}

void ValueAxes::refitBounds(ViewIndex index)
{
    container.changeViews(index, {.align = true}, &WexaEditor::refitBounds);
}

void ValueAxes::narrowBounds()
{
    if (!container.getAlignViewBounds()) return;
    for (const auto& view : container.getEditors())
        if (view->boundsFollowData() || view->bounds.areAutomatic()) view->refitBounds();
    alignViewBounds();
}

void ValueAxes::followNewFrames(ViewIndex index)
{
    if (!container.getAlignViewBounds()) return;
    const auto isAlone = [&](const auto& view) {
        return view->hasValueBounds() &&
               (view->getValueBounds() != alignedRange || !view->getOwnColumnBounds().empty());
    };
    if (std::ranges::any_of(container.getAddressed(index), isAlone)) alignViewBounds();
}

void ValueAxes::release()
{
    if (--holds == 0 && alignmentWaits) alignViewBounds();
}

std::optional<ValueRange> ValueAxes::getAlignedRange() const
{
    return container.getAlignViewBounds() ? alignedRange : std::nullopt;
}

ValueRange ValueAxes::getOwnRange(const WexaEditor& view) const
{
    // If a view follows its data, only these count, and not the common range that the view got last time.
    const bool isShared = view.bounds.areAutomatic() && view.getValueBounds() == getAlignedRange();
    return isShared ? view.bounds.data : view.getValueBounds();
}

std::optional<ValueRange> ValueAxes::getCommonValueRange() const
{
    std::optional<ValueRange> common;
    for (const auto& view : container.getEditors()) {
        if (!view->placement.visible || !view->hasValueBounds() || view->isEmpty()) continue;
        common = getOwnRange(*view).joined(common.value_or(getOwnRange(*view)));
    }
    return common;
}

void ValueAxes::alignViewBounds()
{
    alignmentWaits = holds > 0;
    if (alignmentWaits || !container.getAlignViewBounds()) return;
    // Each view first takes in the ranges of its sub-editors.
    for (const auto& view : container.getEditors()) view->passLookOn();
    const std::optional<ValueRange> common = alignedRange = getCommonValueRange();
    if (!common) return;
    container.changeViews(allViews, {}, [&](WexaEditor& view) {
        const juce::ScopedValueSetter keepsOwn(view.bounds.user, view.bounds.user);
        const juce::ScopedValueSetter goesOnFollowingData(view.bounds.areDefault, view.bounds.areDefault);
        return view.placement.visible && view.hasValueBounds() && view.setBounds(*common);
    });
    // Sub-editors that have just followed their own data come back to the common bounds.
    for (const auto& view : container.getEditors()) view->passLookOn();
}

void ValueAxes::followAlignment()
{
    if (container.getAlignViewBounds())
        for (const auto& view : container.getEditors())
            if (showsSetBounds(*view)) ownBounds.push_back({view.get(), accessors::getSavedBounds(*view)});
    refitBounds(allViews);
    if (container.getAlignViewBounds()) return;
    for (const auto& [view, values] : std::exchange(ownBounds, {}))
        if (view) accessors::setBounds(*view, values);
}
