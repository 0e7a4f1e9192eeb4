// Binding a key or a gamepad button: the next one that is pressed counts.
#pragma once

#include "ui/overlay/state.h"

union SDL_Event;

void capture_start(UiCapture kind, i32 action, i32 player);
void capture_end();
void capture_wait();                        // a while from now on
void capture_expire();                      // gives up when it is over
void capture_event(const SDL_Event *event); // while one runs
