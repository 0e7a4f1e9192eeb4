// Who opens the pause menu and who drives it.
#include "hud/menu/pause_menu.h"

#include "battle/battle.h"
#include "battle/replay.h"
#include "battle/tag.h"
#include "battle/tag/pads.h"
#include "net/session.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"
#include "sys/pads/pad_watch.h"

static struct {
    i32 pads; // that may open it, from the first
    i32 owner;
} gBtlPause;

void BtlPause_Init(i32 pads)
{
    gBtlPause = {pads, 0};
}

void BtlPause_Term() {}

void BtlPause_Reset()
{
    // The number of pads stays as BtlPause_Init has set it.
    gBtlPause.owner = 0;
}

i32 BtlPause_GetPadCount()
{
    return gBtlPause.pads;
}

i32 BtlPause_GetPad()
{
    return gBtlPause.owner;
}

void BtlPause_SetPad(i32 pad)
{
    gBtlPause.owner = pad;
}

static bool isLoadedReplay()
{
    return BattleReplay_IsActive() && BattleReplay_IsLoaded();
}

i32 BtlPause_GetMenuPad()
{
    // The owner is kept as it is, so BtlPause_GetPad may name another pad than this does.
    return isLoadedReplay() ? 0 : gBtlPause.owner;
}

bool BtlPause_IsOthers()
{
    // A spectator drives neither player's menu, so for him the pads aren't compared at all.
    return Port_NetActive() && (Port_NetSpectating() || BtlPause_GetMenuPad() != Port_NetMe());
}

// -1 for nobody.
static i32 findStart(i32 pads)
{
    // If several press start in the same frame, the lowest pad wins.
    for (i32 pad = 0; pad < pads; pad++)
        if (gPad[pad].gamePressed & kGameStart)
            return pad;
    return -1;
}

i32 BtlPause_CheckOpen()
{
    const i32 pad = findStart(gBtlPause.pads);
    if (pad >= 0) {
        gBtlPause.owner = pad;
        return 1;
    }
    // Matters when no pad may open the menu: the first one can still end a demo, and the owner
    // doesn't change.
    if (Battle_GetMode() == kModeDemo)
        return findStart(1) >= 0;

    i32 missing;
    // Only offline does a missing pad pause the battle. That is done right here, with the missing
    // pad as owner, and the result stays 0 because nobody has pressed start.
    if (Port_NetActive() || TagBattle_Network() || !PadWatch_GetMissing(&missing))
        return 0;
    gBtlPause.owner = missing;
    gBattleWork.flags |= BattleWork::kMenuShown | BattleWork::kPaused;
    Adx_PauseSeVoice();
    Snd_SetPause(kSndBattle, 1);
    return 0;
}

i32 BtlPause_CheckStart()
{
    if (TagBattle_Network())
        return TagBattle_NetIntroSkip();
    return findStart(isLoadedReplay() ? 1 : gBtlPause.pads) >= 0;
}
