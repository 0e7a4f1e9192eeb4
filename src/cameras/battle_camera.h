// The battle's cameras, one for each side or for each half of a split screen. They show what the fighters' own cameras
// see, until one of those, a filmed scene or a spectator takes the whole picture.
#pragma once

#include "cameras/view.h"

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

void BtlCam_Init();
void BtlCam_Reset();
void BtlCam_Term();

void BtlCam_SelectView(i32 view);
void BtlCam_UpdateView(i32 row); // the current one, from the fighter of a row
void BtlCam_ApplyView(i32 withScissor);
i32 BtlCam_UpdateOverride(); // 1 when one camera takes the whole screen

i32 BtlCam_GetDefaultView();
i32 BtlCam_GetPriorityView(); // -1 for none

// Pieces of the above.
void BtlCam_SetViewLayout(BtlCamView *view, i32 layout);
void BtlCam_BuildView(BtlCamView *view, i32 applies);
void BtlCam_TakePose(BtlCamView *view, i32 objectId);

// A camera that looks at a target from behind a wall comes in front of it. Returns 1 then.
i32 BtlCam_TraceStage(Vec4 *out, const Vec4 *eye, const Vec4 *target, Real *fraction);

// Two views for a mod, although the game has one.
i32 BtlCam_PresentationSplitBegin();
void BtlCam_PresentationSplitEnd();

Real Port_CamCull(); // how much further a view sees that a mod has zoomed out

// The tag-team HUD's look at the world: in the pixels of the console's picture, 512 x 448.
void TagBattle_HudCaptureView(const View *view);
i32 TagBattle_HudCamera(Vec4 *out); // the picture's right and forward on the ground: x, z each
i32 TagBattle_HudHead(i32 actor, Vec4 *out);
i32 TagBattle_HudProject(const Vec4 *point, Vec4 *out); // 0 for a point behind the camera; z is its distance
void TagBattle_HudRear(const Vec4 *point, Real out[2]);
i32 TagBattle_HudAllyProject(i32 row, i32 actor, Vec4 *out); // in a half; 0 when he can't be seen
