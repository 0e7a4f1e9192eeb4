// The mods that come with the game. They are copied into the player's mods folder, where he may change them.
#pragma once

#include <string>

void StockMods_Install(); // those that the folder hasn't got

// A copy that is still as an earlier release wrote it becomes the current one, in memory. The folders
// qvo/bundled-mods/ID/earlier hold those releases, each in a file that ends with ".lua".
void StockMods_Renew(const char *id, std::string *source);
