/*
 * Builds menu texture files in memory and checks the pixels, hashes and messages that come back
 * for them. TextureFile derives its indices and colours from formulas, so write can lay out a file
 * and a test can work out the expected pixels without a stored picture. ml_texture_palette returns
 * 1 for a picture, 0 for a texture that is passed over without a message, and -1 for damage, which
 * leaves one in MlWork.
 */
#include "text/archives/menu_texture.h"

#include "gs/memory/memory.h"
#include "tests/disc/bytes.h"
#include "text/archives/menu_work.h"

#include <gtest/gtest.h>

namespace {

constexpr u32 kTable = 16;
constexpr u32 kRecordSize = 64;

// How the disc keeps a menu's picture: as the words that lie in graphics memory once its indices do.
struct TextureFile {
    u32 format, width, height;

    u32 indices() const { return format == kGsT8 ? 256 : 16; }
    u32 index(u32 x, u32 y) const { return (x * 7 + y * 13 + x * y) % indices(); }
    // The index times 3 is at most 765 and stays below the palette's bits, so each pair has its
    // own colour: palette 1, index 255 gives 0x800102FD.
    static u32 colour(u32 palette, u32 index) { return 0x80000000 | palette << 16 | index * 3; }

    // Two textures that share their pixels.
    Bytes write() const
    {
        // The indices are written in their own format and read back as 32-bit words from the same
        // memory. For 128 by 64 at 8 bits that is one page, 64 columns and 32 rows: 8192 bytes
        // either way.
        const u32 pages = width / 128;
        const u32 columns = 64 * pages;
        const u32 rows = 32 * height / (format == kGsT8 ? 64 : 128);
        for (u32 y = 0; y < height; y++) {
            for (u32 x = 0; x < width; x++)
                vram_rw(0, 2 * pages, format, x, y, 1, index(x, y));
        }
        Bytes pixels;
        // The upload's header takes 96 bytes, with its columns and rows at 48, the place that the
        // tests below overwrite.
        pixels.zeros(48).put(columns | u64{rows} << 32).zeros(40);
        for (u32 y = 0; y < rows; y++) {
            for (u32 x = 0; x < columns; x++)
                pixels.put(Gs_VramRead(0, pages, kGsCt32, x, y));
        }

        // Built in 64 bits because the height's exponent begins at bit 30 and runs past bit 31.
        const u64 tex0 = u64{2 * pages} << 14 | u64{format} << 20 | log2(width) << 26 | log2(height) << 30;
        const u32 pixelStart = 4 * kTable + 2 * kRecordSize;
        const u32 paletteSize = 96 + 4 * indices();
        Bytes file;
        file.u32s({2, kTable}).zeros(4 * kTable - 8);
        for (u32 i = 0; i < 2; i++) {
            // Offsets count words from the start of the file. Both records name the same pixels,
            // but each its own palette.
            file.u32s({pixelStart / 4, (pixelStart + pixels.size() + i * paletteSize) / 4, 0, 0, 0, 0, pages, 0});
            file.zeros(16).put(tex0).zeros(8);
        }
        file.add(pixels);
        for (u32 palette = 0; palette < 2; palette++) {
            file.zeros(96);
            // A 256-colour palette is stored with bits 3 and 4 of the index swapped: place 8 holds
            // colour 16 and place 16 colour 8. The 16-colour one keeps its order.
            for (u32 i = 0; i < indices(); i++)
                file.put(colour(palette, indices() == 16 ? i : (i & ~24u) | (i & 8) << 1 | (i & 16) >> 1));
        }
        return file;
    }

    // Exact for powers of two only: 128 gives 7.
    static u64 log2(u32 size) { return static_cast<u64>(std::countr_zero(size)); }
};

MlView view(const Bytes &file)
{
    return {file.data(), file.size()};
}

TEST(MenuTexture, ReadsWhatTheConsoleWouldShow)
{
    const TextureFile cases[] = {{kGsT8, 128, 64}, {kGsT8, 512, 256}, {kGsT4, 512, 512}, {kGsT4, 256, 128}};
    MlWork work;
    for (const TextureFile &c : cases) {
        const Bytes file = c.write();
        for (u32 palette = 0; palette < 2; palette++) {
            MlTexture texture;
            ASSERT_EQ(ml_texture_palette(&work, view(file), 0, static_cast<i32>(palette), &texture), 1);
            ASSERT_EQ(texture.width, c.width);
            ASSERT_EQ(texture.height, c.height);
            // Counted, so that a wrong picture gives one failure instead of one for each pixel.
            u32 wrong = 0;
            for (u32 y = 0; y < c.height; y++) {
                for (u32 x = 0; x < c.width; x++)
                    wrong += texture.pixels[y * c.width + x] != TextureFile::colour(palette, c.index(x, y));
            }
            EXPECT_EQ(wrong, 0) << c.format << " " << c.width << " " << palette;
        }
    }
}

TEST(MenuTexture, TheHashTellsPicturesApart)
{
    const Bytes file = TextureFile{kGsT8, 128, 64}.write();
    MlWork work;
    MlTexture first, same, other;
    ml_texture_palette(&work, view(file), 0, 0, &first);
    ml_texture_palette(&work, view(file), 1, 0, &same);
    ml_texture_palette(&work, view(file), 0, 1, &other);
    EXPECT_EQ(first.hash, same.hash);
    EXPECT_NE(first.hash, other.hash);
}

TEST(MenuTexture, OtherTexturesAreLeftOut)
{
    const TextureFile texture{kGsT8, 128, 64};
    constexpr u32 record = 4 * kTable, tex0 = record + 48, size = record + 2 * kRecordSize + 48;
    // The last case offers 16 of the 32 rows that the texture needs.
    const struct {
        const char *name;
        u32 place, value;
    } cases[] = {
        {"32 bits", tex0, 2 << 14 | 7 << 26},
        {"1024 wide", tex0, 2 << 14 | u32{kGsT8} << 20 | 10 << 26},
        {"buffer width", record + 24, 256},
        {"an upload without words", size, 0},
        {"an upload of half the texture", size + 4, 16},
    };
    for (const auto &c : cases) {
        Bytes file = texture.write();
        file.set(c.place, c.value);
        MlWork work;
        MlTexture out;
        EXPECT_EQ(ml_texture_palette(&work, view(file), 0, 0, &out), 0) << c.name;
        EXPECT_EQ(work.message, "") << c.name;
    }
}

TEST(MenuTexture, DamageIsNamed)
{
    const TextureFile texture{kGsT8, 128, 64};
    const u32 length = texture.write().size();
    constexpr u32 record = 4 * kTable, size = record + 2 * kRecordSize + 48;
    // An offset in words that no longer fits 32 bits once it is turned into bytes.
    constexpr u32 kFar = 0xFFFFFFF0;
    // The first case changes nothing and only cuts the file inside its first 8 bytes. In the
    // fourth, colours at offset 0 lie inside the halved file, so the pixels are what is missing.
    const struct {
        u32 place, value, length;
        const char *message;
    } cases[] = {
        {0, 2, 7, "a texture file in a menu archive is cut short"},
        {record, kFar, length, "a texture in a menu archive lies outside its file"},
        {record + 4, kFar, length, "a texture's colours in a menu archive lie outside its file"},
        {record + 4, 0, length / 2, "a texture's pixels in a menu archive lie outside its file"},
        {size, 4095, length, "a texture in a menu archive is uploaded outside the memory menus use"},
    };
    for (const auto &c : cases) {
        Bytes file = texture.write();
        file.set(c.place, c.value);
        if (c.place == size)
            file.set(size + 4, u32{4095});
        MlWork work;
        MlTexture out;
        EXPECT_EQ(ml_texture_palette(&work, {file.data(), c.length}, 0, 0, &out), -1) << c.message;
        EXPECT_EQ(work.message, c.message);
    }
}

TEST(MenuTexture, KnowsATextureFile)
{
    const Bytes file = TextureFile{kGsT4, 256, 128}.write();
    EXPECT_TRUE(ml_is_texture_file(view(file)));
    // These 114 bytes end inside the first record.
    EXPECT_FALSE(ml_is_texture_file({file.data(), 4 * kTable + 50}));
    EXPECT_FALSE(ml_is_texture_file(view(Bytes().zeros(200))));
    i32 width = 0;
    EXPECT_TRUE(ml_entry_width(view(file), 1, &width));
    EXPECT_EQ(width, 256);
    EXPECT_FALSE(ml_entry_width(view(file), 1'000'000, &width));
}

} // namespace
