// The cameras of mods, and the one that goes on through special moves. They forget what they remember between battles.
#pragma once

void ModsCamera_Reset();
void NaturalCamera_Reset();
