// buffer~ and polybuffer~.
//
// The samples of a buffer~ stay in place while anybody has them locked. A change of their size waits for the
// locks of other threads, and is refused when the thread that asks for it holds some itself. A polybuffer~ is
// a row of buffer~ objects named NAME.1, NAME.2 and so on, which are found like any others.

#include <algorithm>
#include <cmath>
#include <exception>
#include <memory>
#include <string>

#include "work.h"

using namespace host;

namespace {

// Implements the buffer~ and polybuffer~ classes and the functions through which other objects
// reach the samples. Each change of size prepares a new vector first and ends in `setSamples`,
// which swaps it in while `locks` holds `resizing`; readers are counted in the same number by
// `buffer_locksamples`. Frames, channels and rate are atomics, so the getters read them without a
// lock. Changes are announced through `buffer_setdirty`, after the samples are released. A
// polybuffer~ makes its members as ordinary buffer~ objects and gives them their size through the
// same `resize`.
constexpr long resizing = -1;

struct Content
{
    t_symbol* name = nullptr;
    std::vector<float> samples;
    // 0 means free, 3 means three readers, and `resizing` (-1) shuts out everybody else.
    std::atomic<long> locks = 0; // how many there are, or `resizing`
    std::atomic<long> frames = 0, channels = 1;
    std::atomic<double> sampleRate = sys_getsr();
    std::atomic<Time> modified = now();
};

struct Buffer
{
    // Has to stay the first member: `contentOf` and the messages cast between the object and the
    // whole struct.
    t_object header;
    Content content;
};

struct PolyBuffer
{
    t_object header;
    t_symbol* name;
    // Owned: freed together with the polybuffer~.
    std::vector<t_object*> members;
};

t_class* bufferClass();
t_class* polyBufferClass();

// Lets `lock` see that waiting could mean waiting for this very thread. As it counts locks on all
// buffers together, a resize of a buffer that others are reading is also refused when this thread
// only holds a different one.
thread_local int locksOfThisThread = 0; // on any buffer~

/** NULL when x is no buffer~. */
Content* contentOf(t_buffer_obj* x)
{
    static const t_symbol* const buffer = gensym("buffer~");
    // Symbols are unique, so comparing pointers is enough.
    return object_classname(x) == buffer ? &reinterpret_cast<Buffer*>(x)->content : nullptr;
}

/** Takes the samples for reading, or for putting others in their place. */
bool lock(Content& content, bool toResize)
{
    const Waits waits("the samples of a buffer~");
    // Each round reads the number anew and tries to replace exactly that value. If another thread
    // was faster, or the weak exchange fails for no reason, the next round decides again.
    for (;;) {
        long locks = content.locks;
        if (toResize ? locks == 0 : locks != resizing) {
            // With two readers present, a third turns 2 into 3; a resize only gets through from 0
            // to -1.
            if (content.locks.compare_exchange_weak(locks, toResize ? resizing : locks + 1)) return true;
        } else if (toResize ? locksOfThisThread > 0 : isAudioThread())
            return false;
        else
            std::this_thread::yield();
    }
}

// Messages of buffer~

/** Posts why a message fails, and returns its error code. */
t_max_err failed(void* x, const char* reason)
{
    object_error(static_cast<t_object*>(x), "%s", reason);
    return MAX_ERR_GENERIC;
}

// Expects `channels` to be at least 1 and the size to be a multiple of it. The samples are
// interleaved, so 200 floats in 2 channels make 100 frames.
t_max_err setSamples(Buffer* x, std::vector<float> samples, long channels)
{
    Content& content = x->content;
    if (!lock(content, true)) return failed(x, "can't change its size while its samples are in use");
    // Only swaps, so the samples are held briefly; the old ones are freed with the parameter on
    // return.
    content.samples.swap(samples);
    content.channels = channels;
    content.frames = static_cast<long>(content.samples.size()) / channels;
    // Has to come before the notification: a listener that locks the samples on this thread would
    // otherwise wait forever.
    content.locks = 0;
    return buffer_setdirty(&x->header);
}

/** Silence of that size. */
t_max_err resize(Buffer* x, t_atom_long frames, t_atom_long channels)
{
    size_t size;
    // The product is checked as well, since a wrapped one would allocate far too little. 0 frames
    // are allowed and leave a buffer without samples.
    if (frames < 0 || channels < 1 || __builtin_mul_overflow(frames, channels, &size))
        return failed(x, "invalid size");
    std::vector<float> samples;
    try {
        samples.resize(size);
    } catch (const std::exception&) {
        return failed(x, "out of memory");
    }
    return setSamples(x, std::move(samples), channels);
}

/** A number of frames, and one of channels, which may be missing. */
t_max_err buffer_sizeinsamps(Buffer* x, t_symbol*, long ac, t_atom* av, t_atom*)
{
    const t_atom_long channels = ac > 1 ? atom_getlong(av + 1) : 0;
    if (ac < 1 || !isNumber(*av)) return failed(x, "invalid size");
    // A missing number of channels, or a 0, keeps the present one.
    return resize(x, atom_getlong(av), channels ? channels : x->content.channels.load());
}

t_max_err buffer_sr(Buffer* x, t_symbol*, long ac, t_atom* av, t_atom*)
{
    const double rate = ac > 0 ? atom_getfloat(av) : 0;
    // Written this way round so that NaN is refused too.
    if (!(rate > 0)) return failed(x, "invalid sample rate");
    x->content.sampleRate = rate;
    return buffer_setdirty(&x->header);
}

/** Keeps what lies between two times in ms. */
void buffer_crop(Buffer* x, double start, double end)
{
    // Under this lock the frames and channels read below belong to these samples, because a resize
    // can't come in between. An empty buffer gives NULL and is left as it is.
    const float* samples = buffer_locksamples(&x->header);
    if (!samples) return;
    const long frames = x->content.frames, channels = x->content.channels;
    const auto frameAt = [&](double ms) {
        // At 44100 Hz, 10 ms become frame 441. Times outside the buffer end up at its start or
        // end.
        return std::clamp(std::round(ms * buffer_getmillisamplerate(&x->header)), 0.,
                          static_cast<double>(frames));
    };
    // If the end lies before the start, both are the same frame and nothing is kept.
    const long first = static_cast<long>(frameAt(start)),
               last = std::max(first, static_cast<long>(frameAt(end)));
    std::vector<float> kept(samples + first * channels, samples + last * channels);
    // `setSamples` would refuse to work while this thread still holds the lock, hence the copy.
    buffer_unlocksamples(&x->header);
    setSamples(x, std::move(kept), channels);
}

void buffer_dirty(Buffer* x)
{
    buffer_setdirty(&x->header);
}

/** Arguments: a name, a duration in ms, a number of channels. */
void* buffer_new(t_symbol*, long ac, t_atom* av)
{
    auto x = static_cast<Buffer*>(object_alloc(bufferClass()));
    // The object's memory comes without C++ construction, so the content is constructed here and
    // destroyed in `buffer_free`.
    Content& content = *std::construct_at(&x->content);
    // Comes before the name is bound, so whoever finds the buffer by name finds it with its size.
    // 500 ms at 44100 Hz make 22050 frames. If this fails, the object still exists, without
    // samples.
    if (ac > 1)
        resize(x, std::llround(atom_getfloat(av + 1) * 0.001 * sys_getsr()),
               ac > 2 ? atom_getlong(av + 2) : 1);
    // Without a name the buffer works but can't be found by one.
    if (ac < 1 || atom_getsym(av) == gensym("")) return x;
    content.name = atom_getsym(av);
    object_register(gensym("buffer~"), content.name, x);
    globalsymbol_bind(&x->header, content.name->s_name, 0);
    return x;
}

void buffer_free(Buffer* x)
{
    // Lets readers on other threads finish before the samples go away. The lock isn't given back,
    // as it disappears with the content.
    lock(x->content, true);
    std::destroy_at(&x->content);
}

// polybuffer~

/** One more member, with a number of frames and one of channels, which may be missing. */
t_max_err polybuffer_appendempty(PolyBuffer* x, t_symbol*, long ac, t_atom* av, t_atom*)
{
    if (ac < 1 || !isNumber(*av)) return failed(x, "invalid size");
    // Numbers start at 1: with two members in `drums`, the next is `drums.3`. A failed attempt
    // adds no member, so its number is used again.
    const std::string name = std::string(x->name->s_name) + "." + std::to_string(x->members.size() + 1);
    t_atom argument;
    atom_setsym(&argument, gensym(name.c_str()));
    auto member = static_cast<t_object*>(newinstance(gensym("buffer~"), 1, &argument));
    // Here a missing number means 1 channel, while an explicit 0 is refused by `resize`.
    const t_atom_long channels = ac > 1 ? atom_getlong(av + 1) : 1;
    const t_max_err err = resize(reinterpret_cast<Buffer*>(member), atom_getlong(av), channels);
    if (err)
        object_free(member);
    else
        x->members.push_back(member);
    return err;
}

void* polybuffer_new(t_symbol* name)
{
    auto x = static_cast<PolyBuffer*>(object_alloc(polyBufferClass()));
    // Like the content of a buffer~, the vector needs its constructor called by hand.
    std::construct_at(&x->members);
    x->name = name;
    globalsymbol_bind(&x->header, name->s_name, 0);
    return x;
}

void polybuffer_free(PolyBuffer* x)
{
    for (t_object* member : x->members) object_free(member);
    std::destroy_at(&x->members);
}

// The classes, made once

t_class* bufferClass()
{
    // The static makes the class on the first call, even if several threads arrive at once; later
    // calls, such as those in `buffer_new`, get the same one.
    static t_class* const made = [] {
        t_class* c = class_new("buffer~", asMethod(buffer_new), asMethod(buffer_free), sizeof(Buffer),
                               nullptr, A_GIMME, 0);
        class_addmethod(c, asMethod(buffer_sizeinsamps), "sizeinsamps", A_GIMMEBACK, 0);
        class_addmethod(c, asMethod(buffer_sr), "sr", A_GIMMEBACK, 0);
        class_addmethod(c, asMethod(buffer_crop), "crop", A_FLOAT, A_FLOAT, 0);
        class_addmethod(c, asMethod(buffer_dirty), "dirty", 0);
        class_register(gensym("box"), c);
        return c;
    }();
    return made;
}

t_class* polyBufferClass()
{
    static t_class* const made = [] {
        t_class* c = class_new("polybuffer~", asMethod(polybuffer_new), asMethod(polybuffer_free),
                               sizeof(PolyBuffer), nullptr, A_SYM, 0);
        class_addmethod(c, asMethod(polybuffer_appendempty), "appendempty", A_GIMMEBACK, 0);
        class_register(gensym("box"), c);
        return c;
    }();
    return made;
}

}

void host::registerBuffers()
{
    // Called for their effect only: the first call makes and registers the class.
    bufferClass();
    polyBufferClass();
}

// The samples

float* buffer_locksamples(t_buffer_obj* buffer)
{
    Content* content = contentOf(buffer);
    if (!content || !lock(*content, false)) return nullptr;
    // Counted before the check for samples, so that the unlock below balances it.
    ++locksOfThisThread;
    // Only a pointer other than NULL comes with a lock, and only then must the caller unlock, on
    // the same thread.
    if (!content->samples.empty()) return content->samples.data();
    buffer_unlocksamples(buffer);
    return nullptr;
}

void buffer_unlocksamples(t_buffer_obj* buffer)
{
    Content* content = contentOf(buffer);
    if (!content) return;
    // Needs a matching lock. An extra unlock would take 0 to -1, which is `resizing`, and block
    // the buffer for everybody.
    --content->locks;
    --locksOfThisThread;
}

t_atom_long buffer_getchannelcount(t_buffer_obj* buffer)
{
    const Content* content = contentOf(buffer);
    return content ? content->channels.load() : 0;
}

t_atom_long buffer_getframecount(t_buffer_obj* buffer)
{
    const Content* content = contentOf(buffer);
    return content ? content->frames.load() : 0;
}

t_atom_float buffer_getsamplerate(t_buffer_obj* buffer)
{
    const Content* content = contentOf(buffer);
    return content ? content->sampleRate.load() : 0;
}

t_atom_float buffer_getmillisamplerate(t_buffer_obj* buffer)
{
    // Frames per ms: 44100 Hz give 44.1.
    return buffer_getsamplerate(buffer) * 0.001;
}

t_max_err buffer_getinfo(t_buffer_obj* buffer, t_buffer_info* info)
{
    const Content* content = contentOf(buffer);
    if (!content || !info) return MAX_ERR_INVALID_PTR;
    // The lock is given back at once, so the pointer in the info holds nothing in place; reading
    // through it takes a lock of the caller's own.
    float* samples = buffer_locksamples(buffer);
    if (samples) buffer_unlocksamples(buffer);
    const long frames = content->frames, channels = content->channels;
    *info = {.b_name = content->name ? content->name : gensym(""),
             .b_samples = samples,
             .b_frames = frames,
             .b_nchans = channels,
             .b_size = frames * channels,
             .b_sr = static_cast<float>(content->sampleRate),
             .b_modtime = static_cast<long>(inMilliseconds(content->modified))};
    return MAX_ERR_NONE;
}

t_max_err buffer_setdirty(t_buffer_obj* buffer)
{
    Content* content = contentOf(buffer);
    if (!content) return MAX_ERR_INVALID_PTR;
    // Set first, so that listeners already see the new time.
    content->modified = now();
    return object_notify(buffer, gensym("buffer_modified"), nullptr);
}
