// What the stage does to a fighter who flies into it.
#pragma once

struct BtlChar;

bool BtlSurface_IsElastic(const BtlChar *fighter); // the wall that he touches throws him back
bool BtlSurface_IsHeldUp(const BtlChar *fighter);  // he lives, and there is no ground to fall to
