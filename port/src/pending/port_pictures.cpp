// Until the pictures of the port's screens are built, they are white.
#include "gs/texture/port_pictures.h"

#include "gs/draw/records.h"

#define PENDING __attribute__((weak))

PENDING GsTexture qvo_texture(i32)
{
    return gsWhite;
}

PENDING void TagMenuMovie_RetireTexture() {}
