// What effects belong to. It decides when they stand still and when they are hidden (BtlScene_IsEffectStopped and
// _IsEffectHidden in battle/scene.h).
#pragma once

#include "platform/types.h"

enum EftClass : i32 {
    kEftKiBlast,
    kEftShot,
    kEftImpact,
    kEftCharge,
    kEftStun,
    kEftTransformation,
    kEftCharacter,
};
