// The clock of the battle's display.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"

struct HudNode;
struct TexSet;

void HudTimer_Init(Ref<HudNode> *root, TexSet *set);
void HudTimer_Term();
void HudTimer_Reset();
void HudTimer_SetTime(i32 seconds); // -1 without a limit
void HudTimer_SetCount(i32 count);
void HudTimer_SlideOut(Real seconds);
void HudTimer_SlideIn(Real seconds);

void HudTimer_ShowMark(); // something hidden was found
