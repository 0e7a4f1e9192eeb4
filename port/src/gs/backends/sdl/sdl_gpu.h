// What others ask of the SDL GPU back end besides its GsBackend tables.
#pragma once

#include "sys/types.h"

// Waits for the screen from the next frame on, or no longer. Does nothing while another back end runs.
i32 GsGpu_Vsync(i32 on);
