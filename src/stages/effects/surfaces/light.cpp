// The palettes of surfaces that shine.
#include "cameras/view.h"
#include "effects/maths.h"
#include "effects/palettes.h"
#include "stages/effects/surfaces.h"
#include "stages/effects/surfaces/block.h"
#include "stages/file/binding.h"
#include "stages/filters/view_copy.h"
#include "stages/stage.h"
#include "sys/math/colour.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

static constexpr u32 kPaletteStart = 96; // in its transfer
static constexpr i32 kBuffers = 2;

EftTex *EftSurf_GetPalette(SurfPalette palette)
{
    // The set holds the frames of normals first and then two targets for each palette. With 8
    // frames, palette 1 and buffer 1 this is entry 8 + 2 + 1 = 11.
    return &gEftSurf->normals.entries[gEftSurf->frames + kBuffers * palette + gEftSurf->buffer];
}

static EftClut *getClut(const EftTex *texture)
{
    return reinterpret_cast<EftClut *>(texture->record->clut.get() + kPaletteStart);
}

static void applyStageLight(SurfLook *look, const StgSurfaceLight &light)
{
    look->light = {light.direction.x, light.direction.y, light.direction.z, 1.0_r};
    look->shine = light.shine;
    look->fadeDistance = light.fadeDistance;
    look->speed = light.speed;
    look->colour = Colour_FromBytes(light.colour);
    look->ambient = Colour_FromBytes(light.ambient);
}

void EftSurf_LoadLight(const SurfLook &look)
{
    constexpr i32 kNormals = 10;
    constexpr Real kUsualDistance = 1000.0_r;

    EftTexSet<EftSurf::kImages> *normals = &gEftSurf->normals;
    u8 *set = StgFile_GetMember(kNormals);
    EftTexSet_Load(normals, set);
    // An entry without colours ends the loading before frames is set, and while frames is zero
    // neither stepping nor building does anything.
    for (i32 i = 0; i < normals->count; i++) {
        if (TexSet_GetColours(reinterpret_cast<TexSet *>(set), static_cast<u32>(i), EftClut::kEntries).empty())
            return;
    }
    // What the targets leave over are frames. A set with too few entries gives zero here, not a
    // negative count.
    gEftSurf->frames = std::max(normals->count - kBuffers * kSurfPalettes, 0);
    gEftSurf->look = look;
    if (const StgSurfaceLight *light = BtlStage_GetSurfaceLight())
        applyStageLight(&gEftSurf->look, *light);
    // Comes after the stage's own light, so that a distance of zero is replaced whichever of the
    // two it came from.
    if (gEftSurf->look.fadeDistance == 0.0_r)
        gEftSurf->look.fadeDistance = kUsualDistance;
}

// Adds a part of a frame per call: 8 frames at speed 2 give 0.25, so every fourth call shows the
// next one. Whatever goes beyond 1 is dropped, so a call never skips a frame.
void EftSurf_StepLight()
{
    if (!gEftSurf->frames)
        return;
    gEftSurf->progress += Real(gEftSurf->look.speed) / Real(gEftSurf->frames);
    if (gEftSurf->progress < 1.0_r)
        return;
    gEftSurf->progress = 0.0_r;
    gEftSurf->frame = (gEftSurf->frame + 1) % gEftSurf->frames;
}

// Of level ground: the texture's s runs along x, its t along z.
static Mtx getSurface()
{
    constexpr Vec4 kPositions[3] = {{}, {10.0_r, 0.0_r, 0.0_r, 0.0_r}, {0.0_r, 0.0_r, 10.0_r, 0.0_r}};
    constexpr Vec4 kUvs[3] = {{}, {10.0_r, 0.0_r, 0.0_r, 0.0_r}, {0.0_r, 10.0_r, 0.0_r, 0.0_r}};

    Mtx surface;
    EftMath_CalcTangentFrame(&surface, kPositions, kUvs);
    return surface;
}

// Halves of a screen share the palettes, so these suit neither of their cameras.
static Mtx getCamera()
{
    if (!StgView_AreHalves())
        return gBtlCamView->view;
    Mtx camera;
    Mtx_StoreIdentity(&camera);
    camera.row[1].z = 0.5_r;
    return camera;
}

void EftSurf_BuildPalettes()
{
    // The first draw after an update builds the palettes and later ones reuse them, until the
    // task's update clears hasPalettes.
    if (!gEftSurf || !gEftSurf->frames || gEftSurf->hasPalettes)
        return;
    gEftSurf->hasPalettes = 1;
    // Has to flip before EftSurf_GetPalette is asked for targets, since that picks by buffer. The
    // two palettes written last time stay as they are.
    gEftSurf->buffer ^= 1;
    EftTex *source = &gEftSurf->normals.entries[gEftSurf->frame];
    const EftClut *normals = getClut(source);
    const Mtx surface = getSurface(), camera = getCamera();
    const SurfLook &look = gEftSurf->look;
    // The light's share along each axis of the surface, which puts it in the same space as the
    // normals in the palette.
    const Vec4 light = {Vec3_Dot(&look.light, &surface.row[0]), Vec3_Dot(&look.light, &surface.row[1]),
                        Vec3_Dot(&look.light, &surface.row[2]), 1.0_r};

    EftClut *lit = getClut(EftSurf_GetPalette(kSurfLight)), *shine = getClut(EftSurf_GetPalette(kSurfShine));
    *lit = *shine = {};
    EftGfx_LightClutDiffuse(lit, normals, &light, u32(look.ambient.x), u32(look.ambient.y), u32(look.ambient.z));
    EftGfx_LightClutSpecular(shine, normals, &camera, &surface, &light, look.shine);

    for (const SurfPalette palette : {kSurfLight, kSurfShine}) {
        EftTex *target = EftSurf_GetPalette(palette);
        target->tex0 = EftVram_AddPair(source, target);
    }
}
