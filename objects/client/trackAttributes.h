// The attributes with which a box describes the track that it makes or shapes. Their values live in the
// client's set of track attributes.
#pragma once

#include "objects/client/client.h"

/** Adds those that the kind of class has, as a group of their own, with `predef` where there is one. A class
    that has more to do at a change brings accessors that call the two below. */
void tavoTrackClient_addTrackAttributes(t_class* c, TavoClientKind kind, method getter, method setter);

/** Which of the track attributes an attribute of the host is. */
int tavoTrackClient_getAttrId(void* attribute);

/** A getter. What wasn't given has no atoms. */
t_max_err tavoTrackClient_getTrackAttr(TavoTrackClient* x, void* attribute, long* ac, t_atom** av);

/** Stores the values into the set, after applying them to the track if there is one. False when they are
    refused, which has been reported. */
bool tavoTrackClient_setTrackAttr(TavoTrackClient* x, void* attribute, std::span<const t_atom> values,
                                  TavoTrack* track = nullptr);
/** The same without a word. */
bool tavoTrackClient_storeTrackAttr(TavoTrackClient* x, int id, std::span<const t_atom> values,
                                    TavoTrack* track = nullptr);
