// Tests what patch scripts can't see of the properties of `itavo`: the list of attributes, and how a view
// itself reads texts.

#include "editors/container/editorContainer.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"
#include "tests/container/runningData.h"

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

extern "C" void ext_main(void*);

namespace {

class Properties : public RunningData
{
protected:
    Properties()
    {
        ext_main(nullptr);
        data = host::makeBox("a", "tavo shown");
        addTrack(reinterpret_cast<TavoObj*>(data)->data, "one");
        addTrack(reinterpret_cast<TavoObj*>(data)->data, "two");
        x = reinterpret_cast<ITavo*>(host::makeBox("v", "itavo shown"));
        host::settle();
    }

    WexaEditor& view(int index) const { return *x->views->getEditor(ViewIndex(index)); }

    t_object* data;
    ITavo* x;
};

std::set<std::string> attributesOf(void* object)
{
    long count = 0;
    t_symbol** symbols = nullptr;
    object_attr_getnames(object, &count, &symbols);
    std::set<std::string> names;
    for (long i = 0; i < count; i++) names.insert(symbols[i]->s_name);
    sysmem_freeptr(symbols);
    return names;
}

std::string contentOf(const std::string& script)
{
    std::ostringstream text;
    text << std::ifstream(std::filesystem::path(TAVO_TESTS_FOLDER) / "processes/look" / script).rdbuf();
    return text.str();
}

bool asksFor(const std::string& script, const std::string& attribute)
{
    const auto asksBox = [&](const std::string& box) {
        return script.find(".get " + box + " " + attribute + "\n") != std::string::npos;
    };
    return asksBox("v") || asksBox("w");
}

}

// Fails if a new attribute is missing in the scripts that save the look and open it again.
TEST_F(Properties, theSavedLookHasEveryAttribute)
{
    const std::set<std::string> common = attributesOf(data);
    // Left out are second names of attributes, attributes that can't be read back, and texts that contain the
    // other attributes.
    const std::set<std::string> leftOut = {"brgb",       "brgba",        "autoviewbounds",       "view_depth",
                                           "viewconfig", "presentation", "audiobuffergui_config"};
    const std::string saved = contentOf("saved.txt"), restored = contentOf("restored.txt");
    for (const std::string& name : attributesOf(x)) {
        if (common.contains(name) || leftOut.contains(name)) continue;
        EXPECT_TRUE(asksFor(saved, name)) << name;
        if (object_attr_getlong(object_attr_get(x, gensym(name.c_str())), gensym("save"))) {
            EXPECT_TRUE(asksFor(restored, name)) << name;
        }
    }
}

TEST_F(Properties, attributesStandInTheirCategoryAndOrder)
{
    const std::tuple<const char*, const char*, int> places[] = {
        {"name", "01-Globals", 1},
        {"foremost", "01-Globals", 124},
        {"view_track", "02-View", 201},
        {"view_interface", "02-View", 212},
        {"view_allowinspector", "02-View", 270},
        {"splitbars_color", "11-Splitbars", 1102},
        {"split_color", "", 0},
    };
    for (const auto& [name, category, order] : places) {
        void* attribute = object_attr_get(x, gensym(name));
        EXPECT_STREQ(object_attr_getsym(attribute, gensym("category"))->s_name, category) << name;
        EXPECT_EQ(object_attr_getlong(attribute, gensym("order")), order) << name;
    }
}

TEST_F(Properties, aViewReadsTheFullTextOfAnother)
{
    const ITavoEntry entry(x);
    view(0).applyAttributeString(
        "bgcolor nocolour, fgcolor 1 2 3 0.4, bounds -2.5 1e12, domainalign -, "
        "displayorder 2, linkedtrackid 1, header fontstyle bolditalic, fontsize 12, "
        "showmeans 0, progressmode rect, paramdatarange x 0 1 y 2 3, Visible 0, visible");
    EXPECT_EQ(view(0).getBackgroundColour(), juce::Colours::black);
    EXPECT_EQ(view(0).getDisplayOrder(), 1);
    EXPECT_EQ(view(0).getLinkedTrackNumber(), 0);
    EXPECT_EQ(view(0).getDomainAlign(), "");
    EXPECT_FALSE(view(0).getShowMeans());
    EXPECT_TRUE(view(0).placement.visible);

    view(1).applyAttributeString(view(0).getAllAttributesString());
    EXPECT_EQ(view(1).getAllAttributesString(), view(0).getAllAttributesString());
    EXPECT_EQ(view(1).getValueBounds(), (ValueRange{-2.5, 1e12}));
    EXPECT_EQ(view(1).getParamDataRangesString(), "x 0 1 y 2 3");
}

TEST_F(Properties, aViewThatIsInNoListHidesOnlyItself)
{
    const ITavoEntry entry(x);
    const auto outsider = x->views->editors().createEditor(view(0).data, view(0).getInterface());
    outsider->applyAttribute("visible 0");
    EXPECT_FALSE(outsider->placement.visible);
    EXPECT_TRUE(view(0).placement.visible && view(1).placement.visible);
}
