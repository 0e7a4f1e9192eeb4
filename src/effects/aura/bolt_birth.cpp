/*
 * Decides when a fighter gets new bolts and gives them their shape. EftBolt_Spawn asks isDue,
 * picks up to three rows and calls addBolt for each, which finds a free bolt, works out two
 * directions off the limb and lets start() borrow segments and shape() place them. A bolt counts
 * as taken only once its state becomes kLights, so a failed attempt leaves it free. Sides, row
 * order and the last angles are kept in the BoltWork from one spawn to the next.
 */
#include "actions/parameters.h"
#include "battle/fighter.h"
#include "effects/aura/bolt.h"
#include "effects/aura/look.h"
#include "effects/fighter/aura.h"
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

static bool isDue(const BoltWork &work)
{
    const bool hasAura = EftAura_IsVisible(work.fighter);
    // Without a living bolt, or while the aura's burst rises, new ones come at once and no random
    // number is used.
    if (!EftBolt_IsAny(work) || (hasAura && EftAura_IsBurstRising(work.fighter)))
        return true;
    const i32 frames = hasAura ? 12 : EftGlow_IsActive(work.fighter) ? 6 : 18; // between them, on the average
    return Port_Rand() % frames == 0;
}

static void shuffle(BoltWork *work)
{
    i32 rows[BoltRow::kGroup] = {0, 1, 2, 3};
    for (i32 left = BoltRow::kGroup; left > 0; left--) {
        i32 *row = &rows[Port_Rand() % left];
        work->order[BoltRow::kGroup - left] = *row;
        // Closes the gap that the chosen row leaves, so that none comes twice: taking index 1 of
        // 0, 1, 2, 3 leaves 0, 2, 3 for the next draw.
        std::copy(row + 1, rows + left, row);
    }
}

// Off a limb, turned about it.
static Vec4 getDirection(const Mtx &limb, Real angle, Real slope)
{
    // Begins straight out along y, leaning along z by the slope. The turn about z happens in the
    // limb's own space, before the limb's matrix carries the direction into the world.
    Vec4 direction = {0.0_r, 1.0_r, slope, 0.0_r};
    Vec3_Normalize(&direction, &direction);
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateZ(&turn, &turn, angle);
    Mtx_Mul(&turn, &limb, &turn);
    Mtx_MulVec4(&direction, &turn, &direction);
    Vec3_Normalize(&direction, &direction);
    return direction;
}

static bool takeSegments(Bolt *bolt, i32 count)
{
    constexpr i32 kFewest = 3;

    // Stops early when the free list runs out. A shorter bolt is accepted down to three segments,
    // and below that they all go back, so a failed bolt holds none.
    while (bolt->segments.count < count && EftPieces_Take<BoltSegment>(EftBolt_GetFreeSegments(), &bolt->segments))
        ;
    if (bolt->segments.count >= kFewest)
        return true;
    EftPieces_GiveAll(EftBolt_GetFreeSegments(), &bolt->segments);
    return false;
}

static void setWidths(BoltSegment *segment, i32 middles, Real bodyScale)
{
    constexpr EftSpread kThick = {0.11_r, 0.05_r}, kThin = {0.05_r, 0.03_r};

    for (Real &width : segment->widths) {
        width = 0.02_r;
        // The third, sixth and so on of the middle segments are thin. The two ends keep 0.02,
        // which makes the bolt pointed.
        if (segment->isMiddle)
            width = (middles % 3 == 2 ? kThin : kThick).pick();
        width *= 3.0_r * bodyScale;
    }
}

// From side to side, and away from the body.
static void shape(Bolt *bolt, const Vec4 &course, Real bodyScale)
{
    constexpr EftSpread kRise = {1.0_r, 1.0_r}, kAside = {0.3_r, 0.5_r}, kStep = {0.85_r, 0.2_r},
                        kFirstRise = {0.1_r, 0.4_r}, kRiseMore = {0.6_r, 0.4_r};

    Vec4 side, up, end, place;
    // `side` stands across both the bolt's course and the way out from the limb. `up` is that way
    // out, made square to the course.
    Vec3_Cross(&side, &bolt->axis, &bolt->middle);
    Vec3_Cross(&up, &side, &bolt->axis);
    Vec3_ScaleAdd(&end, &up, &course, bodyScale * kRise.pick());
    Vec3_Scale(&place, &up, bodyScale * kRise.pick());
    Real swing = bodyScale;
    i32 left = bolt->segments.count, middles = 0;
    EftPieces_ForEach<BoltSegment>(bolt->segments, [&](BoltSegment *segment) {
        const bool isFirst = segment == bolt->segments.head, isLast = segment == bolt->segments.tail;
        const Real aside = EftRand_Fraction();
        if (isFirst) {
            Vec3_ScaleAdd(&place, &side, &place, bodyScale * ((aside - EftRand_Fraction()) * 0.2_r));
        } else {
            Vec4 step;
            Vec3_ScaleAdd(&place, &side, &place, swing * (aside * kAside.range + kAside.base));
            // The sign changes at each segment after the first, and that makes the zigzag.
            swing = -swing;
            // Divides the remaining way by the steps that remain: five segments divide by 4, 3, 2
            // and 1, so the last one comes close to the end whatever the earlier swings did.
            left = std::max(left, 2) - 1;
            Vec3_Sub(&step, &end, &place);
            Vec3_ScaleAdd(&place, &step, &place, kStep.pick() / Real(left));
        }
        segment->position = place;
        // Both are drawn for every segment, though only the first uses them. Drawing them inside
        // the branch would shift the random numbers that follow.
        const Real firstAside = kAside.pick(), firstRise = kFirstRise.pick();
        if (isFirst) {
            Vec3_ScaleAdd(&place, &side, &place, swing * firstAside);
            Vec3_ScaleAdd(&place, &up, &place, swing * firstRise);
        }
        // Comes after the position is stored, so it lifts the next segment and not this one.
        Vec3_ScaleAdd(&place, &up, &place, bodyScale * kRiseMore.pick());
        segment->isMiddle = !isFirst && !isLast;
        setWidths(segment, middles, bodyScale);
        middles += segment->isMiddle;
    });
}

// Between two points beside its limb. Returns whether there were segments enough.
static bool start(Bolt *bolt, const Vec4 &from, const Vec4 &to, Real width, Real bodyScale)
{
    constexpr i32 kLife = 30;

    Vec4 course;
    Vec3_Sub(&course, &to, &from);
    Vec3_Scale(&course, &course, width);
    // The course already contains the body scale through the width, so dividing by it makes the
    // count independent of the fighter's size. A length of 2.5 body scales gives 5 segments, and
    // ten are the most.
    const i32 count = static_cast<i32>(Vec3_Length(&course) / bodyScale + 3.0_r);
    if (!takeSegments(bolt, std::min(count, Bolt::kMostSegments)))
        return false;
    Vec3_Normalize(&bolt->axis, &course);
    Vec3_Add(&bolt->middle, &from, &to);
    Vec3_Normalize(&bolt->middle, &bolt->middle);
    Vec3_Scale(&bolt->offset, &from, width);
    // Draws the start 0.6 body scales back against the outward direction, towards the limb.
    Vec3_ScaleAdd(&bolt->offset, &bolt->middle, &bolt->offset, bodyScale * -0.6_r);
    bolt->life = kLife;
    bolt->front = 0;
    shape(bolt, course, bodyScale);
    return true;
}

static bool addBolt(BoltWork *work, i32 rowNumber, i32 side)
{
    struct Slopes {
        EftSpread from, to;
    };
    static constexpr Slopes kSlopes[] = {{{-0.9_r, 0.3_r}, {0.4_r, -0.25_r}}, {{-0.6_r, 0.1_r}, {0.5_r, -0.2_r}}};
    constexpr EftSpread kTurn = {0.05_r, 0.35_r}, kLength = {kHalfPi, Real::fromBits(0x3F20D97A)},
                        kFlashSize = {0.7_r, 0.25_r};

    Bolt *bolt = std::ranges::find(work->bolts, Bolt::kFree, &Bolt::state);
    if (bolt == std::end(work->bolts))
        return false;
    const BoltRow &row = EftBolt_GetRow(rowNumber);
    const Real sign = side ? 1.0_r : -1.0_r, growth = EftGlow_IsActive(work->fighter) ? 1.4_r : 1.0_r;
    const Real turn = kTurn.pick() * kPi * sign, length = kLength.pick() * sign;
    // Starts a random turn on from where the last bolt of this side ended, so that successive
    // bolts wander round the limb.
    const Real angle = EftMath_WrapAngle(work->angles[side] + turn), end = EftMath_WrapAngle(angle + length);
    const Real width = row.width * growth * work->bodyScale;
    // Rows 0 to 3 are group 0 and rows 4 to 7 group 1, which also picks the slopes.
    bolt->group = static_cast<u8>(rowNumber / BoltRow::kGroup);
    std::ranges::copy(row.nodes, bolt->nodes);
    bolt->follow = EftSpread{row.follow, row.followRange}.pick();

    Vec4 nodes[2];
    for (i32 i = 0; i < 2; i++)
        BtlCharApi_GetNodePos(work->fighter, bolt->nodes[i], &nodes[i]);
    const Vec4 along = EftMath_GetDirection(nodes[0], nodes[1]);
    Mtx limb;
    EftMath_MtxFromAim(&limb, &along);
    const Vec4 from = getDirection(limb, angle, kSlopes[bolt->group].from.pick());
    const Vec4 to = getDirection(limb, end, kSlopes[bolt->group].to.pick());
    if (!start(bolt, from, to, width, work->bodyScale))
        return false;
    bolt->state = Bolt::kLights;
    Vec4 offset;
    Vec3_Scale(&offset, &from, width * 0.8_r);
    EftBolt_AddFlash(work, *bolt, offset, kFlashSize.pick() * 0.42_r * work->bodyScale * growth);
    // Stored only after success: a bolt that found no segments doesn't move the angle on.
    work->angles[side] = end;
    return true;
}

void EftBolt_Spawn(BoltWork *work)
{
    bool spawns = isDue(*work);
    // The extra chance of one in twenty is drawn even if a spawn is already due, so these fighters
    // use that random number at each call.
    if (work->traits & BtlParamBlock::kHasManyBolts)
        spawns |= Port_Rand() % 20 == 0;
    if (!spawns)
        return;
    const i32 side = work->side;
    work->side = !side;
    // The order is shuffled anew after four spawns, so each row of the first group has its turn
    // once in every round.
    if (work->cycle == 0)
        shuffle(work);
    // One row from the shuffled group and two from the other: side 0 adds rows 4 and 7, side 1
    // rows 5 and 6. The sides alternate within the three, as 0, 1, 0 or 1, 0, 1, and the first
    // failure ends the loop.
    const i32 rows[] = {work->order[work->cycle], side ? 5 : 4, side ? 6 : 7};
    for (i32 i = 0; i < 3 && addBolt(work, rows[i], (side + i) % 2); i++)
        ;
    work->cycle = (work->cycle + 1) % BoltRow::kGroup;
}
