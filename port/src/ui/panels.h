// The fighter side panels and their snapshot of the battle.
#pragma once

#include "platform/types.h"

void PortPanels_GameTick();

void PortPanels_SetBattleActive(i32 isActive);

// What the battle's display shows. Kinds: 1 timer, 2 changed stats, 3 hits, 4 damage, 5 message.
void Port_HudFeed(u32 kind, u32 side, i32 a, i32 b);

// Where the halves of a tag-team battle's picture show allies, in hundred-thousandths of it.
void Port_TagAllyHudReset();
void Port_TagAllyHudFeed(u32 half, i32 viewer, u32 ally, u32 x, u32 y);
i32 Port_TagActorName(i32 actor, char *name, i32 size); // 0 when there is none
