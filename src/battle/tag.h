// Tag-team battles of two to ten fighters.
#pragma once

#include "sys/types.h"

i32 TagBattle_Active();
i32 TagBattle_Network();
i32 TagBattle_Count();
i32 TagBattle_Target(i32 actor);
i32 TagBattle_SetTarget(i32 actor, i32 target);
i32 TagBattle_Team(i32 actor);
i32 TagBattle_ReservePair(i32 attacker, i32 victim); // for an exchange that others stay out of
i32 TagBattle_ViewActor();
i32 TagBattle_SplitViewActor(i32 half);

// Automated checks: the number of failures. The scene step returns an exit code, or a negative number to go on.
i32 Klx_RunRulesRegression();
i32 ChrCam_TagRegression();
i32 TagClash_SceneStep(i32 frame);
i32 TagClash_RunRegression();
i32 ClashAnswers_RunRegression();
i32 TagBattle_RunTargetAudit();
i32 TagBattle_RunCombatAudit();
