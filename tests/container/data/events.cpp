// The events that listeners of a container get for each message.

#include "core/container/listeners.h"
#include "tests/container/runningData.h"

namespace {

/** Hears a box's container and speaks to the box. */
class Events : public RunningBoxes
{
protected:
    // The box is made first, because the container `heard` can only be found once a box has
    // created it.
    Events() : box(host::makeBox("box", "tavo heard"))
    {
        // Passes `this` as the owner, which hear() gets back as `self`.
        tavoContainer_addListener(&maxTavo_findByName(gensym("heard"))->container, this, hear);
    }

    /** The events of a message: "code buffer track" each, with indices from 0 and -1 for all. */
    std::string eventsOf(const char* message)
    {
        // Drops what earlier messages left, so the result belongs to this message alone.
        heard.clear();
        send(box, message);
        // Lets deferred work finish, so that its events are counted for this message and not for
        // the next.
        host::settle();
        return heard;
    }

private:
    // Static, as the container calls a plain function. The event comes third among the numbers but
    // is written first.
    static void hear(void* self, TavoContainer*, int32_t buffer, int32_t track, int32_t event, int32_t, void*)
    {
        std::string& heard = static_cast<Events*>(self)->heard;
        // Several events of one message are joined in the order of their arrival, so that order is
        // tested too.
        if (!heard.empty()) heard += ", ";
        heard += std::to_string(event) + " " + std::to_string(buffer) + " " + std::to_string(track);
    }

    t_object* box;
    std::string heard;
};

// Pairs a message with the exact text that eventsOf() must return for it; an empty text means that
// no event may come.
struct Case
{
    const char* message;
    const char* events;
};

}

TEST_F(Events, areThoseOfTheMessage)
{
    // All cases run on one box in this order, and each builds on the state that the earlier ones
    // left, so adding or moving a line can change the events of those below. Messages count from 1
    // and take 0 for all: `infobuffer 2 key 1` gives `11 1 -1`, while `infobuffer 0 key 1` gives
    // `11 -1 -1`. A message that changes nothing is silent, as `movebuffer 2 2` or the second
    // `buffer 2 name z`.
    constexpr Case cases[] = {
        // Buffers
        {"addbuffer b", "9 -1 -1"},
        {"addbuffer b", "9 -1 -1"}, // refused
        {"insertbuffer 1 a", "9 -1 -1"},
        {"insertbuffer 9", ""},
        {"movebuffer 1 2", "0 -1 -1"},
        {"movebuffer 2 2", ""},
        {"copybuffer 1", "0 -1 -1"},
        {"removebuffer 4", "9 -1 -1"},
        {"namebuffers x y", "10 0 -1, 10 1 -1"},
        {"infobuffer 0 key 1", "11 -1 -1"},
        {"infobuffer 2 key 1", "11 1 -1"},
        {"buffer 2 name z", "10 1 -1"},
        {"buffer 2 name z", ""},
        {"buffer 2 name x", "10 1 -1"}, // refused
        {"buffer 2 clearinfo", "11 1 -1"},
        {"buffer 2 clear", "0 1 -1"},
        // Tracks
        {"addtrack a 10", "1 1 0"},
        {"addtrack a 10", "3 1 0"},
        {"appendtrack b 10", "1 2 1"},
        {"appendtrack b 10", "0 -1 -1"},
        {"inserttrack 1 c 10", "1 3 0"},
        {"inserttrack 1 b 10", "0 -1 -1"},
        {"inserttrack 1 b 10", "3 3 0"},
        {"movetrack 1 2", "0 -1 -1"},
        {"movetrack 1", ""},
        {"replacetrack a 20", "3 3 2"},
        {"copytrack a", "0 -1 -1"},
        {"nametracks d e", "4 -1 0, 4 -1 1"},
        {"croptrack 0 10", "3 3 -1"},
        {"removetrack 4", "2 3 3"},
        {"removetracks 2 9", "0 -1 -1"},
        // Frames
        {"track 1 append 1 2 3 4", ""},
        {"splittrack 1 2", "0 -1 -1"},
        {"splittrack 1", ""},
        {"crop 1 2", "0 -1 -1"},
        {"merge 1 2 @mode mxcols", "0 -1 -1"},
        {"join 1 2", "0 -1 -1"},
        {"join 1", ""},
        {"removetracks 2 0", "0 -1 -1"},
        {"cleartrack 1", ""},
        {"track 1 append 1 2 3 4", ""},
        {"track 1 insertblank 1 2", "0 3 0"},
        {"track 1 insertblank 1", "0 3 0"}, // an error
        {"buffer 4 insertblank 1 2", "0 3 -1"},
        {"track 1 resample 500", "0 -1 -1"},
        {"track 1 resample 500", ""},
        // Clipboard
        {"track 1 copy", ""},
        {"track 1 cut 100", ""},
        {"track 1 cut 0 2", "15 3 0"},
        {"track 1 paste", "13 3 0"},
        {"buffer 4 cut 0 2", "14 3 -1"},
        {"buffer 4 paste", "12 3 -1"},
        {"addbufferpaste", "0 -1 -1, 12 4 -1"},
        {"addtrackpaste", "0 -1 -1"},
        {"addbufferpaste", ""}, // an error
        // All
        {"clearbuffers", "0 -1 -1"},
        {"clear", "8 -1 -1"},
        {"clearall", "8 -1 -1"},
    };
    // EXPECT_EQ goes on after a failure, so one wrong case can make later ones fail; start with
    // the first that is printed.
    for (const auto& [message, events] : cases) EXPECT_EQ(eventsOf(message), events) << message;
}
