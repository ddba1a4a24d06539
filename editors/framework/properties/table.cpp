// Every property of views, a row each. property.h tells what the columns mean.

#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/properties/accessors.h"

#include <map>
#include <numeric>

namespace {

using E = WexaEditor;
using R = PropertyRefresh;
using enum PropertyKind;
using enum Numbering;
using juce::Colour;
namespace A = accessors;
namespace Colours = juce::Colours;

/** A field of one of the view's records: `own<&E::style, &EditorStyle::inset>`. */
template <auto record, auto member>
auto own(const E& view)
{
    return view.*record.*member;
}

/** The same field of the editor that the user sees, which may be one that is open inside the view. */
template <auto record, auto member>
auto seen(const E& view)
{
    return own<record, member>(view.innermost());
}

template <auto record, auto member>
void store(E& view, decltype(own<record, member>(view)) value)
{
    view.*record.*member = value;
}

template <auto member>
Colour derived(const E& view)
{
    return (view.innermost().colours.*member).colour;
}

template <auto member>
bool isChosen(const E& view)
{
    return !(view.colours.*member).isAutomatic;
}

template <auto count>
bool hasSome(const E& view)
{
    return (view.*count)() > 0;
}

/** A new view has the container's colour, so a white one needs its own in a coloured container. */
bool hasColouredBackground(const E& view)
{
    const Colour white = EditorColours::defaultBackground;
    return view.getBackgroundColour() != white || view.container.getBackgroundColour() != white;
}

/** Tables show another colour than this one until it is set. */
Values savedSelectionColour(const E& view)
{
    const Colour chosen = view.innermost().colours.selection.colour;
    return {chosen.getRed() / 255.0, chosen.getGreen() / 255.0, chosen.getBlue() / 255.0,
            toValues(chosen.getFloatAlpha())[0]};
}

/** The view's place in the list as long as no view has been moved: the audio view comes first. */
int trackPosition(const E& view)
{
    const bool isAudioView = juce::String(view.getInterface()->name).startsWith("buffer_");
    return isAudioView ? 0 : view.getTrackIndex().value + view.listener.isContainerConnected();
}

bool hasOwnBounds(const E& view)
{
    const bool hasColumnBounds = view.usesColumnBounds() && !view.bounds.areAutomatic();
    return hasColumnBounds || view.bounds.shown != view.bounds.data;
}

double middle(const E& view)
{
    return std::midpoint(view.bounds.shown.lower, view.bounds.shown.upper);
}

const Words fontStyles{"plain bold italic bolditalic underlined", 0};
constexpr ValueRange share{0, 1};
constexpr double mostPixels = 1000; // of a line, a point, a letter or a row

// clang-format off

std::vector<ViewProperty> colourRows()
{
    const Colour lightGrey = EditorColours::lightGrey;
    return {
        {"fgcolor", colour, &E::getForegroundColour, &E::setForegroundColour,
         {.rules = answered | readByViews, .unknownColour = Colours::black,
          .usual = EditorColours::defaultForeground}},
        {"bgcolor", colour, &E::getBackgroundColour, &E::setBackgroundColour,
         {.rules = answered | readByViews, .unknownColour = Colours::white,
          .isModified = &hasColouredBackground}},
        {"selectioncolor", colour, &E::getSelectionColour, &E::setSelectionColour,
         {.unknownColour = lightGrey,
          .isModified = &isChosen<&EditorColours::selection>,
          .asSaved = &savedSelectionColour}},
        {"stavecolor", colour, &seen<&E::colours, &EditorColours::stave>, &E::setStaveColour,
         {.unknownColour = Colours::white}},
        {"envelopecolor", colour, &derived<&EditorColours::envelope>, &E::setEnvelopeColour,
         {.rules = readByViews, .unknownColour = Colours::white,
          .isModified = &isChosen<&EditorColours::envelope>}},
        {"inactivecolor", colour, &E::getInactiveColour, &E::setInactiveColour,
         {.rules = readByViews | rereads, .unknownColour = lightGrey,
          .isModified = &isChosen<&EditorColours::inactive>}},
        {"colormode", word, &E::getColourModeName, &E::setColourMode,
         {.rules = answered | readByViews, .isModified = &E::supportsColourMode}},
        {"colorpattern", atoms, &own<&E::colours, &EditorColours::patternNames>, &A::setColourPattern,
         {.rules = answered | rereads, .usual = ""}},
        {"colorgradientbounds", atoms, &E::getColourGradient, &A::setGradientNames, {.rules = rereads}},
        {"colorgradient", atoms, {}, &A::setGradientColours, {.rules = readByViews | noMessage}},
        {"fgcolorgradient", onFlag, &E::getForegroundColourGradient, &E::setForegroundColourGradient,
         {.usual = 0, .absent = 1}},
        {"opacity", real, &own<&E::colours, &EditorColours::opacity>, &E::setOpacity,
         {.rules = readByViews, .limits = ValueRange{-1, 2}, .absent = 0, .withoutView = 1.0}},
        {"depth", numbers, &own<&E::colours, &EditorColours::map>, &A::setDepth,
         {.rules = answered | readByViews,
          .isModified = &E::hasColourMap,
          .asText = [](const E& view) {
              return view.hasColourMap() && !view.colours.map.empty() ? view.colours.map[0] : ValueRange();
          }}},
    };
}

std::vector<ViewProperty> shapeRows()
{
    return {
        {"shape", word, &E::getDisplayModeName, &E::setDisplayMode,
         {.rules = answered | readByViews | rereads, .refresh = R::shiftedDomain, .usual = ""}},
        {"mode", word, &E::getInterpolationModeName, &E::setInterpolationMode,
         {.rules = answered, .refresh = R::domain}},
        {"pointsinshape", flag, &own<&E::style, &EditorStyle::showPoints>,
         &store<&E::style, &EditorStyle::showPoints>,
         {.refresh = R::domain, .withoutView = 1}},
        {"thickness", integer, &own<&E::style, &EditorStyle::thickness>, &E::setThickness,
         {.rules = readByViews | exactly, .limits = ValueRange{1, mostPixels}, .usual = 1, .absent = 1,
          .withoutView = 1}},
        {"pointdiam", real, &own<&E::style, &EditorStyle::pointDiameter>, &E::setPointDiameter,
         {.rules = readByViews | exactly, .limits = ValueRange{0, mostPixels}, .absent = 0,
          .withoutView = 1.0}},
        {"inset", integer, &own<&E::style, &EditorStyle::inset>, &E::setInset,
         {.rules = rereads, .refresh = R::domain, .limits = ValueRange{-mostPixels, mostPixels}}},
        {"showmean", onFlag, &E::getShowMeans, &E::setShowMeans, {.rules = readByViews, .absent = 1}},
        {"showname", onFlag, &E::getShowName, &E::setShowName, {.absent = 1}},
        {"showcolnames", onFlag, &E::getShowColumnNames, &E::setShowColumnNames, {.absent = 1}},
        {"fontsize", integer, &E::getFontSize, &E::setFontSize,
         {.rules = answered | readByViews | rereads, .limits = ValueRange{4, mostPixels}, .usual = 10,
          .absent = 10, .withoutView = 10}},
        {"fontstyle", integer, &E::getFontStyle, &E::setFontStyle,
         {.rules = answered | rereads, .words = fontStyles, .usual = 0, .absent = 0}},
        {"fontname", name, &E::getFontName, &E::setFontName,
         {.rules = answered | ignoresBad, .usual = "Arial", .withoutView = "Arial"}},
        {"allowinspector", onFlag, &own<&E::style, &EditorStyle::inspectorVisible>, &E::setInspectorVisible,
         {.rules = rereads, .refresh = R::thumbnails}},
        {"inspector", numbers, {}, &A::setInspector, {.rules = ignoresBad}},
    };
}

std::vector<ViewProperty> boundsRows()
{
    return {
        {"bounds", numbers, &A::getBounds, &A::setBounds,
         {.rules = answered | readByViews,
          .refresh = R::bounds,
          .group = 2,
          .isModified = &hasOwnBounds,
          .withoutView = ValueRange{0, 1},
          .asText = &A::getChosenBounds,
          .asSaved = &A::getSavedBounds}},
        {"min", numbers, [](const E& view) { return view.getValueBounds().lower; }, &A::setMinimum,
         {.rules = answered, .refresh = R::bounds}},
        {"max", real, [](const E& view) { return view.getValueBounds().upper; }, &E::setBoundsMax,
         {.rules = answered, .refresh = R::bounds}},
        {"range", real, [](const E& view) { return view.getValueBounds().extent(); }, {},
         {.rules = answered}},
        {"morva", numbers, &middle, {}, {.rules = answered}},
        {"autobounds", integer, &E::getAutoBounds, &E::setAutoBounds,
         {.rules = answered | readByViews,
          .refresh = R::allViews,
          .words = {"off minmax reminmax meanstddev mainminmax", 0},
          .usual = 0,
          .absent = 1}},
        {"mainautobounds", integer, &E::getMainAutoBounds, &E::setMainAutoBounds,
         {.rules = readByViews | noMessage, .usual = 0}},
        {"domainoffset", real, &E::getDomainOffset, &E::setDomainOffset,
         {.refresh = R::shiftedDomain, .absent = 0}},
        {"domainalign", name, &E::getDomainAlign, &A::setDomainAlign,
         {.rules = readByViews | exactly | mayBeEmpty,
          .refresh = R::wholeDomain,
          .usual = "time",
          .absent = "time",
          .asText = [](const E& view) {
              return view.domain.align.isEmpty() ? juce::String("-") : view.domain.align;
          }}},
    };
}

std::vector<ViewProperty> placementRows()
{
    return {
        {"interface", word, [](const E& view) { return view.getInterface()->kind; }, {}, {.rules = answered}},
        {"config", name, &E::getInterfaceDescription, {}, {.rules = answered}},
        {"name", name, &E::getEditorName, {}, {.rules = answered}},
        {"snapconfig", name, &own<&E::placement, &EditorPlacement::snapConfig>, &E::setSnapConfig,
         {.refresh = R::thumbnails}},
        {"visible", flag, &own<&E::placement, &EditorPlacement::visible>, &A::setVisible,
         {.rules = answered | readByViews, .usual = 1, .withoutView = 1}},
        {"hidenotforemost", flag, &E::getHideNotForemost, &E::setHideNotForemost,
         {.refresh = R::tabs, .usual = 0, .absent = 0}},
        {"mixedlayout", word, &E::getMixedLayout, &E::setMixedLayout,
         {.rules = answered, .refresh = R::arrangement}},
        {"displayorder", integer, &E::getDisplayOrder, &E::setDisplayOrder,
         {.rules = answered | readByViews, .refresh = R::nothing, .numbering = fromOneOrNone, .usual = -1,
          .absent = -1, .withoutView = -1}},
        {"originaldisplayorder", integer, &trackPosition, {}, {.rules = answered, .numbering = fromOne}},
        {"linkedtrackid", reference, &A::getLinkedTrack, &A::setLinkedTrack,
         {.rules = readByViews | ignoresBad | needsValue | rereads, .numbering = fromOne, .usual = 0}},
    };
}

std::vector<ViewProperty> bufferRows()
{
    using B = EditorBuffers;
    const Colour lightGrey = EditorColours::lightGrey;
    return {
        {"allbuffersvisible", flag, &E::getAllBuffersVisible, &E::setAllBuffersVisible,
         {.rules = readByViews | rereads, .refresh = R::zoomedDomain, .usual = 0, .withoutView = 1}},
        {"visiblebufferindices", indices, &A::getVisibleBuffers, &A::setVisibleBuffers,
         {.rules = answered | orAll | rereads, .refresh = R::buffers, .numbering = fromOne}},
        {"inactivebufferindices", indices, &E::getInactiveBufferIndices, &A::setInactiveBuffers,
         {.rules = answered | orAll | mayBeEmpty | rereads, .refresh = R::buffers, .numbering = fromOne}},
        {"foremostvisiblebuffer", integer, &own<&E::buffers, &B::referenceIndex>, &E::setReferenceBufferIndex,
         {.rules = rereads, .numbering = fromOne, .absent = -1, .withoutView = -1}},
        {"buffersopacity", real, &own<&E::buffers, &B::otherFade>, &store<&E::buffers, &B::otherFade>,
         {.rules = rereads, .limits = share, .absent = 0, .withoutView = 1.0}},
        {"showinvisiblebuffers", real, &own<&E::buffers, &B::drawInvisible>,
         &store<&E::buffers, &B::drawInvisible>,
         {.rules = rereads}},
        {"invisiblebuffersopacity", real, &own<&E::buffers, &B::invisibleFade>,
         &store<&E::buffers, &B::invisibleFade>,
         {.rules = rereads, .limits = share, .absent = 0, .withoutView = 1.0}},
        {"invisiblebufferscolor", colour, &own<&E::buffers, &B::invisibleColour>,
         +[](E& view, Colour chosen) {
             view.buffers.invisibleColour = chosen;
             view.buffers.useInvisibleColour = true;
         },
         {.rules = rereads, .unknownColour = lightGrey}},
        {"inactivebuffercolor", colour, {}, &store<&E::buffers, &B::inactiveColour>,
         {.rules = rereads, .unknownColour = lightGrey}},
    };
}

std::vector<ViewProperty> columnRows()
{
    const PropertyOptions ofSummary{.rules = readByViews | rereads, .refresh = R::domain};
    return {
        {"layout", word, &E::getLayoutName, &E::setLayout, {.rules = answered | readByViews}},
        {"foremost", integer, &own<&E::style, &EditorStyle::foremostColumn>, &E::setForemostColumn,
         {.absent = 1}},
        {"visibleindices", indices, &E::getVisibleIndicesArray, &A::setVisibleIndices,
         {.rules = answered | readByViews | orAll | rereads, .refresh = R::domain, .usual = "",
          .absent = "all",
          .asText = &E::getVisibleIndicesString,
          .asSaved = &own<&E::columns, &EditorColumns::visibleIndices>}},
        {"visiblecolumns", atoms, &A::getVisibleColumns, &A::setVisibleColumns,
         {.rules = answered | orAll | rereads, .refresh = R::domain}},
        {"columnorder", words, &E::getColumnOrder, &E::setColumnOrder, ofSummary},
        {"visiblesummarycolumns", words, &E::getVisibleSummaryColumns, &E::setVisibleSummaryColumns,
         {.rules = ofSummary.rules, .refresh = R::domain, .asText = &E::getVisibleSummaryColumnsString}},
        {"additionalsummarycolumns", words, &E::getAdditionalSummaryColumns, &E::setAdditionalSummaryColumns,
         {.rules = mayBeEmpty | rereads, .refresh = R::domain}},
        {"columnsize", atoms, &E::getColumnSize, &A::setColumnSize,
         {.rules = rereads, .refresh = R::domain, .withoutView = -1.0}},
        {"columnsizes", atoms, &A::getColumnSizes, &A::setColumnSizes,
         {.rules = mayBeEmpty | rereads, .refresh = R::domain}},
        {"rowsize", integer, &E::getRowHeight, &E::setRowHeight,
         {.rules = rereads, .limits = ValueRange{0, mostPixels}}},
    };
}

std::vector<ViewProperty> parameterRows()
{
    using T = EditorParamTexts;
    constexpr auto temporaryColumns = &seen<&E::paramTexts, &T::temporaryColumns>;
    constexpr auto temporaryRanges = &seen<&E::paramTexts, &T::temporaryDisplayRanges>;
    return {
        {"paramcols", atoms, &A::getParamColumns, &A::setParamColumns,
         {.rules = answered | readByViews | regroups,
          .refresh = R::zoomedDomain,
          .isModified = [](const E& view) { return !view.hasNoParamColumns(); },
          .asText = &E::getParamColumnsString}},
        {"paramcol", words, {}, &A::setParamColumnPairs,
         {.rules = exactly | ignoresBad | regroups, .refresh = R::zoomedDomain, .group = 2}},
        {"temporaryparamcols", atoms, temporaryColumns, &A::setParamColumnPairs,
         {.rules = readByViews | regroups, .refresh = R::zoomedDomain, .usual = ""}},
        {"paramdefault", words, {}, &A::setParamDefaults,
         {.rules = readByViews | wholeGroups | ignoresBad | rereads, .refresh = R::domain, .group = 2}},
        {"paramdatarange", atoms, &A::getParamDataRanges, &A::setParamDataRanges,
         {.rules = readByViews | wholeGroups | ignoresBad | rereads,
          .refresh = R::domain,
          .group = 3,
          .isModified = &hasSome<&E::getNumParamDataRanges>,
          .asText = &E::getParamDataRangesString}},
        {"paramdisplayrange", atoms, &A::getParamDisplayRanges, &A::setParamDisplayRanges,
         {.rules = readByViews | mayBeEmpty | rereads,
          .refresh = R::domain,
          .isModified = &hasSome<&E::getNumParamDisplayRanges>,
          .asText = &E::getParamDisplayRangesString}},
        {"temporarydisplayrange", atoms, temporaryRanges, &A::setParamDisplayRanges,
         {.rules = readByViews | regroups, .refresh = R::domain, .usual = ""}},
        {"paramautodisplayrange", atoms, &A::getParamAutoDisplayRanges, &A::setParamAutoDisplayRanges,
         {.rules = readByViews | mayBeEmpty | rereads,
          .refresh = R::domain,
          .isModified = &hasSome<&E::getNumParamAutoDisplayRanges>,
          .asText = &E::getParamAutoDisplayRangesString,
          .asSaved = [](const E& view) { return valuesOfText(view.getParamAutoDisplayRangesString()); }}},
    };
}

std::vector<ViewProperty> tableRows()
{
    constexpr unsigned ofHeader = answered | readByViews | ignoresBad | needsValue;
    return {
        {"header", family, {}, {}},
        {"header visible", integer, &E::getHeaderVisible, &E::setHeaderVisible,
         {.rules = ofHeader | writtenAsWord, .words = {"all columns rows none", 0}, .usual = "all",
          .absent = 1}},
        {"header fontstyle", integer, &E::getHeaderFontStyle, &E::setHeaderFontStyle,
         {.rules = ofHeader | writtenAsWord, .words = fontStyles, .usual = "italic", .absent = 2}},
        {"header fontname", name, &E::getHeaderFontName, &E::setHeaderFontName,
         {.rules = ofHeader & ~readByViews, .usual = "Arial", .withoutView = "Arial"}},
        {"header fgcolor", colour, &E::getHeaderForegroundColour, &E::setHeaderForegroundColour,
         {.rules = ofHeader, .unknownColour = Colours::black, .usual = EditorColours::defaultForeground}},
        {"header bgcolor", colour, &E::getHeaderBackgroundColour, &E::setHeaderBackgroundColour,
         {.rules = ofHeader, .usual = EditorColours::defaultBackground}},
        {"header bordercolor", colour, &E::getHeaderBorderColour, &E::setHeaderBorderColour,
         {.rules = ofHeader, .usual = EditorTableStyle::defaultHeaderBorder}},
        {"grid", family, {}, {}},
        {"grid visible", flag, &E::getGridVisible, &E::setGridVisible,
         {.rules = answered, .usual = 1, .absent = 1, .withoutView = 1}},
        {"grid color", colour, &E::getHeaderGridColour, &E::setHeaderGridColour,
         {.rules = answered | readByViews | ignoresBad, .usual = EditorTableStyle::defaultGrid}},
        {"scrollbars", family, {}, {}, {.rules = ignoresBad}},
        {"scrollbars visible", flag, &E::getScrollbarsVisible, &E::setScrollbarsVisible,
         {.rules = ignoresBad, .limits = share, .usual = 1, .absent = 1, .withoutView = 1}},
        {"toolbar", family, {}, {}, {.rules = ignoresBad}},
        {"toolbar visible", integer, &E::getToolbarVisible, &E::setToolbarVisible,
         {.rules = ignoresBad | writtenAsWord,
          .words = {"invisible visible retractable", 2},
          .usual = "retractable",
          .absent = 1,
          .withoutView = 2}},
    };
}

std::vector<ViewProperty> overlayRows()
{
    return {
        {"highlight", atoms, {}, &A::setHighlight, {.rules = mayBeEmpty, .refresh = R::highlightLayer}},
        {"highlight color", colour, &own<&E::colours, &EditorColours::highlight>, &E::setHighlightColour,
         {.rules = answered | readByViews | ignoresBad, .usual = EditorColours::defaultHighlight}},
        {"highlight mode", word, &E::getIndexFormatName, &A::setHighlightMode,
         {.rules = answered | readByViews, .usual = "index"}},
        {"showprogress", onFlag, &E::getShowProgress, &E::setShowProgress, {.absent = 1}},
        {"progress", real, &own<&E::overlays, &EditorOverlays::progress>, &E::setProgress,
         {.rules = readByViews | ignoresBad,
          .refresh = R::progressLayer,
          .isModified = [](const E& view) { return view.overlays.progress > -1; }}},
        {"progresscolor", colour, &own<&E::colours, &EditorColours::progress>, &E::setProgressColour,
         {.rules = answered | readByViews | ignoresBad,
          .isModified = [](const E& view) { return view.colours.progress != view.colours.defaultProgress; }}},
        {"progressmode", word, &E::getProgressModeName, &A::setProgressMode,
         {.rules = answered | readByViews, .usual = "bar"}},
        {"nearestmarkerindex", atoms, {},
         +[](E& view, const Indices& markers) {
             view.setNearestMarkerIndices(markers, view.listener.getCurrentBufferIndex());
         },
         {.rules = mayBeEmpty, .refresh = R::cursorLayer}},
        {"nearestbufferindex", indices, {}, &E::setNearestBufferIndices,
         {.rules = mayBeEmpty | ignoresBad, .refresh = R::nothing, .numbering = fromOne}},
    };
}

std::vector<ViewProperty> elementRows()
{
    return {
        {"selection", atoms, {}, &A::setSelection, {.rules = mayBeEmpty}},
        {"set", atoms, {}, &E::editElements, {.rules = ignoresBad}},
        {"add", atoms, {}, &E::addElements, {.rules = ignoresBad}},
        {"delete", atoms, {}, &E::removeElements, {.rules = ignoresBad}},
    };
}

// clang-format on

}

const ViewProperty* findViewProperty(const juce::String& keyword)
{
    static const auto byName = [] {
        std::map<juce::String, ViewProperty> all;
        for (const auto rows : {colourRows, shapeRows, boundsRows, placementRows, bufferRows, columnRows,
                                parameterRows, tableRows, overlayRows, elementRows})
            for (const ViewProperty& row : rows()) all.emplace(row.name, row);
        return all;
    }();
    const auto found = byName.find(keyword);
    return found == byName.end() ? nullptr : &found->second;
}
