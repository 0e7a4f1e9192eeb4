// What a stage's file says about the stage: lists of places, lights, colours and parameters of effects.
#pragma once

#include "stages/file/record.h"

enum StgInfoList : i32 {
    kInfoObjects,
    kInfoIdentity,
    kInfoLights,
    kInfoLightDirection,
    kInfoStarts,
    kInfoRestart,
    kInfoCentre,
    kInfoTint,
    kInfoGlare,
    kInfoFog,
    kInfoSurfaceLight,
    kInfoWeather,
    kInfoDustColours,
    kInfoFlags,
    kInfoLightColours,
    kInfoTintColours,
    kInfoAmbient,
    kInfoWaterColour,
    kInfoUnused,
    kInfoHaze,
    kInfoLists,
};

struct StgInfo {
    struct List {
        i32 count;
        Ref<u8> items; // in the file, bytes from the block's start
    };

    u32 unused[2];
    List lists[kInfoLists];
};
static_assert(sizeof(StgInfo) == 168);

struct StgObjDef {
    static constexpr u32 kMaterials = 7;
    static constexpr u32 kLight = 0x10, kMiddle = 0x20, kHeavy = 0x40; // how hard its fall shakes the cameras
    static constexpr u32 kSplashes = 0x80;
    static constexpr u32 kBreaksUnderFighters = 0x100;
    static constexpr u32 kDarkDust = 0x200;
    static constexpr u32 kHurtsLittle = 0x800, kHurtsMuch = 0x1000, kHurts = 0x2000; // who falls through it
    static constexpr u32 kMayHide = 1 << 29;
    static constexpr u32 kMovesWhenBroken = 1 << 30;

    i32 health;
    u32 flags;
    i32 animation; // from 1
    i32 parent;    // breaks it, too; -1 for none
    u32 unused16[3];
    Real animationTime; // in frames
    Vec4 position;
    Vec3 degrees;
    u32 unused60;
};
static_assert(sizeof(StgObjDef) == 64);

struct StgIdentity {
    static constexpr u32 kHasWater = 2;

    i32 id;
    u32 flags;
    Real waterLevel;
    i8 transition;
    i8 changeTarget; // a stage, or negative
    u8 unused14[2];
};
static_assert(sizeof(StgIdentity) == 16);

struct StgLights {
    Vec4 position, direction;
};
static_assert(sizeof(StgLights) == 32);

struct StgPlace {
    Vec4 position;
    Vec4 facing; // the point that who stands there looks at
};
static_assert(sizeof(StgPlace) == 32);

// Null without a stage, and for an entry that it lacks.
template <class T>
T *StgInfo_Get(StgInfoList list, i32 index = 0)
{
    if (!gBtlStage || !gBtlStage->info)
        return nullptr;
    const StgInfo::List &found = gBtlStage->info->lists[list];
    return index < found.count ? reinterpret_cast<T *>(found.items.get()) + index : nullptr;
}
