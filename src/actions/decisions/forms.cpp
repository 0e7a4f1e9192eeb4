// Transformations, fusions and changes of the member.
#include "actions/action.h"
#include "actions/decisions.h"
#include "actions/decisions/queue.h"
#include "actions/parameters.h"
#include "actions/utilities.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "menus/roster.h"
#include "net/session.h"
#include "objects/object.h"
#include "stages/stage.h"

#include <iterator>

namespace {

// Stands for no slot, no partner and no extra target alike. Zero can't serve, since it is a valid
// slot and member index.
constexpr i32 kNone = -1;

// The result is passed as checksOption: a fighter with kFlagFreeChange skips the formChangeAllowed
// test but still has to meet the other conditions.
bool needsPermission(const BtlChar *fighter)
{
    return !BtlChar_TestFlag(fighter, kFlagFreeChange);
}

// The conditions that transforming and fusing share. Switching members repeats only the option and
// technique tests, so kAbilityNoTransformation doesn't stop a switch.
bool mayChangeForm(const BtlChar *fighter, i32 checksOption)
{
    return (!checksOption || fighter->formChangeAllowed) && !BtlMember_HasAbility(fighter, kAbilityNoTransformation) &&
           !BtlChar_TestFlag(fighter, kFlagTargetInTechnique) && !BtlChar_UsesCommonTables(fighter);
}

bool isUsable(const BtlChar *fighter, i32 character)
{
    return character != BtlParamBlock::kNobody && BattleSide_IsCharaUsable(fighter->actor, character);
}

} // namespace

// With playerAsks set, the tag battle rule and the ki cost count as well; without it a form can
// pass that the fighter couldn't pay for.
i32 BtlAct_CanTransform(const BtlChar *fighter, i32 slot, i32 playerAsks, i32 checksOption)
{
    constexpr i32 kNeedsMoon = 3;

    // The slot's range is tested before anything is looked up by slot. The unsigned cast turns -1
    // into a huge number, so negative slots fail here too.
    if (static_cast<u32>(slot) >= BtlParamBlock::kTransforms ||
        (playerAsks && !TagBattle_AllowsTransformation(fighter->actor)) || !mayChangeForm(fighter, checksOption))
        return 0;
    if (!isUsable(fighter, BtlParam_GetSlotId(fighter, slot)) ||
        (BtlParam_GetSlotKind(fighter, slot) == kNeedsMoon && !BtlStage_HasMoon()))
        return 0;
    return !playerAsks || BtlMember_HasKi(fighter, BtlParam_GetSlotCost(fighter, slot));
}

i32 BtlAct_CheckTransformInput(BtlChar *fighter)
{
    const i32 plain = BtlParam_GetTransformMode(fighter);
    i32 slot = BtlDecide_ChooseSlot(fighter, {{kAskTransform, plain},
                                              {kAskTransformLeft, 0},
                                              {kAskTransformUp, 1},
                                              {kAskTransformRight, 2},
                                              {kAskTransformDown, 3}});
    if (slot == kNone)
        return 0;
    // With a single slot the direction doesn't matter: asking for up gives slot 1, which is
    // replaced by the plain one. BtlAct_CanTransform still checks the range of the new value.
    if (BtlParam_CountSlots(fighter) == 1)
        slot = plain;
    return BtlAct_CanTransform(fighter, slot, 1, needsPermission(fighter)) ? BtlAct_QueueTransform(fighter, slot) : 0;
}

namespace {

// Forms that the disc doesn't know have looks of their own.
i32 extraCostume(const BtlChar *fighter, i32 target, i32 costume)
{
    constexpr i32 kStrongerLook = 2, kOrigin = 3;
    constexpr i32 kLooks[] = {1, 1, 2, 2, 2, 1};

    // The target can be kNone here, when chooseLook comes this way for its special pair of
    // characters; the costume then passes through unchanged.
    switch (target) {
    case 76:
    case 151:
        return kStrongerLook;
    case 64:
    case 220:
        // Costume 3 gives look 2, while costume 6 lies past the table and gives 1.
        return static_cast<u32>(costume) < std::size(kLooks) ? kLooks[costume] : 1;
    case kOrigin:
        // A member who was set up as this character gets back the costume chosen at setup,
        // whatever he wears now.
        if (BattleSide_GetMemberChara(fighter->actor, fighter->activeMember) == kOrigin)
            return BattleSide_GetMemberCostume(fighter->actor, fighter->activeMember);
        return costume == 2 ? 3 : 0;
    }
    return costume;
}

// The disc gives four costumes a number for each form. Those beyond them have 0: what follows in the file belongs to
// the next form.
i32 partCostume(const BtlChar *fighter, i32 slot, i32 costume)
{
    const auto &costumes = BtlChar_GetObj(fighter)->files.parameters->transformCostume[slot];
    return static_cast<u32>(costume) < std::size(costumes) ? costumes[costume] : 0;
}

// Reads slot, chara, costume and extra from the request, so the caller must fill these in first.
// It settles costume and partCostume, and may change extra and formWord.
void chooseLook(const BtlChar *fighter, BtlFormRequest *request)
{
    constexpr i32 kFirstOtherModel = 256;

    const i32 extra = Klx_ExtraTransformTarget(fighter, request->slot);
    // This pair takes the extra path even without an extra target, except in ranked play.
    const bool isLikeExtra = !Port_RankedActive() && BtlMember_GetChara(fighter) == 220 && request->chara == 64;
    if (extra == kNone && !isLikeExtra) {
        request->partCostume = partCostume(fighter, request->slot, request->costume);
        // Numbers from 256 up move on by the part costume: 300 with part costume 2 becomes 302,
        // while 255 stays as it is.
        if (request->extra >= kFirstOtherModel)
            request->extra += request->partCostume;
        // Done after partCostume has been looked up, which needs the costume number from before
        // this reset.
        if (request->costume >= ChrTbl_Get(request->chara)->modelFiles())
            request->costume = 0;
        return;
    }
    request->costume = extraCostume(fighter, extra, request->costume);
    // Wrapping has to precede the copy into partCostume below, so that both fields hold the same
    // wrapped number.
    ChrTbl_WrapCostume(request->chara, &request->costume);
    request->formWord = 0;
    request->partCostume = request->costume;
}

// The common start of transformations and fusions: one character serves for model, motions, extras
// and voice, and fields not set here are zero.
BtlFormRequest requestOf(const BtlChar *fighter, i32 slot, i32 character)
{
    BtlFormRequest request = {};
    request.slot = slot;
    request.chara = request.motions = request.extras = request.voice = character;
    request.formWord = BtlMember_GetActiveGauge(fighter)->variant;
    request.partner = kNone;
    return request;
}

} // namespace

// Checks no conditions itself; BtlAct_CheckTransformInput calls BtlAct_CanTransform first. The
// request is complete before the action is queued.
i32 BtlAct_QueueTransform(BtlChar *fighter, i32 slot)
{
    constexpr i32 kStagings = 5;

    BtlFormRequest *request = &fighter->formRequest;
    *request = requestOf(fighter, slot, BtlParam_GetSlotId(fighter, slot));
    request->costume = BtlMember_GetActive(fighter)->costume;
    request->cost = BtlParam_GetSlotCost(fighter, slot);
    request->kind = BtlParam_GetSlotKind(fighter, slot);
    request->extra = BtlParam_GetSlotExtra(fighter, slot);
    chooseLook(fighter, request);
    // Comes after chooseLook, so the variant is cleared even where the look kept it.
    if (BtlParam_ResetsVariant(fighter, slot))
        request->formWord = 0;
    const i32 staging = BtlParam_GetSlotMotion(fighter, slot);
    // Stagings 1 to 4 select the actions after kActionTransform; 0, 5 or a negative number fall
    // back to kActionTransform itself.
    return BtlDecide_Queue(fighter, {kActionTransform + (staging > 0 && staging < kStagings ? staging : 0)});
}

// The member with whom he fuses, whether or not he can.
static i32 findPartner(const BtlChar *fighter, i32 slot)
{
    constexpr i32 kPartners = 4;

    // The order of the partner list decides, not that of the team: if the first listed partner is
    // the last member and the second listed one stands before him, the last member is returned.
    for (i32 i = 0; i < kPartners; i++) {
        const i32 character = BtlParam_GetFusionPartner(fighter, slot, i);
        for (i32 member = 0; member < BtlChar::kMembers; member++) {
            const BtlMember &ally = fighter->members[member];
            if (member != fighter->activeMember && ally.present && ally.character == character)
                return member;
        }
    }
    return kNone;
}

// On success the partner's member index is stored through partner, which may be null. On failure
// it is left untouched.
i32 BtlAct_CanFuse(const BtlChar *fighter, i32 slot, i32 checksCost, i32 checksOption, i32 *partner)
{
    if (!mayChangeForm(fighter, checksOption) || !isUsable(fighter, BtlParam_GetFusionTarget(fighter, slot)) ||
        (checksCost && !BtlMember_HasBlast(fighter, BtlParam_GetFusionCost(fighter, slot))))
        return 0;
    const i32 member = findPartner(fighter, slot);
    if (member == kNone)
        return 0;
    // findPartner looks only at presence and character, so the partner's health and tables are
    // judged here.
    const BtlGauge &gauge = fighter->members[member].gauge;
    if (gauge.commonTables || gauge.health <= 0)
        return 0;
    if (partner)
        *partner = member;
    return 1;
}

i32 BtlAct_CheckFusionInput(BtlChar *fighter)
{
    const i32 slot = BtlDecide_ChooseSlot(fighter, {{kAskFuseLeft, 0}, {kAskFuseUp, 1}, {kAskFuseRight, 2}});
    if (slot == kNone)
        return 0;
    // In this case the request goes to TagFusion_Request, and neither BtlAct_CanFuse nor the queue
    // is used here.
    if (TagFusion_Local())
        return TagFusion_Request(fighter->actor, slot);
    i32 partner;
    const bool can = BtlAct_CanFuse(fighter, slot, 1, needsPermission(fighter), &partner);
    return can ? BtlAct_QueueFusion(fighter, slot, partner) : 0;
}

// Passing kNone as partner makes the function search for one. If there is none, it returns 0
// before formRequest is overwritten.
i32 BtlAct_QueueFusion(BtlChar *fighter, i32 slot, i32 partner)
{
    constexpr i32 kFusion = 5, kKinds = 2;

    if (partner == kNone)
        partner = findPartner(fighter, slot);
    if (partner == kNone)
        return 0;
    BtlFormRequest *request = &fighter->formRequest;
    *request = requestOf(fighter, slot, BtlParam_GetFusionTarget(fighter, slot));
    request->cost = BtlParam_GetFusionCost(fighter, slot);
    request->kind = kFusion;
    request->extra = BtlParam_GetFusionExtra(fighter, slot);
    // For a fusion this field carries the partner's costume, while the request's own costume stays
    // 0.
    request->partCostume = fighter->members[partner].costume;
    request->partner = partner;
    const i32 kind = BtlParam_GetFusionKind(fighter, slot);
    // Kind 1 gives kActionFusion and kind 2 the action after it; other kinds queue nothing.
    return kind >= 1 && kind <= kKinds ? BtlDecide_Queue(fighter, {kActionFusion + kind - 1}) : 0;
}

i32 BtlAct_CanSwitch(const BtlChar *fighter, i32 checksGauge, i32 checksOption)
{
    // Needs two living members, and with checksGauge a full switch gauge as well.
    return (!checksOption || fighter->formChangeAllowed) && !BtlChar_TestFlag(fighter, kFlagTargetInTechnique) &&
           (!checksGauge || fighter->switchGauge >= BtlChar::kFullSwitchGauge) && BtlMember_CountAlive(fighter) >= 2;
}

i32 BtlAct_CheckSwitchInput(BtlChar *fighter)
{
    const bool asks = BtlDecide_Asks(fighter, kAskSwitch);
    return asks && BtlAct_CanSwitch(fighter, 1, needsPermission(fighter)) ? BtlAct_QueueSwitch(fighter) : 0;
}

i32 BtlAct_QueueSwitch(BtlChar *fighter)
{
    BtlAct_PrepareSwitch(fighter);
    return BtlDecide_Queue(fighter, {kActionSwitchLeave});
}
