/*
 * Lets fighters of a team battle bring a beaten ally back by standing near him.
 * TagRevive_PrepareInput steers the computer's helpers towards an ally and marks them as rescuing;
 * TagRevive_Update then observes all fighters, counts the helpers of each beaten one, and adds to
 * his progress until he gets up. Both work on sTagRevive, one record per actor, in which a fighter
 * can be helper or beaten. The room's rules are copied once by TagRevive_Reset, which must run
 * before the rest.
 */
#include "battle/tag/revive.h"

#include "actions/action.h"
#include "ai/tag.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion.h"
#include "core/environment.h"
#include "peer/tag_rules.h"
#include "stages/stage.h"

#include <algorithm>
#include <cstdio>

TagReviveRecord sTagRevive[10];

// The room's rules.
static i32 sTagReviveTeam[2]; // may be revived
// Measured in points of progress, not in ticks: a beaten fighter gains 4 to 8 points in each tick
// that he is helped.
static i32 sTagReviveTicks;
static i32 sTagReviveCharge; // helpers must charge their ki
static i32 sTagRevivePercent;
static Real sTagReviveRange;
static i32 sTagReviveAlpha;
static i32 sTagReviveCpu;

// Any count above 0 is enough to be helped; the cap merely keeps the number small.
constexpr i32 kMostSettled = 3; // ticks that are counted of one who lies still
constexpr i32 kPause = 60;      // ticks of a helper who gave up

static void stopRescue(i32 actor)
{
    BtlAi_TagRescueInput(actor, nullptr, 0, 0);
}

void TagRevive_Reset()
{
    // One helper adds 4 points a tick. A rule of 5 seconds makes 600 points: 150 ticks with one
    // helper, 75 with five or more.
    constexpr i32 kTicksPerSecond = 120; // one helper is worth four

    for (i32 actor = 0; actor < 10; actor++) {
        sTagRevive[actor] = {};
        sTagRevive[actor].rescueTarget = -1;
        stopRescue(actor);
    }
    sTagReviveTeam[0] = Port_TagRule(kTagReviveLeft);
    sTagReviveTeam[1] = Port_TagRule(kTagReviveRight);
    sTagReviveTicks = Port_TagRule(kTagReviveSeconds) * kTicksPerSecond;
    sTagReviveCharge = Port_TagRule(kTagReviveCharge);
    sTagRevivePercent = Port_TagRule(kTagReviveHealth);
    sTagReviveRange = Real(Port_TagRule(kTagReviveRadius));
    sTagReviveAlpha = Port_TagRule(kTagReviveOpacity);
    sTagReviveCpu = Port_TagRule(kTagReviveCpu);
}

i32 TagRevive_Downed(i32 actor)
{
    // The actor's number is checked first because the later tests use it to look things up.
    if (!TagCheck_IsActor(actor) || TagFusion_Busy(actor) || !sTagReviveTeam[TagBattle_Team(actor)] ||
        TagBattle_IsActorLoading(actor) || TagBattle_Pair(actor) >= 0 || BtlCharApi_GetHp(actor) > 0)
        return 0;
    const BtlChar *fighter = BtlChar_Get(actor);
    // Larger y is lower, so this is a fighter more than the revive radius below the stage's
    // bottom.
    const bool isInPit = fighter->pose.position.y > BtlStage_GetBottom() + sTagReviveRange; // nobody gets there alive
    return fighter->action == kActionLieDown && !isInPit && !BtlChar_IsFrozen(fighter) &&
           fighter->requestedAction < 0 && TagCheck_HasNothingQueued(fighter);
}

static bool isHelpingAction(i32 action)
{
    // The first test covers a whole range of the action enum, so an action inserted between these
    // two would count as helping too.
    return (action >= kActionNeutral && action <= kActionFreeDash) || action == kActionCharge ||
           action == kActionStealGauge;
}

i32 TagRevive_Idle(i32 actor)
{
    if (!TagCheck_IsActor(actor) || !TagCheck_IsAvailable(actor))
        return 0;
    const BtlChar *fighter = BtlChar_Get(actor);
    const i32 requested = fighter->requestedAction;
    // A request that keeps him in place, or lets him charge, doesn't disqualify a helper; any
    // other means that he is about to do something else.
    const bool stays =
        requested < 0 || requested == fighter->action || requested == kActionNeutral || requested == kActionCharge;
    return BtlChar_IsFree(fighter) && !BtlChar_IsFrozen(fighter) && isHelpingAction(fighter->action) && stays &&
           TagCheck_HasNothingQueued(fighter);
}

i32 TagRevive_InRange(i32 helper, i32 downed)
{
    constexpr Real kSight = 4.0_r;

    Vec4 from, to;
    BtlCharApi_GetBasePos(helper, &from);
    BtlCharApi_GetBasePos(downed, &to);
    return TagCheck_DistanceSq(&from, &to) <= sTagReviveRange * sTagReviveRange &&
           TagCheck_IsClear(&from, kSight, &to, kSight);
}

// An enemy near the helper or near whom he would help.
static bool isDangerous(i32 helper, i32 downed)
{
    // Squares of 50 and 65: the beaten ally needs a wider space free of enemies than the helper.
    constexpr Real kNearHelperSq = 2500.0_r, kNearDownedSq = 4225.0_r;

    for (i32 enemy = 0; enemy < TagBattle_Count(); enemy++) {
        if (TagBattle_Allied(helper, enemy) || BtlCharApi_GetHp(enemy) <= 0 || TagBattle_IsActorLoading(enemy))
            continue;
        if (TagAssist_Distance(enemy, helper) <= kNearHelperSq || TagAssist_Distance(enemy, downed) <= kNearDownedSq)
            return true;
    }
    return false;
}

static bool canBeHelped(i32 helper, i32 downed)
{
    return downed != helper && TagBattle_Allied(helper, downed) && sTagRevive[downed].settled &&
           TagRevive_Downed(downed);
}

static i32 chooseRescue(i32 actor)
{
    constexpr Real kLoyalty = 0.8_r;

    i32 best = -1;
    Real least = 0.0_r;
    for (i32 downed = 0; downed < TagBattle_Count(); downed++) {
        if (!canBeHelped(actor, downed) || isDangerous(actor, downed))
            continue;
        Real score = TagAssist_Distance(actor, downed);
        // Favours the present target so that a helper doesn't waver between two allies. If the old
        // one is at 1000, he scores 800, and another must be below 800 to replace him.
        if (downed == sTagRevive[actor].rescueTarget)
            score = score * kLoyalty;
        if (best < 0 || score < least) {
            least = score;
            best = downed;
        }
    }
    return best;
}

// The target is kept on purpose of the loyalty in chooseRescue; only the pause and the cleared
// flag stop the helper, and steer counts the pause down.
static void giveUp(i32 actor)
{
    sTagRevive[actor].rescuing = 0;
    sTagRevive[actor].giveUp = kPause;
    stopRescue(actor);
}

static void steer(i32 actor)
{
    TagReviveRecord *record = &sTagRevive[actor];
    // Cleared first, so that each early return below leaves him not rescuing; only an accepted
    // rescue input sets it again.
    record->rescuing = 0;
    if (record->giveUp > 0) {
        record->giveUp--;
        return;
    }
    if (!sTagReviveCpu || !BattleSide_IsCpu(actor) || !TagRevive_Idle(actor))
        return;

    const i32 downed = chooseRescue(actor);
    if (downed < 0) {
        const i32 old = record->rescueTarget;
        const bool isDown = old >= 0 && TagBattle_Allied(actor, old) && TagRevive_Downed(old);
        // A target who is still down is remembered even when no rescue is possible now, for
        // instance because an enemy is near.
        if (!isDown)
            record->rescueTarget = -1;
        if (!isDown || sTagRevive[old].settled) // who only stirs is no new goal, or a helper would never give up
            stopRescue(actor);
        return;
    }
    // The input for the old target is ended before one for the new target is asked for.
    if (downed != record->rescueTarget)
        stopRescue(actor);
    record->rescueTarget = downed;
    Vec4 goal;
    BtlCharApi_GetBasePos(downed, &goal);
    record->rescuing = BtlAi_TagRescueInput(actor, &goal, TagRevive_InRange(actor, downed), sTagReviveCharge);
    if (!record->rescuing)
        giveUp(actor);
}

void TagRevive_PrepareInput()
{
    if (!TagCheck_IsTeamFight())
        return;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        steer(actor);
}

// Compares a fighter with his state in the last tick and must run for all before help, since it
// clears the helper counts and refreshes the flags that help reads.
static void observe(i32 actor)
{
    constexpr Real kStillSq = 0.25_r;

    TagReviveRecord *record = &sTagRevive[actor];
    const i32 health = BtlCharApi_GetHp(actor);
    Vec4 position;
    BtlCharApi_GetBasePos(actor, &position);
    // Without a previous tick there is nothing to compare, so the first one counts as neither hurt
    // nor still.
    const bool isHurt = record->seen && health < record->lastHealth;
    if (isHurt && record->rescueTarget >= 0 && BattleSide_IsCpu(actor))
        giveUp(actor);
    record->still = record->seen && !isHurt && TagCheck_DistanceSq(&position, &record->lastPosition) < kStillSq;
    record->lastPosition = position;
    record->lastHealth = health;
    record->seen = 1;
    record->helpers = 0;
    // Progress is lost only when he has health again. One who is pushed or hit while down loses
    // just settled, so help pauses and later goes on from the same progress.
    if (health > 0)
        record->settled = record->progress = 0;
    else if (record->still && TagRevive_Downed(actor))
        record->settled = std::min(record->settled + 1, kMostSettled);
    else
        record->settled = 0;
}

static bool isCharging(i32 actor)
{
    const BtlChar *fighter = BtlChar_Get(actor);
    if (fighter->action == kActionCharge)
        return true;
    // In this mode the charge action isn't required: a computer's helper counts as charging
    // anyway, a player by holding the button.
    return TagBattle_DevCombatActive() && (BattleSide_IsCpu(actor) || fighter->input.held & button(kButtonCharge));
}

// Adds this fighter to the helpers of one ally at most, the nearest in range. The computer's
// helpers count only for the target they were steered to, and only while rescuing.
static void help(i32 actor)
{
    const bool isComputer = BattleSide_IsCpu(actor);
    const TagReviveRecord &record = sTagRevive[actor];
    if (!record.still || !TagRevive_Idle(actor) || (isComputer && !(sTagReviveCpu && record.rescuing)) ||
        (sTagReviveCharge && !isCharging(actor)))
        return;
    i32 nearest = -1;
    Real least = 0.0_r;
    for (i32 downed = 0; downed < TagBattle_Count(); downed++) {
        if (!canBeHelped(actor, downed) || (isComputer && downed != record.rescueTarget) ||
            !TagRevive_InRange(actor, downed))
            continue;
        const Real distance = TagAssist_Distance(actor, downed);
        if (nearest < 0 || distance < least) {
            least = distance;
            nearest = downed;
        }
    }
    if (nearest >= 0)
        sTagRevive[nearest].helpers++;
}

static void revive(i32 actor)
{
    TagReviveRecord *record = &sTagRevive[actor];
    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    const i32 maximum = gauge->maxHealth;
    // The percentage is taken in two parts to keep the products small: 30 percent of 40050 is 30 *
    // 400 + 30 * 50 / 100 = 12015. At least 1 is given, since 0 would leave him beaten.
    gauge->health = std::max(sTagRevivePercent * (maximum / 100) + sTagRevivePercent * (maximum % 100) / 100, 1);
    BtlAct_ClearQueue(fighter);
    BtlChar_ClearFlag(fighter, kFlagNotGrabbable);
    BtlChar_SetHeldFlag(fighter, kFlagLockedOn);
    BtlAct_Request(fighter, BtlChar_TestFlag(fighter, kFlagInWater) ? kActionQuickRecovery : kActionGetUp);
    // Kept in step with the new health, so that a hit before the next observe is noticed as a
    // loss.
    record->lastHealth = gauge->health;
    record->settled = record->progress = 0;
    record->revives++;
    if (Port_GetEnv("KLX_RENDER_TEST"))
        std::fprintf(stderr, "tag revive: actor=%d hp=%d max=%d helpers=%d count=%d\n", actor, gauge->health, maximum,
                     record->helpers, record->revives);
}

void TagRevive_Update()
{
    constexpr i32 kMostHelpers = 5;

    if (!TagCheck_IsTeamFight())
        return;
    const i32 count = TagBattle_Count();
    for (i32 actor = 0; actor < count; actor++)
        observe(actor);
    // Every helper is counted before any progress is added, so the order of the actors doesn't
    // change the sum.
    for (i32 actor = 0; actor < count; actor++)
        help(actor);
    for (i32 actor = 0; actor < count; actor++) {
        TagReviveRecord *record = &sTagRevive[actor];
        if (!record->helpers || !record->settled)
            continue;
        // Extra helpers add little: one gives 4, two give 5, and from the fifth on it stays at 8.
        record->progress += 3 + std::min(record->helpers, kMostHelpers);
        if (record->progress >= sTagReviveTicks && TagRevive_Downed(actor))
            revive(actor);
    }
}

i32 TagRevive_Busy(i32 actor)
{
    // The cast turns a negative actor into a huge number, so one comparison guards both ends of
    // the array.
    return TagCheck_IsTeamFight() && static_cast<u32>(actor) < 10 && sTagRevive[actor].rescuing;
}

i32 TagRevive_Hud(i32 actor, i32 *progress, i32 *ticks, i32 *helpers)
{
    // The outputs are written only when 1 is returned; after a 0 the caller must not read them.
    if (!TagCheck_IsTeamBattle() || !TagCheck_IsActor(actor) || !sTagRevive[actor].settled || !TagRevive_Downed(actor))
        return 0;
    *progress = sTagRevive[actor].progress;
    *ticks = sTagReviveTicks;
    *helpers = sTagRevive[actor].helpers;
    return 1;
}

i32 TagRevive_Opacity()
{
    return sTagReviveAlpha;
}

// The same radius limits helpers in TagRevive_InRange and sets the pit margin in TagRevive_Downed.
Real TagRevive_Radius()
{
    return sTagReviveRange;
}
