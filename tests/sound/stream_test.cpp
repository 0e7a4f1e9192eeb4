/*
 * Checks how volumes, pans, fades and voice lines become the numbers that the ADX player works
 * with. Each test starts with both volume options at 9, and those that need others set them in
 * gSaveData.
 */
#include "sound/stream.h"

#include "audio/adx.h"
#include "modes/save/save_data.h"
#include "sys/files/file.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

extern i32 gAdxChannelGainTbl[kAdxSlots];

namespace {

class Stream : public testing::Test {
protected:
    Stream()
    {
        Heap_Init();
        gSaveData = Heap_New<SaveData>();
        File_InitAdx();
        gSaveData->musicVolume = gSaveData->effectVolume = 9;
    }
};

TEST_F(Stream, ConvertsVolumes)
{
    // Results run from 0, reached at 128, down to -960, which a volume or an option of 0 gives.
    const struct {
        i32 volume, option, result;
    } cases[] = {{128, 9, 0}, {500, 9, 0}, {64, 9, -61}, {1, 9, -188}, {0, 9, -960}, {128, 0, -960}};
    for (const auto &c : cases) {
        gSaveData->musicVolume = c.option;
        EXPECT_EQ(Adx_CalcOutVol(kMusicSlot, c.volume), c.result) << c.volume;
    }
    gSaveData->effectVolume = 0;
    EXPECT_EQ(Adx_CalcOutVol(kVoiceSlot, 128), -960);

    gSaveData->musicVolume = 1;
    // 1 * 1151 * 1 / 1152 rounds down to silence, while a gain of 1152 leaves 1, hence the -188
    // from above.
    gAdxChannelGainTbl[kAmbienceSlot] = 1151;
    EXPECT_EQ(Adx_CalcOutVol(kAmbienceSlot, 1), -960);
    gAdxChannelGainTbl[kAmbienceSlot] = 1152;
    EXPECT_EQ(Adx_CalcOutVol(kAmbienceSlot, 1), -188);
}

TEST_F(Stream, ConvertsPans)
{
    // A quarter of the pan, rounded towards 0 and kept within -16 and 15: 5 gives 1, -1 gives 0,
    // and 64 would be 16.
    constexpr i32 cases[][2] = {{-100, -16}, {-64, -16}, {-1, 0}, {0, 0}, {1, 0}, {5, 1}, {64, 15}, {100, 15}};
    for (const auto &[pan, result] : cases)
        EXPECT_EQ(Adx_ConvPan(pan), result) << pan;
}

TEST_F(Stream, FadesOutInEightSteps)
{
    ADXT_SetOutVol(gAdxPlayerTbl[kMusicSlot].player, 0);
    for (i32 step = 1; step < 8; step++) {
        Bgm_FadeOutStep();
        EXPECT_EQ(ADXT_GetOutVol(gAdxPlayerTbl[kMusicSlot].player), -120 * step);
    }
    Bgm_FadeOutStep();
    Bgm_FadeOutStep();
    EXPECT_EQ(ADXT_GetOutVol(gAdxPlayerTbl[kMusicSlot].player), -960);
}

TEST_F(Stream, FindsACharactersLinesInTheChosenLanguage)
{
    EXPECT_EQ(Voice_CharaFile(3, 7), 69109);
    gSaveData->optFlags = 1;
    EXPECT_EQ(Voice_CharaFile(3, 7), 94109);
}

} // namespace
