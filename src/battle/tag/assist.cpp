/*
 * Lets two allies in a team fight fire a technique each at one target together. TagAssist_ReadPads
 * turns buttons into requests, TagAssist_Update then runs the timers, moves waiting pairs on and
 * starts new ones, and TagAssist_TakeTechnique hands a fighter the slot that a launch has queued.
 * They share sTagAssist, a record per actor, whose wait is above 0 for the one who asked, -1 for
 * the partner he asked and 0 otherwise. The next update drops a queued technique, so it has to be
 * taken before that.
 */
#include "battle/tag/assist.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion.h"
#include "battle/tag/pads.h"
#include "battle/tag/relay.h"
#include "battle/tag/revive.h"
#include "core/environment.h"
#include "peer/tag_rules.h"
#include "sys/pads/pad.h"

#include <cstdio>
#include <cstring>

TagAssistRecord sTagAssist[10];
i32 sTagAssistEnabled;
static i32 sTagAssistTick;

// Both are squares, because TagAssist_Distance gives the square of the distance.
constexpr Real kReachSq = 14400.0_r;       // 120 units
constexpr Real kRelayReachSq = 360000.0_r; // 600

static bool isOn()
{
    return sTagAssistEnabled && TagCheck_IsTeamFight();
}

static bool isTraced()
{
    return Port_GetEnv("KLX_RENDER_TEST");
}

void TagAssist_Reset()
{
    std::memset(sTagAssist, 0, sizeof sTagAssist);
    // After the zeroing these would name actor 0 and slot 0, so they need -1 to mean none.
    for (TagAssistRecord &record : sTagAssist)
        record.partner = record.target = record.queuedTechnique = -1;
    sTagAssistTick = 0;
    sTagAssistEnabled = Port_TagRule(kTagJointAttacks);
}

i32 TagAssist_TargetValid(i32 actor, i32 target)
{
    // The target may be -1, so the range is tested before anything is asked about him.
    return TagCheck_IsActor(target) && !TagBattle_Allied(actor, target) && TagCheck_IsAvailable(target);
}

Real TagAssist_Distance(i32 a, i32 b)
{
    Vec4 from, to;
    BtlCharApi_GetBasePos(a, &from);
    BtlCharApi_GetBasePos(b, &to);
    return TagCheck_DistanceSq(&from, &to);
}

static bool isIdleAction(i32 action)
{
    return (action >= kActionNeutral && action <= kActionCloseMove) ||
           (action >= kActionJump && action <= kActionHop) || action == kActionCharge;
}

// Asked when a joint attack starts, at each update while it waits and again when the technique is
// taken, so whatever ends his idleness calls the attack off.
i32 TagAssist_Idle(i32 actor)
{
    if (!TagCheck_IsActor(actor) || !TagCheck_IsAvailable(actor) || TagRevive_Busy(actor) || TagFusion_Busy(actor))
        return 0;
    const BtlChar *fighter = BtlChar_Get(actor);
    return isIdleAction(fighter->action) && TagCheck_StaysAsHeIs(fighter);
}

static bool canFire(BtlChar *fighter, i32 slot)
{
    constexpr u32 kUnfit = BtlSuperBlock::kSacrifice | BtlSuperBlock::kEndsInFall;

    // The first test goes by the order of the types: those up to kChargeBeam pass, later ones
    // don't.
    return BtlSuper_GetType(fighter, slot) <= BtlSuperBlock::kChargeBeam &&
           !(BtlSuper_GetFlags(fighter, slot) & kUnfit) && BtlAct_CanQueueTechnique(fighter, slot);
}

i32 TagAssist_Technique(i32 actor)
{
    if (!TagAssist_Idle(actor))
        return -1;
    // Slot 3 gets its turn only when slot 2 can't be fired.
    for (i32 slot = 2; slot <= 3; slot++)
        if (canFire(BtlChar_Get(actor), slot))
            return slot;
    return -1;
}

static bool isRested(i32 actor)
{
    const TagAssistRecord &record = sTagAssist[actor];
    // Wait is tested against 0 and not for being above it, so that a partner who was asked, with
    // -1, isn't free either.
    return !record.wait && !record.launchWindow && !record.cooldown;
}

static bool canJoin(i32 actor)
{
    return isRested(actor) && !TagRelay_Engaged(actor) && TagAssist_Technique(actor) >= 0;
}

i32 TagAssist_CandidateFor(i32 actor, i32 cpuOnly)
{
    if (!canJoin(actor) || !TagAssist_TargetValid(actor, TagBattle_Target(actor)))
        return -1;
    i32 nearest = -1;
    Real least = kReachSq;
    for (i32 ally = 0; ally < TagBattle_Count(); ally++) {
        if (ally == actor || !TagBattle_Allied(actor, ally) || (cpuOnly && !BattleSide_IsCpu(ally)) || !canJoin(ally))
            continue;
        const Real distance = TagAssist_Distance(actor, ally);
        // An ally at exactly 120 units isn't taken, and of two at the same distance the lower
        // actor wins.
        if (distance < least) {
            least = distance;
            nearest = ally;
        }
    }
    return nearest;
}

// The press belongs to the joint attack alone.
static void consumePress(i32 actor, PadState *pad)
{
    TagBattle_ConsumeCommand(actor, kPadR3);
    // The held words are cleared too, so that code which goes by the button's state doesn't see it
    // either. The two groups of words use different bits for it.
    for (u32 *word : {&pad->held, &pad->pressed, &pad->repeat})
        *word &= ~u32{kPadR3};
    for (u32 *word : {&pad->gameHeld, &pad->gamePressed, &pad->gameRepeat})
        *word &= ~u32{kGameR3};
}

static void readPad(i32 actor)
{
    // Off the network only pads 0 and 1 are read. The cast turns a negative pad into a huge
    // number, so it is refused as well.
    if (BattleSide_GetControl(actor) != BattleSide::kHuman ||
        (!TagBattle_Network() && static_cast<u32>(BattleSide_GetPad(actor)) > 1))
        return;
    PadState *pad = TagBattle_CommandPad(actor);
    TagAssistRecord *record = &sTagAssist[actor];
    record->request = 0;
    record->held = (pad->held & kPadL2) != 0;
    // The latch lasts from an accepted press until the button is let go, so the later frames of
    // the hold are consumed too.
    if (!(pad->held & kPadR3))
        record->latch = 0;

    // A partner who was asked joins with R3 alone; whoever asks must hold L2 as well and have an
    // ally in reach. Any other press of R3 is left as it is.
    const bool joins = record->wait < 0;
    const bool asks = record->held && (record->wait > 0 || TagAssist_CandidateFor(actor, 0) >= 0);
    if (pad->pressed & kPadR3 && (joins || asks))
        record->latch = record->request = 1;
    if (record->latch)
        consumePress(actor, pad);
}

void TagAssist_ReadPads()
{
    if (!isOn())
        return;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        readPad(actor);
}

i32 TagAssist_Start(i32 actor, i32 partner)
{
    TagAssistRecord *record = &sTagAssist[actor];
    Vec4 point;
    record->fromRelay = 0;
    record->inPosition = 0;
    record->approach = -1;
    record->side = 0;
    // Side 1 is preferred, and -1 is tried when there is no formation on it. If both fail, the
    // function ends before it sets partner or wait, so no pair is waiting.
    for (const i32 side : {1, -1})
        if (!record->side && TagAssist_Formation(actor, partner, side, &point))
            record->side = side;
    if (!record->side)
        return 0;

    // Both must have passed TagAssist_CandidateFor just before, or a technique could be -1 here.
    record->partner = partner;
    record->target = TagBattle_Target(actor);
    record->technique = TagAssist_Technique(actor);
    record->partnerTechnique = TagAssist_Technique(partner);
    record->wait = TagAssistRecord::kWait;
    // The partner only points back and is marked with -1. Countdown, target and both techniques
    // stay in the record of the one who asked, which alone drives the pair.
    sTagAssist[partner].partner = actor;
    sTagAssist[partner].wait = -1;
    if (isTraced())
        std::fprintf(stderr, "tag joint: request actor=%d partner=%d target=%d\n", actor, partner, record->target);
    return 1;
}

static void traceCancel(i32 actor, const TagAssistRecord &record)
{
    if (!isTraced() || !TagCheck_IsActor(record.partner))
        return;
    std::fprintf(stderr,
                 "tag joint: cancel actor=%d partner=%d wait=%d idle=%d,%d actions=%X,%X target=%d valid=%d "
                 "distance2=%d\n",
                 actor, record.partner, record.wait, TagAssist_Idle(actor), TagAssist_Idle(record.partner),
                 BtlAct_GetCurrent(BtlChar_Get(actor)), BtlAct_GetCurrent(BtlChar_Get(record.partner)),
                 TagBattle_Target(actor), TagAssist_TargetValid(actor, record.target),
                 static_cast<i32>(TagAssist_Distance(actor, record.partner)));
}

// Sets no cooldown, so both may ask again at once, unlike after a launch.
void TagAssist_Cancel(i32 actor)
{
    TagAssistRecord *record = &sTagAssist[actor];
    traceCancel(actor, *record);
    const i32 partner = record->partner;
    record->partner = -1;
    record->wait = 0;
    // The partner is freed only if he still points back, so that a pair which he has formed with
    // somebody else stays whole.
    if (TagCheck_IsActor(partner) && sTagAssist[partner].partner == actor) {
        sTagAssist[partner].partner = -1;
        sTagAssist[partner].wait = 0;
    }
}

// Tests again all that held at the start, since either may have been struck or moved away
// meanwhile. The one who asked must also keep his target. A pair from the relay may be 600 units
// apart in place of 120.
static bool isReady(i32 actor)
{
    const TagAssistRecord &record = sTagAssist[actor];
    const i32 partner = record.partner;
    return TagCheck_IsActor(partner) && TagAssist_Idle(actor) && TagAssist_Idle(partner) &&
           TagAssist_TargetValid(actor, record.target) && TagBattle_Target(actor) == record.target &&
           TagAssist_Distance(actor, partner) <= (record.fromRelay ? kRelayReachSq : kReachSq) &&
           BtlAct_CanQueueTechnique(BtlChar_Get(actor), record.technique) &&
           BtlAct_CanQueueTechnique(BtlChar_Get(partner), record.partnerTechnique);
}

static bool partnerJoins(const TagAssistRecord &record)
{
    constexpr i32 kEarliestComputer = 81, kSteady = 2;

    // Such a pair needs no consent and launches at the first update that finds it ready.
    if (record.fromRelay)
        return true;
    if (BattleSide_GetControl(record.partner) == BattleSide::kHuman)
        return sTagAssist[record.partner].request;
    // Wait counts down, so the computer answers only once it has fallen to 81 and the pair has
    // been in position for a count of 2.
    return record.wait <= kEarliestComputer && record.inPosition >= kSteady;
}

static void launch(TagAssistRecord *record, i32 technique)
{
    // The partner is left in the record, since TagAssist_CameraPartner needs him after the launch.
    record->queuedTechnique = technique;
    record->launchWindow = TagAssistRecord::kLaunchWindow;
    record->cooldown = TagAssistRecord::kCooldown;
    record->wait = 0;
}

static void updateInitiator(i32 actor)
{
    TagAssistRecord *record = &sTagAssist[actor];
    // A partner has -1 and leaves here, so each pair is handled once per update.
    if (record->wait <= 0)
        return;
    // The countdown moves only while the pair is ready. A wait of 1 falls to 0 and cancels before
    // the partner is asked.
    if (!isReady(actor) || --record->wait <= 0) {
        TagAssist_Cancel(actor);
        return;
    }
    if (!partnerJoins(*record))
        return;
    const i32 partner = record->partner;
    // Comes before both launches: if the partner may not take the target, neither fires alone.
    if (!TagBattle_SetTarget(partner, record->target)) {
        TagAssist_Cancel(actor);
        return;
    }
    launch(record, record->technique);
    launch(&sTagAssist[partner], record->partnerTechnique);
    sTagAssist[partner].target = record->target;
    if (isTraced())
        std::fprintf(stderr, "tag joint: launch actors=%d,%d slots=%d,%d target=%d\n", actor, partner,
                     record->technique, record->partnerTechnique, record->target);
}

static void startForPlayer(i32 actor)
{
    const TagAssistRecord &record = sTagAssist[actor];
    // A partner whose press has just launched an attack still has his request set; the cooldown
    // from that launch keeps it from opening another here.
    if (!record.request || !record.held || !isRested(actor))
        return;
    const i32 partner = TagAssist_CandidateFor(actor, 0);
    if (partner >= 0)
        TagAssist_Start(actor, partner);
}

// Tests of single situations keep the computer from starting others.
static bool computerMayStart()
{
    const char *test = Port_GetTestEnv("KLX_TAG_ASSIST_TEST");
    return !test || !std::strcmp(test, "13") || !std::strcmp(test, "14") || !std::strcmp(test, "15");
}

static void startForComputer(i32 actor)
{
    constexpr i32 kInterval = 45, kOffset = 7;
    constexpr Real kNearestSq = 2500.0_r, kFarthestSq = 202500.0_r;

    const i32 target = TagBattle_Target(actor);
    // Each computer looks once in 45 ticks, 7 ticks apart from the next: actor 0 at 45 and 90,
    // actor 1 at 38 and 83. With ten actors no two share a tick.
    if (!BattleSide_IsCpu(actor) || (sTagAssistTick + kOffset * actor) % kInterval ||
        !TagAssist_TargetValid(actor, target))
        return;
    const Real distance = TagAssist_Distance(actor, target);
    // Squares again: the enemy must be between 50 and 450 units away.
    if (distance < kNearestSq || distance > kFarthestSq)
        return;
    const i32 partner = TagAssist_CandidateFor(actor, 1);
    if (partner >= 0 && TagAssist_Start(actor, partner) && isTraced())
        std::fprintf(stderr, "tag joint CPU: actor=%d partner=%d target=%d\n", actor, partner, target);
}

void TagAssist_Update()
{
    if (!isOn())
        return;
    const i32 count = TagBattle_Count();
    sTagAssistTick++;
    // The timers go down before anything launches, so a launch below keeps its full window and
    // cooldown until the next update.
    for (i32 actor = 0; actor < count; actor++) {
        TagAssistRecord *record = &sTagAssist[actor];
        record->queuedTechnique = -1;
        record->cooldown -= record->cooldown > 0;
        record->launchWindow -= record->launchWindow > 0;
    }
    for (i32 actor = 0; actor < count; actor++)
        updateInitiator(actor);
    // Players come before computers, so that a computer doesn't take the ally whom a player asks
    // for in the same frame.
    for (i32 actor = 0; actor < count; actor++)
        startForPlayer(actor);
    for (i32 actor = 0; actor < count && computerMayStart(); actor++)
        startForComputer(actor);
}

i32 TagAssist_Busy(i32 actor)
{
    if (!sTagAssistEnabled || !TagCheck_IsTeamBattle() || !TagCheck_IsActor(actor))
        return 0;
    const TagAssistRecord &record = sTagAssist[actor];
    // The cooldown doesn't count: he can't join another attack during it, but is free for
    // everything else that asks here.
    return record.wait || record.launchWindow || record.queuedTechnique >= 0;
}

i32 TagAssist_TakeTechnique(i32 actor)
{
    if (!isOn() || !TagCheck_IsActor(actor))
        return -1;
    TagAssistRecord *record = &sTagAssist[actor];
    const i32 technique = record->queuedTechnique;
    // Cleared before the tests, so a technique that he can't fire now is lost and not put off.
    record->queuedTechnique = -1;
    return technique >= 0 && TagAssist_Idle(actor) && TagAssist_TargetValid(actor, record->target) ? technique : -1;
}

// The value is written only for the three states with a countdown; for kCanAsk and kNothing the
// caller's number stays.
i32 TagAssist_Hud(i32 actor, i32 *partner, i32 *value)
{
    enum { kNothing, kCanAsk, kAsks, kIsAsked, kFires };

    if (!sTagAssistEnabled || !TagCheck_IsTeamBattle() || !TagCheck_IsActor(actor) || BtlCharApi_GetHp(actor) <= 0)
        return kNothing;
    const TagAssistRecord &record = sTagAssist[actor];
    *partner = record.partner;
    if (record.wait > 0) {
        *value = record.wait;
        return kAsks;
    }
    // His own wait is just the mark -1, so the time left comes from the record of the one who
    // asked.
    if (record.wait < 0) {
        *value = sTagAssist[record.partner].wait;
        return kIsAsked;
    }
    if (record.launchWindow > 0) {
        *value = record.launchWindow;
        return kFires;
    }
    if (!record.held)
        return kNothing;
    *partner = TagAssist_CandidateFor(actor, 0);
    return *partner >= 0 ? kCanAsk : kNothing;
}

static bool firesBeam(i32 actor)
{
    const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
    return action >= kActionBeam && action < kActionRepeatSuper;
}

i32 TagAssist_CameraPartner(i32 actor)
{
    if (!sTagAssistEnabled || !TagCheck_IsTeamBattle() || !TagCheck_IsActor(actor))
        return -1;
    const TagAssistRecord &record = sTagAssist[actor];
    const i32 partner = record.partner;
    // With no wait, a running cooldown shows that this pair has launched, for a cancelled one has
    // lost its partner.
    if (record.wait || record.cooldown <= 0 || !TagCheck_IsActor(partner))
        return -1;
    for (const i32 one : {actor, partner})
        if (BtlCharApi_GetHp(one) <= 0 || TagBattle_Pair(one) >= 0)
            return -1;
    // Both are shown during the launch window and then while either beam lasts, but no longer than
    // the cooldown.
    return record.launchWindow || firesBeam(actor) || firesBeam(partner) ? partner : -1;
}
