/*
 * Keeps the battle's one light in gBtlObjWork and derives its half vector whenever the direction
 * is set. Init clears the record and binds the textures that both uploads read, so it must run
 * before them.
 */
#include "objects/work.h"

#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "sys/math/vector.h"

namespace {

constexpr Vec4 kFirstDirection = {0.34_r, -0.006_r, 0.941_r, 1.0_r};
constexpr Vec4 kFirstColour = {10.0_r, 10.0_r, 10.0_r, 32.0_r};
constexpr Vec4 kDown = {0.0_r, -1.6_r, 0.0_r, 1.0_r};

void normalize(Vec4 *v)
{
    // Only x, y and z are to be scaled, so w is put back as it came.
    const Real w = v->w;
    Vec3_Normalize(v, v);
    v->w = w;
}

} // namespace

void BtlObjLight_Init()
{
    constexpr i32 kLightTextures = 1;
    *BtlObjLight_Get() = {};
    BtlObjLight_Get()->textures = Archive_BindTextures(gCommonRes->commonBattle, kLightTextures);
    BtlObjLight_SetDir(&kFirstDirection);
    BtlObjLight_SetColor(&kFirstColour);
}

BtlObjLight *BtlObjLight_Get()
{
    return &gBtlObjWork->light;
}

void BtlObjLight_SetDir(const Vec4 *direction)
{
    BtlObjLight *light = BtlObjLight_Get();
    light->direction = *direction;
    normalize(&light->direction);
    // kDown is longer than a unit vector, so the result leans towards it: a level direction (1, 0,
    // 0) gives (1, -1.6, 0), about 58 degrees below level.
    Vec4_Add(&light->half, &light->direction, &kDown);
    Vec4_Scale(&light->half, &light->half, 0.5_r);
    normalize(&light->half);
}

void BtlObjLight_SetColor(const Vec4 *colour)
{
    BtlObjLight_Get()->colour = *colour;
}

void BtlObjLight_GetDir(Vec4 *out)
{
    *out = BtlObjLight_Get()->direction;
}

void BtlObjLight_GetHalf(Vec4 *out)
{
    *out = BtlObjLight_Get()->half;
}

void BtlObjLight_GetColor(Vec4 *out)
{
    *out = BtlObjLight_Get()->colour;
}

void BtlObjLight_UploadRamp()
{
    constexpr i32 kLightBlock = 15680;
    TexFile_UploadOne(BtlObjLight_Get()->textures, 0, kLightBlock, -1);
}

void BtlObjLight_UploadBlack(i32 block)
{
    TexFile_UploadOne(BtlObjLight_Get()->textures, 1, block, -1);
}
