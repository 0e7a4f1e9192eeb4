// The item help window: an item's name, description, icons and picture. Its screen draws it in every frame, open or
// not.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;

struct ItemHelpWork {
    FlashPlayer player;
    Ref<TexRecord> textures[7];
    TextBox name, description;
};
extern Ref<ItemHelpWork> gItemHelp;

void ItemHelp_Init(const void *resource);
void ItemHelp_Term();
void ItemHelp_Open();
void ItemHelp_Close();
void ItemHelp_Draw(i32 item); // counted from 0

// The clips "mc_icon_item_orrelin" and "mc_icon_item_cost", which tell an item's kind and cost. Item -1 hides them.
void ItemIcons_Set(FlashPlayer *player, const char *parent, i32 item);
