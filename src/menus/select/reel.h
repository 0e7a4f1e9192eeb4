// The reel of a select screen: seven chips with fighters, which show a row of the grid, a fighter's forms or the stored
// custom characters. What it showed before stays on it until the next change, since it scrolls out.
//
//     Reel_Init(&work->reel, sprites, kPictures, kAnimation, icons);
//     Reel_ShowRow(&work->reel, cells, row);
//     Reel_Scroll(&work->reel, "fl_reel_up");
#pragma once

#include "core/ref.h"
#include "menus/select/grids.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct ScreenPicture;
struct TexRecord;

constexpr i32 kReelPlaces = GridCell::kColumns;
constexpr i32 kReelPictures = 25;

struct FighterReel {
    FlashPlayer player;
    Ref<TexRecord> textures[kReelPictures];
    Ref<const u8> icons; // entry c + 1 is fighter c's
    i32 ids[kReelPlaces];
    i32 previous[kReelPlaces];
    i32 moving;
};

// The pictures for the animation's bitmaps, kReelPictures of them; those of the chips stay empty.
void Reel_Init(FighterReel *reel, const void *sprites, const ScreenPicture *pictures, i32 animation, const void *icons);
void Reel_Term(FighterReel *reel);
void Reel_Update(FighterReel *reel);

void Reel_ShowRow(FighterReel *reel, const GridCell *cells, i32 row);
void Reel_ShowForms(FighterReel *reel, const GridCell &cell);

void Reel_Scroll(FighterReel *reel, const char *label); // "fl_reel_up", "fl_reel_down" or "fl_form"
void Reel_SendChip(FighterReel *reel, i32 place, const char *label);

// To be called before it is drawn. owner: the cell of its plate with the player's name, counted in rows of two.
void Reel_Prepare(FighterReel *reel, i32 owner, bool arrows);

// The first texture record of an icon.
TexRecord *Reel_GetIcon(const void *icons, i32 fighter);
