// Two allies of a tag-team battle who become one fighter, for a while or for good.
#pragma once

#include "battle/fighter/input_ids.h"
#include "platform/types.h"

struct BtlChar;

void TagFusion_Reset(); // with every battle's start
void TagFusion_End();
void TagFusion_ReadPads();
void TagFusion_Update();

i32 TagFusion_Local(); // fusions are made here, not with a reserve member
i32 TagFusion_Request(i32 actor, i32 slot);
i32 TagFusion_Busy(i32 actor);
i32 TagFusion_Absent(i32 actor); // he has merged into his partner
i32 TagFusion_CPUWaiting(i32 actor);
i32 TagFusion_Separating(i32 actor);

// Of the body that an actor is in now: who is shown, who plays it, whose seat and which pad.
i32 TagFusion_ViewActor(i32 actor);
i32 TagFusion_Controller(i32 actor);
i32 TagFusion_InputActor(i32 actor);
i32 TagFusion_Pad(i32 actor, i32 pad); // where the side's own is `pad`

// 0 nothing, 1 he invites, 2 is invited, 3 is fused, 4 has merged into the other, 5 waits for the start.
i32 TagFusion_Hud(i32 actor, i32 *partner, i32 *ticks, i32 *length);

// The player who doesn't steer the body helps in clashes.
i32 TagFusion_ClashExtra(i32 actor, BtlAsk ask);
i32 TagFusion_ClashChoice(i32 actor, i32 correct, i32 alternative); // 1 right, -1 wrong, 0 none

// Around the loading of a fighter's new model.
void TagFusion_BeforeModelLoaded(BtlChar *fighter);
i32 TagFusion_OnModelLoaded(BtlChar *fighter); // 1 when the new model was its doing
void TagFusion_AfterModelLoaded(BtlChar *fighter);

// The action in which a fighter's model is exchanged: 0 enter, 1 update, 3 leave.
i32 TagFusion_Action(BtlChar *fighter, i32 phase);
