// The screens of the ultimate modes, which Ub_Main runs one after another.
//
// Each takes the number of its member in the modes' archive, gMenuArc[kSlotUltimate], and returns when it has faded
// out. Nonzero leads on, 0 back.
#pragma once

#include "platform/types.h"

constexpr i32 kUbArchive = 3;

// Texts that these modes share. Most are the first of several.
enum UbText : i32 {
    kUbTextMissions = 216,
    kUbTextSurvival = 316, // its courses
    kUbTextRankUp = 320,
    kUbTextWon = 321,
    kUbTextNotWon = 322,
    kUbTextCourses = 323,
    kUbTextMissionKinds = 328,
    kUbTextSurvivalCaption = 336,
    kUbTextCostLimits = 342,
    kUbTextDiscs = 348,
};

// The modes' menu; the entry chosen last is in gProgress->subMenu.
enum UbMenuEntry : i32 {
    kUbEntrySim,
    kUbEntryMissions,
    kUbEntrySurvival,
    kUbEntryDiscFusion, // the ladder and the courses
    kUbEntries,
};

// 0 when the player backed out, else the chosen entry + 1.
i32 UbMenu_Run(i32 member);

// Ladder (0) or courses (1): the choice is in gProgress->subMenuPosition.
i32 DiscFusion_Run(i32 member);

// 1 when the fighters are still to be chosen, 2 when the battle is set up.
i32 MisSel_Run(i32 member);

// These two leave the battle setup filled but for the player's fighter and the finish.
i32 SurvSel_Run(i32 member);
i32 UbzSel_Run();

// The choice is in gProgress->teams[0]; the team select also writes how many there are.
i32 SoloSel_Run(i32 member);
i32 UbTeamSel_Run(i32 member);

// These two set up the whole battle.
i32 UbRank_Run();
i32 SimDay_Run();

i32 SimTop_Run(i32 member);

i32 UbResult_Run(i32 member); // of the ladder and the courses
i32 MisResult_Run(i32 member);
i32 SurvResult_Run(i32 member);
i32 SimResult_Run(i32 member); // 0 to play the next day

// In the save's ubFlags.
enum UbSaveFlag : u32 {
    kSurvivalOpen = 0x01,
    kMissionsDone = 0x04,
    kTenBeaten = 0x08,
    kCoursesRewarded = 0x10,
};

// In gProgress->ub.flags.
enum UbFlag : u32 {
    kLadderOpen = 0x01,
    kCoursesOpen = 0x02,
    kLadderPending = 0x04, // its battle is fought
    kLadderUpwards = 0x08, // for the place above the player's
    kLadderChallenger = 0x10,
};
