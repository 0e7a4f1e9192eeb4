// Where two beams meet and push against each other.
#pragma once

#include "core/math/types.h"

struct EftHitRec;

// Returns where the beams have met: 0 at the one fighter, 1 at the other.
Real EftStruggle_Start(const EftHitRec *first, const EftHitRec *second);
i32 EftStruggle_IsActive();
void EftStruggle_End(i32 winner); // the object that goes on; -1 for neither

// Room that the cameras leave for the beams.
Real EftStruggle_GetCamDist(i32 fighter, i32 isNear);
Real EftStruggle_GetMidDist();
