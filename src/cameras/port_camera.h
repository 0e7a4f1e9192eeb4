// What the port adds to the battle's cameras: those of mods, the spectator's free one, and two views for a mod.
#pragma once

#include "core/math/types.h"
#include "platform/types.h"

struct BtlCamView;

struct CameraPose {
    Vec4 eye, rotation;
};

void PortCam_Reset();

// A mod may replace the pose of a view and zoom it.
void PortCam_ApplyMods(BtlCamView *view, i32 row, i32 objectId);
void PortCam_UpdateMatrices(BtlCamView *view); // with the zoom

// Which view has the picture when no mod halves it.
i32 PortCam_GetWholeView();

// Returns 1 when the spectator's own camera has taken the picture. `isWhole`: it starts from the current view.
i32 PortCam_UpdateFree(i32 isWhole);

// Follows the last picture's camera only in part: an online match's corrections must not shake the picture.
void BtlCam_BlendOnlinePose(CameraPose *pose, const CameraPose &previous);
