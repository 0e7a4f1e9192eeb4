/*
 * Takes a textured square from its birth through its steps to its drawing. Square_Begin stores the
 * life over which both picks spread their curves, so it has to come before them. Square_Step then
 * works out factor, colour and part for the frame, and the two draw functions read these without
 * changing the square.
 */
#include "effects/particles/squares/square.h"

#include "console/console.h"
#include "effects/particles/strips.h"
#include "sys/math/matrix.h"

#include <algorithm>

// At least one, so that a page can be taken modulo this even when the sheet has no columns or
// rows.
static i32 countPages(const SquareLook &look)
{
    return std::max(look.sheet.columns * look.sheet.rows, 1);
}

void Square_Begin(Square *square, const EftKeys &keys, const SquareLook &look, Real life)
{
    // This drops kHasPlace and kMirrored as well, so a caller that wants them has to set them
    // afterwards.
    square->flags = Square::kAlive;
    square->age = 0.0_r;
    square->life = life;
    square->colour = {};
    if (look.beginsAnywhere)
        square->page = Port_Rand() % countPages(look);
    square->wave = {};
    square->waveRange = {1.0_r, 1.0_r};
    if (look.pulses) {
        square->wave.period = EftKeys_Get(keys, look.wave.period) * 30.0_r;
        square->waveRange = EftKeys_Get(keys, look.wave.range);
    }
}

void Square_PickSize(Square *square, const EftKeys &keys, const SquareLook &look)
{
    square->size = EftSlope_Start(EftPick(EftKeys_Get(keys, look.sizes), EftKeys_Get(keys, look.extraSizes)),
                                  square->life, look.times.middleOfSize);
}

void Square_PickColour(Square *square, const EftKeys &keys, const SquareLook &look)
{
    EftTint_Start(&square->tint, keys, look.colours, square->life, look.glows);
}

// A single picture lies on its side where it is mirrored, those of a sheet always do.
static bool isTransposed(const Square &square, const SquareLook &look)
{
    return countPages(look) > 1 || square.flags & Square::kMirrored;
}

static void turnPage(Square *square, const SquareLook &look, i32 clock)
{
    constexpr Real kNear = 0.015625_r, kFar = 0.984375_r; // the middle of a small texture's outer texels

    const i32 pages = countPages(look);
    square->part = pages > 1 ? EftSheet_GetPart(look.sheet.columns, look.sheet.rows, square->page)
                             : EftTexRect{kNear, kNear, kFar, kFar};
    // The part was worked out anew just above, so the swap isn't undone by the next call.
    if (square->flags & Square::kMirrored)
        std::swap(square->part.s0, square->part.s1);
    // The page turns after the part is set, so the first page is seen too. The clock is the
    // caller's, not the square's age: with a frameTime of 3 pages turn at clocks 0, 3 and 6. A
    // frameTime of 0 counts as 1.
    if (clock % std::max(i32{look.sheet.frameTime}, 1) == 0)
        square->page = (square->page + 1) % pages;
}

void Square_Step(Square *square, const EftKeys &keys, const SquareLook &look, Real light, i32 clock)
{
    const SquareTimes &times = look.times;
    // The life is a divisor and has to be above zero. The age is still the one before this step:
    // with a life of 20 the steps see 0, 0.05 and so on up to 0.95.
    const Real lived = square->age / square->life;
    square->factor = EftWave_Get(square->wave, square->waveRange);
    EftWave_Step(&square->wave);
    EftSlope_Step(&square->size, lived >= times.middleOfSize);
    // The emitter also says when those change that are there already.
    square->tint.changeStart = EftKeys_Get(keys, look.colours.changeStart);
    square->tint.changeEnd = EftKeys_Get(keys, look.colours.changeEnd);
    square->colour = EftTint_Step(&square->tint, lived);
    // Light and fading multiply a colour fresh from the tint, so they don't pile up from frame to
    // frame.
    square->colour.w *= light * EftLife_GetLight(square->age, square->life, times.fadeInUntil, times.fadeOutFrom);
    EftColour_Clamp(&square->colour);
    turnPage(square, look, clock);
    square->age += 1.0_r;
    if (square->life <= square->age)
        square->flags &= ~Square::kAlive;
}

void Square_DrawFlat(const EftPieceEmitter &emitter, const SquareLook &look, const Square &square, const Mtx &placing,
                     Real scale)
{
    const Real half = square.size.value * square.factor * scale * 0.5_r;
    const bool transposed = isTransposed(square, look);
    const EftTexRect &part = square.part;
    ClipVtx corners[4];
    for (i32 i = 0; i < 4; i++) {
        const bool right = i & 2, below = i & 1;
        const Vec4 corner = {right ? half : -half, below ? half : -half, 0.0_r, 1.0_r};
        Mtx_MulVec4(&corners[i].position, &placing, &corner);
        // When transposed, s runs downwards and t to the right, which flips the picture over its
        // diagonal.
        corners[i].texture = {(transposed ? below : right) ? part.s1 : part.s0,
                              (transposed ? right : below) ? part.t1 : part.t0, 1.0_r, 0.0_r};
        corners[i].color = square.colour;
    }
    const i32 inFront = emitter.request.inFront;
    if (look.isClipped)
        EftStrip_DrawClippedNearer(corners, look.sheet.layer, inFront, emitter.tex0);
    else
        EftStrip_Draw(corners, look.sheet.layer, inFront, emitter.tex0);
}

void Square_DrawFacing(const EftPieceEmitter &emitter, const SquareLook &look, const Square &square, const Vec4 &center,
                       Real scale, Real angle)
{
    // The quad takes halves and pivot as they are, the sprite sixteen times as large: a half of 6
    // goes out as 96.
    constexpr Real kUnit = 16.0_r, kNearer = 2.0_r;
    constexpr i32 kSinks = 1;

    const Real half = square.size.value * square.factor * scale * 0.5_r;
    const i32 layer = look.sheet.layer, inFront = emitter.request.inFront;
    if (look.isClipped)
        EftPrim_DrawQuadDepthScaled(&center, &square.colour, layer, inFront, emitter.tex0, half, half, square.part,
                                    angle, kNearer, square.pivot);
    else
        EftGfx_DrawSprite(&center, &square.colour, layer, inFront, emitter.tex0, half * kUnit, half * kUnit,
                          square.part, angle, {square.pivot.x * kUnit, square.pivot.y * kUnit}, kSinks);
}
