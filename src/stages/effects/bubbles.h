// Bubbles under water, and those from whom they come. Heights grow downwards.
#pragma once

#include "core/math/types.h"
#include "sys/containers/list.h"

struct View;

struct BubbleStart {
    static constexpr i32 kAllViews = -1;

    enum Texture : i32 { kSmall = 5, kLarge, kFoam, kOtherFoam };

    Vec4 position;
    Vec4 velocity;
    Real drag; // the part of it that is added in a frame
    Real size;
    Real alpha;
    Real fade;  // added to alpha
    Real angle; // radians
    Real rise;
    Real riseGrowth;        // as drag
    Real phase, phaseSpeed; // of the small circle that it flies
    Real radius;
    i32 view; // that shows it
    i32 texture;
};

struct Bubble : ListNode {
    BubbleStart now;
};

// Does nothing when all are in use.
void EftBubble_Add(const BubbleStart &start);

// All over a fighter's body, at one place in `rarity`.
void EftBubble_EmitBody(i32 actor, i32 rarity, i32 view);
void EftBubble_EmitBurst(i32 actor, i32 count);
void EftBubble_EmitCamera(const View &view);
