/*
 * Runs the customise mode as a loop over steps: each screen runs until it is left, and its result
 * picks the next step. The loop ends at a step outside menu to shop, and the archive shared by the
 * screens is freed only then.
 */
#include "modes/customise/customise.h"

#include "console/console.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "modes/customise/equipment.h"
#include "modes/customise/shop.h"
#include "modes/customise/top.h"
#include "modes/modes.h"
#include "sound/stream.h"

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
        // The menu's result is used as an index, so it has to be 0, 1 or 2.
        return kNext[EvoTop_Run(kEvoMenu)];
    }
}

} // namespace

void EvoMode_Main()
{
    constexpr i32 kArchive = 4, kMusic = 2105;
    gProgress->evoPlate = -1;
    Screen_LoadArchive(kSlotCustomise, kArchive);
    for (bool plays = false; kStepEvoMenu <= gProgress->step && gProgress->step <= kStepEvoShop;) {
        if (gProgress->step == kStepEvoMenu && !plays) {
            Bgm_Play(kMusic);
            plays = true;
        }
        gProgress->step = runStep(gProgress->step);
        sceGsSyncPath(0, 0);
    }
    Adx_StopAll();
    Screen_FreeArchive(kSlotCustomise);
}
