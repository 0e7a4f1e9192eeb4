// The file with what the player has switched on and set: lines "mod=1" and "mod.setting=value". A barred mod has -1.
#pragma once

bool ModSettings_IsBarred(const char *id);

// Both are called with the lock held.
void ModSettings_Read();
void ModSettings_Write(); // keeps the lines of mods that aren't loaded
