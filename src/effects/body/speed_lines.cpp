// Lines that mark fast motion: bright ones stream from the limbs of a fast fighter, dark ones from a limb that strikes.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "cameras/view.h"
#include "effects/fighter/body.h"
#include "effects/managers.h"
#include "effects/particles/pieces.h"
#include "effects/primitives.h"
#include "effects/random.h"
#include "effects/textures.h"
#include "sys/math/angles.h"
#include "sys/math/clip.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

struct Line : ListNode {
    Vec4 start, end;
    Vec4 direction; // against the motion
    i32 fighter;
    Real halfWidth;
    Real alpha;
};

struct Trail : Line {
    Real life;
};

struct Streak : Line {
    Real speed;
    Real fade;
};

struct SpeedLines {
    static constexpr u32 kTrails = 30, kStreaks = 40;

    List freeTrails, trails;
    List freeStreaks, streaks;
    EftTexSet<4> textures;
};

static Ref<SpeedLines> gEftSpdLine; // null outside battles

static void init(BtlTask *, void *)
{
    constexpr i32 kTextures = 567;

    gEftSpdLine = EftKind_New<SpeedLines>();
    EftPieces_Init<Trail>(&gEftSpdLine->freeTrails, SpeedLines::kTrails);
    EftPieces_Init<Streak>(&gEftSpdLine->freeStreaks, SpeedLines::kStreaks);
    EftTexSet_Load(&gEftSpdLine->textures, BtlScene_GetCommonEntry(kTextures));
}

static void term(BtlTask *)
{
    gEftSpdLine = nullptr;
}

struct Axes {
    Vec4 back, side, up;
};

static Axes getAxes(const Vec4 &motion)
{
    constexpr Vec4 kUp = {0.0_r, -1.0_r, 0.0_r, 1.0_r};

    Axes axes;
    Vec3_Scale(&axes.back, &motion, -1.0_r);
    Vec3_Normalize(&axes.back, &axes.back);
    Vec3_Cross(&axes.side, &axes.back, &kUp);
    Vec3_Normalize(&axes.side, &axes.side);
    Vec3_Cross(&axes.up, &axes.back, &axes.side);
    Vec3_Normalize(&axes.up, &axes.up);
    return axes;
}

// About 1 for a usual figure.
static Real getUnit(i32 fighter)
{
    return BtlCharApi_GetHeight(fighter) * 0.05_r;
}

static void addTrail(i32 fighter, const Vec4 &place, const Axes &axes)
{
    const Real unit = getUnit(fighter), angle = EftRand_Fraction() * kTwoPi, radius = EftRand_Fraction(),
               behind = EftRand_Fraction() * 5.0_r + 1.5_r;
    Trail *trail = EftPieces_Take<Trail>(&gEftSpdLine->freeTrails, &gEftSpdLine->trails);
    if (!trail)
        return;
    Vec4 *start = &trail->start;
    Vec3_ScaleAdd(start, &axes.side, &place, unit * (Mathf_Cos(angle) * radius));
    Vec3_ScaleAdd(start, &axes.up, start, radius * Mathf_Sin(angle) * unit);
    Vec3_ScaleAdd(start, &axes.back, start, unit * behind);
    trail->end = *start;
    trail->direction = axes.back;
    trail->fighter = fighter;
    trail->halfWidth = unit * (EftRand_Fraction() * 0.1_r + 0.05_r);
    trail->alpha = 64.0_r;
    trail->life = 2.0_r;
}

void EftSpdLine_SpawnBodyTrails(i32 fighter)
{
    struct Limb {
        i32 node, next; // -1 for none
    };
    static constexpr Limb kLimbs[] = {{10, 8},  {8, -1},  {14, 12}, {12, -1}, {19, 20}, {20, 21},
                                      {33, 34}, {34, 35}, {16, 17}, {17, 48}, {48, -1}};
    constexpr Real kApart = 6.0_r;
    constexpr i32 kMostMore = 100;

    if (!gEftSpdLine)
        return;
    Vec4 direction;
    BtlCharApi_GetDir(fighter, &direction);
    const Axes axes = getAxes(direction);
    i32 more = 0; // a limb without a length has as many as the one before
    for (const Limb &limb : kLimbs) {
        Vec4 place, next;
        BtlCharApi_GetNodePos(fighter, limb.node, &place);
        if (limb.next >= 0) {
            BtlCharApi_GetNodePos(fighter, limb.next, &next);
            const Real length = Vec3_Dist(&place, &next);
            if (length > kApart)
                more = std::min(static_cast<i32>(length / kApart), kMostMore);
        }
        for (i32 i = 0; i <= more; i++)
            addTrail(fighter, place, axes);
    }
}

static void addStreak(i32 fighter, const Vec4 &place, const Axes &axes, Real size)
{
    const Real angle = EftRand_Fraction() * kTwoPi, radius = size * (EftRand_Fraction() * 1.8_r + 0.1_r);
    const Real part = EftRand_Fraction(), before = size * (part + part + 1.5_r);
    const Real length = size * (EftRand_Fraction() * 3.0_r + 3.0_r);
    const Real quickness = EftRand_Fraction(), seconds = EftRand_Fraction() * 0.09_r + 0.06_r;
    Streak *streak = EftPieces_Take<Streak>(&gEftSpdLine->freeStreaks, &gEftSpdLine->streaks);
    if (!streak)
        return;
    Vec4 *start = &streak->start;
    Vec3_ScaleAdd(start, &axes.side, &place, Mathf_Cos(angle) * radius);
    Vec3_ScaleAdd(start, &axes.up, start, Mathf_Sin(angle) * radius);
    Vec3_ScaleAdd(start, &axes.back, start, -before);
    Vec3_ScaleAdd(&streak->end, &axes.back, start, length);
    streak->direction = axes.back;
    streak->fighter = fighter;
    streak->speed = getUnit(fighter) * (quickness + quickness + 1.0_r);
    streak->halfWidth = 0.1_r;
    streak->alpha = 160.0_r;
    streak->fade = streak->alpha / (seconds * 30.0_r);
}

void EftSpdLine_SpawnPartStreaks(i32 fighter, const Vec4 *velocity, i32 node)
{
    constexpr i32 kCount = 15;
    constexpr Real kSmallest = 0.8_r;

    if (!gEftSpdLine)
        return;
    Real size = BtlCharApi_GetPartScale(fighter, node) * 0.4_r;
    if (size < kSmallest)
        size = getUnit(fighter) * kSmallest;
    Vec4 place;
    BtlCharApi_GetNodePos(fighter, node, &place);
    const Axes axes = getAxes(*velocity);
    for (i32 i = 0; i < kCount; i++)
        addStreak(fighter, place, axes, size);
}

// Returns whether it has ended.
static bool step(Trail *trail)
{
    const Real unit = getUnit(trail->fighter);
    Vec4 movement;
    BtlCharApi_GetFrameMove(trail->fighter, &movement);
    Vec3_ScaleAdd(&trail->end, &movement, &trail->end, unit * 0.2_r);
    Vec3_ScaleAdd(&trail->start, &movement, &trail->end, -unit * (EftRand_Fraction() * 0.8_r + 0.8_r));
    trail->life -= 1.0_r;
    return trail->life <= 0.0_r;
}

static bool step(Streak *streak)
{
    Vec3_ScaleAdd(&streak->start, &streak->direction, &streak->start, streak->speed);
    Vec3_ScaleAdd(&streak->end, &streak->direction, &streak->end, streak->speed);
    streak->alpha -= streak->fade;
    return streak->alpha <= 0.0_r;
}

template <class Piece>
static void stepAll(List *free, List *own)
{
    EftPieces_ForEach<Piece>(*own, [=](Piece *piece) {
        if (step(piece))
            EftPieces_Give(free, own, piece);
    });
}

static void update(BtlTask *)
{
    SpeedLines *lines = gEftSpdLine;
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        stepAll<Trail>(&lines->freeTrails, &lines->trails);
        stepAll<Streak>(&lines->freeStreaks, &lines->streaks);
    }
    if (lines->trails.count || lines->streaks.count)
        EftTexSet_Keep(&lines->textures, 1, 0);
}

static void draw(const Line &line, Real light)
{
    const auto corner = [&](const Vec4 &end, Real sign, Real t) {
        ClipVtx vertex = {end, {sign < 0.0_r ? 1.0_r : 0.0_r, t, 1.0_r, 0.0_r}, {light, light, light, line.alpha}};
        Vec4 side;
        Vec3_Sub(&side, &gBtlCamView->eye, &end);
        Vec3_Cross(&side, &line.direction, &side);
        Vec3_Normalize(&side, &side);
        Vec3_ScaleAdd(&vertex.position, &side, &end, sign * line.halfWidth);
        vertex.position.w = 1.0_r;
        return vertex;
    };
    const ClipVtx corners[4] = {corner(line.start, 1.0_r, 0.0_r), corner(line.start, -1.0_r, 0.0_r),
                                corner(line.end, 1.0_r, 1.0_r), corner(line.end, -1.0_r, 1.0_r)};
    const i32 isInFront = BtlScene_IsCharInView(line.fighter);
    const u64 tex0 = gEftSpdLine->textures.entries[0].tex0;
    EftGfx_DrawPolyAvgZFront(corners, 0, isInFront, 0, tex0, 0);
    EftGfx_DrawPolyAvgZFront(corners + 1, 0, isInFront, 0, tex0, 0);
}

static void drawAll(BtlTask *, i32)
{
    constexpr Real kWhite = 255.0_r, kBlack = 0.0_r;

    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<const Trail>(gEftSpdLine->trails, [](const Trail *trail) { draw(*trail, kWhite); });
    EftPieces_ForEach<const Streak>(gEftSpdLine->streaks, [](const Streak *streak) { draw(*streak, kBlack); });
    Vu0Cur_Pop();
}

const BtlTaskClass gEftSpdLineMgrClass = {update, init, term, nullptr, nullptr, drawAll};
