// The settings window.
#pragma once

void Settings_Build(); // while it is open, in each frame of the library
