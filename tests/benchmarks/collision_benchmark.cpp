#include "sys/collision/mesh.h"

#include <benchmark/benchmark.h>

namespace {

// A flat stage of kSide x kSide polygons, each one wide, in a tree that halves the longer side.
constexpr i32 kSide = 64;

ColNode nodes[2 * kSide * kSide]; // below 4 GB, as all game data
i32 used;

i32 addNode(i32 x, i32 z, i32 width, i32 depth)
{
    const i32 index = used++;
    nodes[index] = {{{Real(x), 0.0_r, Real(z)}, {Real(x + width), 1.0_r, Real(z + depth)}}, z * kSide + x, -1};
    if (width > 1 && width >= depth) {
        nodes[index].left = addNode(x, z, width / 2, depth);
        nodes[index].right = addNode(x + width / 2, z, width - width / 2, depth);
    } else if (depth > 1) {
        nodes[index].left = addNode(x, z, width, depth / 2);
        nodes[index].right = addNode(x, z + depth / 2, width, depth - depth / 2);
    }
    return index;
}

// A fighter's surroundings: some thirty polygons.
void CollisionMesh_Walk(benchmark::State &state)
{
    used = 0;
    addNode(0, 0, kSide, kSide);
    ColMesh_SetBase(nodes);
    const ColMesh mesh = {kSide * kSide, {}, 0, 0, 0};
    const ColBox box = {{20.5_r, 0.0_r, 30.5_r}, {25.5_r, 1.0_r, 35.5_r}};
    u16 polygons[64];
    i32 count = 0;
    for (auto _ : state)
        count = ColMesh_CollectBox(64, polygons, &mesh, &box);
    state.counters["polygons"] = count;
}
BENCHMARK(CollisionMesh_Walk);

} // namespace
