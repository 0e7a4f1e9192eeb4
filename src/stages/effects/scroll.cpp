/*
 * Slides the texture of one stage mesh in a fixed direction. The reset reads speed, direction and
 * mesh from the stage file, the update adds the speed to an offset, and the drawing hands that
 * offset to the mesh. It uploads its own textures each time, just before the mesh that needs them.
 */
#include "stages/effects/scroll.h"

#include "battle/scene.h"
#include "core/math/library.h"
#include "effects/clip.h"
#include "effects/kind.h"
#include "effects/maths.h"
#include "effects/mesh.h"
#include "effects/random.h"
#include "effects/textures.h"
#include "stages/effects/kinds.h"
#include "stages/effects/stage_effects.h"
#include "stages/file/binding.h"
#include "stages/stage.h"
#include "sys/dma.h"
#include "sys/gfx/registers.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"

namespace {

struct Scroll {
    EftTexSet<32> textures;
    EftMesh mesh;
    Real speed[2];
    Real offset[2];
    Real repeat;
};

Ref<Scroll> gEftStageScroll;

void reset(BtlTask *)
{
    constexpr i32 kTextures = 6, kScroll = 7;

    auto *block = reinterpret_cast<StgScroll *>(StgFile_GetMember(kScroll));
    Scroll *scroll = gEftStageScroll;
    scroll->repeat = Real(block->repeat);
    // In hundred-thousandths of the repeat per frame: a speed of 500 with a repeat of 4 gives
    // 0.02.
    const Real speed = Real(block->speed) * 0.00001_r * scroll->repeat;
    // A negative direction stands for a random one, chosen anew at each reset.
    const Real degrees = block->direction < 0 ? EftRand_Fraction() * 360.0_r : Real(block->direction);
    const Real angle = EftMath_WrapAngle(degrees * kPi / 180.0_r);
    scroll->speed[0] = Port_cosf(angle) * speed;
    scroll->speed[1] = Port_sinf(angle) * speed;

    // The textures must be loaded before EftMesh_SetTex gets their entries. The offset isn't
    // touched, so the sliding goes on from where it was.
    EftTexSet_Load(&scroll->textures, StgFile_GetMember(kTextures));
    EftMesh_Init(&scroll->mesh, block->model);
    EftMesh_SetTex(&scroll->mesh, scroll->textures.entries);
    EftMesh_SetClip(&scroll->mesh, 1);
    EftMesh_SetRepeat(&scroll->mesh, 1);
    EftMesh_SetUvScale(&scroll->mesh, scroll->repeat);
}

void init(BtlTask *task, void *)
{
    gEftStageScroll = EftKind_New<Scroll>();
    reset(task);
}

void term(BtlTask *)
{
    gEftStageScroll = nullptr;
}

void update(BtlTask *)
{
    if (BtlScene_IsTimeStopped())
        return;
    Scroll *scroll = gEftStageScroll;
    for (i32 i = 0; i < 2; i++) {
        Real &offset = scroll->offset[i];
        offset += scroll->speed[i];
        // Going back by a whole repeat keeps the offset within one repeat either way, so it can't
        // grow until small steps are lost.
        if (offset > scroll->repeat)
            offset -= scroll->repeat;
        else if (offset < -scroll->repeat)
            offset += scroll->repeat;
    }
}

// The effects' own textures come later.
void sendTextures(EftTexSet<32> *set)
{
    constexpr i32 kFirstClut = 0x2A00, kFirstImage = 0x2A20;

    // Each texture lies right behind the one before, by the sizes in its record. The tex0 must
    // name the same places as the upload, so both come from one pair of counters.
    i32 image = kFirstImage, clut = kFirstClut;
    for (i32 i = 0; i < set->count; i++) {
        EftTex &texture = set->entries[i];
        texture.tex0 = texture.record->tex0 | Tex_Places(image, clut);
        Tex_Upload(texture.record, image, clut);
        image += static_cast<i32>(texture.record->imageAdvance);
        clut += static_cast<i32>(texture.record->clutAdvance);
    }
}

} // namespace

void EftStageScroll_Draw()
{
    constexpr i32 kBlends = 1;

    // The pointer is null before init and after term, so this can be called without a scroll.
    if (!gEftStageScroll || !BtlStage_IsReady() || !EftStage_IsDrawOn())
        return;
    EftGfx_UpdateClipPlanes();
    sendTextures(&gEftStageScroll->textures);
    Dma_AddRegisters({{kGsAlpha_1, kGfxBlend}, {kGsTest_1, kGfxDrawNear}, {kGsClamp_1, 0}});
    EftMesh_SetUvOfs(&gEftStageScroll->mesh, gEftStageScroll->offset[0], gEftStageScroll->offset[1]);
    EftMesh_DrawNow(&gEftStageScroll->mesh, kBlends);
}

// The same reset serves init and the task's own reset slot, which reads the stage file again
// without new memory.
const BtlTaskClass gEftStageScrollClass = {update, init, term, nullptr, reset, nullptr};
