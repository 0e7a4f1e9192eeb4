/*
 * Lets team mates strike a flying enemy on from one to the next. TagRelay_Hit keeps a record per
 * victim: who struck last, who before him, and how many links the chain has. TagRelay_ReadPads
 * notes which players want to join, and TagRelay_Update then ages the records, picks who dashes
 * and asks the last two of a full chain for a joint attack. What it picks waits in sTagRelayAction
 * until TagRelay_TakeAction fetches it, and the next update wipes it. TagRelay_Reaction and
 * TagRelay_LaunchYaw shape a relay strike and must be asked before TagRelay_Hit reports the
 * contact.
 */
#include "battle/tag/relay.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion.h"
#include "battle/tag/lockstep.h"
#include "battle/tag/pads.h"
#include "battle/tag/revive.h"
#include "core/environment.h"
#include "core/math/library.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>

static TagRelayRecord sTagRelay[10]; // by the fighter who is hit
// Counts updates. The tick of a hit also serves as its number in the record, by which a new hit is
// told from one already answered.
static i32 sTagRelayTick;

// By the fighter who joins a relay.
static i32 sTagRelayAction[10]; // for the action machine in this tick: kDash, kStrike or -1
static i32 sTagRelayTravel[10]; // ticks left of his dash
static i32 sTagRelayTarget[10]; // whom he dashes after
// Set when the strike is handed out; contact clears it, and so does an update that finds another
// action.
static i32 sTagRelayStrike[10]; // whom he strikes, or -1
static i32 sTagRelayPress[10];
static i32 sTagRelaySeen[10]; // the chain that he has joined last

constexpr i32 kDash = kActionHomingDash, kStrike = kActionDashStrikeDown;
constexpr i32 kDashTicks = 45, kHitTicks = 90, kFullTicks = 180, kFireTicks = 60;
constexpr i32 kFullLinks = 3;
constexpr i32 kDashKi = 5000;
// Distances are compared as squares, which is why updatePursuit() squares its reach as well.
constexpr Real kReachSq = 360000.0_r; // 600 units

static bool isOn()
{
    return sTagAssistEnabled && TagCheck_IsTeamFight();
}

static bool isTraced()
{
    return Port_GetEnv("KLX_RENDER_TEST");
}

static void clear(TagRelayRecord *record)
{
    *record = {-1, -1, 0, 0, 0, TagRelayRecord::kNone, -1};
}

void TagRelay_Reset()
{
    sTagRelayTick = 0;
    for (i32 actor = 0; actor < 10; actor++) {
        clear(&sTagRelay[actor]);
        sTagRelayAction[actor] = sTagRelayTarget[actor] = sTagRelaySeen[actor] = sTagRelayStrike[actor] = -1;
        sTagRelayPress[actor] = sTagRelayTravel[actor] = 0;
    }
}

static i32 actionOf(i32 actor)
{
    return BtlAct_GetCurrent(BtlChar_Get(actor));
}

static bool isReeling(i32 action)
{
    // While the victim is in one of these the chain lives; after a short grace, goesOn() ends it
    // once he is in another.
    constexpr i32 kReactions[] = {kActionThrown,      kActionStandingThrown, kActionSlamThrown,
                                  kActionDraggedDown, kActionLaunched,       kActionKnockBack,
                                  kActionBlowAway,    kActionSpinAway,       kActionBlowDown};
    return std::ranges::find(kReactions, action) != std::end(kReactions);
}

// An ally has sent him here, so the relay can go on.
static bool isSentBy(const TagRelayRecord &record, i32 other)
{
    // The last striker himself doesn't count: if he strikes again, the chain starts over at 0
    // links.
    return TagCheck_IsActor(record.actor) && record.actor != other && TagBattle_Allied(record.actor, other);
}

static bool hasHelper(i32 attacker)
{
    // Without a second ally who is loaded, alive and present nobody could carry on, so the hit
    // opens no chain.
    for (i32 ally = 0; ally < TagBattle_Count(); ally++)
        if (ally != attacker && TagBattle_Allied(attacker, ally) && !TagBattle_IsActorLoading(ally) &&
            BtlCharApi_GetHp(ally) > 0 && !TagFusion_Absent(ally))
            return true;
    return false;
}

static bool canLink(i32 attacker, i32 target, i32 reaction)
{
    constexpr i32 kKinds[] = {kReactLaunch, kReactBlowAway,      kReactSpinAway, kReactKnockBack, kReactThrow,
                              kReactGrab,   kReactStandingThrow, kReactSlam,     kReactDrag};

    // A record takes one hit per tick, since chain holds the tick of the last one; two blows
    // landing together can't make two links.
    const TagRelayRecord &record = sTagRelay[target];
    return std::ranges::find(kKinds, reaction) != std::end(kKinds) && BtlCharApi_GetHp(target) > 0 &&
           TagBattle_Pair(target) < 0 && TagBattle_Pair(attacker) < 0 && !TagAssist_Busy(attacker) &&
           !sTagAssist[attacker].cooldown && hasHelper(attacker) && record.chain != sTagRelayTick &&
           record.state <= TagRelayRecord::kRuns;
}

void TagRelay_Hit(i32 attacker, i32 target, i32 reaction, i32 previousAction)
{
    if (!isOn() || !TagCheck_IsActor(attacker) || !TagCheck_IsActor(target) || TagBattle_Allied(attacker, target))
        return;
    // Contact ends the strike, even when the hit makes no link; strikesOn() is false from here.
    sTagRelayStrike[attacker] = -1;
    if (Port_GetTestEnv("KLX_TAG_RELAY_TEST"))
        std::fprintf(stderr, "tag relay contact: actor=%d target=%d reaction=%X previous=%X\n", attacker, target,
                     reaction, previousAction);
    for (i32 victim = 0; victim < TagBattle_Count(); victim++) {
        TagRelayRecord *record = &sTagRelay[victim];
        if (victim != target && record->state && (record->actor == target || record->partner == target))
            clear(record); // who is hit can't go on
    }
    if (!canLink(attacker, target, reaction))
        return;

    TagRelayRecord *record = &sTagRelay[target];
    // previousAction is what the victim did before this blow, which may already have changed his
    // current action.
    const bool goesOn = record->state == TagRelayRecord::kRuns && record->timer > 0 && isSentBy(*record, attacker) &&
                        isReeling(previousAction);
    // Suppose A, B, A and C strike in turn. A's first hit gives 0 links and no partner, B's gives
    // 1 with partner A, A's second gives 2 with partner B, and C's gives 3 with partner A, which
    // makes the relay full.
    record->links = goesOn ? record->links + 1 : 0;
    record->partner = goesOn ? record->actor : -1;
    record->actor = attacker;
    record->age = 0;
    record->chain = sTagRelayTick;
    const bool isFull = record->links >= kFullLinks;
    record->timer = isFull ? kFullTicks : kHitTicks;
    record->state = isFull ? TagRelayRecord::kFull : TagRelayRecord::kRuns;
    if (isTraced())
        std::fprintf(stderr, "tag relay hit: actor=%d target=%d links=%d reaction=%X previous=%X\n", attacker, target,
                     record->links, reaction, previousAction);
}

static bool strikesOn(i32 attacker, i32 target)
{
    return isOn() && TagCheck_IsActor(attacker) && TagCheck_IsActor(target) && sTagRelayStrike[attacker] == target &&
           sTagRelay[target].state == TagRelayRecord::kRuns && isSentBy(sTagRelay[target], attacker);
}

i32 TagRelay_Reaction(i32 attacker, i32 target, i32 reaction, i32 previousAction)
{
    // Reactions below kReactStagger stay as they are. In a relay strike the rest become a
    // blow-away, so that the victim is reeling again and the next ally can follow.
    if (reaction < kReactStagger || !strikesOn(attacker, target) || !isReeling(previousAction) ||
        BtlCharApi_GetHp(target) <= 0 || TagBattle_Pair(attacker) >= 0 || TagBattle_Pair(target) >= 0)
        return reaction;
    return kReactBlowAway;
}

// Past the team mate rather than into him.
Real TagRelay_LaunchYaw(i32 attacker, i32 target, Real yaw)
{
    constexpr Real kNear = 20.0_r, kAside = 60.0_r;

    if (!strikesOn(attacker, target))
        return yaw;
    Vec4 mate, from;
    BtlCharApi_GetBasePos(sTagRelay[target].actor, &mate);
    BtlCharApi_GetBasePos(target, &from);
    Real x = mate.x - from.x, z = mate.z - from.z;
    const Real length = Port_sqrtf(x * x + z * z);
    if (length > kNear) {
        // Moves the aim 60 units to the side, at a right angle to the line. With the mate 100
        // ahead along z, x becomes 60 and z stays 100, a yaw of about 0.54 radians. Within 20
        // units there is no clear direction, and the given yaw stays.
        const Real sideX = z / length * kAside, sideZ = x / length * kAside;
        x = x + sideX;
        z = z - sideZ;
    }
    return x * x + z * z > kNear * kNear ? Port_atan2f(x, z) : yaw;
}

i32 TagRelay_Free(i32 actor)
{
    if (TagAssist_Idle(actor))
        return 1;
    if (!TagCheck_IsActor(actor) || !TagCheck_IsAvailable(actor) || TagRevive_Busy(actor) || TagFusion_Busy(actor))
        return 0;
    // A fighter already in a homing dash counts too, so he can join without stopping first.
    const BtlChar *fighter = BtlChar_Get(actor);
    return BtlChar_IsFree(fighter) && !BtlChar_IsFrozen(fighter) && fighter->action == kDash &&
           TagCheck_HasNothingQueued(fighter);
}

static bool seesTarget(i32 actor, i32 target)
{
    Vec4 from, to;
    BtlCharApi_GetBasePos(actor, &from);
    BtlCharApi_GetBasePos(target, &to);
    return TagCheck_IsClear(&from, BtlCharApi_GetHeight(actor) * 0.5_r, &to, BtlCharApi_GetHeight(target) * 0.5_r);
}

// Asked when the button is read, when the pursuer is picked and once more when the dash is handed
// out, as the victim may have landed or the Ki may be gone by then.
i32 TagRelay_Eligible(i32 actor, i32 target)
{
    if (!TagCheck_IsActor(target) || !TagRelay_Free(actor) || TagAssist_Busy(actor))
        return 0;
    const TagRelayRecord &record = sTagRelay[target];
    return record.state == TagRelayRecord::kRuns && isSentBy(record, actor) && record.links < kFullLinks &&
           !sTagAssist[actor].cooldown && TagAssist_TargetValid(actor, target) && TagBattle_Target(actor) == target &&
           isReeling(actionOf(target)) && BtlSide_GetKi(actor) >= kDashKi &&
           TagAssist_Distance(actor, target) <= kReachSq && seesTarget(actor, target);
}

i32 TagRelay_TakeAction(i32 actor)
{
    if (!isOn() || !TagCheck_IsActor(actor))
        return -1;
    const i32 action = sTagRelayAction[actor];
    const i32 target = TagBattle_Target(actor);
    BtlChar *fighter = BtlChar_Get(actor);
    // Emptied before the tests, so a refused action isn't tried again.
    sTagRelayAction[actor] = -1;
    if (action == kDash && TagRelay_Eligible(actor, target)) {
        // Ki is paid here and not when the dash is picked, so a dash that fails the second test
        // costs nothing.
        BtlMember_SpendKi(fighter, kDashKi, 0);
        sTagRelayTravel[actor] = kDashTicks;
        sTagRelayTarget[actor] = target;
        // Whoever is dashing already pays and gets his 45 ticks too, but needs no new action.
        return fighter->action == kDash ? -1 : kDash;
    }
    if (action == kStrike && sTagRelayTravel[actor] && fighter->action == kDash && BtlChar_IsFree(fighter) &&
        TagAssist_TargetValid(actor, sTagRelayTarget[actor])) {
        sTagRelayTravel[actor] = 0;
        sTagRelayStrike[actor] = sTagRelayTarget[actor];
        return kStrike;
    }
    return -1;
}

i32 TagRelay_Engaged(i32 actor)
{
    if (!sTagAssistEnabled || !TagCheck_IsTeamBattle() || !TagCheck_IsActor(actor))
        return 0;
    return std::ranges::any_of(sTagRelay, [actor](const TagRelayRecord &record) {
        return record.state && (record.actor == actor || record.partner == actor);
    });
}

Real TagRelay_RushScale(i32 actor)
{
    return isOn() && TagCheck_IsActor(actor) && sTagRelayTravel[actor] > 0 ? 2.0_r : 1.0_r;
}

i32 TagRelay_IgnoreBodyStop(i32 actor)
{
    // Asked of the victim. Ages 0 to 5 after a linked hit count; the opening hit, with 0 links,
    // doesn't.
    constexpr i32 kTicks = 6;

    if (!isOn() || !TagCheck_IsActor(actor))
        return 0;
    const TagRelayRecord &record = sTagRelay[actor];
    return record.state && record.links >= 1 && record.age < kTicks;
}

i32 TagRelay_FirstBeam(i32 actor)
{
    constexpr i32 kSlot = 2;
    constexpr u32 kUnfit = BtlSuperBlock::kSacrifice | BtlSuperBlock::kEndsInFall;

    const BtlChar *fighter = BtlChar_Get(actor);
    const i32 type = BtlSuper_GetType(fighter, kSlot);
    return (type <= BtlSuperBlock::kChargeBeam || type == BtlSuperBlock::kBeamToFinish) &&
           !BtlSuper_GetHitDirKind(fighter, kSlot) && !(BtlSuper_GetFlags(fighter, kSlot) & kUnfit);
}

static bool canAffordBeam(i32 actor)
{
    return BtlSide_GetKi(actor) >= BtlSuper_GetKiCost(BtlChar_Get(actor), 2);
}

i32 TagRelay_Hud(i32 actor, i32 *partner, i32 *links, i32 *timer)
{
    // The three out values are written for every result but kNothing, so the caller has to look at
    // the result first.
    enum { kNothing, kMayJoin, kRuns, kCanEnd, kNoBeam, kNoKi };

    if (!sTagAssistEnabled || !TagCheck_IsTeamBattle() || !TagCheck_IsActor(actor) || BtlCharApi_GetHp(actor) <= 0)
        return kNothing;
    const i32 target = TagBattle_Target(actor);
    if (!TagCheck_IsActor(target))
        return kNothing;
    const TagRelayRecord &record = sTagRelay[target];
    if (!record.state || !TagCheck_IsActor(record.actor) || !TagBattle_Allied(record.actor, actor))
        return kNothing;
    *partner = record.actor == actor ? record.partner : record.actor;
    *links = record.links;
    *timer = record.timer;
    if (record.state == TagRelayRecord::kRuns)
        return TagRelay_Eligible(actor, target) ? kMayJoin : kRuns;
    if (record.partner < 0)
        return kCanEnd;
    if (!TagRelay_FirstBeam(record.actor) || !TagRelay_FirstBeam(record.partner))
        return kNoBeam;
    return canAffordBeam(record.actor) && canAffordBeam(record.partner) ? kCanEnd : kNoKi;
}

i32 TagFusion_Ticking()
{
    return TagCheck_IsFighting();
}

static void readPad(i32 actor)
{
    // Bits 28 and 1, the same ones that TagBattle_ConsumeCommand takes for Cross.
    constexpr u32 kRelayCommand = 0x10000002;

    if (sTagRelayTravel[actor] || BattleSide_GetControl(actor) != BattleSide::kHuman ||
        !TagRelay_Eligible(actor, TagBattle_Target(actor)) ||
        (!TagBattle_Network() && static_cast<u32>(BattleSide_GetPad(actor)) > 1))
        return;
    PadState *pad = TagBattle_CommandPad(actor);
    if (!(pad->gamePressed & kGameCross))
        return;
    sTagRelayPress[actor] = 1;
    if (TagBattle_Network())
        TagOnline_Consume(TagFusion_InputActor(actor), kRelayCommand);
    // Cross is wiped from the pad as well, so that code reading this pad later in the tick doesn't
    // answer it again.
    for (u32 *word : {&pad->gameHeld, &pad->gamePressed, &pad->gameRepeat})
        *word &= ~u32{kGameCross};
    for (u32 *word : {&pad->held, &pad->pressed, &pad->repeat})
        *word &= ~u32{kPadCross};
}

void TagRelay_ReadPads()
{
    std::ranges::fill(sTagRelayPress, 0);
    if (!isOn())
        return;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        readPad(actor);
}

static void updatePursuit(i32 actor)
{
    constexpr i32 kStartTicks = 43; // in which the dash may not have begun yet
    constexpr Real kStrikeGap = 10.0_r;

    i32 *travel = &sTagRelayTravel[actor];
    if (!*travel)
        return;
    const i32 target = sTagRelayTarget[actor];
    const bool isDashing = actionOf(actor) == kDash;
    // The travel starts at 45, so at 44 and 43 another action is still allowed, while from 42 on
    // he must be dashing.
    const bool goesOn = --*travel > 0 && TagAssist_TargetValid(actor, target) && isReeling(actionOf(target)) &&
                        (isDashing || *travel >= kStartTicks) && !TagFusion_Busy(actor) && !TagRevive_Busy(actor);
    if (!goesOn) {
        *travel = 0;
        return;
    }
    const Real reach = BtlCharApi_GetRadius(actor) + BtlCharApi_GetRadius(target) + kStrikeGap;
    if (isDashing && TagAssist_Distance(actor, target) < reach * reach)
        sTagRelayAction[actor] = kStrike;
}

static bool canAct(i32 actor)
{
    return BtlCharApi_GetHp(actor) > 0 && !TagFusion_Busy(actor);
}

static bool stopDash(i32 actor)
{
    if (!TagRelay_Free(actor) || actionOf(actor) != kDash)
        return false;
    BtlAct_Request(BtlChar_Get(actor), kActionNeutral);
    return true;
}

// The last two of a full relay end it with their beams. A player leads the computer.
static void askForJointAttack(i32 victim)
{
    constexpr i32 kFirstBeam = 2;

    TagRelayRecord *record = &sTagRelay[victim];
    i32 leader = record->actor, partner = record->partner;
    if (!TagRelay_FirstBeam(leader) || !TagRelay_FirstBeam(partner))
        return;
    if (BattleSide_IsCpu(leader) && BattleSide_GetControl(partner) == BattleSide::kHuman)
        std::swap(leader, partner);
    // Stopping a dash takes this tick; the record stays full and is tried again in the next. As ||
    // ends at the first success, the partner is stopped later than the leader.
    if (stopDash(leader) || stopDash(partner))
        return;
    for (const i32 one : {leader, partner})
        if (!TagAssist_Idle(one) || TagAssist_Busy(one) || sTagAssist[one].cooldown ||
            !BtlAct_CanQueueTechnique(BtlChar_Get(one), kFirstBeam))
            return;
    if (TagAssist_Distance(leader, partner) > kReachSq || TagBattle_Target(leader) != victim ||
        !TagAssist_Start(leader, partner))
        return;
    sTagAssist[leader].technique = sTagAssist[leader].partnerTechnique = kFirstBeam;
    sTagAssist[leader].fromRelay = 1;
    // The two may have been swapped, and goesOn() looks up the assist under record->actor.
    record->actor = leader;
    record->partner = partner;
    record->state = TagRelayRecord::kAsked;
    record->timer = kFullTicks;
}

static bool goesOn(i32 victim)
{
    constexpr i32 kGrace = 3;

    TagRelayRecord *record = &sTagRelay[victim];
    // Reads the timer before lowering it: 90 lasts for 89 updates, and the 90th ends the chain.
    if (record->timer-- < 2 || TagBattle_Allied(victim, record->actor) || !TagCheck_IsAvailable(victim) ||
        !canAct(record->actor) || (record->partner >= 0 && !canAct(record->partner)))
        return false;
    const i32 age = record->age++;
    // The victim's action may lag behind the hit, so ages 0, 1 and 2 pass without a look at it.
    if (record->state == TagRelayRecord::kRuns)
        return age < kGrace || isReeling(actionOf(victim));
    if (record->state != TagRelayRecord::kAsked)
        return true;
    // While the window is closed the chain lives as long as the assist still waits; when it opens,
    // the record gets 60 ticks for the beams.
    if (!sTagAssist[record->actor].launchWindow)
        return sTagAssist[record->actor].wait != 0;
    record->state = TagRelayRecord::kFires;
    record->timer = kFireTicks;
    return true;
}

// Of all who could dash after the target, the one who asked goes, else the nearest of the computer's.
static bool isOutdone(i32 actor, i32 target, i32 other)
{
    // One pursuer per victim: whoever is dashing or striking already shuts out all others.
    if ((sTagRelayTravel[other] && sTagRelayTarget[other] == target) || sTagRelayStrike[other] == target)
        return true;
    // Of two players who press in the same tick the lower number goes, so both machines and
    // players get one clear answer.
    if (sTagRelayPress[actor] && sTagRelayPress[other] && other < actor && TagBattle_Target(other) == target)
        return true;
    // Nothing below holds a player back; the computer's fighters give way to him.
    if (!BattleSide_IsCpu(actor) || !TagRelay_Eligible(other, target))
        return false;
    if (sTagRelayPress[other])
        return true;
    // A computer's fighter who has answered this hit before doesn't hold back another.
    if (!BattleSide_IsCpu(other) || sTagRelaySeen[other] == sTagRelay[target].chain)
        return false;
    const Real own = TagAssist_Distance(actor, target), its = TagAssist_Distance(other, target);
    return its < own || (its == own && other < actor);
}

static void startPursuit(i32 actor)
{
    constexpr i32 kComputerDelay = 3;

    const i32 target = TagBattle_Target(actor);
    if (sTagRelayTravel[actor] || !TagRelay_Eligible(actor, target))
        return;
    for (i32 other = 0; other < TagBattle_Count(); other++)
        if (other != actor && isOutdone(actor, target, other))
            return;
    const TagRelayRecord &record = sTagRelay[target];
    // A hit sets age to 0 and each update adds 1 before this point, so the computer goes in the
    // third update at the earliest, which leaves players the first go.
    const bool computerGoes =
        BattleSide_IsCpu(actor) && record.age >= kComputerDelay && sTagRelaySeen[actor] != record.chain;
    if (!sTagRelayPress[actor] && !computerGoes)
        return;
    sTagRelayAction[actor] = kDash;
    // Marked when picked, not when the dash begins, so the computer tries once per hit.
    sTagRelaySeen[actor] = record.chain;
    if (isTraced())
        std::fprintf(stderr, "tag relay pursuit: actor=%d target=%d\n", actor, target);
}

void TagRelay_Update()
{
    std::ranges::fill(sTagRelayAction, -1);
    if (!isOn())
        return;
    const i32 count = TagBattle_Count();
    sTagRelayTick++;
    for (i32 actor = 0; actor < count; actor++)
        if (actionOf(actor) != kStrike)
            sTagRelayStrike[actor] = -1;
    for (i32 actor = 0; actor < count; actor++)
        updatePursuit(actor);
    for (i32 victim = 0; victim < count; victim++) {
        TagRelayRecord *record = &sTagRelay[victim];
        if (!record->state)
            continue;
        if (!goesOn(victim))
            clear(record);
        else if (record->state == TagRelayRecord::kFull && record->partner >= 0)
            askForJointAttack(victim);
    }
    // Comes last, so that it sees the chains as this tick left them, the ended ones gone.
    for (i32 actor = 0; actor < count; actor++)
        startPursuit(actor);
}
