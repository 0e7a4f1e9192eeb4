// Where the player chooses between the ladder and the courses.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/loop.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

struct DiscFusionWork {
    static constexpr i32 kPlates = 2;

    UbScreen screen;
    Ref<const TextTable> messages;
    FlashPlayer front; // drawn over everything
    Ref<TexRecord> textures[18];
    Ref<TexRecord> frontTextures[4];
    TextBox texts[kPlates];
    i32 cursor; // 0 the ladder, 1 the courses
};
extern Ref<DiscFusionWork> gDiscFusion;

void DiscFusion_Init(i32 member);
void DiscFusion_Term();
void DiscFusion_Update();
void DiscFusion_UpdateTalk();
void DiscFusion_Draw();
void DiscFusion_Input(i32 *result);
