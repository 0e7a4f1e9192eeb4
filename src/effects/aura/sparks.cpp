/*
 * Keeps sparks around a fighter's body and draws them as turning sprites. The first update sets
 * sparks along the way from each node to its partner; after that, a spark at the end of its life
 * is replaced by a single one at the same node. A spark's place is its root on the body, read anew
 * with each step, plus a drift of its own that adds up.
 */
#include "battle/fighter.h"
#include "console/console.h"
#include "effects/aura/aura.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/sprites.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

// Without flames, sparks stay behind a fighter who rises or falls fast.
static Vec4 drawDirection(const EftAuraWork &aura)
{
    constexpr i32 kRises = 3, kFalls = 4;

    if (!(aura.flags & EftAuraWork::kSparksAlone))
        return EftAura_GetDrift(aura, gEftAuraPrm->drift);
    const i32 movement = BtlCharApi_GetActionFxKind(aura.fighter);
    if (movement != kRises && movement != kFalls)
        return EftAura_GetDrift(aura, gEftAuraPrm->sparksAloneDrift);
    Vec4 direction = {};
    direction.y = (movement == kRises ? 1.0_r : -1.0_r) - BtlCharApi_GetFallSpeed(aura.fighter);
    Vec3_Normalize(&direction, &direction);
    return direction;
}

static void setColour(const EftAuraWork &aura, EftAuraSpark *spark, i32 pick)
{
    const bool isAlone = aura.flags & EftAuraWork::kSparksAlone;
    const Vec4(&colours)[4] = isAlone ? aura.colours->sparksAlone : aura.colours->sparks;
    Vec4_Scale(&spark->colour, &colours[pick % aura.variants()], kEftColourUnit);
    // The step has to be taken from the full alpha before that is set to 0. With alpha 1, level 1
    // and sparkFadeIn 10 it is 0.1 for each frame.
    spark->alphaStep = spark->colour.w * (isAlone ? 1.0_r : aura.level) / gEftAuraPrm->sparkFadeIn;
    spark->colour.w = 0.0_r;
}

static void spawn(EftAuraWork *aura, i32 node, Real partnerPart)
{
    EftAuraSpark *spark = EftPieces_Take<EftAuraSpark>(&EftAura_GetPool()->sparks, &aura->sparks);
    // Drawn before the check, so a spawn that finds no free piece still uses up one random number.
    const i32 pick = Port_Rand();
    if (!spark)
        return;
    const EftAuraPrm &parameters = *gEftAuraPrm;
    const bool isAlone = aura->flags & EftAuraWork::kSparksAlone;
    const EftAuraPrm::SparkLook &look = parameters.sparkLooks[isAlone][aura->isSpecial()];
    // Age, drift, angle and fadesOut aren't set here; move and fade count on a piece that comes
    // with them at 0.
    spark->node = static_cast<u8>(node);
    spark->life = (aura->isShortLived() ? parameters.shortSparkLife : parameters.sparkLife).pick();
    spark->partnerPart = partnerPart;
    setColour(*aura, spark, pick);
    spark->direction = drawDirection(*aura);
    spark->size = look.size;
    spark->speed = look.speed;
    spark->spin = parameters.sparkSpin * kPi;
    if (Port_Rand() & 1)
        spark->spin = -spark->spin;
    if (aura->burst == EftAuraWork::kRises) {
        spark->spin *= parameters.risingSparkSpin;
        spark->speed *= parameters.risingSparkSpeed;
    }
}

static void spawnAt(EftAuraWork *aura, i32 node, bool isSingle)
{
    const Real spacing = gEftAuraPrm->sparkSpacing * aura->bodyScale;
    const i32 partner = gEftAuraPrm->sparkNodes[node].partner;
    const i32 count = isSingle ? 1 : EftAura_CountPieces(*aura, aura->sparkNodes[node], partner, spacing);
    for (i32 i = 0; i < count; i++)
        spawn(aura, node, EftRand_Fraction());
}

static void move(const EftAuraWork &aura, EftAuraSpark *spark)
{
    const i32 partner = gEftAuraPrm->sparkNodes[spark->node].partner;
    Vec4 root = aura.sparkNodes[spark->node];
    if (partner >= 0) {
        Vec4 end;
        BtlCharApi_GetNodePos(aura.fighter, partner, &end);
        root = EftAura_GetBetween(root, end, spark->partnerPart);
    }
    const Real lived = spark->age / spark->life;
    // The old speed moves the spark, then the new one is worked out. At age 0 the last factor is
    // 0, so the starting speed acts for one step. With half the life gone, speed 2, growth 1 and
    // damping 1 give (2 + 0.5) * 0.5 = 1.25.
    Vec3_ScaleAdd(&spark->drift, &spark->direction, &spark->drift, spark->speed);
    spark->speed = (spark->speed + lived * gEftAuraPrm->sparkGrowth) * (lived * gEftAuraPrm->sparkDamping);
    Vec3_Add(&spark->position, &root, &spark->drift);
    spark->angle = EftMath_WrapAngle(spark->angle + spark->spin);
}

static void fade(EftAuraSpark *spark)
{
    if (spark->life - spark->age <= gEftAuraPrm->sparkFadeOut) {
        // Worked out once, as a step taken anew from the shrinking alpha would never reach 0. With
        // a life of 30 and sparkFadeOut 10, ages 20 to 29 make ten equal steps down to 0.
        if (!spark->fadesOut)
            spark->alphaStep = -spark->colour.w / gEftAuraPrm->sparkFadeOut;
        spark->fadesOut = true;
    } else if (gEftAuraPrm->sparkFadeIn < spark->age) {
        spark->alphaStep = 0.0_r;
    }
    spark->colour.w = std::max(spark->colour.w + spark->alphaStep, 0.0_r);
}

void EftAura_UpdateSparks(EftAuraWork *aura)
{
    if (!(aura->flags & EftAuraWork::kHasSparks))
        for (i32 i = 0; i < EftAuraPrm::kSparkNodes; i++)
            spawnAt(aura, i, false);
    aura->flags |= EftAuraWork::kHasSparks;
    EftPieces_ForEachBack<EftAuraSpark>(aura->sparks, [=](EftAuraSpark *spark) {
        if (spark->age >= spark->life) {
            // The node has to be read before the piece goes back. The new spark takes a free piece
            // of its own.
            spawnAt(aura, spark->node, true);
            EftPieces_Give(&EftAura_GetPool()->sparks, &aura->sparks, spark);
            return;
        }
        move(*aura, spark);
        fade(spark);
        spark->age += 1.0_r;
    });
}

void EftAura_DrawSparks(const EftAuraWork &aura, Real opacity)
{
    constexpr i32 kAdds = 1;

    // Sparks beside flames share the aura's fading; those without flames skip it.
    if (!(aura.flags & EftAuraWork::kSparksAlone))
        opacity *= aura.visibility * aura.alpha.value;
    EftPieces_ForEachBack<const EftAuraSpark>(aura.sparks, [&](const EftAuraSpark *spark) {
        Vec4 colour;
        Vec4_Scale(&colour, &spark->colour, 255.0_r);
        colour.w *= opacity;
        // The size is passed in 4096ths: 0.5 becomes 2048.
        EftSpr_DrawRot(&spark->position, &colour, kAdds, EftAura_GetSparkTexture(), kEftWholeTexture, spark->angle,
                       static_cast<u32>(spark->size * 4096.0_r));
    });
}
