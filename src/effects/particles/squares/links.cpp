/*
 * Keeps a row of squares between the request's position and its end. On each step place() walks
 * along the row and the emitter's list together, takes further links from the shared pool where
 * the list is too short, and starts those that aren't alive. Square_StepAll() then advances them,
 * and draw() builds each square from its own angles and offset and from the emitter's aim and
 * scale. Spacing and scale belong to the emitter and can change as it grows, so grow() runs before
 * place().
 */
#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/squares/link.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"
#include "sys/random.h"

#include <algorithm>

static Ref<EftPieceMgr> gEftLink; // null outside battles

// All 6 emitters draw on the same 200 links.
static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 6, kLinks = 200;

    gEftLink = EftPieceMgr_New<LinkEmitter, Link>(task, kEmitters, kLinks);
}

static void termManager(BtlTask *)
{
    gEftLink = nullptr;
}

const BtlTaskClass gEftLinkMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static SquareLook getLook(const LinkEmitter &emitter)
{
    const LinkDef &definition = emitter.definition();
    // The values are matched by position alone. The last four are all bools, so two of them
    // swapped would still compile.
    return {definition.sizes,
            definition.extraSizes,
            definition.wave,
            definition.times,
            definition.sheet,
            *reinterpret_cast<const EftPieceColours *>(emitter.request.colours.get()),
            (definition.flags2 & LinkDef::kPulses) != 0,
            (definition.flags2 & LinkDef::kGlows) != 0,
            (definition.flags & LinkDef::kBeginsAnywhere) != 0,
            (definition.flags & LinkDef::kClipped) != 0};
}

static void init(BtlTask *task, void *request)
{
    LinkEmitter *emitter = EftEmitter_Begin<LinkEmitter>(task, request);
    const LinkDef &definition = emitter->definition();
    // The definition decides this, whatever the request said.
    emitter->request.inFront = definition.flags & LinkDef::kInFront;
    EftKeys_Start(&emitter->keys, definition.flags2 & LinkDef::kKeyed, definition.times.keyTime,
                  definition.times.middleAt);
    // Without growth these two values hold for the emitter's whole life.
    emitter->spacing.value = definition.spacing.start;
    emitter->scale.value = 1.0_r;
    if (!(definition.flags2 & LinkDef::kGrows))
        return;
    const Real frames = definition.growth * 30.0_r;
    emitter->spacing = EftSlope_Start(definition.spacing, frames, definition.middleOfGrowth);
    emitter->scale =
        EftSlope_Start(EftPick(definition.scale, definition.extraScale), frames, definition.middleOfGrowth);
}

static void grow(LinkEmitter *emitter)
{
    const LinkDef &definition = emitter->definition();
    // With a growth of 2 seconds and a middle of 0.5, frames 0 to 29 follow the first part of the
    // curves and frames 30 to 59 the second. From frame 60 on the last values stay.
    const Real grown = Real(emitter->frame) / (definition.growth * 30.0_r);
    if (!(definition.flags2 & LinkDef::kGrows) || grown >= 1.0_r)
        return;
    EftSlope_Step(&emitter->spacing, grown >= definition.middleOfGrowth);
    EftSlope_Step(&emitter->scale, grown >= definition.middleOfGrowth);
}

static Real pickSpin(const LinkDef &definition, const EftKeys &keys)
{
    const Real base = EftKeys_Get(keys, definition.spin), extra = EftKeys_Get(keys, definition.extraSpin);
    const Real spin = EftMath_WrapAngle(EftPick(base, extra) * kPi);
    // Tells whether base and extra keep to one side of zero. From 0.1 with an extra of 0.2 all
    // spins go the same way, so half of them may be reversed; from -0.1 with an extra of 0.3 both
    // ways occur already, and the spin is left as picked.
    const bool isOneWay = base == 0.0_r || (base < 0.0_r ? base + extra <= 0.0_r : base + extra >= 0.0_r);
    // The random number is drawn before isOneWay is tested, so the sequence of draws doesn't
    // depend on the keyed values.
    return definition.flags2 & LinkDef::kReversesSome && Rand_IntRange(0, 1024) % 2 == 0 && isOneWay ? -spin : spin;
}

// The order of the draws counts.
static void begin(const LinkEmitter &emitter, const SquareLook &look, Link *link, i32 index)
{
    const LinkDef &definition = emitter.definition();
    const EftKeys &keys = emitter.keys;
    // From whole turns to radians: 0.25 is a quarter turn.
    const auto pickTurn = [&](const Real(&base)[3], const Real(&extra)[3]) {
        return EftMath_WrapAngle(EftPick(keys, base, extra) * kTwoPi);
    };
    link->tilt = pickTurn(definition.tilt, definition.extraTilt);
    link->roll = pickTurn(definition.roll, definition.extraRoll);
    // Grows along the row: with 0.25, links 0, 1 and 2 stand at 0, 90 and 180 degrees. The index
    // is that of the link's place when it begins.
    link->twist = EftMath_WrapAngle(EftKeys_Get(keys, definition.twist) * kTwoPi * Real(index));
    link->spin = pickSpin(definition, keys);
    const Real way = pickTurn(definition.way, definition.extraWay);
    const Real radius =
        EftKeys_Get(keys, definition.innerRadius) + EftPick(keys, definition.radius, definition.extraRadius);
    // A point on a circle around the row, at least innerRadius out if the extra radius isn't
    // negative. Z stays zero because the aim turns Z along the row.
    link->offset = {Mathf_Cos(way) * radius, Mathf_Sin(way) * radius, 0.0_r, 1.0_r};
    link->pivot = {EftKeys_Get(keys, definition.pivotX), EftKeys_Get(keys, definition.pivotY)};
    Square_Begin(link, keys, look, EftPick(keys, definition.life, definition.extraLife) * 30.0_r);
    link->wait = EftPick(keys, definition.wait, definition.extraWait) * 30.0_r;
    Square_PickColour(link, keys, look);
    EftPick_Alpha(keys, look.colours.end, look.colours.endSpread); // of no use, but the next numbers depend on it
    Square_PickSize(link, keys, look);
    link->wave.pulse.rests = link->tint.wave.pulse.rests = 1;
    if (definition.flags & LinkDef::kMirrors && link->spin < 0.0_r)
        link->flags |= Square::kMirrored;
    // kKeepsColour alone holds for all links; together with kSomeChangeColour it holds for a
    // random half. The number is drawn only when both are set.
    const bool keepsColour =
        definition.flags & LinkDef::kKeepsColour && !(definition.flags & LinkDef::kSomeChangeColour && EftPick_Half());
    if (keepsColour || link->tint.changeFrames < 0.0_r) // a change that ends before it begins is none
        link->tint.change = {};
}

// The links of a row keep their order in the emitter's list.
static void place(LinkEmitter *emitter, const SquareLook &look)
{
    constexpr i32 kMostPlaces = 1000; // growth can bring the spacing close to nothing

    const LinkDef &definition = emitter->definition();
    const EftEmitterReq &request = emitter->request;
    Vec4 way;
    Vec3_Sub(&way, &request.end, &request.position);
    const Real length = Vec3_Length(&way);
    // A row without length has no direction to normalize, and without a positive spacing the
    // places can't be counted. No link is begun or given a place on such a step.
    if (length <= 0.0_r || emitter->spacing.value <= 0.0_r)
        return;
    Vec3_Div(&way, &way, length);
    EftMath_MtxFromAim(&emitter->aim, &way);
    // A length of 10 with a spacing of 3 gives three links, at 0, 3 and 6, each moved by its
    // shift.
    const i32 count = std::min(static_cast<i32>(length / emitter->spacing.value), kMostPlaces);
    // The nth link of the list belongs to the nth place, so the list is followed alongside the
    // row. New links are taken only once it has run out.
    ListNode *next = emitter->pieces.head;
    for (i32 i = 0; i < count; i++) {
        const Real shift = Rand_FloatRange(EftKeys_Get(emitter->keys, definition.shiftLow),
                                           EftKeys_Get(emitter->keys, definition.shiftHigh));
        Link *link = next ? static_cast<Link *>(next) : EftPieces_Take<Link>(&gEftLink->free, &emitter->pieces);
        if (!link)
            continue; // the shifts of all places are drawn
        next = link->next;
        // A living link keeps the position it began with, even if the ends or the spacing have
        // changed since. The shift drawn above then goes unused.
        if (!(link->flags & Square::kAlive)) {
            begin(*emitter, look, link, i);
            Vec3_ScaleAdd(&link->position, &way, &request.position, emitter->spacing.value * Real(i) + shift);
        }
        link->flags |= Square::kHasPlace;
    }
}

static void step(LinkEmitter *emitter)
{
    constexpr i32 kHoldsExactly = 0;

    const SquareLook look = getLook(*emitter);
    const Real light = EftPieceEmitter_Fade(emitter);
    grow(emitter);
    EftKeys_LookUp(&emitter->keys);
    // Once stopped, no link is begun or given a place any more, but the living ones are still
    // stepped.
    if (!(emitter->flags & EftEmitter::kStopped))
        place(emitter, look);
    Square_StepAll<Link>(emitter, &gEftLink->free, [&](Link *link) {
        link->roll = EftMath_WrapAngle(link->roll + link->spin);
        Square_Step(link, emitter->keys, look, light, emitter->frame);
    });
    emitter->frame++;
    EftKeys_Count(&emitter->keys);
    EftPieceEmitter_TestLife(emitter);
    EftPieceEmitter_Hold(emitter, kHoldsExactly);
    // Tested after the links have been stepped, so the emitter can end on the same step as its
    // last link.
    if (emitter->flags & EftEmitter::kStopped && !emitter->pieces.count)
        emitter->flags |= EftEmitter::kEnds;
}

static void update(BtlTask *task)
{
    EftPieceEmitter_Update(task, step);
}

static void drawFlat(const LinkEmitter &emitter, const SquareLook &look, const Link &link)
{
    const Real scale = emitter.scale.value;
    const Vec4 pivot = {link.pivot.x, link.pivot.y, 0.0_r, 0.0_r};
    Vec4 offset = link.offset;
    if (!(emitter.definition().flags2 & LinkDef::kKeepsOffset))
        Vec3_Scale(&offset, &offset, scale);
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    // The pivot moves the square before any turn, so the roll goes around the pivot and not around
    // the square's middle.
    Mtx_Translate(&placing, &placing, &pivot);
    Mtx_RotateZ(&placing, &placing, link.roll);
    Mtx_RotateX(&placing, &placing, link.tilt);
    // Twist and offset are still relative to a row along Z: the twist turns the square about the
    // row, and the offset then moves it away from it. The aim comes next, and the position last,
    // as it is already in world space.
    Mtx_RotateZ(&placing, &placing, link.twist);
    Mtx_Translate(&placing, &placing, &offset);
    Mtx_Mul(&placing, &emitter.aim, &placing);
    Mtx_Translate(&placing, &placing, &link.position);
    Square_DrawFlat(emitter, look, link, placing, emitter.request.size * scale);
}

static void drawFacing(const LinkEmitter &emitter, const SquareLook &look, const Link &link)
{
    const Real scale = emitter.request.size * emitter.scale.value;
    Vec4 center = link.offset;
    if (!(emitter.definition().flags2 & LinkDef::kKeepsOffset))
        Vec3_Scale(&center, &center, scale);
    // Only turned, not moved: the offset is a distance from the link's position, which is added
    // next.
    Mtx_MulVec3(&center, &emitter.aim, &center);
    Vec3_Add(&center, &center, &link.position);
    // A square that faces the camera can turn only within its own plane, so roll and twist add up
    // to one angle and the tilt isn't used.
    Square_DrawFacing(emitter, look, link, center, scale, EftMath_WrapAngle(link.roll + link.twist));
}

static void draw(BtlTask *task, i32)
{
    const LinkEmitter &emitter = *static_cast<const LinkEmitter *>(task->work.get());
    const SquareLook look = getLook(emitter);
    // The way of drawing is the same for the whole emitter, so it is chosen once, before the walk.
    const auto drawLink = emitter.definition().flags & LinkDef::kFacesCamera ? drawFacing : drawFlat;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<Link>(emitter.pieces, [&](const Link *link) {
        if (Square_IsVisible(*link))
            drawLink(emitter, look, *link);
    });
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    LinkEmitter *emitter = static_cast<LinkEmitter *>(task->work.get());
    emitter->flags = 0;
    // Without the manager there is no list to give the links back to.
    if (gEftLink)
        EftPieces_GiveAll(&gEftLink->free, &emitter->pieces);
}

static const EftEmitterClass gEftLinkClass = {
    {update, init, term, nullptr, BtlTask_SetDead, draw}, nullptr, nullptr, EftPieceEmitter_StopOnce};

// Returns null outside battles.
BtlTask *EftLink_Create(const EftEmitterReq *request)
{
    return gEftLink ? BtlTaskList_AddTail(gEftLink->emitters, &gEftLinkClass, const_cast<EftEmitterReq *>(request))
                    : nullptr;
}
