/*
 * Loads and draws the background of one tournament, which has a file of its own. TourBg_Init fills
 * the animation's texture slots from that file and from the caller's extras, and starts the
 * player; TourBg_Draw, called once a frame, advances it and draws it over a still picture. Both
 * TourBg_Draw and TourBg_Term work on gTourBg, so they need TourBg_Init before them.
 */
#include "modes/tournament/background.h"

#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "modes/tournament/tournament.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"

#include <algorithm>

Ref<TourBackground> gTourBg;

namespace {

constexpr i32 kFirstFile = 969;

struct Look {
    i32 pictureCount;
    u8 pictures[7]; // records of the file's set, by slot
    // The sign gives the direction; 0 leaves the clouds alone.
    Real cloudSpeed;
};
constexpr Look kLooks[kTournaments] = {
    {3, {0, 2, 1}, -0.142222222_r}, {7, {0, 4, 3, 2, 1, 6, 5}, 0.0_r}, {3, {0, 2, 1}, -0.170666666_r},
    {3, {0, 1, 2}, 0.0_r},          {3, {0, 2, 1}, 0.155151515_r},
};

} // namespace

void TourBg_Init(i32 tournament, const Ref<TexRecord> *extras)
{
    gTourBg = Heap_New<TourBackground>();
    TourBackground *background = gTourBg;
    background->sprites = Sprite_LoadFile(kFirstFile + tournament);
    background->tournament = tournament;
    background->picture = Archive_BindTextures(background->sprites, 1);

    const Look &look = kLooks[tournament];
    for (i32 i = 0; i < look.pictureCount; i++)
        background->textures[i] = Archive_GetTexture(background->sprites, 2, look.pictures[i]);
    // The extras follow the file's own pictures: slots 3 to 5 after three of them, 7 to 9 after
    // seven. That stays within the 11 textures.
    if (extras)
        std::copy_n(extras, kTourBgExtras, background->textures + look.pictureCount);
    Flash_Create(&background->player, Archive_GetEntry(background->sprites, 3), background->textures);
    Flash_Play(&background->player, 1);
}

void TourBg_Term()
{
    // The player was created from data inside the sprites, so it goes before they are freed.
    Flash_Destroy(&gTourBg->player);
    Heap_Free(gTourBg->sprites);
    Heap_Free(gTourBg);
    gTourBg = nullptr;
}

void TourBg_Draw()
{
    TourBackground *background = gTourBg;
    Flash_Advance(&background->player);
    Port_MenuPage(kPageTournamentBackground);
    Screen_DrawBackground(background->picture);
    const Real speed = kLooks[background->tournament].cloudSpeed;
    if (speed != 0.0_r) {
        constexpr i32 kSky[4] = {0, 0, 512, 256};
        const FlashClipRef cloud = Clip_Find(&background->player, nullptr, "mc_bg_move_obj_kumo");
        FlashAnim_Scroll(&background->player, &cloud, kSky, &background->cloud, nullptr, speed, 0.0_r);
    }
    Flash_Draw(&background->player);
    Port_MenuPage(0);
}
