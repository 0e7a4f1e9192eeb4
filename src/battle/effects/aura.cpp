// Auras, and the light of those who power up, gather ki and change their form.
#include "effects/fighter/aura.h"
#include "actions/parameters.h"
#include "battle/effects/effects.h"
#include "battle/fighter.h"
#include "battle/fighter/effect_requests.h"
#include "battle/fighter/record.h"
#include "effects/fighter/body.h"
#include "effects/fighter/charge.h"
#include "effects/fighter/transform.h"
#include "objects/look.h"
#include "objects/object.h"

#include <algorithm>
#include <iterator>

static bool hasNoAura(const BtlChar *fighter)
{
    return BtlParam_GetFlags(fighter) & BtlParamBlock::kQuietKi;
}

// Quiet ki alone does not make a fighter plain: with a listed ability he still gets an aura by his
// ki and the look of powering up, though never the flare or the burst.
static bool staysPlain(const BtlChar *fighter)
{
    return hasNoAura(fighter) && !BtlMember_HasAnyListedAbility(fighter);
}

// It shows from half of his ki on.
static Real getAuraLevel(const BtlChar *fighter)
{
    // This comes before the gauge is looked at, so the effect bit or a fading object gives the
    // full level even to a plain fighter or one without ki.
    if (BtlChar_TestFxBit(fighter, kFxAura) || BtlChar_GetObj(fighter)->flags & BtlObj::kFades)
        return 1.0_r;
    const BtlGauge *gauge = BtlMember_GetActiveGauge(fighter);
    // Also keeps the division below from dividing by zero.
    if (gauge->maxKi <= 0 || staysPlain(fighter))
        return 0.0_r;
    const Real level = Real(gauge->ki) / Real(gauge->maxKi);
    // The level jumps rather than growing from nothing: 4 of 10 ki gives 0, 5 of 10 gives 0.5.
    return level < 0.5_r ? 0.0_r : level;
}

void BtlFx_UpdateAura(BtlChar *fighter)
{
    const i32 actor = fighter->objectId;
    // The end bit wins over the ki, so a full gauge cannot start the aura again while it is set.
    if (BtlChar_TestFxBit(fighter, kFxAuraEnd)) {
        EftAura_Command(actor, kAuraEnd);
        EftAura_Command(actor, kAuraFadeOut);
    } else {
        const Real level = getAuraLevel(fighter);
        // Sent on every call, not only when the level changes.
        EftAura_Command(actor, level > 0.0_r ? kAuraStart : kAuraFadeOut);
        if (level > 0.0_r)
            EftAura_SetLevel(actor, level);
    }
    if (hasNoAura(fighter))
        return;
    // The flare starts and ends where the charge bit changes, while the burst is sent on each call
    // that finds its bit set.
    if (BtlChar_IsFxBitNew(fighter, kFxCharge))
        EftAura_Command(actor, kAuraFlare);
    else if (BtlChar_IsFxBitEnded(fighter, kFxCharge))
        EftAura_Command(actor, kAuraFlareEnd);
    if (BtlChar_TestFxBit(fighter, kFxChargeBurst))
        EftAura_Command(actor, kAuraBurst);
}

static void showPowerUp(BtlChar *fighter, EftGlowRequest glow, EftAuraCommand aura, i32 colour)
{
    constexpr i32 kColourMode = 6;

    EftGlow_Request(fighter->objectId, glow);
    EftAura_Command(fighter->objectId, aura);
    BtlObj_SetColorMode(BtlChar_GetObj(fighter), kColourMode, colour);
}

// The end bit is tested first and wins over a start in the same frame. If the power-up bit merely
// drops, the glow fades out instead of ending; either way the aura comes back and the colour
// returns to 0.
void BtlFx_UpdatePowerUpLook(BtlChar *fighter)
{
    if (staysPlain(fighter))
        return;
    if (BtlChar_TestFxBit(fighter, kFxPowerUpEnd))
        showPowerUp(fighter, kGlowEnd, kAuraComeBack, 0);
    else if (BtlChar_IsFxBitNew(fighter, kFxPowerUp))
        showPowerUp(fighter, kGlowStart, kAuraGiveWay, 1);
    else if (BtlChar_IsFxBitEnded(fighter, kFxPowerUp))
        showPowerUp(fighter, kGlowFadeOut, kAuraComeBack, 0);
}

void BtlFx_UpdateTransform(BtlChar *fighter)
{
    // Indexed by the kind less 1, as kind 0 means no request: kind 1 takes set 1, kind 2 set 0,
    // kind 3 set 5. A kind past 11 starts nothing.
    constexpr i32 kSets[] = {1, 0, 5, 6, 2, 3, 4, 7, 8, 9, 10};

    const i32 kind = fighter->formRequest.kind;
    if (BtlChar_TestFxBit(fighter, kFxTransform) && kind >= 1 && kind <= static_cast<i32>(std::size(kSets)))
        EftTransform_Start(fighter->objectId, kSets[kind - 1]);
    // Flash and end name no fighter, so only the one who owns the running effect may send them.
    if (!kind || !EftTransform_OwnedBy(fighter->objectId))
        return;
    if (BtlChar_TestFxBit(fighter, kFxTransformFlash))
        EftTransform_Flash();
    if (BtlChar_TestFxBit(fighter, kFxTransformEnd))
        EftTransform_End();
}

void BtlFx_UpdateCharge(BtlChar *fighter)
{
    const i32 actor = fighter->objectId;
    // Compares the wish with what really runs, not with the bits of the frame before, so an effect
    // that has stopped by itself is started again while the bit stays set.
    const i32 wanted = BtlChar_TestFxBit(fighter, kFxCharge), runs = EftCharge_IsActive(actor);
    if (wanted && !runs)
        EftCharge_Start(actor);
    else if (!wanted && runs)
        EftCharge_Stop(actor);
    if (BtlChar_TestFxBit(fighter, kFxChargeBurst))
        EftCharge_Burst(actor);
}

// Some characters have an effect of their own while they fly.
void BtlFx_UpdateCharaFx(BtlChar *fighter)
{
    constexpr i32 kCharacters[] = {55, 152, 153};

    i32 *runs = &fighter->effects.charEffect;
    const i32 character = BtlMember_GetActive(fighter)->character;
    if (std::ranges::find(kCharacters, character) == std::end(kCharacters))
        return;
    const bool flies = BtlChar_TestFlag(fighter, kFlagFlying) && !BtlChar_TestFlag(fighter, kFlagInWater);
    // A new model rules the effect out whatever the bits say. Otherwise its own bit forces it,
    // even on the ground, and the end bit only stops what flying would bring.
    const bool wanted =
        !BtlCharApi_IsModelNew(fighter->objectId) &&
        (BtlChar_TestFxBit(fighter, kFxCharacter) || (flies && !BtlChar_TestFxBit(fighter, kFxCharacterEnd)));
    if (wanted && !*runs)
        EftCharaFx_Start(fighter->objectId, 1.0_r);
    else if (!wanted && *runs)
        EftCharaFx_Stop(fighter->objectId);
    *runs = wanted;
}
