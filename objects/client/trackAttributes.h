// The attributes with which a box describes the track that it makes or changes. Their values are in the
// client's `attrs`.
#pragma once

#include "objects/client/client.h"

/** Adds the track attributes that this kind of class has, in a category of their own, and `predef` if the
    kind has it. A class that has more to do when an attribute changes passes its own getter and setter, which
    call the two functions below. */
void tavoTrackClient_addTrackAttributes(t_class* c, TavoClientKind kind, method getter, method setter);

/** The id of the track attribute that belongs to an attribute of the host. */
int tavoTrackClient_getAttrId(void* attribute);

/** The getter of all track attributes. An attribute that wasn't set has no atoms. */
t_max_err tavoTrackClient_getTrackAttr(TavoTrackClient* x, void* attribute, long* ac, t_atom** av);

/** Stores the values of an attribute in the client's `attrs`, after applying them to the track if there is
    one. Returns false if they are refused, which has been reported. */
bool tavoTrackClient_setTrackAttr(TavoTrackClient* x, void* attribute, std::span<const t_atom> values,
                                  TavoTrack* track = nullptr);
/** Stores the values of the attribute with this id in the same way, but without an error message. */
bool tavoTrackClient_storeTrackAttr(TavoTrackClient* x, int id, std::span<const t_atom> values,
                                    TavoTrack* track = nullptr);
