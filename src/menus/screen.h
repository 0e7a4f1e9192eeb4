// What all menu screens share: where their data lies, their frame, and how they are left.
//
// A screen runs a loop of its own until the player has chosen or backed out:
//
//     Title_Init(member);
//     Screen_FadeIn();
//     for (;;) {
//         Screen_BeginFrame();
//         ...                                  // animate and draw
//         Screen_EndFrame();
//         switch (Screen_GetTurn(flags, &leaveCountdown)) {
//         ...
//         }
//     }
//     sceGsSyncPath(0, 0); // nothing queued reads the screen's data any more
//     Title_Term();
//     Dma_ResetBuffers();
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sound/sound.h"

struct FlashPlayer;
struct TexRecord;
struct TexSet;

// In the flags of every screen's record; the others are the screen's own.
constexpr u32 kScreenChosen = 0x01;
constexpr u32 kScreenLeaving = 0x02;

constexpr i32 kScreenFade = 20;
constexpr i32 kLeaveFrames = 15;

// The places in gMenuArc, for each mode's archive.
enum MenuArchiveSlot : i32 {
    kSlotStart = 0,
    kSlotTitle = 1, // and the main menu
    kSlotStory = 2,
    kSlotUltimate = 3,
    kSlotTournament = 4,
    kSlotDuel = 5, // and the online hub
    kSlotTraining = 6,
    kSlotCustomise = 7,
    kSlotDataCenter = 8,
    kSlotReference = 9,
    kSlotOptions = 10,
    kSlotWishes = 12,
};

// An archive that lasts for the mode's visit; loads it into its slot when that is empty.
u8 *Screen_LoadArchive(i32 slot, i32 archive);
void Screen_FreeArchive(i32 slot);

// A member of such an archive. It belongs to the caller.
u8 *Screen_Unpack(i32 slot, i32 member);

// Where the picture of an animation's bitmap lies: entry of the screen's archive and record of its texture set.
struct ScreenPicture {
    u8 entry, record; // entry 0 for none
};
void Screen_BindPictures(const void *archive, const ScreenPicture *pictures, i32 count, Ref<TexRecord> *textures);

// Says in the log which bitmaps of a running animation have a picture of another size. For lists of pictures that only
// a disc can prove right.
void Screen_ComparePictures(const FlashPlayer &player, const ScreenPicture *pictures, i32 count);

void Screen_BeginFrame();
void Screen_EndFrame();
void Screen_DrawBackground(const TexSet *picture);

// From black, and to it.
void Screen_FadeIn();
void Screen_FadeOut();

// A picture that is all there is to see. Beside it, a wide screen goes on with the colours of its edges.
void Screen_DrawStill(const TexSet *picture);

enum ScreenTurn : i32 {
    kTurnPlayer,
    kTurnNone,   // the screen plays its leaving animation or fades out
    kTurnChosen, // the fade-out after a choice begins
    kTurnOver,
};

// To be asked once after each frame. While the picture fades out, so do voice and music.
ScreenTurn Screen_GetTurn(u32 flags, i32 *leaveCountdown);

// Whether the picture has faded in and the animation lets the player act: then a screen greets him, and tests begin.
bool Screen_HasCome(const FlashPlayer &player);

// Sets the flags and the countdown for leaving with a choice.
void Screen_Leave(u32 *flags, i32 *leaveCountdown);

void Screen_PlaySound(ScreenSound sound);
void Screen_PlayEffect(i32 effect); // one of the modes' own: their bank is the front end's

// Whether the first player confirms, with the sound for it; and whether a voice is over, which he may cut short so.
bool Screen_IsConfirmed();
bool Screen_IsHeard();
