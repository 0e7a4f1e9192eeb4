// How the spectator's camera flies.
#pragma once

void SpectatorFlight_Reset(); // it begins anew at the next picture; any thread may ask
