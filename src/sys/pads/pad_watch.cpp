/*
 * Polls both controllers once per update and turns a loss that lasts into a message, which the
 * draw call prints over a darkened screen. PadWatch_Update runs watchPort for each port, then
 * picks the message from their stable states; drawing and the queries read that result and don't
 * poll. All of them use the record that PadWatch_Init allocates, so they may run only between it
 * and PadWatch_Term.
 */
#include "sys/pads/pad_watch.h"

#include "battle/battle.h"
#include "battle/game.h"
#include "core/ref.h"
#include "main/progress.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/font/font.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gif.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

namespace {

// A controller that comes back within these frames was never missed.
constexpr i32 kSettleFrames = 6;

// The values from 0 up are added to the number of the first text in getText, so their order must
// match the archive: 9, 10 and 11.
enum WatchMessage : i32 {
    kNoMessage = -1,
    kFirstMissing = 0,
    kSecondMissing = 1,
    kBothMissing = 2,
};

struct PadWatch {
    i32 stable[2]; // 1: connected
    i32 current[2];
    i32 frames[2]; // that the current state has lasted
    i32 settled[2];
    i32 disabled;
    i32 message;
};
static_assert(sizeof(PadWatch) == 40);

Ref<PadWatch> gPadWatch;

// Any change restarts the count, and `stable` follows only once the new state has held. With the
// change seen in update 0, updates 1 to 6 count to 6 and update 7 writes `stable`; a return before
// that leaves it untouched.
void watchPort(PadWatch *watch, i32 port)
{
    const i32 connected = PadWatch_IsConnected(port);
    if (connected != watch->current[port]) {
        watch->settled[port] = 1;
        watch->frames[port] = 0;
        watch->current[port] = connected;
    } else if (watch->frames[port] < kSettleFrames) {
        watch->frames[port]++;
    } else {
        watch->settled[port] = 1;
        watch->stable[port] = connected;
    }
}

// A second controller that nobody needs counts as present, so a single player is asked for the
// first one only.
i32 chooseMessage(const PadWatch *watch)
{
    const bool second = watch->stable[1] || !PadWatch_NeedsTwo();
    if (watch->stable[0])
        return second ? kNoMessage : kSecondMissing;
    return second ? kFirstMissing : kBothMissing;
}

bool isMissing(const PadWatch *watch)
{
    return (watch->settled[0] || watch->settled[1]) && watch->message != kNoMessage;
}

const char16_t *getText(i32 message)
{
    constexpr i32 kFirstText = 9;
    return Archive_GetEntry<char16_t>(gCommonRes->bootFile, kFirstText + message);
}

void darkenScreen()
{
    // Coordinates are in sixteenths of a pixel, so the sprite reaches 16 pixels past each edge.
    constexpr i32 kOverhang = 16 * 16;
    Gfx_AddDefaultEnv();
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(
        &out, true,
        {{kGsAlpha_1, kGfxBlend},
         {kGsPrim, kGfxPlainSprite},
         {kGsRgbaq, Gif_Rgbaq(0x60000000)},
         {kGsXyz2, Gif_Xyz2(kScreenX - kOverhang, kScreenY - kOverhang)},
         {kGsXyz2, Gif_Xyz2(kScreenX + kScreenWidth * 16 + kOverhang, kScreenY + kScreenHeight * 16 + kOverhang)}});
    Dma_EndDirect(out);
}

} // namespace

bool PadWatch_NeedsTwo()
{
    if (Battle_GetWork()->running)
        return !BtlGame_IsReplay() && Battle_IsSplitScreen();
    if (!gProgress)
        return false;
    const i32 step = gProgress->step;
    return (step == kStepDuelSelect || step == kStepDuelTeamSelect) && gProgress->duelOpponent == 1;
}

// Both ports start as connected, so a controller that is absent from the start has to stay away as
// long as one pulled out later.
void PadWatch_Init()
{
    gPadWatch = Heap_New<PadWatch>();
    for (i32 port = 0; port < 2; port++)
        gPadWatch->stable[port] = gPadWatch->current[port] = 1;
}

void PadWatch_Term()
{
    Heap_Free(gPadWatch);
    gPadWatch = nullptr;
}

void PadWatch_SetEnabled(i32 on)
{
    gPadWatch->disabled = !on;
}

i32 PadWatch_IsConnected(i32 port)
{
    return Pad_GetStatus(port) != PadState::kMissing;
}

void PadWatch_Update()
{
    PadWatch *watch = gPadWatch;
    // Cleared before the check of `disabled`, so a watch that is switched off reports nothing
    // missing from its next update on.
    watch->message = kNoMessage;
    watchPort(watch, 0);
    watchPort(watch, 1);
    if (!watch->disabled && (watch->settled[0] || watch->settled[1]))
        watch->message = chooseMessage(watch);
}

void PadWatch_Draw()
{
    PadWatch_DrawMessage();
}

void PadWatch_DrawMessage()
{
    constexpr i32 kSilentMode = 7;
    const PadWatch *watch = gPadWatch;
    // `disabled` is tested here as well, because a message chosen before the switch stays until
    // the next update.
    if (watch->disabled || !isMissing(watch) || (Battle_GetWork()->running && Battle_GetMode() == kSilentMode))
        return;

    const i32 first = Font_GetCmdCount();
    darkenScreen();
    const char16_t *text = getText(watch->message);
    Font_PushStyle();
    Font_SetAlign(1);
    Font_SetShadowMode(1);
    Font_SetClip(0, 0, kScreenWidth, kScreenHeight);
    Font_SetColorRGBA(255, 255, 255, 128);
    Font_SetShadowColorRGBA(0, 0, 0, 128);
    Font_PrintAt(kScreenWidth / 2, kScreenHeight / 2 - Font_GetHeight(text) / 2, text);
    Font_PopStyle();
    Font_Flush(first);
}

// When the result is 0, `port` is not written.
i32 PadWatch_GetMissing(i32 *port)
{
    const PadWatch *watch = gPadWatch;
    if (!isMissing(watch))
        return 0;
    if (port) {
        if (!watch->stable[0])
            *port = 0;
        else if (!watch->stable[1] && PadWatch_NeedsTwo())
            *port = 1;
    }
    return 1;
}

i32 PadWatch_IsPortMissing(i32 port)
{
    const PadWatch *watch = gPadWatch;
    return watch->settled[port] && watch->message != kNoMessage && !watch->stable[port];
}
