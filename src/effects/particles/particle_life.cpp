/*
 * Moves, colours and draws the particles that an emitter has out. Once a frame, Ptcl_Step() gives
 * back those whose life is over and takes the others through spin, size, flight, sheet page and
 * colour, all at the same age, before it adds a frame to that age. Ptcl_Draw() just reads the
 * results, so a particle has to be stepped before it can be seen. Ptcl_Place() may also run
 * between steps, to let particles follow an emitter that has moved.
 */
#include "cameras/view.h"
#include "effects/maths.h"
#include "effects/particles/particle.h"
#include "effects/particles/pieces.h"
#include "effects/particles/strips.h"
#include "effects/random.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>

void Ptcl_Place(const PtclEmitter &emitter, Particle *particle)
{
    if (!(particle->flags & Particle::kDetached))
        particle->origin = emitter.request.position;
    Vec3_Add(&particle->position, &particle->travelled, &particle->shapeOffset);
    Vec3_Add(&particle->position, &particle->position, &particle->origin);
}

static void spin(const PtclEmitter &emitter, Particle *particle)
{
    const PtclDef &definition = emitter.definition();
    // Happens once, at the middle of its life. The later spin is picked from the emitter's keys at
    // this moment, not at birth, so mirroring has to be applied again.
    if (!(particle->flags & Particle::kIsLater) && particle->age >= particle->middle) {
        particle->flags |= Particle::kIsLater;
        const Real spin = EftKeys_Get(emitter.keys, definition.laterSpin) +
                          EftKeys_Get(emitter.keys, definition.extraLaterSpin) * EftRand_Fraction();
        particle->spin = EftMath_WrapAngle(spin * kPi);
        if (particle->flags & Particle::kMirrored)
            particle->spin = -particle->spin;
    }
    particle->rotation = EftMath_WrapAngle(particle->rotation + particle->spin);
}

static void resize(const PtclEmitter &emitter, Particle *particle)
{
    const PtclDef &definition = emitter.definition();
    const auto get = [&](const EftLifeCurve &curve) {
        return EftLifeCurve_Get(curve, particle->age, particle->middle, particle->life) * emitter.request.size;
    };
    particle->width = get(particle->widths);
    particle->height = get(particle->heights);
    if (!(definition.flags & PtclDef::kPulses))
        return;
    particle->width *= EftPulse_Step(&particle->widthPulse, emitter.keys, definition.widthPulse);
    particle->height *= EftPulse_Step(&particle->heightPulse, emitter.keys, definition.heightPulse);
}

static void fly(const PtclEmitter &emitter, Particle *particle)
{
    const Real speed =
        EftLifeCurve_Get(particle->speeds, particle->age, particle->middle, particle->life) * emitter.request.size;
    Vec3_ScaleAdd(&particle->travelled, &particle->direction, &particle->travelled, speed);
    Ptcl_Place(emitter, particle);
    // Follows the move, so the drift bends the way from the next frame on. Normalizing leaves the
    // speed to the curve alone.
    Vec3_Add(&particle->direction, &particle->direction, &particle->drift);
    Vec3_Normalize(&particle->direction, &particle->direction);
    // Must come after Ptcl_Place() has taken the emitter's position once; set earlier, it would
    // leave the origin of a new particle at zero.
    if (emitter.request.staysAtOrigin)
        particle->flags |= Particle::kDetached;
}

static void turnPage(const PtclEmitter &emitter, Particle *particle)
{
    const PtclDef &definition = emitter.definition();
    // With 8 pages in 16 frames, a time of 5 gives 5 / 16 * 8 = 2.5, so page 2.
    const Real frame = particle->sheetTime / emitter.sheetTime * Real(emitter.sheetFrames);
    particle->part = EftSheet_GetPart(definition.columns, definition.rows, static_cast<i32>(frame));
    particle->sheetTime += 1.0_r;
    // Subtracting keeps the fraction: with a total of 7.5, a time of 8 goes on at 0.5. Once is
    // enough, as startSheet() makes the total at least a frame for each page.
    if (particle->sheetTime >= emitter.sheetTime)
        particle->sheetTime -= emitter.sheetTime;
}

// Scales the alpha that colour() sets afresh each frame. A fade-in of 4 frames gives 0, 0.25, 0.5,
// then full alpha. A fade-out of 4 in a life of 10 begins at age 6 and gives 1, 0.75, 0.5, 0.
// Where they overlap, the factors multiply.
static void fade(Particle *particle)
{
    Real *alpha = &particle->colour.w;
    if (!(particle->flags & Particle::kFadedIn)) {
        if (particle->fadeInFrame + 1.0_r < particle->fadeIn)
            *alpha = *alpha * particle->fadeInFrame / particle->fadeIn;
        else
            particle->flags |= Particle::kFadedIn;
        particle->fadeInFrame += 1.0_r;
    }
    // A fade-out longer than the life begins at birth, and the particle may be given back before
    // it reaches 0.
    if (particle->age < std::max(particle->life - particle->fadeOut, 0.0_r))
        return;
    const Real left = particle->fadeOutLeft;
    particle->fadeOutLeft -= 1.0_r;
    if (particle->fadeOutLeft <= 0.0_r)
        particle->flags |= Particle::kFadedOut;
    *alpha = particle->flags & Particle::kFadedOut ? 0.0_r : *alpha * left / particle->fadeOut;
}

static void colour(const PtclEmitter &emitter, Particle *particle)
{
    particle->colour = particle->startColour;
    if (emitter.flags & PtclEmitter::kBlends) {
        Vec4 change;
        Vec4_Scale(&change, &particle->colourChange, std::min(particle->age / particle->life, 1.0_r));
        Vec4_Add(&particle->colour, &particle->colour, &change);
    }
    EftColour_Clamp(&particle->colour);
    fade(particle);
    if (emitter.definition().flags & PtclDef::kGlows)
        EftPulse_StepColour(&particle->colourPulse, emitter.keys, emitter.colours().pulse, &particle->colour);
}

void Ptcl_Step(PtclEmitter *emitter, List *free)
{
    EftPieces_ForEach<Particle>(emitter->particles, [&](Particle *particle) {
        // A life of 2 is stepped at ages 0 and 1 and given back at the third step. Removing it
        // here is allowed because EftPieces_ForEach() has already read the next node.
        if (particle->age >= particle->life) {
            EftPieces_Give(free, &emitter->particles, particle);
            return;
        }
        spin(*emitter, particle);
        resize(*emitter, particle);
        fly(*emitter, particle);
        if (emitter->sheetFrames)
            turnPage(*emitter, particle);
        colour(*emitter, particle);
        particle->age += 1.0_r;
    });
}

static void drawBand(const PtclEmitter &emitter, const Particle &particle)
{
    const PtclDef &definition = emitter.definition();
    Vec4 start = particle.position;
    Real length = particle.height;
    // At height 4 an uncentred band reaches from the particle to 4 ahead; kWithinHeight makes that
    // -2 to 2, and higher values -4 to 4.
    if (definition.centring) {
        if (definition.centring == PtclDef::kWithinHeight)
            length *= 0.5_r;
        Vec3_ScaleAdd(&start, &particle.direction, &start, -length);
        length *= 2.0_r;
    }
    EftTexRect part = particle.part;
    if (!(definition.flags & PtclDef::kBeginsAtTop))
        std::swap(part.t0, part.t1);
    ClipVtx corners[4];
    EftStrip_Place(corners, start, particle.direction, particle.width * 0.5_r, length, particle.colour, part);
    if (definition.flags & PtclDef::kInWorld)
        EftStrip_DrawClippedNearer(corners, definition.layer, emitter.request.inFront, emitter.tex0);
    else
        EftStrip_Draw(corners, definition.layer, emitter.request.inFront, emitter.tex0);
}

static void drawSprite(const PtclEmitter &emitter, const Particle &particle)
{
    constexpr Real kUnit = 16.0_r;

    const PtclDef &definition = emitter.definition();
    const Real height = particle.height * 0.5_r;
    // Squares take both sides from the height, yet Ptcl_Draw() still leaves them out when their
    // width is 0.
    const Real width = definition.style == PtclDef::kSquares ? height : particle.width * 0.5_r;
    if (definition.flags & PtclDef::kInWorld)
        EftPrim_DrawQuadDepth(&particle.position, &particle.colour, definition.layer, emitter.request.inFront,
                              emitter.tex0, width, height, particle.part, particle.rotation);
    else
        EftGfx_DrawSprite(&particle.position, &particle.colour, definition.layer, emitter.request.inFront, emitter.tex0,
                          width * kUnit, height * kUnit, particle.part, particle.rotation);
}

void Ptcl_Draw(const PtclEmitter &emitter)
{
    const u8 style = emitter.definition().style;
    // Without this, the choice below would draw unlisted styles as sprites.
    if (style > PtclDef::kSprites)
        return;
    const auto draw = style == PtclDef::kBands ? drawBand : drawSprite;
    EftPieces_ForEach<Particle>(emitter.particles, [&](const Particle *particle) {
        if (particle->colour.w > 0.0_r && particle->width > 0.0_r && particle->height > 0.0_r)
            draw(emitter, *particle);
    });
}
