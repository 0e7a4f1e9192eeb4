// What goes on in tag-team battles, printed now and then.
#pragma once

#include "platform/types.h"

void TagTrace_Owners(u32 vblank); // KLX_TAG_OWNERSHIP_TEST: whose camera everybody sees
void TagTrace_Actors(u32 vblank); // KLX_TAG_ACTOR_TEST, KLX_TAG_LOCAL_TEST: where everybody is and what he does
