// The character viewer: a fighter's model on a small stage, which the sticks turn. The menu goes on while a model
// loads.
//
// Its screen calls Job_Run once a frame, in which the loads advance.
#pragma once

#include "objects/resources.h"
#include "sys/tasks/job.h"

struct BtlMotion;
struct BtlObj;

struct ChrViewJob : Job {
    i32 step;
    i32 frames;
    i32 character;
    i32 model; // which of his model files
    u32 parts; // 1 << group: the switchable parts that show; any of them asks for the alternate form
};

struct ChrViewSlot {
    static constexpr i32 kNone = -1;

    i32 object;
    Ref<BtlMotion> motion;
    BtlResFiles files; // the model's file has a buffer of its own, as large as the largest
};

struct ChrView {
    ChrViewJob job;
    i32 isLoading;
    i32 isVisible;
    i32 shown; // the slot that the picture shows; the other one is free or being loaded
    ChrViewSlot slots[2];
};
extern Ref<ChrView> gChrView;

void ChrView_Init(); // shows a loading screen
void ChrView_Term();

// Replaces what is shown once the model is there, and what is being loaded at once.
void ChrView_Show(i32 character, i32 model, u32 parts);
void ChrView_Hide();
i32 ChrView_CancelLoad(); // 1 when there was one
i32 ChrView_IsVisible();

// Draws the whole picture, too, while a model shows.
void ChrView_Update();
