/*
 * Takes a bolt from its lighting to the return of its segments, and draws it as a ribbon.
 * EftBolt_UpdateAll steps the bolts in use: the head glimmers first, the rest one update later,
 * then a front runs along the list and the segments it has passed dissolve. A bolt that is over
 * keeps its slot for one more draw; the next update gives its segments back to the shared list and
 * frees it.
 */
#include "battle/fighter.h"
#include "cameras/view.h"
#include "effects/aura/bolt.h"
#include "effects/aura/look.h"
#include "effects/particles/pieces.h"
#include "effects/particles/strips.h"
#include "sys/math/vector.h"

#include <algorithm>

static constexpr Real kFullAlpha = 0.588235294_r; // 150 of 255

// Those in the middle flare up when they are lit.
static void light(BoltSegment *segment, i32 group)
{
    struct Widths {
        Real glimmer, shine;
    };
    // Both factors apply in turn to the same width, so a middle segment of group 0 goes to 5.5
    // times and then to 5.5 * 0.3 = 1.65 times its first width. The group is the index here and
    // must be 0 or 1.
    static constexpr Widths kWidths[] = {{5.5_r, 0.3_r}, {2.75_r, 0.61_r}};

    const bool isNew = segment->phase == BoltSegment::kDark;
    segment->phase = isNew ? BoltSegment::kGlimmers : BoltSegment::kShines;
    segment->alpha = isNew ? kFullAlpha * 0.35_r : kFullAlpha;
    if (segment->isMiddle)
        for (Real &width : segment->widths)
            width *= isNew ? kWidths[group].glimmer : kWidths[group].shine;
}

// The last one flies off by itself.
static Vec4 getMovement(const Bolt &bolt, const BoltSegment &segment, Real bodyScale)
{
    Vec4 movement;
    if (segment.next) {
        Vec3_Sub(&movement, &static_cast<const BoltSegment *>(segment.next.get())->position, &segment.position);
        return movement;
    }
    Vec3_Scale(&movement, &bolt.axis, EftRand_Fraction() * 0.45_r);
    const Real out = EftRand_Fraction() * 0.35_r, in = EftRand_Fraction() * 0.35_r;
    Vec3_ScaleAdd(&movement, &bolt.middle, &movement, out - in - 0.3_r);
    // Normalising leaves only the direction to the random numbers; the distance depends on
    // bodyScale alone.
    Vec3_Normalize(&movement, &movement);
    Vec3_Scale(&movement, &movement, bodyScale * 1.1_r);
    return movement;
}

// Returns whether it has faded.
static bool dissolve(const Bolt &bolt, BoltSegment *segment, Real bodyScale)
{
    const Real faintest = kFullAlpha * 0.1_r;

    for (Real &width : segment->widths)
        width *= 0.8_r;
    const Vec4 movement = getMovement(bolt, *segment, bodyScale);
    Vec3_Add(&segment->position, &segment->position, &movement);
    // Four steps fade it: 0.588, 0.441, 0.294, 0.147, then the floor of 0.059, which it keeps
    // until the bolt ends.
    segment->alpha = std::max(segment->alpha - kFullAlpha * 0.25_r, faintest);
    return segment->alpha <= faintest;
}

// Returns whether the last segment has faded.
static bool stepSegments(Bolt *bolt, Real bodyScale)
{
    const bool areLit = bolt->state == Bolt::kDissolves;
    // How many segments, counted from the head, are to dissolve. With 10 segments and the front at
    // 8 it is 3; with the front at 0 it is 11, which covers them all.
    i32 dissolving = areLit ? bolt->segments.count - bolt->front + 1 : 0;
    bool hasFaded = false;
    EftPieces_ForEach<BoltSegment>(bolt->segments, [&](BoltSegment *segment) {
        segment->dissolves |= dissolving-- > 0;
        if (segment->phase != BoltSegment::kShines) {
            if (areLit || segment == bolt->segments.head)
                light(segment, bolt->group);
        } else if (segment->dissolves) {
            // dissolve() must be the left operand, as segments with a next one need it too; only
            // the last one can make this true.
            hasFaded = dissolve(*bolt, segment, bodyScale) && !segment->next;
        }
    });
    return hasFaded;
}

static void step(const BoltWork &work, Bolt *bolt)
{
    Vec4 from, to;
    BtlCharApi_GetNodePos(work.fighter, bolt->nodes[0], &from);
    BtlCharApi_GetNodePos(work.fighter, bolt->nodes[1], &to);
    bolt->anchor = EftAura_GetBetween(from, to, bolt->follow);
    const bool hasFaded = stepSegments(bolt, work.bodyScale);
    if (bolt->state == Bolt::kLights) {
        bolt->state = Bolt::kDissolves;
        bolt->front = bolt->segments.count;
    }
    // The front moves on by 2 or 3 segments, already in the update that set it.
    if (bolt->front > 0)
        bolt->front = std::max(bolt->front - Port_Rand() % 2 - 2, 0);
    if (--bolt->life <= 0 || hasFaded)
        bolt->state = Bolt::kIsOver;
}

void EftBolt_UpdateAll(BoltWork *work)
{
    for (Bolt &bolt : work->bolts) {
        if (bolt.state == Bolt::kIsOver) {
            EftPieces_GiveAll(EftBolt_GetFreeSegments(), &bolt.segments);
            bolt.state = Bolt::kFree;
        } else if (bolt.state != Bolt::kFree) {
            step(*work, &bolt);
        }
    }
}

static ClipVtx getCorner(const Vec4 &place, const Vec4 &side, Real width, Real alpha)
{
    ClipVtx corner = {place, {}, {50.0_r, 30.0_r, 150.0_r, alpha * 255.0_r}};
    Vec3_ScaleAdd(&corner.position, &side, &place, width);
    return corner;
}

static void draw(const Bolt &bolt, Real opacity)
{
    constexpr i32 kAdds = 1;

    Vec4 origin;
    Vec3_Add(&origin, &bolt.anchor, &bolt.offset);
    ClipVtx corners[4];
    i32 lit = 0;
    EftPieces_ForEach<const BoltSegment>(bolt.segments, [&](const BoltSegment *segment) {
        const auto *next = static_cast<const BoltSegment *>(segment->next.get());
        if (!next || segment->phase == BoltSegment::kDark)
            return;
        Vec4 place, side, view;
        Vec3_Add(&place, &origin, &segment->position);
        place.w = 1.0_r;
        Vec3_Sub(&side, &next->position, &segment->position);
        Vec3_Sub(&view, &place, &gBtlCamView->eye);
        // Square to both the segment and the line of sight, which turns the ribbon's flat side to
        // the camera.
        Vec3_Cross(&side, &side, &view);
        Vec3_Normalize(&side, &side);
        const auto get = [&](const BoltSegment &end, i32 edge) {
            return getCorner(place, side, edge ? end.widths[1] : -end.widths[0], opacity * end.alpha);
        };
        // From the second piece on, the first two corners are the last two of the piece before, so
        // neighbours share an edge without a gap.
        corners[0] = lit ? corners[2] : get(*segment, 1);
        corners[1] = lit ? corners[3] : get(*segment, 0);
        corners[2] = get(*next, 1);
        corners[3] = get(*next, 0);
        // Mirrors the picture from piece to piece: its first coordinate runs from 0 to 1 in the
        // first piece and from 1 to 0 in the second, so it agrees at the shared edge.
        const Real even = Real(lit % 2), odd = Real((lit + 1) % 2);
        corners[0].texture = {even, odd, 1.0_r, 0.0_r};
        corners[1].texture = {even, even, 1.0_r, 0.0_r};
        corners[2].texture = {odd, odd, 1.0_r, 0.0_r};
        corners[3].texture = {odd, even, 1.0_r, 0.0_r};
        EftStrip_Draw(corners, kAdds, 0, EftBolt_GetTexture());
        lit++;
    });
}

void EftBolt_DrawAll(const BoltWork &work, Real opacity)
{
    for (const Bolt &bolt : work.bolts)
        if (bolt.state != Bolt::kFree)
            draw(bolt, opacity);
}
