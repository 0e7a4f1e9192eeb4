/*
 * Turns money into experience for the fighter under the cursor, one for one, and raises his level
 * as soon as the points suffice. The player sets work->amount digit by digit and confirms it.
 * EvoZ_StartTransfer then sets kTransferRuns, and each call of EvoZ_UpdateExperience moves a part
 * until the amount is 0, unless EvoZ_SkipTransfer moves the rest at once. The flag and not the
 * state says whether money still runs, because a level gained on the way changes the state to
 * kEvoZLevelUp.
 */
#include "modes/customise/experience.h"

#include "main/progress.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "modes/customise/equipment.h"
#include "modes/save/save_data.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kDigits = 5;

enum Sound : i32 {
    kCoin = 5,
    kAmount = 43,
    kDigit = 44,
    kBuy = 45,
    kNewLevel = 47,
};

i32 getUnit(i32 digit)
{
    // EvoZ_Pow gives 10 for a power of 0, so the units are handled here.
    return digit ? EvoZ_Pow(10, digit) : 1;
}

i32 getRoom(const EvoZWork *work)
{
    return ChrTbl_GetMaxExp(work->character) - EvoZ_GetRecord(work)->experience;
}

void changeAmount(EvoZWork *work, bool up)
{
    // Neither more than the player has nor more than the fighter can still take.
    const i32 most = std::min(gSaveData->money, getRoom(work));
    if (up ? work->amount >= most : work->amount <= 0)
        return;
    const i32 unit = getUnit(work->digit);
    // A step past a limit stops on it: with at most 1000, 950 plus 100 gives 1000, and 30 minus
    // 100 gives 0.
    work->amount = std::clamp(work->amount + (up ? unit : -unit), 0, most);
    Screen_PlayEffect(kAmount);
}

void changeDigit(EvoZWork *work, i32 step)
{
    EvoZ_ClipGoto(work, kClipDigit, "fl_off");
    // kDigits is added to keep the sum from going below 0: from digit 0, a step of -1 gives 4.
    work->digit = (work->digit + step + kDigits) % kDigits;
    EvoZ_ClipGoto(work, kClipDigit, "fl_on_loop");
    Screen_PlayEffect(kDigit);
}

void closePurchase(EvoZWork *work)
{
    Flash_GotoLabel(&work->player, "fl_zp_cansel", 1);
    EvoZ_ClipGoto(work, kClipDigit, "fl_off");
    EvoZ_ClipGoto(work, kClipPlate, "fl_on_start");
    EvoZ_ClipGoto(work, kClipSelector, "fl_on_start");
    work->state = kEvoZMenu;
    Screen_PlaySound(kScreenCancel);
}

// Returns whether the transfer goes on.
bool transfer(EvoZWork *work, i32 points)
{
    gSaveData->money -= points;
    EvoZ_GetRecord(work)->experience += points;
    // The amount is what is still to be moved, so it shrinks with the money.
    work->amount -= points;
    if (work->amount > 0)
        return true;
    work->flags &= ~EvoZWork::kTransferRuns;
    return false;
}

// All levels that the experience is enough for.
bool raiseLevel(EvoZWork *work)
{
    CharacterRecord *record = EvoZ_GetRecord(work);
    const u16 before = record->levels;
    // One payment may be enough for several levels. If they take 100, 200 and 300 points, 250
    // points lead from none to the second. A 0 ends the loop at the highest level.
    for (i32 next; (next = EvoZ_GetNextLevelExp(work)) && next <= record->experience;)
        record->levels++;
    if (record->levels == before)
        return false;
    Clip_Goto(&work->player, nullptr, "mc_ability_limit_up", "fl_ability_limit_up_in");
    work->state = kEvoZLevelUp;
    // A new level changes what the set may hold.
    EvoZ_RefreshStatus(work);
    Screen_PlayEffect(kNewLevel);
    return true;
}

void runTransfer(EvoZWork *work)
{
    constexpr i32 kStep = 33, kCoinFrames = 10;
    // The last part is whatever is left: 70 points go as 33, 33 and 4.
    const bool goesOn = transfer(work, std::min(work->amount, kStep));
    // During a level-up the state is left alone, and EvoZ_UpdateExperience picks the next one when
    // the animation ends.
    if (!goesOn && work->state == kEvoZTransfer)
        work->state = kEvoZPurchase;
    // Comes after the state is set, so that a level gained with the last points still shows its
    // animation.
    raiseLevel(work);
    // Sounds on the first call and then on every eleventh, as the count runs from 10 down to 0.
    if (work->transferTick-- == 0) {
        Screen_PlayEffect(kCoin);
        work->transferTick = kCoinFrames;
    }
}

} // namespace

void EvoZ_OpenPurchase(EvoZWork *work)
{
    EvoZ_ClipGoto(work, kClipPlate, "fl_ok");
    EvoZ_ClipGoto(work, kClipSelector, "fl_off_start");
    Flash_GotoLabel(&work->player, "fl_zp_in", 1);
    EvoZ_ClipGoto(work, kClipDigit, "fl_on_loop");
    work->amount = 0;
    work->state = kEvoZPurchase;
}

void EvoZ_InputPurchase(EvoZWork *work)
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & (kGameUp | kGameDown)) {
        changeAmount(work, pad.gameRepeat & kGameUp);
    } else if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        // Digit 0 is the units at the right, so left means a higher digit.
        changeDigit(work, pad.gameRepeat & kGameLeft ? 1 : -1);
    } else if (pad.gamePressed & kGameCross) {
        if (work->amount == 0)
            return Screen_PlaySound(kScreenRefused);
        EvoZ_Ask(work, kAskToBuy);
        Screen_PlayEffect(kBuy);
    } else if (pad.gamePressed & kGameTriangle) {
        closePurchase(work);
    }
}

void EvoZ_StartTransfer(EvoZWork *work)
{
    gProgress->flags |= ProgressRecord::kUnsaved;
    work->state = kEvoZTransfer;
    work->flags |= EvoZWork::kTransferRuns;
    work->transferTick = 0;
}

void EvoZ_SkipTransfer(EvoZWork *work)
{
    transfer(work, work->amount);
    // A level-up brings its own state and sound.
    if (raiseLevel(work))
        return;
    work->state = kEvoZPurchase;
    Screen_PlaySound(kScreenConfirm);
}

void EvoZ_UpdateExperience(EvoZWork *work)
{
    // Read before runTransfer, which may clear the flag in this same call.
    const bool runs = work->flags & EvoZWork::kTransferRuns;
    if (work->state == kEvoZLevelUp && work->player.flags & FlashPlayer::kEnded)
        work->state = runs ? kEvoZTransfer : kEvoZPurchase;
    if (runs)
        runTransfer(work);
}

i32 EvoZ_Pow(i32 a, i32 n)
{
    // Starts with a itself and multiplies n - 1 times: 10 and 3 give 10, 100, 1000.
    i32 power = a;
    while (n-- > 1)
        power *= a;
    return power;
}

i32 EvoZ_GetNextLevelExp(const EvoZWork *work)
{
    return ChrTbl_GetExp(work->character, work->row * GridCell::kColumns + work->column);
}

i32 EvoZ_GetLevelExp(const EvoZWork *work)
{
    const u16 levels = EvoZ_GetRecord(work)->levels;
    const ChrTblEntry *fighter = ChrTbl_Get(work->character);
    // Entry 0 belongs to level 1, hence the - 1. Levels past the end of the table take its last
    // entry.
    return levels == 0 ? 0 : fighter->experience[std::min<i32>(levels, std::size(fighter->experience)) - 1];
}
