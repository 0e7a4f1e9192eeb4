// A page as the game draws it: a picture, a model before it, an animated clip and text.
#include "models/draw.h"
#include "objects/light.h"
#include "sys/flash/player.h"
#include "sys/font/font.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/sprite.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "tests/disc/animation.h"
#include "tests/disc/texture.h"
#include "tests/models/model_scene.h"
#include "tests/sys/game_data.h"
#include "tests/sys/game_picture.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kSky = 0xC08040, kGrass = 0x408020, kBox = 0x30A0E0; // blue, green, red
constexpr u32 kBall = 0x3CDCFA, kLetters = 0xFFFFFF;

Canvas landscape()
{
    // The canvas takes red, green and blue, the reverse of the order in kSky and kGrass. Grass
    // begins at row 300.
    Canvas canvas(512, 448, {0x40, 0x80, 0xC0});
    canvas.fill(0, 300, 512, 448, {0x20, 0x80, 0x40});
    return canvas;
}

// A box with a word in it that moves 40 pixels in each frame.
Bytes writeBox()
{
    AnimationFile file;
    // Red, green, blue and alpha from the top byte down, so the visible colour is kBox.
    const i32 plate = file.flatShape(0, 0, 100, 40, 0xE0A03080);
    const i32 word = file.picture(file.bitmap(128, 64), 128, 64);
    const i32 box = file.clip(2);
    // The word has the higher depth and therefore covers the plate.
    file.definition(box).frame().shape(1, plate).shape(2, word).stop();
    file.instances(box, 1);
    // Left edges of 40, 80 and 120, then a stop. The plate covers rows 380 to 419, which is why
    // the test reads rows 398 and 418.
    file.root(1).frame().clip(1, box, "mc_box", 40, 380).frame().move(1, 80, 380).frame().move(1, 120, 380).stop();
    return file.write();
}

// The pixels of a colour in a row.
i32 count(const Screenshot &picture, i32 y, i32 left, i32 right, u32 colour)
{
    i32 sum = 0;
    for (i32 x = left; x < right; x++)
        sum += picture.at(static_cast<u32>(x), static_cast<u32>(y)) == colour;
    return sum;
}

TEST(Page, ShowsAPictureAModelAClipAndText)
{
    // Must come first, because the textures, the clip and the scene below all need the running
    // game and its heap.
    startGameWithPictures();
    const TexSet *picture = loadTextures(TextureSet().addScreen(landscape()).write());
    Canvas word(128, 64);
    word.text(8, 28, 24, u"Start", {0, 0, 0}, true);
    const TexSet *words = loadTextures(TextureSet().add(word).write());
    Ref<TexRecord> *clipTextures = Heap_New<Ref<TexRecord>>();
    // The clip's only bitmap takes its pixels from this entry, which is how the word gets onto the
    // box.
    clipTextures[0] = words->records;
    FlashPlayer player;
    Flash_Create(&player, loadSample(writeBox()), {clipTextures, 1});
    Flash_Play(&player, 1);
    ModelScene scene(ModelWriter().ball(0, {0, 0, 0}, 12));
    static const char16_t kText[] = u"Press <pad=O> to begin.";

    // Later layers cover earlier ones, so the picture goes first and the text last. The text is
    // only queued by the print and appears with the flush.
    const auto draw = [&] {
        Sprite_DrawPicture(picture, 0, 0, 128);
        BtlObjLight_UploadRamp();
        BtlObjDraw_DrawLists(1);
        Flash_Draw(&player);
        Font_SetAlign(kFontCentre);
        Font_PrintAt(256, 60, kText);
        Font_FlushAll();
    };
    for (i32 frame = 1; frame <= 3; frame++) {
        // Advancing before drawing makes the first picture show the clip's first frame, with the
        // box at 40 * 1.
        Flash_Advance(&player);
        const Screenshot page = drawGameFrame(draw);
        EXPECT_EQ(page.at(10, 100), kSky);
        EXPECT_EQ(page.at(10, 320), kGrass);
        EXPECT_EQ(page.at(256, 224), kBall);
        // Row 418 runs below the word, so the whole width of the plate shows there, give or take a
        // pixel at the edge.
        EXPECT_NEAR(count(page, 418, 0, 512, kBox), 100, 1);
        EXPECT_EQ(page.at(static_cast<u32>(40 * frame), 418), kBox);
        EXPECT_GT(count(page, 398, 40 * frame, 40 * frame + 100, 0), 5); // the word on the box
        EXPECT_GT(count(page, 70, 150, 360, kLetters), 10);
        // The centred line must not reach this far left, so the sky is whole here.
        EXPECT_EQ(count(page, 70, 0, 140, kSky), 140);
    }
}

} // namespace
