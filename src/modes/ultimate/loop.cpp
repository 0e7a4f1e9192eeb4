/*
 * Carries a screen of the ultimate modes from its packed sprites to the faded-out picture. A
 * caller prepares its record with one of the two inits, starts the animation with UbScreen_Play
 * and hands its steps to UbScreen_Run, which calls them in each frame: update, talk, draw, then
 * input if the player has the turn. Input does not stop the loop itself: it calls UbScreen_Leave
 * or UbScreen_Cancel, and the frames go on until Screen_GetTurn says that the screen is over.
 */
#include "modes/ultimate/loop.h"

#include "main/progress.h"
#include "menus/screen.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"

namespace {

// Clears the whole record, so a caller must set its lipTable and the like afterwards.
void init(UbScreen *screen, const void *packed)
{
    *screen = {};
    screen->sprites = static_cast<u8 *>(Sprite_Unpack(packed, nullptr, nullptr));
    screen->talk.line = UbTalk::kNoLine;
    UbGuide_Init(&screen->guide);
}

} // namespace

void UbScreen_Init(UbScreen *screen, i32 member)
{
    init(screen, Archive_GetEntry(gMenuArc[kSlotUltimate], member));
}

void UbScreen_InitFromFile(UbScreen *screen, i32 archive)
{
    void *file = File_LoadSync(gProgress->menuArchives + archive, nullptr);
    init(screen, file);
    // The sprites have been unpacked into a buffer of their own, so the file can go at once.
    Heap_Free(file);
}

void UbScreen_Play(UbScreen *screen, i32 animation, i32 background, FlashTextures textures)
{
    screen->background = Archive_BindTextures(screen->sprites, background);
    Flash_Create(&screen->player, Archive_GetEntry(screen->sprites, animation), textures);
    Flash_Play(&screen->player, 1);
}

void UbScreen_Term(UbScreen *screen)
{
    Flash_Destroy(&screen->player);
    Heap_Free(screen->sprites);
    Dma_ResetBuffers();
}

void UbScreen_Update(UbScreen *screen)
{
    if (screen->countdown > 0)
        screen->countdown--;
    Flash_Advance(&screen->player);
}

i32 UbScreen_Run(const UbScreen *screen, const UbScreenSteps &steps)
{
    i32 result = 1;
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        steps.update();
        steps.updateTalk();
        steps.draw();
        Screen_EndFrame();
        i32 countdown = screen->countdown; // the update counts it down
        turn = Screen_GetTurn(screen->flags, &countdown);
        if (turn == kTurnPlayer && !screen->talk.step)
            steps.input(&result);
    }
    return result;
}

bool UbScreen_IsFirstInput(UbScreen *screen)
{
    if (screen->flags & UbScreen::kInputBegun)
        return false;
    screen->flags |= UbScreen::kInputBegun;
    return true;
}

void UbScreen_Leave(UbScreen *screen)
{
    Screen_Leave(&screen->flags, &screen->countdown);
}

void UbScreen_Cancel(i32 *result)
{
    Screen_FadeOut();
    Screen_PlaySound(kScreenCancel);
    *result = 0;
}

bool UbScreen_IsIdle(UbScreen *screen)
{
    constexpr i32 kIdleFrames = 1800;
    // True on the 1800th call in a row; the count then starts again, so the guide can speak up
    // repeatedly.
    if (++screen->idleFrames < kIdleFrames)
        return false;
    screen->idleFrames = 0;
    return true;
}
