/*
 * Builds and moves the chain of nodes that an orb's streaks flow along. The first node sits at the
 * orb's head and the others are pulled after it. Each node then gets a frame whose Z axis follows
 * the tail, and the lengths add up to the tail's.
 */
#include "effects/maths.h"
#include "effects/particles/orbs/orb.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

Vec4 Orb_GetHead(const Orb &orb)
{
    Vec4 head;
    Vec3_ScaleAdd(&head, &orb.direction, &orb.position, gEftOrbTail->definition->headDistance * orb.scale);
    return head;
}

static void addNode(Orb *orb)
{
    // Read this before taking a node, which becomes the new tail of the list.
    auto *last = static_cast<OrbNode *>(orb->nodes.tail.get());
    OrbNode *node = EftPieces_Take<OrbNode>(&gEftOrbTail->nodes, &orb->nodes);
    if (!node)
        return;
    Vec4 position = Orb_GetHead(*orb);
    if (last)
        Vec3_ScaleAdd(&position, &orb->direction, last->position(), -gEftOrbTail->definition->spacing * orb->scale);
    Mtx_StoreIdentity(&node->frame);
    Mtx_SetTrans(&node->frame, &position);
}

void Orb_AddNodes(Orb *orb)
{
    if (orb->nodes.count < orb->wantedNodes)
        for (i32 i = 0; i < orb->wantedNodes; i++)
            addNode(orb);
}

// Each node is drawn to its place behind the one before.
static void pull(Vec4 *node, const Vec4 &before, Real spacing, Real lag)
{
    Vec4 way, place;
    Vec3_Sub(&way, node, &before);
    const Real distance = Vec3_Length(&way);
    Vec3_Normalize(&way, &way);
    // With the one before at 0, this node at 10, a spacing of 2 and a lag of 0.5, the place is 2
    // and the node ends at 6. A node nearer than the spacing stays where it is.
    Vec3_ScaleAdd(&place, &way, &before, std::min(spacing, distance));
    Vec3_Sub(&way, node, &place);
    Vec3_ScaleAdd(node, &way, &place, lag);
}

static void turn(OrbNode *node)
{
    // Saved because the frame, which holds the position, is rewritten below.
    const Vec4 position = *node->position();
    Vec4 way{};
    if (OrbNode *following = node->following())
        Vec3_Sub(&way, following->position(), &position);
    else if (OrbNode *previous = node->previous())
        Vec3_Sub(&way, &position, previous->position());
    node->length = Vec3_Length(&way);
    if (node->length > 0.0_r) {
        Vec3_Normalize(&way, &way);
        EftMath_MtxFromAim(&node->frame, &way);
    } else if (node->previous()) {
        node->frame = node->previous()->frame;
    }
    Mtx_SetTrans(&node->frame, &position);
}

void Orb_UpdateNodes(Orb *orb)
{
    const OrbDef &definition = *gEftOrbTail->definition;
    const Vec4 head = Orb_GetHead(*orb);
    EftPieces_ForEach<OrbNode>(orb->nodes, [&](OrbNode *node) {
        if (node->previous())
            pull(node->position(), *node->previous()->position(), definition.spacing * orb->scale,
                 definition.lag * orb->scale);
        else
            Vec3_Copy(node->position(), &head);
    });
    orb->tailLength = 0.0_r;
    // A second walk, because a node's frame depends on where the next one has moved to.
    EftPieces_ForEach<OrbNode>(orb->nodes, [&](OrbNode *node) {
        turn(node);
        orb->tailLength += node->length;
    });
}
