/*
 * Moves the texture registers inside a model's meshes to their places in GS memory, uploads the
 * pictures and palettes there, and recolours the palettes by drawing over them. The rebase edits
 * the mesh packets themselves, while the upload and the palette pass work from the object's model
 * header and flags. The palette pass treats the palettes as a small frame buffer, so a fade, tint
 * or flash changes the model's colours without touching its meshes. It has to follow the upload,
 * which would otherwise overwrite its result.
 */
#include "models/textures.h"

#include "actions/parameters.h"
#include "core/math/library.h"
#include "models/draw.h"
#include "objects/face.h"
#include "objects/light.h"
#include "sys/dma.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/gif.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr u32 kUnpackTextures = 0x6C058000;

// Two registers that each mesh begins with: the model's picture and the light on it.
struct MeshTextures {
    // The struct is laid over the packet from its VIF code on. The code takes 4 bytes and is
    // followed by quadwords, so the registers lie at 4 + 16 = 20 and, one quadword later, at 36.
    // That is why it has to be packed.
    u32 code;
    u32 unused4[4];
    GsTex0 picture;
    u32 pictureRegister[2];
    GsTex0 light;
} __attribute__((packed));
static_assert(offsetof(MeshTextures, picture) == 20 && offsetof(MeshTextures, light) == 36);

template <class Visit>
void forTextures(void *mesh, Visit visit)
{
    Vu1Pkt_ForCodes(mesh, kUnpackTextures, [&](u32 *word) { visit(reinterpret_cast<MeshTextures *>(word)); });
}

template <class Visit>
void forMeshes(i32 single, void *chain, Visit visit)
{
    // With `single` set, `chain` is the mesh itself and not a part, so it must not be walked.
    if (single)
        return visit(chain);
    for (auto *part = static_cast<ModelPart *>(chain); part; part = part->following()) {
        if (part->hasMesh)
            visit(part->mesh);
    }
}

void uploadOwnPalettes(const BtlObj *object)
{
    const ModelHeader *model = object->model;
    TexFile_UploadRange(object->textures, model->firstPalette, model->paletteCount, model->paletteBlock, -1);
}

void uploadLight(const BtlObj *object)
{
    constexpr i32 kBlocksPerPalette = 4;
    const ModelHeader *model = object->model;
    // The first matching case wins: plain or second colour, then black, then fading, then tinted.
    // With none of these flags, nothing is uploaded here.
    if (object->flags & (BtlObj::kPlainColour | BtlObj::kSecondColour))
        return uploadOwnPalettes(object);
    if (object->flags & (BtlObj::kBlack | BtlObj::kFades)) {
        for (i32 i = 0; i < model->paletteCount; i++) {
            const i32 block = model->paletteBlock + i * kBlocksPerPalette;
            if (object->flags & BtlObj::kBlack)
                BtlObjLight_UploadBlack(block);
            else
                TexFile_UploadOne(BtlObjLight_Get()->textures, 2, block, -1);
        }
    } else if (object->flags & BtlObj::kTinted) {
        uploadOwnPalettes(object);
    }
}

// The palettes lie in GS memory as one picture of 64 x 64 pixels.
constexpr i32 kPalettesSize = 64;
// Drawing is centred on 2048, so the square runs from 2016 to 2080. The pass sets the same 2016 as
// its offset, which brings the square to pixels 0 to 63.
constexpr i32 kPalettesOrigin = 2048 - kPalettesSize / 2;

u64 paletteFrame(const BtlObj *object, u32 mask)
{
    // The frame's base counts in units of 32 blocks, hence the shift: block 320 becomes 10. The 1
    // is a width of 64 pixels, and the mask names the bits that drawing leaves alone.
    return u64{mask} << 32 | 1 << 16 | static_cast<u32>(object->model->clutBlock >> 5);
}

void putPalettes(u64 **out)
{
    constexpr u32 kFrom = kPalettesOrigin * 16, kTo = kFrom + kPalettesSize * 16;
    Gif_PutListTag(out, true, 1, {kGsXyz2, kGsXyz2});
    *(*out)++ = Gif_Xyz2(kFrom, kFrom);
    *(*out)++ = Gif_Xyz2(kTo, kTo);
}

void colourPalettes(u64 **out, const BtlObj *object, u32 colour, u64 blending, i32 strength)
{
    // The strength goes into the blending register's fixed factor, where 128 stands for 1. Only
    // its low 8 bits are kept.
    Gif_PutRegisters(out, true,
                     {{kGsFrame_1, paletteFrame(object, kGfxColourOnly)},
                      {kGsPrim, kGfxPlainSprite},
                      {kGsRgbaq, Gif_Rgbaq(colour)},
                      {kGsAlpha_1, static_cast<u64>(strength & 0xFF) << 32 | blending}});
    putPalettes(out);
}

// Each fighter that is seen through has a number of its own, which the screen pass turns into a colour.
void markSeenThrough(u64 **out, const BtlObj *object)
{
    constexpr u32 kRed = 0xFF, kFirstNumber = 0xF4;
    const i32 row = object->files.parameters ? object->files.parameters->auraKind : 0;
    // The number becomes the colour's alpha: row 3 gives 0xF7. An object without parameters counts
    // as row 0. This relies on the frame that was set with mask 0, so it must come before
    // colourPalettes, which sets a mask of its own.
    const u32 number = (kFirstNumber + static_cast<u32>(row)) & 0xFF;
    Gif_PutRegisters(out, true,
                     {{kGsPrim, kGfxPlainSprite}, {kGsRgbaq, Gif_Rgbaq(number << 24 | kRed)}, {kGsAlpha_1, kGfxBlend}});
    putPalettes(out);
}

} // namespace

void MdlTex_RebaseChain(i32 single, void *chain, const MdlTexPlaces &places, u32 lowestImage, u32 lowestClut)
{
    // The lowest places have to be known for the whole chain before the first register is changed,
    // hence two passes. With pictures at 100 and 140, a limit of 120 and a new place of 2000, they
    // move to 2000 and 2040.
    forMeshes(single, chain, [&](void *mesh) {
        forTextures(mesh, [&](const MeshTextures *textures) {
            lowestImage = std::min<u32>(lowestImage, textures->picture.base);
            lowestClut = std::min<u32>(lowestClut, textures->picture.clutBase);
        });
    });
    forMeshes(single, chain, [&](void *mesh) {
        forTextures(mesh, [&](MeshTextures *textures) {
            textures->picture.base = textures->picture.base - lowestImage + static_cast<u32>(places.image);
            textures->picture.clutBase = textures->picture.clutBase - lowestClut + static_cast<u32>(places.clut);
            textures->light.base = static_cast<u32>(places.light);
            // This adds to what the mesh holds, unlike the light's base above, which is replaced.
            // Rebasing the same mesh twice would move it twice.
            textures->light.clutBase = textures->light.clutBase + static_cast<u32>(places.lightClut);
        });
    });
}

void ObjDraw_UploadTextures(const BtlObj *object)
{
    const ModelHeader *model = object->model;
    const i32 end = std::min(model->firstTexture + model->textureCount, static_cast<i32>(object->textures->count));
    for (i32 i = model->firstTexture; i < end; i++) {
        const TexRecord *own = object->textures->records + i;
        // A face picture stands in for the model's own, but still goes to the own record's places,
        // which the meshes point at.
        const TexRecord *face = i == model->faceTexture ? BtlObj_GetFaceTexture(object) : nullptr;
        Tex_Upload(face ? face : own, model->imageBlock + own->imagePlace, model->clutBlock + own->clutPlace);
    }
    uploadLight(object);
}

void ObjDraw_AddClutPass(const BtlObj *object, bool isSeenThrough)
{
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, true,
                     {
                         {kGsFrame_1, paletteFrame(object, 0)},
                         {kGsZbuf_1, kGfxKeepDepth},
                         {kGsXyoffset_1, Gfx_Offset(kPalettesOrigin, kPalettesOrigin)},
                         {kGsScissor_1, Gfx_Scissor(0, 0, kPalettesSize, kPalettesSize)},
                         {kGsClamp_1, Gfx_ClampRegion(0, kPalettesSize - 1, 0, kPalettesSize - 1)},
                         {kGsTest_1, kGfxDrawAlways},
                         {kGsAlpha_1, kGfxReplace},
                         {kGsTex1_1, 0},
                         {kGsTexflush, 0},
                         {kGsPrim, kGfxBlendSprite},
                         {kGsRgbaq, Gif_Rgbaq(kGfxPlain)},
                     });
    if (isSeenThrough)
        markSeenThrough(&out, object);

    Real strength;
    // Each step draws over the result of the one before, so the order fade, tint, flash matters. A
    // full fade gives 70 of 128, a little over half.
    if (BtlObjFade_Get(object, &strength))
        colourPalettes(&out, object, 0x006644FF, kGfxBlendFixed, i32(strength * 70.0_r));
    if (object->flags & BtlObj::kTinted) {
        const Vec3 &tint = object->tint;
        colourPalettes(&out, object, Gfx_Rgba(tint.x, tint.y, tint.z, 0.0_r), kGfxAddFixed, i32(object->tintStrength));
    }
    Vec4 colour;
    if (BtlObjFlash_GetColor(object, &colour, &strength)) {
        // A strength of 0.5 gives 64. Anything above 1 is held at 128, so that the low 8 bits
        // taken later can't wrap round.
        const i32 part = std::min(i32(strength * 128.0_r), 128);
        colourPalettes(&out, object, Gfx_Rgba(colour.x, colour.y, colour.z, 0.0_r), kGfxAddFixed, part);
    }
    Dma_EndDirect(out);
}
