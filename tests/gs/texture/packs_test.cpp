/*
 * Covers the way of a replacement texture from a file's name to the texture cache. Names are
 * parsed first, then loose files and zip archives are searched, PNG and DDS contents are decoded,
 * and at last whole textures go through GS memory. The fixture's tests name their files after
 * hashes of what they have just loaded, so the load must come before the file, and the file before
 * TexPack_Init. The folder is passed on through KLW_TEXTURES, and time is played by gGsFrame,
 * which the tests move themselves.
 */
#include "gs/texture/packs/packs.h"

#include "gs/chain.h"
#include "gs/draw/settings.h"
#include "gs/texture/cache.h"
#include "gs/texture/packs/pack_files.h"
#include "gs/texture/packs/pack_image.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/recording_backend.h"
#include "tests/platform/threads.h"
#include "tests/run/folder.h"

#include <cstdlib>
#include <gmock/gmock.h>
#include <stb_image_write.h>
#include <xxhash.h>
#include <zip.h>

using testing::ElementsAre;

namespace {

// A page has 32 blocks and a block 64 words, so image and palette lie 44 pages apart and loading
// one leaves the other alone.
constexpr u32 kImage = 256 * 32; // block addresses
constexpr u32 kPalette = 300 * 32;

// Encodes a picture of one colour in memory. The lowest byte of the colour is red: 0x80FF4020 has
// red 0x20, green 0x40, blue 0xFF and alpha 0x80.
std::string png(u32 width, u32 height, u32 colour)
{
    const std::vector<u32> pixels(width * height, colour);
    std::string file;
    stbi_write_png_to_func(
        [](void *out, void *data, int size) {
            static_cast<std::string *>(out)->append(static_cast<const char *>(data), static_cast<u32>(size));
        },
        &file, static_cast<int>(width), static_cast<int>(height), 4, pixels.data(), static_cast<int>(width * 4));
    return file;
}

// Builds the magic word and the header of 124 bytes, then as many data bytes as asked for, whether
// or not they suit the size. That lets a test make files that are too short.
std::string dds(u32 width, u32 height, u32 mipmaps, const char *fourCc, u32 dataBytes)
{
    u32 header[32] = {0x20534444, 124, 0, height, width, 0, 0, mipmaps};
    // With 4 the four letters name a compressed format; with 0 the bit count and the masks below
    // describe plain pixels.
    header[20] = fourCc ? 4 : 0;
    if (fourCc)
        std::memcpy(&header[21], fourCc, 4);
    header[22] = 32;
    header[23] = 0xFF0000; // blue first
    std::string file(reinterpret_cast<const char *>(header), sizeof header);
    // Counting bytes show where each one went: the first plain pixel is 0, 1, 2, 3.
    for (u32 i = 0; i < dataBytes; i++)
        file.push_back(static_cast<char>(i));
    return file;
}

// The reader gets a malloc block of its own, which isn't freed here. After a successful read the
// caller frees image->block.
template <class Read>
bool readImage(Read read, const std::string &file, TexPackImage *image)
{
    u8 *copy = static_cast<u8 *>(std::malloc(file.size()));
    std::memcpy(copy, file.data(), file.size());
    return read(copy, file.size(), image);
}

TEST(TexturePackNames, SayWhichTextureIsReplaced)
{
    struct Case {
        const char *file;
        bool valid;
        TexPackName name;
    };
    // Two or three hexadecimal numbers in upper or lower case, the first of them with up to
    // sixteen digits. With three, the middle one is the palette; with two, the palette is 0 and
    // the flag false. What is refused includes an empty or a fourth number, a sign, a foreign
    // letter and a seventeenth digit.
    const Case cases[] = {
        {"1a-2B-5E13.png", true, {0x1A, 0x2B, 0x5E13, true}},
        {"0123456789abcdef-0000018c.DDS", true, {0x0123456789ABCDEF, 0, 0x18C, false}},
        {"12-3.png", true, {0x12, 0, 3, false}},
        {"1-2.png", false, {}}, // too short
        {"12.png", false, {}},
        {"12--3.png", false, {}},
        {"12-3-.png", false, {}},
        {"12-3-4-5.png", false, {}},
        {"12-3x.png", false, {}},
        {"+2-34.png", false, {}},
        {"0123456789abcdef0-1.png", false, {}},
        {"12-34.jpg", false, {}},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.file);
        TexPackName name{};
        ASSERT_EQ(PackFiles_ParseName(c.file, &name), c.valid);
        if (c.valid) {
            EXPECT_EQ(name, c.name);
        }
    }
}

TEST(TexturePackFiles, CountInAFixedOrder)
{
    const TestFolder folder;
    // Cuts the root off, since the test folder's own path differs from run to run.
    const auto names = [&] {
        std::string root;
        std::vector<std::string> found;
        for (const TexPackFile &file : PackFiles_Find(&root))
            found.push_back(file.path.substr(root.size()));
        return found;
    };
    setenv("KLW_TEXTURES", folder.path().c_str(), 1);
    // Written with b before A, so that the order of creation can't pass for the sorted one.
    folder.write("b/12-34.png", "");
    folder.write("A/12-34.png", "");
    // The name alone would parse, yet nothing from this folder is expected below.
    folder.write("ptbr/12-34.png", "");
    folder.write("readme.txt", "");
    // Leads back to the root. A search that followed it would find the same files again and again.
    std::filesystem::create_directory_symlink(folder.path(), folder / "b/again");
    zip_t *archive = zip_open((folder / "c.ZIP").c_str(), ZIP_CREATE, nullptr);
    // The 0 leaves the buffer with the caller. It has to live until zip_close, which writes the
    // archive; a string literal does.
    zip_file_add(archive, "deep/56-78.dds", zip_source_buffer(archive, "pixels", 6, 0), 0);
    zip_close(archive);
    EXPECT_THAT(names(), ElementsAre("A/12-34.png", "b/12-34.png", "c.ZIP!/deep/56-78.dds"));

    // With an archive of this name present, neither the loose files nor c.ZIP are listed any more.
    folder.link(folder / "c.ZIP", "klx-hd-light-V1.0.zip");
    std::string root;
    const std::vector<TexPackFile> only = PackFiles_Find(&root);
    ASSERT_EQ(only.size(), 1u);
    u64 bytes = 0;
    u8 *content = PackFiles_Read(only[0], &bytes);
    EXPECT_EQ(std::string(reinterpret_cast<char *>(content), bytes), "pixels");
    std::free(content);
}

TEST(TexturePackImages, HaveMipmaps)
{
    TexPackImage image;
    // From 1024 down to 1 there are 11 sizes, the shorter side staying at 1 once it is there.
    // Averaging one colour must give that colour again, even in the last level.
    ASSERT_TRUE(readImage(PackImage_ReadPng, png(1024, 512, 0x80FF4020), &image));
    EXPECT_EQ(image.levels, 11);
    u32 texel;
    std::memcpy(&texel, image.level[10], 4);
    EXPECT_EQ(texel, 0x80FF4020);
    std::free(image.block);

    // A DXT1 block covers 4 x 4 texels in 8 bytes. 8 x 8 takes four blocks, and the levels of 4, 2
    // and 1 take a whole block each.
    ASSERT_TRUE(readImage(PackImage_ReadDds, dds(8, 8, 4, "DXT1", 32 + 8 + 8 + 8), &image));
    EXPECT_EQ(image.format, 1);
    EXPECT_THAT(std::vector(image.size, image.size + image.levels), ElementsAre(32, 8, 8, 8));
    std::free(image.block);

    // A mipmap count of 0 is accepted. The bytes 0, 1, 2, 3 come out as 2, 1, 0, 3, with red and
    // blue exchanged.
    ASSERT_TRUE(readImage(PackImage_ReadDds, dds(2, 2, 0, nullptr, 16), &image));
    EXPECT_THAT(std::vector(image.level[0], image.level[0] + 4), ElementsAre(2, 1, 0, 3));
    std::free(image.block);
}

TEST(TexturePackImages, FromStrangersAreNotBelieved)
{
    std::string hugePng = png(1, 1, 0);
    // The width is stored from byte 16 on, highest byte first, so this adds 65536 to the 1 that is
    // there.
    hugePng[17] = 1; // a width of 65537
    // Some sizes don't fit their data: 9000 x 1 in DXT1 would need 2250 blocks or 18000 bytes but
    // brings 64, and 8 x 8 in DXT5 needs 64 but brings 63.
    const std::string cases[] = {
        hugePng,
        "",
        "P5 8000 8000 65535 ", // another format that the image library knows
        "DDS ",
        dds(9000, 1, 1, "DXT1", 64),
        dds(0, 8, 1, "DXT1", 64),
        dds(8, 8, 1, "DX10", 256),
        dds(8, 8, 1, "DXT5", 63),
    };
    for (const std::string &file : cases) {
        TexPackImage image;
        // Both readers get each file, so a DDS file has to be refused by the PNG reader too.
        EXPECT_FALSE(readImage(PackImage_ReadPng, file, &image));
        EXPECT_FALSE(readImage(PackImage_ReadDds, file, &image));
    }
}

// Textures of one block, whose bytes lie in GS memory as they are hashed.
class TexturePacks : public testing::Test {
protected:
    RecordingBackend backend;
    TestFolder folder;

    TexturePacks() { setenv("KLW_TEXTURES", folder.path().c_str(), 1); }

    static std::string hex(u64 value)
    {
        // Sixteen digits and the closing zero. Leading zeros aren't written, which the name parser
        // allows.
        char text[17];
        std::snprintf(text, sizeof text, "%llx", static_cast<unsigned long long>(value));
        return text;
    }
    // Hashes the 256 bytes of one block straight from GS memory, so it is only right after the
    // load.
    static u64 blockHash(u32 base) { return XXH3_64bits(sVram + base * 64, 256); }

    static void load(u32 base, u32 psm, u32 width, u32 height, const void *data, u32 bytes)
    {
        GifPacket().image(base, 1, psm, width, height, data, bytes).send();
    }
    // Sets the register's value directly and asks for the first context's texture, without drawing
    // anything.
    static GsTexture get(u64 word)
    {
        gGs.tex0[0] = word;
        return texture_get(0);
    }
    // The sides are given as powers of two, so 3 means 8. The buffer is one unit of 64 texels
    // wide.
    static constexpr u64 kSmall = kImage | 1ull << 14 | 3ull << 26 | 3ull << 30; // 8 x 8 of 32 bits
};

TEST_F(TexturePacks, AReplacementArrivesLaterAndTheOldTextureStaysForItsDraws)
{
    std::array<u32, 64> pixels;
    pixels.fill(0x80112233);
    load(kImage, kGsCt32, 8, 8, pixels.data(), 256);
    folder.write(hex(blockHash(kImage)) + "-4cc0.png", png(16, 16, 0xFF445566)); // made with alpha, drawn without
    // Not a picture at all. It has the same name as the file before it and must neither count nor
    // win.
    folder.write("zz/" + hex(blockHash(kImage)) + "-4cc0.png", "the second one of a name");
    testing::internal::CaptureStderr();
    TexPack_Init();
    EXPECT_THAT(testing::internal::GetCapturedStderr(),
                testing::HasSubstr("klw: texture pack: 1 replacement textures in "));

    const GsTexture decoded = get(kSmall);
    EXPECT_EQ(backend.textures.at(decoded).pixel(0, 0), 0x80112233);
    GsTexture replaced = decoded;
    // Each try begins a new frame and asks again, because the first request still gave the decoded
    // texture. The assertion below reports a replacement that never came.
    comesTrue([&] {
        gGsFrame++;
        replaced = get(kSmall);
        return replaced != decoded;
    });
    ASSERT_NE(replaced, decoded);
    EXPECT_EQ(backend.textures.at(replaced).pixel(0, 0), 0xFF445566);
    // 16, 8, 4, 2 and 1.
    EXPECT_EQ(backend.textures.at(replaced).levels.size(), 5u);
    EXPECT_EQ(TextureCache_Last()->kind, kTexPack);
    EXPECT_TRUE(backend.textures.contains(decoded));

    sTexPackOn = 0; // the game's own again
    gGsFrame++;
    EXPECT_EQ(backend.textures.at(get(kSmall)).pixel(0, 0), 0x80112233);
}

TEST_F(TexturePacks, PalettesAreKnownByTheirUsedColoursOrAsAWhole)
{
    setenv("KLW_PACK_SYNC", "1", 1);
    // Only the values 3 to 6 occur, so four of the 256 colours are in use.
    std::array<u8, 256> texels;
    for (u32 i = 0; i < 256; i++)
        texels[i] = static_cast<u8>(3 + i % 4);
    std::array<u32, 256> palette;
    // Alpha equals the index, except for the unused colour 200, which has 255. The greatest alpha
    // in use is therefore 6.
    for (u32 i = 0; i < 256; i++)
        palette[i] = i * 0x10101 | (i == 200 ? 0xFF000000 : i << 24);
    load(kImage, kGsT8, 16, 16, texels.data(), 256);
    load(kPalette, kGsCt32, 16, 16, palette.data(), 1024);
    // In the order of the texels' values, 3 to 6 lie where they were loaded.
    const u64 used = XXH3_64bits(&palette[3], 16);
    const std::string texture = hex(blockHash(kImage));
    folder.write(texture + "-" + hex(used) + "-1113.png", png(16, 16, 0xFFFFFFFF));
    TexPack_Init();

    // Gives the number of the replacement, or -1 when there is none, and stores the greatest alpha
    // among the used colours.
    const auto lookup = [&](i32 *alphaMax) {
        return TexPack_Lookup(kImage, 1, kGsT8, 16, 16, 0, kPalette, kGsCt32, alphaMax);
    };
    i32 alphaMax = 0;
    EXPECT_EQ(lookup(&alphaMax), 0);
    EXPECT_EQ(alphaMax, 6);
    palette[200] = 0; // not in use
    load(kPalette, kGsCt32, 16, 16, palette.data(), 1024);
    EXPECT_EQ(lookup(&alphaMax), 0);
    // Changes one used colour by the smallest step, which makes another hash that no file is named
    // after.
    palette[4]++;
    load(kPalette, kGsCt32, 16, 16, palette.data(), 1024);
    EXPECT_EQ(lookup(&alphaMax), -1);
}

TEST_F(TexturePacks, WhoMadeADamagedPictureIsToldOnce)
{
    setenv("KLW_PACK_SYNC", "1", 1);
    folder.write("12-34.png", "JFIF");
    TexPack_Init();
    // Begins after TexPack_Init, whose own message would otherwise count as a line.
    testing::internal::CaptureStderr();
    TexPackImage image;
    for (i32 i = 0; i < 3; i++)
        EXPECT_EQ(TexPack_Get(0, &image), -1);
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_THAT(errors, testing::HasSubstr("12-34.png can't be used"));
    EXPECT_EQ(std::ranges::count(errors, '\n'), 1);
}

TEST_F(TexturePacks, TheFirstPictureOfAFrameIsAlwaysTaken)
{
    TexPackImage image{};
    image.levels = 1;
    // 5 MB are taken because nothing came before them in this frame. After that even a single byte
    // has to wait.
    image.size[0] = 5 << 20;
    gGsFrame = 1;
    EXPECT_EQ(pack_budget_take(image), 1);
    image.size[0] = 1;
    EXPECT_EQ(pack_budget_take(image), 0);
    // A new frame number starts the count afresh. 1 byte and 3 MB fit together, so being first
    // isn't the only way in.
    gGsFrame = 2;
    EXPECT_EQ(pack_budget_take(image), 1);
    image.size[0] = 3 << 20;
    EXPECT_EQ(pack_budget_take(image), 1);
}

} // namespace
