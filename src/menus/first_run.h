// What runs once after a start: controller, memory card, language, logos and the opening movie.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct TexSet;

void FirstRun_Main();

// For as long as it takes, since nothing can be answered without a controller.
void FirstRun_WaitPad();
void FirstRun_WaitPartition(i32 partition);

// The screen behind the memory card's first dialogue.
struct BootCardWork {
    static constexpr u32 kFlowStarted = 0x08;

    Ref<const u8> member;
    Ref<u8> sprites;
    u32 flags;
    i32 leaveCountdown;
    i32 flowResult;
};
extern Ref<BootCardWork> gBootCard;

void BootCard_Init(i32 member);
void BootCard_Run(i32 member);
void BootCard_OnFlowDone(void *, u32);

struct LogoWork {
    static constexpr u32 kShown = 0x01;

    Ref<const TexSet> picture;
    u32 flags;
    i32 holdFrames;
    i32 frame;
};

// Hold and fade in frames. Fades not from or to black are from and to white.
void Logo_Show(const void *list, i32 entry, i32 hold, i32 fade, i32 skippable, i32 inFromBlack, i32 outToBlack);
void Logo_ShowAll(const void *list);
