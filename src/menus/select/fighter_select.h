// The fighter select of duels and of the training: a fighter for each side, then stage and music.
#pragma once

#include "core/ref.h"
#include "menus/select/duel_parts.h"
#include "menus/select/loaders.h"
#include "menus/select/picker.h"
#include "menus/select/stage_picker.h"
#include "platform/types.h"
#include "sys/flash/player.h"
#include "sys/progress.h"

struct TexRecord;

struct CharSelWork {
    static constexpr u32 kInputBegun = 0x02;
    static constexpr u32 kLeaving = 0x10;

    Ref<u8> pack;
    FlashPlayer player;
    Ref<TexRecord> textures[kDuelPictures];
    u32 flags;
    i32 leaveCountdown;
    i32 playMode;      // a DuelPlate
    i32 activeSide;    // that a single pad works on
    i32 holdFrames[2]; // a random fighter is shown for so long before the stages open
    i32 helpItem;      // that the help shows, counted from 0
    TeamPick picks[2];
    FighterPicker sides[2];
    StagePicker stage;
    SelectLoaders loaders;
};
extern Ref<CharSelWork> gCharSel;

// 1 when the player has confirmed and the battle setup is filled, 0 when he has backed out. The number is the screen's
// member in the mode's archive.
i32 CharSel_Run(i32 member);
void CharSel_Init(i32 member);
void CharSel_Term();
void CharSel_Update();
void CharSel_Draw();
void CharSel_Input(i32 *result);

// Tests that choose on their own.
void CharSel_PlayTest();
void CharSel_ReportStages();
void CharSel_ReportStage();
void CharSel_ReportPicture();

// 1 for the pad of a lobby's guest: only its owner can leave the screen.
i32 CharSel_PortLobbyHold(i32 pad);
