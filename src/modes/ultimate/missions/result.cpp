#include "modes/ultimate/missions/result.h"

#include "menus/clips.h"
#include "menus/voice.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/missions/select.h"
#include "sound/sound.h"
#include "sys/gfx/sprite.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/progress.h"
#include "sys/screen/color_fade.h"

#include <algorithm>

Ref<MisResultWork> gMisResult;

namespace {

constexpr i32 kConvertStep = 64;

// In the save's flags of the ultimate modes.
constexpr u32 kSurvivalOpen = 0x01, kMissionsDone = 0x04;

constexpr i32 kFrontEndSounds = 2, kItemSound = 6, kOpenedSound = 7;

constexpr u32 kClearAnimationEnds = 1 << 1, kPartShown = 1 << 3; // signals of the animation

constexpr ResultLayout kLayout = {
    .kind = kScoreMission,
    .animation = 1,
    .background = 5,
    .icon = 1,
    .menuPage = 30,
    .pictures = kResultPictures,
    .pictureCount = kResultTextures,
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
    switch (work->clearedCount) {
    case 30:
        work->milestone = kThirtyCleared;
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

void saveVictory()
{
    ResultScreen *result = &gMisResult->result;
    result->newRecord = UbScore_SaveMissionBest(gMisResult->mission, result->sum, &result->sheet);
    reachMilestone();
}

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
        Snd_PlaySe(kFrontEndSounds, gMisResult->milestone == kThirtyCleared ? kOpenedSound : kItemSound);
    }
}

void leaveClearAnimation(i32 *result)
{
    if (!(gPad[0].gamePressed & kGameCross))
        return;
    ColorFade_StartOut(0, 0, 0, kScreenFade);
    Screen_PlaySound(kScreenConfirm);
    *result = 0;
}

// The fireworks stay inside their frame.
void MisResult_ClipScissorOn(void *)
{
    Sprite_SetScissor(132, 476, 90, 416);
}

void MisResult_ClipScissorOff(void *)
{
    Sprite_SetScissor(0, 511, 0, 447);
}

void attachLine(const char *name, i32 line, TextBox *box)
{
    const FlashClipRef clip = Clip_Find(player(), nullptr, name);
    TextBox_AttachLine(player(), &clip, 0, 0, line, box);
}

void drawMilestone()
{
    constexpr i32 kTexts = 15, kSurvivalText = 19;
    attachLine("mc_text_kari0", kTexts + gMisResult->milestone, &gMisResult->milestoneText);
    if (gMisResult->milestone != kThirtyCleared)
        return;
    Clip_Show(player(), nullptr, "mc_item_get_text", false);
    Clip_Show(player(), nullptr, "mc_item_plate00", false);
    attachLine("mc_text_kari1", kSurvivalText, &gMisResult->survivalText);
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
    TextBox_SetMaxWidth(&result->titleBox, kTitleWidth);
    TextBox_SetLineOffsets(&result->titleBox, 0, -10, 0, 0, 0);
    for (TextBox *box : {&work->milestoneText, &work->survivalText}) {
        TextBox_Init(box, result->texts, 0);
        TextBox_SetUnk50(box, 1);
    }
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
    const u32 triggers = player()->triggers;
    if (opens && result->outcome == kUbWon)
        result->screen.talk.step = gMisResult->milestone == kAllCleared ? kSayWonAllMissions : kSayWon;
    else if (opens)
        result->screen.talk.step = kSayNotWon;
    if (triggers & kPartShown && result->phase == kResultReward)
        Snd_PlaySe(kFrontEndSounds, kItemSound);
    if (result->phase != MisResultWork::kClearAnimation)
        return;
    if (triggers & kPartShown) {
        Clip_Goto(player(), nullptr, "mc_clear_anime", "fl_start");
        Clip_Goto(player(), nullptr, "mc_hanabi", "fl_start");
    }
    if (triggers & kClearAnimationEnds) {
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
    ResultScreen *result = &gMisResult->result;
    ResultScreen_Prepare(result);
    ResultScreen_SetTitle(result, kMissionTitles + gMisResult->mission);
    if (gMisResult->milestone)
        drawMilestone();
    const FlashClipRef fireworks = Clip_Find(player(), nullptr, "mc_hanabi");
    Flash_ClipSetCallbackA(player(), &fireworks, MisResult_ClipScissorOn, nullptr);
    Flash_ClipSetCallbackB(player(), &fireworks, MisResult_ClipScissorOff, nullptr);
    ResultScreen_Draw(result);
}

void MisResult_Input(i32 *result)
{
    ResultScreen *screen = &gMisResult->result;
    i32 *talk = &screen->screen.talk.step;
    switch (ResultScreen_Input(screen, kConvertStep)) {
    case kResultRankShown:
        *talk = ResultScreen_PickComment(screen);
        break;
    case kResultConversionBegins:
        *talk = kSayConverted;
        break;
    case kResultConverted:
        afterConversion();
        break;
    case kResultOwnTurn:
        leaveClearAnimation(result);
        break;
    default:
        break;
    }
}

i32 MisResult_MarkCleared(i32 mission, i32 *count)
{
    CourseRecord &record = gSaveData->missions[mission];
    const bool isNew = !record.cleared;
    record.cleared = 1;
    *count =
        static_cast<i32>(std::ranges::count_if(gSaveData->missions, [](const CourseRecord &r) { return r.cleared; }));
    if (isNew && *count == kMissions)
        gSaveData->ubFlags |= kMissionsDone;
    return isNew;
}
