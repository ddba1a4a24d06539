// Tests what the container of the editors offers to code, and no message of the box reaches.

#include "editors/container/domainEngine.h"
#include "editors/container/modifiedSettings.h"
#include "editors/framework/editing/domainEnd.h"
#include "editors/widgets/toolbar.h"
#include "tests/gui/box/runningBox.h"

namespace {

class Editors : public RunningBox, public ToolbarOwner
{
protected:
    EditorContainer& editors() const { return x()->host->editors(); }
    WexaEditor& view(int index = 0) const { return *editors().getEditor(ViewIndex(index)); }
    /** How dark a pixel of the whole container is. */
    float darknessAt(int px, int py) const
    {
        return 1 - editors()
                       .createComponentSnapshot(editors().getLocalBounds())
                       .getPixelAt(px, py)
                       .getBrightness();
    }

    int getToolNumber() const override { return 0; }
    void chooseTool(int) override { ADD_FAILURE() << "a toolbar without tools chose one"; }
    WexaEditor* getActiveEditor() const override { return &view(); }
    void toolbarDepthChanged() override {}
};

}

TEST_F(Editors, TabsMayStandBelowTheirViews)
{
    const int height = editors().getHeight();
    editors().changeSettings([](ContainerSettings& settings) {
        settings.tabs = {
            .visible = true, .size = 20, .position = Edge::bottom, .background = juce::Colours::black};
    });
    EXPECT_GT(darknessAt(30, height - 17), 0.5); // the tab is open towards the view above it …
    EXPECT_LT(darknessAt(30, height - 2), 0.5);  // … and there is room below it
    EXPECT_EQ(view().getY(), 0);
}

TEST_F(Editors, AToolbarWithoutToolsHasTheInterfacesAlone)
{
    const ToolbarSettings settings;
    EditorToolbar toolbar(editors(), *this, settings, false);
    toolbar.setSize(300, 30);
    toolbar.containerChanged();
    const std::string before = view().getInterface()->name;
    const juce::Point<float> pixel(40, 10); // the second button
    const auto source = juce::Desktop::getInstance().getMainMouseSource();
    toolbar.mouseDown({source,
                       pixel,
                       juce::ModifierKeys::leftButtonModifier,
                       0,
                       0,
                       0,
                       0,
                       0,
                       &toolbar,
                       &toolbar,
                       {},
                       pixel,
                       {},
                       1,
                       false});
    host::settle();
    EXPECT_NE(view().getInterface()->name, before);
}

TEST_F(Editors, ModifiedSettingsAreNamed)
{
    EditorContainer container(editors().getListener());
    EXPECT_TRUE(getModifiedSettings(container).tabs.empty());
    container.changeSettings([](ContainerSettings& settings) {
        settings.vertical = true;
        settings.opacity = 1;
        settings.domainRuler.background = juce::Colours::red;
    });
    const ModifiedSettings modified = getModifiedSettings(container);
    const auto textOf = [](const ModifiedSettings::Names& names) {
        std::string text;
        for (const std::string name : names) text += name + ' ';
        return text;
    };
    EXPECT_EQ(textOf(modified.container), "orientation opacity ");
    EXPECT_EQ(textOf(modified.domainRuler), "bgcolor ");
}

TEST_F(Editors, ATimeIsBroughtToAPixel)
{
    tell(data, "track level size 100");
    editors().setDomain({20, 60});
    adjustZoomForEnd(view(), 40, view().getAxes().length / 4.);
    EXPECT_DOUBLE_EQ(editors().getVisibleDomainStart(), 20);
    EXPECT_NEAR(editors().getVisibleDomainEnd(), 100, 1e-6);
}
