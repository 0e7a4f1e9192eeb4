// The node of the body from which a shot comes. The motion's event for a moment names it, or a hand for each shot.
#pragma once

#include "platform/types.h"

i32 EftShot_TestBits(i32 actor, u32 events); // whether one of them (EftTechEvent) comes in this frame

u64 EftShot_AttrMaskFromBits(u32 events);       // the motion's events
i32 EftShot_GetAttrKind(i32 actor, u32 events); // the node
i32 EftShot_HasTwoAttrs(i32 actor, u32 events); // more than one of both hands and the head
i32 EftShot_GetAttrPair(i32 actor, u32 events, i32 *first, i32 *second);
