// The settings window.
#pragma once

void settings_build(); // while it is open, in each frame of the library
