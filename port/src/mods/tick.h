// Loads the mods when that is due, and runs one tick of each.
#pragma once

void Mods_Tick();
