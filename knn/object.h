// The object "tavo.knn": its record, and the methods that its class registers.
//
// Messages come on the main and the scheduler thread. The mutex guards the record, but is never held for
// long: a tree is built without it and swapped in, and outlets and the console are used after it. In the order
// of locks it stands behind the registry's mutex and before a container's lock. While it is held `container`
// stays alive, since a container that goes tells the object first.
#pragma once

#include "knn/dataSet.h"

#include <max/max.h>

#include <array>
#include <atomic>
#include <mutex>

using KnnVector = std::array<float, ZanMaxDimensions>;

/** The beginning of the record: what the host reads, and in part writes, by its place. */
struct KnnAttributes
{
    t_object object;

    t_symbol* containerName = gensym("");
    t_atom trackId = {};
    t_atom activeColumnId = {A_SYM, {.w_sym = gensym("active")}};
    int32_t autoUpdate = 1;
    int32_t k = 1;
    float radius = 0;
    int32_t radiusMode = 0; // 0: radius and distances are plain, otherwise squared
    Scaling scaling = Scaling::Off;
};

struct TavoKnn : KnnAttributes
{
    std::mutex mutex;
    void* updateQueue = nullptr;
    MaxTavo* reference = nullptr;              // written by the main library, without the mutex …
    std::atomic<MaxTavo*> container = nullptr; // … and copied here under it
    std::atomic<int> trackIndex = -1;
    IncludedBuffers included;

    KnnDataSet data;
    uint64_t updates = 0; // begun; only the latest may bring its data in
    bool errorReported = false;
    int activeColumn = -1;

    KnnVector target = {}; // in the units of the data
    KnnVector weights;
    std::vector<int> columns; // that "select" sets

    void* frameOutlet = nullptr;
    void* bufferOutlet = nullptr;
    void* distanceOutlet = nullptr;
    void* infoOutlet = nullptr;
};

inline bool knnAtom_isNumber(const t_atom& atom)
{
    return atom.a_type == A_LONG || atom.a_type == A_FLOAT;
}

/** Truncated, and kept far enough from the ends of `int` to count from 0 or 1. */
int knnAtom_getInt(const t_atom& atom);

// Following the container (update.cpp)
void setContainerNameAttribute(TavoKnn* x, long ac, const t_atom* av);
void setTrackIdAttribute(TavoKnn* x, long ac, const t_atom* av);
void setActiveColumnAttribute(TavoKnn* x, long ac, const t_atom* av);
t_max_err notifyMethod(TavoKnn* x, t_symbol* senderName, t_symbol* message, void* sender, void* data);
void includeMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void excludeMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void bufferindexMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void updateKdTree(TavoKnn* x);
/** The column that a number or a name means; negative when there is none. The mutex is held. */
int resolveColumn(const TavoKnn* x, const t_atom& id);
/** Says why the last update left nothing to search. The mutex is not held. */
void reportError(TavoKnn* x);

// Asking for neighbours (queries.cpp)
void selectMethod(TavoKnn* x, t_symbol* selector, long ac, const t_atom* av);
void columnsMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void setweightMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av);
void setWeightsAttribute(TavoKnn* x, long ac, const t_atom* av);
t_max_err getWeightsAttribute(TavoKnn* x, void*, long* ac, t_atom** av);

/** Registers the messages that ask for the target, the weights, the buffers and the statistics
    (answers.cpp). */
void addAnswerMethods(t_class* c);
