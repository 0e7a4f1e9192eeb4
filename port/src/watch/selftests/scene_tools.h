// What the scenes of tag-team battles have in common.
#pragma once

#include "core/math/types.h"
#include "core/real.h"

struct BtlChar;
struct BtlGauge;

constexpr i32 kSceneHealth = 200000;

// Buttons as PadButton has them; the game's own words follow from them.
void Scene_Press(i32 port, u32 buttons, u32 newButtons);
void Scene_ClearPads();
void Scene_SetPaused(bool isPaused);
void Scene_MakeHuman(i32 actor, i32 pad);

BtlGauge *Scene_Gauge(i32 actor);
void Scene_Fill(i32 actor, i32 health);            // all gauges, and he does nothing
void Scene_Place(i32 actor, const Vec4 &position); // he faces his target
Vec4 Scene_StartPlace(i32 actor);                  // of his team
Vec4 Scene_Position(i32 actor);

void Scene_LetPartnerWin(); // the next draw for a fused fighter

// On the line from the first actor to the second: so far along it, 1 being all the way, and so many units aside.
void TagJoint_PlaceInBeam(i32 actor, Real along, Real across);

// Prints a check's line. Returns whether it is right.
bool Scene_Report(const char *scene, const char *check, bool isRight);
[[noreturn]] void Scene_End(const char *scene, i32 test, bool hasFailed, i32 failure);
