// A tree of places on the screen with the sprites that stand there.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

#include <initializer_list>
#include <span>

struct HudSprite;
struct HudNode;

using HudNodeCall = void(HudNode *node);

struct HudNode {
    static constexpr u32 kHidden = 1;
    static constexpr u32 kMirrored = 2; // about the middle of the screen
    static constexpr i32 kSprites = 16, kChildren = 8;

    u32 flags;
    Real rot;
    i32 spare[2];
    i32 x, y; // from the parent, in pixels
    i32 ofsX, ofsY;
    i32 spriteCount;
    Ref<HudSprite> spriteList[kSprites];
    i32 childCount;
    Ref<HudNode> childList[kChildren];
    Ref<HudNodeCall> update;
    Ref<HudNodeCall> draw; // without one, its sprites aren't drawn
};

// How a module's nodes hang together, by their numbers and those of its sprites. Node 0 is the root.
struct HudNodePlan {
    i32 x, y;
    std::initializer_list<u8> sprites, children;
    HudNodeCall *update, *draw;
};
void HudNode_Build(HudNode *nodes, HudSprite *sprites, std::span<const HudNodePlan> plan);

void HudNode_Update(HudNode *node); // also hidden ones
void HudNode_Draw(HudNode *node, i32 mirror);
void HudNode_Show(HudNode *node, i32 show);
void HudNode_SetPos(HudNode *node, i32 x, i32 y);
void HudNode_SetOfs(HudNode *node, i32 x, i32 y);
void HudNode_SetRot(HudNode *node, Real radians);
void HudNode_SetSpare(HudNode *node, i32 a, i32 b);
void HudNode_SetMirror(HudNode *node, i32 mirror);
