// The stage of the running battle.
#pragma once

#include "core/real.h"
#include "sys/types.h"

struct Vec4;

// What a stage's file says about screen effects. Colours and strengths are bytes, 255 for full.
struct StgTintBlock {
    static constexpr u32 kEnabled = 1, kAdds = 2, kKeepsLast = 4;

    u32 flags;
    u8 r, g, b, strength;
    u8 points[3][2]; // of the curve: distance, and how much is tinted there
};

struct StgGlareBlock {
    static constexpr u32 kEnabled = 1, kFollowsLight = 2;

    u32 flags;
    i32 step;
    u8 most, least, floor;
    u8 alpha;
};

struct StgWaterBlock {
    static constexpr u32 kEnabled = 1;

    u32 flags;
    u32 colour;
};

// A stage is loaded and none is being exchanged.
i32 BtlStage_IsReady();

// The fighters' circle, and the zone that holds a point (-1 none), beginning with a guess or -1.
Real BtlStage_GetInnerRadius();
i32 BtlStage_FindZoneNear(i32 hint, const Vec4 *point);

void BtlStage_GetLightVecA(Vec4 *out); // the light's position

// 0 when the stage has no water. Heights grow downwards.
i32 BtlStage_GetWaterLevel(Real *level);

// Null when the stage has none.
const StgTintBlock *BtlStage_GetList40(i32 underWater);
const StgGlareBlock *BtlStage_GetList48();
const StgWaterBlock *BtlStage_GetList90();
