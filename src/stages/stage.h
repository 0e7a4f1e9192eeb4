// The stage of the running battle.
#pragma once

#include "core/real.h"
#include "sys/types.h"

struct Vec4;

// A stage is loaded and none is being exchanged.
i32 BtlStage_IsReady();

// The fighters' circle, and the zone that holds a point (-1 none), beginning with a guess or -1.
Real BtlStage_GetInnerRadius();
i32 BtlStage_FindZoneNear(i32 hint, const Vec4 *point);
