// A few particles in a box that moves with the camera: who leaves it on one side comes back on the other.
#include "stages/effects/weather.h"

#include "battle/scene.h"
#include "console/console.h"
#include "core/math/library.h"
#include "effects/kind.h"
#include "effects/textures.h"
#include "gs/window/video.h"
#include "stages/effects/drawing.h"
#include "stages/effects/kinds.h"
#include "stages/file/binding.h"
#include "stages/filters/tint.h"
#include "stages/stage.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr i32 kMost = 30;

struct Particle {
    Vec4 position, velocity, colour;
    i32 fade; // frames until one that has come back is seen
    i32 texture;
};

struct Eye {
    Vec4 position;
    i32 jolts; // of a camera that moves fast
};

struct Weather {
    EftTexSet<32> textures;
    Particle particles[kMost];
    Eye eyes[2];
    Vec4 wind, drift;
    Real size;
    i32 flags, count;
    i32 sway; // degrees
};

Ref<Weather> gEftWeather;

constexpr Vec4 kBoxCentre = {0.0_r, 0.0_r, 55.0_r, 0.0_r}; // before the camera

// What a frame's particles have in common.
struct Air {
    // toBox has the box's centre at its origin, but fromBox is the inverse of the camera's view
    // alone. Whoever goes back must add kBoxCentre first.
    Mtx fromBox, toBox;
    Vec4 eye;
    bool isCut;
    Real steadiness;
    Vec4 colour;
};

void scatter()
{
    // Gives -51.1 to 51.2, around the world's origin and not the camera. The first move wraps each
    // particle into the box.
    const auto coordinate = [] { return Real((Port_Rand() & 0x3FF) - 511) * 0.1_r; };
    for (Particle &particle : gEftWeather->particles) {
        particle = {};
        particle.position = {coordinate(), coordinate(), coordinate(), 1.0_r};
        particle.texture = Port_Rand() % gEftWeather->textures.count;
    }
}

// Null for a stage without weather.
Weather *create(const StgWeather *block)
{
    constexpr i32 kTextures = 11;

    if (!block || !(block->state & StgWeather::kEnabled))
        return nullptr;
    auto *weather = EftKind_New<Weather>();
    EftTexSet_Load(&weather->textures, StgFile_GetMember(kTextures));
    weather->wind = {block->wind.x, block->wind.y, block->wind.z, 0.0_r};
    weather->size = block->size;
    weather->flags = block->flags;
    weather->count = std::min<i32>(block->count, kMost);
    // Without textures there is no weather, which also keeps scatter from dividing by a count of
    // zero.
    return weather->textures.count ? weather : nullptr;
}

void reset(BtlTask *)
{
    if (gEftWeather)
        scatter();
}

void init(BtlTask *task, void *)
{
    gEftWeather = create(BtlStage_GetWeather());
    if (!gEftWeather)
        BtlTask_SetDead(task);
    reset(task);
}

void term(BtlTask *)
{
    gEftWeather = nullptr;
}

void update(BtlTask *)
{
    if (!gEftWeather)
        return;
    // Swings between -0.3 and 0.3 along x and z alike. The angle grows by 0 to 3 degrees a frame,
    // so one swing takes about 240 frames.
    const Real swing = Port_sinf(Real(gEftWeather->sway) * kPi / 180.0_r) * 0.3_r;
    gEftWeather->drift = gEftWeather->wind;
    gEftWeather->drift.x += swing;
    gEftWeather->drift.z += swing;
    gEftWeather->sway = (gEftWeather->sway + (Port_Rand() & 3)) % 360;
    EftTexSet_Keep(&gEftWeather->textures, 1, 0);
}

// Whether the camera is elsewhere now.
bool follow(Eye *eye, const Vec4 &position)
{
    constexpr Real kFast = 4.0_r, kCut = 15.0_r;
    constexpr i32 kMostJolts = 15;

    const Real distance = Vec3_Dist(&position, &eye->position);
    eye->position = position;
    if (distance > kCut)
        eye->jolts = 0;
    else
        eye->jolts = std::clamp(eye->jolts + (distance > kFast ? 1 : -1), 0, kMostJolts);
    return distance > kCut;
}

Vec4 getColour()
{
    constexpr Real kFull = 128.0_r, kUsualTint = 100.0_r;

    IVec4 tint;
    StgTint_GetDarkColor(&tint);
    const u8 *colours = BtlStage_GetTintColours();
    const Real most = colours ? Real(i32{colours[7]}) : kUsualTint;
    const Real light = std::max(kFull - Real(tint.w), 0.0_r);
    // With a tint of 50 and a most of 100 the light is 78 and the alpha 64. No tint means full
    // alpha without the division, which matters if most is zero.
    return {light, light, light, tint.w ? kFull * (1.0_r - Real(tint.w) / most) : kFull};
}

Air getAir(Eye *eye)
{
    Air air;
    air.toBox = gBtlCamView->view;
    // The inverse has to be taken before the centre is subtracted below, because its last row
    // serves as the camera's place in the world.
    Mtx_InverseRT(&air.fromBox, &air.toBox);
    air.eye = air.fromBox.row[3];
    Vec3_Sub(&air.toBox.row[3], &air.toBox.row[3], &kBoxCentre);
    air.isCut = follow(eye, air.eye);
    // From 1 without jolts down to 0.5 at 15 of them, so that particles grow fainter while the
    // camera races.
    air.steadiness = Real(30 - eye->jolts) / 30.0_r;
    air.colour = getColour();
    return air;
}

// A random walk: each call adds between about -0.02 and 0.02, and the limit keeps many steps one
// way from adding up.
void flutter(Real *speed)
{
    constexpr Real kMostSpeed = 0.4_r;

    *speed += Real((Port_Rand() & 0x1FF) - 255) * Real::fromBits(0x3B808080) * 0.02_r; // 1 / 255
    *speed = std::clamp(*speed, -kMostSpeed, kMostSpeed);
}

// Moves by the box's whole width of 80, so 45 becomes -35 and the distance to the other particles'
// images is kept. Exactly 40 or -40 stays.
bool wrap(Real *coordinate)
{
    constexpr Real kHalf = 40.0_r;

    if (*coordinate > kHalf)
        *coordinate -= 2.0_r * kHalf;
    else if (*coordinate < -kHalf)
        *coordinate += 2.0_r * kHalf;
    else
        return false;
    return true;
}

bool wrapIntoBox(Vec4 *place)
{
    constexpr i32 kMostTurns = 66; // a camera that is very far away takes several frames

    i32 turns = 0;
    // The sum, unlike a logical or, wraps all three axes in each turn. One call covers up to 66 *
    // 80 = 5280 units per axis.
    while (turns < kMostTurns && wrap(&place->x) + wrap(&place->y) + wrap(&place->z))
        turns++;
    return turns;
}

// Drift and velocity act in the world, so a moving camera passes the particles instead of dragging
// them along. Only the wrapping happens in the box's space, and then the place goes back to the
// world.
void move(Particle *particle, const Air &air)
{
    constexpr i32 kFadeIn = 3;

    flutter(&particle->velocity.x);
    flutter(&particle->velocity.y);
    flutter(&particle->velocity.z);
    Vec4 place;
    Vec3_Add(&place, &particle->position, &gEftWeather->drift);
    Vec3_Add(&place, &place, &particle->velocity);
    Mtx_MulVec4(&place, &air.toBox, &place);
    if (wrapIntoBox(&place))
        particle->fade = kFadeIn;
    // After a cut nearly all particles may have wrapped. They are shown at once, as otherwise the
    // whole weather would fade in.
    if (air.isCut)
        particle->fade = 0;
    Vec3_Add(&place, &place, &kBoxCentre);
    Mtx_MulVec4(&particle->position, &air.fromBox, &place);
    particle->position.w = 1.0_r;
}

// Nothing is seen close to the eyes nor at the box's far end.
Real getNearness(Real distance)
{
    // Zero up to a distance of 11, full at 55, where the box has its centre, and zero again at
    // 110. At 27.5 the part is 0.25, which gives 0.375.
    const Real part = distance * Real::fromBits(0x3C14F209); // 1 / 110
    if (part > 1.0_r || part <= 0.1_r)
        return 0.0_r;
    return part < 0.5_r ? (part - 0.1_r) * 2.5_r : 1.0_r - (part - 0.5_r) * 2.0_r;
}

// High up there is less.
Real getThickness(Real height)
{
    constexpr Real kHighest = 500.0_r, kPale = Real::fromBits(0xC315FFFF); // -150

    if (gEftWeather->flags & StgWeather::kPaleBelow && height >= 0.0_r)
        height = kPale;
    // Height 0 gives 1, -250 gives 0.5 and -500 or higher up gives 0. Below height 0 it exceeds 1,
    // unless kPaleBelow makes it 0.7 there.
    return 1.0_r + std::max(height, -kHighest) / kHighest;
}

// Heights grow downwards.
Real getGroundFade(Real height)
{
    constexpr Real kRange = 4.0_r;

    const Real bottom = height + gEftWeather->size;
    // The fade covers the last 4 units above height 0: a bottom at -1 gives 0.25, and at 0 or
    // below nothing is left.
    if (!(gEftWeather->flags & StgWeather::kEndsAtGround) || bottom + kRange <= 0.0_r)
        return 1.0_r;
    return bottom < 0.0_r ? -bottom / kRange : 0.0_r;
}

void colour(Particle *particle, const Air &air)
{
    const Real height = particle->position.y;
    Real alpha = getNearness(Vec3_Dist(&particle->position, &air.eye)) * air.steadiness;
    if (particle->fade > 0)
        alpha *= Real(3 - particle->fade--) / 3.0_r;
    alpha *= getThickness(height) * getGroundFade(height);
    particle->colour = air.colour;
    particle->colour.w *= alpha;
}

void draw(BtlTask *, i32)
{
    const i32 view = BtlScene_IsSecondView(), views = BtlScene_IsSingleView() ? 1 : 2;
    // Two views split the array, the second starting at particle 15. Each gets half of the count,
    // at most 15, so neither moves the other's particles.
    Particle *first = gEftWeather->particles + (views == 1 ? 0 : view * kMost / 2);
    i32 count = gEftWeather->count / views;
    // Particles move here and not in update because they follow the camera of the view being
    // drawn. While time stands still the last places and colours are drawn again.
    if (!BtlScene_IsTimeStopped()) {
        const Air air = getAir(&gEftWeather->eyes[view]);
        std::for_each_n(first, count, [&](Particle &particle) {
            move(&particle, air);
            colour(&particle, air);
        });
    }
    if (!EftStage_IsSeen() || Port_FxOff(kEffectWeather))
        return;
    // Comes after the moving, so the particles that aren't drawn still keep up with the camera.
    if (Port_FxOff(kEffectHalfTheWeather))
        count = (count + 1) / 2;
    EftStage_DrawInView([=] {
        const Real size = 16.0_r * gEftWeather->size;
        std::for_each_n(first, count, [=](const Particle &particle) {
            EftGfx_DrawSprite(&particle.position, &particle.colour, 0, 0,
                              gEftWeather->textures.entries[particle.texture].tex0, size, size, kEftWholeTexture,
                              0.0_r);
        });
    });
}

} // namespace

const BtlTaskClass gEftWeatherMgrClass = {update, init, term, nullptr, reset, draw};
