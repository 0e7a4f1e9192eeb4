// Joint attacks: two allies of a tag-team battle fire their techniques at the same enemy.
//
// One asks, and has three seconds to find the other ready beside him: a player joins with a button, the computer walks
// there.
#pragma once

#include "core/math/types.h"

struct TagAssistRecord {
    static constexpr i32 kWait = 90, kLaunchWindow = 60, kCooldown = 300;

    i32 partner; // -1 for none
    i32 target;
    i32 technique, partnerTechnique; // slots
    i32 wait;                        // ticks left for whom he has asked; negative: he was asked himself
    i32 launchWindow;
    i32 cooldown;
    i32 queuedTechnique; // for the action machine, in this tick; -1 for none
    i32 request;         // the button was pressed in this tick
    i32 held;            // and its modifier is
    i32 latch;           // until the button is let go, the fighter doesn't see it
    i32 side;            // where the partner stands, 1 or -1
    i32 inPosition;      // for so many ticks
    i32 approach;        // of a computer's partner; -1 not chosen yet
    i32 fromRelay;       // a relay rush has led to this
};

extern TagAssistRecord sTagAssist[10];
extern i32 sTagAssistEnabled; // by the room; relay rushes, too

void TagAssist_Reset();
void TagAssist_ReadPads();
void TagAssist_PrepareInput();
void TagAssist_Update();

i32 TagAssist_Start(i32 actor, i32 partner); // 0 when there is no place for the partner
void TagAssist_Cancel(i32 actor);

i32 TagAssist_Busy(i32 actor);
i32 TagAssist_Idle(i32 actor);
i32 TagAssist_Technique(i32 actor); // that he could fire now, or -1
i32 TagAssist_TargetValid(i32 actor, i32 target);
Real TagAssist_Distance(i32 a, i32 b);              // squared
i32 TagAssist_CandidateFor(i32 actor, i32 cpuOnly); // whom he would ask, or -1
i32 TagAssist_TakeTechnique(i32 actor);             // the action machine asks for it once

// Where the partner has to stand. 0 when nobody can.
i32 TagAssist_Formation(i32 actor, i32 partner, i32 side, Vec4 *point);

// What the display shows: 0 nothing, 1 a partner is there, 2 he asks, 3 he is asked, 4 they fire.
i32 TagAssist_Hud(i32 actor, i32 *partner, i32 *value);
i32 TagAssist_CameraPartner(i32 actor); // who is in the picture, too, or -1
