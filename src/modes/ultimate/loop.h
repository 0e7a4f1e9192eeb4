// The frame loop that screens of the ultimate modes share, and what their records begin with.
//
//     DiscFusion_Init(member);
//     const i32 result = UbScreen_Run(&gDiscFusion->screen, {DiscFusion_Update, DiscFusion_UpdateTalk,
//                                                            DiscFusion_Draw, DiscFusion_Input});
//     DiscFusion_Term();
#pragma once

#include "core/ref.h"
#include "modes/ultimate/guide.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;

struct UbScreen {
    static constexpr u32 kInputBegun = 0x04; // beside kScreenChosen and kScreenLeaving

    Ref<u8> sprites;
    Ref<const u8> lipTable;
    Ref<const TexSet> background;
    FlashPlayer player;
    u32 flags;
    i32 countdown; // to the fade-out, or to what else the screen waits for
    i32 idleFrames;
    UbTalk talk;
    UbGuide guide;
};

// Unpacks a member of the modes' archive, or a disc file counted from the first menu archive. What the sprites hold is
// the caller's; the next one starts the animation.
void UbScreen_Init(UbScreen *screen, i32 member);
void UbScreen_InitFromFile(UbScreen *screen, i32 archive);
void UbScreen_Play(UbScreen *screen, i32 animation, i32 background, FlashTextures textures);

// Destroys the animation and frees the sprites.
void UbScreen_Term(UbScreen *screen);

// Counts down and advances the animation.
void UbScreen_Update(UbScreen *screen);

struct UbScreenSteps {
    void (*update)();
    void (*updateTalk)();
    void (*draw)();
    void (*input)(i32 *result); // not while a script of the guide runs
};

// Until the picture has faded out. The result is 1 unless the input writes another.
i32 UbScreen_Run(const UbScreen *screen, const UbScreenSteps &steps);

// True in the first frame in which the player can do something.
bool UbScreen_IsFirstInput(UbScreen *screen);

void UbScreen_Leave(UbScreen *screen); // with a choice
void UbScreen_Cancel(i32 *result);     // the fade-out begins at once

// To be asked in frames without input: true when the guide should say something.
bool UbScreen_IsIdle(UbScreen *screen);
