// Asking for neighbours: the target, the columns and weights that count, and the search itself.
//
// Each column counts in units of its standard deviation, times its weight. A query allocates nothing, unless
// a column has gone.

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
    if (column >= 0 && column < x->data.dimension)
        x->target[column] = knnStatistics_toDataUnits(x->data.columns[column], x->scaling, value);
}

void setTarget(TavoKnn* x, Atoms values, bool chosenColumns)
{
    if (chosenColumns)
        for (size_t i = 0; i < x->chosenColumns.size(); i++)
            setTargetValue(x, x->chosenColumns[i].place, valueAt(values, i));
    else
        for (int c = 0; c < x->data.dimension; c++) setTargetValue(x, c, valueAt(values, size_t(c)));
}

/** Whether the column should count, but the track has lost it. */
bool isMissed(const NamedColumn& column)
{
    return column.place < 0 && column.weight > 0;
}

/** Whether all columns that should count are missing in the data. All frames would be equally near then. */
bool lacksColumns(const TavoKnn* x)
{
    const auto counts = [](float weight) { return weight > 0; };
    const KnnVector weights = weightsOf(*x);
    const auto end = weights.begin() + x->data.dimension;
    return std::none_of(weights.begin(), end, counts) &&
           (std::any_of(end, weights.end(), counts) || std::ranges::any_of(x->namedColumns, isMissed));
}

/** The names of missed columns of which the user wasn't told yet. */
std::vector<t_symbol*> takeMissingNames(TavoKnn* x)
{
    std::vector<t_symbol*> names;
    for (NamedColumn& column : x->namedColumns)
        if (isMissed(column) && !std::exchange(column.isToldMissing, true)) names.push_back(column.name);
    return names;
}

/** Sets the weight of a column that the track has. If the column already has a weight by its name, a new one
    by its number replaces that. */
void setWeight(TavoKnn* x, const t_atom& id, float weight)
{
    const bool isName = id.a_type == A_SYM;
    const int place = resolveColumn(x, id);
    const auto named = std::ranges::find_if(x->namedColumns, [&](const NamedColumn& column) {
        return isName ? column.name == id.a_w.w_sym : column.place == place;
    });
    if (named != x->namedColumns.end())
        *named = {named->name, weight, place};
    else if (isName)
        x->namedColumns.push_back({id.a_w.w_sym, weight, place});
    else
        x->numberedWeights[size_t(place)] = weight;
}

/** Whether all these columns are behind the last one of a track. Unknown, and so false, for a track without
    columns. */
bool areBeyond(const std::vector<ChosenColumn>& columns, int numColumns)
{
    return numColumns > 0 && !columns.empty() &&
           std::ranges::none_of(columns,
                                [&](const ChosenColumn& column) { return column.place < numColumns; });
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
    const KnnVector weights = weightsOf(*x);
    KnnVector sigma;
    for (int c = 0; c < data.dimension; c++)
        sigma[c] = weights[c] > 0 ? data.columns[c].deviation / weights[c] : 0;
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

void resolveColumns(TavoKnn* x)
{
    x->activeColumn = resolveColumn(x, x->activeColumnId);
    for (NamedColumn& column : x->namedColumns) {
        column.place = resolveColumn(x, {A_SYM, {.w_sym = column.name}});
        if (isColumn(column.place)) column.isToldMissing = false;
    }
    // All are read before any is written, since columns may have changed places.
    for (ChosenColumn& column : x->chosenColumns)
        if (isColumn(column.place)) column.target = x->target[size_t(column.place)];
    for (ChosenColumn& column : x->chosenColumns) {
        column.place = resolveColumn(x, column.id);
        if (isColumn(column.place)) x->target[size_t(column.place)] = column.target;
    }
}

KnnVector weightsOf(const TavoKnn& x)
{
    KnnVector weights = x.numberedWeights;
    for (const NamedColumn& column : x.namedColumns)
        if (isColumn(column.place)) weights[size_t(column.place)] = column.weight;
    return weights;
}

void selectMethod(TavoKnn* x, t_symbol* selector, long ac, const t_atom* av)
{
    static t_symbol* const bang = gensym("bang");
    static t_symbol* const select = gensym("select");
    Neighbours neighbours;
    std::vector<t_symbol*> missing;
    bool hasNewError, hasNoColumn = false;
    {
        std::lock_guard guard(x->mutex);
        hasNewError = !std::exchange(x->errorReported, true);
        if (x->data.frameCount > 0) {
            if (selector != bang) setTarget(x, {av, size_t(ac)}, selector == select);
            missing = takeMissingNames(x);
            hasNoColumn = lacksColumns(x);
            if (!hasNoColumn) search(x, neighbours);
        }
    }
    if (hasNewError) reportError(x);
    for (const t_symbol* name : missing)
        object_error(&x->object, "the track has no column '%s'", name->s_name);
    if (hasNewError && hasNoColumn && missing.empty()) object_error(&x->object, "column out of range");
    send(x, neighbours, selector == bang);
}

void columnsMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    std::vector<ChosenColumn> chosen;
    std::unique_lock guard(x->mutex);
    for (const t_atom& id : Atoms(av, std::min(size_t(ac), size_t(ZanMaxDimensions))))
        chosen.push_back({id, resolveColumn(x, id)});
    const auto isKnown = [](const ChosenColumn& column) { return isColumn(column.place); };
    // The track may have more columns than the data, if an update is still to come.
    const bool leavesNone = areBeyond(chosen, x->data.dimension) && areBeyond(chosen, countColumns(x));
    if (leavesNone || !std::ranges::all_of(chosen, isKnown)) {
        guard.unlock();
        return object_error(&x->object, "column out of range");
    }
    x->namedColumns.clear();
    x->numberedWeights.fill(chosen.empty() ? 1 : 0);
    for (const ChosenColumn& column : chosen) setWeight(x, column.id, 1);
    x->chosenColumns = std::move(chosen);
}

void setweightMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac != 2 || !knnAtom_isNumber(av[1]))
        return object_error(&x->object, "need 2 arguments: int/sym and number");
    {
        std::lock_guard guard(x->mutex);
        if (isColumn(resolveColumn(x, av[0]))) return setWeight(x, av[0], float(atom_getfloat(&av[1])));
    }
    object_error(&x->object, "column out of range");
}

void setWeightsAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    if (ac < 1) return;
    const Atoms weights(av, size_t(ac));
    if (!std::ranges::all_of(weights, knnAtom_isNumber))
        return object_error(&x->object, "weights takes numbers, one a column: see setweight for names");
    std::lock_guard guard(x->mutex);
    for (size_t c = 0; c < x->numberedWeights.size(); c++) x->numberedWeights[c] = valueAt(weights, c);
    x->namedColumns.clear();
}

t_max_err getWeightsAttribute(TavoKnn* x, void*, long* ac, t_atom** av)
{
    t_atom atoms[ZanMaxDimensions];
    size_t count = 0; // up to the last weight that isn't 0
    std::lock_guard guard(x->mutex);
    const KnnVector weights = weightsOf(*x);
    for (size_t c = 0; c < weights.size(); c++) {
        atom_setfloat(&atoms[c], weights[c]);
        if (weights[c] != 0) count = c + 1;
    }
    return maxAttribute_answer(ac, av, {atoms, count});
}
