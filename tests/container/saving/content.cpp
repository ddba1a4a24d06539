// Content from patch files that are damaged, old or made by hand, and the presets' way in and out.

#include "container/saving/content.h"
#include "core/track/frames.h"
#include "tests/container/runningData.h"

#include <max/max.h>

#include <sstream>

namespace {

class Content : public RunningBoxes
{
protected:
    TavoObj* x = reinterpret_cast<TavoObj*>(host::makeBox("", "tavo"));

    void restore(const std::string& json)
    {
        t_dictionary* d = nullptr;
        ASSERT_EQ(dictobj_dictionaryfromstring(&d, ("\"content\": " + json).c_str(), 0, nullptr), 0) << json;
        attr_dictionary_process(x, d);
        object_free(d);
    }

    /** "name(frame frame …)" for each track of each buffer, a frame being its time and the values in use. */
    std::string tracks()
    {
        const TavoContainer* container = tavoObj_container(x);
        std::ostringstream text;
        for (int b = 0; b < container->numBuffers; b++)
            for (int t = 0; t < container->numTracks; t++) {
                const TavoTrack* track = tavoContainer_getTrack(container, b, t);
                const t_symbol* name = tavoContainer_getTrackName(container, t);
                text << (name ? name->s_name : "") << "(";
                for (int i = 0; i < std::min(track->size, 4); i++) {
                    if (track->timeTags) text << track->timeTags[i] << ":";
                    for (int v = 0; v < (track->varRows ? track->varRows[i] : track->rows) * track->cols; v++)
                        text << tavoTrack_frameValues(track, i)[v] << " ";
                }
                text << (track->size > 4 ? std::to_string(track->size) : "") << ")";
            }
        return text.str();
    }
};

TEST_F(Content, TakesWhatIsSoundAndNamesWhatIsNot)
{
    const struct
    {
        const char *json, *tracks, *error = nullptr;
    } cases[] = {
        {R"([2,[[]],["x",0,0,0,[],1,"none",[[4,4,1,0,0,0,0,0,[0,5,3,8],0,0,0,0]]]])", "x(0:5:5:8:)"},
        {R"([2,[[]],["x",2,1,1,[],0,"none",[[4,3,1,0,2,1,[9999,-1,1],[1,2,3,4],0,0,0,0,0]]]])", "x(1 2 3 )"},
        {R"([2,[[]],["x",1,1,0,[],0,"none",[[2,99,1,0,1,1,0,[1,"no",3,4],0,0,0,0,0]]]])", "x(1 0 )"},
        {R"([2,[[]],["x",1,1,0,[],0,"none",[[1e8,1e8,1,0,1,1,0,[],0,0,0,0,0]]]])", "x(0 0 0 0 32768)"},
        {R"([["x",1,1,0,0,"none",4,1,1,0,1,1,0,[7],0,0,0,0,["column"],0]])", "x(7 )"},
        {R"([2,[[]],["x",1,1,0,[],0,"none",[[4,1,1,0,1,1,0,[1],0,0,0,0,0]]],
                    ["y",1,1,0,[],0,"none",[[4,1,1,0,1,1,0,[2],0,0,0,0,0],[4,1,1,0,1,1,0,[3],0,0,0,0,0]]]])",
         "x(1 )y(2 )"},
        {R"([2,[[],[]],["x",1,1,0,[],0,"none",[[4,1,1,0,1,1,0,0,0,0,0,0,0],[4,1,1,0,1,1,0,[3],0,0,0,0,0]]]])",
         "x()x(3 )", "invalid matrix data restoring track 1 of buffer 1 during load or paste"},
        {R"([2,[[]],["x",1,1,0,[],0,"none",[[2e9,1,1,0,65536,65536,0,[1],0,0,0,0,0]]]])", "",
         "invalid maximum size restoring track 1 of buffer 1 during load or paste"},
        {R"([2,[[]],["x",1,1,0,[],0,"node",[[2e9,0,1,0,1,1,0,0,0,0,0,0,0]]]])", "",
         "invalid maximum size restoring track 1 of buffer 1 during load or paste"},
        {R"([2,[[]],["x",1,1,0,[],0,"none",[[4,0,1,0,1,1]]]])", "",
         "invalid track info table restoring track 1 of buffer 1 during load or paste"},
        {R"([2,[[]],["x","many",1]])", "",
         "invalid maximum number of matrix rows restoring track 1 during load or paste"},
        {R"([2,[[]],["x",1,1,0,[],0,"odd",[]]])", "",
         "invalid extra data type name restoring track 1 during load or paste"},
        {R"([2,[[]],["x",1,1,0,[],0,"none",5]])", "",
         "invalid buffer data restoring track 1 during load or paste"},
        {R"([2,[]])", "", "invalid data restoring buffer info during load or paste"},
    };
    for (const auto& [json, expected, error] : cases) {
        send(&x->object, "clearall");
        restore(json);
        EXPECT_EQ(tracks(), expected) << json;
        EXPECT_EQ(takeConsole(), error ? std::vector<std::string>{error} : std::vector<std::string>())
            << json;
    }
}

TEST_F(Content, GoesToTheIndexOfItsName)
{
    send(&x->object, "addtrack before");
    send(&x->object, "addtrack x");
    restore(
        R"([2,[[],[]],["x",1,1,0,[],0,"none",[[4,1,1,0,1,1,0,[1],0,0,0,0,0],[4,1,1,0,1,1,0,[2],0,0,0,0,0]]]])");
    EXPECT_EQ(tracks(), "before()x(1 )before()x(2 )");
}

TEST_F(Content, IsCountedBeyond32Bits)
{
    send(&x->object, "addtrack x 1");
    TavoTrack* track = tavoContainer_getTrack(tavoObj_container(x), 0, 0);
    track->size = track->cols = 65536; // as if: 2^32 values
    EXPECT_EQ(tavoContent_countValues(tavoObj_container(x), TavoContentFrames::All), int64_t(1) << 32);
    track->size = 0;
}

TEST_F(Content, GoesThroughPresetsAlsoWithoutAName)
{
    send(&x->object, "addtrack x");
    send(&x->object, "track x append 1 2");
    long ac = 0;
    t_atom* av = nullptr;
    EXPECT_EQ(t_ptr_int(object_method(x, gensym("getvalueof"), &ac, &av)), MAX_ERR_NONE);
    send(&x->object, "clearall");
    EXPECT_EQ(t_ptr_int(object_method(x, gensym("setvalueof"), ac, av)), MAX_ERR_NONE);
    EXPECT_EQ(tracks(), "x(1 2 )");

    void* dictionary = atom_getobj(av);
    atom_setlong(av, 1);
    EXPECT_EQ(t_ptr_int(object_method(x, gensym("setvalueof"), ac, av)), MAX_ERR_GENERIC);
    sysmem_freeptr(av);
    object_free(x);
    EXPECT_FALSE(object_islive(dictionary));
}

}
