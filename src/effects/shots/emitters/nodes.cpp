/*
 * Keeps the points from which emitters start in step with a fighter's body. A shot's nodes are
 * chosen once, when the event of their slot comes, and their positions are then read from the body
 * in each update until a cancel. Other effects set nodes or points themselves and refresh only the
 * nodes.
 */
#include "effects/shots/emitters/nodes.h"

#include "battle/fighter.h"
#include "effects/shots/events.h"
#include "effects/shots/firing_nodes.h"
#include "effects/shots/slot.h"

static void activate(EftEmitNode *node, const EftShotSlot &shot, i32 slot)
{
    const i32 actor = shot.request.actor;
    // Slots and event bits run in the same order: slot 2 waits for kEventStart << 2.
    const u32 event = u32{kEventStart} << slot;
    node->isActive = 1;
    if (shot.parameters->flags & EftShotParam::kNodesOfEvents)
        node->nodes[0] = shot.parameters->nodes[slot];
    else if (EftShot_HasTwoAttrs(actor, event))
        node->isPair = EftShot_GetAttrPair(actor, event, &node->nodes[0], &node->nodes[1]);
    else
        node->nodes[0] = EftShot_GetAttrKind(actor, event);
}

static bool hasFixedPlaces(const EftShotParam &shot)
{
    // Both flags read the same array of the parameters; with kNodesOfEvents it already supplies
    // the main nodes.
    return shot.flags & EftShotParam::kFixedNodes && !(shot.flags & EftShotParam::kNodesOfEvents);
}

void EftEmit_UpdateNodes(const EftShotSlot *shot, EftEmitNodes *nodes)
{
    const i32 actor = shot->request.actor;
    const u32 events = EftTechEvt_GetEvents(actor);
    // Never cleared here, so after a cancel the positions stay where the last update left them.
    nodes->isFrozen |= (events & kEventCancel) != 0;
    if (nodes->isFrozen)
        return;
    // A reference, not a copy: when slot 0 becomes active in the first pass, the other slots use
    // its node in the same frame.
    const EftEmitNode &first = nodes->slots[EftEmitNodes::kStart];
    for (i32 slot = 0; slot < EftEmitNodes::kSlots; slot++) {
        EftEmitNode *node = &nodes->slots[slot];
        const bool begins = events & u32{kEventStart} << slot;
        if (begins && !node->isActive)
            activate(node, *shot, slot);
        if (node->isActive || first.isActive)
            BtlCharApi_GetNodePos(actor, (node->isActive ? *node : first).nodes[0], &node->positions[0]);
        if (node->isPair || first.isActive)
            BtlCharApi_GetNodePos(actor, node->isPair ? node->nodes[1] : first.nodes[0], &node->positions[1]);
        if (!hasFixedPlaces(*shot->parameters))
            continue;
        if (begins && !node->hasFixedPlace) {
            node->hasFixedPlace = 1;
            node->fixedNode = shot->parameters->nodes[slot];
        }
        if (node->hasFixedPlace || first.hasFixedPlace)
            BtlCharApi_GetNodePos(actor, (node->hasFixedPlace ? *node : first).fixedNode, &node->fixedPosition);
    }
}

void EftEmit_SetNode(EftEmitNodes *nodes, i32 slot, i32 node, const Vec4 *position)
{
    nodes->slots[slot].isActive = 1;
    nodes->slots[slot].nodes[0] = node;
    // The position is read only for a negative node; for others the place comes with the next
    // refresh.
    if (node < 0)
        EftEmit_SetNodePos(nodes, slot, position);
}

void EftEmit_SetNodePos(EftEmitNodes *nodes, i32 slot, const Vec4 *position)
{
    nodes->slots[slot].positions[0] = *position;
}

void EftEmit_RefreshFixedNodes(i32 actor, EftEmitNodes *nodes)
{
    for (EftEmitNode &node : nodes->slots)
        if (node.isActive && node.nodes[0] >= 0)
            BtlCharApi_GetNodePos(actor, node.nodes[0], &node.positions[0]);
}
