// Presentation mods: what they ask the renderer and the views to do.
#pragma once

#include "sys/types.h"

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
