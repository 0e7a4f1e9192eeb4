#include "stages/effects/surfaces.h"

#include "battle/work.h"
#include "effects/kind.h"
#include "stages/effects/kinds.h"
#include "stages/effects/surfaces/block.h"
#include "stages/file/binding.h"
#include "stages/stage.h"
#include "sys/files/file.h"

#include <algorithm>

Ref<EftSurf> gEftSurf;

static constexpr Real kFullTurn = Real::fromBits(0x40C90FDB);

// Players add stages of their own.
static bool isSound(const SurfSet *set)
{
    const u32 room = StgFile_GetRoom(set);
    const auto holds = [=](u64 offset, i32 count, u64 size) {
        return count >= 0 && offset + static_cast<u64>(count) * size <= room;
    };
    if (!holds(set->images, set->imageCount, sizeof(TexRecord)) ||
        !holds(set->meshes, set->meshCount, sizeof(SurfMesh)))
        return false;
    const u8 *base = reinterpret_cast<const u8 *>(set);
    const auto *images = reinterpret_cast<const TexRecord *>(base + set->images);
    const auto *meshes = reinterpret_cast<const SurfMesh *>(base + set->meshes);
    return std::all_of(images, images + set->imageCount,
                       [=](const TexRecord &image) {
                           return Tex_IsThere(set, room, image.imageOffset, image.imageSize) &&
                                  Tex_IsThere(set, room, image.clutOffset, image.clutSize);
                       }) &&
           std::all_of(meshes, meshes + set->meshCount, [=](const SurfMesh &mesh) {
               return mesh.image >= 0 && mesh.image < set->imageCount &&
                      holds(mesh.triangles, mesh.count, 3 * sizeof(ClipVtx));
           });
}

static void bind(SurfSet *set)
{
    if (!isSound(set))
        File_Refuse(set);
    u8 *base = reinterpret_cast<u8 *>(set);
    gEftSurf->meshes = reinterpret_cast<SurfMesh *>(base + set->meshes);
    gEftSurf->meshCount = set->meshCount;
    gEftSurf->imageCount = std::min(set->imageCount, EftSurf::kImages);
    auto *images = reinterpret_cast<TexRecord *>(base + set->images);
    for (i32 i = 0; i < gEftSurf->imageCount; i++) {
        images[i].image = base + images[i].imageOffset;
        images[i].clut = base + images[i].clutOffset;
        gEftSurf->images[i].record = &images[i];
    }
}

static void init(BtlTask *, void *)
{
    constexpr i32 kSurfaces = 13;

    auto *block = reinterpret_cast<SurfBlock *>(StgFile_GetMember(kSurfaces));
    gEftSurf = EftKind_New<EftSurf>();
    gEftSurf->set = &block->set;
    if (block->set.version != SurfSet::kVersion)
        return;
    bind(&block->set);
    const SurfMesh *meshes = gEftSurf->meshes;
    if (std::any_of(meshes, meshes + gEftSurf->meshCount,
                    [](const SurfMesh &mesh) { return mesh.flags & SurfMesh::kShines; }))
        EftSurf_LoadLight(block->look);
}

static void term(BtlTask *)
{
    gEftSurf = nullptr;
}

static void pulse(SurfMesh *mesh)
{
    constexpr Real kLeast = 0.95_r, kMost = 1.0_r, kSlowly = -0.001_r;

    mesh->t += mesh->tSpeed;
    if (mesh->tSpeed == 0.0_r) {
        mesh->tSpeed = kSlowly;
        mesh->t = kMost;
    } else if (mesh->t > kMost || mesh->t < kLeast) {
        mesh->t = std::clamp(mesh->t, kLeast, kMost);
        mesh->tSpeed = -mesh->tSpeed;
    }
    mesh->s = std::max(mesh->s + mesh->sSpeed, 0.0_r);
    if (mesh->s > kFullTurn)
        mesh->s = -kFullTurn;
}

static Real wrapOnce(Real value)
{
    return value > 1.0_r ? value - 1.0_r : value;
}

static void wave(SurfMesh *mesh)
{
    mesh->t = wrapOnce(mesh->t + mesh->tSpeed);
    mesh->s += mesh->sSpeed;
    if (mesh->s > kFullTurn)
        mesh->s = -kFullTurn;
}

static void scroll(SurfMesh *mesh)
{
    mesh->s = wrapOnce(mesh->s + mesh->sSpeed);
    mesh->t = wrapOnce(mesh->t + mesh->tSpeed);
}

static void move(SurfMesh *mesh)
{
    if (mesh->flags & SurfMesh::kPulses)
        pulse(mesh);
    else if (mesh->flags & SurfMesh::kWaves)
        wave(mesh);
    else if (!(mesh->flags & SurfMesh::kShines))
        scroll(mesh);
}

static void update(BtlTask *)
{
    if (!BtlStage_IsReady())
        return;
    if (!(gBattleWork.flags & BattleWork::kPaused)) {
        SurfMesh *meshes = gEftSurf->meshes, *end = meshes + gEftSurf->meshCount;
        std::for_each(meshes, end, [](SurfMesh &mesh) { move(&mesh); });
        if (std::any_of(meshes, end, [](const SurfMesh &mesh) { return mesh.changesNormals(); }))
            EftSurf_StepLight();
    }
    for (i32 i = 0; i < gEftSurf->imageCount; i++)
        gEftSurf->images[i].tex0 = EftVram_AddTex(&gEftSurf->images[i], 1, 0);
    gEftSurf->hasPalettes = 0;
}

const BtlTaskClass gEftSurfClass = {update, init, term, nullptr, nullptr, EftSurf_Draw};
