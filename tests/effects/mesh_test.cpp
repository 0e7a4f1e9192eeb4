/*
 * Builds a small mesh file in memory and draws it at two distances from the camera, with and
 * without clipping, counting lit pixels to see whether it appears.
 */
#include "effects/mesh.h"

#include "battle/scene.h"
#include "effects/clip.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/ordering_table.h"
#include "sys/math/matrix.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/models/model_scene.h"
#include "tests/sys/game_data.h"

namespace {

using Meshes = ShotScene;

// A white triangle.
Bytes writeMesh()
{
    constexpr Vec4 kWhite = {128.0_r, 128.0_r, 128.0_r, 128.0_r};
    // The triangle follows the header and one group, and the vertices follow the triangle. The
    // header holds both offsets.
    constexpr u32 kTriangle = sizeof(EftMeshModel) + sizeof(EftMeshModel::Group);

    Bytes file;
    file.u32s({0, 1, kTriangle, kTriangle + u32{sizeof(EftMeshModel::Triangle)}});
    file.put(EftMeshModel::Group{1, 0, 0, 0}).put(EftMeshModel::Triangle{{0, 1, 2}, -1});
    for (const auto &[x, y] : {std::pair(-0.2_r, 0.2_r), {0.2_r, 0.2_r}, {0.0_r, -0.2_r}})
        file.put(EftMeshModel::Vertex{{x, y, 0.0_r, 1.0_r}, kWhite, {}});
    return file;
}

TEST_F(Meshes, VanishBeforeTheCameraUnlessTheyAreCutAtItsEdges)
{
    BtlScene_Init(kLayerEffects);
    lookFrom({0, 0, 0}, {0, 0, 100});
    EftMesh mesh;
    EftMesh_Init(&mesh, static_cast<u8 *>(loadSample(writeMesh())));

    // It always looks equally large.
    const auto isSeen = [&](float distance, i32 clips) {
        const Vec4 place = {0.0_r, 0.0_r, Real(distance), 1.0_r};
        Mtx placing;
        Mtx_StoreIdentity(&placing);
        // Scaling by the distance keeps the size in the picture: the triangle is 40 wide at 100
        // and 0.8 wide at 2. A missing one is therefore due to its nearness.
        Mtx_ScaleDiagUniform(&placing, &placing, Real(distance));
        Mtx_SetTrans(&placing, &place);
        EftMesh_SetMtx(&mesh, &placing);
        EftMesh_SetClip(&mesh, clips);
        const Screenshot picture = drawGameFrame([&] {
            Gfx_AddDefaultEnv();
            // The planes have to be current before the mesh is cut at them, and the ordering table
            // is drawn last, once the mesh is in it.
            EftGfx_UpdateClipPlanes();
            EftMesh_Draw(&mesh);
            Ot_Draw();
        });
        return countLitPixels(picture) > 1000;
    };
    EXPECT_TRUE(isSeen(100, 0));
    EXPECT_FALSE(isSeen(2, 0));
    EXPECT_TRUE(isSeen(2, 1));
}

} // namespace
