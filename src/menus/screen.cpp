/*
 * Keeps the archives of the menu modes in the slots of gMenuArc and gives the screens their common
 * frame, fades and way of leaving. A frame begins by updating input, sound and fade, and ends by
 * drawing the fade over what the screen drew. Screen_Leave marks a choice and starts a countdown,
 * which Screen_GetTurn runs down once a frame before it starts the fade-out and at last reports
 * the end.
 */
#include "menus/screen.h"

#include "gs/placement/placement.h"
#include "gs/registers.h"
#include "main/progress.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/file.h"
#include "sys/flash/format.h"
#include "sys/flash/player.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"

#include <algorithm>
#include <bit>
#include <cstdio>

u8 *Screen_LoadArchive(i32 slot, i32 archive)
{
    Ref<u8> &loaded = gMenuArc[slot];
    // A filled slot is returned whatever archive is asked for, so it must be freed before it can
    // take another.
    if (!loaded)
        loaded = static_cast<u8 *>(File_LoadSync(gProgress->menuArchives + archive, nullptr));
    return loaded;
}

void Screen_FreeArchive(i32 slot)
{
    if (gMenuArc[slot])
        Heap_Free(gMenuArc[slot]);
    // Lets the next load read the archive again, and makes a second call harmless.
    gMenuArc[slot] = nullptr;
}

u8 *Screen_Unpack(i32 slot, i32 member)
{
    return static_cast<u8 *>(Sprite_Unpack(Archive_GetEntry(gMenuArc[slot], member), nullptr, nullptr));
}

void Screen_BindPictures(const void *archive, const ScreenPicture *pictures, i32 count, Ref<TexRecord> *textures)
{
    for (i32 i = 0; i < count; i++) {
        const ScreenPicture &picture = pictures[i];
        // A null texture marks a bitmap that has no picture.
        textures[i] = picture.entry ? Archive_GetTexture(archive, picture.entry, picture.record) : nullptr;
    }
}

void Screen_ComparePictures(const FlashPlayer &player, const ScreenPicture *pictures, i32 count)
{
    // The power of two that a size is rounded up to: 200 and 256 both give 8, 257 gives 9.
    // Textures hold their sizes as such powers, so only these can be compared.
    const auto getPower = [](u16 size) { return static_cast<i32>(std::bit_width(size - 1u)); };
    for (i32 i = 0; i < std::min(count, Flash_GetRecordCount(player.records, kFlashBitmaps)); i++) {
        const TexRecord *picture = player.textures[i];
        u32 position = sizeof(FlashRecordHeader);
        const u8 *bitmap = Flash_GetRecord(player.records, kFlashBitmaps, i);
        // Each read moves the position on, so the width must be read before the height.
        const u16 width = Flash_ReadU16(bitmap, &position), height = Flash_ReadU16(bitmap, &position);
        if (!picture || !picture->imageOffset)
            continue;
        const auto tex0 = std::bit_cast<GsTex0>(picture->tex0);
        if (getPower(width) != tex0.log2Width || getPower(height) != tex0.log2Height)
            std::fprintf(stderr, "klw: selection: bitmap %d is %d x %d, its picture (entry %d, record %d) %d x %d\n", i,
                         width, height, pictures[i].entry, pictures[i].record, 1 << tex0.log2Width,
                         1 << tex0.log2Height);
    }
}

void Screen_FadeIn()
{
    ColorFade_StartIn(0, 0, 0, kScreenFade);
}

void Screen_FadeOut()
{
    ColorFade_StartOut(0, 0, 0, kScreenFade);
}

void Screen_BeginFrame()
{
    Gfx_BeginFrame();
    Pad_Update();
    Snd_Update();
    ColorFade_Update();
}

void Screen_EndFrame()
{
    // Drawn last, so that it darkens everything the screen has drawn.
    ColorFade_Draw();
    Gfx_EndFrame(1);
    Dma_Flush();
}

void Screen_DrawBackground(const TexSet *picture)
{
    constexpr i32 kOpaque = 128;
    Port_MenuFill(1);
    Sprite_DrawPicture(picture, 0, 0, kOpaque);
    // The fill is meant for the background alone and is turned off before anything else is drawn.
    Port_MenuFill(0);
}

void Screen_DrawStill(const TexSet *picture)
{
    constexpr i32 kOpaque = 128;
    Port_MenuPage(kPageStill);
    Sprite_DrawPicture(picture, 0, 0, kOpaque);
    Sprite_DrawBeside(picture);
    Port_MenuPage(0);
}

ScreenTurn Screen_GetTurn(u32 flags, i32 *leaveCountdown)
{
    // Both tests of the fade come before the flags, because kScreenLeaving stays set during the
    // fade. The other way round, the spent countdown would return kTurnNone forever and kTurnOver
    // would never be reached.
    if (ColorFade_IsFadingOut()) {
        Voice_FadeOutStep(0);
        Bgm_FadeOutStep();
        return kTurnNone;
    }
    if (ColorFade_IsOutDone())
        return kTurnOver;
    if (!(flags & kScreenLeaving))
        return kTurnPlayer;
    // With kLeaveFrames at 15, fifteen calls return kTurnNone. The sixteenth finds 0, starts the
    // fade and is the one that returns kTurnChosen.
    if ((*leaveCountdown)-- != 0)
        return kTurnNone;
    Screen_FadeOut();
    return kTurnChosen;
}

bool Screen_HasCome(const FlashPlayer &player)
{
    return ColorFade_IsInDone() && player.flags & FlashPlayer::kPad;
}

void Screen_Leave(u32 *flags, i32 *leaveCountdown)
{
    *flags |= kScreenChosen | kScreenLeaving;
    *leaveCountdown = kLeaveFrames;
}

void Screen_PlaySound(ScreenSound sound)
{
    Snd_PlaySe(kSndMenus, sound);
}

void Screen_PlayEffect(i32 effect)
{
    Snd_PlaySe(kSndFrontEnd, effect);
}

bool Screen_IsConfirmed()
{
    if (!(gPad[0].gamePressed & kGameCross))
        return false;
    Screen_PlaySound(kScreenConfirm);
    return true;
}

bool Screen_IsHeard()
{
    // The button is asked first, so a press has its sound even if the voice is already over.
    return Screen_IsConfirmed() || Voice_IsStopped(0);
}
