// Asking for neighbours: the target, the columns and weights that count, and the search itself.
//
// Each column counts in units of its standard deviation, times its weight. A query allocates nothing.

#include "knn/object.h"
#include "maxhelpers/attributeTable.h"
#include "maxhelpers/liveObjects.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <utility>

namespace {

constexpr int maxNeighbours = 256;

using Atoms = std::span<const t_atom>;

float valueAt(Atoms atoms, size_t i)
{
    return i < atoms.size() && knnAtom_isNumber(atoms[i]) ? float(atom_getfloat(&atoms[i])) : 0;
}

bool isColumn(int column)
{
    return column >= 0 && column < ZanMaxDimensions;
}

void setTargetValue(TavoKnn* x, int column, float value)
{
    if (column < x->data.dimension)
        x->target[column] = knnStatistics_toDataUnits(x->data.columns[column], x->scaling, value);
}

void setTarget(TavoKnn* x, Atoms values, bool chosenColumns)
{
    if (chosenColumns)
        for (size_t i = 0; i < x->columns.size(); i++) setTargetValue(x, x->columns[i], valueAt(values, i));
    else
        for (int c = 0; c < x->data.dimension; c++) setTargetValue(x, c, valueAt(values, size_t(c)));
}

/** The lists for the three left outlets. */
struct Neighbours
{
    int count = 0;
    t_atom frames[maxNeighbours];
    t_atom buffers[maxNeighbours];
    t_atom distances[maxNeighbours];
};

void search(const TavoKnn* x, Neighbours& neighbours)
{
    const KnnDataSet& data = x->data;
    const bool isSquared = x->radiusMode != 0;
    KnnVector sigma;
    for (int c = 0; c < data.dimension; c++)
        sigma[c] = x->weights[c] > 0 ? data.columns[c].deviation / x->weights[c] : 0;
    const zan_kdtree_query query = {.target = x->target.data(),
                                    .sigma = sigma.data(),
                                    .radius = isSquared ? x->radius : x->radius * x->radius,
                                    .activeColumn = x->activeColumn};
    const size_t k = x->k > 0 ? std::min(x->k, maxNeighbours) : query.radius > 0 ? maxNeighbours : 1;

    zan_kdtree_index found[maxNeighbours];
    float distances[maxNeighbours];
    neighbours.count = zan_kdtree_search_knn(data.tree, query, {found, k}, {distances, k});
    for (int i = 0; i < neighbours.count; i++) {
        const KnnDataSet::Run& run = data.runs[size_t(found[i].block)];
        atom_setlong(&neighbours.frames[i], run.place + found[i].index);
        atom_setlong(&neighbours.buffers[i], run.buffer + 1);
        atom_setfloat(&neighbours.distances[i], isSquared ? distances[i] : std::sqrt(distances[i]));
    }
}

/** Sends the lists, from the right outlet to the left. A receiver may free the object. */
void send(TavoKnn* x, const Neighbours& neighbours, bool isBang)
{
    static t_symbol* const selected = gensym("selected");
    const TavoWeakObject alive(x);
    t_atom summary[2];
    atom_setlong(&summary[0], neighbours.count);
    atom_setlong(&summary[1], isBang);
    outlet_anything(x->infoOutlet, selected, 2, summary);
    if (neighbours.count < 1) return;
    if (alive) outlet_list(x->distanceOutlet, nullptr, neighbours.count, neighbours.distances);
    if (alive) outlet_list(x->bufferOutlet, nullptr, neighbours.count, neighbours.buffers);
    if (alive) outlet_list(x->frameOutlet, nullptr, neighbours.count, neighbours.frames);
}

}

void selectMethod(TavoKnn* x, t_symbol* selector, long ac, const t_atom* av)
{
    static t_symbol* const bang = gensym("bang");
    static t_symbol* const select = gensym("select");
    Neighbours neighbours;
    bool hasNewError;
    {
        std::lock_guard guard(x->mutex);
        hasNewError = !std::exchange(x->errorReported, true);
        if (x->data.frameCount > 0) {
            if (selector != bang) setTarget(x, {av, size_t(ac)}, selector == select);
            search(x, neighbours);
        }
    }
    if (hasNewError) reportError(x);
    send(x, neighbours, selector == bang);
}

void columnsMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    std::vector<int> columns;
    std::unique_lock guard(x->mutex);
    for (const t_atom& id : Atoms(av, size_t(ac))) columns.push_back(resolveColumn(x, id));
    // Without a column that the track has, all frames would be equally near.
    const int present = x->data.dimension;
    const bool leavesNone = present > 0 && !columns.empty() && std::ranges::min(columns) >= present;
    if (leavesNone || !std::ranges::all_of(columns, isColumn)) {
        guard.unlock();
        return object_error(&x->object, "column out of range");
    }
    columns.resize(std::min(columns.size(), size_t(ZanMaxDimensions)));
    x->weights.fill(columns.empty() ? 1 : 0);
    for (const int column : columns) x->weights[column] = 1;
    x->columns = std::move(columns);
}

void setweightMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac != 2 || !knnAtom_isNumber(av[1]))
        return object_error(&x->object, "need 2 arguments: int/sym and number");
    {
        std::lock_guard guard(x->mutex);
        if (const int column = resolveColumn(x, av[0]); isColumn(column)) {
            x->weights[column] = float(atom_getfloat(&av[1]));
            return;
        }
    }
    object_error(&x->object, "column out of range");
}

void setWeightsAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    if (ac < 1) return;
    std::lock_guard guard(x->mutex);
    for (size_t c = 0; c < x->weights.size(); c++) x->weights[c] = valueAt({av, size_t(ac)}, c);
}

t_max_err getWeightsAttribute(TavoKnn* x, void*, long* ac, t_atom** av)
{
    t_atom atoms[ZanMaxDimensions];
    size_t count = 0; // up to the last weight that isn't 0
    std::lock_guard guard(x->mutex);
    for (size_t c = 0; c < x->weights.size(); c++) {
        atom_setfloat(&atoms[c], x->weights[c]);
        if (x->weights[c] != 0) count = c + 1;
    }
    return maxAttribute_answer(ac, av, {atoms, count});
}
