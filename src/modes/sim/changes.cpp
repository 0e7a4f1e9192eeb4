// How the fighter's numbers change, and how the board shows it.
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/screen.h"
#include "modes/sim/board/commands.h"
#include "modes/sim/day.h"
#include "sys/random.h"

#include <algorithm>
#include <bit>
#include <cstdlib>

namespace {

constexpr i32 kPoints = 100; // for each of the score's units
constexpr i32 kMostScore = 65535, kFullHealth = 100;
// Steps run from -2 to 2 and are stored as 0 to 4, which is also the picture number
// SimDay_DrawChanges gives the mark.
constexpr i32 kNoStep = 2; // the amount that stands for no change of attack or defence
constexpr i32 kTextLevelUp = 87, kTextActions = 80;

SimChanges *changes()
{
    return &gSimDay->changes;
}

i32 *statOf(i32 stat)
{
    SimProgress &sim = gProgress->sim;
    i32 *stats[] = {&sim.simAttack, &sim.simDefence, &sim.simHealth, &sim.simScore};
    return stats[stat];
}

// The pending bit outlives single steps, so SimDay_NextChange can return this stat again until its
// amount is used up.
void take(SimChanges *change, i32 stat, i32 amount)
{
    change->amounts[stat] -= amount;
    if (change->amounts[stat] == 0)
        change->pending &= ~(1u << stat);
}

// One or two points at a time.
void showStep(SimChanges *change, i32 stat)
{
    // A rest of 5 may go as 2, 1, 2; a rest of -1 goes as -1 whatever the draw. The step leaves
    // the amounts now, but the stat itself changes only when the mark arrives and applyStep runs.
    const i32 rest = change->amounts[stat], most = 1 + static_cast<i32>(Rand_Range(2));
    const i32 step = rest > 0 ? std::min(rest, most) : std::max(rest, -most);
    take(change, stat, step);
    change->amount = step + kNoStep;
    change->mark = static_cast<i32>(Rand_Range(3));
    SimDay_Cmd(kSimStatIn);
}

// Points over the level's cap or below 0 are lost, since showStep has already taken them from the
// amount.
void applyStep(const SimChanges &change)
{
    constexpr i32 kSoundUp = 36, kSoundDown = 37;
    const i32 step = change.amount - kNoStep;
    i32 *stat = statOf(change.kind);
    *stat = std::clamp(*stat + step, 0, SimDay_GetCap());
    SimDay_Cmd(kSimStatMarks);
    Screen_PlayEffect(step < 0 ? kSoundDown : kSoundUp);
}

void apply(SimChanges *change)
{
    constexpr i32 kSoundHealthier = 26, kSoundWeaker = 27, kSoundScore = 28;
    if (change->kind == kSimAttack || change->kind == kSimDefence)
        return applyStep(*change);
    change->counting = 1;
    if (change->kind == kSimScore)
        Screen_PlayEffect(kSoundScore);
    else
        Screen_PlayEffect(change->amount < 0 ? kSoundWeaker : kSoundHealthier);
}

void letWork()
{
    for (const i32 button : {kSimTrain, kSimGoOut})
        SimDay_SetButton(1, button);
    // Restoring a button sends it to its unlit label, so one under the cursor has to be lit again.
    if (gSimDay->cursors[kSimAction] <= kSimGoOut)
        SimDay_ClipGoto(kSimBoard, kSimAction, "fl_on_start");
}

void makeRest()
{
    // With both off already there is nothing to do; going on would restart the highlight with each
    // point lost.
    if (SimDay_IsButtonOff(kSimTrain) && SimDay_IsButtonOff(kSimGoOut))
        return;
    for (const i32 button : {kSimTrain, kSimGoOut})
        SimDay_SetButton(0, button);
    gSimDay->cursors[kSimAction] = kSimRest;
    SimDay_ClipGoto(kSimBoard, kSimAction, "fl_on_start");
}

void countHealth(i32 *rest)
{
    i32 &health = gProgress->sim.simHealth;
    // The rest runs down even when health is at its limit, so the count still ends: 98 with 4 to
    // gain goes 99, 100, 100, 100.
    if (*rest > 0) {
        --*rest;
        health = std::min(health + 1, kFullHealth);
        if (health > kSimLeastHealth)
            letWork();
    } else if (*rest < 0) {
        ++*rest;
        health = std::max(health - 1, kSimLeastHealth);
        if (health <= kSimLeastHealth)
            makeRest();
    }
}

void countScore(i32 *rest)
{
    constexpr i32 kStep = 7;
    i32 &score = gProgress->sim.simScore;
    // A rest of 20 is counted as 7, 7 and 6.
    const i32 step = std::clamp(*rest, -kStep, kStep);
    *rest -= step;
    score = std::clamp(score + step, 0, kMostScore);
    if (step > 0 && SimDay_ReachesNextLevel())
        SimDay_Cmd(kSimLevelUp);
}

void count(SimChanges *change)
{
    i32 *rest = &change->amounts[change->kind];
    if (change->kind == kSimHealth)
        countHealth(rest);
    else
        countScore(rest);
    // A pending level-up holds the plate on the screen until endLevelUp clears the bit.
    if (*rest || change->pending & SimChanges::kLevelUp)
        return;
    SimDay_Cmd(change->kind == kSimHealth ? kSimHealthOut : kSimScoreOut);
    change->counting = 0;
}

void endLevelUp(SimChanges *change)
{
    u32 &flags = gSimDay->screen.flags;
    change->pending &= ~SimChanges::kLevelUp;
    SimDay_Cmd(kSimLightStars);
    if (!(flags & SimDayWork::kLevelUp))
        return;
    flags &= ~SimDayWork::kLevelUp;
    // A level-up found when the board was refreshed returns to the choice of actions with its
    // text; one from a score change returns to the event.
    gSimDay->state = change->levelUpAtStart ? kSimAction : kSimEvent;
    if (change->levelUpAtStart)
        gSimDay->message = kTextActions + gSimDay->cursors[kSimAction];
    change->levelUpAtStart = 0;
}

// The amount of health or score, on its plate.
struct AmountPlate {
    const char *plate, *digits, *arrow, *sign;
    i32 places;
};
constexpr AmountPlate kHealthPlate = {"mc_pt_up_down", "mc_pt_num%02d", "mc_pt_yajirusi", "mc_plus_minus", 5};
constexpr AmountPlate kScorePlate = {"mc_score_up_down", "mc_score_num%02d", "mc_score_yajirusi", "mc_score_plus_minus",
                                     9};

void drawAmount(const AmountPlate &look, bool shown, i32 amount)
{
    constexpr i32 kCell = 32;
    FlashPlayer *player = SimDay_GetPlayer(kSimChanges);
    Clip_Show(player, nullptr, look.plate, shown);
    if (!shown)
        return;
    const bool less = amount < 0;
    const ClipCell sign = {less ? kCell : 0, 0, kCell, kCell};
    Num_DrawChild(player, look.plate, look.digits, 0, look.places, std::abs(amount), kCell, kCell, kZerosHidden, 0);
    Clip_SetCell(player, look.plate, look.arrow, sign, less ? 0 : 1);
    Clip_SetCell(player, look.plate, look.sign, sign);
}

} // namespace

i32 SimDay_GetStat(i32 stat, i32)
{
    return stat == kSimScore ? gProgress->sim.simScore * kPoints : *statOf(stat);
}

i32 SimDay_GetCap()
{
    return gSimDay->levels[gProgress->sim.simLevel].cap;
}

i32 SimDay_GetTrainRank(i32 kind)
{
    // The rank is the count of first days already reached. Day 20 gives kind 0 rank 2 and kinds 1
    // and 2 rank 3; days before the first entry give 0.
    constexpr i32 kFirstDays[3][4] = {{10, 20, 30, 40}, {6, 13, 20, 27}, {6, 13, 20, 27}};
    const auto &days = kFirstDays[kind];
    return static_cast<i32>(std::ranges::upper_bound(days, gProgress->sim.simDay) - days);
}

// Replaces what was left for this stat instead of adding to it. Score arrives in points and is
// kept in hundreds, cut towards zero: 250 becomes 2.
void SimDay_AddChange(i32 stat, i32 amount)
{
    changes()->pending |= 1u << stat;
    changes()->amounts[stat] = stat == kSimScore ? amount / kPoints : amount;
}

i32 SimDay_NextChange()
{
    // Lower stat numbers come first. An empty mask gives its full width, which fails the test
    // below and becomes -1.
    const i32 next = std::countr_zero(changes()->pending);
    return next < kSimStats ? next : -1;
}

void SimDay_ShowChange()
{
    SimChanges *change = changes();
    const i32 next = SimDay_NextChange();
    if (next < 0)
        return;
    change->kind = next;
    if (next == kSimAttack || next == kSimDefence)
        return showStep(change, next);
    change->amount = change->amounts[next];
    // Health and score are shown in one go, so the bit goes now, while amounts keeps the rest for
    // count and amount the whole for the plate.
    change->pending &= ~(1u << next);
    SimDay_Cmd(next == kSimHealth ? kSimHealthIn : kSimScoreIn);
}

void SimDay_UpdateChanges()
{
    enum Trigger : u32 { kLeft = 1 << 0, kArrived = 1 << 1, kSurpriseOver = 1 << 2, kLevelUpOver = 1 << 3 };
    SimChanges *change = changes();
    const u32 triggers = SimDay_GetPlayer(kSimChanges)->triggers;
    // An arrival is applied before a leaving mark brings the next change, because
    // SimDay_ShowChange overwrites kind and amount. The end of a level-up comes after the return
    // to the event, so that its own choice of state wins.
    if (triggers & kArrived)
        apply(change);
    if (triggers & kLeft && SimDay_NextChange() >= 0)
        SimDay_Cmd(kSimShowChange);
    else if (triggers & (kLeft | kSurpriseOver) && gSimDay->state == kSimChange)
        gSimDay->state = kSimEvent;
    if (triggers & kLevelUpOver)
        endLevelUp(change);
    if (change->counting)
        count(change);
}

bool SimDay_ReachesNextLevel()
{
    const SimProgress &sim = gProgress->sim;
    // The last level is tested first, as it has no next row to read. A score equal to the row's is
    // not enough.
    return sim.simLevel < kSimLastLevel && sim.simScore > gSimDay->levels[sim.simLevel + 1].score;
}

void SimDay_RaiseLevel()
{
    SimDayWork *work = gSimDay;
    if (gProgress->sim.simLevel == kSimLastLevel) {
        work->screen.flags &= ~SimDayWork::kLevelUp;
        return;
    }
    // Climbs at least one level, then as many as the score allows, all under one animation.
    do
        gProgress->sim.simLevel++;
    while (SimDay_ReachesNextLevel());
    changes()->pending |= SimChanges::kLevelUp;
    Clip_Goto(SimDay_GetPlayer(kSimChanges), nullptr, "mc_level_up", "fl_start");
    work->message = kTextLevelUp;
    work->state = kSimChange;
    work->screen.flags |= SimDayWork::kLevelUp;
}

void SimDay_DrawChanges()
{
    const SimChanges &change = *changes();
    FlashPlayer *player = SimDay_GetPlayer(kSimChanges);
    const bool isStep = change.kind == kSimAttack || change.kind == kSimDefence;
    for (i32 i = 0; i < 3; i++) {
        const ClipName mark = Clip_Number("mc_mark%02d", i);
        Clip_Show(player, nullptr, mark.text, isStep && i == change.mark);
        Clip_SetTex(player, nullptr, mark.text, change.kind);
        Clip_SetTex(player, mark.text, "mc_pt_obj", change.amount);
    }
    drawAmount(kHealthPlate, change.kind == kSimHealth, change.amount);
    drawAmount(kScorePlate, change.kind == kSimScore, change.amount * kPoints);
}
