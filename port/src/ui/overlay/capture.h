// Binding a key or a gamepad button: the next one that is pressed counts.
#pragma once

#include "ui/overlay/state.h"

union SDL_Event;

void Capture_Start(UiCapture kind, i32 action, i32 player);
void Capture_End();
void Capture_Wait();                        // a while from now on
void Capture_Expire();                      // gives up when it is over
void Capture_Event(const SDL_Event *event); // while one runs
