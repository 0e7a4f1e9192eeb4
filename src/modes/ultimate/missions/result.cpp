/*
 * Shows the result of a mission and records a victory. MisResult_Init works out which mission was
 * fought and, if it was won, updates the save data at once, before anything is drawn; a milestone
 * reached by this is kept in the work. The shared ResultScreen runs the common phases, and
 * MisResult_Input reacts to what it reports. After the score's conversion, the milestone decides
 * between leaving, showing a reward, and playing the clear animation before that reward.
 */
#include "modes/ultimate/missions/result.h"

#include "battle/result.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/voice.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/missions/select.h"
#include "sys/heap.h"

#include <algorithm>

Ref<MisResultWork> gMisResult;

namespace {

constexpr i32 kConvertStep = 64;

constexpr i32 kItemSound = 6, kOpenedSound = 7;

constexpr ResultLayout kLayout = {
    .kind = kScoreMission,
    .animation = 1,
    .background = 5,
    .icon = 1,
    .menuPage = kPageMissionResult,
    .pictures = kResultPictures,
    .pictureCount = kResultTextures,
    .bonusesLeave = true,
};

FlashPlayer *player()
{
    return &gMisResult->result.screen.player;
}

// Clearing a mission again reaches nothing.
void reachMilestone()
{
    MisResultWork *work = gMisResult;
    if (!MisResult_MarkCleared(work->mission, &work->clearedCount))
        return;
    // Exact counts are enough, since a newly cleared mission raises the count by one: the step
    // from 29 to 30 is seen once, and later replays have returned above.
    switch (work->clearedCount) {
    case 30:
        work->milestone = kThirtyCleared;
        // UbMenu_Init reads this flag to open the survival entry. The mode itself is what is
        // gained here, so no reward is added.
        gSaveData->ubFlags |= kSurvivalOpen;
        break;
    case 50:
        work->milestone = kFiftyCleared;
        ResultScreen_AddReward(&work->result, kRewardMissions50);
        break;
    case kMissions:
        work->milestone = kAllCleared;
        ResultScreen_AddReward(&work->result, kRewardMissions100);
        break;
    default:
        break;
    }
}

// Needs `mission` and the screen's outcome and sum, so MisResult_Init calls it last. A foundItem
// of 0 means no ball; the others count from 1, so ball 1 sets bit 0 and ball 7 sets bit 6.
void saveVictory()
{
    ResultScreen *result = &gMisResult->result;
    result->newRecord = UbScore_SaveMissionBest(gMisResult->mission, result->sum, &result->sheet);
    reachMilestone();
    // Scripted missions hide balls as the story does.
    if (const i32 ball = BattleResult_GetPtr()->foundItem)
        gSaveData->ballFlags |= 1u << (ball - 1);
}

// Without a milestone the screen is left. After 30 or 50 missions the reward phase follows
// directly, with its sound. After the last mission the clear animation comes first, and
// MisResult_Update goes on to the reward when that is over.
void afterConversion()
{
    ResultScreen *result = &gMisResult->result;
    switch (gMisResult->milestone) {
    case kNoMilestone:
        return ResultScreen_Leave(result);
    case kAllCleared:
        result->phase = MisResultWork::kClearAnimation;
        return;
    default:
        result->phase = kResultReward;
        Screen_PlayEffect(gMisResult->milestone == kThirtyCleared ? kOpenedSound : kItemSound);
    }
}

// Ends the screen from the clear animation, when the player confirms before it has moved on to the
// reward.
void leaveClearAnimation(i32 *result)
{
    if (!Screen_IsConfirmed())
        return;
    Screen_FadeOut();
    *result = 0;
}

void drawMilestone()
{
    constexpr i32 kTexts = 15, kSurvivalText = 19;
    // Milestones 1 to 3 use texts 16 to 18. Milestone 0 has none, so MisResult_Draw doesn't call
    // this then.
    Clip_SetLine(player(), nullptr, "mc_text_kari0", kTexts + gMisResult->milestone, &gMisResult->milestoneText);
    if (gMisResult->milestone != kThirtyCleared)
        return;
    // Thirty missions open survival and bring no item, so the item's clips are hidden and a second
    // text takes their place.
    Clip_Show(player(), nullptr, "mc_item_get_text", false);
    Clip_Show(player(), nullptr, "mc_item_plate00", false);
    Clip_SetLine(player(), nullptr, "mc_text_kari1", kSurvivalText, &gMisResult->survivalText);
}

} // namespace

i32 MisResult_Run(i32 member)
{
    MisResult_Init(member);
    const i32 result = UbScreen_Run(&gMisResult->result.screen,
                                    {MisResult_Update, MisResult_UpdateVoice, MisResult_Draw, MisResult_Input});
    MisResult_Term();
    return result;
}

void MisResult_Init(i32 member)
{
    constexpr i32 kTitleWidth = 235;
    gMisResult = Heap_New<MisResultWork>();
    MisResultWork *work = gMisResult;
    ResultScreen *result = &work->result;
    ResultScreen_Init(result, member, &kLayout);
    // The same width and offsets as the titles in the mission select.
    TextBox_SetMaxWidth(&result->titleBox, kTitleWidth);
    TextBox_SetLineOffsets(&result->titleBox, 0, -10, 0, 0, 0);
    for (TextBox *box : {&work->milestoneText, &work->survivalText}) {
        TextBox_Init(box, result->texts, 0);
        TextBox_SetAlign(box, 1);
    }
    // The reverse of what MisSel_Input stored: page 3 and position 2 give mission 17, counted from
    // 0.
    work->mission = gProgress->ub.missionPage * kMissionsOnPage + gProgress->subMenuPosition;
    if (result->outcome == kUbWon)
        saveVictory();
}

void MisResult_Term()
{
    ResultScreen_Term(&gMisResult->result);
    Heap_Free(gMisResult);
    gMisResult = nullptr;
}

void MisResult_Update()
{
    ResultScreen *result = &gMisResult->result;
    const bool opens = ResultScreen_Update(result);
    // Read after ResultScreen_Update, so that the triggers checked below belong to this frame.
    const u32 triggers = player()->triggers;
    if (opens && result->outcome == kUbWon)
        result->screen.talk.step = gMisResult->milestone == kAllCleared ? kSayWonAllMissions : kSayWon;
    else if (opens)
        result->screen.talk.step = kSayNotWon;
    // Checked before the phase can change below, so the frame that enters the reward phase doesn't
    // play the sound here.
    if (triggers & kResultPartShown && result->phase == kResultReward)
        Screen_PlayEffect(kItemSound);
    if (result->phase != MisResultWork::kClearAnimation)
        return;
    // The first trigger starts the animation and the fireworks. The second jumps to the item's
    // label and hands over to the reward phase, after which this part is no longer reached.
    if (triggers & kResultPartShown) {
        Clip_Goto(player(), nullptr, "mc_clear_anime", "fl_start");
        Clip_Goto(player(), nullptr, "mc_hanabi", "fl_start");
    }
    if (triggers & kResultSpecial) {
        Flash_GotoLabel(player(), "fl_itemget_in", 1);
        result->phase = kResultReward;
    }
}

void MisResult_UpdateVoice()
{
    UbScreen *screen = &gMisResult->result.screen;
    if (UbTalk_Update(&screen->talk, kResultTalk, screen->lipTable))
        Voice_StopWithLip();
}

void MisResult_Draw()
{
    static constexpr ClipWindow kFrame = {132, 476, 90, 416}; // of the fireworks
    ResultScreen *result = &gMisResult->result;
    ResultScreen_Prepare(result);
    ResultScreen_SetTitle(result, kUbTextMissions + gMisResult->mission);
    if (gMisResult->milestone)
        drawMilestone();
    // The fireworks' clip is looked up and given its window in every frame, before
    // ResultScreen_Draw draws the player.
    const FlashClipRef fireworks = Clip_Find(player(), nullptr, "mc_hanabi");
    Clip_SetWindow(player(), &fireworks, &kFrame);
    ResultScreen_Draw(result);
}

void MisResult_Input(i32 *result)
{
    ResultScreen *screen = &gMisResult->result;
    i32 *talk = &screen->screen.talk.step;
    // The cases set the next talk step, which MisResult_UpdateVoice plays, or move the phase on.
    // kResultOwnTurn hands the input over to this screen's own phase.
    switch (ResultScreen_Input(screen, kConvertStep)) {
    case kResultRankShown:
        *talk = ResultScreen_PickComment(screen);
        break;
    case kResultConversionBegins:
        *talk = kSayConverted;
        break;
    case kResultConverted:
        Screen_PlaySound(kScreenConfirm);
        afterConversion();
        break;
    case kResultOwnTurn:
        leaveClearAnimation(result);
        break;
    default:
        break;
    }
}

// Marks first and counts afterwards, so the count includes this mission: with 29 others cleared it
// is 30. The count is filled in for a repeated mission, too. `mission` must be a valid index into
// the saved records.
i32 MisResult_MarkCleared(i32 mission, i32 *count)
{
    CourseRecord &record = gSaveData->missions[mission];
    const bool isNew = !record.cleared;
    record.cleared = 1;
    *count =
        static_cast<i32>(std::ranges::count_if(gSaveData->missions, [](const CourseRecord &r) { return r.cleared; }));
    // Raised by the clear that completes the set, not by later replays.
    if (isNew && *count == kMissions)
        gSaveData->ubFlags |= kMissionsDone;
    return isNew;
}
