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
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/progress.h"

namespace {

constexpr i32 kArchiveSlot = 7, kArchive = 4;

void clipToWindow(void *argument)
{
    const auto *window = static_cast<const EvoWindow *>(argument);
    Sprite_SetScissor(window->left, window->right, window->top, window->bottom);
}

void showWholeScreen(void *)
{
    Sprite_SetScissor(0, 511, 0, 447);
}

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
    constexpr i32 kMusic = 2105;
    gProgress->evoPlate = -1;
    Screen_LoadArchive(kArchiveSlot, kArchive);
    for (bool plays = false; kStepEvoMenu <= gProgress->step && gProgress->step <= kStepEvoShop;) {
        if (gProgress->step == kStepEvoMenu && !plays) {
            Bgm_Play(kMusic);
            plays = true;
        }
        gProgress->step = runStep(gProgress->step);
        sceGsSyncPath(0, 0);
    }
    Adx_StopAll();
    Screen_FreeArchive(kArchiveSlot);
}

u8 *Evo_Unpack(i32 member)
{
    return static_cast<u8 *>(Sprite_Unpack(Archive_GetEntry(gMenuArc[kArchiveSlot], member), nullptr, nullptr));
}

void Evo_SetWindow(FlashPlayer *player, const FlashClipRef *clip, const EvoWindow *window)
{
    Flash_ClipSetCallbackA(player, clip, window ? clipToWindow : nullptr, const_cast<EvoWindow *>(window));
    Flash_ClipSetCallbackB(player, clip, window ? showWholeScreen : nullptr, nullptr);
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
    FlashAnim_Blink(player, &eyes, &guide->blink, 0);
    if (isSilent || Voice_IsStopped(0))
        FlashAnim_ShowNext2(player, &mouth, 0);
    else
        FlashAnim_Talk(player, &mouth, &guide->mouth, 0);
}
