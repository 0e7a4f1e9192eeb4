// The chapters of a saga: a strip of plates with a picture of the highlighted one. A confirmed chapter is introduced by
// a text that is read out before its battle.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "menus/picture.h"
#include "modes/story/narration.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TextTable;

enum ChapterConfirmStep : i32 {
    kConfirmNone = 0,
    kConfirmSays = 1,
    kConfirmIsHeard = 2,
    kConfirmShows = 3,
    kConfirmNarrates = 4,
    kConfirmEnds = 5, // for a frame, so that a press isn't taken twice
};

enum ChapterPictureStep : i32 {
    kPictureIsWanted = 0,
    kPictureLoads,
    kPictureRests,
};

struct ModeMenuWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kOpened = 0x08;
    static constexpr u32 kPictureReady = 0x80;
    static constexpr i32 kNoVoice = -1;
    static constexpr i32 kPlates = 3;
    static constexpr i32 kMostChapters = 16;

    Ref<u8> sprites;
    Ref<u8> sagaData;
    Ref<const u8> lips;
    FlashPlayer player;
    Ref<TexRecord> textures[41];
    u32 flags;
    i32 cursor; // a place in the list
    i32 leaveCountdown;
    i32 level; // 1 once a chapter is confirmed
    i32 confirmStep;
    i32 line; // what the guide says
    i32 list[kMostChapters];
    i32 count;
    i32 first; // on the first plate, as a place in the list
    i32 outgoing;
    i32 chapters; // also the number of an empty plate
    i32 pictureStep;
    MenuPicture picture;
    Real pictureAlpha;
    Narration narration;
};
extern Ref<ModeMenuWork> gModeMenu;

// 1 when the battle of a chapter is set up, 0 back to the sagas.
i32 ModeMenu_Run(i32 member);
void ModeMenu_Init(i32 member);
void ModeMenu_Term();
void ModeMenu_Update();
void ModeMenu_UpdateStep();
void ModeMenu_UpdateImage();
void ModeMenu_ChangeImage();
void ModeMenu_Draw();
void ModeMenu_Input(i32 *result);
void ModeMenu_PlateGoto(const char *label);
