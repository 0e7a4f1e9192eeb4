// What shakes a player's pad. Strengths are 0 to 1, times seconds.
#pragma once

#include "core/math/types.h"

struct BtlChar;

void BtlChar_SetVibration(BtlChar *fighter, Real strength, Real seconds); // a weaker one changes nothing
void BtlChar_SetSmallVibration(BtlChar *fighter, Real seconds);
void BtlChar_Vibrate(BtlChar *fighter, Real strength, Real seconds); // both

// Every fighter by his distance from a place: all of it up to the near distance, nothing from the far one on.
void BtlCharApi_RumbleNear(const Vec4 *position, Real nearDistance, Real farDistance, Real strength, Real seconds);

void BtlChar_UpdateVibration(BtlChar *fighter);
