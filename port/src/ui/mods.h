// Presentation mods: what they ask the renderer and the views to do.
#pragma once

#include "core/math/types.h"

// The strongest look that any mod asked for; strengths 0 to 100, the colour as red, green, blue from the top byte.
struct ModsLook {
    i32 shading;
    i32 rim;
    i32 vivid;
    i32 ambient;
    i32 energy;
    i32 energyLight;
    u32 rimColour;
};

void PortMods_GameTick();
i32 PortMods_ViewActor(i32 port);
i32 PortMods_InBattle();
const ModsLook *Mods_Look();
u32 Mods_HudHidden();

// The mod "modern_hud" draws the display.
i32 Port_ModernHudActive();

// Whether the battle is being drawn as two views, for a mod. A value of 0 or 1 sets it.
i32 Port_PresentationSplitDrawing(i32 value);
i32 Port_PresentationSplitActor(i32 half);
i32 Mods_SplitScreen(); // 0 off, 1 on, 2 with an ally's view

// Cameras. A row is a view, 0 or 1.
i32 Mods_WantCamera();
void Port_ModsCamera(i32 row, i32 objectId, Vec4 *eye, Vec4 *rotation, i32 isPaused);
i32 Port_ModsCamZoom(i32 row); // in thousandths
i32 Port_ModsCamCollide(i32 row);

// Whether special moves are filmed by cameras of their own. A value of 0 or 1 sets it; otherwise the fight's camera
// goes on through them.
i32 Port_SpecialMoveCameras(i32 value);
void Port_NaturalFightCamera(i32 objectId, Vec4 *eye, Vec4 *rotation);

// In the overlay: whether mods draw anything, their drawing, and the Mods tab.
i32 Mods_HudActive();
void ModsUi_Draw();
void ModsUi_Tab();
