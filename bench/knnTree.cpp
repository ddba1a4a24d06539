// The kd-tree against nanoflann on the same million points: building, and finding k neighbours. The arguments
// are columns, clusters (0: evenly spread) and k. Our results are compared with a brute-force search first.

#include "bench/figures.h"
#include "tests/knn/bruteForce.h"

#include <nanoflann.hpp>

#include <memory>

namespace {

// Times two kd-trees on the same points, with one benchmark for each tree's build and one for its
// search. The measurements share a Scene, which holds the points, the targets and both finished
// trees, and which is replaced only when the columns or clusters change. Registration runs while
// static objects are set up and lists all measurements of one scene next to each other, so that
// the costly scene needn't be made again between them.
constexpr int numPoints = 1'000'000;

struct Points
{
    int ndim;
    std::vector<float> values;

    size_t kdtree_get_point_count() const { return numPoints; }
    // Values are stored point after point: with 3 columns, column 1 of point 2 is values[2 * 3 +
    // 1], the eighth float.
    float kdtree_get_pt(size_t i, size_t d) const { return values[i * ndim + d]; }
    // The answer false tells nanoflann to compute the bounding box from the points itself.
    bool kdtree_get_bbox(auto&) const { return false; }
};

using TheirTree = nanoflann::KDTreeSingleIndexAdaptor<nanoflann::L2_Adaptor<float, Points>, Points>;

zan_kdtree_t buildOurs(const Points& points)
{
    return zan_kdtree_build({{points.values.data(), numPoints, size_t(points.ndim)}}, points.ndim);
}

struct Scene
{
    // Members are initialised in the order of their declaration, so the points must stay above the
    // trees that are built from them. nanoflann keeps a reference to the points, so a Scene must
    // not be moved or copied. More than 8 columns get 32 targets instead of 4096.
    Scene(int ndim, int numClusters)
        : clusters(numClusters), points{ndim, makePoints(numPoints, ndim, clusters, 2)},
          targets(makePoints(ndim > 8 ? 32 : 4096, ndim, clusters, 3)), sigma(ndim, 1),
          ours(buildOurs(points)), theirs(ndim, points)
    {}

    int clusters;
    Points points;
    std::vector<float> targets, sigma;
    zan_kdtree_t ours;
    TheirTree theirs;
};

/** Made once for all measurements that follow each other with it. */
const Scene& sceneOf(const benchmark::State& state)
{
    static std::unique_ptr<Scene> scene;
    const int ndim = int(state.range(0)), clusters = int(state.range(1));
    // The new scene is complete before the old one is freed, so both are in memory for a moment.
    // References to the old one end here, which is why every measurement asks for the scene anew.
    if (!scene || scene->points.ndim != ndim || scene->clusters != clusters)
        scene = std::make_unique<Scene>(ndim, clusters);
    return *scene;
}

void build(benchmark::State& state)
{
    const Points& points = sceneOf(state).points;
    for (auto _ : state) benchmark::DoNotOptimize(buildOurs(points));
}

void buildNanoflann(benchmark::State& state)
{
    const Points& points = sceneOf(state).points;
    // The constructor already builds the index. The tree is destroyed within the loop, so freeing
    // it is timed too.
    for (auto _ : state) TheirTree tree(points.ndim, points);
}

void forAllTargets(benchmark::State& state, const Scene& scene, auto search)
{
    const int ndim = scene.points.ndim;
    // One pass counts as one iteration per target, 4096 with 3 columns, so the reported time is
    // that of a single search.
    while (state.KeepRunningBatch(scene.targets.size() / ndim))
        for (size_t i = 0; i < scene.targets.size(); i += ndim)
            benchmark::DoNotOptimize(search(&scene.targets[i]));
}

void query(benchmark::State& state)
{
    const Scene& scene = sceneOf(state);
    std::vector<zan_kdtree_index> found(state.range(2));
    std::vector<float> distances(found.size());
    // The timer starts with the first KeepRunningBatch, so this check isn't part of the result. A
    // wrong answer ends the benchmark before anything is timed.
    if (!agreesWithBruteForce(scene.ours, {scene.targets.data(), scene.sigma.data()}, found.size()))
        return state.SkipWithError("not the nearest");
    forAllTargets(state, scene, [&](const float* target) {
        return zan_kdtree_search_knn(scene.ours, {target, scene.sigma.data()}, found, distances);
    });
}

void queryNanoflann(benchmark::State& state)
{
    const Scene& scene = sceneOf(state);
    std::vector<uint32_t> found(state.range(2));
    std::vector<float> distances(found.size());
    forAllTargets(state, scene, [&](const float* target) {
        return scene.theirs.knnSearch(target, found.size(), found.data(), distances.data());
    });
}

const bool registered = [] {
    for (const int ndim : {3, 8, 20})
        for (const int clusters : {0, 100}) {
            const auto add = [=](const char* name, void (*measure)(benchmark::State&), int k) {
                benchmark::RegisterBenchmark(name, measure)->Args({ndim, clusters, k});
            };
            // Building doesn't read the third argument, so k is 0.
            add("build", build, 0);
            add("buildNanoflann", buildNanoflann, 0);
            for (const int k : {1, 10, 100}) {
                add("query", query, k);
                add("queryNanoflann", queryNanoflann, k);
            }
        }
    return true;
}();

// For example, "query/3/0/10" is set against "queryNanoflann/3/0/10", which has the same
// arguments.
const Baselines baselines = {{"(build|query)/(.*)", "$1Nanoflann/$2"}};

}
