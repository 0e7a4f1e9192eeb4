// Pictures that the renderers are asked to write: the game's (KLW_SHOT) and the window's (KLW_UI_SHOT).
#pragma once

#include "platform/types.h"

#include <string>

// KLW_SHOT_FROM and KLW_SHOT_TO: 1 while pictures of the game are wanted.
bool PictureFile_InRange(u32 frame);

// KLW_SHOT: 1 on each frame whose number it divides. KLW_SHOT_VBLANK: once instead, from that vertical blank on.
bool PictureFile_ShotDue(u32 frame);

// Where pictures go unless somebody names a place: into the folder KLW_SHOT_DIR, with the vertical blank in their
// names.
std::string PictureFile_Path(const char *kind, u32 frame);

// KLW_UI_SHOT=<frame>:<path>: the path, once, on that frame or the first after it, otherwise null.
const char *PictureFile_WindowShotDue(u32 frame);
