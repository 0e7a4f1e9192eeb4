/*
 * Shows how a ladder battle or a course ended, on the shared ResultScreen that kLayout sets up. A
 * win is saved in UbResult_Init, before the loop runs; after that the steps show it and choose the
 * guide's lines through talk.step. The player's place on the ladder is not changed here: the
 * ladder screen does that when it opens again.
 */
#include "modes/ultimate/ladder/result.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/screens.h"
#include "sys/heap.h"

#include <algorithm>

Ref<UbResultWork> gUbResult;

namespace {

constexpr i32 kConvertStep = 64;
constexpr i32 kLadderIcon = 3, kCourseIcon = 4;

constexpr ResultLayout kLayout = {
    .kind = kScoreCourse,
    .animation = 1,
    .background = 5,
    .icon = kLadderIcon,
    .menuPage = kPageLadderResult,
    .pictures = kResultPictures,
    .pictureCount = kResultTextures,
};

// From the second place, which the save still has.
bool reachedFirstPlace()
{
    return gSaveData->ubRank == 1 && gProgress->ub.flags & kLadderUpwards;
}

void saveWin(ResultScreen *result)
{
    // For a course this is its index in the save's courses; on the ladder it is a place, and the
    // branch below does not use it.
    const i32 course = gProgress->ub.place;
    if (!gUbResult->isCourse) {
        if (reachedFirstPlace())
            ResultScreen_AddReward(result, kRewardLadder);
        return;
    }
    result->newRecord = UbScore_SaveLadderBest(course, result->sum, &result->sheet);
    if (UbResult_MarkCourseCleared(course))
        ResultScreen_AddReward(result, kRewardCourses);
}

i32 titleLine()
{
    if (gUbResult->result.outcome != kUbWon)
        return kUbTextNotWon;
    // kLadderUpwards can be left from an earlier ladder battle, so it tells of a rise only when
    // this is no course.
    return !gUbResult->isCourse && gProgress->ub.flags & kLadderUpwards ? kUbTextRankUp : kUbTextWon;
}

} // namespace

i32 UbResult_Run(i32 member)
{
    UbResult_Init(member);
    UbScreen_Run(&gUbResult->result.screen,
                 {UbResult_Update, UbResult_UpdateTalk, UbResult_Draw, [](i32 *) { UbResult_Input(); }});
    UbResult_Term();
    return 1;
}

void UbResult_Init(i32 member)
{
    gUbResult = Heap_New<UbResultWork>();
    // The position comes from the menu of the two discs: 0 is the ladder, 1 the courses.
    gUbResult->isCourse = gProgress->subMenuPosition;
    ResultScreen *result = &gUbResult->result;
    ResultScreen_Init(result, member, &kLayout);
    // Comes after ResultScreen_Init, which is given the ladder's icon in kLayout.
    if (gUbResult->isCourse)
        IconWin_SetIcon(kCourseIcon);
    if (result->outcome == kUbWon)
        saveWin(result);
}

void UbResult_Term()
{
    ResultScreen_Term(&gUbResult->result);
    Heap_Free(gUbResult);
    gUbResult = nullptr;
}

void UbResult_Update()
{
    constexpr i32 kGotItem = 6;
    ResultScreen *result = &gUbResult->result;
    if (ResultScreen_Update(result))
        result->screen.talk.step = result->outcome == kUbWon ? kSayWon : kSayNotWon;
    if (result->phase == kResultReward && result->screen.player.triggers & kResultPartShown)
        Screen_PlayEffect(kGotItem);
}

void UbResult_UpdateTalk()
{
    UbScreen *screen = &gUbResult->result.screen;
    UbTalk_Update(&screen->talk, kResultTalk, screen->lipTable);
}

void UbResult_Draw()
{
    ResultScreen *result = &gUbResult->result;
    ResultScreen_Prepare(result);
    ResultScreen_SetTitle(result, titleLine());
    ResultScreen_Draw(result);
}

void UbResult_Input()
{
    ResultScreen *result = &gUbResult->result;
    const bool rewarded = result->reward != ResultScreen::kNoReward;
    switch (ResultScreen_Input(result, kConvertStep)) {
    case kResultRankShown:
        // The line about a reward goes before a comment on the rank.
        result->screen.talk.step = rewarded ? i32(kSayReward) : ResultScreen_PickComment(result);
        break;
    case kResultConversionBegins:
        result->screen.talk.step = kSayConverted;
        break;
    case kResultConverted:
        Screen_PlaySound(kScreenConfirm);
        ResultScreen_GoOn(result);
        break;
    default:
        break;
    }
}

i32 UbResult_MarkCourseCleared(i32 course)
{
    // Marked before the test, so that the course just won counts. kCoursesRewarded in the save
    // then keeps a later replay from bringing the reward again.
    gSaveData->courses[course].cleared = 1;
    const bool all = std::ranges::all_of(gSaveData->courses, [](const CourseRecord &record) { return record.cleared; });
    if (!all || gSaveData->ubFlags & kCoursesRewarded)
        return 0;
    gSaveData->ubFlags |= kCoursesRewarded;
    return 1;
}
