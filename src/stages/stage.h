// The stage of the running battle.
#pragma once

#include "core/real.h"
#include "platform/types.h"

struct BtlGround;
struct IVec4;
struct StgZone;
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

// What a stage's file says about its effects. Their own headers define these.
struct StgFogBlock;
struct StgHazeBlock;
struct StgSurfaceLight;
struct StgWeather;

enum StgFeature : i32 {
    kStageTint,
    kStageWaterTint, // while the camera is under water
    kStageGlare,
    kStageFog,
    kStageWeather = 6,
    kStageWaterColour,
    kStageSurfaceLight,
    kStageHaze,
    kStageGeysers,
    kStageSmoke,
    kStageSteam,
    kStagePanBlur,
};

void BtlStage_Reset(); // for a restart
void BtlStage_Update();
void BtlStage_Term();

u8 *BtlStage_GetFileMember(i32 member); // null for an empty one

// A stage is loaded and none is being exchanged.
i32 BtlStage_IsReady();

// Which of the transition files leads away from this stage; 0 without a stage.
i32 BtlStage_GetTransition();

Real BtlStage_GetRadius(); // cameras stay within it

// Where the destruction of this stage leads to; -1 for nowhere.
i32 BtlStage_GetChangeTarget();
i32 BtlStage_RequestChange(); // 1 when it begins

Real BtlStage_GetInnerRadius(); // the fighters' circle

// The zone that holds a point, beginning with a guess or -1; 0 for none.
i32 BtlStage_FindZoneNear(i32 hint, const Vec4 *point);
StgZone *BtlStage_GetZone(i32 zone); // null outside
void BtlStage_ClearZoneMarks();

i32 BtlStage_GetLightDir(Vec4 *out); // also the breeze's, and w is its strength; the last one without a stage
void BtlStage_GetLightPosition(Vec4 *out);
void BtlStage_GetObjectLightDir(Vec4 *out);
const u8 *BtlStage_GetLightColors(); // of dust and of objects, r, g, b, a each; null for none
i32 BtlStage_GetAmbient(IVec4 *out); // r, g, b; 0 without a stage

// 0 when the stage has no water. Heights grow downwards.
i32 BtlStage_GetWaterLevel(Real *level);

// Null when the stage has none.
const StgTintBlock *BtlStage_GetTint(i32 underWater);
const StgGlareBlock *BtlStage_GetGlare();
const StgWaterBlock *BtlStage_GetWaterColour();
const StgFogBlock *BtlStage_GetFog();
const StgSurfaceLight *BtlStage_GetSurfaceLight();
const StgWeather *BtlStage_GetWeather();
const u8 *BtlStage_GetDustColours();
const u8 *BtlStage_GetTintColours(); // colours of tints, eight bytes each
const StgHazeBlock *BtlStage_GetHaze();

i32 BtlStage_HasFeature(i32 feature);

// Where geysers (A), smoke (B) and steam (C) rise: how many, and records of 48 bytes that begin with the place.
i32 BtlStage_CountGeysers();
i32 BtlStage_CountSmokes();
i32 BtlStage_CountSteams();
const u8 *BtlStage_GetGeyserPlaces();
const u8 *BtlStage_GetSmokePlaces();
const u8 *BtlStage_GetSteamPlaces();

i32 BtlStage_GetId(); // as its file says; -1 without a stage

// Return the zone that the place lies in.
i32 BtlStage_GetStartPlace(i32 place, Vec4 *position, Vec4 *rotation, i32 extra); // extra 1: for restarts
i32 BtlStage_GetPlace(Vec4 *position, Vec4 *rotation);                            // the centre
i32 BtlStage_PutOnGround(Vec4 *position); // which keeps its height where there is none

// The highest ground below a point. Returns the point's zone.
i32 BtlStage_ProbeGround(i32 hint, const Vec4 *point, BtlGround *out);

Real BtlStage_GetTop();
Real BtlStage_GetBottom();
i32 BtlStage_HasMoon();
