// How a saga ends: two guides talk about it, then a text rises that is read out.
#pragma once

#include "core/ref.h"
#include "modes/story/narration.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;

enum OutroStep : i32 {
    kOutroRests = 0, // the text may still rise; the player can leave
    kOutroTalks,
    kOutroWaitsForGuide,
    kOutroIsHeard,
    kOutroNarrates,
};

struct HistOutroWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kTalkStarted = 0x08;
    static constexpr i32 kNoVoice = -1;

    Ref<u8> sprites;
    Ref<u8> sagaData;
    Ref<const u8> lips;
    FlashPlayer player;
    Ref<TexRecord> textures[32];
    u32 flags;
    i32 leaveCountdown;
    i32 step;
    Ref<const char> cue; // what comes next in the talk
    i32 nextLine;
    i32 line;
    Narration narration;
};
extern Ref<HistOutroWork> gHistOutro;

// 1 when the ending movie is due.
i32 HistOutro_Run(i32 member);
void HistOutro_Init(i32 member);
void HistOutro_Term();
void HistOutro_Update();
void HistOutro_UpdateStep();
void HistOutro_Input();
void HistOutro_Draw();
void HistOutro_GuideGoto(i32 left, i32 out);
