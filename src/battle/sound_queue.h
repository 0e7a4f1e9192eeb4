// What fighters have asked to hear in this frame, for those who look at the battle from outside.
#pragma once

#include "battle/sound_requests.h"

#include <span>

std::span<const BtlCharSndRequest> BtlCharSnd_GetRequests();
