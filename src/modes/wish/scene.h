// What is seen behind the wishes: balls that call somebody, and who comes.
//
// The screen updates the scene once a frame, which also draws it, and asks for its state.
#pragma once

#include "core/ref.h"
#include "sys/ramp.h"
#include "sys/tasks/job.h"

struct BtlObj;

enum QorinSceneState : i32 {
    kSceneRuns = 0,
    kSceneReady = 1, // for wishes
    kSceneOver = 2,
    kSceneLeaves = 3, // the screen asks for it, once the scene is ready
};

// Who comes, and the balls.
struct QorinFigure {
    i32 files; // their slot
    Ref<BtlObj> object;
    Ramp glow;
};

struct QorinSceneWork {
    Job loading;
    i32 isRequested;
    QorinFigure wizard, balls;
    i32 step;
    i32 cue; // the sound that comes next
    i32 nextCamera;
    i32 state;
    i32 kind;
    i32 frame;
};
extern Ref<QorinSceneWork> gQorinScene;

void QorinScene_Init(i32 kind); // 0 to 2; shows a loading screen
void QorinScene_Term();
void QorinScene_Update();
i32 QorinScene_GetState();
void QorinScene_SetState(i32 state);
