/*
 * Sets how loud a stage's ambience stream is and plays single sounds over it at random times.
 * StgAmb_Start starts the stream at volume 0; StgAmb_Update then takes the level from the stage's
 * row in kStages and lowers it by the camera's distance from water and sources where the row has
 * them. Heights grow downwards, so a camera below the surface has the larger y. The result goes
 * through MapBgm_SetVolume, so the music volume option scales it too.
 */
#include "stages/ambience.h"

#include "cameras/view.h"
#include "core/math/library.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "stages/stage.h"
#include "sys/random.h"

#include <algorithm>
#include <iterator>

namespace {

// Single sounds now and then.
struct Calls {
    i32 least, most; // volume
    i32 divisor;
    i32 mostRandom;
};

// Water fades with the camera's distance from its surface.
struct Water {
    Real near;
    Real far, farBelow; // above the surface and below it
    i32 levelBelow;
};

struct Ambience {
    i32 level;
    const Water *water = nullptr;
    const Calls *calls = nullptr;
    bool hasSources = false;
};

constexpr Calls kLoud = {63, 127, 1, 65535}, kQuiet = {63, 127, 4, 65535}, kOften = {95, 127, 1, 65536};

constexpr Water kLake = {20.0_r, 180.0_r, 250.0_r, 96};
constexpr Water kFalls = {20.0_r, 180.0_r, 250.0_r, 80};
constexpr Water kSea = {0.0_r, 700.0_r, 700.0_r, 128};
constexpr Water kBrook = {20.0_r, 150.0_r, 150.0_r, 128};
constexpr Water kPond = {20.0_r, 300.0_r, 300.0_r, 96};
constexpr Water kOcean = {20.0_r, 1200.0_r, 1200.0_r, 96};

// By the stage's id.
constexpr Ambience kStages[] = {
    {80},
    {80},
    {128, &kLake},
    {128, &kSea, &kLoud},
    {63, nullptr, &kQuiet},
    {80},
    {80},
    {64},
    {80},
    {128},
    {80, &kFalls, &kQuiet, true},
    {128, &kBrook},
    {96, &kPond},
    {0},
    {96, &kOcean},
    {96, nullptr, &kOften},
    {127},
    {127},
    {127},
    {127},
    {127},
    {127},
    {127},
    {80},
    {80},
    {80},
    {80},
    {63, nullptr, &kQuiet},
    {80},
    {128},
    {128},
};

} // namespace

static i32 gStgAmbCountdown; // frames to the next call

static i32 drawCountdown(const Calls &calls)
{
    return Rand_IntRange(0, calls.mostRandom) % 90 + 90;
}

static void updateCalls(const Calls &calls)
{
    constexpr i32 kCall = 10, kPan = 15;

    // Zero means a fresh start. Drawing here makes a stage begin with a wait of 90 to 179 frames
    // instead of a sound.
    if (!gStgAmbCountdown)
        gStgAmbCountdown = drawCountdown(calls);
    if (gStgAmbCountdown-- > 1)
        return;
    gStgAmbCountdown = drawCountdown(calls);
    // kQuiet divides a draw of 63 to 127 by 4, giving 15 to 31.
    const i32 volume = Rand_IntRange(calls.least, calls.most) / calls.divisor;
    Snd_PlaySeEx(kSndStage, kCall, volume, Rand_IntRange(-kPan, kPan), 0);
}

// How much is heard at a distance: all up to `near`, nothing beyond `far`.
static Real fade(Real distance, Real near, Real far)
{
    if (distance > far)
        return 0.0_r;
    // For kLake, 100 above the surface: 1 - (100 - 20) / (180 - 20) = 0.5.
    return distance <= near ? 1.0_r : 1.0_r - (distance - near) / (far - near);
}

static Real fadeSources()
{
    struct Source {
        Real x, z;
    };
    constexpr Source kSources[] = {
        {-986.8_r, -199.5_r}, {-652.5_r, -100.6_r}, {-412.8_r, 174.4_r},  {-84.31_r, 308.1_r},
        {284.91_r, 305.2_r},  {549.46_r, 98.8_r},   {793.67_r, -139.5_r}, {1017.5_r, -331.4_r},
    };
    constexpr Real kNear = 280.0_r, kFar = 550.0_r;

    // Starting at kFar squared caps the distance at 550, where fade gives 0, so a camera far from
    // all sources hears none. Comparing squares leaves a single root for the end.
    Real nearest = kFar * kFar;
    for (const Source &source : kSources) {
        const Real x = gBtlCamView->eye.x - source.x, z = gBtlCamView->eye.z - source.z;
        nearest = std::min(nearest, x * x + z * z);
    }
    return fade(Port_sqrtf(nearest), kNear, kFar);
}

static i32 getLevel(const Ambience &ambience)
{
    const Water *water = ambience.water;
    if (!water)
        return ambience.level;
    Real surface;
    BtlStage_GetWaterLevel(&surface);
    const Real height = gBtlCamView->eye.y;
    const bool isBelow = height >= surface;
    const Real sources = ambience.hasSources ? fadeSources() : 1.0_r;
    // The far limit and the level both change with the side. With kLake and a level of 128, 100
    // above gives 0.5 * 128 = 64, and 135 below gives 0.5 * 96 = 48.
    const Real heard = fade(Port_fabsf(height - surface), water->near, isBelow ? water->farBelow : water->far);
    return i32(heard * sources * Real(isBelow ? water->levelBelow : ambience.level));
}

void StgAmb_Start()
{
    constexpr i32 kFirstFile = 2326;
    gStgAmbCountdown = 0;
    MapBgm_Play(kFirstFile + BtlStage_GetId());
    // Has to follow MapBgm_Play, which sets the usual volume of 64.
    MapBgm_SetVolume(0);
}

void StgAmb_Stop()
{
    MapBgm_SetVolume(0);
    MapBgm_Stop();
}

void StgAmb_Update()
{
    constexpr Real kVolume = 0.1_r;

    const i32 stage = BtlStage_GetId();
    // A stage beyond the table stays at the volume of 0 from StgAmb_Start.
    if (stage < 0 || stage >= static_cast<i32>(std::size(kStages)))
        return;
    const Ambience &ambience = kStages[stage];
    if (ambience.calls)
        updateCalls(*ambience.calls);
    // With water but no camera the last volume stays. A level of 128 ends up as 12.
    if (gBtlCamView || !ambience.water)
        MapBgm_SetVolume(i32(Real(getLevel(ambience)) * kVolume));
}
