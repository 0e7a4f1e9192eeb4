/*
 * Draws the saga's still picture and, where there is one, an animation with clouds or smoke over
 * it. ModeBg_Init reads the saga from gProgress and binds its pictures from the caller's data,
 * ModeBg_Draw advances and draws once per call, and ModeBg_Term frees the work. A saga without
 * slots gets the still picture alone, which the other two notice by player.records.
 */
#include "modes/story/background.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "modes/story/story.h"
#include "sys/files/archive.h"
#include "sys/heap.h"

Ref<ModeBgWork> gModeBg;

namespace {

// The records of the pictures, by the animation's slots. One saga has no animation.
struct Slots {
    u8 count;
    u8 records[13];
};
constexpr Slots kSlots[kSagas] = {
    {6, {3, 2, 1, 0, 4, 5}},
    {6, {2, 1, 0, 3, 5, 4}},
    {3, {2, 1, 0}},
    {},
    {6, {0, 1, 2, 3, 4, 5}},
    {3, {2, 1, 0}},
    {13, {12, 11, 10, 7, 8, 9, 3, 4, 5, 6, 0, 1, 2}},
    {4, {3, 0, 1, 2}},
};

// Clouds and smoke that pass by.
struct Drift {
    i32 saga;
    const char *clip;
    i32 width, height;
    Real across, down;
};
// Each row moves along one axis and has 0 for the other. Saga 0 has two rows for each axis, which
// is just the room in ModeBgWork::across and down; a third would run past them.
constexpr Drift kDrifts[] = {
    {0, "mc_kumo_1", 512, 128, 0.609523809_r, 0.0_r},   {0, "mc_kumo_2", 512, 128, 0.474074074_r, 0.0_r},
    {0, "mc_kemuri_1", 128, 512, 0.0_r, 0.609523809_r}, {0, "mc_kemuri_2", 128, 512, 0.0_r, 0.474074074_r},
    {1, "mc_kumo", 512, 256, -0.568888888_r, 0.0_r},    {2, "mc_kumo", 512, 256, -0.426666666_r, 0.0_r},
    {5, "mc_kumo", 512, 128, -0.341333333_r, 0.0_r},    {6, "mc_kumo", 512, 256, -0.426666666_r, 0.0_r},
};

void drift()
{
    FlashPlayer *player = &gModeBg->player;
    // The counters begin anew on each call. As the rows keep their order, a clip finds the same
    // stored offset every time.
    i32 nextAcross = 0, nextDown = 0;
    for (const Drift &drift : kDrifts) {
        if (drift.saga != gModeBg->saga)
            continue;
        const bool isAcross = drift.across != 0.0_r;
        const i32 rect[4] = {0, 0, drift.width, drift.height};
        const FlashClipRef clip = Clip_Find(player, nullptr, drift.clip);
        FlashAnim_Scroll(player, &clip, rect, isAcross ? &gModeBg->across[nextAcross++] : nullptr,
                         isAcross ? nullptr : &gModeBg->down[nextDown++], drift.across, drift.down);
    }
}

} // namespace

void ModeBg_Init(const u8 *sagaData)
{
    constexpr i32 kPicture = 1, kAnimation = 9, kTextures = 10;
    gModeBg = Heap_New<ModeBgWork>();
    gModeBg->saga = gProgress->story.saga;
    gModeBg->picture = Archive_BindTextures(sagaData, kPicture);
    const Slots &slots = kSlots[gModeBg->saga];
    // Flash_Create is skipped, so the animation's records are not set up and drawing leaves it
    // out.
    if (slots.count == 0)
        return;
    // Slot i takes the record named by the table: for saga 0, slot 0 gets record 3 and slot 3 gets
    // record 0.
    for (i32 i = 0; i < slots.count; i++)
        gModeBg->textures[i] = Archive_GetTexture(sagaData, kTextures, slots.records[i]);
    Flash_Create(&gModeBg->player, Archive_GetEntry(sagaData, kAnimation), gModeBg->textures);
    Flash_Play(&gModeBg->player, 1);
}

void ModeBg_Term()
{
    if (gModeBg->player.records)
        Flash_Destroy(&gModeBg->player);
    Heap_Free(gModeBg);
    gModeBg = nullptr;
}

void ModeBg_Draw()
{
    FlashPlayer *player = &gModeBg->player;
    if (player->records)
        Flash_Advance(player);
    Port_MenuPage(kPageStoryBackground);
    Screen_DrawBackground(gModeBg->picture);
    if (player->records) {
        // The offsets are set after the advance and before the draw, so they show in the same
        // frame.
        drift();
        Flash_Draw(player);
    }
    Port_MenuPage(0);
}
