// The container, track and buffers that the object searches, and updating its data set after they have
// changed.
//
// Every change only sets a queue element, so that many changes in a row cause a single update.

#include "knn/object.h"

#include <algorithm>
#include <span>
#include <utility>

namespace {

/** Makes `data` the object's data set. The old one is left in `data`, so that the caller frees it after
    releasing the mutex. */
void install(TavoKnn* x, KnnDataSet& data)
{
    std::swap(x->data, data);
    x->dataUpdate = x->updates;
    x->errorReported = false;
    resolveColumns(x);
}

/** Uses the container to which the main library has set `reference`. */
void adoptReference(TavoKnn* x)
{
    KnnDataSet none = knnDataSet_collect(nullptr, -1, {});
    std::lock_guard guard(x->mutex);
    x->container = x->reference;
    if (x->reference) return;
    x->updates++;
    install(x, none);
}

t_symbol* nameOf(TavoKnn* x)
{
    std::lock_guard guard(x->mutex);
    return x->containerName;
}

void resolveTrack(TavoKnn* x)
{
    if (knnAtom_isNumber(x->trackId)) {
        const int number = knnAtom_getInt(x->trackId);
        x->trackIndex = number <= tavo_getNumTracks(x->container) ? number - 1 : -1;
    } else if (x->trackId.a_type == A_SYM) {
        x->trackIndex = tavo_getTrackIndex(x->container, x->trackId.a_w.w_sym);
    }
}

/** Sets which buffers are searched: with `namedCount` those with the given numbers, else all others. The
    number 0 means all buffers. */
void chooseBuffers(TavoKnn* x, const char* message, bool namedCount, std::span<const t_atom> numbers)
{
    if (!std::ranges::all_of(numbers, knnAtom_isNumber))
        return object_error(&x->object, "invalid argument for %s method", message);
    IncludedBuffers chosen = {.byDefault = !namedCount, .exceptions = {}};
    for (const t_atom& atom : numbers) {
        const int number = knnAtom_getInt(atom);
        if (number > 0) chosen.exceptions.insert(number - 1);
        if (number != 0) continue;
        chosen = {.byDefault = namedCount, .exceptions = {}};
        break;
    }
    std::lock_guard guard(x->mutex);
    x->included = std::move(chosen);
    qelem_front(x->updateQueue);
}

/** Collects the tracks and indexes their frames. With `mayKeep`, a data set that is up to date stays. */
void update(TavoKnn* x, bool mayKeep)
{
    qelem_unset(x->updateQueue);
    KnnDataSet data;
    uint64_t number;
    {
        std::lock_guard guard(x->mutex);
        resolveTrack(x);
        data = knnDataSet_collect(x->container, x->trackIndex, x->included);
        const bool isLatest = x->dataUpdate == x->updates; // no other thread is just making a newer one
        if (mayKeep && isLatest && x->data.isStillRightFor(data)) return resolveColumns(x);
        number = ++x->updates;
    }
    knnDataSet_index(data, &x->object);
    std::lock_guard guard(x->mutex);
    if (number == x->updates) install(x, data);
}

}

int knnAtom_getInt(const t_atom& atom)
{
    constexpr double limit = INT32_MAX - 1;
    const double number = atom_getfloat(&atom);
    return number == number ? int(std::clamp(number, -limit, limit)) : 0;
}

int resolveColumn(TavoKnn* x, const t_atom& id)
{
    if (knnAtom_isNumber(id)) return knnAtom_getInt(id);
    if (id.a_type != A_SYM) return -1;
    resolveTrack(x); // which may have been chosen just now
    return tavo_getTrackMxColIndex(x->container, x->trackIndex, id.a_w.w_sym);
}

int countColumns(TavoKnn* x)
{
    resolveTrack(x);
    return knnDataSet_collect(x->container, x->trackIndex, x->included).dimension;
}

void setContainerNameAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    if (ac < 1 || av->a_type != A_SYM) return;
    t_symbol* name = av->a_w.w_sym;
    {
        std::lock_guard guard(x->mutex);
        if (std::exchange(x->containerName, name) == name) return;
    }
    tavoRef_set(&x->reference, &x->object, name);
    adoptReference(x);
    qelem_front(x->updateQueue);
}

void setTrackIdAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    std::lock_guard guard(x->mutex);
    x->trackId = ac > 0 ? *av : t_atom{};
    qelem_front(x->updateQueue);
}

void setActiveColumnAttribute(TavoKnn* x, long ac, const t_atom* av)
{
    const bool isValid = ac == 1 && (knnAtom_isNumber(*av) || av->a_type == A_SYM);
    if (!isValid) object_error(&x->object, "invalid argument for activecolumn");
    std::lock_guard guard(x->mutex);
    if (ac > 0) x->activeColumnId = *av;
    if (isValid) x->activeColumn = resolveColumn(x, *av);
}

// Called on any thread. The notification that a container is freed may also come for a container that the
// object has left: only the one for its present container counts.
t_max_err notifyMethod(TavoKnn* x, t_symbol*, t_symbol* message, void* sender, void* data)
{
    static t_symbol* const binding = gensym("globalsymbol_binding");
    static t_symbol* const unbinding = gensym("globalsymbol_unbinding");
    static t_symbol* const purged = gensym("TavoTrackPurged");

    const bool isOurs = sender && sender == x->container;
    if (message == binding || (message == unbinding && isOurs)) {
        tavoRef_connect(&x->reference, &x->object, message == binding ? nameOf(x) : nullptr);
        adoptReference(x);
    }
    if (!sender || sender != x->container || x->autoUpdate != 1) return MAX_ERR_NONE;
    const auto* place = static_cast<const TavoNotifiedPlace*>(data);
    if (message != purged || (place ? place->trackIndex : -1) == x->trackIndex) qelem_front(x->updateQueue);
    return MAX_ERR_NONE;
}

void includeMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    chooseBuffers(x, "include", true, {av, size_t(ac)});
}

void excludeMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    chooseBuffers(x, "exclude", false, {av, size_t(ac)});
}

void bufferindexMethod(TavoKnn* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac == 1)
        chooseBuffers(x, "bufferindex", true, {av, 1});
    else
        object_error(&x->object, "invalid argument for bufferindex method");
}

void followChange(TavoKnn* x)
{
    update(x, true);
}

void updateKdTree(TavoKnn* x)
{
    update(x, false);
}

void reportError(TavoKnn* x)
{
    std::unique_lock guard(x->mutex);
    const KnnError code = x->data.error;
    const t_atom track = x->trackId;
    const char* name = x->containerName->s_name;
    guard.unlock();

    t_object* speaker = &x->object;
    switch (code) {
    case KnnError::None:
    case KnnError::NoFrames: return;
    case KnnError::DifferentDimensions:
        return object_warn(speaker, "excluded tracks with different dimensions than the first track");
    case KnnError::IllegalValues:
        return object_error(speaker, "track data contains illegal values (NaN or Inf)");
    case KnnError::NoBuffers: return object_error(speaker, "no buffers included");
    case KnnError::NoTrack:
        if (knnAtom_isNumber(track))
            object_error(speaker, "cannot connect to track %d of Tavo container '%s'", knnAtom_getInt(track),
                         name);
        else if (track.a_type == A_SYM)
            object_error(speaker, "cannot connect to track '%s' of Tavo container '%s'",
                         track.a_w.w_sym->s_name, name);
        return;
    case KnnError::NoContainer:
        if (!*name) return object_error(speaker, "no Tavo container");
        return object_error(speaker, "cannot connect to Tavo container '%s'", name);
    }
}
