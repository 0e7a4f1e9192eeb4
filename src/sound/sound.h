// Sound effects and their banks.
//
// Up to eight banks are loaded at a time, each in a slot that a flag names. Commands leave with the frame's Snd_Update.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

enum SndBankFlag : i32 {
    kSndMenus = 1 << 0, // and dialogs
    kSndFrontEnd = 1 << 1,
    kSndBattle = 1 << 2,
    kSndStage = 1 << 3,
    kSndVoices = 1 << 4, // of the first fighter; those of the second follow
};

// What all menus play for the player's moves, of kSndMenus.
enum ScreenSound : i32 {
    kScreenMove = 0,
    kScreenConfirm = 1,
    kScreenCancel = 2,
    kScreenOpen = 4, // of windows
    kScreenClose = 5,
    kScreenRefused = 7,
};

// A bank's file in memory. Each part ends where the next begins.
struct SndBankImage {
    u32 parts; // 3
    u32 body;  // samples for the sound memory
    u32 header;
    u32 sequence;
    u32 end;
};
static_assert(sizeof(SndBankImage) == 20);

struct SndBank {
    static constexpr i32 kLoopBits = 256;

    u32 memory; // in the sound processor's sample memory, 0 while the slot is empty
    Ref<u8> sequenceBuffer;
    Ref<u8> headerBuffer;
    Ref<const u8> body;
    Ref<const u8> header;
    Ref<const u8> sequence;
    i32 bodySize;
    i32 headerSize;
    i32 sequenceSize;
    i32 memorySize;
    i32 headerBufferSize;
    i32 sequenceBufferSize;
    i32 uploadPending;
    i32 uploadRunning;
    u8 highestEffect;
    u8 loopBits[kLoopBits / 8];
};
static_assert(sizeof(SndBank) == 92);

struct SndMgr {
    SndBank banks[8];
    Ref<u8> staging; // bodies pass through here, one at a time
    i32 markCount;
    i32 freeMarks[16]; // what was free in the sample memory
};
extern Ref<SndMgr> gSndMgr;

// Nonzero while the other player's pause menu runs in an online battle: effects then play at volume 0.
extern i32 gPortSeSilent;

void Snd_Init();
void Snd_Reset();
void Snd_Update();

// With `now` 0 the caller keeps the image until Snd_IsUploadDone. It may be null: some of the disc's files are empty.
void Snd_LoadBank(i32 flags, SndBankImage *image, i32 now);
void Snd_LoadBankFile(i32 flags, i32 file);
void Snd_ReloadBank(i32 flags, SndBankImage *image, i32 now); // stage and voices only
void Snd_UnloadBank(i32 flags);
i32 Snd_IsBankLoaded(i32 flags);
i32 Snd_IsUploadDone();

// These return the effect's handle, or -1 when it cannot be played. Volume 0 to 127, pan -64 (left) to 63, pitch in
// 64ths of an octave.
i32 Snd_PlaySe(i32 flags, i32 effect);
i32 Snd_PlaySeEx(i32 flags, i32 effect, i32 volume, i32 pan, i32 pitch);

void Snd_StopSe(i32 flags, i32 effect);
i32 Snd_StopHandle(i32 handle); // 0 when the frame's commands have no room for it
void Snd_StopBank(i32 flags);
void Snd_StopBankAndResume(i32 flags);
void Snd_SetPause(i32 flags, i32 pause);
void Snd_SetStereo(i32 stereo);
void Snd_SendFighters();

i32 Snd_IsLoopSe(i32 flags, i32 effect);
i32 Snd_GetVagMax(i32 flags);

// The highest volume option times the usual factor of a slot.
constexpr i32 kSndVolumeUnit = 1152;

// From the game's units to the driver's.
i32 Snd_ScaleVolume(i32 slot, i32 volume);
i32 Snd_ScalePan(i32 pan);
i32 Snd_ScalePitch(i32 pitch);
i32 Snd_BankIndex(i32 flags);

// What a bank that isn't loaded holds.
i32 SndHd_GetVagMax(const SndBankImage *image);
void SndHd_GetLoopBits(const SndBankImage *image, u8 *bits);
void SndHd_GetLoopFlags(const SndBankImage *image, u8 *flags);
const u8 *SndHd_GetVagInfo(const u8 *header);
