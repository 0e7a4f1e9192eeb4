// Hits and damage of a combo, and short messages about it.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct HudNode;
struct TexSet;

void HudCombo_Init(Ref<HudNode> *root, TexSet *set);
void HudCombo_Term();
void HudCombo_Reset();
void HudCombo_SelectSide(i32 side); // before its update and drawing
void HudCombo_SetHits(i32 side, u32 hits);
void HudCombo_SetDamage(i32 side, i32 damage, i32 isNewHit); // -1 hides it
void HudCombo_SetMessage(i32 side, i32 message);             // 0 to 4
void HudCombo_SetText(i32 side, i32 text);                   // the same
void HudCombo_SlideOut(Real seconds);
void HudCombo_SlideIn(Real seconds);
void HudCombo_DrawText();

// What covers the tag-team display: bit 0 side 0's panels, bits 1 and 2 the sides' texts.
i32 HudCombo_TagOccupied();
