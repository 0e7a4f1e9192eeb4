// Until the cameras are built.
#include "cameras/battle_camera.h"
#include "sys/math/matrix_stack.h"

#define PENDING __attribute__((weak))
