/*
 * Answers questions about the running stage, from its limits and lights to its effects and water.
 * The blocks of the stage's file are looked up anew through StgInfo_Get at every call. Limits,
 * lights and the water level are also copied into globals, which answer when no stage is ready.
 * Queries without such a copy fall back to null, 0, -1 or a fixed value, so callers must know
 * which kind they are asking.
 */
#include "battle/load.h"
#include "battle/work.h"
#include "stages/file/binding.h"
#include "stages/file/info.h"
#include "stages/path.h"
#include "stages/stage.h"
#include "sys/disc_table.h"

// The last answers. They are given again while the stage is exchanged.
Real gStgLastRadius, gStgLastTop, gStgLastBottom;
DISC_TABLE Vec4 gStgLastLightPosition;
DISC_TABLE Vec4 gStgLastObjectLightDir;
DISC_TABLE Vec4 gStgLastLightDir;
i32 gStgHasWater;
Real gStgWaterY;

static Real getLimit(Real StgLimits::*limit, Real *last)
{
    // The copy is refreshed only when someone asks, so it holds the value of the last question put
    // to a ready stage, not of the last stage loaded.
    if (BtlStage_IsReady())
        *last = gBtlStage->limits->*limit;
    return *last;
}

Real BtlStage_GetRadius()
{
    return getLimit(&StgLimits::radius, &gStgLastRadius);
}

Real BtlStage_GetInnerRadius()
{
    constexpr Real kBorder = 100.0_r;
    const Real radius = BtlStage_GetRadius();
    // A radius of 1500 gives 1400. Without a ready stage the last radius comes back whole, with no
    // border taken off.
    return BtlStage_IsReady() ? radius - kBorder : radius;
}

Real BtlStage_GetTop()
{
    return getLimit(&StgLimits::top, &gStgLastTop);
}

Real BtlStage_GetBottom()
{
    return getLimit(&StgLimits::bottom, &gStgLastBottom);
}

static void getLight(Vec4 StgLights::*part, Vec4 *last, Vec4 *out)
{
    const StgLights *lights = BtlStage_IsReady() ? StgInfo_Get<StgLights>(kInfoLights) : nullptr;
    if (lights) {
        *last = lights->*part;
        // The w from the file is overwritten in the copy, so callers get 1 there after any
        // successful lookup.
        last->w = 1.0_r;
    }
    *out = *last;
}

void BtlStage_GetLightPosition(Vec4 *out)
{
    getLight(&StgLights::position, &gStgLastLightPosition, out);
}

void BtlStage_GetObjectLightDir(Vec4 *out)
{
    getLight(&StgLights::direction, &gStgLastObjectLightDir, out);
}

// Also of a stage that a menu hides.
template <class T>
static const T *getShown(StgInfoList list)
{
    // Tests only for the exchange, where BtlStage_IsReady would also turn down a stage that is
    // kInactive.
    return gBattleWork.flags & BattleWork::kSwapsStage ? nullptr : StgInfo_Get<T>(list);
}

i32 BtlStage_GetLightDir(Vec4 *out)
{
    const Vec4 *direction = getShown<Vec4>(kInfoLightDirection);
    if (direction)
        gStgLastLightDir = *direction;
    *out = gStgLastLightDir;
    // The direction is written in both cases; -1 tells that it is the last one and not the present
    // stage's.
    return direction ? 1 : -1;
}

i32 BtlStage_GetAmbient(IVec4 *out)
{
    const u8 *colour = getShown<u8>(kInfoAmbient);
    // The file gives three bytes, so the caller's w is kept. The grey that stands in for them sets
    // w too.
    if (colour)
        *out = {colour[0], colour[1], colour[2], out->w};
    else
        *out = {128, 128, 128, 128};
    return colour != nullptr;
}

const u8 *BtlStage_GetLightColors()
{
    return StgInfo_Get<u8>(kInfoLightColours);
}

const StgTintBlock *BtlStage_GetTint(i32 underWater)
{
    return StgInfo_Get<StgTintBlock>(kInfoTint, underWater);
}

const StgGlareBlock *BtlStage_GetGlare()
{
    return StgInfo_Get<StgGlareBlock>(kInfoGlare);
}

const StgFogBlock *BtlStage_GetFog()
{
    // stage.h only declares this type, so the block is looked up as bytes and then cast. Surface
    // light, weather and haze are fetched in the same way.
    return reinterpret_cast<const StgFogBlock *>(StgInfo_Get<u8>(kInfoFog));
}

const StgSurfaceLight *BtlStage_GetSurfaceLight()
{
    return reinterpret_cast<const StgSurfaceLight *>(StgInfo_Get<u8>(kInfoSurfaceLight));
}

const StgWeather *BtlStage_GetWeather()
{
    return reinterpret_cast<const StgWeather *>(StgInfo_Get<u8>(kInfoWeather));
}

const u8 *BtlStage_GetDustColours()
{
    return StgInfo_Get<u8>(kInfoDustColours);
}

const u8 *BtlStage_GetTintColours()
{
    return StgInfo_Get<u8>(kInfoTintColours);
}

const StgWaterBlock *BtlStage_GetWaterColour()
{
    return StgInfo_Get<StgWaterBlock>(kInfoWaterColour);
}

const StgHazeBlock *BtlStage_GetHaze()
{
    return reinterpret_cast<const StgHazeBlock *>(StgInfo_Get<u8>(kInfoHaze));
}

static bool hasFlag(i32 bit)
{
    const u32 *flags = StgInfo_Get<u32>(kInfoFlags);
    // The shift binds before the mask, so this picks a single bit. Without a block of flags, every
    // bit counts as unset.
    return flags && *flags >> bit & 1;
}

i32 BtlStage_HasFeature(i32 feature)
{
    constexpr i32 kWeatherFlags = 16, kSurfaceLightStrength = 22;
    // Looks at the first byte alone. On a little-endian machine that byte holds the low bits of a
    // leading flags word, among them kEnabled.
    const auto isOn = [](const auto *block) { return block && *reinterpret_cast<const u8 *>(block) & 1; };
    const auto getByte = [](StgInfoList list, i32 offset) {
        const u8 *block = StgInfo_Get<u8>(list);
        return block ? block[offset] : 0;
    };

    switch (feature) {
    case kStageTint:
        return isOn(BtlStage_GetTint(0));
    case kStageWaterTint:
        return isOn(BtlStage_GetTint(1));
    case kStageGlare:
        return isOn(BtlStage_GetGlare());
    case kStageFog:
        return isOn(BtlStage_GetFog());
    case kStageWeather:
        return getByte(kInfoWeather, kWeatherFlags) & 1;
    case kStageWaterColour:
        return isOn(BtlStage_GetWaterColour());
    case kStageSurfaceLight:
        return getByte(kInfoSurfaceLight, kSurfaceLightStrength) != 0;
    case kStageHaze:
        return isOn(BtlStage_GetHaze());
    case kStageGeysers:
    case kStageSmoke:
    case kStageSteam:
    case kStagePanBlur:
        // The order of the enum is tied to the file's bits: geysers are bit 0, smoke 1, steam 2
        // and the pan blur 3. Moving an entry would make it read another's flag.
        return hasFlag(feature - kStageGeysers);
    default:
        return 0;
    }
}

i32 BtlStage_HasMoon()
{
    constexpr i32 kMoon = 4;
    return hasFlag(kMoon);
}

static StgFxRes::List getFxRes(i32 kind)
{
    // The kind is both the bit in the file's flags and the index of the list. Either a missing
    // resource or an unset bit gives an empty list, hence a count of 0.
    return gBtlStageFxRes && hasFlag(kind) ? gBtlStageFxRes->lists[kind] : StgFxRes::List{};
}

static const u8 *getFxPlaces(i32 kind)
{
    const StgFxRes::List list = getFxRes(kind);
    // Null for an empty list, whatever its pointer holds.
    return list.count ? reinterpret_cast<const u8 *>(list.places.get()) : nullptr;
}

i32 BtlStage_CountGeysers()
{
    return getFxRes(0).count;
}

i32 BtlStage_CountSmokes()
{
    return getFxRes(1).count;
}

i32 BtlStage_CountSteams()
{
    return getFxRes(2).count;
}

const u8 *BtlStage_GetGeyserPlaces()
{
    return getFxPlaces(0);
}

const u8 *BtlStage_GetSmokePlaces()
{
    return getFxPlaces(1);
}

const u8 *BtlStage_GetSteamPlaces()
{
    return getFxPlaces(2);
}

i32 BtlStage_GetWaterLevel(Real *level)
{
    const StgIdentity *identity = BtlStage_IsReady() ? StgInfo_Get<StgIdentity>(kInfoIdentity) : nullptr;
    // Without an identity, both the flag and the height of the last answer stay. A stage without
    // water sets the height to 0.
    if (identity) {
        gStgHasWater = (identity->flags & StgIdentity::kHasWater) != 0;
        gStgWaterY = gStgHasWater ? identity->waterLevel : 0.0_r;
    }
    *level = gStgWaterY;
    return gStgHasWater;
}

i32 BtlStage_GetId()
{
    const StgIdentity *identity = getShown<StgIdentity>(kInfoIdentity);
    return identity ? identity->id : -1;
}

i32 BtlStage_GetTransition()
{
    const StgIdentity *identity = StgInfo_Get<StgIdentity>(kInfoIdentity);
    return identity ? identity->transition : 0;
}

i32 BtlStage_GetChangeTarget()
{
    const StgIdentity *identity = BtlStage_IsReady() ? StgInfo_Get<StgIdentity>(kInfoIdentity) : nullptr;
    return identity ? identity->changeTarget : -1;
}

i32 BtlStage_RequestChange()
{
    return BtlLoad_RequestStageChange(BtlStage_GetChangeTarget());
}

u8 *BtlStage_GetFileMember(i32 member)
{
    // Callers count from the fourth member of the file, so their 0 is its member 3.
    constexpr i32 kFirst = 3;
    return StgFile_GetMember(kFirst + member);
}
