/*
 * Sends squares out from a point, each in the direction of its place on the rings of a ball. On
 * each step turn() updates the emitter's own angles, scale and number of rings, emit() matches the
 * places with the squares in the emitter's list and starts those that aren't alive, and step()
 * moves them outwards. Squares store a direction, a distance and angles but no position:
 * getOffset() works that out anew for each drawing, so changes to the emitter show at once on
 * squares already in flight.
 */
#include "cameras/view.h"
#include "effects/managers.h"
#include "effects/maths.h"
#include "effects/particles/squares/ring.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/trigonometry.h"
#include "sys/math/vector.h"

#include <algorithm>

// The size of the pool that all ring emitters share, and also the most tries that pickFlight()
// makes.
static constexpr u32 kSquares = 150;

static Ref<EftPieceMgr> gEftRingMgr; // null outside battles

static void initManager(BtlTask *task, void *)
{
    constexpr u32 kEmitters = 12;

    gEftRingMgr = EftPieceMgr_New<RingEmitter, RingSquare>(task, kEmitters, kSquares);
}

static void termManager(BtlTask *)
{
    gEftRingMgr = nullptr;
}

const BtlTaskClass gEftRingMgrClass = {nullptr, initManager, termManager, nullptr, nullptr, nullptr};

static SquareLook getLook(const RingEmitter &emitter)
{
    const RingDef &definition = emitter.definition();
    // Matched by position, and the last four are all bools, so keep their order. The bits for
    // pulses and glows come from different flag bytes here.
    return {definition.sizes,
            definition.extraSizes,
            definition.wave,
            definition.times,
            definition.sheet,
            *reinterpret_cast<const EftPieceColours *>(emitter.request.colours.get()),
            (definition.flags & RingDef::kPulses) != 0,
            (definition.flags2 & RingDef::kGlows) != 0,
            (definition.flags & RingDef::kBeginsAnywhere) != 0,
            (definition.flags & RingDef::kClipped) != 0};
}

static void init(BtlTask *task, void *request)
{
    RingEmitter *emitter = EftEmitter_Begin<RingEmitter>(task, request);
    const RingDef &definition = emitter->definition();
    EftKeys_Start(&emitter->keys, definition.flags2 & RingDef::kKeyed, definition.times.keyTime,
                  definition.times.middleAt);
    // Without kTurns the scale stays 1 and the number of rings stays at its start.
    emitter->scale.value = 1.0_r;
    emitter->rings.value = definition.rings.start;
    if (!(definition.flags & RingDef::kTurns))
        return;
    // All four curves run over the same time: a turnTime of 2 seconds gives 60 frames.
    const auto start = [&](const EftLifeCurve &curve) {
        return EftSlope_Start(curve, definition.turnTime * 30.0_r, definition.middleOfTurn);
    };
    emitter->turnX = start(EftPick(definition.turnX, definition.extraTurnX));
    emitter->turnY = start(EftPick(definition.turnY, definition.extraTurnY));
    emitter->scale = start(EftPick(definition.scale, definition.extraScale));
    emitter->rings = start(definition.rings);
}

static void turn(RingEmitter *emitter)
{
    const RingDef &definition = emitter->definition();
    if (!(definition.flags & RingDef::kTurns))
        return;
    const Real turned = Real(emitter->frame) / (definition.turnTime * 30.0_r);
    // With kKeepsTurning the values are held at their start, which gives a steady turn. Otherwise
    // they follow their curves until the time is up and then keep their last value.
    if (!(definition.flags & RingDef::kKeepsTurning) && turned < 1.0_r)
        for (EftSlope *slope : {&emitter->turnX, &emitter->turnY, &emitter->scale, &emitter->rings})
            EftSlope_Step(slope, turned >= definition.middleOfTurn);
    // Added on each step, even after the time is up, so the ball goes on turning if the last value
    // isn't zero. In turns a frame, 0.01 is 3.6 degrees.
    emitter->angleX = EftMath_WrapAngle(emitter->angleX + emitter->turnX.value * kTwoPi);
    emitter->angleY = EftMath_WrapAngle(emitter->angleY + emitter->turnY.value * kTwoPi);
}

// The result is in radians: a value of 0.5 gives a quarter turn.
static Real pickHalfTurns(const EftKeys &keys, const Real (&base)[3], const Real (&extra)[3])
{
    return EftPick(keys, base, extra) * kPi;
}

// Returns its life. Where the extra can make that nothing, all is drawn again.
static Real pickFlight(const RingEmitter &emitter, RingSquare *square)
{
    const RingDef &definition = emitter.definition();
    const EftKeys &keys = emitter.keys;
    Real life = 0.0_r;
    // Stops at the first positive life. The limit ends the loop for definitions that never give
    // one; the result is then zero or less, and begin() must check for it.
    for (u32 i = 0; i < kSquares && life <= 0.0_r; i++) {
        square->distance =
            EftKeys_Get(keys, definition.innerDistance) + EftPick(keys, definition.distance, definition.extraDistance);
        square->speed = EftPick(keys, definition.speed, definition.extraSpeed) * emitter.request.size;
        life = EftPick(keys, definition.life, definition.extraLife) * 30.0_r;
    }
    return life;
}

static bool keepsColour(const RingDef &definition)
{
    // The random half is drawn only for kChangesForSome; the other two settings use no number.
    return definition.colouring == RingDef::kStays ||
           (definition.colouring == RingDef::kChangesForSome && !EftPick_Half());
}

// The order of the draws counts.
static void begin(const RingEmitter &emitter, const SquareLook &look, RingSquare *square, Real elevation, Real azimuth,
                  Real roll)
{
    const RingDef &definition = emitter.definition();
    const EftKeys &keys = emitter.keys;
    // The place gives the middle, and the picked angle scatters the square around it.
    elevation = EftMath_WrapAngle(elevation + pickHalfTurns(keys, definition.elevation, definition.extraElevation));
    azimuth = EftMath_WrapAngle(azimuth + pickHalfTurns(keys, definition.azimuth, definition.extraAzimuth));
    // A unit vector: with both angles zero it points along Y, and an elevation of 90 degrees
    // points it along Z whatever the azimuth.
    square->direction = {Mathf_Cos(elevation) * Mathf_Sin(azimuth), Mathf_Cos(elevation) * Mathf_Cos(azimuth),
                         Mathf_Sin(elevation), 1.0_r};
    const Real life = pickFlight(emitter, square);
    // Leaves the square before Square_Begin(), with the rest of its values not picked.
    if (life <= 0.0_r)
        return;
    square->wait = EftPick(keys, definition.wait, definition.extraWait) * 30.0_r;
    square->roll = EftMath_WrapAngle((EftPick(keys, definition.roll, definition.extraRoll) + roll) * kTwoPi);
    // A tumble adds up from here, so a square that is used again must start from zero.
    square->angleX = square->angleY = 0.0_r;
    square->tumbleX = pickHalfTurns(keys, definition.tumbleX, definition.extraTumbleX);
    square->tumbleY = pickHalfTurns(keys, definition.tumbleY, definition.extraTumbleY);
    square->spin = pickHalfTurns(keys, definition.spin, definition.extraSpin);
    // The sign must be settled before the test for kMirrors below, which looks at it.
    if (definition.flags & RingDef::kReversesSome && EftPick_Half())
        square->spin = -square->spin;
    square->page = 0;
    Square_Begin(square, keys, look, life);
    if (definition.flags & RingDef::kMirrors && square->spin < 0.0_r)
        square->flags |= Square::kMirrored;
    Square_PickSize(square, keys, look);
    Square_PickColour(square, keys, look);
    // A change without a time of its own is spread over the whole life.
    if (square->tint.changeFrames <= 0.0_r)
        square->tint.changeFrames = life;
    // The change is picked first and then cleared, so squares that keep their colour use as many
    // random numbers for it as the others.
    if (keepsColour(definition))
        square->tint.change = {};
    square->pivot = {EftKeys_Get(keys, definition.pivotX), EftKeys_Get(keys, definition.pivotY)};
}

// As many rings as each of them has places. The emitter's list has their order.
static void emit(RingEmitter *emitter, const SquareLook &look)
{
    const RingDef &definition = emitter->definition();
    const Real rings = emitter->rings.value;
    // Only the count is cut to a whole number. With 6.5 rings there are 6 places to a ring, but
    // the angle between them is 360 / 6.5, about 55 degrees, so the places spread gradually as the
    // number changes.
    const i32 count = static_cast<i32>(rings);
    if (count <= 0)
        return;
    // The last ring is included. Of 8 rings, the fractions 0.25 and 0.75 choose rings 2 to 6,
    // which are places 16 to 55.
    const i32 first = std::max(static_cast<i32>(rings * definition.firstRing), 0);
    const i32 last = std::min(static_cast<i32>(rings * definition.lastRing), count);
    const Real angle = 1.0_r / rings * kTwoPi;
    Real roll = 0.0_r;
    ListNode *next = emitter->pieces.head;
    // The quotient is the ring and the remainder the place on it. With 8 rings the angle is 45
    // degrees, so place 19 is number 3 on ring 2, at an elevation of 90 and an azimuth of 135
    // degrees.
    for (i32 place = first * count; place < (last + 1) * count; place++) {
        RingSquare *square =
            next ? static_cast<RingSquare *>(next) : EftPieces_Take<RingSquare>(&gEftRingMgr->free, &emitter->pieces);
        // The pool is empty, so the places that are left stay without a square on this step.
        if (!square)
            return;
        next = square->next;
        // Living squares keep their flight, and just pass on to the next place. The roll therefore
        // moves on only for squares begun on this step.
        if (!(square->flags & Square::kAlive)) {
            roll += definition.rollStep * kPi;
            begin(*emitter, look, square, Real(place / count) * angle, Real(place % count) * angle, roll);
        }
        square->flags |= Square::kHasPlace;
    }
}

static void step(RingEmitter *emitter)
{
    const SquareLook look = getLook(*emitter);
    const Real light = EftPieceEmitter_Fade(emitter);
    EftKeys_LookUp(&emitter->keys);
    // Comes before emit(), which needs the number of rings of this frame, and before the frame is
    // counted, from which turn() works out its progress.
    turn(emitter);
    if (!(emitter->flags & EftEmitter::kStopped))
        emit(emitter, look);
    Square_StepAll<RingSquare>(emitter, &gEftRingMgr->free, [&](RingSquare *square) {
        // The direction never changes in flight. Any curve in the path comes from the angles that
        // getOffset() applies.
        square->distance += square->speed;
        square->angleX = EftMath_WrapAngle(square->angleX + square->tumbleX);
        square->angleY = EftMath_WrapAngle(square->angleY + square->tumbleY);
        square->roll = EftMath_WrapAngle(square->roll + square->spin);
        // Passes the square's own age, so squares begun at different times aren't in step with
        // each other.
        Square_Step(square, emitter->keys, look, light, static_cast<i32>(square->age));
    });
    emitter->frame++;
    EftKeys_Count(&emitter->keys);
    EftPieceEmitter_TestLife(emitter);
    EftPieceEmitter_Hold(emitter);
    // A stopped emitter lives on until its last square has been given back.
    if (emitter->flags & EftEmitter::kStopped && !emitter->pieces.count)
        emitter->flags |= EftEmitter::kEnds;
}

static void update(BtlTask *task)
{
    EftPieceEmitter_Update(task, step);
}

// From the emitter.
static Vec4 getOffset(const RingEmitter &emitter, const RingSquare &square)
{
    const RingDef &definition = emitter.definition();
    // Stays zero if the direction isn't followed, so the sums below need no case of their own.
    Vec4 aim{};
    if (definition.flags & RingDef::kFollowsDirection)
        Vec3_DirToEuler(&aim, &emitter.request.direction);
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    // The fixed tilt comes first. The aim, the square's tumble and the emitter's turn are added
    // into one angle for each axis and applied after it, so they turn the tilted ball.
    Mtx_RotateX(&turn, &turn, EftMath_WrapAngle(definition.tiltX * kPi));
    Mtx_RotateY(&turn, &turn, EftMath_WrapAngle(definition.tiltY * kPi));
    Mtx_RotateX(&turn, &turn, EftMath_WrapAngle(aim.x + square.angleX + emitter.angleX));
    Mtx_RotateY(&turn, &turn, EftMath_WrapAngle(aim.y + square.angleY + emitter.angleY));
    Vec4 offset;
    Vec3_Scale(&offset, &square.direction, square.distance * emitter.request.size * emitter.scale.value);
    Mtx_MulVec3(&offset, &turn, &offset);
    return offset;
}

// Its back is turned to the middle.
static void drawFlat(const RingEmitter &emitter, const SquareLook &look, const RingSquare &square, const Vec4 &offset,
                     Real scale)
{
    const Vec4 pivot = {square.pivot.x, square.pivot.y, 0.0_r, 0.0_r};
    Vec4 outwards;
    Vec3_Normalize(&outwards, &offset);
    Mtx placing, aim;
    // Turns the square's Z along the line from the middle, so it faces along its path at any place
    // on the ball.
    EftMath_MtxFromAim(&aim, &outwards);
    Mtx_StoreIdentity(&placing);
    // Before the roll, so that the square rolls around its pivot.
    Mtx_Translate(&placing, &placing, &pivot);
    Mtx_RotateZ(&placing, &placing, square.roll);
    Mtx_Mul(&placing, &aim, &placing);
    Mtx_Translate(&placing, &placing, &offset);
    // The emitter's present position is used, so squares in flight move along with it.
    Mtx_Translate(&placing, &placing, &emitter.request.position);
    Square_DrawFlat(emitter, look, square, placing, scale);
}

static void draw(BtlTask *task, i32)
{
    const RingEmitter &emitter = *static_cast<const RingEmitter *>(task->work.get());
    const SquareLook look = getLook(emitter);
    const Real scale = emitter.request.size * emitter.scale.value;
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    EftPieces_ForEach<RingSquare>(emitter.pieces, [&](const RingSquare *square) {
        // A square in the list may never have begun, if no life was found for it. The test for
        // kAlive leaves it out.
        if (!(square->flags & Square::kAlive) || !Square_IsVisible(*square))
            return;
        const Vec4 offset = getOffset(emitter, *square);
        if (emitter.definition().style != RingDef::kFacesCamera) {
            drawFlat(emitter, look, *square, offset, scale);
            return;
        }
        Vec4 center;
        Vec3_Add(&center, &emitter.request.position, &offset);
        // Facing the camera, a square shows only its roll; its tumbles still move it around the
        // middle through the offset.
        Square_DrawFacing(emitter, look, *square, center, scale, square->roll);
    });
    Vu0Cur_Pop();
}

static void term(BtlTask *task)
{
    RingEmitter *emitter = static_cast<RingEmitter *>(task->work.get());
    emitter->flags = 0;
    // When the battle ends the manager may go first, and its free list with it.
    if (gEftRingMgr)
        EftPieces_GiveAll(&gEftRingMgr->free, &emitter->pieces);
}

static const EftEmitterClass gEftRingClass = {
    {update, init, term, nullptr, BtlTask_SetDead, draw}, nullptr, nullptr, EftPieceEmitter_StopOnce};

// Returns null if there is no manager.
BtlTask *EftRing_Create(const EftEmitterReq *request)
{
    return gEftRingMgr
               ? BtlTaskList_AddTail(gEftRingMgr->emitters, &gEftRingClass, const_cast<EftEmitterReq *>(request))
               : nullptr;
}
