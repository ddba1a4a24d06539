// For the tests of files: track attributes as a message gives them, and a container with a track that must be
// unchanged after a file was refused.
#pragma once

#include "core/vocabulary/attrKeywords.h"
#include "tests/formats/containerText.h"

struct MessageAttrs : TavoTrackAttrs
{
    explicit MessageAttrs(const char* text = "")
    {
        tavoTrackAttrs_init(this);
        long count = 0;
        t_atom* atoms = nullptr;
        atom_setparse(&count, &atoms, text);
        tavoTrackAttrs_parseArgs(this, gensym("read"), int(count), atoms);
        sysmem_freeptr(atoms);
    }
    ~MessageAttrs() { tavoTrackAttrs_deinit(this); }
};

inline ContainerPtr makeUsedContainer()
{
    ContainerPtr container = makeContainer();
    appendNumbers(addTrack(container.get(), "level"), 3);
    return container;
}

/** The frames of a track on one line: "time: values 'label'" each, the time only when it is a tag. */
inline std::string framesOf(const TavoTrack* track)
{
    std::ostringstream text;
    text.precision(10);
    for (int i = 0; track && i < track->size; ++i) {
        if (i > 0) text << " |";
        if (track->timeTags) text << ' ' << tavoTrack_getTimeTag(track, i) << ':';
        const int rows = track->varRows ? track->varRows[tavoTrack_ringIndex(track, i)] : track->rows;
        for (int v = 0; v < rows * track->cols; ++v) {
            char value[32];
            std::snprintf(value, sizeof value, " %g", tavoTrack_frameValues(track, i)[v]);
            text << value;
        }
        if (track->extra) text << ' ' << textOf(static_cast<t_symbol*>(*tavoTrack_frameExtra(track, i)));
    }
    return text.str().erase(0, 1);
}
