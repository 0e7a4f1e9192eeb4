/*
 * Runs the exchange of bodies between two fighters as a small state machine with one slot per
 * actor. Queue marks both slots, and Update starts the pair once neither is in a rush. From then
 * on the action moves each slot forward on its own: it requests the model, waits for it, lets
 * KlxBodyChange_OnModelLoaded write the new values, and waits for the partner. Leaving the action
 * marks the slot kLeft, and Update clears the pair when both have got there. The slots name each
 * other through partner, so they are queued and cleared together.
 */
#include "actions/body_change.h"

#include "actions/action.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "core/environment.h"
#include "objects/files.h"

#include <algorithm>
#include <cstdio>

namespace {

// The order of the states matters, as they are compared with < and >=. Health and looks are copies
// of the other's values, taken before either fighter changes; reading them later could return what
// the exchange itself has written.
struct BodyChange {
    enum State : i32 {
        kIdle,
        kQueued,
        kBegun,
        kRequested, // the other's model
        kReady,
        kApplied,
        kChanged,
        kLeft,
    };

    State state;
    i32 partner;
    i32 member; // who fought when it was queued
    i32 character, costume, variant;
    i32 health, maxHealth;
    i32 ki, blast; // his own
};

constexpr i32 kActors = 10;
BodyChange sBody[kActors];

// Bounded by the slots as well as by the fighters present: with 4 fighters, actors 0 to 3 pass. It
// also ends the loop in KlxBodyChange_Update.
bool isActor(i32 actor)
{
    return actor >= 0 && actor < std::min(kActors, BtlChar_GetCount());
}

bool isTraced()
{
    return Port_GetTestEnv("KLX_BODY_CHANGE_TRACE");
}

bool isInRush(const BtlChar *fighter)
{
    const i32 action = BtlAct_GetCurrent(fighter);
    // Two separate ranges: kActionStruggle and what follows it, up to the victim's actions, don't
    // hold an exchange back.
    return (action >= kActionRushSequence && action < kActionStruggle) || action >= kActionRushSequenceVictim;
}

// Another member may have taken his place since, or he is knocked out.
bool isStillThere(i32 actor)
{
    const BtlChar *fighter = BtlChar_Get(actor);
    return BtlMember_GetActiveIndex(fighter) == sBody[actor].member && !BtlMember_IsHealthEmpty(fighter);
}

void take(BodyChange *body, const BtlChar *owner, const BtlChar *other)
{
    const BtlMember *member = BtlMember_GetActive(other);
    const BtlGauge *own = BtlMember_GetActiveGauge(owner);
    body->character = member->character;
    body->costume = member->costume;
    body->variant = member->gauge.variant;
    body->health = member->gauge.health;
    body->maxHealth = member->gauge.maxHealth;
    body->ki = own->ki;
    body->blast = own->blast;
}

void begin(i32 a, i32 b)
{
    BtlChar *fighters[] = {BtlChar_Get(a), BtlChar_Get(b)};
    // The slots stay kQueued, so Update tries again in the next frame.
    if (std::ranges::any_of(fighters, isInRush))
        return;
    BodyChange *first = &sBody[a], *second = &sBody[b];
    // If one of them is gone, both slots are cleared, since the other would have nobody to change
    // with.
    if (!isStillThere(a) || !isStillThere(b)) {
        *first = *second = {};
        return;
    }
    // Both copies are made before any action is requested, so each sees the other as he was.
    take(first, fighters[0], fighters[1]);
    take(second, fighters[1], fighters[0]);
    if (isTraced())
        std::fprintf(stderr, "body exchange: begin actors=%d,%d targets=%d,%d hp=%d,%d max=%d,%d\n", a, b,
                     first->character, second->character, first->health, second->health, first->maxHealth,
                     second->maxHealth);
    first->state = second->state = BodyChange::kBegun;
    for (BtlChar *fighter : fighters)
        BtlAct_Request(fighter, kActionChangeBody);
}

void queue(i32 actor, i32 partner)
{
    BodyChange *body = &sBody[actor];
    body->state = BodyChange::kQueued;
    body->partner = partner;
    body->member = BtlMember_GetActiveIndex(BtlChar_Get(actor));
}

void end(i32 a, i32 b)
{
    if (isTraced())
        std::fprintf(stderr, "body exchange: completed actors=%d,%d\n", a, b);
    sBody[a] = sBody[b] = {};
}

} // namespace

void KlxBodyChange_Reset()
{
    std::ranges::fill(sBody, BodyChange{});
}

i32 KlxBodyChange_Active(i32 actor)
{
    return isActor(actor) && sBody[actor].state != BodyChange::kIdle;
}

i32 KlxBodyChange_HasBegun(i32 actor)
{
    // Narrower than KlxBodyChange_Active, which also counts kQueued and kLeft.
    return isActor(actor) && sBody[actor].state >= BodyChange::kBegun && sBody[actor].state < BodyChange::kLeft;
}

void KlxBodyChange_Queue(i32 a, i32 b)
{
    // A slot stays active until both have left, so a fighter can't be queued again halfway through
    // an exchange.
    if (!isActor(a) || !isActor(b) || a == b || KlxBodyChange_Active(a) || KlxBodyChange_Active(b))
        return;
    queue(a, b);
    queue(b, a);
}

void KlxBodyChange_Update()
{
    for (i32 actor = 0; isActor(actor); actor++) {
        const BodyChange &body = sBody[actor];
        // The lower actor handles the pair: for 1 and 3 the work is done at 1, and 3 is skipped
        // because its partner is smaller.
        if (body.state == BodyChange::kIdle || body.partner <= actor || !isActor(body.partner))
            continue;
        // Once begun, the two may advance at different speeds. The pair is touched again only when
        // their states agree.
        if (sBody[body.partner].state != body.state)
            continue;
        if (body.state == BodyChange::kLeft)
            end(actor, body.partner);
        else if (body.state == BodyChange::kQueued)
            begin(actor, body.partner);
    }
}

namespace {

void stopFighting(BtlChar *fighter)
{
    // awaitPartner puts him back at this placement when the exchange is over.
    BtlChar_SavePlacement(fighter);
    BtlMember_ClearQueuedDamage(fighter);
    BtlChar_ClearFlag(fighter, kFlagMaxPower);
    BtlChar_ClearFlag(fighter, kFlagFreezesAll);
    fighter->freezeFrames = fighter->pendingFreeze = fighter->pendingFreezeDelay = 0;
}

// Asks again in every frame until somebody takes the request.
void requestModel(BtlChar *fighter, BodyChange *body)
{
    BtlAct_SetFormCurrent(fighter);
    BtlFormRequest *form = &fighter->formRequest;
    form->chara = body->character;
    form->costume = body->costume;
    form->formWord = body->variant;
    if (BtlChange_TryRequestChara(fighter->actor, body->character, body->costume, body->variant, body->character,
                                  body->character, body->character))
        body->state = BodyChange::kRequested;
}

void awaitModel(BtlChar *fighter, BodyChange *body)
{
    if (!BtlChange_IsLoadedFor(fighter->actor))
        return;
    BtlChange_SetReady(fighter->actor);
    BtlAnim_Request(fighter, 0, 0.0_r);
    body->state = BodyChange::kReady;
}

void awaitPartner(BtlChar *fighter, const BodyChange &body)
{
    // A partner in kLeft counts as well: he may have been first to see that both are done, and has
    // gone already.
    if (sBody[body.partner].state < BodyChange::kChanged)
        return;
    BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
    BtlAct_Request(fighter, kActionNeutral);
}

void change(BtlChar *fighter, BodyChange *body)
{
    // kReady has no case, because KlxBodyChange_OnModelLoaded moves the slot on from there.
    switch (body->state) {
    case BodyChange::kBegun:
        requestModel(fighter, body);
        break;
    case BodyChange::kRequested:
        awaitModel(fighter, body);
        break;
    case BodyChange::kApplied:
        BtlChange_SetDone(fighter->actor);
        body->state = BodyChange::kChanged;
        break;
    case BodyChange::kChanged:
        awaitPartner(fighter, *body);
        break;
    default:
        break;
    }
    // Repeated in every update, whatever the state, so that he stays out of the fight while he
    // waits.
    BtlAct_IgnoreHits(fighter);
    BtlChar_SetFlags(fighter, {kFlagNoInput, kFlagKeepsMaxPower, kFlagChangesForm});
    fighter->holdForced = 1;
}

} // namespace

void KlxBodyChange_Action(BtlChar *fighter, BtlActPhase phase)
{
    if (!isActor(fighter->actor))
        return;
    BodyChange *body = &sBody[fighter->actor];
    if (phase == kActEnter)
        stopFighting(fighter);
    else if (phase == kActUpdate)
        change(fighter, body);
    else if (phase == kActLeave)
        body->state = BodyChange::kLeft;
}

i32 KlxBodyChange_OnModelLoaded(BtlChar *fighter)
{
    const i32 actor = fighter->actor;
    // Any other model load gets 0 and is left alone. The slot must be kReady and the action still
    // running.
    if (!isActor(actor) || sBody[actor].state != BodyChange::kReady || BtlAct_GetCurrent(fighter) != kActionChangeBody)
        return 0;
    BodyChange *body = &sBody[actor];
    BtlMember *member = BtlMember_GetActive(fighter);
    member->character = body->character;
    member->costume = body->costume;
    BtlObj_BindCommonTables(BtlChar_GetObj(fighter));
    // Loaded for the new character, so it follows the change of member->character. The exchanged
    // values are written afterwards and have the last word.
    BtlMember_LoadParams(fighter, BtlMember_GetActiveIndex(fighter), 0, 0.0_r, 0);

    BtlGauge *gauge = &member->gauge;
    gauge->maxHealth = body->maxHealth;
    // Health is held to the maximum that came with the body, ki and blast to the limits in this
    // gauge. A ki of 5 with a maxKi of 3 becomes 3.
    gauge->health = BtlUtil_Clamp(body->health, 0, gauge->maxHealth);
    gauge->ki = BtlUtil_Clamp(body->ki, 0, gauge->maxKi);
    gauge->blast = BtlUtil_Clamp(body->blast, 0, gauge->maxBlast);
    gauge->variant = body->variant;
    gauge->maxPower = 0;
    gauge->danger = 0;
    gauge->commonTables = 1;
    if (isTraced())
        std::fprintf(stderr, "body exchange: loaded actor=%d char=%d costume=%d hp=%d max=%d\n", actor,
                     member->character, member->costume, gauge->health, gauge->maxHealth);
    body->state = BodyChange::kApplied;
    return 1;
}
