// What the fighter select and the team select share: both are made of the same archive.
#pragma once

#include "core/ref.h"
#include "menus/screen.h"
#include "menus/select/loaders.h"
#include "menus/select/picker.h"
#include "menus/select/stage_picker.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;

extern const PickerParts kDuelPickerParts;

struct DuelScreen {
    static constexpr u32 kLeaving = kScreenLeaving;
    static constexpr u32 kInputBegun = 0x04;

    Ref<u8> pack;
    FlashPlayer player;
    Ref<TexRecord> textures[49];
    u32 flags;
    i32 leaveCountdown;
    i32 playMode;   // a DuelPlate
    i32 activeSide; // that a single pad works on
    i32 helpItem;   // that the help shows, counted from 0
    StagePicker stage;
    SelectLoaders loaders;

    bool hasOnePad() const;
};

// The sides and then the stages are the screen's to prepare. The end comes after that of the sides.
void DuelScreen_Init(DuelScreen *screen, i32 slot, i32 member);
void DuelScreen_InitStages(DuelScreen *screen);
void DuelScreen_Term(DuelScreen *screen);

// The names of the fighters, for screens that tell them where nobody may have been in a selection yet.
void DuelScreen_LearnNames();

void DuelScreen_LoadFace(DuelScreen *screen, const FighterPicker &picker); // of the fighter under its cursor
void DuelScreen_Leave(DuelScreen *screen);                                 // with the choice

// Before they are drawn: a side's face, names, reel and panel.
void DuelScreen_PrepareSide(DuelScreen *screen, FighterPicker *picker, bool hasTurn);
void DuelScreen_DrawMovies(const DuelScreen *screen, FlashPlayer *const *movies, i32 count);
void DuelScreen_DrawWindows(const DuelScreen *screen); // also the texts that wait

// Draws what is random and hands all to the battle.
void DuelScreen_SetUpBattle(DuelScreen *screen, const TeamPick *const (&teams)[2], const i32 (&members)[2]);

// For tests: goes through the stages in all directions, then ends the program.
void DuelScreen_BrowseStages(i32 frame, const char *test);
void DuelScreen_ReportStage(const DuelScreen *screen, const char *test);
