// The messages of `tavo.track` that edit and read frames. Each message is a row of a table that names a
// function of the core.
//
// A message uses the track, the row and the column as they were when it came. A patch may free the box in
// answer to a message, so the box isn't used after an answer was sent. Lists are built in a thread-local
// array, which is kept from one message to the next.

#include "objects/track/trackBox.h"

#include "core/support/units.h"
#include "core/track/room.h"
#include "core/vocabulary/edit.h"
#include "core/vocabulary/mistakes.h"
#include "core/vocabulary/read.h"
#include "core/vocabulary/statistics.h"
#include "maxhelpers/liveObjects.h"
#include "objects/client/atomList.h"
#include "objects/client/indexQueries.h"

#include <max/max.h>

#include <optional>

namespace {

thread_local TavoAtomList list;

/** What a function of the core needs for a message. */
struct Call
{
    TavoTrackBox* x;
    TavoTrackRef track;
    int row, column;
    t_symbol* columnName;
    int ac;
    const t_atom* av;
};

/** Returns false, after an error message, if the track doesn't have the selected row or column. */
bool checkSelection(Call& call)
{
    if (call.row < 0) call.row = TavoAll;
    const bool lacksRow = call.row != TavoAll && call.row >= call.track->rows;
    const bool lacksColumn = call.column != TavoAll && call.column >= call.track->cols;
    if (!lacksRow && !lacksColumn && call.column >= 0) return true;

    t_object* box = &call.x->client.object;
    if (!call.x->client.verbose) return false;
    if (lacksRow)
        object_error(box, "cannot find matrix row %d", call.row);
    else if (lacksColumn)
        object_error(box, "cannot find matrix column %d", call.column);
    else
        object_error(box, "cannot find matrix column '%s'", call.columnName->s_name);
    return false;
}

/** Prepares a message. Returns no value if it can't be carried out, which has been reported. */
std::optional<Call> begin(TavoTrackBox* x, bool selects, long ac, const t_atom* av)
{
    std::unique_lock lock(x->client.lock);
    Call call = {x, x->client.track, x->row, x->column, x->columnName, int(ac), av};
    lock.unlock();
    if (!call.track) tavoTrackClient_postConnectError(&x->client);
    if (!call.track || (selects && !checkSelection(call))) return {};
    return call;
}

// Functions of the core in one common form. They return the same codes as the functions of vocabulary/read.h.

template <auto Edit>
int editValues(const Call& c)
{
    Edit(c.track.get(), c.row, c.column, c.ac, c.av);
    return 1;
}

template <auto Edit>
int editFrames(const Call& c)
{
    Edit(c.track.get(), c.ac, c.av);
    return 1;
}

template <auto Read, bool... ByTime>
int readValues(const Call& c)
{
    return Read(c.track.get(), c.row, c.column, c.ac, c.av, {c.x->dataOutlet, &list.capacity, &list.atoms},
                ByTime...);
}

template <auto Read, bool ByTime>
int readFrames(const Call& c)
{
    return Read(c.track.get(), c.ac, c.av, {c.x->dataOutlet, &list.capacity, &list.atoms}, ByTime);
}

int measure(const Call& c, TavoStatisticMsg* statistic, const char* name)
{
    const t_atom prefix = tavoAtom_fromSym(gensym(name));
    return statistic(c.track.get(), c.row, c.column, c.ac, c.av,
                     {c.x->dataOutlet, &list.capacity, &list.atoms, 1, &prefix});
}

int dump(const Call& c)
{
    const TavoWeakObject box(c.x);
    return tavoTrackMsg_dump(c.track.get(), c.ac, c.av, c.x->dataOutlet, c.x->parameterOutlet, &list.capacity,
                             &list.atoms, [&] { return bool(box); });
}

constexpr bool selected = true, whole = false;

struct Message
{
    const char* name;
    bool selects; // whether the message uses the selected row and column
    int (*run)(const Call& call);
    const char* warnsAs = name;
};

constexpr Message messages[] = {
    {"set", selected, editValues<tavoTrackMsg_set>},
    {"setmatrix", selected, editValues<tavoTrackMsg_setMatrix>},
    {"insert", selected, editValues<tavoTrackMsg_insert>},
    {"append", selected, editValues<tavoTrackMsg_append>},
    {"insertpoints", selected, editValues<tavoTrackMsg_insertPoints>},
    {"appendpoints", selected, editValues<tavoTrackMsg_appendPoints>},
    {"fill", selected, editValues<tavoTrackMsg_fill>},
    {"fillmatrix", selected, editValues<tavoTrackMsg_fillMatrix>},
    {"settime", whole, editFrames<tavoTrackMsg_setTime>},
    {"setlabel", whole, editFrames<tavoTrackMsg_setLabel>},
    {"remove", whole, editFrames<tavoTrackMsg_remove>},
    {"removepoints", whole, editFrames<tavoTrackMsg_removePoints>},
    {"filltime", whole, editFrames<tavoTrackMsg_fillTime>},
    {"filllabel", whole, editFrames<tavoTrackMsg_fillLabel>},
    {"get", selected, readValues<tavoTrackMsg_get, false>},
    {"getat", selected, readValues<tavoTrackMsg_get, true>, "get"},
    {"getmatrix", selected, readValues<tavoTrackMsg_getMatrix, false>},
    {"getmatrixat", selected, readValues<tavoTrackMsg_getMatrix, true>, "getmatrix"},
    {"gettime", whole, readFrames<tavoTrackMsg_getTime, false>},
    {"gettimeat", whole, readFrames<tavoTrackMsg_getTime, true>, "gettime"},
    {"getlabel", whole, readFrames<tavoTrackMsg_getLabel, false>},
    {"getlabelat", whole, readFrames<tavoTrackMsg_getLabel, true>, "getlabel"},
    {"sample", selected, readValues<tavoTrackMsg_sample>},
    {"dump", selected, dump},
    {"getmean", selected, [](const Call& c) { return measure(c, tavoTrackMsg_getMean, "mean"); }},
    {"getmedian", selected, [](const Call& c) { return measure(c, tavoTrackMsg_getMedian, "median"); }},
    {"getstddev", selected, [](const Call& c) { return measure(c, tavoTrackMsg_getStddev, "stddev"); }},
    {"getmin", selected, [](const Call& c) { return measure(c, tavoTrackMsg_getMin, "min"); }},
    {"getmax", selected, [](const Call& c) { return measure(c, tavoTrackMsg_getMax, "max"); }},
};

/** Reports what is wrong with a message. Returns false if it mustn't be run. */
bool check(const Call& call, const char* message)
{
    const int id = tavoTrackMsg_lookupId(gensym(message));
    TavoTrack* track = call.track.get();
    TavoTrackClient* client = &call.x->client;
    const std::string mistake = tavoTrackMsg_findMistake(track, id, call.row, call.column, call.ac, call.av);
    if (!mistake.empty()) {
        if (client->verbose) object_error(&client->object, "%s in %s message", mistake.c_str(), message);
        return false;
    }
    if (id == TavoMsgRemove || id == TavoMsgRemovePoints) tavotrack_warnOfOtherBuffer(call.x, track);
    if (!client->verbose) return true;
    const std::string loss = tavoTrackMsg_takeLoss(track, id, call.row, call.column, call.ac, call.av);
    if (!loss.empty())
        object_warn(&client->object, "track %s %s", tavoTrackClient_nameTrack(client).c_str(), loss.c_str());
    return true;
}

void run(TavoTrackBox* x, const Message& message, long ac, const t_atom* av)
{
    const std::optional<Call> call = begin(x, message.selects, ac, av);
    if (!call || !check(*call, message.name)) return;
    const bool verbose = x->client.verbose;
    const int result = message.run(*call);
    if (!verbose || !tavoLive_contains(x)) return;
    if (const int leftOut = tavoTrack_takeLeftOut(call->track.get()))
        object_warn(&x->client.object, TavoFullTrackWarning, tavoTrackClient_nameTrack(&x->client).c_str(),
                    leftOut);
    if (result > 0) return;
    if (result < 0)
        object_warn(&x->client.object, "%s message output list clipped because too long!", message.warnsAs);
    else
        object_warn(&x->client.object, "cant't output too big list with %s message", message.warnsAs);
}

template <size_t... Row>
void addMessages(t_class* c, std::index_sequence<Row...>)
{
    (class_addmethod(
         c, asMethod(+[](TavoTrackBox* x, t_symbol*, long ac, t_atom* av) { run(x, messages[Row], ac, av); }),
         messages[Row].name, A_GIMME, 0),
     ...);
}

template <auto Find, auto Send>
void answerIndex(TavoTrackBox* x, t_symbol* selector, long ac, t_atom* av)
{
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (double time; track && ac > 0 && tavoAtom_parseTime(*av, &time))
        Send(x->dataOutlet, Find(track.get(), time));
    else if (track && x->client.verbose)
        object_error(&x->client.object, "missing or invalid arguments for message %s", selector->s_name);
}

}

void tavotrack_addFrameMessages(t_class* c)
{
    addMessages(c, std::make_index_sequence<std::size(messages)>());
    class_addmethod(c, asMethod(&answerIndex<tavoTrackClient_getIndex, outlet_int>), "getindex", A_GIMME, 0);
    class_addmethod(c, asMethod(&answerIndex<tavoTrackClient_getNextIndex, outlet_int>), "getnextindex",
                    A_GIMME, 0);
    class_addmethod(c, asMethod(&answerIndex<tavoTrackClient_getFloatIndex, outlet_float>), "getfloatindex",
                    A_GIMME, 0);
}
