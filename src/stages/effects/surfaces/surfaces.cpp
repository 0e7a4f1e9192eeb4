/*
 * Binds the meshes and pictures of a stage's surfaces, moves the meshes while the battle runs and
 * asks for their textures. The task's init fills gEftSurf, which the code for shining surfaces
 * shares, and term lets go of it. Each update changes a mesh's s and t as its flags say and steps
 * the normals if a mesh wants that. It ends by clearing hasPalettes, so that the next draw can
 * light new palettes.
 */
#include "stages/effects/surfaces.h"

#include "battle/work.h"
#include "effects/kind.h"
#include "stages/effects/kinds.h"
#include "stages/effects/surfaces/block.h"
#include "stages/file/binding.h"
#include "stages/stage.h"
#include "sys/files/binder.h"

#include <algorithm>

Ref<EftSurf> gEftSurf;

static constexpr Real kFullTurn = Real::fromBits(0x40C90FDB);

static void bind(SurfSet *set)
{
    Binder file(set);
    const auto meshes = file.list<SurfMesh>(set->meshes, set->meshCount);
    for (SurfMesh &mesh : meshes) {
        const bool hasImage = mesh.image >= 0 && mesh.image < set->imageCount;
        if (!hasImage && !(mesh.flags & (SurfMesh::kHidden | SurfMesh::kShines))) { // these need none of their own
            File_LeaveOut(set, "a surface without a picture");
            mesh.flags |= SurfMesh::kHidden;
        }
        if (!(mesh.flags & SurfMesh::kHidden))
            file.list<ClipVtx[3]>(mesh.triangles, mesh.count);
    }
    gEftSurf->meshes = meshes.data();
    gEftSurf->meshCount = set->meshCount;
    // No more pictures are bound than gEftSurf->images has room for.
    for (TexRecord &image : file.list<TexRecord>(set->images, std::min(set->imageCount, EftSurf::kImages))) {
        Tex_Bind(&file, &image, 1);
        gEftSurf->images[gEftSurf->imageCount++].record = &image;
    }
    file.need();
}

static void init(BtlTask *, void *)
{
    constexpr i32 kSurfaces = 13;

    auto *block = reinterpret_cast<SurfBlock *>(StgFile_GetMember(kSurfaces));
    gEftSurf = EftKind_New<EftSurf>();
    gEftSurf->set = &block->set;
    // With another version nothing of the set is bound, as its layout can't be relied on.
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
    // A mesh without a speed starts at 1 and sinks by 0.001 a frame, so it takes about 50 frames
    // to reach 0.95, where the sign turns.
    if (mesh->tSpeed == 0.0_r) {
        mesh->tSpeed = kSlowly;
        mesh->t = kMost;
    } else if (mesh->t > kMost || mesh->t < kLeast) {
        mesh->t = std::clamp(mesh->t, kLeast, kMost);
        mesh->tSpeed = -mesh->tSpeed;
    }
    mesh->s = std::max(mesh->s + mesh->sSpeed, 0.0_r);
    // The lower bound above lifts this to 0 in the next frame, unless sSpeed is more than a full
    // turn.
    if (mesh->s > kFullTurn)
        mesh->s = -kFullTurn;
}

static Real wrapOnce(Real value)
{
    // Takes off 1 at most: 1.25 becomes 0.25, but 2.5 only 1.5. Speeds have to stay at or below 1
    // for this to be enough.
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
    // The first flag that fits wins, so a shining mesh moves only if it pulses or waves as well.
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
        // However many meshes change the normals, they share one animation, which steps once a
        // frame.
        if (std::any_of(meshes, end, [](const SurfMesh &mesh) { return mesh.changesNormals(); }))
            EftSurf_StepLight();
    }
    for (i32 i = 0; i < gEftSurf->imageCount; i++)
        gEftSurf->images[i].tex0 = EftVram_AddTex(&gEftSurf->images[i], 1, 0);
    gEftSurf->hasPalettes = 0;
}

const BtlTaskClass gEftSurfClass = {update, init, term, nullptr, nullptr, EftSurf_Draw};
