// Where players dress and train their fighters and buy items: its menu, the equipment and the shop.
//
// This is what the three screens share.
#pragma once

#include "platform/types.h"

enum EvoStep : i32 {
    kStepEvoMenu = 48,
    kStepEvoEquipment = 49,
    kStepEvoShop = 50,
};

enum EvoMember : i32 {
    kEvoMenu = 1,
    kEvoShop = 2,
    kEvoEquipment = 3,
};
