// The fighter side panels and their snapshot of the battle.
#pragma once

void PortPanels_GameTick();
