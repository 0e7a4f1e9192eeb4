// The title screen, and the battles that it shows when nobody plays.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

enum TitlePhase : i32 {
    kTitleOpening = 0,
    kTitlePressStart = 1,
    kTitlePlates = 2,
};

struct TitleWork {
    static constexpr u32 kPressStartShown = 0x04;
    static constexpr u32 kNoticeShown = 0x08;

    Ref<u8> sprites;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[26];
    Ref<const TexSet> legalNotice;
    u32 flags;
    i32 cursor; // 0 new game, 1 continue
    i32 leaveCountdown;
    i32 plateCount;
    i32 phase;
    i32 flowResult; // 0 while no dialogue runs
    i32 greeting;
    i32 idleFrames;
    Real clouds[2];
};
extern Ref<TitleWork> gTitle;

enum TitleResult : i32 {
    kTitleToMainMenu = 0,
    kTitleToBattle = 1, // which is set up
    kTitleToMovie = 2,
};

i32 Title_Run(i32 member);
void Title_Init(i32 member);
void Title_Term();
void Title_Draw();
void Title_Input(i32 *result);
void Title_Idle(i32 *result);

// Sends the press-start plate (kind 1) or the plate under the cursor (kind 2) to a label.
void Title_ClipGoto(i32, i32 kind, const char *label);

// How the dialogues around a new game end.
void Title_OnCardDone(void *result, u32);
void Title_OnCardCancel(void *, u32);

// A test that goes through the title on its own, chosen by environment variables.
void Title_PlayTest();

// Fills the battle setup with a random battle of two computer players.
void Demo_SetupBattle();
