/*
 * Edits one fighter's health rule in place in sTagHealth, at the entry that FighterRules_GetPlace
 * names. Left and right step a value, while Cross jumps through the usual ones or carries out an
 * action. The two exact HP rows share one step size, sTagHealthStep, and use zero for "automatic".
 * Whether the player may change anything isn't asked here, so the caller has to do that first.
 */
#include "menus/hub/hub.h"
#include "menus/hub/tag/fighter_rules.h"
#include "menus/screen.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace {

enum HealthRow : i32 { kMultiplier = 1, kMaximum, kPercent, kStart, kFreeze, kApply, kReset };
constexpr const char *kLabels[kHealthRows] = {
    "",
    "Health multiplier",
    "Exact maximum HP",
    "Starting health",
    "Exact starting HP",
    "Freeze health",
    "Apply to team",
    "Reset fighter",
};
constexpr i32 kSteps[] = {1, 10, 100, 1000, 10000, 100000, 1000000};

// The pointer follows the slot cursor and the team sizes, so fetch it again after either changes.
TagHealthRule *getRule()
{
    const TagPlace slot = FighterRules_GetPlace();
    return &sTagHealth[slot.team][slot.place];
}

// Any row but the maximum gives the starting HP, so call it for the two exact rows only.
i32 *getExact(i32 row)
{
    return row == kMaximum ? &getRule()->maximum : &getRule()->start;
}

// Cross goes through the usual ones.
i32 nextMultiplier(i32 value)
{
    constexpr i32 kUsual[] = {10, 40, 100};
    // Finds the first usual value above the present one, which needs the list in rising order: 1
    // gives 10, 25 gives 40, and 100 finds none and starts again at 1.
    const i32 *next = std::ranges::upper_bound(kUsual, value);
    return next == std::end(kUsual) ? 1 : *next;
}

// Goes down and round: 100, 50, 10 and back to 100. A value in between drops to the next one
// below, so 30 gives 10.
i32 nextPercent(i32 value)
{
    return value > 50 ? 50 : value > 10 ? 10 : 100;
}

void applyToTeam()
{
    const TagHealthRule rule = *getRule();
    // Fills all five places, so a fighter added to the team later has the same rule.
    std::ranges::fill(sTagHealth[FighterRules_GetPlace().team], rule);
    Qv_Notice("Health settings applied to the selected team.");
}

void changeValue(i32 row, RuleChange change)
{
    TagHealthRule *rule = getRule();
    switch (row) {
    case kMultiplier:
        rule->multiplier =
            change.side ? Ps_Wrap(rule->multiplier + change.side, 1, 100) : nextMultiplier(rule->multiplier);
        break;
    case kPercent:
        rule->startPercent =
            change.side ? Ps_Wrap(rule->startPercent + change.side, 1, 100) : nextPercent(rule->startPercent);
        break;
    case kFreeze:
        rule->isFrozen = !rule->isFrozen;
        break;
    default:
        // Cross counts as one step to the right. The exact values stop at their limits instead of
        // wrapping: 500 less a step of 1000 ends at 0, which is "automatic" again.
        const i32 step = (change.side ? change.side : 1) * kSteps[sTagHealthStep];
        *getExact(row) = std::clamp(*getExact(row) + step, 0, kHighestHealth);
    }
}

void fill(HubOption *option, const char *format, i32 value)
{
    std::snprintf(option->value, sizeof option->value, format, value);
}

// The step size is shown only on the row under the cursor, as in "9000 HP  [1000]"; the other
// exact row shows its value alone.
void describeExact(HubOption *option, i32 row)
{
    char value[24];
    Ps_Copy(value, "Automatic", sizeof value);
    if (*getExact(row))
        std::snprintf(value, sizeof value, "%d HP", *getExact(row));
    if (row == sTagHealthRow)
        std::snprintf(option->value, sizeof option->value, "%s  [%d]", value, kSteps[sTagHealthStep]);
    else
        std::snprintf(option->value, sizeof option->value, "%s", value);
}

} // namespace

bool HealthRules_IsExact(i32 row)
{
    return row == kMaximum || row == kStart;
}

// Moves the index into kSteps, not the step itself, and wraps, so going below 1 leads to 1000000.
void HealthRules_ChangeStep(i32 by)
{
    sTagHealthStep = Ps_Wrap(sTagHealthStep + by, 0, std::size(kSteps) - 1);
    Screen_PlaySound(kScreenMove);
}

// Zero stands for "automatic" in both exact fields. The caller plays the sound.
void HealthRules_SetAutomatic(i32 row)
{
    *getExact(row) = 0;
}

void HealthRules_Change(i32 row, RuleChange change)
{
    const bool isAction = row == kApply || row == kReset;
    // Applying and resetting overwrite whole rules, so they wait for Cross and ignore left and
    // right.
    if (isAction && !change.isConfirmed)
        return;
    if (row == kApply)
        applyToTeam();
    else if (row == kReset)
        *getRule() = kUsualHealth;
    else
        changeValue(row, change);
    Screen_PlaySound(isAction ? kScreenConfirm : kScreenMove);
}

HubOption HealthRules_GetOption(i32 row)
{
    const TagHealthRule *rule = getRule();
    HubOption option = {kLabels[row]};
    if (row == kMultiplier)
        fill(&option, "x%d", rule->multiplier);
    else if (row == kPercent)
        fill(&option, "%d%%", rule->startPercent);
    else if (row == kFreeze)
        Ps_Copy(option.value, kSwitchNames[rule->isFrozen != 0], sizeof option.value);
    else if (HealthRules_IsExact(row))
        describeExact(&option, row);
    return option;
}
