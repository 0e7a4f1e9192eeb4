// Two fused allies part: they share what is left, and each gets his own body back.
#include "actions/action.h"
#include "actions/utilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/change.h"
#include "battle/fighter/input.h"
#include "battle/fighter/movement.h"
#include "battle/fighter/placement.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion_record.h"
#include "objects/files.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <cstdio>

// What one of the two had when they fused, and the most he can have.
struct Share {
    i32 amount, maximum;
};

// Both lose or gain in proportion to what they can have. Returns the partner's part; the rest is his own.
static i32 divide(i32 total, Share own, Share partner)
{
    // In 64 bits, since a maximum times the change could overflow 32.
    const i64 whole = i64{own.maximum} + partner.maximum;
    const i64 change = i64{total} - own.amount - partner.amount;
    // With 8000 of 10000 and 4000 of 10000 at the start and 6000 left, the change is -6000. Each
    // bears 3000, so 5000 are his own and 1000 the partner's.
    const i64 part = whole ? own.amount + own.maximum * change / whole : 0;
    // What one can't bear falls to the other. From 1000 and 9000 of 10000 each, with 4000 left,
    // his own part would be -2000; it becomes 0 and the partner gets 4000.
    return std::clamp(total - static_cast<i32>(std::clamp<i64>(part, 0, own.maximum)), 0, partner.maximum);
}

// Works out both shares from the fused gauge while it still exists, then leaves the change of body
// to the action. What happens to the gauge afterwards no longer matters, as TagFusion_Restore uses
// the shares.
void TagFusion_Separate(i32 actor)
{
    TagFusionRecord *record = &sFusion[actor], *other = &sFusion[record->partner];
    BtlChar *fighter = BtlChar_Get(actor);
    const BtlGauge &now = *BtlMember_GetActiveGauge(fighter);
    const BtlGauge &own = record->member.gauge, &partner = other->member.gauge;

    const i32 healthOfBoth = own.maxHealth + partner.maxHealth;
    const i32 health = std::min(std::clamp(now.health, 0, record->maxHealth), healthOfBoth);
    other->health = divide(health, {own.health, own.maxHealth}, {partner.health, partner.maxHealth});
    // The rest, not a second division, so rounding neither loses nor adds a point.
    record->health = health - other->health;
    // The fused body began with the inviter's ki alone, so the partner's is added before dividing.
    // With 300 and 200 of 500 each and 100 left, the total is 300: 200 for him and 100 for the
    // partner.
    const i32 ki = std::clamp(std::clamp(now.ki, 0, now.maxKi) + partner.ki, 0, own.maxKi + partner.maxKi);
    other->ki = divide(ki, {own.ki, own.maxKi}, {partner.ki, partner.maxKi});
    record->ki = ki - other->ki;
    // As with ki. The cost of the fusion was taken from the inviter's blast, so it shows up here
    // as a loss that both share.
    const i32 blast =
        std::clamp(std::clamp(now.blast, 0, now.maxBlast) + partner.blast, 0, own.maxBlast + partner.maxBlast);
    other->blast = divide(blast, {own.blast, own.maxBlast}, {partner.blast, partner.maxBlast});
    record->blast = blast - other->blast;

    // Set before the request, since the action's updates go by this state.
    record->state = TagFusionRecord::kSeparates;
    BtlAct_ClearQueue(fighter);
    BtlAct_Request(fighter, kActionChangeBody);
}

// Puts back the whole saved member, then replaces health, ki and blast with his share. The record
// must still be filled, and it is the caller who clears it.
void TagFusion_Restore(i32 actor, BtlChar *fighter)
{
    constexpr i32 kHeldBy[] = {kFlagMaxPower, kFlagVanished, kFlagNoInput, kFlagFreezesAll};

    const TagFusionRecord &record = sFusion[actor];
    BtlMember *member = BtlMember_GetActive(fighter);
    *member = record.member;
    BtlGauge *gauge = &member->gauge;
    gauge->health = std::clamp(record.health, 0, gauge->maxHealth);
    gauge->ki = std::clamp(record.ki, 0, gauge->maxKi);
    gauge->blast = std::clamp(record.blast, 0, gauge->maxBlast);
    gauge->maxPower = 0;
    gauge->danger = 0;
    fighter->pad = record.pad;
    fighter->aiDriven = record.aiDriven;
    // Needs the pad to be his own again already.
    BtlInput_BuildMaskTable(fighter);
    // Lifts what hold() put on him: the freeze here, the flags below.
    fighter->freezeFrames = fighter->pendingFreeze = fighter->pendingFreezeDelay = 0;
    for (const i32 flag : kHeldBy)
        BtlChar_ClearFlag(fighter, flag);
    // Clears by the order of the flag ids, from the first named to the last.
    BtlChar_ClearFlagRange(fighter, kFlagIgnoresFighters, kFlagIgnoresRushes);
    BtlMember_ClearQueuedDamage(fighter);
}

// What a fused fighter has outlives every change of his model.
void TagFusion_BeforeModelLoaded(BtlChar *fighter)
{
    // Only while fused. In the steps of parting the record holds the shares, and writing the gauge
    // there would destroy them.
    if (!TagFusion_Local() || sFusion[fighter->actor].state != TagFusionRecord::kFused)
        return;
    TagFusionRecord *record = &sFusion[fighter->actor];
    const BtlGauge &gauge = *BtlMember_GetActiveGauge(fighter);
    record->health = gauge.health;
    record->maxHealth = gauge.maxHealth;
    record->ki = gauge.ki;
    record->blast = gauge.blast;
}

void TagFusion_AfterModelLoaded(BtlChar *fighter)
{
    if (!TagFusion_Local())
        return;
    const TagFusionRecord &record = sFusion[fighter->actor];
    // The first load of the fused character, while the state is still kStarts: this is where the
    // pooled health from start() reaches the new body.
    const bool begins = record.state == TagFusionRecord::kStarts && BtlMember_GetChara(fighter) == record.result;
    if (record.state != TagFusionRecord::kFused && !begins)
        return;
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    gauge->maxHealth = record.maxHealth;
    gauge->health = record.health;
    // The new body may have a lower maximum; what is above it is lost.
    gauge->ki = std::clamp(record.ki, 0, gauge->maxKi);
    gauge->blast = std::clamp(record.blast, 0, gauge->maxBlast);
    gauge->maxPower = 0;
    BtlChar_ClearFlag(fighter, kFlagMaxPower);
}

// Gives the inviter his own member back at the moment his model arrives. Other loads are left to
// the caller, with 0.
i32 TagFusion_OnModelLoaded(BtlChar *fighter)
{
    const i32 actor = fighter->actor;
    if (!TagFusion_Local() || sFusion[actor].state != TagFusionRecord::kLoads || fighter->action != kActionChangeBody)
        return 0;
    TagFusion_Restore(actor, fighter);
    BtlObj_BindCommonTables(BtlChar_GetObj(fighter));
    BtlMember_LoadParams(fighter, fighter->activeMember, 0, 0.0_r, 0);
    // Done a second time because loading the parameters works on the member and may change what
    // the first call put there. The first is needed so that his own character is the one loaded.
    TagFusion_Restore(actor, fighter);
    sFusion[actor].state = TagFusionRecord::kLoaded;
    return 1;
}

namespace {

void requestOwnModel(BtlChar *fighter, TagFusionRecord *record)
{
    const BtlMember &own = record->member;
    BtlAct_SetFormCurrent(fighter);
    BtlFormRequest *form = &fighter->formRequest;
    form->chara = form->motions = form->extras = form->voice = own.character; // with all that is his
    form->costume = own.costume;
    form->formWord = own.gauge.variant;
    // If the request is refused the state stays kSeparates, and the next update asks again.
    if (BtlChange_TryRequestChara(fighter->actor, form->chara, form->costume, form->formWord, form->motions,
                                  form->extras, form->voice))
        record->state = TagFusionRecord::kRequested;
}

// Takes at most one step in an update. kLoads has no case, because there it waits for
// TagFusion_OnModelLoaded to move on to kLoaded.
void separate(BtlChar *fighter, TagFusionRecord *record)
{
    switch (record->state) {
    case TagFusionRecord::kSeparates:
        requestOwnModel(fighter, record);
        break;
    case TagFusionRecord::kRequested:
        if (!BtlChange_IsLoadedFor(fighter->actor))
            break;
        BtlChange_SetReady(fighter->actor);
        BtlAnim_Request(fighter, 0, 0.0_r);
        record->state = TagFusionRecord::kLoads;
        break;
    case TagFusionRecord::kLoaded:
        BtlChange_SetDone(fighter->actor);
        record->state = TagFusionRecord::kLeaves;
        break;
    case TagFusionRecord::kLeaves:
        // Returns him to the placement that was saved when the action began.
        BtlChar_SetFlags(fighter, {kFlagPlaceAtSaved, kFlagWarps});
        BtlAct_Request(fighter, kActionNeutral);
        break;
    default:
        break;
    }
    // Repeated in each update, whatever the step, so he can neither be hit nor steered while his
    // body changes.
    BtlAct_IgnoreHits(fighter);
    BtlChar_SetFlags(fighter, {kFlagNoInput, kFlagKeepsMaxPower, kFlagChangesForm});
    fighter->holdForced = 1;
}

// Where nothing is free he stays where he was held.
void placeBeside(const BtlChar *fighter, BtlChar *partner)
{
    constexpr Real kGap = 8.0_r, kLeast = 24.0_r;
    constexpr i32 kAngles = 8;

    const Vec4 &own = fighter->pose.position;
    const Real radii = BtlCharApi_GetRadius(fighter->objectId) + BtlCharApi_GetRadius(partner->objectId);
    // Radii of 10 and 10 give 28 units; 5 and 5 would give 18 and are raised to 24.
    const Real distance = std::max(radii + kGap, kLeast);
    for (i32 i = 0; i < kAngles; i++) {
        // Begins a quarter turn from where the fighter faces and goes around him in steps of 45
        // degrees.
        const Real angle = fighter->pose.rotation.y + kHalfPi + Real(i) * (kPi / 4.0_r);
        Vec4 way = {Mathf_Sin(angle), 0.0_r, Mathf_Cos(angle), 0.0_r}, place;
        Vec3_ScaleAdd(&place, &way, &own, distance);
        place.w = own.w;
        BtlUtil_DrawIn(&place, BtlMove_GetReach(partner)); // at the border he may end up where the fighter stands
        Vec3_Sub(&way, &place, &own);
        // Measured again after the point was drawn in, since that may have brought the two too
        // close. A blocked way also leads to the next angle.
        if (BtlUtil_LengthXZ(&way) < radii || !TagCheck_IsClear(&own, 0.0_r, &place, 0.0_r))
            continue;
        BtlChar_Place(partner, &place, &fighter->pose.rotation, BtlStage_FindZoneNear(-1, &place));
        return;
    }
}

void release(BtlChar *fighter, TagFusionRecord *record)
{
    constexpr i32 kPause = 1350;

    // Before the last step the fighter doesn't have his own body back, so the partner isn't let
    // go.
    if (record->state != TagFusionRecord::kLeaves)
        return;
    const i32 actor = fighter->actor, partner = record->partner;
    BtlChar *ally = BtlChar_Get(partner);
    // Has to come before the records are cleared, and before he is placed, so that he is himself
    // again when he appears.
    TagFusion_Restore(partner, ally);
    BtlAct_ClearQueue(ally);
    BtlAct_Request(ally, kActionNeutral);
    placeBeside(fighter, ally);
    // Keeps the computer from joining them again at once: parted at clock 2000, either may take
    // part from 3350.
    sCpuNextInvite[actor] = sCpuNextInvite[partner] = sFusionClock + kPause;
    *record = sFusion[partner] = {};
    if (TagFusion_IsTraced())
        std::fprintf(stderr, "tag fusion: separated actors=%d,%d\n", actor, partner);
}

} // namespace

i32 TagFusion_Action(BtlChar *fighter, i32 phase)
{
    enum { kEnter, kUpdate, kDecide, kLeave };

    TagFusionRecord *record = &sFusion[fighter->actor];
    if (phase == kEnter) {
        // Saved on entering, for the flag that puts him back at the end.
        BtlChar_SavePlacement(fighter);
        BtlMember_ClearQueuedDamage(fighter);
        BtlChar_ClearFlag(fighter, kFlagMaxPower);
        BtlChar_ClearFlag(fighter, kFlagFreezesAll);
    } else if (phase == kUpdate) {
        separate(fighter, record);
    } else if (phase == kLeave) {
        release(fighter, record);
    }
    return 1;
}
