// Registered types stand in a table of fixed size, so the callbacks that a look-up hands out stay where they
// are. "none" and "label" are no entries of it: they have no callbacks and are dealt with first. A short
// callback record leaves the rest NULL, so every callback is tested before it is called.

#include "core/track/extraTypes.h"

#include "core/track/frames.h"
#include "core/track/info.h"

#include <algorithm>
#include <cstring>

namespace {

struct RegisteredType
{
    t_symbol* name;
    TavoExtraTypeCallbacks callbacks;
};

// Entry 0 stays empty, so that no type gets the id that says "full".
RegisteredType registry[256];
int registryCount = 1;

const RegisteredType* findType(int id)
{
    const int entry = id - TavoExtraTypesFull;
    return entry >= 1 && entry < registryCount ? &registry[entry] : nullptr;
}

}

int tavoType_add(t_symbol* name, const TavoExtraTypeCallbacks* callbacks, int recordSize)
{
    if (registryCount == int(std::size(registry))) return TavoExtraTypesFull;
    RegisteredType& type = registry[registryCount];
    type = {name, {}};
    const int known = std::clamp(recordSize, 0, int(sizeof type.callbacks));
    if (callbacks) std::memcpy(&type.callbacks, callbacks, size_t(known));
    return TavoExtraTypesFull + registryCount++;
}

t_symbol* tavoType_getName(int id)
{
    if (id == TavoExtraNone) return gensym("none");
    if (id == TavoExtraLabel) return gensym("label");
    const RegisteredType* type = findType(id);
    return type ? type->name : nullptr;
}

int tavoType_getId(t_symbol* name)
{
    if (name == gensym("none")) return TavoExtraNone;
    if (name == gensym("label")) return TavoExtraLabel;
    for (int i = 1; i < registryCount; ++i)
        if (registry[i].name == name) return TavoExtraTypesFull + i;
    return -1;
}

const TavoExtraTypeCallbacks* tavoType_getCallbacks(int id)
{
    const RegisteredType* type = findType(id);
    return type ? &type->callbacks : nullptr;
}

void* tavoTrack_getUserData(const TavoTrack* track)
{
    return track->extraUserData;
}

long tavoTrack_sendExtraMessage(TavoTrack* track, int, t_symbol* selector, int argc, t_atom* argv)
{
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    return type && type->message ? type->message(track->extraUserData, selector, argc, argv) : 0;
}

t_symbol* tavoTrack_getExtraSym(const TavoTrack* track, int frame)
{
    if (!track->extra || track->size < 1) return nullptr;
    void* element = *tavoTrack_frameExtra(track, std::clamp(frame, 0, track->size - 1));
    if (track->extraType == TavoExtraLabel) return static_cast<t_symbol*>(element);

    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (!type || !type->elementToText) return nullptr;
    char text[256] = "";
    type->elementToText(track->extraUserData, element, text, sizeof text);
    return gensym(text);
}

long tavoTrack_setExtraFromAtom(TavoTrack* track, int frame, t_symbol* symbol)
{
    if (!track->extra || track->pendingSize < 1) return 0;
    frame = std::clamp(frame, 0, track->pendingSize - 1);
    if (track->extraType == TavoExtraLabel) {
        tavoTrack_setLabel(track, frame, symbol);
        return 0;
    }
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (!type || !type->elementFromText || !symbol) return 0;
    return type->elementFromText(track->extraUserData, *tavoTrack_frameExtra(track, frame), symbol->s_name);
}

bool tavoTrack_hasSymbolicExtra(const TavoTrack* track)
{
    if (track->extraType == TavoExtraLabel) return true;
    const RegisteredType* type = findType(track->extraType);
    return type && type->name && type->callbacks.elementToText && type->callbacks.elementFromText;
}
