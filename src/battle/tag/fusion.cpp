/*
 * Turns two allies of a tag-team battle into one fighter, with one record for each actor. An
 * invitation opens the records of both, and the update counts it down, drops it when the two no
 * longer fit, and starts the fusion once there is consent. From then on the inviter's record leads
 * through kStarts and kFused, while the partner stays kAbsent and is held out of the fight.
 * Separation, or a start that comes to nothing, clears both records. TagFusion_Reset must come
 * first, because it reads the rules that the other functions go by.
 */
#include "battle/tag/fusion.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/scene.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/assist.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/relay.h"
#include "battle/tag/revive.h"
#include "core/environment.h"
#include "peer/tag_rules.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <iterator>
#include <utility>

// Indexed by actor. An all-zero record is kNone, so assigning {} is how an actor becomes free
// again. The two records of a pair name each other in `partner`, and they are opened and cleared
// together.
TagFusionRecord sFusion[10];
// Counts updates in which fusions are on and the fight is running, so pauses measured with it
// stand still at other times.
i32 sFusionClock;
i32 sCpuNextInvite[10];

// Read from the rules once per reset; a rule changed in mid-battle has no effect until the next
// one.
static i32 sFusionEnabled, sFusionDuration;

constexpr i32 kSlots = 3;
constexpr i32 kForATime = 1, kForGood = 2; // kinds
constexpr Real kReach = 14400.0_r;         // 120 units, squared

bool TagFusion_IsTraced()
{
    return Port_GetEnv("KLX_RENDER_TEST");
}

i32 TagFusion_Local()
{
    return sFusionEnabled && TagCheck_IsTeamBattle();
}

bool TagFusion_IsRunning()
{
    return TagFusion_Local() && TagFusion_Ticking();
}

// Null when fusions are off or the index is outside the battle. The count is also held to the size
// of the array.
static TagFusionRecord *recordOf(i32 actor)
{
    const i32 count = std::min(TagBattle_Count(), static_cast<i32>(std::size(sFusion)));
    return TagFusion_Local() && actor >= 0 && actor < count ? &sFusion[actor] : nullptr;
}

// Takes an index that is out of range and answers kNone, so a caller who gets another state may
// index sFusion with that actor.
static i32 stateOf(i32 actor)
{
    const TagFusionRecord *record = recordOf(actor);
    return record ? record->state : TagFusionRecord::kNone;
}

void TagFusion_Reset()
{
    TagFusion_End();
    // The clock returns to 0 below, so times left from the last battle must go too. An old 5000
    // would keep the computer from inviting until update 5000.
    std::ranges::fill(sCpuNextInvite, 0);
    sFusionClock = 0;
    sFusionEnabled = Port_TagRule(kTagFusion);
    sFusionDuration = Port_TagRule(kTagFusionSeconds);
}

// Only forgets the records. It gives nobody his own body back; that is TagFusion_Restore's work.
void TagFusion_End()
{
    std::ranges::fill(sFusion, TagFusionRecord{});
}

i32 TagFusion_Busy(i32 actor)
{
    return stateOf(actor) != TagFusionRecord::kNone;
}

i32 TagFusion_Absent(i32 actor)
{
    return stateOf(actor) == TagFusionRecord::kAbsent;
}

i32 TagFusion_CPUWaiting(i32 actor)
{
    return stateOf(actor) == TagFusionRecord::kInvites;
}

i32 TagFusion_Separating(i32 actor)
{
    // Relies on the order of the states: kSeparates and what follows it are the steps of parting.
    return stateOf(actor) >= TagFusionRecord::kSeparates;
}

i32 TagFusion_ViewActor(i32 actor)
{
    return TagFusion_Absent(actor) ? sFusion[actor].partner : actor;
}

// Gives both of a pair the same answer, since the absent one is first led to the body he is in.
// The controller counts from kStarts on, because start() fills it in before it sets that state.
i32 TagFusion_Controller(i32 actor)
{
    const i32 body = TagFusion_ViewActor(actor);
    return stateOf(body) >= TagFusionRecord::kStarts ? sFusion[body].controller : body;
}

// Once fused, the two swap seats if the partner steers. With 2 as the body, 5 merged into it and 5
// as controller, 2 gives 5 and 5 gives 2. With 2 as controller, both give themselves.
i32 TagFusion_InputActor(i32 actor)
{
    const i32 state = stateOf(actor);
    if (state == TagFusionRecord::kFused)
        return sFusion[actor].controller;
    if (state != TagFusionRecord::kAbsent)
        return actor;
    const i32 partner = sFusion[actor].partner;
    const bool steersPartner = stateOf(partner) == TagFusionRecord::kFused && sFusion[partner].controller == actor;
    return steersPartner ? partner : actor;
}

i32 TagFusion_Pad(i32 actor, i32 pad)
{
    const i32 state = stateOf(actor);
    // kStarts is left out: pads change hands in becomeFused(), so until then the body still goes
    // by the side's own.
    const bool isExchanged = state == TagFusionRecord::kAbsent || state >= TagFusionRecord::kFused;
    return isExchanged && gBtlChars ? BtlChar_Get(actor)->pad : pad;
}

// Leaves the three outputs untouched when it returns 0. The invited and the absent one have no
// running time of their own, so theirs is read from the partner's record.
i32 TagFusion_Hud(i32 actor, i32 *partner, i32 *ticks, i32 *length)
{
    enum { kNothing, kInvites, kIsInvited, kIsFused, kIsAbsent, kWaits };

    const TagFusionRecord *record = recordOf(actor);
    if (!record || record->state == TagFusionRecord::kNone)
        return kNothing;
    *partner = record->partner;
    *ticks = record->ticks;
    *length = record->length;
    switch (record->state) {
    case TagFusionRecord::kInvites:
        // Comes before the slot is looked at, so that inviter and invited both see the wait once
        // there is consent.
        if (record->hasConsent)
            return kWaits;
        if (record->slot >= 0)
            return kInvites;
        *ticks = sFusion[record->partner].ticks;
        return kIsInvited;
    case TagFusionRecord::kAbsent:
        *ticks = sFusion[record->partner].ticks;
        *length = sFusion[record->partner].length;
        return kIsAbsent;
    case TagFusionRecord::kStarts:
        return kWaits;
    default:
        return kIsFused;
    }
}

// Takes a range of action ids, so an action put between these two would count as idle as well.
static bool isIdleAction(i32 action)
{
    return (action >= kActionNeutral && action <= kActionFreeDash) || action == kActionCharge;
}

bool TagFusion_IsIdle(i32 actor)
{
    // The index is checked first, before the other questions and BtlChar_Get use it.
    if (!TagCheck_IsActor(actor) || !TagCheck_IsAvailable(actor) || TagRevive_Busy(actor) || TagAssist_Busy(actor))
        return false;
    const BtlChar *fighter = BtlChar_Get(actor);
    return isIdleAction(fighter->action) && TagCheck_StaysAsHeIs(fighter);
}

// The second place has to be free, because canFuseWith() and start() lend it to the ally.
static bool hasOneMember(const BtlChar *fighter)
{
    return fighter->memberCount == 1 && fighter->activeMember == 0;
}

static bool isFrozenHealth(i32 actor)
{
    const TagHealthRule *rule = TagBattle_HealthRule(actor);
    return rule && rule->isFrozen;
}

// For the time of a question, the ally is a second member of the fighter's own team.
static bool canFuseWith(BtlChar *fighter, i32 slot, const BtlMember &ally)
{
    const BtlMember second = fighter->members[1];
    fighter->members[1] = ally;
    fighter->memberCount = 2;
    i32 partner = -1;
    // It is not enough that some fusion is possible: the partner found must be the borrowed place,
    // 1.
    const bool can = BtlAct_CanFuse(fighter, slot, 1, 0, &partner) && partner == 1;
    // Put back whatever the answer was, so the question leaves no trace in the fighter.
    fighter->members[1] = second;
    fighter->memberCount = 1;
    return can;
}

// Whether a may fuse with b by this slot. The slot belongs to a, so swapping the two can change
// the answer.
static bool fits(i32 a, i32 b, i32 slot)
{
    if (slot < 0 || slot >= kSlots || a == b || !TagBattle_Allied(a, b))
        return false;
    BtlChar *fighter = BtlChar_Get(a), *ally = BtlChar_Get(b);
    const i32 kind = BtlParam_GetFusionKind(fighter, slot);
    if (!hasOneMember(fighter) || !hasOneMember(ally) || (kind != kForATime && kind != kForGood))
        return false;
    const BtlMember *own = BtlMember_GetActive(fighter), *other = BtlMember_GetActive(ally);
    // A fusion into the character he already is can't be allowed: updateStart() knows the finished
    // change by the new character and would take it as done at once. Health is added up, so both
    // must also agree on whether it is frozen.
    if (BtlParam_GetFusionTarget(fighter, slot) == own->character || own->gauge.fused || other->gauge.fused ||
        isFrozenHealth(a) != isFrozenHealth(b))
        return false;
    return canFuseWith(fighter, slot, *other);
}

// Overwrites both records without asking, so the callers must have made sure that neither actor is
// busy. Only the inviter's record has a slot and a countdown; -1 marks the other as the one who
// has to answer.
void TagFusion_Invite(i32 actor, i32 partner, i32 slot)
{
    const auto open = [](i32 one, i32 other, i32 itsSlot, i32 ticks) {
        TagFusionRecord *record = &sFusion[one];
        *record = {};
        record->state = TagFusionRecord::kInvites;
        record->partner = other;
        record->slot = itsSlot;
        record->ticks = ticks;
    };
    open(actor, partner, slot, TagFusionRecord::kWait);
    open(partner, actor, -1, 0);
    if (TagFusion_IsTraced())
        std::fprintf(stderr, "tag fusion: invited actors=%d,%d index=%d\n", actor, partner, slot);
}

// For a fighter who asks for a fusion himself. It only sends the invitation to the nearest ally
// that fits; the fusion follows from TagFusion_Update.
i32 TagFusion_Request(i32 actor, i32 slot)
{
    if (!TagFusion_IsRunning() || TagFusion_Busy(actor) || !TagFusion_IsIdle(actor))
        return 0;
    i32 nearest = -1;
    Real least = kReach;
    for (i32 ally = 0; ally < TagBattle_Count(); ally++) {
        if (ally == actor || TagFusion_Busy(ally) || !TagFusion_IsIdle(ally) || !fits(actor, ally, slot))
            continue;
        const Real distance = TagAssist_Distance(actor, ally);
        // The first of two equally distant allies wins, and one at exactly 120 units isn't chosen.
        if (distance < least) {
            least = distance;
            nearest = ally;
        }
    }
    if (nearest >= 0)
        TagFusion_Invite(actor, nearest, slot);
    return 0;
}

// Invitations that the computer makes by itself.
namespace {

// Beaten enemies and those whose model is loading don't count.
bool isEnemyNear(i32 actor)
{
    constexpr Real kNear = 22500.0_r; // 150 units, squared

    for (i32 enemy = 0; enemy < TagBattle_Count(); enemy++)
        if (!TagBattle_Allied(actor, enemy) && BtlCharApi_GetHp(enemy) > 0 && !TagBattle_IsActorLoading(enemy) &&
            TagAssist_Distance(actor, enemy) < kNear)
            return true;
    return false;
}

bool mayTakePart(i32 actor)
{
    return !TagFusion_Busy(actor) && sCpuNextInvite[actor] <= sFusionClock;
}

// One that ends by itself, if there is any.
i32 chooseSlot(i32 actor, i32 ally)
{
    // The first slot that fits for good, kept in case none ends by itself. With slot 0 for good
    // and slot 2 for a time, the answer is 2.
    i32 first = -1;
    for (i32 slot = 0; slot < kSlots; slot++) {
        if (!fits(actor, ally, slot))
            continue;
        if (BtlParam_GetFusionKind(BtlChar_Get(actor), slot) == kForATime)
            return slot;
        if (first < 0)
            first = slot;
    }
    return first;
}

// Only the inviter has to be the computer's; the ally may be a person, who then answers with his
// pad.
void invite(i32 actor)
{
    constexpr i32 kPause = 360;

    if (!mayTakePart(actor) || !TagFusion_IsIdle(actor) || isEnemyNear(actor))
        return;
    i32 nearest = -1, nearestSlot = -1;
    Real least = kReach;
    for (i32 ally = 0; ally < TagBattle_Count(); ally++) {
        // `least` shrinks with each ally accepted, so the costlier search for a slot is made only
        // for one who is nearer than the last.
        if (ally == actor || !TagBattle_Allied(actor, ally) || !mayTakePart(ally) ||
            TagAssist_Distance(actor, ally) >= least || !TagFusion_IsIdle(ally) || isEnemyNear(ally))
            continue;
        const i32 slot = chooseSlot(actor, ally);
        if (slot < 0)
            continue;
        least = TagAssist_Distance(actor, ally);
        nearest = ally;
        nearestSlot = slot;
    }
    if (nearest < 0)
        return;
    TagFusion_Invite(actor, nearest, nearestSlot);
    // Both wait 360 updates from now, whether or not the invitation leads to anything.
    sCpuNextInvite[actor] = sCpuNextInvite[nearest] = sFusionClock + kPause;
}

bool isChanging(const TagFusionRecord &record)
{
    return record.state == TagFusionRecord::kStarts || record.state >= TagFusionRecord::kSeparates;
}

// Looks at the whole battle, not one pair. A new start waits while another pair is starting or
// parting.
bool anyChanges()
{
    return std::ranges::any_of(sFusion, isChanging);
}

// Other automated battles must not be disturbed.
bool testAllowsInvitations()
{
    constexpr i32 kInvitesFrom = 30;

    if (!TagFusion_IsTraced())
        return true;
    // A value that isn't a number reads as 0 and so allows no invitations.
    if (const char *test = Port_GetEnv("KLX_TAG_FUSION_TEST"))
        return std::atoi(test) >= kInvitesFrom;
    return !Port_GetEnv("KLX_TAG_ASSIST_TEST") && !Port_GetEnv("KLX_TAG_REVIVE_TEST") &&
           !Port_GetEnv("KLX_TAG_SPLIT_SPECTATOR_TEST");
}

} // namespace

void TagFusion_InviteByComputer()
{
    constexpr i32 kFirst = 120, kPeriod = 30, kStep = 3;

    if (sFusionClock < kFirst || sFusionClock % kStep || anyChanges() || !testAllowsInvitations())
        return;
    // Gives ten actors a turn in 30 updates, one on every third. At clock 126 the remainder is 6,
    // so actor 2 is asked; at 129 it is actor 3. Period divided by step has to match the size of
    // sFusion.
    const i32 actor = sFusionClock % kPeriod / kStep;
    if (TagCheck_IsActor(actor) && BattleSide_IsCpu(actor))
        invite(actor);
}

// From the invitation to the fused fighter.
namespace {

void cancel(i32 actor)
{
    const i32 partner = sFusion[actor].partner;
    sFusion[actor] = {};
    // The partner is freed only if he is still in this same invitation.
    if (TagCheck_IsActor(partner) && sFusion[partner].state == TagFusionRecord::kInvites &&
        sFusion[partner].partner == actor)
        sFusion[partner] = {};
}

// Repeats the conditions of the invitation in each update, since either may be hit, act or walk
// off before the start. Here exactly 120 units is still near enough.
bool remainTogether(i32 actor, const TagFusionRecord &record)
{
    return TagCheck_IsActor(record.partner) && TagFusion_IsIdle(actor) && TagFusion_IsIdle(record.partner) &&
           TagAssist_Distance(actor, record.partner) <= kReach && fits(actor, record.partner, record.slot);
}

// Takes the inviter's record. The countdown starts at 90 and is lowered before this is asked, so a
// computer partner agrees in the ninth update, at 81. A person's press lasts for one reading of
// the pads.
bool hasAnswered(const TagFusionRecord &record)
{
    constexpr i32 kComputerAnswersAt = 81;

    return BattleSide_IsCpu(record.partner) ? record.ticks <= kComputerAnswersAt
                                            : sFusion[record.partner].press == TagFusionRecord::kAccepts;
}

// Must run before the fighter is changed: TagFusion_Restore rebuilds him from this copy.
void save(i32 actor, TagFusionRecord *record)
{
    const BtlChar *fighter = BtlChar_Get(actor);
    record->member = *BtlMember_GetActive(fighter);
    record->pad = fighter->pad;
    record->aiDriven = fighter->aiDriven;
}

// A person goes before the computer. Between two people chance decides, and between two computers
// the inviter steers.
i32 chooseController(i32 actor, i32 partner)
{
    if (BattleSide_IsCpu(partner))
        return actor;
    if (BattleSide_IsCpu(actor))
        return partner;
    return BtlChar_Rand() & 1 ? partner : actor;
}

// Repeated in each update for as long as he is absent, so two frames of freeze are enough to last
// until the next call. His health may drop to 0 here because save() has kept the real one.
void hold(i32 actor)
{
    constexpr i32 kAway[] = {kFlagVanished,      kFlagNoInput,        kFlagIgnoresFighters, kFlagIgnoresThrows,
                             kFlagIgnoresBlasts, kFlagIgnoresStrikes, kFlagIgnoresRushes};

    BtlChar *fighter = BtlChar_Get(actor);
    fighter->freezeFrames = 2;
    fighter->pendingFreeze = fighter->pendingFreezeDelay = 0;
    BtlMember_GetActiveGauge(fighter)->health = 0;
    for (const i32 flag : kAway)
        BtlChar_SetHeldFlag(fighter, flag);
    BtlChar_ClearFlag(fighter, kFlagFreezesAll);
}

// Ends the loan of the second member's place. The active member is left alone, so a body that has
// already fused keeps its new character.
void putBackMembers(BtlChar *fighter, const TagFusionRecord &record)
{
    fighter->members[1] = record.secondMember;
    fighter->memberCount = record.memberCount;
}

void start(i32 actor, TagFusionRecord *record)
{
    constexpr i32 kTicks = 30;

    const i32 partner = record->partner;
    TagFusionRecord *other = &sFusion[partner];
    BtlChar *fighter = BtlChar_Get(actor), *ally = BtlChar_Get(partner);
    // Both are saved before the ally is lent to the fighter and before hold() empties his health.
    save(actor, record);
    save(partner, other);
    record->memberCount = fighter->memberCount;
    record->secondMember = fighter->members[1];
    record->result = BtlParam_GetFusionTarget(fighter, record->slot);
    const BtlGauge &own = record->member.gauge, &others = other->member.gauge;
    // Health is pooled: 7000 of 10000 and 4000 of 10000 make 11000 of 20000.
    record->health = others.health + own.health;
    record->maxHealth = others.maxHealth + own.maxHealth;
    // Ki and blast are the inviter's alone, less the cost in blast. The partner's are set aside
    // and counted in again when they part.
    record->ki = own.ki;
    record->blast = own.blast - BtlParam_GetFusionCost(fighter, record->slot);
    // Until they part, his share is what he has now, so an interrupted start can give it back
    // unchanged.
    other->health = others.health;
    other->ki = others.ki;
    other->blast = others.blast;

    // The fusion action looks for its partner among the fighter's own members, so the ally's copy
    // stands there until the body has changed.
    fighter->members[1] = other->member;
    fighter->memberCount = 2;
    // The state is still kInvites here and the consent remains, so the next update tries again if
    // the two still fit.
    if (!BtlAct_QueueFusion(fighter, record->slot, 1))
        return putBackMembers(fighter, *record);
    record->controller = chooseController(actor, partner);
    const bool ends = BtlParam_GetFusionKind(fighter, record->slot) == kForATime;
    // Thirty ticks to a second: a rule of 20 seconds gives 600. A length of 0 means that it has no
    // end. Time runs only in kFused, so the start itself costs none.
    record->ticks = record->length = ends ? sFusionDuration * kTicks : 0;
    record->state = TagFusionRecord::kStarts;
    record->retries = 0;
    other->state = TagFusionRecord::kAbsent;
    BtlAct_ClearQueue(ally);
    BtlMember_ClearQueuedDamage(ally);
    hold(partner);
    BtlScene_ResetFighter(partner); // what he has thrown would wait for him, and fly on when they part
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
    if (TagFusion_IsTraced())
        std::fprintf(stderr, "tag fusion: native start actors=%d,%d result=%d hp=%d max=%d\n", actor, partner,
                     record->result, record->health, record->maxHealth);
}

void updateInvitation(i32 actor, TagFusionRecord *record)
{
    // The invited one's record is passed over, or the pair would be handled twice in an update.
    if (record->slot < 0)
        return;
    // Consent stops the countdown, because the decrement is then no longer reached. The pair must
    // still stay together and idle until the start.
    if (!remainTogether(actor, *record) || (!record->hasConsent && --record->ticks <= 0)) {
        cancel(actor);
        return;
    }
    // Noted in both records, as TagFusion_Hud reads each actor's own.
    if (!record->hasConsent && hasAnswered(*record))
        record->hasConsent = sFusion[record->partner].hasConsent = 1;
    if (!record->hasConsent)
        return;
    // An enemy close by calls off only what the computer has invited; a person's invitation goes
    // ahead.
    if (BattleSide_IsCpu(actor) && (isEnemyNear(actor) || isEnemyNear(record->partner)))
        cancel(actor);
    else if (!anyChanges())
        start(actor, record);
}

// Who steers the body takes his pad along.
void exchangeControl(i32 actor, TagFusionRecord *record)
{
    TagFusionRecord *other = &sFusion[record->partner];
    BtlChar *fighter = BtlChar_Get(actor), *ally = BtlChar_Get(record->partner);
    // Taken from the saved records, so the first assignment can't spoil the second.
    fighter->pad = other->pad;
    ally->pad = record->pad;
    fighter->aiDriven = other->aiDriven;
    // The partner may still hold the button he accepted with. That goes with his pad, so the fused
    // body doesn't act on it.
    record->held = std::exchange(other->held, 0);
    // The tables are built again once the pads have changed.
    BtlInput_BuildMaskTable(fighter);
    BtlInput_BuildMaskTable(ally);
}

void becomeFused(i32 actor, TagFusionRecord *record)
{
    BtlChar *fighter = BtlChar_Get(actor);
    putBackMembers(fighter, *record);
    record->state = TagFusionRecord::kFused;
    if (record->controller == record->partner)
        exchangeControl(actor, record);
    if (TagFusion_IsTraced())
        std::fprintf(stderr, "tag fusion: playable actor=%d partner=%d controller=%d pad=%d ticks=%d\n", actor,
                     record->partner, record->controller, fighter->pad, record->ticks);
}

bool isFusionAction(i32 action)
{
    return action == kActionFusion || action == kActionFusion + 1;
}

// Frees both when the start has stalled. The inviter needs no TagFusion_Restore, since his pad was
// never exchanged and he still has his own body.
void interrupt(i32 actor, TagFusionRecord *record)
{
    const i32 partner = record->partner;
    BtlChar *fighter = BtlChar_Get(actor), *ally = BtlChar_Get(partner);
    putBackMembers(fighter, *record);
    // Left in the queue, the fusion would begin after its partner is gone from the second place.
    if (isFusionAction(BtlAct_GetQueued(fighter)))
        BtlAct_PopQueue(fighter);
    // Reads the partner's record, so it has to come before both are cleared.
    TagFusion_Restore(partner, ally);
    BtlAct_Request(ally, kActionNeutral);
    *record = sFusion[partner] = {};
    if (TagFusion_IsTraced())
        std::fprintf(stderr, "tag fusion: interrupted start released actors=%d,%d\n", actor, partner);
}

void updateStart(i32 actor, TagFusionRecord *record)
{
    constexpr i32 kMostRetries = 3;

    const BtlChar *fighter = BtlChar_Get(actor);
    const bool acts = isFusionAction(fighter->action);
    // The change is complete when the fusion action is over and the new character is there.
    // Neither is enough alone.
    if (!acts && BtlMember_GetChara(fighter) == record->result)
        becomeFused(actor, record);
    else if (acts || TagBattle_IsActorLoading(actor))
        record->retries = 0;
    else if (++record->retries >= kMostRetries)
        interrupt(actor, record);
}

void updateFused(i32 actor, TagFusionRecord *record)
{
    if (record->ticks > 0)
        record->ticks--;
    const BtlChar *fighter = BtlChar_Get(actor);
    // Without a length neither time nor a press can end it. Once the ticks are at 0 this stays
    // true, so a fighter who is busy at that moment parts as soon as he is idle.
    const bool isOver = record->length && (!record->ticks || record->press == TagFusionRecord::kParts);
    const bool isBeaten = BtlMember_IsHealthEmpty(fighter) && fighter->action == kActionLieDown;
    if ((isOver && TagFusion_IsIdle(actor)) || (isBeaten && TagBattle_Pair(actor) < 0))
        TagFusion_Separate(actor);
}

} // namespace

void TagFusion_Update()
{
    // After the knock-out, too, or they would fall to the ground beside the result.
    for (i32 actor = 0; TagCheck_IsActor(actor); actor++)
        if (TagFusion_Absent(actor))
            hold(actor);
    if (!TagFusion_IsRunning())
        return;
    // Advances before the records are handled, so pauses set in this update count from the new
    // value.
    sFusionClock++;
    for (i32 actor = 0; TagCheck_IsActor(actor); actor++) {
        TagFusionRecord *record = &sFusion[actor];
        if (record->state == TagFusionRecord::kInvites)
            updateInvitation(actor, record);
        else if (record->state == TagFusionRecord::kStarts)
            updateStart(actor, record);
        else if (record->state == TagFusionRecord::kFused)
            updateFused(actor, record);
    }
    // Comes after the loop, so a new invitation isn't counted down until the next update.
    TagFusion_InviteByComputer();
}
