/*
 * Lets the player pick one fighter, starting from the one in gProgress->teams[0][0] and writing
 * the new pick there only when the select isn't backed out of. The shared loop's callbacks carry
 * no context, so the state lives in gSoloSel, which exists from SoloSel_Init to SoloSel_Term. The
 * Sim uses the same screen with another guide and a single plate.
 */
#include "modes/ultimate/select/solo.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

Ref<SoloSelWork> gSoloSel;

namespace {

constexpr SelectTalk kTalk = {.guide = 0, .greeting = 54, .farewell = 55};
constexpr SelectTalk kSimTalk = {.guide = 1, .greeting = 22, .farewell = 23};
constexpr SelectTalk kOldFriendTalk = {.guide = 1, .greeting = 22, .farewell = 24};
constexpr i32 kOldFriend = 102; // the second guide knows this fighter

// Stays the same while the screen is up, since Ub_Main's loop writes the next step only after the
// screen has returned.
bool isSim()
{
    return gProgress->step == kStepSimSelect;
}

} // namespace

i32 SoloSel_Run(i32 member)
{
    SoloSel_Init(member);
    const i32 result = UltimateSelect_Run(&gSoloSel->select, {SoloSel_Update, SoloSel_Draw, SoloSel_Input});
    if (result)
        gProgress->teams[0][0] = gSoloSel->pick;
    SoloSel_Term();
    return result;
}

void SoloSel_Init(i32 member)
{
    gSoloSel = Heap_New<SoloSelWork>();
    SoloSelWork *work = gSoloSel;
    UltimateSelect_Init(&work->select, member, isSim() ? &kSimTalk : &kTalk);
    work->pick = gProgress->teams[0][0];
    // The picker works on work->pick through its address, so the pick is filled in beforehand.
    Picker_Init(&work->picker, work->select.screen.sprites, kUltimatePickerParts, 0, &work->select.loaders,
                &work->pick);
    work->picker.stepsToItems = 1;
    if (isSim())
        work->picker.maxPlates = 1;
    UltimateSelect_ShowFirstFace(&work->select, work->picker);
}

void SoloSel_Term()
{
    // The picker goes first, as it uses the sprites and loaders that UltimateSelect_Term gives up.
    Picker_Term(&gSoloSel->picker);
    UltimateSelect_Term(&gSoloSel->select);
    Heap_Free(gSoloSel);
    gSoloSel = nullptr;
}

void SoloSel_Update()
{
    Picker_Update(&gSoloSel->picker);
}

void SoloSel_Draw()
{
    UltimateSelect_Draw(&gSoloSel->select, kPageUltimateSolo, &gSoloSel->picker, nullptr);
}

void SoloSel_Input(i32 *result)
{
    FighterPicker *picker = &gSoloSel->picker;
    UltimateSelect *select = &gSoloSel->select;
    if (UbScreen_IsFirstInput(&select->screen))
        Picker_SendChip(picker, "fl_on_start");
    const PickerEvent event = Picker_Input(picker, &gPad[0]);
    if (event == kPickBack) {
        Screen_FadeOut();
        *result = 0;
    } else if (event == kPickTaken) {
        Flash_GotoLabel(&picker->reel.player, "fl_out", 1);
        if (isSim() && gSoloSel->pick.fighter == kOldFriend)
            select->talk = &kOldFriendTalk;
        UltimateSelect_Finish(select);
    }
}
