// How a fighter's camera frames him and his target.
#pragma once

#include "core/math/types.h"

struct BtlChar;

struct CamPose {
    Vec4 eye, rotation, look;
};

CamPose ChrCam_CalcFree(BtlChar *fighter);
CamPose ChrCam_CalcLockOn(BtlChar *fighter);
CamPose ChrCam_CalcFixed(BtlChar *fighter);
CamPose ChrCam_CalcCut(BtlChar *fighter); // also counts its frames

// How far the camera goes to his side, in cuts and while it follows him.
Real ChrCam_GetSideLimit(const BtlChar *fighter);
Real ChrCam_GetSideRange(const BtlChar *fighter);
