// What fills, drains and runs out with every frame of a fighter, whatever he does.
#pragma once

struct BtlChar;

void BtlAct_UpdateGauges(BtlChar *fighter);
void BtlAct_UpdateTimers(BtlChar *fighter); // also counts the action's frames
