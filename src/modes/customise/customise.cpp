#include "modes/customise/customise.h"

#include "console/console.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "modes/customise/equipment.h"
#include "modes/customise/shop.h"
#include "modes/customise/top.h"
#include "modes/modes.h"
#include "sound/stream.h"
#include "sys/progress.h"

namespace {

// Returns the step that follows.
i32 runStep(i32 step)
{
    switch (step) {
    case kStepEvoShop:
        Shop_Run(kEvoShop);
        return kStepEvoMenu;
    case kStepEvoEquipment:
        EvoZ_Run(kEvoEquipment);
        return kStepEvoMenu;
    default:
        constexpr i32 kNext[] = {kStepMainMenu, kStepEvoEquipment, kStepEvoShop};
        return kNext[EvoTop_Run(kEvoMenu)];
    }
}

} // namespace

void EvoMode_Main()
{
    constexpr i32 kArchive = 4, kMusic = 2105;
    gProgress->evoPlate = -1;
    Screen_LoadArchive(kEvoArchiveSlot, kArchive);
    for (bool plays = false; kStepEvoMenu <= gProgress->step && gProgress->step <= kStepEvoShop;) {
        if (gProgress->step == kStepEvoMenu && !plays) {
            Bgm_Play(kMusic);
            plays = true;
        }
        gProgress->step = runStep(gProgress->step);
        sceGsSyncPath(0, 0);
    }
    Adx_StopAll();
    Screen_FreeArchive(kEvoArchiveSlot);
}

void EvoGuide_Init(EvoGuide *guide, const void *lipTable, i32 voices)
{
    *guide = {};
    guide->lipTable = static_cast<const u8 *>(lipTable);
    guide->voices = voices;
    guide->line = EvoGuide::kNoLine;
}

void EvoGuide_Say(EvoGuide *guide, i32 line)
{
    guide->line = line;
    Voice_PlayWithSubtitle(guide->lipTable, guide->voices, line);
}

void EvoGuide_Animate(EvoGuide *guide, FlashPlayer *player, i32 face, bool isSilent)
{
    const FlashClipRef eyes = Clip_FindFace(player, "_eye", face), mouth = Clip_FindFace(player, "_mouth", face);
    FlashAnim_Face(player, eyes, mouth, &guide->blink, &guide->mouth, !isSilent && !Voice_IsStopped(0));
}
