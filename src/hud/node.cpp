/*
 * Builds a tree of screen nodes from a plan, then updates and draws it by recursion from the root.
 * Drawing keeps the places on the current-matrix stack, so a child stands relative to its parent,
 * while the mirror state is handed down as an argument. The setters only store values, which take
 * effect at the next HudNode_Draw.
 */
#include "hud/node.h"

#include "battle/setup.h"
#include "battle/tag.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/sprites.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"

namespace {

// Around the trees of the groups; 0 for none.
struct GroupMarkers {
    Ref<HudNode> HudWork::*root;
    u32 before, after;
};
constexpr GroupMarkers kGroupMarkers[] = {
    {&HudWork::timerRoot, kMarkerHudMiddle, 0},
    {&HudWork::noticeRoot, kMarkerHudNotice, kMarkerHudMiddle},
    {&HudWork::captionRoot, kMarkerHudByPlace, 0},
    {&HudWork::gaugeRoot, kMarkerHudGauges, kMarkerHudGauges + 1},
    {&HudWork::timerRoot, kMarkerHudTimer, kMarkerHudTimer + 1},
    {&HudWork::comboRoot, kMarkerHudCombo, kMarkerHudCombo + 1},
    {&HudWork::promptRoot, kMarkerHudPrompts, kMarkerHudPrompts + 1},
    {&HudWork::teamRoot, kMarkerHudTeam, kMarkerHudTeam + 1},
};

// The loop doesn't stop at a match, because timerRoot stands in the table twice: before it go
// kMarkerHudMiddle and kMarkerHudTimer, in that order.
void sendMarkers(const HudNode *node, u32 GroupMarkers::*when)
{
    for (const GroupMarkers &group : kGroupMarkers) {
        if (group.*when && (*gHud).*group.root == node)
            Port_GsMarker(group.*when);
    }
}

void moveTo(const HudNode *node)
{
    Vec4 place = {Real(node->x + node->ofsX), Real(node->y + node->ofsY), 0.0_r, 1.0_r};
    // The tag-team display has its gauges at the left.
    if (node == gHud->promptRoot && TagBattle_Active() && !Battle_IsSplitScreen())
        place.x += 160.0_r;
    Mtx m;
    Mtx_StoreIdentity(&m);
    Mtx_RotateZ(&m, &m, node->rot);
    // Set after the turn, so that the node spins about its own origin and its place isn't rotated.
    Mtx_SetTrans(&m, &place);
    Vu0Cur_MulMtx(&m);
}

// Maps x to 511 - x, so 100 lands on 411. The product goes in from the other side than in moveTo,
// which flips the screen position and not the node's own axes.
void mirror()
{
    Mtx m;
    Mtx_StoreIdentity(&m);
    m.row[0].x = -1.0_r;
    m.row[3].x = 511.0_r;
    Vu0Cur_MulMtxRev(&m);
}

} // namespace

// Appends to both counts, so they must be zero on entry; a node has room for 16 sprites and 8
// children.
void HudNode_Build(HudNode *nodes, HudSprite *sprites, std::span<const HudNodePlan> plan)
{
    for (const HudNodePlan &p : plan) {
        HudNode *node = nodes + (&p - plan.data());
        HudNode_SetPos(node, p.x, p.y);
        for (const u8 sprite : p.sprites)
            node->spriteList[node->spriteCount++] = sprites + sprite;
        for (const u8 child : p.children)
            node->childList[node->childCount++] = nodes + child;
        node->update = p.update;
        node->draw = p.draw;
    }
}

void HudNode_Update(HudNode *node)
{
    if (node->update)
        node->update(node);
    for (i32 i = 0; i < node->childCount; i++)
        HudNode_Update(node->childList[i]);
}

void HudNode_Draw(HudNode *node, i32 isMirrored)
{
    // Takes the whole subtree and the node's markers with it.
    if (node->flags & HudNode::kHidden)
        return;
    const bool mirrors = isMirrored || node->flags & HudNode::kMirrored;
    sendMarkers(node, &GroupMarkers::before);
    Vu0Cur_Push();
    moveTo(node);
    if (node->draw) {
        Vu0Cur_Push();
        if (mirrors)
            mirror();
        node->draw(node);
        // The mirror is popped before the children are drawn, since each applies it itself; left
        // on the stack, it would flip them twice.
        Vu0Cur_Pop();
    }
    for (i32 i = 0; i < node->childCount; i++)
        HudNode_Draw(node->childList[i], mirrors);
    Vu0Cur_Pop();
    sendMarkers(node, &GroupMarkers::after);
}

static void setFlag(HudNode *node, u32 flag, bool on)
{
    node->flags = on ? node->flags | flag : node->flags & ~flag;
}

void HudNode_Show(HudNode *node, i32 show)
{
    setFlag(node, HudNode::kHidden, !show);
}

void HudNode_SetMirror(HudNode *node, i32 isMirrored)
{
    setFlag(node, HudNode::kMirrored, isMirrored);
}

void HudNode_SetPos(HudNode *node, i32 x, i32 y)
{
    node->x = x;
    node->y = y;
}

void HudNode_SetOfs(HudNode *node, i32 x, i32 y)
{
    node->ofsX = x;
    node->ofsY = y;
}

void HudNode_SetRot(HudNode *node, Real radians)
{
    node->rot = radians;
}

void HudNode_SetSpare(HudNode *node, i32 a, i32 b)
{
    node->spare[0] = a;
    node->spare[1] = b;
}
