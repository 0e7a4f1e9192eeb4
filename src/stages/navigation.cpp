/*
 * Finds ways over a graph of nodes that lies in the stage's file. StgNav_Init allocates the state
 * and looks the graph up, and StgNav_Rebind looks it up again when another stage is ready.
 * StgNav_FindPath picks the nearest node to either end, searches from one to the other and writes
 * the places from the goal backwards. The search works in the lists of gStgNav, so the entries it
 * returns hold only until the next search.
 */
#include "stages/navigation.h"

#include "core/ref.h"
#include "stages/file/binding.h"
#include "stages/stage.h"
#include "sys/files/binder.h"
#include "sys/heap.h"
#include "sys/math/vector.h"

#include <algorithm>

struct StgNavNode {
    static constexpr i32 kLinks = 8;
    static constexpr u32 kClosed = 1, kCovered = 2; // by an object that may break

    Vec4 position;
    u32 flags;
    i32 object; // that covers it, -1 for none
    u32 unused24[2];
    i16 links[kLinks]; // -1 for none
};
static_assert(sizeof(StgNavNode) == 48);

struct StgNavGraph {
    i32 version;
    i32 count;
    u32 unused8;
    Ref<StgNavNode> unused12;
    StgNavNode nodes[];
};
// The nodes follow the header directly, and isSound starts its list at this size.
static_assert(sizeof(StgNavGraph) == 16);

// Places that a search has come to, with the step before.
struct StgNavEntry {
    i32 node;
    Ref<StgNavEntry> parent;
    i32 cost;
};

// Enough for both lists, because a node is opened only when neither list has it yet, and isSound
// checks the graph's count against the same number.
constexpr i32 kMostNodes = 256;

struct StgNav {
    Ref<StgNavGraph> graph; // null for a stage without one
    StgNavEntry open[kMostNodes];
    StgNavEntry closed[kMostNodes];
};

static Ref<StgNav> gStgNav;

static bool isSound(const StgNavGraph *graph)
{
    Binder file(graph);
    file.check(graph->count <= kMostNodes);
    // Adding one lets the -1 of an unused link pass: with 10 nodes, links from -1 to 9 are checked
    // as 0 to 10 against 11.
    for (const StgNavNode &node : file.list<StgNavNode>(sizeof *graph, graph->count))
        for (const i16 link : node.links)
            file.check(link + 1, graph->count + 1);
    return file.isSound();
}

static StgNavGraph *findGraph()
{
    constexpr i32 kMember = 16, kVersion = 1;
    auto *graph = reinterpret_cast<StgNavGraph *>(StgFile_GetMember(kMember));
    // Another version counts as no graph at all, without a word to File_LeaveOut.
    if (!graph || graph->version != kVersion)
        return nullptr;
    if (isSound(graph))
        return graph;
    File_LeaveOut(graph, "its plan of the ways");
    return nullptr;
}

// Null before StgNav_Init and while no stage is ready, so callers need to test nothing else before
// they use the graph.
static StgNavGraph *getGraph()
{
    return gStgNav && BtlStage_IsReady() ? gStgNav->graph.get() : nullptr;
}

void StgNav_Init()
{
    // A second call changes nothing, not even the graph; a new stage needs StgNav_Rebind.
    if (gStgNav)
        return;
    gStgNav = Heap_New<StgNav>();
    gStgNav->graph = findGraph();
}

void StgNav_Term()
{
    Heap_Free(gStgNav);
    gStgNav = nullptr;
}

void StgNav_Rebind()
{
    if (!gStgNav || !BtlStage_IsReady())
        return;
    StgNavGraph *graph = gStgNav->graph = findGraph();
    for (i32 i = 0; graph && i < graph->count; i++) {
        if (graph->nodes[i].object != -1)
            graph->nodes[i].flags |= StgNavNode::kCovered;
    }
}

void StgNav_UnblockObj(i32 object)
{
    StgNavGraph *graph = getGraph();
    // An object of -1 uncovers every node at once.
    for (i32 i = 0; graph && i < graph->count; i++) {
        if (object == -1 || graph->nodes[i].object == object)
            graph->nodes[i].flags &= ~StgNavNode::kCovered;
    }
}

static i32 findNearest(const StgNavGraph &graph, const Vec4 &point)
{
    // Also the furthest that a node may be away; when none is this near, the answer is -1. Between
    // nodes at equal distance the later one wins.
    Real best = 10000.0_r;
    i32 nearest = -1;
    for (i32 i = 0; i < graph.count; i++) {
        const StgNavNode &node = graph.nodes[i];
        const Real distance = Vec3_Dist(&point, &node.position);
        if (node.flags & StgNavNode::kClosed || distance > best)
            continue;
        best = distance;
        nearest = i;
    }
    return nearest;
}

// By cost, the highest first. Its order among equals decides which of several short ways is taken.
static void StgNav_SortEntries(i32 first, i32 last, StgNavEntry *entries)
{
    // The middle entry serves as pivot: dearer entries gather behind it, then it moves between the
    // two parts. The left part is sorted by recursion, the right one by the loop. Costs 1, 2, 3
    // become 3, 2, 1 in one round.
    while (first < last) {
        std::swap(entries[first], entries[(first + last) / 2]);
        i32 middle = first;
        for (i32 i = first + 1; i <= last; i++) {
            if (entries[i].cost > entries[first].cost)
                std::swap(entries[++middle], entries[i]);
        }
        std::swap(entries[first], entries[middle]);
        StgNav_SortEntries(first, middle - 1, entries);
        first = middle + 1;
    }
}

static bool contains(const StgNavEntry *entries, i32 count, i32 node)
{
    return std::any_of(entries, entries + count, [=](const StgNavEntry &entry) { return entry.node == node; });
}

// The entry of the goal, or null when nothing leads there.
static const StgNavEntry *search(const StgNavGraph &graph, i32 start, i32 goal)
{
    StgNavEntry *open = gStgNav->open, *closed = gStgNav->closed;
    open[0] = {start, nullptr, 0};
    i32 closedCount = 0;
    for (i32 openCount = 1; openCount > 0;) {
        // Parents point into the closed list because its entries stay in place, while sorting
        // moves those of the open one. The last open entry is taken, which is the cheapest.
        StgNavEntry *current = &closed[closedCount++];
        *current = open[--openCount];
        if (current->node == goal)
            return current;
        const StgNavNode &node = graph.nodes[current->node];
        if (!(node.flags & StgNavNode::kClosed)) {
            for (const i16 link : node.links) {
                // Each link costs 1 whatever its length, so the way found has the fewest steps and
                // not necessarily the shortest distance.
                if (link >= 0 && !contains(closed, closedCount, link) && !contains(open, openCount, link))
                    open[openCount++] = {link, current, current->cost + 1};
            }
        }
        StgNav_SortEntries(0, openCount - 1, open);
    }
    return nullptr;
}

void StgNav_FindPath(const Vec4 *from, const Vec4 *to, StgNavPath *path)
{
    path->count = 0;
    const StgNavGraph *graph = getGraph();
    if (!graph)
        return;
    const i32 start = findNearest(*graph, *from), goal = findNearest(*graph, *to);
    const StgNavEntry *entry = start >= 0 && goal >= 0 ? search(*graph, start, goal) : nullptr;
    if (!entry)
        return;
    // The exact target comes first, then up to 15 nodes from the goal's towards the start's. A
    // longer way loses the nodes nearest to the start.
    path->points[path->count++] = *to;
    for (; entry && path->count < StgNavPath::kMost; entry = entry->parent)
        path->points[path->count++] = graph->nodes[entry->node].position;
}
