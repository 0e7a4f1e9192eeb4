/*
 * Builds an object's swinging chains from its model's definition and moves them once per update.
 * BtlObj_InitChains has to come first: it clears the state, then walks the skeleton and links the
 * listed nodes, parents before children. BtlObj_UpdateChains steps the links in that order and
 * lets pushes fade afterwards. Movement, push and sway wait in the object's chain state, so they
 * must be set before the update that is to feel them.
 */
#include "objects/chains.h"

#include "objects/chains/swing.h"
#include "sys/files/file.h"
#include "sys/math/quaternion.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr u8 kUnused = 255;
constexpr Real kFirstChaos = 0.5_r;

// Position in the definition's list, or -1 for a node that doesn't swing.
template <std::size_t N>
i32 findSlot(const u8 (&nodes)[N], i32 node)
{
    // Unused entries hold 0, so without this bound node 0 would match one and swing.
    constexpr i32 kFirstNode = 71;
    const auto slot = std::ranges::find(nodes, node);
    return node < kFirstNode || slot == std::end(nodes) ? -1 : static_cast<i32>(slot - nodes);
}

// A chain's nodes follow one another in the skeleton, each below the one before.
template <class Link, std::size_t N, std::size_t Slots>
i32 build(const BtlObj *object, const u8 (&nodes)[Slots], Link (&links)[N])
{
    Link *last[N + 1] = {};
    i32 count = 0, depth = 0;
    for (ModelPart *part = object->parts; part; part = part->following()) {
        const i32 slot = findSlot(nodes, part->node);
        if (slot >= 0 && count < static_cast<i32>(N)) {
            Link *link = &links[count++];
            link->slot = static_cast<u8>(slot);
            link->node = static_cast<u8>(part->node);
            link->depth = static_cast<u8>(depth);
            link->parent = depth ? last[depth - 1] : nullptr;
            last[depth] = link;
            // With 0 pops the next link lies one deeper, with 1 it is a sibling. At depth 1 with 3
            // pops, 1 + 1 - 3 gives -1, which becomes 0 and begins a new chain.
            depth = std::max(depth + 1 - part->pops, 0);
        }
    }
    return count;
}

template <class Link, std::size_t N>
void clear(Link (&links)[N])
{
    for (Link &link : links) {
        link.slot = kUnused;
        Quat_SetIdentity(&link.rotation);
    }
}

template <class Link, std::size_t N>
void stepAll(BtlObj *object, Link (&links)[N], i32 count, void (*step)(BtlObj *, Link *, const Mtx *, Mtx *))
{
    // One matrix for each depth is enough: links come in skeleton order, so the entry at depth - 1
    // is still the parent's when a child reads it.
    Mtx frames[N] = {};
    for (i32 i = 0; i < count; i++) {
        Link *link = &links[i];
        const BtlObjNode *node = object->nodes[link->node];
        step(object, link, link->depth ? &frames[link->depth - 1] : &node->parent, &frames[link->depth]);
    }
}

void BtlObj_DecayPush(BtlObj *object)
{
    constexpr Real kRemains = Real::fromBits(0x3F599999);
    BtlObjChains *chains = &object->chains;
    // A push or sway added since the last update keeps both at full strength for this one.
    // Otherwise about 0.85 remains: 10, 8.5, 7.2.
    if (!chains->isPushed) {
        Vec4_Scale(&chains->push, &chains->push, kRemains);
        chains->sway *= kRemains;
    }
    chains->isPushed = 0;
}

} // namespace

void BtlObj_InitChains(BtlObj *object)
{
    BtlObjChains *chains = &object->chains;
    *chains = {};
    chains->chaos = kFirstChaos;
    clear(chains->free);
    clear(chains->hinged);
    for (ObjHingedChain &link : chains->hinged)
        Quat_SetIdentity(&link.parentRotation);
    const u8 *data = object->files.chains;
    if (!data)
        return;
    // Checked before any field is read; when it fails, both counts stay 0 and no link is stepped.
    if (File_GetRoom(data) < sizeof(ObjChainDefinition)) {
        File_LeaveOut(data, "the swing of hair and cloth");
        return;
    }
    const auto *definition = reinterpret_cast<const ObjChainDefinition *>(data);
    chains->freeCount = build(object, definition->freeNodes, chains->free);
    chains->hingedCount = build(object, definition->hingedNodes, chains->hinged);
}

void BtlObj_UpdateChains(BtlObj *object)
{
    BtlObjChains *chains = &object->chains;
    stepAll(object, chains->free, chains->freeCount, BObjChain_StepFree);
    stepAll(object, chains->hinged, chains->hingedCount, BObjChain_StepHinged);
    BtlObj_DecayPush(object);
}

void BtlObj_SetMoveVec(BtlObj *object, const Vec4 *movement)
{
    object->chains.move = *movement;
}

void BtlObj_AddPush(BtlObj *object, const Vec4 *push, Real limit)
{
    if (limit <= 0.0_r)
        return;
    BtlObjChains *chains = &object->chains;
    // Set even when the push is refused below, so one held at its limit doesn't fade.
    chains->isPushed = 1;
    if (Vec3_Length(&chains->push) >= limit)
        return;
    Vec3_Add(&chains->push, &chains->push, push);
    const Real length = Vec3_Length(&chains->push);
    if (length > limit)
        Vec3_Scale(&chains->push, &chains->push, limit / length);
}

void BtlObj_AddSway(BtlObj *object, Real amount, Real limit)
{
    if (limit <= 0.0_r)
        return;
    BtlObjChains *chains = &object->chains;
    chains->isPushed = 1;
    if (chains->sway < limit)
        chains->sway = std::min(chains->sway + amount, limit);
}

// A logistic map: it never comes to rest.
Real BtlObj_ChaosRand(BtlObj *object)
{
    // Just below 4, which keeps the product under 1 for any x between 0 and 1.
    constexpr Real kGrowth = Real::fromBits(0x407FFE5C);
    Real *chaos = &object->chains.chaos;
    // Zero would map to itself for good, so the sequence starts afresh there.
    const Real x = *chaos == 0.0_r ? kFirstChaos : *chaos;
    *chaos = kGrowth * x * (1.0_r - x);
    return *chaos;
}
