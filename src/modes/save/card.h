// The memory card.
#pragma once

void McCard_Init();
