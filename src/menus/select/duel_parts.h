// What the fighter select and the team select show: both are made of the same archive.
#pragma once

#include "menus/screen.h"
#include "menus/select/picker.h"
#include "platform/types.h"

extern const PickerParts kDuelPickerParts;

// The main animation, and the pictures for its bitmaps. The places of faces and chips stay empty, and so do those that
// only the team select has.
constexpr i32 kDuelAnimation = 15;
constexpr i32 kStageNameSheets = 6, kSongNameSheets = 4;
constexpr i32 kDuelPictures = 49;
extern const ScreenPicture kDuelPicture[kDuelPictures];

// Where the faces of both sides go.
constexpr i32 kFaceSlot[2] = {23, 22};

// The windows of the items and the legend of the buttons, hidden; and their end.
void DuelWindows_Init(const void *sprites);
void DuelWindows_Term();
void DuelWindows_Draw(i32 helpItem); // also the texts that wait

// Makes a side's face, names, reel and panel ready to be drawn. opponent: a DuelPlate.
struct StagePicker;
void DuelSide_Prepare(FighterPicker *picker, i32 opponent, bool hasTurn, FlashPlayer *player, const StagePicker *stage);
