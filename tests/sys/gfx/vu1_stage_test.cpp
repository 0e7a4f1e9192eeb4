// The sample disc's programs for stages draw what the game hands them.
#include "cameras/view.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/vu1_node.h"
#include "sys/gfx/vu1_packets.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "tests/models/model_scene.h"
#include "tests/sys/game_data.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

namespace {

// Places the mesh directly behind the node's fixed part, in one block, as Vu1Node_Draw expects it.
// Just the two flags are set here; the node is the last of its list and has a mesh.
Vu1Node *writeNode(const Bytes &mesh)
{
    u8 *record = Heap_New<u8>(sizeof(Vu1Node) + mesh.size());
    std::memcpy(record + sizeof(Vu1Node), mesh.data(), mesh.size());
    auto *node = reinterpret_cast<Vu1Node *>(record);
    node->isLast = node->hasMesh = 1;
    return node;
}

TEST(StagePrograms, DrawMeshesDebrisAndAnimatedParts)
{
    // This comes first because the samples below are put on the game's heap.
    startGameWithPictures();
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 1)); // for its camera
    const std::vector<ModelPoint> square = {{-5, -5, 0}, {5, -5, 0}, {-5, 5, 0}, {5, 5, 0}};
    const void *stage = loadSample(writeStageMesh(square, {255, 0, 0}, true));
    const void *debris = loadSample(writeStageMesh(square, {0, 255, 0}, false));
    Vu1Node *part = writeNode(writeStageMesh(square, {0, 0, 255}, false));

    Mtx moved;
    Mtx_StoreIdentity(&moved);
    const Screenshot picture = drawGameFrame([&] {
        Gfx_AddDefaultEnv();
        Vu1Pkt_LoadProg4(&moved);
        Vu1Pkt_CallProg4(stage);

        // The matrix is reused for all three parts, so each must be drawn with the values it had
        // at its own calls.
        moved.row[3].x = -20.0_r;
        // Program 7 is given no matrix; it takes the current one.
        Vu0Cur_LoadMtx(&moved);
        Vu1Pkt_LoadProg7();
        Vu1Pkt_CallProg7(debris, 128.0_r);

        moved.row[3].x = 20.0_r;
        // Sets the node's world matrix, which the draw call sends, so it has to run before
        // Vu1Node_Draw.
        Vu1Node_Animate(part, nullptr, &moved, 0.0_r);
        Vu1Packet *program = Vu1Pkt_LoadProg8();
        // The two matrices stand four rows apart and must be filled in before the node calls the
        // program.
        Vu0Screen_StoreMtx(&program->matrix(10));
        Vu0Clip_StoreMtx(&program->matrix(14));
        Vu1Node_Draw(part);
    });
    // The outer samples are 124 pixels from the middle for 20 units, so a square's 5 units are
    // about 31 pixels. The sample at 200 is 56 pixels left of the middle and falls between two
    // squares; the one at 280 falls below the red one.
    EXPECT_EQ(picture.at(256, 224), 0x0000FFu);
    EXPECT_EQ(picture.at(132, 224), 0x00FF00u);
    EXPECT_EQ(picture.at(380, 224), 0xFF0000u);
    EXPECT_EQ(picture.at(200, 224), 0u);
    EXPECT_EQ(picture.at(256, 280), 0u);
}

} // namespace
