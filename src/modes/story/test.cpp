/*
 * Plays parts of the story without a player and prints what it finds. Environment variables choose
 * the test; without its variable, an entry point returns at once and changes nothing. Story_Audit
 * goes through the sagas by itself and exits. The scenario test spans a battle: Story_PlayScenario
 * sets the chapter up, and StoryResult_ReportTest ends the program on the result screen. The saga
 * select and chapter menu tests come in pairs, where the Prepare function opens the save data and
 * the Play function then acts inside the running screen.
 */
#include "modes/story/test.h"

#include "audio/adx.h"
#include "battle/result.h"
#include "battle/setup.h"
#include "core/environment.h"
#include "core/start/exit.h"
#include "main/progress.h"
#include "menus/voice.h"
#include "modes/story/chapter_menu.h"
#include "modes/story/outro.h"
#include "modes/story/saga_select.h"
#include "modes/story/story.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "sys/pads/pad.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

constexpr i32 kFailed = 3;
constexpr i32 kSagaOfOrderTest = 4;
// Sixteen bits, as many as the longest saga has chapters.
constexpr u32 kAllChapters = 0xFFFF;

i32 sFrame; // of the screen under test

// The callers read the result as a peak: below 0 is a failure and 0 is silence, which a voice may
// have but music may not.
i32 probe(AdxSlot slot, i32 file)
{
    const DiscPlace place = File_GetPlace(file);
    return Port_AdxStoryProbe(slot, place.partition, place.index);
}

struct Audit {
    // A silent voice is counted in voices as well as in silentVoices.
    i32 failures, images, voices, silentVoices;
    bool isMet[kChapters];
};

void check(Audit *audit, bool isGood)
{
    audit->failures += !isGood;
}

bool waitForPicture()
{
    constexpr i32 kLongest = 40;
    // Gives up after 40 frames, so a picture that never arrives becomes a counted failure and
    // doesn't hang the audit. Each turn does the menu's loading step itself, as the menu's own
    // loop isn't running.
    for (i32 frame = 0; frame < kLongest && gModeMenu->pictureStep != kPictureRests; frame++) {
        Screen_BeginFrame();
        ModeMenu_UpdateImage();
        Screen_EndFrame();
    }
    return gModeMenu->pictureStep == kPictureRests && gModeMenu->textures[9];
}

void auditChapter(Audit *audit, i32 saga, i32 place)
{
    const i32 chapter = gModeMenu->list[place], script = ModeMenu_GetLine(saga, chapter);
    // exchange returns the old mark, so a script that two chapters share fails at the second one.
    // With 48 chapters for 48 scripts, no failure here means that each script is met exactly once.
    check(audit, script < kChapters && !std::exchange(audit->isMet[std::min(script, kChapters - 1)], true));
    gModeMenu->cursor = place;
    ModeMenu_ChangeImage();
    const bool hasPicture = waitForPicture();
    check(audit, hasPicture);
    audit->images += hasPicture;

    const StorySaga &own = kStorySagas[saga];
    // Skips four lines before those of the chapters: saga 0, chapter 2 has 34103 + 19 + 4 + 2 =
    // 34128.
    const i32 voice = own.voices + own.chapterLines + 4 + chapter;
    Voice_PlayWithSubtitle(gModeMenu->lips, voice, 0);
    const i32 peak = probe(kVoiceSlot, voice);
    check(audit, peak >= 0);
    audit->voices += peak >= 0;
    audit->silentVoices += peak == 0;
    std::printf("story-chapter saga=%d episode=%d script=%d image=%d voice=%x peak=%d\n", saga, chapter, script,
                own.pictures + chapter, static_cast<u32>(voice), peak);
}

void auditSaga(Audit *audit, i32 saga)
{
    gProgress->story.saga = saga;
    gSaveData->sagas[saga].flags |= kSagaOpen;
    // Done before ModeMenu_Init, so that the menu starts with all the saga's chapters unlocked.
    gSaveData->sagas[saga].episodes[kUnlocked] = kAllChapters;
    ModeMenu_Init(2);
    check(audit, probe(kMusicSlot, kStorySagas[saga].music) > 0);
    for (i32 place = 0; place < kStorySagas[saga].chapters; place++)
        auditChapter(audit, saga, place);
    ModeMenu_Term();
    // The outro is only set up and torn down here, without a frame in between.
    HistOutro_Init(2);
    check(audit, probe(kMusicSlot, kStorySagas[saga].outroMusic) > 0);
    HistOutro_Term();
}

void checkOrder()
{
    constexpr i32 kOrder[] = {0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 1};
    // Lets the menu see the button for one call, then takes it away again, and returns where the
    // cursor went.
    const auto press = [](u32 button) {
        i32 result;
        gPad[0].gameRepeat = button;
        ModeMenu_Input(&result);
        gPad[0].gameRepeat = 0;
        return gModeMenu->cursor;
    };
    // The presses build on each other from left to right: down goes to 1, up returns to 0, and
    // left and right must leave it there. The first mismatch skips the rest.
    const bool isGood = std::ranges::equal(kOrder, gModeMenu->list) && press(kGameDown) == 1 && press(kGameUp) == 0 &&
                        press(kGameLeft) == 0 && press(kGameRight) == 0;
    std::printf("klx-story: chapter_order_and_vertical_input=%s\n", isGood ? "PASS" : "FAIL");
    std::fflush(stdout);
    if (!isGood)
        Port_Exit(kFailed);
}

} // namespace

i32 Story_PlayScenario()
{
    static bool isDone;
    const char *wanted = Port_GetTestEnv("KLX_STORY_SCENARIO_TEST");
    // Only the first call starts the battle. From the second on, Hist_Main gets 0 and goes its
    // normal way.
    if (!wanted || std::exchange(isDone, true))
        return 0;
    const i32 script = std::atoi(wanted);
    StoryProgress &story = gProgress->story;
    HistResult_SplitEpisode(script, &story.saga, &story.chapter);
    gProgress->previousStep = kStepChapterMenu;
    // With this step already set, Hist_Main begins with the result screen when it is next entered.
    gProgress->step = kStepChapterResult;
    BattleSetup_Clear();
    BattleSetup_SetScript(script);
    std::printf("story-scenario script=%d saga=%d episode=%d\n", script, story.saga, story.chapter);
    return 1;
}

void Story_Audit()
{
    if (!Port_GetEnv("KLX_STORY_AUDIT"))
        return;
    Audit audit = {};
    // Makes the audit independent of the voice option in the save data.
    gSaveData->optFlags &= ~SaveData::kSecondVoices;
    for (i32 saga = 0; saga < kSagas; saga++)
        auditSaga(&audit, saga);
    // Chapters, sagas and outros are printed as constants; the other numbers are counted.
    std::printf("story-audit failures=%d chapters=%d images=%d voice_files=%d original_silent_files=%d sagas=%d "
                "outros=%d\n",
                audit.failures, kChapters, audit.images, audit.voices, audit.silentVoices, kSagas, kSagas);
    Port_Exit(audit.failures ? kFailed : 0);
}

void SagaSelect_PrepareTest()
{
    const char *saga = Port_GetEnv("KLX_TEST_STORY_GUIDE");
    if (!saga)
        return;
    Save_UnlockAll(gSaveData);
    // A number beyond the last saga becomes 7, and text that is no number becomes 0.
    gProgress->story.saga = std::clamp(std::atoi(saga), 0, kSagas - 1);
    sFrame = 0;
}

i32 SagaSelect_PlayTest(i32 *result)
{
    constexpr i32 kTalkFrame = 120, kGuide = 6;
    if (!Port_GetEnv("KLX_TEST_STORY_GUIDE"))
        return 0;
    gHistSel->flags |= HistSelWork::kOpened;
    // The talk is set up at frame 120 exactly. The counter runs on past it, so this happens once,
    // while the return value keeps reporting a running test.
    if (++sFrame != kTalkFrame)
        return 1;
    const i32 saga = gProgress->story.saga;
    const char *step = Port_GetEnv("KLX_TEST_STORY_GUIDE_STEP");
    gHistSel->guide = kGuide;
    HistGuide_ClipGoto(gHistSel, kGuide, "fl_in");
    gHistSel->voiceSet = saga;
    Flash_GotoLabel(&gHistSel->player, "fl_scenario_ok", 1);
    // Each saga's talk takes kGuideTalkSteps steps, so saga 2 begins two such strides after the
    // first. The second variable overrides this with a step of its own.
    gHistSel->guideStep = step ? std::atoi(step) : kGuideFirstTalk + kGuideTalkSteps * saga;
    HistGuide_Update(gHistSel, result);
    return 1;
}

void ChapterMenu_PrepareTest()
{
    if (!Port_GetEnv("KLX_TEST_STORY_MENU"))
        return;
    gProgress->story.saga = kSagaOfOrderTest;
    gSaveData->sagas[kSagaOfOrderTest].flags |= kSagaOpen;
    gSaveData->sagas[kSagaOfOrderTest].episodes[kUnlocked] = kAllChapters;
}

void ChapterMenu_PlayTest()
{
    static bool isDone;
    // The mark is set last, so calls before the menu has opened don't use up the one check.
    if (Port_GetEnv("KLX_TEST_STORY_MENU") && gModeMenu->flags & ModeMenuWork::kOpened && !std::exchange(isDone, true))
        checkOrder();
}

void StoryResult_ReportTest()
{
    constexpr i32 kFrames = 120;
    if (!Port_GetTestEnv("KLX_STORY_SCENARIO_TEST"))
        return;
    const StoryProgress &story = gProgress->story;
    const u32 flags = BattleResult_GetFlags();
    const bool isLost = !(flags & BattleResult::kSide0Won);
    if (sFrame++ == 0)
        std::printf("story-result enter saga=%d episode=%d flags=%x\n", story.saga, story.chapter, flags);
    if (sFrame < kFrames)
        return;
    std::printf("story-result PASS saga=%d episode=%d lost=%d frames=%d\n", story.saga, story.chapter, isLost, kFrames);
    // A battle that was won counts as failed only if the loss test is asked for; otherwise either
    // outcome will do.
    Port_Exit(Port_GetTestEnv("KLX_STORY_LOSS_TEST") && !isLost ? kFailed : 0);
}
