// The codes and small records that views, tools, their container and the box have in common.
#pragma once

#include "editors/framework/interfaces/numbers.h"

/** What has happened to the track of a view since it was last told. */
enum class TrackChange
{
    none = 0,
    appended = 1,
    inserted = 2,
    removed = 3,
    timing = 4,
    ringAdvanced = 5,
    interfaceReplaced = 6,
    bufferPasted = 7,
    bufferCut = 8,
    linkedTrack = 9,
    viewState = 10, // of the view alone: the data are unchanged
    cleared = 11,
    recorded = 12,
    progress = 13,
    domainOnly = 15,
    paramColumns = 16,
    everything = 17
};

/** Which pictures of a view have to be rendered again. */
enum class Stale
{
    nothing, // a layer above them has changed
    ruler,
    data,
    dataAndRuler
};

constexpr bool isDataStale(Stale stale)
{
    return stale == Stale::data || stale == Stale::dataAndRuler;
}

constexpr bool isRulerStale(Stale stale)
{
    return stale == Stale::ruler || stale == Stale::dataAndRuler;
}

/** What is seen of the domain after its bounds were taken from the data again. */
enum class SeenDomain
{
    all,
    asBefore
};

constexpr SeenDomain asBeforeIf(bool isKept)
{
    return isKept ? SeenDomain::asBefore : SeenDomain::all;
}

enum class EditorMouseEventCode
{
    down,
    up,
    drag,
    move,
    enter,
    exit,
    doubleClick,
    wheel
};

/** What has to be drawn again after a mouse event. */
enum class RedrawCode
{
    nothing,
    viewState,
    data,
    cursor
};

enum class DomainUnit
{
    milliseconds,
    seconds,
    minutes,
    automatic,
    hours,
    none
};

enum class ToolKind
{
    edit,
    draw,
    select,
    lasso,
    scrollZoom,
    cursor,
    region,
    lock,
    continuousDraw
};

/** What a view has selected, in data units. Views that select along the domain only leave `value` at 0. */
struct SelectionRecord
{
    ValueRange domain;
    ValueRange value;
};
