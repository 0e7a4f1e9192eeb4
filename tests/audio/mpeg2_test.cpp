/*
 * Makes small movies with ffmpeg, decodes them and compares the outcome with ffmpeg's own planes,
 * with an expected pattern of new pictures or with an expected count. A stream is opened by path,
 * advanced picture by picture until it reports the end, and then closed. The colour test needs no
 * movie: it fills the planes by hand and checks the conversion against whole-number arithmetic.
 */
#include "audio/mpeg2.h"
#include "audio/mpeg2/stream.h"
#include "tests/audio/media.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// A test picture in motion, as a movie and as another decoder's planes.
std::string movie(const std::string &name, const std::string &options)
{
    return " -map 0 -c:v mpeg2video -b:v 1M " + options + " -f vob " + name + ".pss";
}

i32 largestDifference(const u8 *mine, i32 stride, const u8 *theirs, i32 width, i32 height)
{
    i32 largest = 0;
    for (i32 y = 0; y < height; y++) {
        for (i32 x = 0; x < width; x++)
            largest = std::max(largest, std::abs(mine[y * stride + x] - theirs[y * width + x]));
    }
    return largest;
}

TEST(Mpeg2, WholeMoviesAreWhatAnotherDecoderMakesOfThem)
{
    struct Case {
        std::string name, options;
        // At 30000/1001 pictures a second, the sixth begins at 0.167 seconds and a seventh would
        // at 0.2002, so 0.2 seconds hold 6. Interleaving pairs of them leaves 3.
        i32 width = 256, height = 224, pictures = 6;
    };
    // Masks give macroblocks scales of their own.
    const std::string scales = " -lumi_mask 0.8 -dark_mask 0.8 -p_mask 0.5";
    // Neither 180 nor 140 is a multiple of 16, so the last macroblocks reach past the edge of the
    // picture.
    const Case cases[] = {
        {"plain", ""},
        {"scales", scales},
        {"rare", " -intra_vlc 1 -alternate_scan 1 -non_linear_quant 1 -qmax 28 -dc 2"},
        {"odd", " -s 180x140", 180, 140},
        {"lines", " -flags +ildct" + scales},
        {"interlaced", " -vf tinterlace=interleave_top -flags +ildct+ilme -alternate_scan 1" + scales, 256, 224, 3},
    };
    const TestFolder folder;
    std::string encode = "-f lavfi -i testsrc2=s=256x224:r=30000/1001:d=0.2 -pix_fmt yuv420p", decode, outputs;
    for (const Case &c : cases) {
        encode += movie(c.name, "-g 1" + c.options);
        decode += " -i " + c.name + ".pss";
        // The distance from the start of the table is the number of the -i input, as both strings
        // grow in the same order.
        outputs += " -map " + std::to_string(&c - cases) + " -f rawvideo " + c.name + ".yuv";
    }
    ffmpeg(encode, folder);
    ffmpeg(decode.substr(1) + outputs, folder);

    for (const Case &c : cases) {
        SCOPED_TRACE(c.name);
        Mpeg2Stream *stream = Mpeg2_Open((folder / (c.name + ".pss")).c_str());
        const std::string expected = folder.read(c.name + ".yuv");
        // A picture has one full plane and two of a quarter: 256 x 224 x 3 / 2 = 86016 bytes. The
        // size must be right before the loop walks through it by pointer.
        ASSERT_EQ(std::ssize(expected), c.pictures * c.width * c.height * 3 / 2);
        const auto *planes = reinterpret_cast<const u8 *>(expected.data());
        for (i32 number = 0; number < c.pictures; number++) {
            ASSERT_TRUE(stream->next());
            for (i32 plane = 0; plane < 3; plane++) {
                const i32 width = plane ? c.width / 2 : c.width, height = plane ? c.height / 2 : c.height;
                const Mpeg2Picture &picture = stream->picture();
                // Decoders may round the inverse transform differently, so a difference of 2 is
                // let through.
                ASSERT_LE(largestDifference(picture.plane(plane), picture.stride(plane), planes, width, height), 2)
                    << "picture " << number << ", plane " << plane;
                planes += width * height;
            }
        }
        EXPECT_FALSE(stream->next());
        Mpeg2_Close(stream);
    }
}

TEST(Mpeg2, PicturesThatBuildOnOthersRepeatTheLastOne)
{
    const TestFolder folder;
    ffmpeg("-f lavfi -i testsrc2=s=64x48:r=30000/1001:d=0.5" + movie("predicted", "-g 12 -bf 2"), folder);
    Mpeg2Stream *stream = Mpeg2_Open((folder / "predicted.pss").c_str());
    std::vector<u8> picture(64 * 48 * 4), last;
    std::string changes;
    while (Mpeg2_Next(stream, picture.data(), 64, 48, 255)) {
        changes += picture == last ? '.' : 'I';
        last = picture;
    }
    // 15 pictures arrive in coded order. The second intra picture is shown as number 12 but coded
    // before the two B pictures that precede it, which puts it at place 10, counted from 0.
    EXPECT_EQ(changes, "I.........I....");
    Mpeg2_Close(stream);
}

TEST(Mpeg2, LeavesTheBufferAloneWhenThePictureHasAnotherSize)
{
    const TestFolder folder;
    ffmpeg("-f lavfi -i testsrc2=s=64x48:d=0.04" + movie("small", "-g 1"), folder);
    Mpeg2Stream *stream = Mpeg2_Open((folder / "small.pss").c_str());
    u8 nothing[4] = {1, 2, 3, 4};
    EXPECT_EQ(Mpeg2_Width(stream), 0);
    // One pixel is too small for 64x48, so the call fails, yet it has read enough for the size to
    // be known afterwards.
    EXPECT_FALSE(Mpeg2_Next(stream, nothing, 1, 1, 255));
    EXPECT_EQ(nothing[0], 1);
    EXPECT_EQ(Mpeg2_Width(stream), 64);
    EXPECT_EQ(Mpeg2_Height(stream), 48);
    Mpeg2_Close(stream);
    EXPECT_FALSE(Mpeg2_Open((folder / "missing").c_str()));
}

// Other packets and damaged ones lie between those of the video.
TEST(Mpeg2, DamageStaysInThePicture)
{
    const TestFolder folder;
    ffmpeg("-f lavfi -i testsrc2=s=64x48:d=0.2 -f lavfi -i sine=d=0.2 -c:a mp2" + movie("good", "-g 1 -map 1"), folder);
    const std::string good = folder.read("good.pss");
    const auto countPictures = [&](const std::string &file) {
        Mpeg2Stream *stream = Mpeg2_Open(folder.write("test.pss", file).c_str());
        std::vector<u8> picture(64 * 48 * 4);
        i32 count = 0;
        while (Mpeg2_Next(stream, picture.data(), 64, 48, 255))
            count++;
        Mpeg2_Close(stream);
        return count;
    };
    EXPECT_EQ(countPictures(good), 5);
    // Its header is longer than the packet.
    EXPECT_EQ(countPictures(std::string("\0\0\1\xE0\0\4\x80\0\xFF\0", 10) + good), 5);
    // A start code lies in another one, that of a picture.
    EXPECT_EQ(countPictures(good + std::string("\0\0\1\xE0\0\x0A\x80\0\0\0\0\1\0\0\1\xB8", 16)), 6);
    // Another movie follows the end.
    EXPECT_EQ(countPictures(good + std::string("\0\0\1\xB9", 4) + good), 5);

    u32 random = 1;
    for (i32 i = 0; i < 300; i++) {
        std::string bad = good;
        for (i32 change = 0; change < 20; change++) {
            random = random * 1664525 + 1013904223;
            // The low bits of such a generator repeat after few steps, so the place is taken from
            // bit 8 upwards.
            bad[(random >> 8) % bad.size()] = static_cast<char>(random >> 3);
        }
        // Up to 2990 bytes are cut off as well. Damage may add or lose pictures, so there is just
        // an upper limit, which also shows that decoding comes to an end.
        EXPECT_LE(countPictures(bad.substr(0, bad.size() - i * 10)), 40);
    }
}

TEST(Mpeg2, ColoursAreThoseOfTelevision)
{
    Mpeg2Picture picture;
    picture.resize(258, 2); // not a whole number of groups
    for (const auto &[blue, red] : {std::pair{128, 128}, {16, 240}, {255, 0}, {90, 17}}) {
        for (i32 x = 0; x < 258; x++)
            picture.plane(0)[x] = static_cast<u8>(x);
        std::fill_n(picture.plane(1), 129, blue);
        std::fill_n(picture.plane(2), 129, red);
        u8 rgba[2 * 258][4];
        picture.toRgba(rgba[0], 77);
        for (i32 x = 0; x < 258; x++) {
            // In 65536ths, 76309 is 255/219, and 1188176 is 16 x 76309 less a half for rounding.
            // Without colour, 16 gives 32768 >> 16 = 0 and 235 gives 16744439 >> 16 = 255.
            const i32 light = 76309 * static_cast<u8>(x) - 1188176, b = blue - 128, r = red - 128;
            const i32 exact[] = {light + 104597 * r, light - 53279 * r - 25675 * b, light + 132201 * b};
            for (i32 i = 0; i < 3; i++)
                ASSERT_EQ(rgba[x][i], std::clamp(exact[i] >> 16, 0, 255)) << x << " " << i;
            ASSERT_EQ(rgba[x][3], 77);
        }
    }
}

} // namespace
