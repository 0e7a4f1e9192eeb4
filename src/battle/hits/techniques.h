// Two techniques whose timing players can have corrected, in battles of two fighters on one machine.
#pragma once

#include "platform/types.h"

struct BtlChar;
struct BtlObj;

struct KlwRules {
    static constexpr u32 kZCounter2 = 1, kBombardment = 2;

    u32 version; // always 2
    u32 bits;
};

KlwRules KlwGameplay_MakeRules(i32 zCounter2, i32 bombardment, i32 mode);
i32 KlwGameplay_BeginMatch(const KlwRules *rules, i32 mode);
void KlwGameplay_EndMatch();

// A replay begins its match with what was on when it was recorded, so these hold for it, too.
i32 KlwGameplay_ZCounter2Enabled();
i32 KlwGameplay_BombardmentEnabled();

// A counter that was pressed in time holds, although the fighter's own step in that frame took his body out of the
// blow's way: the blow is also tested against the body where the counter was pressed.
void KlwZCounter2_Reset();
void KlwZCounter2_Capture(BtlChar *defender);
void KlwZCounter2_BeforeHit(BtlChar *attacker);
BtlObj *KlwZCounter2_ModelOverride(const BtlChar *fighter); // null while he is shown as he is

// A dash right after a ki blast doesn't stop a frame too early at the opponent. The dash's action asks these instead of
// the plain questions; with `on` 0 they are no more than those.
i32 KlwBombardment_GetPrevForDashEnter(BtlChar *fighter, i32 on);
i32 KlwBombardment_GetAnimationForDashDecide(BtlChar *fighter, i32 on);
void KlwBombardment_RequestContactStop(BtlChar *fighter, i32 on);
