// One side's team: up to five fighters, perhaps within a limit of their cost. Its player goes from the grid to the team
// plate, which shows the members, and back for each further one.
//
//     TeamSide_Init(&work->side, sprites, kParts, 0, &work->loaders, gProgress->teams[0]);
//     work->side.picker.isFree = isFree;       // the screen's rules
//     ...
//     switch (TeamSide_Input(&work->side, &gPad[0])) {
//     case kTeamEmptyBack: ...                 // from the grid, without members
//     case kTeamFinished: ...
//     }
#pragma once

#include "core/ref.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/select/loaders.h"
#include "menus/select/picker.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct PadState;
struct TexRecord;

constexpr i32 kTeamSize = 5;
constexpr i32 kTeamFinish = 5; // the plate behind the members, which ends the team
constexpr i32 kTeamPictures = 13;

enum TeamState : i32 {
    kTeamPicks, // the picker has the pad
    kTeamPlate,
    kTeamReady,
};

enum TeamEvent : i32 {
    kTeamNothing,
    kTeamEmptyBack,
    kTeamFinished,
};

// Entries of the screen's archive.
struct TeamParts {
    PickerParts picker;
    ScreenPicture pictures[kTeamPictures];
    u8 animations[2]; // by side
};

struct TeamSide {
    static constexpr i32 kNoLimit = -1;

    TeamPick picks[kTeamSize];
    TeamPick saved; // the member as he was before the player went to change him
    FighterPicker picker;
    FlashPlayer player; // the team plate's
    Ref<TexRecord> textures[kTeamPictures];
    i32 state;
    i32 slot; // a member, the next free place or kTeamFinish
    i32 memberCount;
    i32 places;
    i32 cost; // of the members, where there is a limit
    i32 costLimit;
};

// Takes only the cursors from the stored picks, and repairs these. The first face is the screen's to load.
void TeamSide_Init(TeamSide *side, const void *sprites, const TeamParts &parts, i32 number, SelectLoaders *loaders,
                   TeamPick *stored);
void TeamSide_Term(TeamSide *side);
void TeamSide_Update(TeamSide *side);
void TeamSide_Prepare(TeamSide *side); // before the plate and the reel are drawn
TeamEvent TeamSide_Input(TeamSide *side, const PadState *pad);

void TeamSide_SetSlot(TeamSide *side, i32 slot);
void TeamSide_SendPlate(TeamSide *side, const char *label); // of the current slot

// To the grid, for the member in the current slot or for a new one; and to the team plate: "fl_in" or "fl_fast_in".
void TeamSide_EditMember(TeamSide *side);
void TeamSide_OpenPlate(TeamSide *side, const char *label);

// The members' pictures on the team plate, and the sum of their cost.
void TeamSide_ShowMembers(TeamSide *side);
void TeamSide_SumCost(TeamSide *side, bool leaveOutCurrent);

// The others move up. The count of members stays as it is.
void TeamSide_RemoveMember(TeamSide *side, i32 slot);

// Whether he can join: by his cost, and because nobody related to him is in the team but the one who is being changed.
bool TeamSide_Fits(const TeamSide *side, i32 character);
bool TeamSide_IsFree(const TeamSide *side, i32 character);
