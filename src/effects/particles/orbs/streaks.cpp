/*
 * Makes, moves, fades and draws the streaks of light in an orb's tail. A streak is taken from the
 * shared pool, starts at the first node and flows from node to node by its own speed. Its alpha is
 * worked out anew in each step from its place, its fades and its age. Once it has gone dark or
 * outlived its life, it returns to the pool. The nodes must be updated first, as streaks are
 * placed by their frames.
 */
#include "effects/particles/orbs/orb.h"
#include "effects/primitives.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

static i32 countPages(const OrbDef &definition)
{
    return definition.columns * definition.rows;
}

static bool hasSheet(const OrbDef &definition)
{
    constexpr i32 kMost = 16;
    // A sheet has 2 to 16 pages: 4 by 4 is one, while 1 by 1 and 5 by 4 are drawn as a whole
    // texture.
    return countPages(definition) > 1 && countPages(definition) <= kMost;
}

static EftLifeCurve scaled(const EftLifeCurve &curve, Real scale)
{
    return {curve.start * scale, curve.middle * scale, curve.end * scale};
}

static OrbStreak makeStreak(const Orb &orb)
{
    const OrbDef &definition = *gEftOrbTail->definition;
    const OrbColours &colours = *gEftOrbTail->colours;
    // Seconds become frames at 30 a second, and a larger orb's streaks live longer: 0.5 seconds at
    // a scale of 2 are 30 frames.
    const auto pickFrames = [&](Real seconds, Real extra) { return EftPick(seconds, extra) * 30.0_r * orb.scale; };
    OrbStreak streak{};
    streak.colour = colours.colours[orb.mode];
    streak.life = pickFrames(definition.life, definition.extraLife);
    const EftLifeCurve speed = scaled(EftPick(definition.speed, definition.extraSpeed), orb.scale);
    streak.speed = EftSlope_Start(speed, streak.life, definition.middle);
    const EftLifeCurve size = scaled(EftPick(definition.size, definition.extraSize), orb.scale);
    streak.size = EftSlope_Start(size, streak.life, definition.middle);
    const EftLifeCurve alpha = {colours.startAlpha, (colours.startAlpha + colours.endAlpha) * 0.5_r, colours.endAlpha};
    streak.alpha = EftSlope_Start(alpha, streak.life, colours.middle);
    streak.angle = Rand_FloatRange(-kPi, kPi);
    streak.fadeIn = pickFrames(definition.fadeIn, definition.extraFadeIn);
    streak.fadeOut = streak.fadeOutLeft = pickFrames(definition.fadeOut, definition.extraFadeOut);
    streak.page = Rand_FloatRange(0.0_r, Real(countPages(definition) - 1));
    streak.node = static_cast<OrbNode *>(orb.nodes.head.get());
    return streak;
}

void Orb_AddStreaks(Orb *orb)
{
    const OrbDef &definition = *gEftOrbTail->definition;
    // With an interval of 3, streaks come at ages 0, 3, 6 and so on. An interval of 0 counts as 1,
    // since the remainder needs a divisor.
    if (orb->age % std::max(i32{definition.interval}, 1))
        return;
    for (i32 i = 0; i < definition.count; i++) {
        OrbStreak made = makeStreak(*orb); // draws its numbers even when there is no room for it
        OrbStreak *streak = EftPieces_Take<OrbStreak>(&gEftOrbTail->streaks, &orb->streaks);
        if (!streak)
            continue;
        // The taken piece is already linked into the orb's list. Its links are saved into the new
        // value first, or the assignment would overwrite them with null.
        static_cast<ListNode &>(made) = *streak;
        *streak = made;
    }
}

static void flow(OrbStreak *streak)
{
    OrbNode *node = streak->node;
    streak->along += streak->speed.value;
    if (streak->along >= node->length && node->following()) {
        // A fast streak can pass several nodes in one step. With nodes 2 and 3 long, an along of
        // 5.5 on the first becomes 0.5 on the third. On the last node it simply runs on.
        while (streak->along >= node->length && node->following()) {
            streak->along -= node->length;
            node = node->following();
            streak->distance += node->length;
        }
        streak->distance += streak->along;
        streak->node = node;
    }
    const Vec4 place = {0.0_r, 0.0_r, streak->along, 1.0_r};
    Mtx_MulVec4(&streak->position, &node->frame, &place);
}

static Real getPart(Real value, Real whole, Real otherwise)
{
    // When there is no whole to divide by, the caller chooses the result: no fade-in means full
    // light, no fade-out means none, and a reach of 0 leaves a streak dark.
    return whole > 0.0_r ? std::clamp(value / whole, 0.0_r, 1.0_r) : otherwise;
}

// What the fades at both ends of its life leave of its light.
static Real fade(OrbStreak *streak)
{
    const Real light = getPart(streak->fadeInFrame, streak->fadeIn, 1.0_r);
    // Once the streak is ending, its fade-in stands still. One caught at frame 2 of 4 keeps half
    // its light, and the fade-out takes it down from there.
    if (!(streak->flags & OrbStreak::kEnding)) {
        streak->fadeInFrame = std::min(streak->fadeInFrame + 1.0_r, streak->fadeIn);
        return light;
    }
    const Real left = getPart(streak->fadeOutLeft, streak->fadeOut, 0.0_r);
    streak->fadeOutLeft = std::max(streak->fadeOutLeft - 1.0_r, 0.0_r);
    return light * left;
}

static bool isAtEnd(const OrbStreak &streak)
{
    const OrbNode *following = streak.node->following();
    // The end begins one node early: with three nodes, a streak on the second is already at the
    // end.
    return !following || !following->following();
}

static void change(const OrbDef &definition, const OrbColours &colours, OrbStreak *streak, Real lived)
{
    EftSlope_Step(&streak->size, lived >= definition.middle);
    EftSlope_Step(&streak->speed, lived >= definition.middle);
    EftSlope_Step(&streak->alpha, lived >= colours.middle);
    if (!hasSheet(definition))
        return;
    // The page moves on by one a frame and keeps its random fraction until it wraps: of 4 pages,
    // 2.6 goes to 3.6 and then to 0.
    streak->page += 1.0_r;
    if (streak->page >= Real(countPages(definition)))
        streak->page = 0.0_r;
}

// Whether it goes on.
static bool step(const Orb &orb, OrbStreak *streak)
{
    const OrbDef &definition = *gEftOrbTail->definition;
    const OrbColours &colours = *gEftOrbTail->colours;
    const Real lived = streak->age / streak->life;
    streak->age += 1.0_r;
    change(definition, colours, streak, lived);
    flow(streak);
    if (!(orb.flags & Orb::kMoves) || orb.flags & Orb::kEnding || isAtEnd(*streak))
        streak->flags |= OrbStreak::kEnding;

    // Read before fade() moves the fade-in on. A new streak is dark in its first step only because
    // its fade-in starts at 0, and must not be taken for one that has gone out.
    const bool hasAppeared = streak->fadeInFrame > 0.0_r || streak->fadeIn <= 0.0_r;
    const Real reach = orb.tailLength * definition.reach * orb.grownPart;
    // With a reach of 4, a streak at a distance of 1 keeps 0.75 of its light, and at 4 or more
    // none.
    const Real near = 1.0_r - getPart(streak->distance, reach, 1.0_r);
    streak->colour.w = near * fade(streak) * (1.0_r - lived) * (colours.colours[orb.mode].w * streak->alpha.value);
    if (streak->colour.w > 0.0_r && streak->size.value > 0.0_r) {
        streak->flags |= OrbStreak::kVisible;
    } else {
        streak->flags &= ~OrbStreak::kVisible;
        if (hasAppeared)
            streak->flags |= OrbStreak::kEnding;
        if (streak->flags & OrbStreak::kEnding)
            return false;
    }
    return streak->age < streak->life;
}

// Where the tail has torn, the part that has lost the orb fades.
static void tear(const List &streaks)
{
    constexpr Real kGap = 1.5_r; // sizes

    bool isTorn = false;
    // Goes from the newest streak to the oldest. With a size of 2, a gap of more than 3 to the
    // older neighbour ends this streak and the older ones after it; the newer ones, still with the
    // orb, stay.
    EftPieces_ForEachBack<OrbStreak>(streaks, [&](OrbStreak *streak) {
        if (streak->flags & OrbStreak::kEnding)
            return;
        if (const auto *older = static_cast<const OrbStreak *>(streak->prev.get()))
            isTorn |= Vec3_Dist(&streak->position, &older->position) > kGap * streak->size.value;
        if (isTorn)
            streak->flags |= OrbStreak::kEnding;
    });
}

void Orb_UpdateStreaks(Orb *orb)
{
    EftPieces_ForEach<OrbStreak>(orb->streaks, [=](OrbStreak *streak) {
        if (!step(*orb, streak))
            EftPieces_Give(&gEftOrbTail->streaks, &orb->streaks, streak);
    });
    // Only after all have moved, so that the gaps are measured between positions of the same step.
    tear(orb->streaks);
}

void Orb_DrawStreaks(const Orb &orb)
{
    constexpr Real kNearer = 2.0_r;

    const OrbDef &definition = *gEftOrbTail->definition;
    EftPieces_ForEach<OrbStreak>(orb.streaks, [&](const OrbStreak *streak) {
        if (!(streak->flags & OrbStreak::kVisible))
            return;
        const Real size = streak->size.value;
        const EftTexRect part =
            hasSheet(definition) ? EftSheet_GetPart(definition.columns, definition.rows, static_cast<i32>(streak->page))
                                 : kEftWholeTexture;
        EftPrim_DrawQuadDepthScaled(&streak->position, &streak->colour, definition.layer, 0, orb.tex0, size, size, part,
                                    streak->angle, kNearer);
    });
}
