/*
 * Steps, places and draws the living quads of an emitter. Quad_StepAll() moves and colours each
 * quad, gives back those whose life is over, and has Quad_PlaceAll() work out the corners of the
 * rest. Quad_DrawAll() just reads these corners, so quads must have been placed before they are
 * drawn. Placing changes neither age nor motion, and can therefore be repeated between steps when
 * the emitter has moved.
 */
#include "effects/maths.h"
#include "effects/particles/pieces.h"
#include "effects/particles/quad.h"
#include "effects/particles/strips.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

// A falling curve stops at zero, so that a quad neither turns inside out nor flies backwards. As
// the stored value is what gets limited, a later rise starts from zero at once.
static void step(EftSlope *slope, bool isLater)
{
    EftSlope_Step(slope, isLater);
    slope->value = std::max(slope->value, 0.0_r);
}

static void move(Quad *quad, const QuadDef &definition, Real lived)
{
    const bool isLater = lived >= definition.middleOfLife;
    step(&quad->speeds, isLater);
    step(&quad->sizes, isLater);
    // Three factors: the pulse, the size picked at birth and the curve over the life.
    quad->size = EftPulse_Step(&quad->pulse, quad->pulseRange, quad->pulsePeriod) * quad->baseSize * quad->sizes.value;
    for (Real Vec4::*axis : {&Vec4::x, &Vec4::y, &Vec4::z})
        quad->rotation.*axis = EftMath_WrapAngle(quad->rotation.*axis + quad->spin.*axis);
    // The direction isn't normalized again, so the drift changes the speed as well as the course.
    Vec3_Add(&quad->direction, &quad->direction, &quad->drift);
    Vec3_ScaleAdd(&quad->offset, &quad->direction, &quad->offset, quad->speedFactor * quad->speeds.value);
}

// How much of a quad's colour has changed.
static Real getChange(Quad *quad, Real lived)
{
    // Start and end are fractions of the life: 0.2 and 0.7 of 60 frames leave 30 frames for the
    // change.
    const Real frames = (quad->changeEnd - quad->changeStart) * quad->life;
    // Without a usable span, or with one as long as the life, the change simply follows the age.
    if (frames <= 0.0_r || frames == quad->life)
        return lived;
    if (lived < quad->changeStart)
        return 0.0_r;
    if (lived >= quad->changeEnd)
        return 1.0_r;
    // Counts its own frames within the span: with 30 of them it returns 0, 1/30, 2/30 and so on,
    // until the end is reached and 1 is returned. Each call counts as a frame, so call it once a
    // step.
    const Real change = quad->changeFrame / frames;
    quad->changeFrame += 1.0_r;
    return change;
}

static Vec4 pulseColour(Quad *quad)
{
    if (quad->colourPeriod <= 0.0_r)
        return {1.0_r, 1.0_r, 1.0_r, 1.0_r};
    // All three channels read the same pulse before it advances, which keeps them in step. The
    // limit of 1 means that a glow can dim a colour but not brighten it.
    const auto get = [=](const EftRange &range) {
        return std::clamp(EftPulse_Get(quad->colourPulse, range, quad->colourPeriod), 0.0_r, 1.0_r);
    };
    const Vec4 factors = {get(quad->red), get(quad->green), get(quad->blue), 1.0_r};
    EftPulse_Advance(&quad->colourPulse, quad->colourPeriod);
    return factors;
}

static void colour(Quad *quad, const QuadDef &definition, Real lived)
{
    const Vec4 factors = pulseColour(quad);
    const Real change = quad->flags & Quad::kKeepsColour ? 0.0_r : getChange(quad, lived);
    Vec3_ScaleAdd(&quad->colour, &quad->colourChange, &quad->startColour, change);
    Vec3_Mul(&quad->colour, &quad->colour, &factors);
    // Alpha takes no part in the colour change: it is the start's alpha, faded in and out by age.
    quad->colour.w =
        quad->startColour.w * EftLife_GetLight(quad->age, quad->life, definition.fadeInUntil, definition.fadeOutFrom);
    EftColour_Clamp(&quad->colour);
}

static void turnPage(Quad *quad, const QuadEmitter &emitter)
{
    const QuadDef &definition = emitter.definition();
    const i32 frames = emitter.columns * emitter.rows;
    const i32 frame = static_cast<i32>(quad->sheetFrame);
    // A page beyond the sheet falls back to the first.
    quad->part = EftSheet_GetPart(emitter.columns, emitter.rows, frame < frames ? frame : 0);
    // Pages stand upright, unlike the single texture that setTexture() prepares. The part is new
    // on each step, so the mirroring below has to be done again too.
    quad->flags &= ~Quad::kTransposed;
    if (definition.flags & QuadDef::kMirrors && quad->spin.z < 0.0_r)
        std::swap(quad->part.s0, quad->part.s1);
    // The page is moved on after it has been looked up. With a frameTime of 3 this happens at ages
    // 0, 3 and 6, so the first page shows for one frame and the later ones for three.
    if (static_cast<i32>(quad->age) % std::max(i32{definition.frameTime}, 1))
        return;
    quad->sheetFrame += 1.0_r;
    if (static_cast<i32>(quad->sheetFrame) >= frames)
        quad->sheetFrame = 0.0_r;
}

static void place(const QuadEmitter &emitter, const Mtx &aim, Quad *quad)
{
    const EftEmitterReq &request = emitter.request;
    // The four copies together are twice as wide as one, so halving each keeps the whole at the
    // intended size.
    const Real part = emitter.definition().flags & QuadDef::kFourfold ? 0.5_r : 1.0_r;
    const Real half = quad->size * part * request.size;
    Vec4 offset;
    Vec3_Scale(&offset, &quad->offset, request.size);
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_RotateZXYTranslate(&placing, &placing, &quad->rotation, &offset);
    // The offset is relative to an emitter that looks along Z. Aiming therefore comes after it,
    // and the position in the world last.
    Mtx_Mul(&placing, &aim, &placing);
    Mtx_Translate(&placing, &placing, request.staysAtOrigin ? &quad->origin : &request.position);
    // Bit 0 of the index picks the side in x and bit 1 that in y, so corner 3 - i lies opposite
    // corner i. The drawing below relies on this order.
    for (i32 i = 0; i < 4; i++) {
        const Vec4 corner = {i & 1 ? half : -half, i & 2 ? half : -half, 0.0_r, 1.0_r};
        Mtx_MulVec4(&quad->corners[i], &placing, &corner);
    }
}

void Quad_PlaceAll(const QuadEmitter &emitter)
{
    Mtx aim;
    EftMath_MtxFromAim(&aim, &emitter.request.direction);
    EftPieces_ForEach<Quad>(emitter.pieces, [&](Quad *quad) { place(emitter, aim, quad); });
}

void Quad_StepAll(QuadEmitter *emitter, List *free)
{
    const QuadDef &definition = emitter->definition();
    // The callback may give back the very quad it was handed, so the walk must not depend on that
    // quad's links afterwards.
    EftPieces_ForEach<Quad>(emitter->pieces, [&](Quad *quad) {
        const Real lived = quad->age < quad->life ? quad->age / quad->life : 1.0_r;
        move(quad, definition, lived);
        colour(quad, definition, lived);
        if (emitter->columns)
            turnPage(quad, *emitter);
        quad->age += 1.0_r;
        if (quad->life <= quad->age)
            EftPieces_Give(free, &emitter->pieces, quad);
    });
    // Comes after the walk, so that just the survivors are placed, new quads among them.
    Quad_PlaceAll(*emitter);
}

static void draw(const QuadEmitter &emitter, const Vec4 corners[4], const Vec4 textures[4], const Vec4 &colour)
{
    const QuadDef &definition = emitter.definition();
    ClipVtx vertices[4];
    for (i32 i = 0; i < 4; i++)
        vertices[i] = {corners[i], textures[i], colour};
    if (definition.flags & QuadDef::kClipped)
        EftStrip_DrawClippedNearer(vertices, definition.layer, emitter.request.inFront, emitter.tex0);
    else
        EftStrip_Draw(vertices, definition.layer, emitter.request.inFront, emitter.tex0);
}

// Four copies, each around a corner and mirrored against its neighbours.
static void drawFourfold(const QuadEmitter &emitter, const Quad &quad, const Vec4 textures[4])
{
    for (i32 copy = 0; copy < 4; copy++) {
        Vec4 toCorner, corners[4], mirrored[4];
        // Half the diagonal leads from the middle to a corner, and the copy is moved by that much.
        Vec3_Sub(&toCorner, &quad.corners[copy], &quad.corners[3 - copy]);
        for (i32 i = 0; i < 4; i++) {
            Vec3_ScaleAdd(&corners[i], &toCorner, &quad.corners[i], 0.5_r);
            corners[i].w = 1.0_r;
            // Copy 1 is flipped in x, copy 2 in y and copy 3 in both. This way texture corner 3 of
            // all four meets in the middle, and the seams match.
            mirrored[i] = textures[i ^ copy];
        }
        draw(emitter, corners, mirrored, quad.colour);
    }
}

void Quad_DrawAll(const QuadEmitter &emitter)
{
    EftPieces_ForEach<Quad>(emitter.pieces, [&](const Quad *quad) {
        if (quad->colour.w <= 0.0_r || quad->size <= 0.0_r)
            return;
        Vec4 textures[4];
        for (i32 i = 0; i < 4; i++) {
            // Swaps the two bits of the index: corners 1 and 2 change places, while 0 and 3 stay.
            const i32 corner = quad->flags & Quad::kTransposed ? (i & 1) << 1 | i >> 1 : i;
            const EftTexRect &part = quad->part;
            textures[i] = {corner & 1 ? part.s1 : part.s0, corner & 2 ? part.t1 : part.t0, 1.0_r, 0.0_r};
        }
        if (emitter.definition().flags & QuadDef::kFourfold)
            drawFourfold(emitter, *quad, textures);
        else
            draw(emitter, quad->corners, textures, quad->colour);
    });
}
