// The battle's cameras, one for each side or for each half of a split screen.
#pragma once

#include "objects/view.h"

struct BtlCamView {
    View view;
    Vec4 eye;
    Vec4 rotation;
    i32 isHalf; // shows in one half of the screen
    i32 side;
    i32 hasPriority;
};

struct BtlCamWork {
    View layouts[3]; // the whole screen, its left and its right half
    BtlCamView views[2];
    Ref<BtlCamView> current;
};

// Null outside battles.
extern Ref<BtlCamWork> gBtlCam;

i32 DemoCam_IsActive();
