// The portraits that are shown now, as textures of the overlay.
#pragma once

#include "ui/panels.h"
#include "ui/panels/portrait.h"

#include <imgui.h>

struct Art {
    char path[kPanelPath]; // "" for a free entry
    ImTextureID texture;   // none for a portrait that can't be read; it isn't tried again
    PortraitLook look;
    double lastUsed;
};

const Art *art_get(const char *path, double now); // null when there is none

// Players may say where the faces are, in bars/faces.txt.
ImVec2 face_point(const Art &art, i32 character);
