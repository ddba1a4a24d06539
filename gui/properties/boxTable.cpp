// The table of all properties of the whole box. boxProperty.h explains the columns.

#include "gui/properties/boxAccessors.h"

namespace {

using S = ITavoSettings;
using enum BoxKind;
namespace A = boxAccessors;

constexpr BoxProperty::Field noField;
constexpr Words edges{"top bottom left right"};
constexpr Rgba grey{128 / 255.0, 128 / 255.0, 128 / 255.0, 1};
constexpr BoxOptions off{.absent = "0"}, on{.absent = "1"};
constexpr BoxOptions cursorColour{.unknownColour = S::red};

// clang-format off

constexpr BoxProperty table[] = {
    {"orientation", integer, &S::orientation, 101, "Editor Orientation",
     {.rules = answersWord, .words = {"horizontal vertical"}, .absent = "0", .set = A::setOrientation}},
    {"layout", integer, &S::layout, 102, "Editor Layout",
     {.words = {"superposed juxtaposed mixedjuxtaposed mixedsuperposed trackforbuffers mixedjuxtaposedup"},
      .absent = "0", .set = A::setLayout, .answer = A::answerLayout}},
    {"opacity", real, &S::opacity, 103, "Editor Opacity", {.absent = "0", .apply = A::clampOpacity}},
    {"opacityprogressive", flag, &S::opacityProgressive, 104, "Set opacity as progressive over views", off},
    {"domain_bounds", atoms, &S::domain, 104, "Domain Bounds", {.set = A::setDomainBounds}},
    {"bgcolor", colour, &S::background, 105, "Background Color",
     {.rules = basic, .apply = A::spreadBackground}},
    {"alignviewbounds", flag, &S::alignViewBounds, 106, "Align View Bounds", off},
    {"autobounds", integer, &S::autoBounds, 107, "Fit Bounds To Content For All Views",
     {.words = {"off minmax reminmax meanstddev"}, .absent = "0", .set = A::setAutoBounds}},
    {"refreshrate", real, &S::refreshRate, 108, "Editor Refresh Delay", {.set = A::setRefreshRate}},
    {"autorefreshrate", flag, &S::autoRefreshRate, 109, "Dynamic Refresh Rate", off},
    {"windresize", flag, &S::windResize, 110, "Resizes Editor With Window",
     {.absent = "0", .set = A::setWindowResize}},
    {"outputvalues", flag, &S::outputValues, 111, "Output Edited Values", off},
    {"outputmouse", flag, &S::outputMouse, 112, "Output Mouse Position", off},
    {"outputkeys", flag, &S::outputKeys, 113, "Output Keys", off},
    {"outputselection", flag, &S::outputSelection, 114, "Output Data Selection", off},
    {"outputtimeselection", flag, &S::outputTimeSelection, 115, "Output Time Selection", off},
    {"outputviewname", flag, &S::outputViewName, 116, "Output Messages With View Name", off},
    {"useplaceholders", flag, &S::usePlaceholders, 117, "Use Placeholders for Invisible Views", on},
    {"maintrack", atoms, noField, 118, "Main Track Id",
     {.absent = "-1", .set = A::setMainTrack, .get = A::getMainTrack}},
    {"freeze", flag, &S::freeze, 119, "Freeze Display", {.absent = "0", .set = A::setFreeze}},
    {"tool", word, &S::tool, 120, "Current Tool",
     {.choices = "edit draw select scrollzoom cursor region lock", .absent = "edit", .set = A::setTool,
      .answer = A::answerTool}},
    {"vieworder", atoms, noField, 121, "View Display Order",
     {.rules = unsaved, .set = A::setViewOrder, .get = A::getViewOrder}},
    {"mousewheelscroll", flag, &S::mouseWheelScroll, 122, "Force Mouse Wheel Domain Scroll"},
    {"continousediting", flag, &S::continuousEditing, 123, "Force Continous Editing of Selection"},
    {"foremost", integer, &S::foremost, 124, "Foremost View Index",
     {.rules = needsViews, .set = A::setForemost, .get = A::getForemost, .answer = A::answerForemost}},

    {"view_track", integer, &S::viewTrack, 201, "Select View",
     {.rules = unsaved | noRedraw | needsViews, .choices = "0", .set = A::setViewTrack,
      .get = A::getViewTrack}},

    {"toolbar_visible", integer, &S::toolbarVisible, 301, "Toolbar Visible",
     {.words = {"invisible visible retractable", 2}, .absent = "1"}},
    {"toolbar_position", integer, &S::toolbarPosition, 302, "Toolbar Position",
     {.rules = answersWord, .words = edges, .absent = "1"}},
    {"toolbar_size", integer, &S::toolbarSize, 303, "Toolbar Size", {.absent = "30"}},
    {"toolbar_bgcolor", colour, &S::toolbarBackground, 304, "Toolbar Background Color",
     {.rules = fourNumbers}},
    {"toolbar_transposition", integer, &S::toolbarTransposition, 300, nullptr,
     {.rules = hidden | unanswered, .apply = A::applyTransposition}},

    {"tabs_visible", flag, &S::tabsVisible, 401, "Tabs Visible", on},
    {"tabs_position", integer, &S::tabsPosition, 402, "Tabs Position",
     {.rules = answersWord, .words = {"top left", 1}, .absent = "0"}},
    {"tabs_size", integer, &S::tabsSize, 403, "Tabs Size", {.absent = "20"}},
    {"tabs_bgcolor", colour, &S::tabsBackground, 404, "Tabs Background Color",
     {.rules = fourNumbers | noNameInAttribute}},
    {"tabs_fgcolor", colour, &S::tabsForeground, 405, "Tabs Foreground Color",
     {.rules = fourNumbers | noNameInAttribute | noNameInMessage}},

    {"bufferchooser_visible", flag, &S::bufferChooserVisible, 501, "Buffer Chooser Visible", on},
    {"bufferchooser_position", integer, &S::bufferChooserPosition, 502, "Buffer Chooser Position",
     {.rules = answersWord, .words = edges, .absent = "1"}},
    {"bufferchooser_size", integer, &S::bufferChooserSize, 503, "Buffer Chooser Size", {.absent = "15"}},
    {"bufferchooser_shape", word, &S::bufferChooserShape, 504, "Buffer Chooser Shape",
     {.rules = hidden | unanswered, .choices = "buttons track", .absent = "buttons"}},
    {"bufferchooser_fgcolor", colour, &S::bufferChooserForeground, 505, "Buffer Chooser Foreground Color",
     {.rules = fourNumbers, .unknownColour = S::black}},
    {"bufferchooser_bgcolor", colour, &S::bufferChooserBackground, 506, "Buffer Chooser Background Color",
     {.rules = fourNumbers}},

    {"domainscrollbar_visible", flag, &S::scrollbarVisible, 601, "Domain Scrollbar Visible", on},
    {"domainscrollbar_size", integer, &S::scrollbarSize, 602, "Domain Scrollbar Size", {.absent = "10"}},
    {"domainscrollbar_color", colour, &S::scrollbarColour, 603, "Domain Scrollbar Color",
     {.rules = fourNumbers | orBackground | nameFirst}},

    {"domainruler_visible", flag, &S::domainRulerVisible, 701, "Domain Ruler Visible", on},
    {"domainruler_position", integer, &S::domainRulerPosition, 702, "Domain Ruler Position",
     {.rules = answersWord, .words = {"top bottom", 1}, .absent = "0"}},
    {"domainruler_size", integer, &S::domainRulerSize, 703, "Domain Ruler Size",
     {.rules = notNegative, .absent = "15"}},
    {"domainruler_grid", flag, &S::domainRulerGrid, 704, "Domain Ruler Grid Visible",
     {.rules = noRedraw, .absent = "0"}},
    {"domainruler_bgcolor", colour, &S::domainRulerBackground, 705, "Domain Ruler Background Color",
     {.rules = fourNumbers, .unknownColour = S::black}},
    {"domainruler_fgcolor", colour, &S::domainRulerForeground, 706, "Domain Ruler Foreground Color",
     {.rules = fourNumbers, .unknownColour = S::black}},
    {"domainruler_unit", integer, &S::domainRulerUnit, 707, "Domain Ruler Time Unit",
     {.words = {"milliseconds seconds minutes auto none none"},
      .choices = "milliseconds seconds minutes auto none", .absent = "0", .answer = A::answerUnit}},

    {"rangeruler_visible", flag, &S::rangeRulerVisible, 801, "Range Ruler Visible", on},
    {"rangeruler_size", integer, &S::rangeRulerSize, 802, "Range Ruler Size",
     {.rules = notNegative, .absent = "30"}},
    {"rangeruler_grid", flag, &S::rangeRulerGrid, 803, "Range Ruler Grid Visible", off},

    {"region_bounds", range, &S::region, 900, "Region Bounds Min/Max",
     {.rules = attributeOnly, .apply = itavo_applyRegion}},
    {"region_color", colour, &S::regionColour, 901, "Region Color",
     {.rules = orBackground, .unknownColour = grey, .answer = A::answerRegionColour}},
    {"region_visible", flag, &S::regionVisible, 902, "Region Visible",
     {.absent = "1", .answer = A::answerHasRegion}},

    {"cursor_position", real, &S::cursorPosition, 1000, "Cursor Time Position",
     {.rules = attributeOnly | unanswered, .absent = "-1", .apply = itavo_applyCursorPosition,
      .get = A::getCursorPosition}},
    {"cursor_shape", word, &S::cursorShape, 1001, "Cursor Shape",
     {.choices = "bar circlecross circle hbar squarecross square", .absent = "bar",
      .answer = A::answerCursorShape}},
    {"cursor_visible", flag, &S::cursorVisible, 1002, "Cursor Visible",
     {.absent = "1", .apply = itavo_applyCursorVisible}},
    {"cursor_size", integer, &S::cursorSize, 1003, "Cursor Size",
     {.rules = notNegative, .absent = "3", .apply = A::spreadCursorSize}},
    {"cursor_circlewidth", real, &S::cursorCircleWidth, 1004, "Cursor Circle Width",
     {.rules = answersInteger, .absent = "-1"}},
    {"cursor_circleheight", real, &S::cursorCircleHeight, 1005, "Cursor Circle Height",
     {.rules = answersInteger, .absent = "-1"}},
    {"cursor_circlefilled", flag, &S::cursorCircleFilled, 1006, "Cursor Circle Filled",
     {.rules = attributeOnly | unanswered, .absent = "-1"}},
    {"cursor_circleedgecolor", colour, &S::cursorCircleEdgeColour, 1008, "Cursor Circle Edge Color",
     cursorColour},
    {"cursor_circlefillcolor", colour, &S::cursorCircleFillColour, 1008, "Cursor Circle Fill Color",
     cursorColour},
    {"cursor_sizeunit", integer, &S::cursorSizeUnit, 1007, "Cursor Size Value Unit",
     {.rules = answersWord, .words = {"pixels datavalues", 0}, .absent = "-1"}},
    {"cursor_color", colour, &S::cursorColour, 1008, "Cursor Color", cursorColour},
    {"cursor_followmouse", flag, &S::cursorFollowMouse, 1009, "Cursor Follows Mouse with CursorTool",
     {.absent = "-1"}},
    {"cursor_noringoffset", flag, &S::cursorNoRingOffset, 1010, "Outputs Cursor Position Minus Ringoffset"},
    {"cursor_nearest", flag, &S::cursorNearest, 1011, "Cursor Show Nearest", off},
    {"cursor_nearestcolor", colour, &S::cursorNearestColour, 1012, "Cursor Nearest Color", cursorColour},

    {"splitbars_visible", flag, &S::splitVisible, 1100, "Split Bars Visible",
     {.absent = "1", .apply = A::applySplitVisible, .answer = A::answerSplitVisible}},
    {"splitbars_size", integer, &S::splitSize, 1101, "Split Bars Size",
     {.rules = notNegative, .absent = "2"}},
    {"splitbars_color", colour, &S::splitColour, 1102, "Split Bars Color",
     {.rules = orBackground | nameFirst}},

    // Older names, and what only saved patches use
    {"split_visible", flag, &S::splitVisible, 0, nullptr,
     {.rules = unsaved | hidden, .apply = A::applySplitVisible}},
    {"split_size", integer, &S::splitSize, 0, nullptr, {.rules = unsaved | hidden | notNegative}},
    {"split_color", colour, &S::splitColour, 0, nullptr, {.rules = unsaved | hidden | orBackground}},
    {"domain_min", real, noField, 0, nullptr,
     {.rules = unsaved | noRedraw | hidden | needsViews, .set = A::setDomainMin, .get = A::getDomainMin}},
    {"domain_max", real, noField, 0, nullptr,
     {.rules = unsaved | noRedraw | hidden | needsViews, .set = A::setDomainMax, .get = A::getDomainMax}},
    {"autoviewbounds", integer, noField, 0, nullptr,
     {.rules = unsaved | noRedraw | hidden | opaque | needsViews, .set = A::setAllAutoBounds}},
    {"autoupdate", real, &S::chosenRefreshRate, 0, nullptr, // comes after "refreshrate", and so wins over it
     {.rules = noRedraw | hidden, .absent = "120", .set = A::setRefreshRate}},
    {"viewconfig", atoms, noField, 0, nullptr,
     {.rules = noRedraw, .set = A::setViewConfig, .get = A::getViewConfig}},
    {"audiobuffergui_config", word, noField, 0, nullptr,
     {.rules = noRedraw, .set = A::setAudioViewConfig, .get = A::getAudioViewConfig}},
};

// clang-format on

}

std::span<const BoxProperty> itavo_boxProperties()
{
    return table;
}
