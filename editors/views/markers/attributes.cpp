// The settings of the markers view: its shape, its font, and the columns and ranges of its parameters.
//
// Columns and ranges outlast a reset.

#include "editors/views/markers/markersEditor.h"

void MarkersEditor::setDefaultAttributes()
{
    WexaEditor::setDefaultAttributes();
    shape = MarkerShape::slight;
    hasFontStyle = false;
    setInspectorState(false, usualInspectorShare);
}

void MarkersEditor::copyLook(const WexaEditor& from)
{
    ParameterEditor::copyLook(from);
    const auto& other = static_cast<const MarkersEditor&>(from);
    activeRole = other.activeRole;
    shape = other.shape;
    hasFontStyle = other.hasFontStyle;
    if (!style.inspectorVisible) setInspectorState(false, inspectorShare);
}

bool MarkersEditor::setDisplayMode(const String& name)
{
    WexaEditor::setDisplayMode(name);
    const MarkerShape wanted = name == "solid" ? MarkerShape::solid : MarkerShape::slight;
    if (std::exchange(shape, wanted) == wanted) return false;
    refresh(Stale::data);
    return true;
}

void MarkersEditor::setFontStyle(int flags)
{
    hasFontStyle |= flags != style.fontStyle;
    WexaEditor::setFontStyle(flags);
    refresh(Stale::data);
}

void MarkersEditor::setFontName(const String& name)
{
    WexaEditor::setFontName(name);
    refresh(Stale::data);
}

juce::Font MarkersEditor::getMarkerFont() const
{
    const bool isChosen = hasFontStyle || style.fontStyle != 0;
    return {style.fontName, float(style.fontSize), isChosen ? style.fontStyle : juce::Font::italic};
}

bool MarkersEditor::setParamColumns(const StringArray& names, const Indices& columnIndices)
{
    if (names.isEmpty()) return false;
    StringArray allNames = names;
    Indices allIndices = columnIndices;
    allIndices.resize(size_t(names.size()));
    for (int role = names.size(); role < params.size(); ++role) {
        allNames.add(role >= labelRole ? params[role].keyword : Parameter::byNumber);
        allIndices.push_back(markerColumnNone);
    }
    return ParameterEditor::setParamColumns(allNames, allIndices);
}

bool MarkersEditor::setParamColumn(const String& param, int column, const String& columnName)
{
    if (activeRole.findKeyword(param) < 0) return ParameterEditor::setParamColumn(param, column, columnName);
    const bool changed = activeRole.bind(0, columnName, column, getNumColumnsFor(0));
    if (changed) paramColumnsChanged();
    WexaEditor::setParamColumn(param, activeRole[0].column, columnName); // notes it for the saved text
    return changed;
}

int MarkersEditor::findRanged(RangeKind kind, int column, const String& name) const
{
    return kind == RangeKind::autoDisplay ? -1 : ParameterEditor::findRanged(kind, column, name);
}
