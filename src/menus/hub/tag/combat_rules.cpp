/*
 * Edits how one fighter deals and takes damage, kept as a single word with two percentages and a
 * boss flag. A change reads the word of the fighter that FighterRules_GetPlace names, works out a
 * new one and writes it back if it differs. Applying to the team hands the same word to its other
 * places too. No copy is kept here, and the preset's name is worked out from the word whenever it
 * is drawn.
 */
#include "menus/hub/hub.h"
#include "menus/hub/tag/fighter_rules.h"
#include "menus/screen.h"
#include "peer/tag_lobby.h"

#include <cstdio>

namespace {

enum CombatRow : i32 { kPreset = 1, kBossMode, kDealt, kTaken, kApply, kReset };
constexpr const char *kLabels[kCombatRows] = {
    "", "Combat preset", "Boss mode", "Damage dealt", "Damage received", "Apply to team", "Reset fighter",
};

// Damage dealt sits in the low nine bits and damage received starts at bit 9. Percentages go up to
// 400, which fits below 512. The boss preset is 150 + 50 * 512 = 25750, plus its flag.
constexpr u32 makeWord(u32 dealt, u32 taken, u32 boss)
{
    return dealt | taken << 9 | boss;
}
constexpr u32 kStandard = TagCombat::kUsual, kBoss = makeWord(150, 50, TagCombat::kBoss);

// The last argument is 0 to read; the calls that store a word pass 1.
u32 readWord()
{
    const TagPlace slot = FighterRules_GetPlace();
    return static_cast<u32>(Qv_TagFighterCombat(slot.team, slot.place, 0, 0));
}

// Standard and boss swap with either direction. From a custom word, left gives boss, while right
// or Cross gives standard.
u32 nextPreset(u32 word, i32 side)
{
    if (word == kStandard || word == kBoss)
        return word == kStandard ? kBoss : kStandard;
    return side < 0 ? kBoss : kStandard;
}

// Left and right move by 5, so 100 becomes 95 or 105, and wrap within 25 to 400. Cross comes
// without a side and puts back 100.
u32 changePercent(u32 percent, RuleChange change)
{
    return change.side ? static_cast<u32>(Ps_Wrap(static_cast<i32>(percent) + 5 * change.side, 25, 400)) : 100;
}

u32 changeWord(u32 word, i32 row, RuleChange change)
{
    const u32 dealt = TagCombat::dealt(word), taken = TagCombat::taken(word), boss = word & TagCombat::kBoss;
    switch (row) {
    case kPreset:
        return nextPreset(word, change.side);
    case kBossMode:
        // From the standard word the whole boss preset is taken. Otherwise just the flag flips, so
        // switching it off again leaves 150 and 50 percent in place.
        return word == kStandard ? kBoss : word ^ TagCombat::kBoss;
    case kDealt:
        return makeWord(changePercent(dealt, change), taken, boss);
    case kTaken:
        return makeWord(dealt, changePercent(taken, change), boss);
    default:
        return kStandard;
    }
}

// A room takes the whole team in one call and may refuse it. Outside a room the five places are
// written one by one, including those beyond the team's present size.
bool giveToTeam(i32 team, i32 word)
{
    if (sTagConfigRoom)
        return Port_TagSharedCombatTeam(team, word);
    for (i32 place = 0; place < kTeamPlaces; place++)
        Qv_TagFighterCombat(team, place, word, 1);
    return true;
}

void applyToTeam()
{
    if (!giveToTeam(FighterRules_GetPlace().team, static_cast<i32>(readWord())))
        return Screen_PlaySound(kScreenCancel);
    Qv_Notice("Combat settings applied to the selected team.");
    Screen_PlaySound(kScreenConfirm);
}

const char *getPresetName(u32 word)
{
    return word == kStandard ? "Standard" : word == kBoss ? "Boss" : "Custom";
}

} // namespace

void CombatRules_Change(i32 row, RuleChange change)
{
    if ((row == kApply || row == kReset) && !change.isConfirmed)
        return;
    if (row == kApply)
        return applyToTeam();
    const u32 before = readWord(), word = changeWord(before, row, change);
    // Resetting a fighter who is already standard ends here, without a write or a sound.
    if (word == before)
        return;
    const TagPlace slot = FighterRules_GetPlace();
    Qv_TagFighterCombat(slot.team, slot.place, static_cast<i32>(word), 1);
    Screen_PlaySound(kScreenMove);
}

HubOption CombatRules_GetOption(i32 row)
{
    const u32 word = readWord();
    HubOption option = {kLabels[row]};
    if (row == kPreset)
        Ps_Copy(option.value, getPresetName(word), sizeof option.value);
    else if (row == kBossMode)
        Ps_Copy(option.value, kSwitchNames[(word & TagCombat::kBoss) != 0], sizeof option.value);
    else if (row == kDealt || row == kTaken)
        std::snprintf(option.value, sizeof option.value, "%u%%",
                      row == kDealt ? TagCombat::dealt(word) : TagCombat::taken(word));
    return option;
}
