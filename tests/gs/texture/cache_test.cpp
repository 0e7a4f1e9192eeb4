/*
 * Follows textures from GS memory to the renderer. The tests send texels and palettes as packets,
 * put a TEX0 word into gGs and ask for the texture; the handle they get is the key to the decoded
 * picture in the recording backend. An equal handle means that the cache found the texture again,
 * a new one that it made another. The cache and gGs are global, and the expected counts hold only
 * when a test starts with an empty cache. One test calls the decoder directly, and the last one
 * the look filter.
 */
#include "gs/texture/cache.h"

#include "gs/chain.h"
#include "gs/draw/settings.h"
#include "gs/texture/decode.h"
#include "gs/texture/look_filter.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/recording_backend.h"

#include <gmock/gmock.h>
#include <numeric>

using testing::Each;

namespace {

constexpr u32 kImage = 256 * 32; // block addresses
constexpr u32 kPalette = 300 * 32;

// The buffer's width is in units of 64 pixels and the texture's sides are powers of two: tex0(psm,
// 6, 6, 2) is 64 by 64 texels in a buffer 128 wide. The u64 casts keep the bits that go past the
// 31st.
u64 tex0(u32 psm, u32 log2Width, u32 log2Height, u32 bufferWidth, u32 clutPsm = kGsCt32)
{
    return kImage | u64{bufferWidth} << 14 | u64{psm} << 20 | u64{log2Width} << 26 | u64{log2Height} << 30 |
           u64{kPalette} << 37 | u64{clutPsm} << 51;
}

class TextureCache : public testing::Test {
protected:
    RecordingBackend backend;

    GsTexture get(u64 word)
    {
        gGs.tex0[0] = word;
        return texture_get(0);
    }

    // For an image, the buffer width has to match the one in tex0, or the texels lie elsewhere
    // than the texture looks for them.
    void load(u32 base, u32 psm, u32 width, u32 height, const void *data, u32 bytes, u32 bufferWidth = 2)
    {
        GifPacket().image(base, bufferWidth, psm, width, height, data, bytes).send();
    }
};

// Each format gets the same picture: texel x, y has the number x + 3 y, modulo the palette's size.
TEST_F(TextureCache, DecodesEveryFormat)
{
    constexpr u32 kSide = 64;
    // The alpha for texels that have none or a clear alpha bit; a set bit gives 0x60. Two values
    // show which one was taken.
    const u32 texa = 0x20;
    gGs.texa = texa | 0x60ull << 32;
    std::array<u32, 256> palette;
    for (u32 i = 0; i < 256; i++)
        palette[i] = 0x01000000 * i | i * 3;
    // Palettes of 256 colours lie with bits 3 and 4 of the index exchanged.
    std::array<u32, 256> stored;
    // Colour 13 has bit 3 set and bit 4 clear, so it goes to slot 5 + 16 = 21, and colour 21 to
    // slot 13.
    for (u32 i = 0; i < 256; i++)
        stored[(i & 0xE7) | (i & 8) << 1 | (i & 16) >> 1] = palette[i];

    struct Case {
        u32 psm, bits;
        u32 (*texel)(u32 number);
        std::function<u32(u32)> colour;
    };
    // In a 16 bit texel the number's low five bits are red and the rest green, and each is widened
    // by three zero bits: 100 is red 4 and green 3, expected as 32 and 24.
    const Case cases[] = {
        {kGsCt32, 32, [](u32 n) { return n * 0x01020304; }, [](u32 n) { return n * 0x01020304; }},
        {kGsCt24, 24, [](u32 n) { return n * 0x010203; }, [](u32 n) { return n * 0x010203 | 0x20000000; }},
        {kGsCt16, 16, [](u32 n) { return n | 0x8000; },
         [](u32 n) { return (n & 31) << 3 | (n >> 5) << 11 | 0x60000000; }},
        {kGsCt16S, 16, [](u32 n) { return n; }, [](u32 n) { return (n & 31) << 3 | (n >> 5) << 11 | 0x20000000; }},
        {kGsT8, 8, [](u32 n) { return n; }, [&](u32 n) { return palette[n]; }},
        {kGsT8H, 8, [](u32 n) { return n; }, [&](u32 n) { return palette[n]; }},
        {kGsT4, 4, [](u32 n) { return n & 15; }, [&](u32 n) { return palette[n & 15]; }},
        {kGsT4HL, 4, [](u32 n) { return n & 15; }, [&](u32 n) { return palette[n & 15]; }},
        {kGsT4HH, 4, [](u32 n) { return n & 15; }, [&](u32 n) { return palette[n & 15]; }},
    };
    for (const Case &c : cases) {
        SCOPED_TRACE(c.psm);
        std::vector<u8> data(kSide * kSide * c.bits / 8);
        for (u32 i = 0; i < kSide * kSide; i++) {
            const u32 texel = c.texel((i % kSide + i / kSide * 3) & 0xFF);
            if (c.bits == 4)
                data[i / 2] |= static_cast<u8>(texel << i % 2 * 4);
            else
                std::memcpy(&data[i * c.bits / 8], &texel, c.bits / 8);
        }
        load(kImage, c.psm, kSide, kSide, data.data(), static_cast<u32>(data.size()));
        load(kPalette, kGsCt32, c.bits == 8 ? 16 : 8, c.bits == 8 ? 16 : 2,
             c.bits == 8 ? stored.data() : palette.data(), c.bits == 8 ? 1024 : 64, 1);

        const RecordedTexture &texture = backend.textures.at(get(tex0(c.psm, 6, 6, 2)));
        ASSERT_EQ(texture.width, kSide);
        for (const auto &[x, y] : {std::pair{0u, 0u}, {1u, 0u}, {9u, 2u}, {63u, 1u}, {17u, 40u}, {63u, 63u}})
            EXPECT_EQ(texture.pixel(x, y), c.colour((x + 3 * y) & 0xFF)) << x << ", " << y;
    }
}

TEST_F(TextureCache, WorkersDecodeTheSamePicture)
{
    std::vector<u32> pixels(512 * 512);
    std::iota(pixels.begin(), pixels.end(), 1u);
    load(0, kGsCt32, 512, 512, pixels.data(), 512 * 512 * 4, 8);
    std::vector<u32> decoded(512 * 512);
    GsTexDecodeJob job{.tbp0 = 0,
                       .tbw = 8,
                       .psm = kGsCt32,

                       .width = 512,
                       .height = 512,
                       .palette = {},
                       .output = decoded.data()};
    // Repeated, as a race between workers may not show at the first try. The output is cleared
    // each time, or the last round's result could hide a part that is missing; no pixel of the
    // picture is 0.
    for (i32 i = 0; i < 20; i++) {
        std::fill(decoded.begin(), decoded.end(), 0);
        Texture_Decode(job);
        ASSERT_EQ(decoded, pixels);
    }
}

TEST_F(TextureCache, FindsATextureUntilItsMemoryOrPaletteChanges)
{
    std::array<u32, 16> palette{};
    const std::vector<u8> texels(128 * 64 / 2);
    load(kImage, kGsT4, 128, 64, texels.data(), 4096);
    load(kPalette, kGsCt32, 8, 2, palette.data(), 64, 1);
    const u64 word = tex0(kGsT4, 7, 6, 2);
    const GsTexture first = get(word);
    EXPECT_EQ(get(word | 1ull << 61), first); // loads the palette: not part of the picture

    load(kPalette, kGsCt32, 8, 2, palette.data(), 64, 1); // the same once more
    EXPECT_EQ(get(word), first);
    // The texels are all 0, so entry 3 is shown nowhere. A new texture is expected all the same:
    // the cache doesn't look at which entries are used.
    palette[3] = 0x80FFFFFF;
    load(kPalette, kGsCt32, 8, 2, palette.data(), 64, 1);
    const GsTexture second = get(word);
    EXPECT_NE(second, first);
    const u8 texel[16] = {0x33};
    load(kImage, kGsT4, 32, 1, texel, 16);
    const GsTexture third = get(word);
    EXPECT_NE(third, second);
    gGs.texa = 0x80;
    EXPECT_NE(get(word), third);
    EXPECT_EQ(gsTexCount, 4);
}

// Each of them shows other parts of one picture.
TEST_F(TextureCache, TellsPalettesApartThatDifferInTheirAlphaOnly)
{
    constexpr u32 kShown = 0x80FFFFFF, kHidden = 0x00FFFFFF;
    // No texels are loaded, so the test counts on index 0 at 0, 0. Both palettes hold the same
    // values in another order.
    const u64 word = tex0(kGsT4, 3, 3, 2);
    const u32 first[16] = {kShown, kHidden}, second[16] = {kHidden, kShown};
    load(kPalette, kGsCt32, 8, 2, first, 64, 1);
    EXPECT_EQ(backend.textures.at(get(word)).pixel(0, 0), kShown);
    load(kPalette, kGsCt32, 8, 2, second, 64, 1);
    EXPECT_EQ(backend.textures.at(get(word)).pixel(0, 0), kHidden);
}

TEST_F(TextureCache, ACorrectedPastHasItsOwnColours)
{
    const u64 word = tex0(kGsT4, 3, 3, 2);
    const auto colourWith = [&](u32 first) {
        const u32 palette[16] = {first};
        load(kPalette, kGsCt32, 8, 2, palette, 64, 1);
        return backend.textures.at(get(word)).pixel(0, 0);
    };
    Gs_StateKeep(); // before the palette's memory was ever written
    EXPECT_EQ(colourWith(0x80112233), 0x80112233);
    // The second palette is loaded from the same kept state as the first. The texture from the
    // discarded past must not be taken for it.
    Gs_StateBack();
    EXPECT_EQ(colourWith(0x80445566), 0x80445566);
}

// A low texture in a wide buffer: its bytes in a row would end on the first page.
TEST_F(TextureCache, SeesChangesOnEveryPageOfAWideTexture)
{
    const u64 word = tex0(kGsCt32, 9, 3, 8);
    const GsTexture first = get(word);
    const u32 pixels[4] = {1, 2, 3, 4};
    GifPacket packet;
    // load() has no target position, so this is set up by hand: four pixels from column 500, on
    // the last of the eight pages, each 64 pixels wide, that the texture spans.
    packet.reg(kGsBitbltbuf, u64{kImage} << 32 | 8ull << 48).reg(kGsTrxpos, 500ull << 32);
    packet.reg(kGsTrxreg, 4 | 1ull << 32).reg(kGsTrxdir, 0).send();
    Gs_ImageData(pixels, 1);
    const GsTexture second = get(word);
    ASSERT_NE(second, first);
    EXPECT_EQ(backend.textures.at(second).pixel(501, 0), 2u);
}

TEST_F(TextureCache, GivesWhiteWhileTheRendererTakesNothing)
{
    backend.slots = 0;
    EXPECT_EQ(get(tex0(kGsCt32, 3, 3, 1)), gsWhite);
    EXPECT_EQ(gsTexCount, 0);
    backend.slots = 1;
    EXPECT_NE(get(tex0(kGsCt32, 3, 3, 1)), gsWhite);
}

TEST_F(TextureCache, AFullCacheKeepsWhatWasUsedInTheLastFrames)
{
    // A different texa is enough for a new texture, so the cache fills up without any upload.
    for (u32 i = 0; i < 8192; i++) {
        gGsFrame = i < 100 ? 0 : 3;
        gGs.texa = i;
        get(tex0(kGsCt32, 3, 3, 1));
    }
    ASSERT_EQ(gsTexCount, 8192);
    gGs.texa = 8192;
    EXPECT_EQ(get(tex0(kGsCt32, 3, 3, 1)), gsWhite); // the frame counter has not got far enough for any to be old

    gGsFrame = 5;
    EXPECT_NE(get(tex0(kGsCt32, 3, 3, 1)), gsWhite);
    // The first 100 are five frames old and go, the others are two frames old and stay; with the
    // new one that makes 8192 - 100 + 1 = 8093.
    EXPECT_EQ(gsTexCount, 8093);
    EXPECT_EQ(backend.textures.size(), 8093u);
    gGs.texa = 100;
    get(tex0(kGsCt32, 3, 3, 1));
    EXPECT_EQ(gsTexCount, 8093);
}

TEST_F(TextureCache, TrimsOldTexturesToItsBudget)
{
    gGsFrame = 10;
    const auto fill = [&](u32 first, u32 count) { // 4 MiB each, the budget is 192
        for (u32 i = first; i < first + count; i++) {
            gGs.texa = i;
            get(tex0(kGsCt32, 10, 10, 16));
        }
    };
    fill(0, 40);
    gGsFrame = 20;
    fill(40, 10);
    // The 50 textures take 200 MiB. Trimming goes down to 192 - 24 = 168 MiB, which is 42
    // textures, so eight have to go, and the one looked up below, from frame 20, must not be among
    // them.
    TextureCache_Trim();
    EXPECT_EQ(gsTexCount, 42); // an eighth below the budget
    gGs.texa = 45;
    const std::size_t made = backend.textures.size();
    get(tex0(kGsCt32, 10, 10, 16));
    EXPECT_EQ(backend.textures.size(), made);
}

TEST_F(TextureCache, KeepsTheAverageColourByAlpha)
{
    std::vector<u32> pixels(64 * 32, 0x00FFFFFF); // clear white counts for nothing
    load(kImage, kGsCt32, 64, 32, pixels.data(), 64 * 32 * 4, 1);
    get(tex0(kGsCt32, 6, 5, 1));
    // Without any alpha there is no weight to divide by, and the average is white.
    EXPECT_THAT(TextureCache_Last()->avgColour, Each(1.0f));
    std::fill(pixels.begin() + 1024, pixels.end(), 0x80003366);
    load(kImage, kGsCt32, 64, 32, pixels.data(), 64 * 32 * 4, 1);
    get(tex0(kGsCt32, 6, 5, 1));
    // 0x66 / 255 is 0.4 and 0x33 / 255 is 0.2. If the clear half counted by its pixels, red would
    // be 0.7.
    EXPECT_THAT(TextureCache_Last()->avgColour, testing::ElementsAre(0.4f, 0.2f, 0.0f));
}

TEST(LookFilter, DrawsAnEdgeBetweenLightAndShadow)
{
    std::vector<u32> ramp(64), out(256);
    for (u32 x = 0; x < 64; x++)
        ramp[x] = 0x80000000 | x * 0x040404;
    LookFilter_Apply(ramp.data(), 64, 1, 100, out.data());
    const auto red = [&](u32 x) { return out[x] & 0xFF; };
    // A plain ramp would be lighter at 80 than at 0. Here the dark end and the light end are
    // level, and the step lies between 80 and 160.
    EXPECT_EQ(red(0), red(80));
    EXPECT_EQ(red(160), red(255));
    EXPECT_GT(red(160), red(80) + 100);
    EXPECT_GT(out[0] >> 16 & 0xFF, red(0)); // shadows are cool
    EXPECT_EQ(out[7] >> 24, 0x80u);
    // At 0 the last value is the ramp's own, 63 * 4 = 252.
    LookFilter_Apply(ramp.data(), 64, 1, 0, out.data());
    EXPECT_EQ(red(255), 252u);
}

} // namespace
