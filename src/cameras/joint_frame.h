#pragma once

#include "platform/types.h"

struct BtlCamView;

// Moves a view back and aside until two allies who attack together are both in the picture.
void BtlCam_TagJointFrame(BtlCamView *view, i32 viewer, i32 partner);
