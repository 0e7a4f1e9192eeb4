// Voice chat.
#pragma once

#include "platform/types.h"

struct Vec4;

// The fighters' positions, by which nearby voices are louder.
void PortVoice_World(i32 mode, i32 view, i32 count, const Vec4 *positions);

// Runs the self-test; its result becomes the exit code.
i32 PortVoice_TestRun();
