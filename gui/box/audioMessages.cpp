// The messages for the buffer~ that belongs to a buffer. They take "[start [end]]", unless they replace all,
// and "@bufferindex" for another buffer than the current one. If the audio view shows the buffer~, the pasted
// range is selected there afterwards, or the place of a cut.

#include "gui/box/audioMessages.h"

#include "container/clipboard/audioBuffer.h"
#include "container/messages/arguments.h"
#include "core/support/atomText.h"
#include "core/support/atomValues.h"
#include "core/support/units.h"
#include "gui/box/work.h"
#include "gui/bridge/editorHost.h"
#include "maxhelpers/mainThread.h"

namespace {

/** The buffer~ that a message is about, and the message's start and end. */
struct Target
{
    t_buffer_obj* buffer;
    std::optional<double> start, end;

    ValueRange range(double usualEnd) const
    {
        const double from = start.value_or(0), to = end.value_or(usualEnd);
        return {std::min(from, to), std::max(from, to)};
    }
    ValueRange rangeToEnd() const { return range(tavoAudioBuffer_getDuration(buffer)); }
};

struct Message
{
    const char* name;
    void (*body)(ITavo*, const Target&);
    const char* nameInWarning = name;
    size_t mostTimes = 2;
};

/** The buffer~ and the times that a message names. An argument that is no time, or one too many, is reported,
    and there is no value then: a message without its times would change the whole buffer~. */
std::optional<Target> readTarget(ITavo* x, const Message& message, std::vector<t_atom> atoms)
{
    int index = tavoObj_bufferIndex(&x->obj);
    // Start and end may stand before or after the keyword and its number.
    const t_symbol* keyword = gensym("@bufferindex");
    const auto at = std::ranges::find_if(atoms, [=](const t_atom& a) { return atom_getsym(&a) == keyword; });
    if (atoms.end() - at > 1 && tavoAtom_isNumber(at[1])) {
        index = std::max(tavoAtom_getInt(at[1]), 0) - 1;
        atoms.erase(at, at + 2);
    }
    std::optional<double> times[2];
    for (size_t i = 0; i < atoms.size(); ++i) {
        double ms;
        if (i >= message.mostTimes || !tavoAtom_parseTime(atoms[i], &ms)) {
            itavo_error(x, "%s: invalid argument '%s'", message.name, tavoAtom_toText(atoms[i]).c_str());
            return {};
        }
        times[i] = ms;
    }
    return Target{audioBufferArrayRef_peekBuffer(&x->obj.audioBuffers, index), times[0], times[1]};
}

void select(ITavo* x, const Target& target, ValueRange times)
{
    if (target.buffer != itavo_getAudioBuffer(x)) return;
    x->views->setSelectedTimeRange(x->views->audioView(), times);
    itavo_refreshLayers(x);
}

void itavo_copyAudioBuffer(ITavo*, const Target& target)
{
    const ValueRange range = target.rangeToEnd();
    tavoClipboard_copyAudioBuffer(target.buffer, range.lower, range.extent(), false);
}

void itavo_cutAudioBuffer(ITavo* x, const Target& target)
{
    const ValueRange range = target.rangeToEnd();
    if (!tavoClipboard_copyAudioBuffer(target.buffer, range.lower, range.extent(), false)) return;
    tavoAudioBuffer_deleteRange(target.buffer, range.lower, range.extent());
    select(x, target, {range.lower, range.lower});
}

void paste(ITavo* x, const Target& target, ValueRange range, bool replaceAll)
{
    const double pasted = tavoClipboard_pasteAudioBuffer(tavoObj_context(&x->obj), target.buffer, range.lower,
                                                         range.extent(), replaceAll);
    if (pasted > 0) select(x, target, {range.lower, range.lower + pasted});
}

void itavo_pasteAudioBuffer(ITavo* x, const Target& target)
{
    paste(x, target, target.range(target.start.value_or(0)), false);
}

void itavo_replaceAudioBuffer(ITavo* x, const Target& target)
{
    paste(x, target, {}, true);
}

constexpr Message messages[] = {
    {"copyaudiobuffer", itavo_copyAudioBuffer},
    {"cutaudiobuffer", itavo_cutAudioBuffer},
    {"pasteaudiobuffer", itavo_pasteAudioBuffer},
    {"replaceaudiobuffer", itavo_replaceAudioBuffer, "pasteaudiobuffer", 0},
};

void receive(ITavo* x, t_symbol* selector, long ac, t_atom* av)
{
    itavo_settleViews(x);
    const ITavoEntry entry(x);
    const Message& message = *std::ranges::find(messages, std::string_view(selector->s_name), &Message::name);
    const std::optional<Target> target = readTarget(x, message, {av, av + ac});
    if (!target) return;
    if (!audioBufferArray_isPlaceholder(target->buffer))
        message.body(x, *target);
    else
        tavoContext_warn(tavoObj_context(&x->obj), "%s: no audio buffer associated", message.nameInWarning);
}

}

void itavo_addAudioBufferMessages(t_class* c)
{
    for (const Message& message : messages)
        class_addmethod(c, asMethod(&maxMethod_onMainThread<receive, ITavo>), message.name, A_GIMME, 0);
}
