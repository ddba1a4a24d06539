// Buffers, compared with plain vectors that go through the same random changes.

#include "core/container/buffers.h"

#include "core/container/info.h"
#include "core/container/tracks.h"
#include "tests/core/containerFixture.h"

#include <algorithm>
#include <random>

namespace {

/** What a container should hold: for each buffer its name, a number in its info and its tracks' first
    values. */
struct Model
{
    // The tracks vector runs parallel to Model::tracks, so whatever inserts, moves or removes a
    // track name has to do the same in each buffer.
    struct Buffer
    {
        t_symbol* name = nullptr;
        int info = 0;
        std::vector<float> tracks; // 0 for an empty track
    };
    // The inner braces make one default buffer, matching a fresh container, which has one unnamed
    // buffer and no tracks.
    std::vector<Buffer> buffers = {{}};
    std::vector<t_symbol*> tracks;
};

// Takes the item out before putting it back, so "to" is the place it ends up at: moving 0 to 2 in
// a b c gives b c a. Inserting first would shift the places when moving forwards.
template <typename Item>
void moveItem(std::vector<Item>& items, int from, int to)
{
    Item item = items[from];
    items.erase(items.begin() + from);
    items.insert(items.begin() + to, item);
}

// Compares through the container's public look-ups in both directions, from index to name and from
// name to index. The two counts come first because the loops below use the container's counts to
// index the model's vectors. A failed ASSERT leaves just this function, so a caller that loops has
// to ask for fatal failures itself.
void expectLike(const TavoContainer* container, const Model& model)
{
    expectWhole(container);
    ASSERT_EQ(container->numBuffers, int(model.buffers.size()));
    ASSERT_EQ(container->numTracks, int(model.tracks.size()));
    for (int t = 0; t < container->numTracks; t++) {
        ASSERT_EQ(tavoContainer_getTrackName(container, t), model.tracks[t]);
        // insertTrack() gives the first column the same name as the track, so column names that
        // were left behind by a move show up here.
        ASSERT_EQ(tavoContainer_getTrackMxColName(container, t, 0), model.tracks[t]);
        // A track without a name can't be looked up, and the answer for null is -1. For the others
        // the index is unambiguous because newName() repeats no name.
        ASSERT_EQ(tavoContainer_getTrackIndex(container, model.tracks[t]), model.tracks[t] ? t : -1);
    }
    for (int b = 0; b < container->numBuffers; b++) {
        const Model::Buffer& buffer = model.buffers[b];
        ASSERT_EQ(tavoContainer_getBufferName(container, b), buffer.name);
        ASSERT_EQ(tavoContainer_getBufferIndex(container, buffer.name), buffer.name ? b : -1);
        // Starts at 0 because the result of the look-up is not checked: a buffer without an entry
        // n leaves the 0, which is what the model holds for it.
        t_atom info = tavoAtom_fromLong(0);
        tavoContainer_getBufferInfo(container, gensym("n"), &info, b);
        ASSERT_EQ(atom_getlong(&info), buffer.info);
        for (int t = 0; t < container->numTracks; t++) {
            const Values values = valuesOf(tavoContainer_getTrack(container, b, t));
            // An empty track counts as 0. That can't be mistaken for a real value, as those come
            // from ++count and begin at 1 or above.
            ASSERT_EQ(values.empty() ? 0 : values[0], buffer.tracks[t]);
        }
    }
}

/** Changes a container and its model in the same way, at random. */
class Changer
{
public:
    Changer(TavoContainer* container, Model& model) : container(container), model(model) {}

    // Draws one of nine cases, two of which insert a track. The conditions keep any() from being
    // called with 0 and keep the model within what it can imitate.
    void change()
    {
        const int buffers = int(model.buffers.size()), tracks = int(model.tracks.size());
        switch (any(9)) {
        // One more than the number of buffers, since the place behind the last one is a valid
        // place to insert.
        case 0: insertBuffer(any(buffers + 1)); break;
        case 1: moveBuffer(any(buffers), any(buffers)); break;
        case 2:
            // The last buffer stays, because a container that loses it gets an empty one instead,
            // while the model would be left with none.
            if (buffers > 1) removeBuffer(any(buffers));
            break;
        case 3: resize(1 + any(6)); break;
        case 4:
        case 5: insertTrack(any(buffers), any(tracks + 1)); break;
        case 6:
            if (tracks > 0) moveTrack(any(tracks), any(tracks));
            break;
        case 7:
            // With three tracks or more and at most two removed, at least one is left.
            if (tracks > 2) removeTracks(any(tracks), 1 + any(2));
            break;
        case 8:
            if (tracks > 0) copyBuffer(any(buffers), any(buffers));
            break;
        }
    }

private:
    // A number from 0 to n - 1. n must be above 0, as a remainder by 0 is undefined.
    int any(int n) { return int(random() % unsigned(n)); }
    // Two times out of three a name that was not used before, otherwise null, so that unnamed
    // items are mixed in.
    t_symbol* newName() { return any(3) ? gensym(std::to_string(++count).c_str()) : nullptr; }

    void insertBuffer(int index)
    {
        // Braces evaluate from left to right, so the name is drawn before the info number. The new
        // buffer gets a 0 for each track there is, as its tracks are empty.
        const Model::Buffer buffer = {newName(), ++count, std::vector<float>(model.tracks.size())};
        // The last argument is drawn at random because it must make no difference to anything
        // expectLike() compares.
        ASSERT_EQ(tavoContainer_insertBuffer(container, index, buffer.name, any(2)), index);
        const t_atom info = tavoAtom_fromLong(buffer.info);
        tavoContainer_setBufferInfo(container, index, gensym("n"), &info);
        model.buffers.insert(model.buffers.begin() + index, buffer);
    }

    void moveBuffer(int from, int to)
    {
        // Answers with the old place, whereas tavoContainer_moveTrack() answers with the new one.
        ASSERT_EQ(tavoContainer_moveBuffer(container, from, to), from);
        moveItem(model.buffers, from, to);
    }

    void removeBuffer(int index)
    {
        ASSERT_EQ(tavoContainer_removeBuffer(container, index), index);
        model.buffers.erase(model.buffers.begin() + index);
    }

    // Shrinking cuts buffers off at the end. Growing adds unnamed ones without info, whose tracks
    // are empty.
    void resize(int n)
    {
        ASSERT_EQ(tavoContainer_setNumBuffers(container, n), n);
        model.buffers.resize(n, {nullptr, 0, std::vector<float>(model.tracks.size())});
    }

    // Only the tracks are taken over; the target keeps its name and info. Both indices may be the
    // same, which changes nothing.
    void copyBuffer(int from, int to)
    {
        ASSERT_EQ(tavoContainer_copyBuffer(container, from, to), from);
        model.buffers[to].tracks = model.buffers[from].tracks;
    }

    // The value goes into one buffer, but the others get an empty track at the same place, since
    // the tracks are common to the whole container.
    void insertTrack(int buffer, int index)
    {
        t_symbol* name = newName();
        const float value = float(++count);
        ASSERT_EQ(tavoContainer_insertTrack(container, buffer, index, makeTrack({value}), name), index);
        tavoContainer_setTrackMxColNames(container, index, &name, 1);
        model.tracks.insert(model.tracks.begin() + index, name);
        for (Model::Buffer& b : model.buffers) b.tracks.insert(b.tracks.begin() + index, 0.f);
        model.buffers[buffer].tracks[index] = value;
    }

    void moveTrack(int from, int to)
    {
        ASSERT_EQ(tavoContainer_moveTrack(container, from, to), to);
        moveItem(model.tracks, from, to);
        for (Model::Buffer& b : model.buffers) moveItem(b.tracks, from, to);
    }

    void removeTracks(int index, int n)
    {
        ASSERT_EQ(tavoContainer_removeTracks(container, index, n), index);
        // Works for symbols and floats alike. The end is cut to the size as the container does it:
        // index 2 and n 2 with three tracks remove one.
        const auto remove = [=](auto& items) {
            items.erase(items.begin() + index, items.begin() + std::min(index + n, int(items.size())));
        };
        remove(model.tracks);
        for (Model::Buffer& b : model.buffers) remove(b.tracks);
    }

    TavoContainer* container;
    // A reference, so the changes reach the model of the test. It and the container have to
    // outlive the changer.
    Model& model;
    // A fixed seed, so a failing run can be repeated.
    std::mt19937 random{7};
    // Shared by names, info and track values. No number is handed out twice, so a mix-up of two
    // buffers or tracks can't go unnoticed.
    int count = 0;
};

}

// Whatever is added, moved, copied and removed, names, info, column names and tracks stay together.
TEST(ContainerBuffers, staysWholeUnderEveryChange)
{
    ContainerPtr container = makeContainer();
    Model model;
    Changer changer(container.get(), model);
    // The ASSERTs in the helpers return from the helpers alone. Without this condition the loop
    // would go on with a container and a model that no longer agree.
    for (int i = 0; i < 3000 && !testing::Test::HasFatalFailure(); i++) {
        changer.change();
        expectLike(container.get(), model);
    }
    EXPECT_GT(container->slotCapacity, 0);
}

TEST(ContainerBuffers, newBuffersHaveEmptyTracksOfTheSameCapacity)
{
    ContainerPtr container = makeContainer();
    // The 50 is the capacity, far more than the two frames need, so it can be told apart from a
    // size.
    tavoContainer_addTrack(container.get(), 0, makeTrack({1, 2}, {}, -1, 50), nullptr);
    EXPECT_EQ(tavoContainer_setNumBuffers(container.get(), 3), 3);
    const TavoTrack* track = tavoContainer_getTrack(container.get(), 2, 0);
    EXPECT_EQ(track->capacity, 50);
    EXPECT_EQ(track->size, 0);
    // Index -1 appends, here as buffer 3. With 1 as the last argument the new track has a capacity
    // of 256 instead of taking over the 50.
    EXPECT_EQ(tavoContainer_insertBuffer(container.get(), -1, nullptr, 1), 3);
    EXPECT_EQ(tavoContainer_getTrack(container.get(), 3, 0)->capacity, 256);
}

TEST(ContainerBuffers, withoutBuffersThereIsAnEmptyOne)
{
    for (const bool remove : {false, true}) {
        ContainerPtr container = makeContainer();
        tavoContainer_setBufferName(container.get(), 0, gensym("x"));
        tavoContainer_addTrack(container.get(), 0, makeTrack({1}), nullptr);
        const t_atom value = tavoAtom_fromLong(1);
        tavoContainer_setBufferInfo(container.get(), 0, gensym("n"), &value);
        // Removing answers with the index of the removed buffer, tavoContainer_setNumBuffers()
        // with the number there is afterwards: 1, though 0 was asked for.
        if (remove)
            EXPECT_EQ(tavoContainer_removeBuffer(container.get(), 0), 0);
        else
            EXPECT_EQ(tavoContainer_setNumBuffers(container.get(), 0), 1);
        // A default Model has one buffer without name, info or tracks, so the track list has to be
        // gone as well as the buffer's content.
        expectLike(container.get(), Model());
    }
}

TEST(ContainerBuffers, storageGrowsInSteps)
{
    ContainerPtr container = makeContainer();
    // 3 times 100 are 300 slots, rounded up to 2 * 256 = 512. Then 3 times 200 are 600, which
    // gives 3 * 256 = 768 and not a doubled 1024.
    EXPECT_EQ(tavoContainer_reserve(container.get(), 3, 100), 1);
    EXPECT_EQ(container->slotCapacity, 512);
    EXPECT_EQ(tavoContainer_reserve(container.get(), 3, 200), 1);
    EXPECT_EQ(container->slotCapacity, 768);
    // The product is 2 to the power of 40, too much for an int, and must be refused rather than
    // wrap around to a small size.
    EXPECT_EQ(tavoContainer_reserve(container.get(), 1 << 20, 1 << 20), 0);
}

TEST(ContainerBuffers, importersReuseAFreshBuffer)
{
    ContainerPtr container = makeContainer();
    EXPECT_EQ(tavoContainer_appendBufferUnlessEmpty(container.get()), 0);
    tavoContainer_addTrack(container.get(), 0, makeTrack({1}), gensym("a"));
    // Buffer 0 has nothing in a track b yet, so it can take one. Its track a is filled, so the
    // next call for a has to append buffer 1.
    EXPECT_EQ(tavoContainer_appendBufferForTrack(container.get(), gensym("b")), 0);
    EXPECT_EQ(tavoContainer_appendBufferForTrack(container.get(), gensym("a")), 1);
    // Buffer 1 was appended and not filled, yet it isn't reused, because the container as a whole
    // is no longer empty.
    EXPECT_EQ(tavoContainer_appendBufferUnlessEmpty(container.get()), 2);
}

TEST(ContainerBuffers, whatMemoryRefusesIsReported)
{
    if (!canLimitMemory) GTEST_SKIP();
    ContainerPtr container = makeContainer();
    tavoContainer_addTrack(container.get(), 0, makeTrack({1}), nullptr);
    // A new buffer takes over the capacity of its neighbour's tracks, so this one needs room for
    // 32 << 20 frames. The small track before it can still be had, which leaves a half-made buffer
    // to be undone.
    tavoContainer_addTrack(container.get(), 0, makeTrack({1}, {}, -1, 32 << 20), nullptr);
    // Set after the container is built, as the big track above needs its memory. It ends with the
    // scope, before the container is freed.
    MemoryLimit limit(16);
    EXPECT_EQ(tavoContainer_addBuffer(container.get(), gensym("x")), -1);
    EXPECT_EQ(tavoContainer_insertBuffer(container.get(), 0, gensym("x"), 0), -1);
    EXPECT_EQ(tavoContainer_setNumBuffers(container.get(), 2), 1);
    // The refused name must not stay behind in the look-up, or x would lead to a buffer that
    // doesn't exist.
    EXPECT_EQ(tavoContainer_getBufferIndex(container.get(), gensym("x")), -1);
    expectWhole(container.get());
}
