#pragma once

// KLX_HUD_MENU_TEST: hides the display through the pause menu, and shows it again. Called in each frame of the fight,
// before anybody asks for the menu.
void HudMenuScene_Step();
