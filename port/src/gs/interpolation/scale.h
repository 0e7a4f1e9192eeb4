// Changes of the internal resolution, between two pictures.
#pragma once

#include "platform/types.h"

// Takes over what was asked for; 1 when the resolution changed.
i32 scale_apply();
