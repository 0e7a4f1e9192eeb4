// What is spoken of a screen, tick by tick.
#include "audio/netplay.h"
#include "battle/result.h"
#include "battle/tag/result.h"
#include "battle/tag/state.h"
#include "cameras/demo_camera.h"
#include "hud/menu/pause_menu.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "modes/ultimate/missions/result.h"
#include "speech/narration/narration.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "tests/hud/hud_scene.h"
#include "tests/run/program.h"
#include "tests/speech/heard.h"
#include "ui/accessibility.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

// The log comes first: the scene's first vertical blank starts speech.
class SpokenBattle : protected SpeechLog, public HudScene {
protected:
    // Speech works from the state as it stands at the tick, so a test sets the state first; what
    // the log holds after that tick is the result.
    std::string tick()
    {
        PortA11y_GameTick();
        return hear();
    }
};

// It stays until the next one has begun, after a chapter that was given up also with a winner.
TEST_F(SpokenBattle, DoesNotBeginWithTheLastOnesOutcome)
{
    // An outcome that is already set at the first tick stands for the battle before.
    BattleResult_Set(BattleResult::kSide1Won, 0);
    EXPECT_THAT(tick(), Not(HasSubstr("wins")));
    BattleResult_Clear();
    // This tick runs with no outcome set, so the win that follows is a change within the battle
    // and has to be spoken.
    tick();
    BattleResult_Set(BattleResult::kSide0Won, BattleResult::kKo);
    // The whole text is compared, so nothing else may be spoken in this tick. Side 0 is spoken as
    // player 1.
    EXPECT_EQ(tick(), "Player 1 wins\n");
}

TEST_F(SpokenBattle, NobodyWinsWhenItIsLeft)
{
    // The battle is ticked once without an outcome, so the silence below is due to kAborted and
    // not to an outcome that was there from the start.
    tick();
    BattleResult_Set(BattleResult::kAborted, BattleResult::kSide1Given);
    BattleResult_Finish();
    EXPECT_THAT(tick(), Not(HasSubstr("wins")));
}

TEST_F(SpokenBattle, EndsWithTheNameOfWhoHasWonAlone)
{
    // Actors count from 0 but are spoken from 1 with two digits: actor 2 becomes "CPU 03".
    sTagLocal = sTagFreeForAll = 1;
    TagBattle_SetWinningActor(2);
    gCommonRes->battleMenu = static_cast<u8 *>(File_LoadSync(6, nullptr));
    PauseMenu_Init();
    DemoCam_Init();
    TagBattle_ResultBegin();
    // The result is updated before speech in each round, so a tick speaks of that round's state.
    // The log is read only after all 20 rounds, which leaves open in which of them the lines come.
    for (i32 i = 0; i < 20; i++) {
        TagBattle_ResultUpdate();
        PortA11y_GameTick();
    }
    EXPECT_THAT(hear(), HasSubstr("CPU 03 wins\n+ Rematch, 1 of 3\n"));
}

class SpokenTexts : protected SpeechLog, public testing::Test {
protected:
    SpokenTexts()
    {
        // The last argument overwrites a value from outside, and this has to happen before
        // Game_Init for the game to start with it.
        setenv("KLW_GS", "none", 1);
        Game_Init();
        // Both corners belong to the picture, so 511 and 447 give 512 by 448 pixels. The places in
        // the tests below are chosen against these bounds.
        Font_SetClip(0, 0, 511, 447);
        gProgress->step = kStepOpening; // a screen without a narrator
        PortA11y_GameTick();
    }
};

TEST_F(SpokenTexts, AreOnlyThoseInThePicture)
{
    // Three of the texts lie wholly outside the clip: one ends above row 0, one begins at 520,
    // beyond column 511, and one ends left of column 0. The last begins at -20 but is long enough
    // to reach into the picture, so it counts as shown.
    static constexpr char16_t kShown[] = u"Shown", kAbove[] = u"Above", kRight[] = u"Right", kLeft[] = u"Left",
                              kBeginsLeft[] = u"Begins left of it";
    for (i32 i = 0; i < 30; i++) {
        Font_PrintAt(256, 100, kShown);
        Font_PrintAt(256, -93, kAbove);
        Font_PrintAt(520, 100, kRight);
        Font_PrintAt(-200, 100, kLeft);
        Font_PrintAt(-20, 200, kBeginsLeft);
        Font_FlushAll();
        PortA11y_GameTick();
    }
    // Texts that come in the same picture are joined into one line with a full stop between them.
    EXPECT_THAT(hear(), HasSubstr("Shown. Begins left of it\n"));
}

TEST_F(SpokenTexts, OfOnePictureDontCutEachOtherShort)
{
    static constexpr char16_t kStory[] = u"The Hat", kChapter[] = u"The Wind Has It";
    for (i32 i = 0; i < 30; i++) {
        Font_PrintAt(256, 100, kStory);
        // The chapter comes one picture after the story. They are therefore spoken as two lines,
        // not joined into one as texts are that begin together.
        if (i > 0)
            Font_PrintAt(256, 200, kChapter);
        Font_FlushAll();
        PortA11y_GameTick();
    }
    // The plus marks a line that waits for the one before it instead of cutting it off.
    EXPECT_THAT(hear(), HasSubstr("The Hat\n+ The Wind Has It\n"));
}

TEST_F(SpokenTexts, DontCutThePointsOfABattleShort)
{
    static constexpr char16_t kBonus[] = u"Nothing in the Bag";
    // Only the work and its phase are set up, with no mission played, so the points are spoken as
    // 0.
    gMisResult = Heap_New<MisResultWork>();
    gMisResult->result.phase = kResultBrowsing;
    for (i32 i = 0; i < 30; i++) {
        Font_PrintAt(256, 100, kBonus);
        Font_FlushAll();
        PortA11y_GameTick();
    }
    EXPECT_THAT(hear(), HasSubstr("+ 0 points. X to go on\n+ Nothing in the Bag\n"));
}

// The sample's voices are only tones.
TEST_F(SpokenTexts, AreLeftToVoicesThatHaveWords)
{
    // Eight units just hold "Silence", seven letters and the terminator; a longer word would not
    // compile.
    static constexpr char16_t kLines[][8] = {u"Tones", u"Silence", u"Words"};
    const std::string sample = std::string(kSampleData) + "/zuq4us2/32219.bin";
    // Without the sample the first round would prove nothing about tones, so the test stops here.
    ASSERT_TRUE(std::filesystem::exists(sample));
    // The order matches kLines: tones, then a file of no bytes, then 64 bytes that are neither
    // empty nor the sample's. Only the last one counts as a voice with words, which keeps its text
    // from being spoken.
    const std::string clips[] = {sample, folder.write("zuq4us2/00000.bin", ""),
                                 folder.write("zuq4us2/00001.bin", std::string(64, ' '))};
    for (i32 clip = 0; clip < 3; clip++) {
        PortA11y_StreamStart(clips[clip].c_str());
        for (i32 i = 0; i < 30; i++) {
            Font_PrintAt(256, 100, kLines[clip]);
            Font_FlushAll();
            PortA11y_GameTick();
        }
    }
    const std::string said = hear();
    EXPECT_THAT(said, HasSubstr("Tones\n"));
    EXPECT_THAT(said, HasSubstr("Silence\n"));
    EXPECT_THAT(said, Not(HasSubstr("Words\n")));
}

// A desktop's screen reader can be switched off while the game runs.
TEST(GameVoices, AreQuietOnlyWhileSomebodyReads)
{
    setenv("KLW_GS", "none", 1);
    Game_Init();
    // Narration is started and asks for menu voices at 50, but nobody reads. The expected -1 shows
    // that the 50 is not applied to any player.
    gNarration.isStarted = true;
    gNarration.menuVoices = 50;
    for (i32 player = 0; player < kAdxPlayers; player++)
        EXPECT_EQ(PortA11y_VoicePercent(player), -1) << player;
}

} // namespace
