// Compares the settings of a container with those of a new one. The names are those of the box's properties,
// in a fixed order.

#include "editors/container/modifiedSettings.h"

#include "editors/container/editorContainer.h"

namespace {

ModifiedSettings::Names namesOf(std::initializer_list<std::pair<const char*, bool>> settings)
{
    ModifiedSettings::Names names;
    for (const auto& [name, isModified] : settings)
        if (isModified) names.push_back(name);
    return names;
}

}

ModifiedSettings getModifiedSettings(const EditorContainer& container)
{
    const ContainerSettings& now = container.getSettings();
    const ContainerSettings unchanged;
    return {.container = namesOf({{"orientation", now.vertical != unchanged.vertical},
                                  {"layout", now.layout != unchanged.layout},
                                  {"bgcolor", now.background != unchanged.background},
                                  {"tabs_fgcolor", now.tabs.foreground != unchanged.tabs.foreground},
                                  {"tabs_bgcolor", now.tabs.background != unchanged.tabs.background},
                                  {"opacity", now.opacity != unchanged.opacity},
                                  {"foremost", container.getForemostEditorIndex() != ViewIndex(0)}}),
            .domainScrollbar =
                namesOf({{"size", now.domainScrollbar.size != unchanged.domainScrollbar.size},
                         {"visible", now.domainScrollbar.visible != unchanged.domainScrollbar.visible},
                         {"color", now.domainScrollbar.colour.has_value()}}),
            .tabs = namesOf({{"size", now.tabs.size != unchanged.tabs.size},
                             {"visible", now.tabs.visible != unchanged.tabs.visible}}),
            .domainRuler = namesOf({{"visible", now.domainRuler.visible != unchanged.domainRuler.visible},
                                    {"position", now.domainRuler.atTop != unchanged.domainRuler.atTop},
                                    {"size", now.domainRuler.size != unchanged.domainRuler.size},
                                    {"grid", now.domainRulerGrid != unchanged.domainRulerGrid},
                                    {"fgcolor", now.domainRuler.foreground.has_value()},
                                    {"bgcolor", now.domainRuler.background.has_value()}})};
}
