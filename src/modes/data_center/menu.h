// The data center's menu: three plates, and a guide who knows each visitor.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "modes/data_center/data_center.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

struct DcMenuWork {
    static constexpr u32 kLeaving = 0x01;
    static constexpr u32 kFading = 0x02;
    static constexpr u32 kStarted = 0x04;
    static constexpr u32 kGreeted = 0x08;

    Ref<u8> sprites;
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[16];
    MenuGuide guide;
    i32 plate;    // 0 passwords, 1 stored characters, 2 replays
    i32 exitStep; // 0 leaves the data center
    i32 visits;
    u32 flags;
    Real sky;
};
extern Ref<const DcMenuWork> gDcMenu; // while the screen runs

// Returns the progress step that the player has chosen, or 0.
i32 DcMenu_Run(i32 member);
void DcMenu_Init(DcMenuWork *menu, i32 member);
void DcMenu_Term(DcMenuWork *menu);
void DcMenu_Update(DcMenuWork *menu);
void DcMenu_Draw(DcMenuWork *menu);
void DcMenu_Input(DcMenuWork *menu);
void DcMenu_UpdateVoice(DcMenuWork *menu);
i32 DcMenu_CheckLeave(DcMenuWork *menu);
