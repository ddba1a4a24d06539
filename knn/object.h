// The object "tavo.knn": its record, and the methods that its class registers.
//
// Messages come on the main thread and the scheduler thread. The mutex guards the record, but is never held
// for long: a tree is built without it and then swapped in, and outlets and the console are used after its
// release. It may be taken while the registry's mutex is held, but not while a container's lock is. While the
// mutex is held, `container` stays valid, since the object is notified before a container is freed.
#pragma once

#include "knn/dataSet.h"

#include <max/max.h>

#include <array>
#include <atomic>
#include <mutex>

using KnnVector = std::array<float, ZanMaxDimensions>;

/** A column that the user has given a weight by its name. */
struct NamedColumn
{
    t_symbol* name;
    float weight;
    int place; // the column's number now; negative when the track has lost it
    bool isToldMissing = false;
};

/** A column that the message "columns" has chosen, by its number or its name. */
struct ChosenColumn
{
    t_atom id;
    int place;        // the column's number now; negative when the track has lost it
    float target = 0; // takes the column's part of the target along when its number changes
};

/** The beginning of the record. The host reads some of these members, and writes some, by their offsets. */
struct KnnAttributes
{
    t_object object;

    t_symbol* containerName = gensym("");
    t_atom trackId = {};
    t_atom activeColumnId = {A_SYM, {.w_sym = gensym("active")}};
    int32_t autoUpdate = 1;
    int32_t k = 1;
    float radius = 0;
    int32_t radiusMode = 0; // 0: radius and distances aren't squared; otherwise they are
    Scaling scaling = Scaling::Off;
};

struct TavoKnn : KnnAttributes
{
    std::mutex mutex;
    void* updateQueue = nullptr;
    MaxTavo* reference = nullptr;              // the slot, which the main library writes without the mutex
    std::atomic<MaxTavo*> container = nullptr; // a copy of it, made while the mutex is held
    std::atomic<int> trackIndex = -1;
    IncludedBuffers included;

    KnnDataSet data;
    uint64_t updates = 0;    // how many were started; only the data of the latest is used
    uint64_t dataUpdate = 0; // the number of the update that the data are of
    bool errorReported = false;
    int activeColumn = -1;

    // What the user has set for the columns, by number or by name. After each update of the data, the named
    // columns are looked up again, since they may have other numbers then.
    KnnVector target = {}; // in the units of the data, not scaled
    KnnVector numberedWeights;
    std::vector<NamedColumn> namedColumns;
    std::vector<ChosenColumn> chosenColumns;

    void* frameOutlet = nullptr;
    void* bufferOutlet = nullptr;
    void* distanceOutlet = nullptr;
    void* infoOutlet = nullptr;
};

inline bool knnAtom_isNumber(const t_atom& atom)
{
    return atom.a_type == A_LONG || atom.a_type == A_FLOAT;
}

/** An atom as an integer, truncated. It is limited so that adding or subtracting 1 can't overflow. */
int knnAtom_getInt(const t_atom& atom);

// Following the container (update.cpp)
void setContainerNameAttribute(TavoKnn* x, long ac, const t_atom* av);
void setTrackIdAttribute(TavoKnn* x, long ac, const t_atom* av);
void setActiveColumnAttribute(TavoKnn* x, long ac, const t_atom* av);
t_max_err notifyMethod(TavoKnn* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);
void includeMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void excludeMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void bufferindexMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
/** Looks for the tracks again after a change of the container, and keeps the tree if it would be the same. */
void followChange(TavoKnn* x);
void updateKdTree(TavoKnn* x);
/** The column that a number or a name means; negative when there is none. The caller holds the mutex. */
int resolveColumn(TavoKnn* x, const t_atom& id);
/** How many columns the track has now, even if an update is still to come. The caller holds the mutex. */
int countColumns(TavoKnn* x);
/** Reports why the last update left nothing to search. The caller doesn't hold the mutex. */
void reportError(TavoKnn* x);

// Asking for neighbours (queries.cpp)
/** Looks up the numbers of all columns that the user has named. The caller holds the mutex. */
void resolveColumns(TavoKnn* x);
/** The weight of each column. One that was set by name goes before one by number. */
KnnVector weightsOf(const TavoKnn& x);
void selectMethod(TavoKnn* x, t_symbol* selector, long ac, const t_atom* av);
void columnsMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void setweightMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void setWeightsAttribute(TavoKnn* x, long ac, const t_atom* av);
t_max_err getWeightsAttribute(TavoKnn* x, void*, long* ac, t_atom** av);

/** Registers the messages that ask for the target, the weights, the buffers and the statistics
    (answers.cpp). */
void addAnswerMethods(t_class* c);
