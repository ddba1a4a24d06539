// Messages that empty the container, or a track.

#include "container/data/predefined.h"
#include "container/messages/addressedTracks.h"
#include "container/messages/bodies.h"
#include "container/messages/bodyKinds.h"
#include "core/container/buffers.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"

namespace {

void clearContainer(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av,
                    void (*clear)(TavoContainer*))
{
    const bool done =
        tavoBody_change(context, selector, ac, av, [=](TavoContainer* container, TavoArgs& args) {
            if (tavoArgs_refuseRest(args)) return TavoOutcome();
            clear(container);
            return TavoOutcome{TavoRemovedAllTracks};
        });
    if (done) maxTavo_createPredefTracks(context.data, true);
}

}

void maxTavo_clearAll(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    clearContainer(context, selector, ac, av, tavoContainer_clear);
}

void maxTavo_clear(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    clearContainer(context, selector, ac, av, tavoContainer_removeAllTracks);
}

void maxTavo_clearTrack(const TavoContext& context, t_symbol* selector, long ac, const t_atom* av)
{
    TavoArgs behindTrack(context, selector, ac, av);
    behindTrack.next = 2;
    if (tavoArgs_refuseRest(behindTrack)) return;
    tavoBody_onTrack(context, selector, ac, av, [](TavoTrack* track) {
        tavoTrack_clear(track);
        tavoTrack_clearInfo(track);
        tavoTrack_changed(track);
    });
}

void maxTavo_clearAllTracks(const TavoContext& context)
{
    tavoContainer_forEachTrack(context.container(), -1, -1, [](TavoTrack* track, int, int) {
        tavoTrack_clear(track);
        tavoTrack_changed(track);
    });
}
