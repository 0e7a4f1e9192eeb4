// How the overlay looks: colours, sizes, fonts.
#pragma once

void style_init(); // of a new context of the library

// Before each frame of the library: follows the player's wish and the height of the window.
void ui_scale_apply();
