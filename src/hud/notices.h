// Banners across the screen, which the announcer reads out: ready, fight, and how a battle ended.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct HudNode;
struct TexSet;

void HudNotice_Init(Ref<HudNode> *root, TexSet *set);
void HudNotice_Term();
void HudNotice_Reset();
void HudNotice_Show(i32 notice); // takes the place of the one that runs
void HudNotice_ShowReplayMark(i32 show);
