// The class "tavo.play", and how a box is made and freed. Its messages only set the clock, whose task does
// the playing (eventClock.cpp).

#include "objects/play/eventPlayer.h"

#include "maxhelpers/record.h"
#include "objects/client/boxTexts.h"

#include <max/max.h>

namespace {

t_class* boxClass = nullptr;

TavoEventPlay* boxOf(TavoPlay* play)
{
    return reinterpret_cast<TavoEventPlay*>(play);
}

void tickNow(TavoPlay* play)
{
    clock_delay(boxOf(play)->clock, 0);
}

/** Called when a track that is played was committed, also on the audio thread. */
void trackChanged(void* box, TavoTrack*, int, int, uint32_t)
{
    auto* x = static_cast<TavoEventPlay*>(box);
    x->changed = true;
    if (tavoplay_isPlaying(x->play.run) && !x->play.paused) tickNow(&x->play);
}

void publish(TavoPlay* play, TavoPlayTrackSet set)
{
    TavoEventPlay* x = boxOf(play);
    const TavoPlayTrackSet& before = x->sets.latest();
    if (tavoplay_isSameSet(set, before)) return;
    for (const TavoPlayCursor& cursor : before.cursors) tavoTrack_removeListener(cursor.track.get(), x);
    for (const TavoPlayCursor& cursor : set.cursors)
        tavoTrack_addListener(cursor.track.get(), x, trackChanged);
    x->sets.publish(std::move(set));
    x->changed = true;
    tickNow(play);
}

constexpr TavoPlayClass playClass = {.playsOneTrack = false, .publish = publish, .wake = tickNow};

void collect(TavoEventPlay* x)
{
    std::lock_guard lock(x->play.client.lock);
    x->sets.collect();
}

void tavoplay_setSpeed(TavoEventPlay* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->play.client.object, "missing argument for attribute @speed");
    x->speed = tavoAtoms_getNumber(atoms, 0, x->speed);
    if (tavoplay_isPlaying(x->play.run) && !x->play.client.initialising) tickNow(&x->play);
}

t_atom getSpeed(TavoEventPlay* x)
{
    return tavoAtom_fromFloat(x->speed);
}

bool tavoplay_parseFlagArgument(std::vector<t_atom>& arguments, const char* keyword)
{
    const std::vector<t_atom> value = tavoplay_takeKeyword(arguments, keyword);
    return tavoAtoms_getNumber(value, 0, 0.0) == 1.0 || tavoAtoms_getSymbol(value) == gensym("yes");
}

void* tavoplay_newEvent(t_symbol*, long ac, t_atom* av)
{
    auto* x = maxRecord_new<TavoEventPlay>(boxClass);
    if (!x) return nullptr;
    std::vector<t_atom> arguments(av, av + ac);
    tavoplay_init(&x->play, &playClass);
    x->play.infoOutlet = outlet_new(x, nullptr);
    x->bufferOutlet = intout(x);
    x->trackOutlet = intout(x);
    if (tavoplay_parseFlagArgument(arguments, "@outputindex")) x->indexOutlet = intout(x);
    if (tavoplay_parseFlagArgument(arguments, "@outputlabels")) x->labelOutlet = outlet_new(x, nullptr);
    x->play.positionOutlet = floatout(x);
    x->valuesOutlet = listout(x);
    x->clock = clock_new(x, asMethod(&tavoplay_clockTask));
    x->collectQueue = qelem_new(x, asMethod(&collect));
    tavoplay_start(&x->play, std::move(arguments));
    return x;
}

void freeBox(TavoEventPlay* x)
{
    tavoplay_free(&x->play);
    publish(&x->play, {}); // ends the listening
    clock_free(x->clock);  // waits for a task that is running on another thread
    if (x->freed) *x->freed = true;
    qelem_free(x->collectQueue);
    maxRecord_destroy(x);
}

void assist(TavoEventPlay* x, void*, long kind, long index, char* text)
{
    std::vector<const char*> outlets = {"event values",
                                        "event position",
                                        x->labelOutlet ? "event label" : nullptr,
                                        x->indexOutlet ? "event index" : nullptr,
                                        "event track index",
                                        "event buffer index",
                                        "player info"};
    std::erase(outlets, nullptr);
    tavoBox_assist(kind, index, text, "messages", outlets);
}

}

void tavoplay_initEventClass()
{
    t_class* c = class_new("tavo.play", asMethod(&tavoplay_newEvent), asMethod(&freeBox),
                           sizeof(TavoEventPlay), nullptr, A_GIMME, 0);
    tavoplay_initClass(c);
    class_addmethod(c, asMethod(&assist), "assist", A_CANT, 0);
    const MaxAttributeRow speed = {.name = "speed",
                                   .type = "float64",
                                   .label = "Speed",
                                   .order = "7",
                                   .readsWords = true,
                                   .getter = tavoGetter<getSpeed>(),
                                   .setter = tavoSetter<tavoplay_setSpeed>()};
    maxClass_addAttributes(c, {&speed, 1});
    class_register(gensym("box"), c);
    boxClass = c;
}
