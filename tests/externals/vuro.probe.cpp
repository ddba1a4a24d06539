// A module that misbehaves on request, and shows the times at which its frames come.

#include "processing/module/vuro.h"
#include "tests/externals/dawdle.h"

#include <utility>

namespace {

// Passes a stream on to its receivers, with attributes that make it warn, fail, wait or report a
// new format on the way. The format comes first through streamAttributes, then each block through
// frames, which checks for failure before it reports or waits.
class Probe : public Vuro
{
public:
    using Vuro::Vuro;

    int streamAttributes(bool hasTimeTags, double rate, double offset, uint32_t width, uint32_t height,
                         const char** labels, bool hasVarSize, double domain, uint32_t) override
    {
        if (settings.json) parent->signalWarning(this, settings.json);
        return propagate(&Vuro::streamAttributes, hasTimeTags || tags.value, rate, offset, width, height,
                         labels, hasVarSize, domain, 1); // and then delivers more than one frame at once
    }

    int frames(double time, double weight, float* values, uint32_t size, uint32_t count) override
    {
        // With 100, a block at 50 passes and one at 100 fails. A negative time, the default, turns
        // this off.
        if (failAt.value >= 0 && time >= failAt.value) return -1;
        // exchange answers the old value, so only the first block at or after the time makes the
        // report; hasChanged isn't set back afterwards.
        if (changeAt.value >= 0 && time >= changeAt.value && !std::exchange(hasChanged, true))
            parent->streamAttributesChanged(this, &changeAt);
        if (pause.value > 0) dawdle(pause.value); // the script goes on meanwhile
        return propagate(&Vuro::frames, time, weight, values, size, count);
    }

private:
    VuroNumberAttr<int32_t> tags{this, "tags", "Time Tags", true, 0};
    VuroNumberAttr<double> failAt{this, "failat", "Fail at This Time", false, -1};
    VuroNumberAttr<double> changeAt{this, "changeat", "Report a New Format at This Time", false, -1};
    VuroNumberAttr<int32_t> pause{this, "pause", "Real Milliseconds for Each Block", false, 0};
    VuroDictionaryAttr settings{this, "settings", "Told as a Warning", true};
    bool hasChanged = false;
};

}

extern "C" void ext_main(void*)
{
    vuro_registerModule<Probe>("vuro.probe");
}
