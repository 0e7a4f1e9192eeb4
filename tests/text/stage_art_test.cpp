/*
 * Checks that stage numbers lead to pictures made from PNG files beside the stage files, and that
 * a missing or unusable PNG leads to nothing. The fixture fills a temporary folder with
 * placeholder stages and points KLW_STAGES at it before the first lookup. The tests write PNGs
 * there, ask Port_StageArt for a chip or a preview, and pixelOf sends the resulting records to
 * graphics memory to compare single pixels.
 */
#include "text/stage_art.h"

#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "sys/gfx/texture_set.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>
#include <stb_image_write.h>
#include <vector>

namespace {

using testing::HasSubstr;

class StageArt : public testing::Test {
protected:
    StageArt()
    {
        setenv("KLW_STAGES", folder.path().c_str(), 1);
        for (const char *stage : {"a.unk", "b.unk", "c.unk", "d.unk"})
            folder.write(stage, "x");
    }

    void writePng(const char *name, i32 width, i32 height, u32 left, u32 right) const
    {
        std::vector<u32> pixels;
        // i % width is the column: at width 900, columns 0 to 449 get the left colour and 450 to
        // 899 the right.
        for (i32 i = 0; i < width * height; i++)
            pixels.push_back(i % width < width / 2 ? left : right);
        stbi_write_png((folder / name).c_str(), width, height, 4, pixels.data(), 4 * width);
    }

    // Sends a picture to graphics memory as the game does, and reads a pixel there.
    static u32 pixelOf(const TexRecord &record, u32 x, u32 y)
    {
        // Shifted by 48, the transfer bits land on the destination's buffer width and format. The
        // destination's base stays 0, which is why the read below starts at 0.
        Gs_RegWrite(kGsBitbltbuf, u64{record.imageTransfer} << 48);
        // The first 16 bytes are skipped, and the length is given in units of 16 bytes without
        // them: 4112 bytes make 257 - 1 = 256.
        Gs_Gif(record.image + 16, record.imageSize / 16 - 1);
        return Gs_VramRead(0, record.tex0 >> 14 & 63, kGsCt32, x, y);
    }

    TestFolder folder;
};

constexpr u32 kRed = 0xFF0000FF, kGreen = 0xFF00FF00;

TEST_F(StageArt, IsMadeOnceFromThePictureBesideTheStage)
{
    writePng("a.png", 900, 600, kRed, kGreen);
    const auto *chip = static_cast<const TexRecord *>(Port_StageArt(99, kStageChip));
    const auto *preview = static_cast<const TexSet *>(Port_StageArt(99, kStagePreview));
    ASSERT_TRUE(chip && preview);
    // The PNG's full alpha 0xFF comes out as 0x80, which is opaque for this hardware.
    EXPECT_EQ(pixelOf(*chip, 10, 31), 0x800000FF);
    EXPECT_EQ(pixelOf(*chip, 50, 31), 0x8000FF00);
    EXPECT_EQ(pixelOf(*chip, 0, 0) >> 24, 0); // round
    ASSERT_EQ(preview->count, 8);
    // The picture's colour edge falls between two records: the last column of record 5 is still
    // red, the first of record 6 green.
    EXPECT_EQ(pixelOf(preview->records[5], 127, 255), 0x800000FF);
    EXPECT_EQ(pixelOf(preview->records[6], 0, 255), 0x8000FF00);

    // With the PNG gone, the same pointer has to come back, so the art must have been kept and not
    // read again.
    std::filesystem::remove(folder / "a.png");
    EXPECT_EQ(Port_StageArt(99, kStageChip), chip);
}

TEST_F(StageArt, StagesWithoutAFittingPictureHaveNone)
{
    writePng("a.png", 2049, 16, kRed, kRed);
    writePng("c.png", 16, 16, kRed, kRed);
    // Cut to 40 bytes, the file still begins as a PNG but can't be decoded.
    std::filesystem::resize_file(folder / "c.png", 40);
    folder.write("d.png", "a text");
    testing::internal::CaptureStderr();
    for (const i32 stage : {98, 99, 100, 101, 102, 103})
        EXPECT_EQ(Port_StageArt(stage, kStagePreview), nullptr) << stage;
    const std::string errors = testing::internal::GetCapturedStderr();
    EXPECT_THAT(errors, HasSubstr("map art: unreadable PNG, native fallback: " + (folder / "c.png") + "\n"));
    EXPECT_EQ(Port_StageArt(99, 2), nullptr);
}

} // namespace
