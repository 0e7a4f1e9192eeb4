// What the picture of a tag-team battle has to do with its room.
#pragma once

#include "platform/types.h"

i32 TagPicture_OwnCamera(); // the camera type that the player has chosen, as others are told
