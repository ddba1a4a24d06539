// Notifications of container events. Their symbols are made once, when the class is set up. The TavoChange
// exists only during the call: a receiver that does its work later must copy it.

#include "container/data/notifications.h"

#include "container/data/maxTavo.h"
#include "core/container/buffers.h"

namespace {

t_symbol* eventSymbols[TavoNumContainerEvents];
t_symbol* audioBufferSymbol;

}

void maxTavo_initNotifications()
{
    const auto texts = tavoContainer_eventTexts();
    for (int i = 0; i < TavoNumContainerEvents; i++) eventSymbols[i] = gensym(texts[i]);
    audioBufferSymbol = gensym("TavoAudioBufferChanged");
}

t_symbol* maxTavo_eventSymbol(int event)
{
    return event >= 0 && event < TavoNumContainerEvents ? eventSymbols[event] : nullptr;
}

void maxTavo_onContainerChange(void* owner, TavoContainer*, int32_t buffer, int32_t trackIndex, int32_t event,
                               int32_t, void*)
{
    auto* data = static_cast<MaxTavo*>(owner);
    t_symbol* message = maxTavo_eventSymbol(event);
    if (!data->notifyEnabled || !message) return;
    if (event == TavoNumBuffersChanged || event == TavoContentChanged || event == TavoBufferAppended)
        maxTavo_followNumBuffers(data);
    TavoChange change{buffer, trackIndex};
    object_notify(data, message, &change);
}

t_symbol* maxTavo_audioBufferSymbol()
{
    return audioBufferSymbol;
}

void maxTavo_onAudioBufferChange(void* owner, int)
{
    object_notify(owner, audioBufferSymbol, nullptr);
}

void maxTavo_followNumBuffers(MaxTavo* data)
{
    audioBufferArrayRef_setNumBuffers(&data->audioBuffers, tavoContainer_peekNumBuffers(&data->container));
}
