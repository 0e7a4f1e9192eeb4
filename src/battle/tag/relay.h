// Relay rushes: allies of a tag-team battle hit the same reeling enemy one after the other.
//
// A hit that sends him flying opens a relay on him. An ally may then dash after him and strike him on to the next one;
// three such hits let two of them end it with a joint attack.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct TagRelayRecord {
    enum State : i32 { kNone, kRuns, kFull, kAsked, kFires };

    i32 actor;   // who hit last, -1 for none
    i32 partner; // who hit before him
    i32 links;   // 0 to 3
    i32 timer;
    i32 age; // ticks since the last hit
    i32 state;
    i32 chain; // the tick of the last hit
};

void TagRelay_Reset();
void TagRelay_ReadPads();
void TagRelay_Update();

// What the hit code tells and asks.
void TagRelay_Hit(i32 attacker, i32 target, i32 reaction, i32 previousAction);
i32 TagRelay_Reaction(i32 attacker, i32 target, i32 reaction, i32 previousAction);
Real TagRelay_LaunchYaw(i32 attacker, i32 target, Real yaw);

// What the actions ask.
i32 TagRelay_TakeAction(i32 actor); // -1 for none
Real TagRelay_RushScale(i32 actor);
i32 TagRelay_IgnoreBodyStop(i32 actor); // he flies through the others

i32 TagRelay_Eligible(i32 actor, i32 target);
i32 TagRelay_Free(i32 actor);
i32 TagRelay_Engaged(i32 actor);
i32 TagRelay_FirstBeam(i32 actor);

// 0 nothing, 1 may join, 2 runs, 3 can be ended together, 4 without a fitting beam, 5 without the ki for it.
i32 TagRelay_Hud(i32 actor, i32 *partner, i32 *links, i32 *timer);
i32 TagFusion_Ticking();
