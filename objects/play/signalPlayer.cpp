// The class "tavo.play~", how a box is made and freed, and what other threads do for the audio thread: the
// main thread keeps the buffer~ reference and the resampled copy up to date, and the clock's task sends the
// messages.

#include "objects/play/signalPlayer.h"

#include "maxhelpers/liveObjects.h"
#include "maxhelpers/record.h"
#include "objects/client/boxTexts.h"

#include <max/max.h>

#include <algorithm>
#include <string>

namespace {

t_class* boxClass = nullptr;

void updateSoon(TavoPlay* play)
{
    qelem_set(reinterpret_cast<TavoSignalPlay*>(play)->updateQueue);
}

void publish(TavoPlay* play, TavoPlayTrackSet set)
{
    auto* x = reinterpret_cast<TavoSignalPlay*>(play);
    TavoSoundSource source;
    if (play->playsBuffer) {
        source.buffers = &x->buffers;
        audioBufferArrayRef_getBuffer(&x->buffers.reference, std::max(play->client.bufferIndex, 0));
    } else if (!set.cursors.empty())
        source.track = set.cursors[0].track;
    x->sources.publish(std::move(source));
    updateSoon(play);
}

constexpr TavoPlayClass playClass = {.playsOneTrack = true, .publish = publish, .wake = updateSoon};

void tavoplay_bufferChanged(void* box, int)
{
    auto* x = static_cast<TavoSignalPlay*>(box);
    x->buffers.changes++;
    updateSoon(&x->play);
}

/** Makes the reference follow the container's buffer~ objects, and has a resampled copy made if one is
    missing. */
void tavoplay_reacquireBuffer(TavoSignalPlay* x)
{
    std::unique_lock lock(x->play.client.lock);
    const TavoSoundSource source = x->sources.latest();
    t_symbol* name = source.buffers ? x->play.client.containerName : nullptr;
    const int index = std::max(x->play.client.bufferIndex, 0);
    lock.unlock();

    AudioBufferArrayRef* reference = &x->buffers.reference;
    if (name != reference->name) {
        audioBufferArrayRef_setName(reference, name);
        x->buffers.changes++;
    }
    audioBufferArrayRef_getBuffer(reference, index);
    // A copy may be larger than the sound, so it is made only for playing. It may stay until the sound is
    // another one.
    if (tavoplay_isPlaying(x->play.run))
        x->resampler->prepare(source, x->engineRate, x->channels);
    else if (!x->resampler->isFor(source))
        x->resampler->prepare({}, x->engineRate, x->channels);
}

void collect(TavoSignalPlay* x)
{
    x->resampler->copies.collect();
    std::lock_guard lock(x->play.client.lock);
    x->sources.collect();
}

void tellNews(TavoSignalPlay* x)
{
    const uint32_t news = x->news.exchange(0);
    const TavoWeakObject box(x);
    if (news & TavoPlayStarted) outlet_anything(x->play.infoOutlet, gensym("start"), 0, nullptr);
    if (news & TavoPlayMoved && box)
        outlet_float(x->play.positionOutlet, news & TavoPlayLooped ? x->shownRound : x->shownPosition);
    if (!(news & TavoPlayEnded)) return;
    if (box) object_attr_touch(x, gensym("play"));
    if (box) outlet_anything(x->play.infoOutlet, gensym("end"), 0, nullptr);
}

void tavoplay_dsp64(TavoSignalPlay* x, t_object* chain, short*, double rate, long, long)
{
    x->engineRate = rate;
    updateSoon(&x->play);
    dsp_add64(chain, &x->play.client.object, tavoplay_perform64, 0, nullptr);
}

void* tavoplay_newSignal(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoSignalPlay>(boxClass);
    if (!x) return nullptr;
    std::vector<t_atom> arguments(av, av + ac);
    const double channels = tavoAtoms_getNumber(tavoplay_takeKeyword(arguments, "@channels"), 0, 2);
    x->channels = std::clamp(tavoInt_fromNumber(channels), 0, TavoMaxChannels);
    x->engineRate = sys_getsr();

    tavoplay_init(&x->play, &playClass);
    z_dsp_setup(&x->play.client.object, 0);
    x->play.infoOutlet = outlet_new(x, nullptr);
    x->play.positionOutlet = floatout(x);
    for (int c = 0; c < x->channels; c++) outlet_new(x, "signal");
    x->clock = clock_new(x, asMethod(&tellNews));
    x->updateQueue = qelem_new(x, asMethod(&tavoplay_reacquireBuffer));
    x->collectQueue = qelem_new(x, asMethod(&collect));
    x->resampler.emplace();
    audioBufferArrayRef_init(&x->buffers.reference, x, tavoplay_bufferChanged);
    tavoplay_start(&x->play, std::move(arguments));
    return x;
}

void freeBox(TavoSignalPlay* x)
{
    z_dsp_free(&x->play.client.object);
    clock_free(x->clock);
    tavoplay_free(&x->play);
    x->resampler.reset();
    audioBufferArrayRef_release(&x->buffers.reference);
    qelem_free(x->updateQueue);
    qelem_free(x->collectQueue);
    maxRecord_destroy(x);
}

void assist(TavoSignalPlay* x, void*, long kind, long index, char* text)
{
    const std::string channel = "(signal) channel " + std::to_string(index + 1);
    std::vector<const char*> outlets(size_t(x->channels), channel.c_str());
    outlets.insert(outlets.end(), {"event position", "player info"});
    tavoBox_assist(kind, index, text, "messages", outlets);
}

}

void tavoplay_initSignalClass()
{
    t_class* c = class_new("tavo.play~", asMethod(&tavoplay_newSignal), asMethod(&freeBox),
                           sizeof(TavoSignalPlay), nullptr, A_GIMME, 0);
    tavoplay_initClass(c);
    class_dspinit(c);
    class_addmethod(c, asMethod(&tavoplay_dsp64), "dsp64", A_CANT, 0);
    class_addmethod(c, asMethod(&assist), "assist", A_CANT, 0);
    class_register(gensym("box"), c);
    boxClass = c;
}
