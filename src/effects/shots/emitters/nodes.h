// Where an effect's emitters start: six places, one for each technique event, most of them on the fighter's body.
#pragma once

#include "core/math/types.h"

struct EftShotSlot;

struct EftEmitNode {
    static constexpr i32 kPlace = -1; // no node of the body, but a point

    i32 isActive; // from its event on; until then emitters start at the first node's place
    i32 isPair;   // both hands
    i32 nodes[2];
    Vec4 positions[2];
    // Some records start here instead.
    i32 hasFixedPlace;
    i32 fixedNode;
    Vec4 fixedPosition;
};

struct EftEmitNodes {
    enum Slot : i32 { kStart, kFire, kEnd, kCue1, kCue2, kCue3, kSlots };

    EftEmitNode slots[kSlots];
    i32 isFrozen; // after a cancel
};

// The nodes of a shot follow the body and take part in its technique events. Call it once a frame.
void EftEmit_UpdateNodes(const EftShotSlot *shot, EftEmitNodes *nodes);

// For other effects: they set their nodes themselves. A point is given for kPlace only.
void EftEmit_SetNode(EftEmitNodes *nodes, i32 slot, i32 node, const Vec4 *position);
void EftEmit_SetNodePos(EftEmitNodes *nodes, i32 slot, const Vec4 *position);
void EftEmit_RefreshFixedNodes(i32 actor, EftEmitNodes *nodes); // once a frame: they follow the body
