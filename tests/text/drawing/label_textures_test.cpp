/*
 * Redraws lettering in whole textures and checks which textures are recognised, which parts of
 * them change and which keys result. The fixture describes two labels for one 256 by 64 texture,
 * menu in the upper half and battle in the lower; a test adds the ones it wants, calls write() and
 * then chooses fonts. render() announces a new texture before it draws, because hashes are
 * remembered until then. An empty vector from it means that nothing was drawn.
 */
#include "text/menu_text.h"

#include "text/drawing/position_help.h"

#include "tests/text/menu_text_files.h"

#include <algorithm>
#include <memory>

namespace {

constexpr u32 kBackground = 0x80402010;

class LabelTextures : public MenuTextFiles {
protected:
    LabelTextures() : texture(256, 64)
    {
        // The pixel has to change before the hashes are taken, and battle is copied once menu has
        // them.
        texture.pixels[100 * 64] = 0x80FFFFFF;
        menu.hash = texture.hash();
        menu.quick = texture.sampledHash();
        battle = menu;
        battle.y = 32;
        battle.font_face = 1;
    }

    // The texture drawn anew, or nothing.
    std::vector<u32> render(const TestTexture &texture, i32 scale = 2)
    {
        MenuText_NewTexture();
        i32 width, height;
        const std::unique_ptr<u8, void (*)(void *)> pixels(
            MenuText_Render(texture.bytes(), texture.width, texture.height, 1, scale, &width, &height), std::free);
        if (!pixels)
            return {};
        EXPECT_EQ(width, texture.width * scale);
        EXPECT_EQ(height, texture.height * scale);
        const u32 *first = reinterpret_cast<const u32 *>(pixels.get());
        return {first, first + width * height};
    }

    // Rows of the texture that were drawn anew.
    static std::vector<i32> changedRows(const std::vector<u32> &pixels, i32 scale = 2)
    {
        std::vector<i32> rows;
        for (u32 row = 0; row < 2; row++) {
            const auto first = pixels.begin() + row * 256 * 32 * scale * scale;
            // The first line alone decides: the row is new if no background pixel is left in it.
            if (std::count(first, first + 256 * scale, kBackground) == 0)
                rows.push_back(static_cast<i32>(row));
        }
        return rows;
    }

    TestTexture texture;
    MenuTextLabel menu = plainLabel(), battle;
};

TEST_F(LabelTextures, AreDrawnInTheFontsThatWereChosen)
{
    add(menu, "Versus");
    add(battle, "Fight");
    write();
    using Rows = std::vector<i32>;
    EXPECT_TRUE(render(texture).empty());
    MenuText_SetBattleFont(1);
    EXPECT_EQ(changedRows(render(texture)), Rows{1});
    MenuText_SetFont(2);
    EXPECT_EQ(changedRows(render(texture)), (Rows{0, 1}));
    EXPECT_EQ(changedRows(render(texture, 4), 4), (Rows{0, 1}));
    // 0 switches the battle font off again, so the lower row is left as it was although the menu
    // font stays chosen.
    MenuText_SetBattleFont(0);
    EXPECT_EQ(changedRows(render(texture)), Rows{0});

    const std::vector<u32> serif = render(texture);
    EXPECT_EQ(render(texture), serif);
    MenuText_SetFont(1);
    EXPECT_NE(render(texture), serif);
    EXPECT_TRUE(render(texture, 5).empty());
    EXPECT_TRUE(render(texture, 0).empty());
}

TEST_F(LabelTextures, AreRecognisedByTheirPixels)
{
    add(menu, "Versus");
    // A label whose quick hash is 0 still has to be recognised.
    battle.quick = 0;
    add(battle, "Fight");
    write();
    MenuText_SetFont(1);

    const auto isBattle = [](const TestTexture &t) {
        return MenuText_IsBattleTexture(t.bytes(), t.width, t.height, 1);
    };
    EXPECT_TRUE(MenuText_MayHaveBattleTexture(256, 64, 1));
    EXPECT_FALSE(MenuText_MayHaveBattleTexture(256, 64, 0));
    EXPECT_FALSE(MenuText_MayHaveBattleTexture(64, 256, 1));
    EXPECT_TRUE(isBattle(texture));

    // The hashes are kept until there is a new texture, which may lie where the last one did.
    texture.pixels[1]++;
    EXPECT_TRUE(isBattle(texture));
    MenuText_NewTexture();
    EXPECT_FALSE(isBattle(texture));
    EXPECT_TRUE(render(texture).empty());
}

// The battle cuts its lettering out of the texture.
TEST_F(LabelTextures, OfTheBattleKeepTheirPlaceToThePixel)
{
    std::ranges::fill(texture.pixels, 0);
    const struct {
        i32 left, top, right, bottom;
    } old = {30, 40, 199, 57};
    for (i32 y = old.top; y <= old.bottom; y++)
        std::fill_n(&texture.pixels[static_cast<u32>(y * 256 + old.left)], old.right - old.left + 1, 0x80FFFFFF);
    // The constructor hashed the texture before its pixels were replaced, so its hash would no
    // longer match, and neither would the sampled one.
    battle.hash = texture.hash();
    battle.quick = 0;
    add(battle, "Fight");
    write();
    MenuText_SetBattleFont(1);

    constexpr i32 kScale = 3;
    const std::vector<u32> pixels = render(texture, kScale);
    ASSERT_FALSE(pixels.empty());
    i32 left = INT32_MAX, top = INT32_MAX, right = 0, bottom = 0;
    for (i32 i = 0; i < static_cast<i32>(pixels.size()); i++) {
        if (pixels[static_cast<u32>(i)] >> 24 <= 4)
            continue;
        const i32 x = i % (256 * kScale), y = i / (256 * kScale);
        left = std::min(left, x);
        top = std::min(top, y);
        right = std::max(right, x);
        bottom = std::max(bottom, y);
    }
    // The edges of the old box are inclusive: 30 to 199 by 40 to 57 becomes 90 to 600 by 120 to
    // 174 at scale 3, with exclusive ends.
    EXPECT_EQ(left, old.left * kScale);
    EXPECT_EQ(top, old.top * kScale);
    EXPECT_EQ(right + 1, (old.right + 1) * kScale);
    EXPECT_EQ(bottom + 1, (old.bottom + 1) * kScale);
}

TEST_F(LabelTextures, HaveANewKeyWithEveryFontAndScale)
{
    add(menu, "Versus");
    write();
    const auto key = [](i32 width, i32 scale) { return MenuText_TexKey(width, 64, 1, 0, 0, scale); };
    const u32 original = key(256, 2);
    EXPECT_FALSE(MenuText_WantsTexture(256, 64, 1, 0, 0));
    MenuText_SetFont(1);
    const u32 sans = key(256, 2);
    EXPECT_NE(sans, original);
    EXPECT_NE(key(256, 3), sans);
    EXPECT_EQ(key(128, 3), original) << "no lettering in textures of this size";
    EXPECT_TRUE(MenuText_WantsTexture(256, 64, 1, 0, 0));
    EXPECT_FALSE(MenuText_WantsTexture(256, 64, 0, 0, 0));
    EXPECT_FALSE(MenuText_WantsTexture(128, 64, 1, 0, 0));
    MenuText_SetFont(2);
    EXPECT_NE(key(256, 2), sans);
}

TEST_F(LabelTextures, ShowThePositionHelpInPortuguese)
{
    setenv("KLX_PTBR_ROOT", "/", 1);
    const TestTexture help(512, 256);
    add(menu, "Versus");
    write();
    MenuText_SetFont(1);
    EXPECT_TRUE(render(help).empty());
    // The help picture is recognised by this global hash; until it matches, render() has nothing
    // to draw even though a font is chosen.
    gPositionHelpHash = help.hash();
    const std::vector<u32> pixels = render(help);
    ASSERT_FALSE(pixels.empty());
    for (i32 y = 0; y < 512; y++) {
        const auto line = pixels.begin() + y * 1024;
        const bool isText = (y / 2 >= 86 && y / 2 < 128) || (y / 2 >= 134 && y / 2 < 176);
        const bool changed = std::count(line, line + 1024, kBackground) != 1024;
        // Between two bools this means that changed implies isText: a line inside the text areas
        // may stay as it was, but none outside may change.
        EXPECT_LE(changed, isText) << y;
    }
    EXPECT_GT(std::ranges::count_if(pixels, [](u32 pixel) { return pixel >> 24 == 128 && (pixel & 0xFF) > 200; }), 100);
}

TEST_F(LabelTextures, NamesAreDrawnWithoutAChosenFontToo)
{
    add(menu, "Versus");
    write();
    i32 width, height;
    const auto opaque = [&](u8 *pixels) {
        const std::unique_ptr<u8, void (*)(void *)> owner(pixels, std::free);
        i32 most = 0;
        // Byte 3 of each pixel is its alpha, and a null picture skips the loop and gives 0. The
        // argument of opaque() is evaluated before its body runs, so width and height are set by
        // then.
        for (i32 i = 3; pixels && i < width * height * 4; i += 4)
            most = std::max<i32>(most, pixels[i]);
        return most;
    };
    EXPECT_EQ(opaque(MenuText_RenderStage("Desert", 2, &width, &height)), 253);
    EXPECT_EQ(width, 1024);
    EXPECT_EQ(height, 128);
    EXPECT_EQ(opaque(MenuText_RenderSong("Song", 1, 1, &width, &height)), 253);
    EXPECT_EQ(height, 32);
    EXPECT_FALSE(MenuText_RenderSong("Song", 2, 1, &width, &height));
    EXPECT_FALSE(MenuText_RenderStage("", 1, &width, &height));
}

} // namespace
