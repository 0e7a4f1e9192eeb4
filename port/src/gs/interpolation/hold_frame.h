// The last picture again, while the game waits for the network.
#pragma once

void Gs_HoldFrame();
