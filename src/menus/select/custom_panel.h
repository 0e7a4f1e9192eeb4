// The panel beside a reel: four plates with the fighter's item sets, and his costume.
#pragma once

#include "core/ref.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct ScreenPicture;
struct TexRecord;
struct TextBox;

constexpr i32 kCustomPictures = 11;
constexpr i32 kCustomPlates = 4; // the first one for no items

struct CustomPanel {
    FlashPlayer player;
    Ref<TexRecord> textures[kCustomPictures];
    i32 plates;   // that can be chosen
    i32 costumes; // of the fighter under the cursor
};

void CustomPanel_Init(CustomPanel *panel, const void *sprites, const ScreenPicture *pictures, i32 animation);
void CustomPanel_Term(CustomPanel *panel);

void CustomPanel_SendPlate(CustomPanel *panel, i32 plate, const char *label);     // plates and costumes
void CustomPanel_SendCostume(CustomPanel *panel, i32 costume, const char *label); // count from 0

// To be called before it is drawn: the plates, and the costume's name or its number on a plate of its own. itemsLead:
// the plates with items lead into the item panel.
void CustomPanel_ShowPlates(CustomPanel *panel, i32 side, bool itemsLead);
void CustomPanel_ShowCostumeName(CustomPanel *panel, i32 costume, TextBox *box);
void CustomPanel_ShowCostumeNumber(CustomPanel *panel, i32 costume);
