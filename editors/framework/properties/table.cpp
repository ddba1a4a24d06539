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
using enum AttributeTakes;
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

bool hidesBuffers(const E& view)
{
    return !view.buffers.allBuffersShown && !view.buffers.visibleIndices.empty();
}

bool hasInactiveBuffers(const E& view)
{
    return !view.buffers.inactiveIndices.empty();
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
          .usual = EditorColours::defaultForeground,
          .inText = 2, .inShortText = 2, .inPresets = 16, .inInspector = 19,
          .attribute = {"View Foreground Color"}}},
        {"bgcolor", colour, &E::getBackgroundColour, &E::setBackgroundColour,
         {.rules = answered | readByViews, .unknownColour = Colours::white,
          .isModified = &hasColouredBackground,
          .inText = 1, .inShortText = 1, .inPresets = 17, .inInspector = 20,
          .attribute = {"View Background Color"}}},
        {"selectioncolor", colour, &E::getSelectionColour, &E::setSelectionColour,
         {.unknownColour = lightGrey,
          .isModified = &isChosen<&EditorColours::selection>,
          .asSaved = &savedSelectionColour,
          .inText = 22, .inShortText = 32, .inPresets = 61, .inInspector = 21,
          .attribute = {"View Selection Color"}}},
        {"stavecolor", colour, &seen<&E::colours, &EditorColours::stave>, &E::setStaveColour,
         {.unknownColour = Colours::white,
          .inText = 42, .inPresets = 18, .inInspector = 22, .attribute = {"Stave Color"}}},
        {"envelopecolor", colour, &derived<&EditorColours::envelope>, &E::setEnvelopeColour,
         {.rules = readByViews | remembered, .unknownColour = Colours::white,
          .isModified = &isChosen<&EditorColours::envelope>,
          .inShortText = 28, .inPresets = 19, .inInspector = 23, .attribute = {"Envelope Color"}}},
        {"inactivecolor", colour, &E::getInactiveColour, &E::setInactiveColour,
         {.rules = readByViews | rereads | remembered, .unknownColour = lightGrey,
          .isModified = &isChosen<&EditorColours::inactive>,
          .inShortText = 18, .inPresets = 62, .inInspector = 69,
          .attribute = {"Inactive Color", fourNumbers}}},
        {"colormode", word, &E::getColourModeName, &E::setColourMode,
         {.rules = answered | readByViews, .isModified = &E::supportsColourMode,
          .inText = 11, .inShortText = 11, .inPresets = 20, .inInspector = 24,
          .attribute = {"View Color Mode", usual, nullptr, "rainbow fgcolor"}}},
        {"colorpattern", atoms, &own<&E::colours, &EditorColours::patternNames>, &A::setColourPattern,
         {.rules = answered | rereads, .usual = "",
          .inText = -40, .inShortText = 29, .inPresets = 21, .inInspector = 25,
          .attribute = {"View Color Pattern", usual, "atom"}}},
        {"colorgradientbounds", atoms, &E::getColourGradient, &A::setGradientNames, {.rules = rereads,
          .inInspector = 70, .attribute = {"View start/end  Colors for Gradient", usual, "atom"}}},
        {"colorgradient", atoms, {}, &A::setGradientColours, {.rules = readByViews | noMessage}},
        {"fgcolorgradient", onFlag, &E::getForegroundColourGradient, &E::setForegroundColourGradient,
         {.usual = 0, .absent = 1,
          .inText = 21, .inShortText = 31, .inPresets = 22, .inInspector = 26,
          .attribute = {"Foreground Color Gradient"}}},
        {"opacity", real, &own<&E::colours, &EditorColours::opacity>, &E::setOpacity,
         {.rules = readByViews, .limits = ValueRange{-1, 2}, .absent = 0, .withoutView = 1.0,
          .inText = 37, .inPresets = 28, .inInspector = 31, .attribute = {"View Opacity"}}},
        {"depth", numbers, &own<&E::colours, &EditorColours::map>, &A::setDepth,
         {.rules = answered | readByViews,
          .isModified = &E::hasColourMap,
          .asText = [](const E& view) {
              return view.hasColourMap() && !view.colours.map.empty() ? view.colours.map[0] : ValueRange();
          },
          .inText = 20, .inShortText = 30, .inInspector = -1,
          .attribute = {nullptr, twoNumbers, "float32"}}},
    };
}

std::vector<ViewProperty> shapeRows()
{
    return {
        {"shape", word, &E::getDisplayModeName, &E::setDisplayMode,
         {.rules = answered | readByViews | rereads, .refresh = R::shiftedDomain, .usual = "",
          .inText = 19, .inShortText = 27, .inPresets = 13, .inInspector = 15,
          .attribute = {"View Shape", usual, nullptr, "lines steps points zerosteps envelope peaks zeropeaks"}}},
        {"mode", word, &E::getInterpolationModeName, &E::setInterpolationMode,
         {.rules = answered | remembered, .refresh = R::domain,
          .inPresets = 52, .inInspector = 61, .attribute = {"View Mode", usual, nullptr, ""}}},
        {"pointsinshape", flag, &own<&E::style, &EditorStyle::showPoints>, &E::setShowPoints,
         {.rules = remembered, .refresh = R::domain, .withoutView = 1,
          .inPresets = 57, .inInspector = 16, .attribute = {"Show Points In Shape"}}},
        {"thickness", integer, &own<&E::style, &EditorStyle::thickness>, &E::setThickness,
         {.rules = readByViews | exactly, .limits = ValueRange{1, mostPixels}, .usual = 1, .absent = 1,
          .withoutView = 1,
          .inText = 12, .inShortText = 12, .inPresets = 14, .inInspector = 17,
          .attribute = {"Line Thickness"}}},
        {"pointdiam", real, &own<&E::style, &EditorStyle::pointDiameter>, &E::setPointDiameter,
         {.rules = readByViews | exactly, .limits = ValueRange{0, mostPixels}, .absent = 0,
          .withoutView = 1.0,
          .inText = 13, .inPresets = 15, .inInspector = 18, .attribute = {"Point Diameter"}}},
        {"inset", integer, &own<&E::style, &EditorStyle::inset>, &E::setInset,
         {.rules = rereads, .refresh = R::domain, .limits = ValueRange{-mostPixels, mostPixels},
          .inText = 43, .inPresets = 10, .inInspector = 64, .attribute = {"View Inset"}}},
        {"showmean", onFlag, &E::getShowMeans, &E::setShowMeans, {.rules = readByViews, .absent = 1,
          .inText = 35, .inPresets = 23, .inInspector = 27, .attribute = {"Show Mean"}}},
        {"showname", onFlag, &E::getShowName, &E::setShowName, {.rules = remembered, .absent = 1,
          .inPresets = 24, .inInspector = 28, .attribute = {"Show View Name"}}},
        {"showcolnames", onFlag, &E::getShowColumnNames, &E::setShowColumnNames, {.absent = 1,
          .inText = 39, .inPresets = 34, .inInspector = 39, .attribute = {"Show Column Names"}}},
        {"fontsize", integer, &E::getFontSize, &E::setFontSize,
         {.rules = answered | readByViews | rereads, .limits = ValueRange{4, mostPixels}, .usual = 10,
          .absent = 10, .withoutView = 10,
          .inText = 32, .inShortText = 25, .inPresets = 45, .inInspector = 56,
          .attribute = {"View Font Size"}}},
        {"fontstyle", integer, &E::getFontStyle, &E::setFontStyle,
         {.rules = answered | rereads, .words = fontStyles, .usual = 0, .absent = 0,
          .inText = 33, .inShortText = 26, .inPresets = 46, .inInspector = 57,
          .attribute = {"View Font Style"}}},
        {"fontname", name, &E::getFontName, &E::setFontName,
         {.rules = answered | ignoresBad | remembered, .usual = "Arial", .withoutView = "Arial",
          .inShortText = -1, .inPresets = 47, .inInspector = 58, .attribute = {"Matrix Font Name"}}},
        {"allowinspector", onFlag, &own<&E::style, &EditorStyle::inspectorVisible>, &E::setInspectorVisible,
         {.rules = rereads | remembered, .refresh = R::thumbnails,
          .inPresets = 65, .inInspector = 71, .attribute = {"Allow Inspector"}}},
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
          .asSaved = &A::getSavedBounds,
          .inText = 3, .inShortText = 3, .inPresets = 11, .inInspector = 13,
          .attribute = {"View Bounds", anything, "float32"}}},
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
          .absent = 1,
          .inText = 6, .inShortText = 6, .inPresets = 12, .inInspector = 14,
          .attribute = {"Fit View Bounds To Content", anything}}},
        {"mainautobounds", integer, &E::getMainAutoBounds, &E::setMainAutoBounds,
         {.rules = readByViews | noMessage, .usual = 0,
          .inText = 5, .inShortText = 5}},
        {"domainoffset", real, &E::getDomainOffset, &E::setDomainOffset,
         {.refresh = R::shiftedDomain, .absent = 0,
          .inPresets = 53, .inInspector = 62, .attribute = {"View Domain Offset", oneAtom}}},
        {"domainalign", name, &E::getDomainAlign, &A::setDomainAlign,
         {.rules = readByViews | exactly | mayBeEmpty,
          .refresh = R::wholeDomain,
          .usual = "time",
          .absent = "time",
          .asText = [](const E& view) {
              return view.domain.align.isEmpty() ? juce::String("-") : view.domain.align;
          },
          .inText = 9, .inShortText = 9, .inPresets = 8, .inInspector = 10,
          .attribute = {"Domain Alignment Group", anything}}},
    };
}

std::vector<ViewProperty> placementRows()
{
    return {
        {"interface", word, [](const E& view) { return view.getInterface()->kind; }, {}, {.rules = answered,
          .inInspector = 12, .attribute = {"View Graphical Interface", oneAtom, nullptr, ""}}},
        {"config", name, &E::getInterfaceDescription, {}, {.rules = answered}},
        {"name", name, &E::getEditorName, {}, {.rules = answered}},
        {"snapconfig", name, &own<&E::placement, &EditorPlacement::snapConfig>, &E::setSnapConfig,
         {.refresh = R::thumbnails,
          .inPresets = 69, .inInspector = 65, .attribute = {"Thumbnail Configuration"}}},
        {"visible", flag, &own<&E::placement, &EditorPlacement::visible>, &A::setVisible,
         {.rules = answered | readByViews, .usual = 1, .withoutView = 1,
          .inText = 4, .inShortText = 4, .inPresets = 1, .inInspector = 1, .attribute = {"View Visible"}}},
        {"hidenotforemost", flag, &E::getHideNotForemost, &E::setHideNotForemost,
         {.refresh = R::tabs, .usual = 0, .absent = 0,
          .inText = 7, .inShortText = 7, .inPresets = 9, .inInspector = 11,
          .attribute = {"Hide View Unless Foremost"}}},
        {"mixedlayout", word, &E::getMixedLayout, &E::setMixedLayout,
         {.rules = answered, .refresh = R::arrangement,
          .inPresets = 27, .inInspector = 30,
          .attribute = {"Layout Group With Mixed Layout", usual, nullptr, "juxtaposed superposed"}}},
        {"displayorder", integer, &E::getDisplayOrder, &E::setDisplayOrder,
         {.rules = answered | readByViews, .refresh = R::nothing, .numbering = fromOneOrNone, .usual = -1,
          .absent = -1, .withoutView = -1,
          .inText = 10, .inShortText = 10, .inPresets = 54, .inInspector = 63,
          .attribute = {"View Display Order"}}},
        {"originaldisplayorder", integer, &trackPosition, {}, {.rules = answered, .numbering = fromOne}},
        {"linkedtrackid", reference, &A::getLinkedTrack, &A::setLinkedTrack,
         {.rules = readByViews | ignoresBad | needsValue | rereads, .numbering = fromOne, .usual = 0,
          .inText = 23, .inShortText = 33, .inPresets = 33, .inInspector = 38,
          .attribute = {"Linked Track"}}},
    };
}

std::vector<ViewProperty> bufferRows()
{
    using B = EditorBuffers;
    const Colour lightGrey = EditorColours::lightGrey;
    return {
        {"allbuffersvisible", flag, &E::getAllBuffersVisible, &E::setAllBuffersVisible,
         {.rules = readByViews | rereads, .refresh = R::zoomedDomain, .usual = 0, .withoutView = 1,
          .inText = 8, .inShortText = 8, .inPresets = 2, .inInspector = 2,
          .attribute = {"Show All Buffers"}}},
        {"visiblebufferindices", indices, &A::getVisibleBuffers, &A::setVisibleBuffers,
         {.rules = answered | orAll | rereads, .refresh = R::buffers, .numbering = fromOne,
          .isModified = &hidesBuffers, .inShortText = -3, .inPresets = 3, .inInspector = 3,
          .attribute = {"Visible Buffers", numberFirst, "atom"}}},
        {"inactivebufferindices", indices, &E::getInactiveBufferIndices, &A::setInactiveBuffers,
         {.rules = answered | orAll | mayBeEmpty | rereads, .refresh = R::buffers, .numbering = fromOne,
          .isModified = &hasInactiveBuffers, .inShortText = -4, .inPresets = 7, .inInspector = 9,
          .attribute = {"Inactive Buffers", numberFirst, "long"}}},
        {"foremostvisiblebuffer", integer, &own<&E::buffers, &B::referenceIndex>, &E::setReferenceBufferIndex,
         {.rules = rereads, .numbering = fromOne, .absent = -1, .withoutView = -1,
          .inPresets = 6, .inInspector = 8, .attribute = {"Foremost Visible Buffer"}}},
        {"buffersopacity", real, &own<&E::buffers, &B::otherFade>, &store<&E::buffers, &B::otherFade>,
         {.rules = rereads, .limits = share, .absent = 0, .withoutView = 1.0,
          .inPresets = 4, .inInspector = 4,
          .attribute = {"Opacity between current buffer and other visible buffers"}}},
        {"showinvisiblebuffers", real, &own<&E::buffers, &B::drawInvisible>,
         &store<&E::buffers, &B::drawInvisible>,
         {.rules = rereads,
          .inPresets = 67, .inInspector = 5, .attribute = {"Show Invisible Buffers", usual, "onoff"}}},
        {"invisiblebuffersopacity", real, &own<&E::buffers, &B::invisibleFade>,
         &store<&E::buffers, &B::invisibleFade>,
         {.rules = rereads, .limits = share, .absent = 0, .withoutView = 1.0,
          .inPresets = 5, .inInspector = 6,
          .attribute = {"Opacity between current buffer and other visible buffers"}}},
        {"invisiblebufferscolor", colour, &own<&E::buffers, &B::invisibleColour>,
         +[](E& view, Colour chosen) {
             view.buffers.invisibleColour = chosen;
             view.buffers.useInvisibleColour = true;
         },
         {.rules = rereads, .unknownColour = lightGrey,
          .inPresets = 68, .inInspector = 7, .attribute = {"Invisible Buffers Color", threeNumbers}}},
        {"inactivebuffercolor", colour, {}, &store<&E::buffers, &B::inactiveColour>,
         {.rules = rereads, .unknownColour = lightGrey}},
    };
}

std::vector<ViewProperty> columnRows()
{
    return {
        {"layout", word, &E::getLayoutName, &E::setLayout, {.rules = answered | readByViews,
          .inText = 36, .inPresets = 26, .inInspector = 29,
          .attribute = {"Multi-View Layout", usual, nullptr, "juxtaposed superposed"}}},
        {"foremost", integer, &own<&E::style, &EditorStyle::foremostColumn>, &E::setForemostColumn,
         {.absent = 1,
          .inText = 38, .inPresets = 29, .inInspector = 32, .attribute = {"Foremost Column"}}},
        {"visibleindices", indices, &E::getVisibleIndicesArray, &A::setVisibleIndices,
         {.rules = answered | readByViews | orAll | rereads, .refresh = R::domain, .usual = "",
          .absent = "all",
          .asText = &E::getVisibleIndicesString,
          .asSaved = &own<&E::columns, &EditorColumns::visibleIndices>,
          .inText = -41, .inPresets = 55, .inInspector = -2, .attribute = {nullptr, numberFirst, "long"}}},
        {"visiblecolumns", atoms, &A::getVisibleColumns, &A::setVisibleColumns,
         {.rules = answered | orAll | rereads, .refresh = R::domain,
          .asSaved = &own<&E::columns, &EditorColumns::chosen>,
          .inPresets = 70, .inInspector = 33, .attribute = {"Visible Columns", usual, "atom"}}},
        {"columnorder", words, &E::getColumnOrder, &E::setColumnOrder,
         {.rules = readByViews | rereads, .refresh = R::domain,
          .inText = 51, .inPresets = 60, .inInspector = 54,
          .attribute = {"Summary Column Order", usual, "symbol"}}},
        {"visiblesummarycolumns", words, &E::getVisibleSummaryColumns, &E::setVisibleSummaryColumns,
         {.rules = readByViews | rereads, .refresh = R::domain, .asText = &E::getVisibleSummaryColumnsString,
          .inText = 50, .inPresets = 59, .inInspector = 50,
          .attribute = {"Visible Columns in Summary editor", usual, "symbol"}}},
        {"additionalsummarycolumns", words, &E::getAdditionalSummaryColumns, &E::setAdditionalSummaryColumns,
         {.rules = mayBeEmpty | rereads | remembered, .refresh = R::domain,
          .inPresets = 58, .inInspector = 51,
          .attribute = {"View Additional Columns in Summary editor (For Values Defined In Info Table)", anything, "symbol"}}},
        {"columnsize", atoms, &E::getColumnSize, &A::setColumnSize,
         {.rules = rereads | remembered, .refresh = R::domain, .withoutView = -1.0,
          .inPresets = 63, .inInspector = 52, .attribute = {"Matrix Column Size", oneInteger}}},
        {"columnsizes", atoms, &A::getColumnSizes, &A::setColumnSizes,
         {.rules = mayBeEmpty | rereads | remembered, .refresh = R::domain,
          .inPresets = 64, .inInspector = 53, .attribute = {"Summary Column Sizes", usual, "atom"}}},
        {"rowsize", integer, &E::getRowHeight, &E::setRowHeight,
         {.rules = rereads | remembered, .limits = ValueRange{0, mostPixels},
          .inPresets = 66, .inInspector = 55, .attribute = {"Matrix Row Size"}}},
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
          .asText = &E::getParamColumnsString,
          .inText = -44, .inShortText = 19, .inPresets = 30, .inInspector = 34,
          .attribute = {"Parameter Columns", usual, "atom"}}},
        {"paramcol", words, {}, &A::setParamColumnPairs,
         {.rules = exactly | ignoresBad | regroups, .refresh = R::zoomedDomain, .group = 2}},
        {"temporaryparamcols", atoms, temporaryColumns, &A::setParamColumnPairs,
         {.rules = readByViews | regroups, .refresh = R::zoomedDomain, .usual = "",
          .inText = -45, .inShortText = 20}},
        {"paramdefault", words, {}, &A::setParamDefaults,
         {.rules = readByViews | wholeGroups | ignoresBad | rereads, .refresh = R::domain, .group = 2}},
        {"paramdatarange", atoms, &A::getParamDataRanges, &A::setParamDataRanges,
         {.rules = readByViews | wholeGroups | ignoresBad | rereads,
          .refresh = R::domain,
          .group = 3,
          .isModified = &hasSome<&E::getNumParamDataRanges>,
          .asText = &E::getParamDataRangesString,
          .inText = -49, .inShortText = 24, .inPresets = 32, .inInspector = 37,
          .attribute = {"Parameter Data Ranges", usual, "atom"}}},
        {"paramdisplayrange", atoms, &A::getParamDisplayRanges, &A::setParamDisplayRanges,
         {.rules = readByViews | mayBeEmpty | rereads,
          .refresh = R::domain,
          .isModified = &hasSome<&E::getNumParamDisplayRanges>,
          .asText = &E::getParamDisplayRangesString,
          .inText = -46, .inShortText = 21, .inPresets = 31, .inInspector = 35,
          .attribute = {"Parameter Display Ranges", usual, "atom"}}},
        {"temporarydisplayrange", atoms, temporaryRanges, &A::setParamDisplayRanges,
         {.rules = readByViews | regroups, .refresh = R::domain, .usual = "",
          .inText = -47, .inShortText = 22}},
        {"paramautodisplayrange", atoms, &A::getParamAutoDisplayRanges, &A::setParamAutoDisplayRanges,
         {.rules = readByViews | mayBeEmpty | rereads,
          .refresh = R::domain,
          .isModified = &hasSome<&E::getNumParamAutoDisplayRanges>,
          .asText = &E::getParamAutoDisplayRangesString,
          .asSaved = [](const E& view) { return valuesOfText(view.getParamAutoDisplayRangesString()); },
          .inText = -48, .inShortText = 23, .inPresets = 56, .inInspector = 36,
          .attribute = {"Automatic Parameter Display Ranges", usual, "atom"}}},
    };
}

std::vector<ViewProperty> tableRows()
{
    constexpr unsigned ofHeader = answered | readByViews | ignoresBad | needsValue;
    return {
        {"header", family, {}, {}},
        {"header visible", integer, &E::getHeaderVisible, &E::setHeaderVisible,
         {.rules = ofHeader | writtenAsWord, .words = {"all columns rows none", 0}, .usual = "all",
          .absent = 1,
          .inText = 28, .inShortText = 38, .inPresets = 35, .inInspector = 40,
          .attribute = {"Matrix Header Visible"}}},
        {"header fontstyle", integer, &E::getHeaderFontStyle, &E::setHeaderFontStyle,
         {.rules = ofHeader | writtenAsWord, .words = fontStyles, .usual = "italic", .absent = 2,
          .inText = 29, .inShortText = 39, .inPresets = 39, .inInspector = 44,
          .attribute = {"Matrix Header Font Style"}}},
        {"header fontname", name, &E::getHeaderFontName, &E::setHeaderFontName,
         {.rules = (ofHeader & ~readByViews) | remembered, .usual = "Arial", .withoutView = "Arial",
          .inShortText = -2, .inPresets = 40, .inInspector = 45, .attribute = {"Matrix Header Font Name"}}},
        {"header fgcolor", colour, &E::getHeaderForegroundColour, &E::setHeaderForegroundColour,
         {.rules = ofHeader, .unknownColour = Colours::black, .usual = EditorColours::defaultForeground,
          .inText = 24, .inShortText = 34, .inPresets = 36, .inInspector = 41,
          .attribute = {"Matrix Header Foreground Color", fourFloats}}},
        {"header bgcolor", colour, &E::getHeaderBackgroundColour, &E::setHeaderBackgroundColour,
         {.rules = ofHeader, .usual = EditorColours::defaultBackground,
          .inText = 25, .inShortText = 35, .inPresets = 37, .inInspector = 42,
          .attribute = {"Matrix Header Background Color", fourFloats}}},
        {"header bordercolor", colour, &E::getHeaderBorderColour, &E::setHeaderBorderColour,
         {.rules = ofHeader, .usual = EditorTableStyle::defaultHeaderBorder,
          .inText = 27, .inShortText = 36, .inPresets = 38, .inInspector = 43,
          .attribute = {"Matrix Header Border Color", fourFloats}}},
        {"grid", family, {}, {}},
        {"grid visible", flag, &E::getGridVisible, &E::setGridVisible,
         {.rules = answered, .usual = 1, .absent = 1, .withoutView = 1,
          .inText = 30, .inShortText = 40, .inPresets = 41, .inInspector = 46,
          .attribute = {"Matrix Grid Visible"}}},
        {"grid color", colour, &E::getHeaderGridColour, &E::setHeaderGridColour,
         {.rules = answered | readByViews | ignoresBad, .usual = EditorTableStyle::defaultGrid,
          .inText = 26, .inShortText = 37, .inPresets = 42, .inInspector = 47,
          .attribute = {"Matrix Grid Color", fourFloats}}},
        {"scrollbars", family, {}, {}, {.rules = ignoresBad}},
        {"scrollbars visible", flag, &E::getScrollbarsVisible, &E::setScrollbarsVisible,
         {.rules = ignoresBad, .limits = share, .usual = 1, .absent = 1, .withoutView = 1,
          .inText = 31, .inShortText = 41, .inPresets = 43, .inInspector = 48,
          .attribute = {"Matrix Scrollbars Visible"}}},
        {"toolbar", family, {}, {}, {.rules = ignoresBad}},
        {"toolbar visible", integer, &E::getToolbarVisible, &E::setToolbarVisible,
         {.rules = ignoresBad | writtenAsWord,
          .words = {"invisible visible retractable", 2},
          .usual = "retractable",
          .absent = 1,
          .withoutView = 2,
          .inText = 34, .inShortText = 42, .inPresets = 44, .inInspector = 49,
          .attribute = {"Matrix Toolbar Visible"}}},
    };
}

std::vector<ViewProperty> overlayRows()
{
    return {
        {"highlight", atoms, {}, &A::setHighlight, {.rules = mayBeEmpty, .refresh = R::highlightLayer}},
        {"highlight color", colour, &own<&E::colours, &EditorColours::highlight>, &E::setHighlightColour,
         {.rules = answered | readByViews | ignoresBad, .usual = EditorColours::defaultHighlight,
          .inText = 14, .inShortText = 13, .inPresets = 48, .inInspector = 59,
          .attribute = {"View Highlight Color", fourFloats}}},
        {"highlight mode", word, &E::getIndexFormatName, &A::setHighlightMode,
         {.rules = answered | readByViews, .usual = "index",
          .inText = 15, .inShortText = 14, .inPresets = 49, .inInspector = 60,
          .attribute = {"View Highlight Mode", usual, nullptr, "index indexandbuffer"}}},
        {"showprogress", onFlag, &E::getShowProgress, &E::setShowProgress, {.rules = remembered, .absent = 1,
          .inPresets = 25, .inInspector = 66, .attribute = {"Show Progress"}}},
        {"progress", real, &own<&E::overlays, &EditorOverlays::progress>, &E::setProgress,
         {.rules = readByViews | ignoresBad,
          .refresh = R::progressLayer,
          .isModified = [](const E& view) { return view.overlays.progress > -1; },
          .inText = 18, .inShortText = 17}},
        {"progresscolor", colour, &own<&E::colours, &EditorColours::progress>, &E::setProgressColour,
         {.rules = answered | readByViews | ignoresBad,
          .isModified = [](const E& view) { return view.colours.progress != view.colours.defaultProgress; },
          .inText = 16, .inShortText = 15, .inPresets = 50, .inInspector = 67,
          .attribute = {"View Progress Color", fourNumbers}}},
        {"progressmode", word, &E::getProgressModeName, &A::setProgressMode,
         {.rules = answered | readByViews, .usual = "bar",
          .inText = 17, .inShortText = 16, .inPresets = 51, .inInspector = 68,
          .attribute = {"View Progress Display Mode", usual, nullptr, "bar rectangle fgcolor"}}},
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

const std::map<juce::String, ViewProperty>& rowsByName()
{
    static const auto byName = [] {
        std::map<juce::String, ViewProperty> all;
        for (const auto rows : {colourRows, shapeRows, boundsRows, placementRows, bufferRows, columnRows,
                                parameterRows, tableRows, overlayRows, elementRows})
            for (const ViewProperty& row : rows()) all.emplace(row.name, row);
        return all;
    }();
    return byName;
}

}

const ViewProperty* findViewProperty(const juce::String& keyword)
{
    const auto found = rowsByName().find(keyword);
    return found == rowsByName().end() ? nullptr : &found->second;
}

std::vector<const ViewProperty*> findViewPropertiesIn(int PropertyOptions::*place)
{
    std::vector<const ViewProperty*> found;
    for (const auto& [name, row] : rowsByName())
        if (row.options.*place != 0) found.push_back(&row);
    std::ranges::sort(found, {}, [&](const ViewProperty* row) { return std::abs(row->options.*place); });
    return found;
}
