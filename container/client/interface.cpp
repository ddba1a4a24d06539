// The table of the client methods, and the methods that don't change a container's buffers and tracks. Most
// are functions of the core. The table adds a test for NULL, a result where the core function has none, and
// in some cases a lock.

#include "container/client/interface.h"

#include "container/data/references.h"
#include "container/files/requests.h"
#include "container/messages/resampling.h"
#include "core/container/info.h"
#include "core/container/listeners.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <type_traits>

namespace {

/** The result type of a client method. Methods without a result answer an int32_t, which is 0. */
template <typename Result>
using Answer = std::conditional_t<std::is_void_v<Result>, int32_t, Result>;

// Function and Absent are given by checked, the other parameters are taken from the signature of
// the function. Only the first argument is tested for NULL; the rest are passed on as they come.
template <auto Function, int32_t Absent, typename Result, typename First, typename... Rest>
Answer<Result> callChecked(First* first, Rest... rest)
{
    // Three cases, because a pointer result cannot carry an error code, and a void call has no
    // value to choose. The comma makes the latter answer 0 after the call, so that a client can
    // tell it from Absent.
    if constexpr (std::is_pointer_v<Result>)
        return first ? Function(first, rest...) : nullptr;
    else if constexpr (std::is_void_v<Result>)
        return first ? (Function(first, rest...), 0) : Absent;
    else
        return first ? Function(first, rest...) : Absent;
}

/** Makes a method of a function. When its first argument is NULL, it answers NULL or `Absent`. */
template <auto Function, int32_t Absent = TavoClientFailed>
method checked()
{
    // The lambda is called at once with the function, only to let the compiler take its signature
    // apart. For xGetTrackName, Result is t_symbol*, First is MaxTavo and Rest is a single
    // int32_t. The wrapper so gets exactly the argument types of the function, which matters
    // because the host calls it through an untyped pointer. A function whose first parameter is no
    // pointer does not compile here.
    return []<typename Result, typename First, typename... Rest>(Result (*)(First*, Rest...)) {
        return asMethod(&callChecked<Function, Absent, Result, First, Rest...>);
    }(Function);
}

/** Calls a function on the container of a data object, with the container locked for reading. */
template <auto Function, typename... Rest>
auto underReadLock(MaxTavo* data, Rest... rest)
{
    // The guard lasts until the result has been computed, but no longer. A pointer to something
    // that the container can give up must therefore be retained inside Function, as retainedTrack
    // does.
    TavoReadGuard guard(data->container.lock);
    return Function(&data->container, rest...);
}

int32_t xRefOwn(MaxTavo** slot, t_object* client, t_symbol** name)
{
    // Held over all three steps, since maxTavo_refOwnUnlocked relies on its caller for the lock,
    // and slot and attachment must change together.
    std::lock_guard lock(maxTavo_registryMutex());
    // Must come before the next call, which can put another object into the slot; the old one
    // could then no longer be reached to detach the client.
    if (*slot && client) object_detach_byptr(*slot, client);
    maxTavo_refOwnUnlocked(slot, nullptr, name, client, true, true);
    // The slot is read again, because it can now hold a different object from the one detached
    // above.
    if (*slot && client) object_attach_byptr(*slot, client);
    return 0;
}

void xEnableNotify(MaxTavo* data, int32_t flag)
{
    data->notifyEnabled = flag;
}

void xNotify(MaxTavo* data, int32_t buffer, int32_t trackIndex, int32_t event)
{
    // Clients pass the event last, the core takes it first.
    tavoContainer_notify(&data->container, event, buffer, trackIndex);
}

// Queries.

template <int32_t TavoContainer::*Field>
int32_t getCount(MaxTavo* data)
{
    // The count is right for the moment of the call. It can have changed by the time the client
    // uses it, so an index below it can still turn out to be missing.
    TavoReadGuard guard(data->container.lock);
    return data->container.*Field;
}

t_symbol* xGetTrackName(MaxTavo* data, int32_t trackIndex)
{
    // The symbol can be used after the lock is gone, because the host never frees symbols.
    return underReadLock<tavoContainer_getTrackName>(data, trackIndex);
}

int32_t xGetTrackIndex(MaxTavo* data, t_symbol* name)
{
    return underReadLock<tavoContainer_getTrackIndex>(data, name);
}

t_symbol* xGetTrackMxColName(MaxTavo* data, int32_t trackIndex, int32_t column)
{
    return underReadLock<tavoContainer_getTrackMxColName>(data, trackIndex, column);
}

int32_t xGetTrackMxColIndex(MaxTavo* data, int32_t trackIndex, t_symbol* name)
{
    const int32_t index = underReadLock<tavoContainer_getTrackMxColIndex>(data, trackIndex, name);
    // Turns every negative answer into the one code that clients know. The table gives the same
    // code for a NULL object.
    return index < 0 ? TavoClientMissing : index;
}

TavoTrack* retained(TavoTrack* track)
{
    // The reference is for the client, who has to give it back with xTrkRelease. NULL passes
    // through, so callers need no test of their own.
    if (track) tavoTrack_retain(track);
    return track;
}

TavoTrack* retainedTrack(const TavoContainer* container, int32_t buffer, int32_t trackIndex)
{
    // To be called with the container locked. If the track were retained only after unlocking,
    // another thread could remove and free it in between.
    return retained(tavoContainer_getTrack(container, buffer, trackIndex));
}

TavoTrack* xGetTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex)
{
    return underReadLock<retainedTrack>(data, buffer, trackIndex);
}

/** Real-time safe. */
TavoTrack* xTryTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex)
{
    // Gives up at once instead of waiting for a writer. NULL therefore means either a busy
    // container or a missing track, and the client cannot tell which.
    if (!tavoContainer_tryLockRead(&data->container)) return nullptr;
    TavoTrack* track = retainedTrack(&data->container, buffer, trackIndex);
    // The lock is released by hand, so there must be no return between the attempt above and this
    // line. The track has been retained by now.
    tavoContainer_unlock(&data->container);
    return track;
}

TavoTrack* xGetResampledTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, double rate)
{
    return maxTavo_getResampledTrack(data, buffer, trackIndex, rate, true);
}

// Tracks.

TavoTrack* xCreateTrackEmpty(MaxTavo*, int32_t capacity, int32_t cols, int32_t rows, int32_t extraType,
                             int32_t timeTagged, int32_t varRows)
{
    // A new track is in no container, so the reference taken here is what keeps it for the client.
    // The data object is not used, which is why the table enters this method without the test for
    // NULL.
    return retained(tavoTrack_new(capacity, rows, cols, extraType, timeTagged, varRows));
}

void xTrkListen(TavoTrack* track, void* owner, TavoTrackCallback callback)
{
    // One method serves both purposes: a callback adds a listener for the owner, NULL removes the
    // owner's listener.
    if (callback)
        tavoTrack_addListener(track, owner, callback);
    else
        tavoTrack_removeListener(track, owner);
}

// Files. When `*file` is NULL, a dialog asks the user, and the chosen file is written back.

template <auto Run>
int32_t request(MaxTavo* data, int32_t buffer, int32_t trackIndex, t_symbol** file, bool append = false)
{
    // The functions that run requests are shared with the messages of the box and expect their
    // arguments. A client has no atoms, so these are empty and carry only the context.
    const TavoContext context = {.data = data, .verbose = false};
    TavoArgs args(context, nullptr, 0, nullptr);
    TavoFileRequest request{
        .buffer = buffer, .trackIndex = trackIndex, .file = file ? *file : nullptr, .append = append};
    const int32_t status = Run(args, request);
    // Written back whatever the status is. A client that passes no slot at all also gets the
    // dialog, but does not learn which file was chosen.
    if (file) *file = request.file;
    return status;
}

int32_t xReadContainer(MaxTavo* data, t_symbol** file, int32_t append)
{
    // The indices -1 and -1 stand for the whole container; any append other than 0 counts as true.
    return request<maxTavo_readFile>(data, -1, -1, file, append);
}

int32_t xReadBuffer(MaxTavo* data, int32_t buffer, t_symbol** file)
{
    // Only the track is -1 here: the request is for one whole buffer. It never appends.
    return request<maxTavo_readFile>(data, buffer, -1, file);
}

int32_t xReadTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, t_symbol** file, int32_t append)
{
    return request<maxTavo_readFile>(data, buffer, trackIndex, file, append);
}

int32_t xWriteContainer(MaxTavo* data, t_symbol** file)
{
    return request<maxTavo_writeFile>(data, -1, -1, file);
}

int32_t xWriteBuffer(MaxTavo* data, int32_t buffer, t_symbol** file)
{
    return request<maxTavo_writeFile>(data, buffer, -1, file);
}

int32_t xWriteTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, t_symbol** file)
{
    return request<maxTavo_writeFile>(data, buffer, trackIndex, file);
}

// Buffers. Their info has a lock of its own. The container lock keeps the buffers from changing meanwhile.

t_buffer_obj* xGetBufferTilda(MaxTavo* data, int32_t buffer)
{
    // Goes to the array of audio buffers of the data object, not to the container, and takes no
    // container lock.
    return audioBufferArrayRef_getBuffer(&data->audioBuffers, buffer);
}

int32_t xGetBufferInfo(MaxTavo* data, t_symbol* key, t_atom* value, int32_t buffer)
{
    return underReadLock<tavoContainer_getBufferInfo>(data, key, value, buffer);
}

void xSetBufferInfo(MaxTavo* data, t_symbol* key, const t_atom* value, int32_t buffer)
{
    // The core wants the buffer before the key, the client passes it last.
    underReadLock<tavoContainer_setBufferInfo>(data, buffer, key, value);
}

void xSetBufferInfoAtIndex(MaxTavo* data, int32_t position, t_symbol* key, const t_atom* value,
                           int32_t buffer)
{
    // Here too the buffer moves from the last place to the one behind the container.
    underReadLock<tavoContainer_setBufferInfoAtIndex>(data, buffer, position, key, value);
}

}

void maxTavo_addClientMethods(t_class* c)
{
    // Each name goes with a function whose parameters clients must match exactly, as nothing
    // checks them at the call. The third template argument, where given, is the answer for a NULL
    // object: 0 for counts, for example, so that a loop over the tracks of no object simply ends.
    const std::pair<const char*, method> methods[] = {
        {"xRefOwn", checked<xRefOwn>()},
        {"xRefSet", asMethod(&maxTavo_refSet)},
        {"xRefConnect", asMethod(&maxTavo_refConnect)},
        {"xEnableNotify", checked<xEnableNotify>()},
        {"xNotify", checked<xNotify>()},
        {"xGetNumBuffers", checked<getCount<&TavoContainer::numBuffers>, 0>()},
        {"xGetNumTracks", checked<getCount<&TavoContainer::numTracks>, 0>()},
        {"xSetNumBuffers", checked<xSetNumBuffers>()},
        {"xClearContainer", checked<xClearContainer>()},
        {"xClearAllContainer", checked<xClearContainer>()}, // clearing leaves no track either
        {"xPreDefTrack", checked<xPreDefTrack>()},
        {"xReDefTrack", checked<xReDefTrack>()},
        {"xUnDefTrack", checked<xUnDefTrack>()},
        {"xAddTrackEmpty", checked<xAddTrackEmpty>()},
        {"xCreateTrackEmpty", asMethod(&xCreateTrackEmpty)},
        {"xReplaceTrack", checked<xReplaceTrack>()},
        {"xRemoveTrack", checked<xRemoveTrack>()},
        {"xCropTrack", checked<xCropTrack>()},
        {"xReadContainer", checked<xReadContainer>()},
        {"xReadBuffer", checked<xReadBuffer>()},
        {"xReadTrack", checked<xReadTrack>()},
        {"xWriteContainer", checked<xWriteContainer>()},
        {"xWriteBuffer", checked<xWriteBuffer>()},
        {"xWriteTrack", checked<xWriteTrack>()},
        {"xSetTrackName", checked<xSetTrackName>()},
        {"xGetTrackName", checked<xGetTrackName>()},
        {"xGetTrackIndex", checked<xGetTrackIndex>()},
        {"xSetTrackMxColNames", checked<xSetTrackMxColNames>()},
        {"xGetTrackMxColName", checked<xGetTrackMxColName>()},
        {"xGetTrackMxColIndex", checked<xGetTrackMxColIndex, TavoClientMissing>()},
        {"xGetResampledTrack", checked<xGetResampledTrack>()},
        {"xInsertTrack", checked<xInsertTrack>()},
        {"xAddTrack", checked<xAddTrack>()},
        {"xTryTrack", checked<xTryTrack>()},
        {"xGetTrack", checked<xGetTrack>()},
        {"xTrkListen", checked<xTrkListen>()},
        {"xTrkRelease", checked<tavoTrack_release>()},
        {"xTrkRetain", checked<tavoTrack_retain>()},
        {"xTrkClear", checked<tavoTrack_clear>()},
        {"xTrkInsert", checked<tavoTrack_insertFrames, 0>()},
        {"xTrkRemove", checked<tavoTrack_removeFrames, 0>()},
        {"xTrkSetInfo", checked<tavoTrack_setInfo>()},
        {"xTrkGetInfo", checked<tavoTrack_getInfo, 0>()},
        {"xTrkClearInfo", checked<tavoTrack_clearInfo>()},
        {"xTrkSetSampleRate", checked<tavoTrack_setSampleRate>()},
        {"xTrkSetSamplePeriod", checked<tavoTrack_setSamplePeriod>()},
        {"xTrkSetSampleOffset", checked<tavoTrack_setSampleOffset>()},
        {"xTrkSetEndTime", checked<tavoTrack_setEndTime>()},
        {"xTrkChanged", checked<tavoTrack_changed>()},
        {"xTrkGetChangedInfo", checked<tavoTrack_getChangedInfoKey>()},
        {"xExtraTypeRegister", checked<tavoType_add>()},
        {"xTrkGetUserData", checked<tavoTrack_getUserData>()},
        {"xGetBufferTilda", checked<xGetBufferTilda>()},
        {"xGetBufferInfo", checked<xGetBufferInfo, 0>()},
        {"xSetBufferInfo", checked<xSetBufferInfo>()},
        {"xSetBufferInfoAtIndex", checked<xSetBufferInfoAtIndex>()},
    };
    // A_CANT keeps the methods from being called by messages in a patcher, whose atoms would not
    // fit these parameters.
    for (const auto& [name, function] : methods) class_addmethod(c, function, name, A_CANT, 0);
}
