// Button presses that a test lists in KLW_PAD: "frame:name,frame:name", by the number of the picture.
#pragma once

#include "platform/types.h"

u32 Scripted_Buttons(u32 frame);
