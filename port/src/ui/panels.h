// The fighter side panels and their snapshot of the battle.
#pragma once

#include "platform/types.h"

void PortPanels_GameTick();

void PortPanels_SetBattleActive(i32 isActive);

// What the battle's display shows. Kinds: 1 timer, 2 changed stats, 3 hits, 4 damage, 5 message.
void Port_HudFeed(u32 kind, u32 side, i32 a, i32 b);
