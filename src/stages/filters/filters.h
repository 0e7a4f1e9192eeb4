// What a stage does to the whole picture: tints, blurs, haze, fades.
#pragma once

#include "platform/types.h"

void StgFx_Init();
void StgFx_Term();
void StgFx_Reset();              // also takes the parameters of a new stage
void StgFx_SetDisabled(i32 off); // until the next reset

void StgFx_DrawPre();        // under the scene
void StgFx_DrawPreNoCheck(); // the same where models are only shown
void StgFx_DrawPost();       // over it
void StgFx_DrawOverlay();    // over the HUD
