// The data center: passwords, the characters that the player got from them, and his replays.
//
// This is what its screens share.
#pragma once

#include "core/real.h"
#include "menus/guide.h"
#include "platform/types.h"

struct FlashPlayer;

enum DcMember : i32 {
    kDcMenu = 1,
    kDcList = 2,
    kDcPasswords = 3,
    kDcReplays = 4,
};

// To be called in every frame once the player leaves. Returns 1 when the picture is black.
i32 Dc_FadeOut();

void Dc_InitGuide(MenuGuide *guide, const void *lipTable);

void Dc_ScrollSky(FlashPlayer *player, Real *place);

// A question of the screen's dialog, with the cursor at no. The answer closes it.
enum DcAnswer : i32 {
    kDcNone = 0,
    kDcYes = 1,
    kDcNo = -2,
};
void Dc_Ask(i32 message);
DcAnswer Dc_GetAnswer();
