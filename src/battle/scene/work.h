#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "sys/tasks/task.h"

struct BtlSceneWork {
    static constexpr i32 kFighters = 10, kLayers = 5;

    Ref<BtlTaskList> root;
    Ref<BtlTaskList> group;          // the layers'
    Ref<BtlTask> layers[kLayers];    // by the bits of BtlSceneLayer; null for none
    i32 kinds;                       // of layers
    i32 view;                        // that is being drawn
    i32 isSingleView;
    i32 isStageChangeRequested;
    Real scales[kFighters];
    i32 fighters;
    u32 seed; // of the effects' random numbers
};

extern Ref<BtlSceneWork> gBtlScene; // null while there is none
