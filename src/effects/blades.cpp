// Trails of blades: the ribbon of light that a weapon leaves behind when a fighter swings it.
#include "battle/fighter.h"
#include "battle/scene.h"
#include "battle/work.h"
#include "cameras/view.h"
#include "console/console.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/primitives.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// Places are measured along the axes of the weapon's node: the ribbon runs on z from -1.5 at the
// hilt to the tip, shifted by aside on x. Colours run to 255.
struct BladeKind {
    i32 character;
    i32 layer;
    Real tip; // how far along the weapon; the trail begins near the hand
    Real aside;
    Vec4 colour;
};

static constexpr BladeKind kKinds[] = {
    {62, 1, -10.5_r, 0.0_r, {53.0_r, 147.0_r, 242.0_r, 219.0_r}},
    {138, 0, -14.5_r, -1.5_r, {220.0_r, 0.0_r, 150.0_r, 215.0_r}},
    {39, 1, -8.1_r, 0.0_r, {53.0_r, 147.0_r, 242.0_r, 219.0_r}},
    {40, 1, -8.1_r, 0.0_r, {53.0_r, 147.0_r, 242.0_r, 219.0_r}},
    {60, 0, -8.5_r, 0.0_r, {220.0_r, 220.0_r, 240.0_r, 255.0_r}},
    {148, 0, -10.5_r, 0.0_r, {220.0_r, 220.0_r, 240.0_r, 255.0_r}},
    {111, 0, -16.0_r, 0.0_r, {0.0_r, 0.0_r, 0.0_r, 230.0_r}},
    {97, 0, -16.0_r, 0.0_r, {0.0_r, 0.0_r, 0.0_r, 230.0_r}},
};

struct BladePoint {
    Vec4 base, tip;
    i32 alpha; // 0 when it has faded
};

struct Blade {
    static constexpr i32 kPoints = 128, kHistory = 4;

    // Head equal to tail means an empty ring, so it holds 127 points at most.
    BladePoint points[kPoints];           // a ring
    Vec4 bases[kHistory], tips[kHistory]; // the last ones, the newest at the end
    i32 fighter;
    i32 tail, head; // the oldest point, and the place of the next one
    i32 isDrawn;    // the weapon
};

static i32 next(i32 point)
{
    return (point + 1) % Blade::kPoints;
}

static i32 countPoints(const Blade &blade)
{
    // Tail 120 and head 3 give (3 - 120 + 128) % 128 = 11; adding kPoints keeps the remainder from
    // turning negative.
    return (blade.head - blade.tail + Blade::kPoints) % Blade::kPoints;
}

static const BladeKind *findKind(i32 fighter)
{
    const i32 character = BtlCharApi_GetChara(fighter);
    const auto kind = std::find_if(std::begin(kKinds), std::end(kKinds),
                                   [=](const BladeKind &k) { return k.character == character; });
    return kind == std::end(kKinds) ? nullptr : kind;
}

static void fade(Blade *blade)
{
    constexpr i32 kStep = 20;

    for (i32 i = blade->tail; i != blade->head; i = next(i)) {
        i32 *alpha = &blade->points[i].alpha;
        // A point about to reach 0 becomes the tail, which drops the points before it. One pushed
        // with 96 shows 76, 56, 36 and 16 and goes with the fifth fade. The loop has its own
        // index, so moving the tail doesn't disturb it.
        if (*alpha > 0 && *alpha <= kStep)
            blade->tail = i;
        *alpha = std::max(*alpha - kStep, 0);
    }
}

static void push(Blade *blade, const BladePoint &point)
{
    blade->points[blade->head] = point;
    blade->head = next(blade->head);
    // A full ring gives up its oldest point, since head on tail would read as empty.
    if (blade->head == blade->tail)
        blade->tail = next(blade->tail);
}

// Bends the way to the last point, which is written again behind the curve.
static void bend(Blade *blade)
{
    constexpr i32 kCurve = 9, kFirstAlpha = 76, kLastAlpha = 94;

    // A Catmull-Rom curve runs between the middle two of its four points. That stretch ends at the
    // last point in the ring, so this one is taken out first and put back behind the curve. The
    // newest place is in the history but not yet in the ring.
    blade->head = (blade->head + Blade::kPoints - 1) % Blade::kPoints;
    BladePoint last = blade->points[blade->head];
    for (i32 i = 0; i < kCurve; i++) {
        const Real t = Real(i + 1) / 10.0_r;
        BladePoint point;
        EftMath_CatmullRom(&point.base, blade->bases, t);
        EftMath_CatmullRom(&point.tip, blade->tips, t);
        point.alpha = kFirstAlpha + 2 * i;
        push(blade, point);
    }
    // Alpha goes on rising by 2: 76 to 92 along the curve, 94 here and 96 for the point that
    // follow pushes next. A last point pushed with 96 would otherwise stand at 76 after its fade.
    last.alpha = kLastAlpha;
    push(blade, last);
}

static void remember(Vec4 (&history)[Blade::kHistory], const Vec4 &point, bool isFirst)
{
    // With the same place four times, a new trail has no curve back to where the weapon was put
    // away.
    if (isFirst)
        std::fill(std::begin(history), std::end(history), point);
    std::copy(std::begin(history) + 1, std::end(history), history);
    history[Blade::kHistory - 1] = point;
}

static void follow(Blade *blade, const BladeKind &kind)
{
    constexpr i32 kWeapon = 64, kShort = 4, kFaintAlpha = 81, kAlpha = 96;
    constexpr Real kHilt = -1.5_r, kSlow = 1.0_r;

    Mtx weapon;
    BtlCharApi_GetNodeMtx(blade->fighter, kWeapon, &weapon);
    const Vec4 hilt = {kind.aside, 0.0_r, kHilt, 1.0_r}, end = {kind.aside, 0.0_r, kind.tip, 1.0_r};
    BladePoint point = {{}, {}, kAlpha};
    Mtx_MulVec4(&point.base, &weapon, &hilt);
    Mtx_MulVec4(&point.tip, &weapon, &end);
    // At this point isDrawn still tells of the update before, because update sets it after this
    // call.
    remember(blade->bases, point.base, !blade->isDrawn);
    remember(blade->tips, point.tip, !blade->isDrawn);
    // A trail of up to four points gets fainter ones and no curves.
    if (countPoints(*blade) <= kShort)
        point.alpha = kFaintAlpha;
    else if (Vec3_Dist(&blade->bases[3], &blade->bases[2]) > kSlow)
        bend(blade);
    push(blade, point);
}

static void update(BtlTask *task)
{
    Blade *blade = static_cast<Blade *>(task->work.get());
    if (gBattleWork.flags & BattleWork::kPaused)
        return;
    // Fading comes first, so new points start with their full alpha. It also runs while the weapon
    // is put away, which lets the trail die out.
    fade(blade);
    const BladeKind *kind = findKind(blade->fighter);
    const i32 isDrawn = kind && BtlCharApi_HasWeaponOut(blade->fighter);
    if (isDrawn)
        follow(blade, *kind);
    blade->isDrawn = isDrawn;
}

static void drawTriangle(const EftScreenVtx &a, const EftScreenVtx &b, const EftScreenVtx &c, i32 layer)
{
    // One corner off the screen drops the whole triangle; nothing is cut at the edge.
    if (EftPrim_IsOffScreen(a.xyz) || EftPrim_IsOffScreen(b.xyz) || EftPrim_IsOffScreen(c.xyz))
        return;
    EftPrim_DrawPlainTriangle(a, b, c, EftPrim_GetPrim(kEftPlainTriangle, layer), layer, a.xyz.z >> 8);
}

// From the tip's light to nothing at the hand.
static void drawPart(const BladePoint &from, const BladePoint &to, const BladeKind &kind)
{
    const auto corner = [&](const Vec4 &point, i32 alpha) {
        EftScreenVtx out = {{}, {}, kind.colour};
        // A kind's alpha of 219 and a point's alpha of 96 give about 82.
        out.colour.w = kind.colour.w / 255.0_r * Real(alpha);
        Mtx_ProjectPoint(&out.xyz, &gBtlCamView->worldToScreen, &point);
        return out;
    };
    // Both triangles share these two corners, the diagonal of the part, so no gap opens between
    // them.
    const EftScreenVtx tip = corner(from.tip, from.alpha), nextBase = corner(to.base, 0);
    drawTriangle(tip, nextBase, corner(to.tip, to.alpha), kind.layer);
    drawTriangle(corner(from.base, 0), tip, nextBase, kind.layer);
}

static void draw(BtlTask *task, i32)
{
    constexpr i32 kFewest = 5;

    const Blade &blade = *static_cast<const Blade *>(task->work.get());
    const BladeKind *kind = findKind(blade.fighter);
    // With fewer than two points the loop would start at or past head and go round the whole ring.
    // Five points leave three parts to draw.
    if (!kind || countPoints(blade) < kFewest || BtlCharApi_IsHidden(blade.fighter))
        return;
    for (i32 i = next(blade.tail); next(i) != blade.head; i = next(i))
        if (blade.points[i].alpha)
            drawPart(blade.points[i], blade.points[next(i)], *kind);
}

static void init(BtlTask *task, void *fighter)
{
    Blade *blade = static_cast<Blade *>(task->work.get());
    *blade = {};
    // Copied, since the pointer leads to initManager's loop counter.
    blade->fighter = *static_cast<const i32 *>(fighter);
}

// A round's reset leaves the trails alone.
static const BtlTaskClass gEftBladeClass = {update, init, nullptr, nullptr, nullptr, draw};

static void initManager(BtlTask *task, void *)
{
    // Two fighters use up six numbers; another count would change what later draws give.
    constexpr i32 kDraws = 3;

    const i32 fighters = BtlScene_GetCharCount();
    BtlTaskList *blades = BtlTask_CreateChildList(task, static_cast<u32>(fighters), sizeof(Blade));
    for (i32 fighter = 0; fighter < fighters; fighter++) {
        BtlTaskList_AddTail(blades, &gEftBladeClass, &fighter);
        for (i32 i = 0; i < kDraws; i++)
            Port_Rand(); // the fight's random numbers go on from there
    }
}

const BtlTaskClass gEftBladeMgrClass = {nullptr, initManager, nullptr, nullptr, nullptr, nullptr};
