// What a new model means for the record: another form, a fusion, or another member.
#include "battle/fighter/table.h"

#include "actions/body_change.h"
#include "actions/ids.h"
#include "actions/parameters.h"
#include "battle/abilities.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/placement.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "net/session.h"
#include "objects/look.h"
#include "objects/object.h"

#include <algorithm>
#include <iterator>

namespace {

// What some forms bring along.
enum TransformOption : i32 { kSomeHealth = 1, kMoreHealth = 2, kFullKi = 4, kStartsMaxPower = 8 };

// Characters who gain and lose a bar of health with their form.
bool isLargeForm(i32 character)
{
    return character == 43 || character == 67;
}

// Changes only what the member is. His maxima keep their old values until reloadMaxima runs.
void takeForm(BtlMember *member, const BtlFormRequest &request)
{
    member->character = request.chara;
    member->costume = request.costume;
    member->gauge.variant = request.formWord;
}

// Reads the variant out of the gauge, so takeForm has to come first.
void reloadMaxima(BtlChar *fighter)
{
    const i32 index = fighter->activeMember;
    BtlMember_LoadParams(fighter, index, 0, 100.0_r, fighter->members[index].gauge.variant);
}

// The two options add up: with both set it is 15000.
i32 optionHealth(i32 options)
{
    return (options & kSomeHealth ? 5000 : 0) + (options & kMoreHealth ? 10000 : 0);
}

// Works on the active member, so on a switch activeMember must already be the new one.
void startMaxPower(BtlChar *fighter)
{
    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    BtlChar_SetHeldFlag(fighter, kFlagMaxPower);
    gauge->maxPower = BtlGauge::kMaxPower;
    gauge->ki = gauge->maxKi;
}

// A third costume of two characters is a stronger form.
i32 costumeBonus(const BtlMember &member, const BtlFormRequest &request)
{
    // Counts only when the character stays the same and the costume changes to 2, so a request for
    // the costume he already wears gives nothing. Ranked battles give no bonus.
    const bool isStronger = member.character == request.chara && member.costume != request.costume &&
                            request.costume == 2 && (member.character == 151 || member.character == 76);
    return isStronger && !Port_RankedActive() ? 10000 : 0;
}

i32 healthInNewForm(const BtlMember &before, const BtlMember &now)
{
    const bool isOther = before.character != now.character;
    if (isOther && isLargeForm(now.character))
        return before.gauge.health + 10000;
    // May fall below zero, as 8000 becomes -2000; transform limits the result.
    if (isOther && isLargeForm(before.character))
        return before.gauge.health - 10000;
    // Otherwise the share of health is kept: 15000 of 30000 becomes 20000 of 40000. The half added
    // rounds to the nearest point.
    const Real share = Real(before.gauge.health) / Real(before.gauge.maxHealth);
    return static_cast<i32>(share * Real(now.gauge.maxHealth) + 0.5_r);
}

void transform(BtlChar *fighter, const TagHealthRule *rule)
{
    BtlMember *member = BtlMember_GetActive(fighter);
    BtlGauge *gauge = &member->gauge;
    // A copy, because takeForm and reloadMaxima overwrite the record while the old health and
    // character are still needed. Bonus and options are also read before that.
    const BtlMember before = *member;
    const i32 bonus = costumeBonus(before, fighter->formRequest);
    const i32 options = BtlParam_GetTransformOptions(fighter);

    takeForm(member, fighter->formRequest);
    reloadMaxima(fighter);
    // Under a health rule of the tag battle, neither the share nor the options' health is worked
    // out here.
    if (!rule)
        gauge->health = healthInNewForm(before, *member) + optionHealth(options);
    if (options & kFullKi)
        gauge->ki = gauge->maxKi;
    // The maximum rises before the clamp, so the bonus isn't cut off at the old limit.
    gauge->maxHealth += bonus;
    // Without a rule at least 1 point is left, so a change of form can't defeat him. With a rule,
    // 0 stays possible.
    gauge->health = std::clamp(gauge->health + bonus, rule ? 0 : 1, gauge->maxHealth);
    // The new form may hold less blast than he had saved.
    gauge->blast = std::clamp(gauge->blast, 0, gauge->maxBlast);
}

void addMember(BtlMember *member, const BtlMember &partner)
{
    constexpr i32 kLowest = -20, kHighest = 40;
    // Levels add up within limits: 30 and 25 give 40, not 55.
    for (u32 i = 0; i < std::size(member->statLevels); i++)
        member->statLevels[i] = std::clamp(member->statLevels[i] + partner.statLevels[i], kLowest, kHighest);
    for (u32 i = 0; i < std::size(member->abilities); i++)
        member->abilities[i] |= partner.abilities[i];
    // Health and maximum both grow by the partner's, so neither fighter's losses are healed by the
    // sum itself.
    member->gauge.health += partner.gauge.health;
    member->gauge.maxHealth += partner.gauge.maxHealth;
}

void fuse(BtlChar *fighter)
{
    BtlMember *member = BtlMember_GetActive(fighter);
    BtlMember *partner = BtlMember_Get(fighter, fighter->formRequest.partner);
    BtlGauge *gauge = &member->gauge;
    const i32 options = BtlParam_GetTransformOptions(fighter);
    // The partner's values must be taken over before he is emptied below.
    addMember(member, *partner);
    partner->present = 0;
    partner->gauge.health = 0;

    // Read while the member still has the character he had before the fusion, as takeForm comes
    // last. The maxima aren't reloaded either, so the summed maximum health stands.
    gauge->maxBlast = BtlMember_GetRow(member->character).blastStocks * BtlGauge::kBlastStock;
    gauge->health = std::clamp(gauge->health + optionHealth(options), 1, gauge->maxHealth);
    gauge->blast = std::clamp(gauge->blast, 0, gauge->maxBlast);
    if (options & kFullKi)
        gauge->ki = gauge->maxKi;
    if (options & kStartsMaxPower)
        startMaxPower(fighter);
    gauge->fused = 1;
    takeForm(member, fighter->formRequest);
}

void changeMember(BtlChar *fighter)
{
    // Comes first, since the gauge and the abilities below are looked up through the active
    // member.
    fighter->activeMember = fighter->switchRequest.member;
    BtlMember_GetSwitchTarget(fighter);
    fighter->switchGauge = 0;

    BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    if (BtlMember_HasAbility(fighter, kAbilityEntersAtMaxPower)) {
        startMaxPower(fighter);
    } else {
        // The flag belongs to the fighter and not to a member, so the one who enters would
        // otherwise inherit it from the one who left.
        BtlChar_ClearFlag(fighter, kFlagMaxPower);
        gauge->maxPower = 0;
    }
    if (BtlMember_HasAbility(fighter, kAbilityEntersWithBlast))
        gauge->blast = gauge->maxBlast;
    // A member who took the common tables in swapModel needs them bound again to the newly loaded
    // object.
    if (gauge->commonTables)
        BtlObj_BindCommonTables(BtlChar_GetObj(fighter));
}
// A technique changes him.
void swapModel(BtlChar *fighter, const TagHealthRule *rule)
{
    BtlMember *member = BtlMember_GetActive(fighter);
    BtlGauge *gauge = &member->gauge;
    // Has to be worked out before takeForm, which overwrites the costume it compares with the
    // request.
    const bool endsBeamClashMark = fighter->action == kActionClashLost && member->character == 76 &&
                                   member->costume == 0 && gauge->slotUses[0] == 1 && fighter->formRequest.costume == 1;
    if (endsBeamClashMark)
        gauge->slotUses[0] = 0;
    takeForm(member, fighter->formRequest);
    // Without shared tables only the character, costume and variant change; maxima and health
    // stay.
    if (!BtlChar_TestFlag(fighter, kFlagSharedTables))
        return;

    // Remembered in the member's gauge, so that changeMember can bind the tables again when he
    // comes back.
    gauge->commonTables = 1;
    BtlObj_BindCommonTables(BtlChar_GetObj(fighter));
    reloadMaxima(fighter);
    if (!rule)
        gauge->health = gauge->maxHealth;
}

// The action he is in tells what the new model means, so this has to run before he leaves it. The
// ranges end just before the next one begins, and an action in none of them leaves the record
// alone.
void applyChange(BtlChar *fighter, const TagHealthRule *rule)
{
    const i32 action = fighter->action;
    const auto isIn = [action](i32 first, i32 last) { return action >= first && action <= last; };
    if (isIn(kActionTransform, kActionFusion - 1))
        transform(fighter, rule);
    else if (isIn(kActionFusion, kActionSwitchLeave - 1))
        fuse(fighter);
    else if (isIn(kActionSwitchLeave, kActionKoSwitchFlyIn))
        changeMember(fighter);
    else if (action == kActionClashLost || isIn(kActionBeam, kActionBeam + 2) ||
             isIn(kActionRushSequence, kActionRushSequence + 2) ||
             isIn(kActionRushSequenceVictim, kActionRushSequenceVictim + 2))
        swapModel(fighter, rule);
}

} // namespace

void BtlChars_OnModelLoaded(i32 actor)
{
    // An actor without a fighter is passed over.
    if (BtlChar *fighter = BtlChar_FindBySide(actor))
        BtlChar_OnModelLoaded(fighter);
}

// Binds the new object first, then poses it, then changes the record. Everything after the binding
// works on the object that BtlChar_GetObj returns, so the binding can't move down.
void BtlChar_OnModelLoaded(BtlChar *fighter)
{
    const TagHealthRule *rule = TagBattle_HealthRule(fighter->actor);
    TagFusion_BeforeModelLoaded(fighter);
    BtlChar_BindObject(fighter);
    BtlChar_SetFlag(fighter, kFlagModelReplaced);

    BtlObj *object = BtlChar_GetObj(fighter);
    // The new model gets its animation, pose and matrices at once and in this order, each step
    // building on the one before, so that it doesn't wait for the next update to stand correctly.
    BtlAnim_FlushRequest(fighter);
    BtlObjAnim_SamplePose(object);
    BtlChar_PoseToObj(fighter, 1);
    BtlObjPose_CalcMatrices(object);

    // The first handler that answers nonzero ends the search: TagFusion_OnModelLoaded isn't asked
    // after a body change, and the record is changed here only if both decline.
    if (!KlxBodyChange_OnModelLoaded(fighter) && !TagFusion_OnModelLoaded(fighter)) {
        applyChange(fighter, rule);
        TagFusion_AfterModelLoaded(fighter);
    }
    // Comes after the record has changed, so that aura and condition follow the new form or
    // member.
    BtlObj_SetColorPreset(object, BtlParam_GetAuraKind(fighter), -1);
    BtlChar_ShowCondition(fighter);
}
