// The game's picture in the window: which target it is and where it goes.
#pragma once

#include "platform/types.h"

struct SDL_MouseButtonEvent;

constexpr i32 kPictureWidth = 512; // in GS pixels, as all that is drawn
constexpr i32 kPictureHeight = 448;

// The target that the display shows, the first when that is not known; -1 when nothing can be shown.
i32 GsBackend_DisplayedTarget();

struct PictureRect {
    i32 x, y, width, height;
};

// Fits the picture into a window of this size, between black bars, and tells the overlay. Where the player has moved
// it, a part may lie outside the window.
PictureRect GsBackend_PlacePicture(i32 windowWidth, i32 windowHeight);

// Where the player has clicked, in GS pixels. False before the first picture.
bool GsBackend_FindClick(const SDL_MouseButtonEvent &event, float *x, float *y);

// The player's choice, in GS pixels from the middle.
void Port_MovePicture(i32 x, i32 y);
