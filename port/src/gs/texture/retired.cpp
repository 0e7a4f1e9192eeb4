/*
 * A ring of 256 textures, each destroyed by a later Texture_CanRetire once four frames have
 * passed.
 */
#include "gs/texture/retired.h"

#include "gs/chain.h"
#include "gs/draw/settings.h"

namespace {

struct Retired {
    GsTexture texture;
    u32 frame;
};
constexpr u32 kRoom = 256;
constexpr u32 kFrames = 4;
Retired sRetired[kRoom];
u32 sRetiredHead, sRetiredTail;

} // namespace

i32 Texture_CanRetire()
{
    while (sRetiredTail != sRetiredHead && gGsFrame >= sRetired[sRetiredTail % kRoom].frame + kFrames)
        sBackend->tex_destroy(sRetired[sRetiredTail++ % kRoom].texture);
    return sRetiredHead - sRetiredTail < kRoom;
}

// Ask Texture_CanRetire first: in a full ring this would overwrite the oldest entry.
void Texture_Retire(GsTexture texture)
{
    sRetired[sRetiredHead++ % kRoom] = {texture, gGsFrame};
}
