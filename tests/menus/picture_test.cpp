#include "menus/picture.h"

#include "main/game_main.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

// Saves may name fighters whom the disc doesn't have.
TEST(MenuPictures, AreNotShownWithoutTheirFiles)
{
    constexpr i32 kNobody = 200;
    setenv("KLW_GS", "none", 1);
    Game_Init();
    MenuPicture face;
    MenuPicture_Init(&face, kFaceRoom);
    EXPECT_TRUE(MenuPicture_Load(&face, kFirstFace));
    EXPECT_FALSE(MenuPicture_Load(&face, kFirstFace + kNobody));
    MenuPicture_Request(&face, kFirstFace + kNobody);
    EXPECT_TRUE(File_UpdateRequests());
    EXPECT_FALSE(MenuPicture_Unpack(&face));
    MenuPicture_Term(&face);
}

} // namespace
