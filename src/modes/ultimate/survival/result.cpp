/*
 * Shows the score of a survival run and enters it in the save. The shared ResultScreen does the
 * counting, the rank and the conversion; the code here picks the guide's lines to match and grants
 * the reward. The update and input callbacks only set the talk's step, and SurvResult_UpdateVoice
 * carries it on from there.
 */
#include "modes/ultimate/survival/result.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/ultimate/survival/select.h"
#include "sys/heap.h"

#include <iterator>

Ref<SurvResultWork> gSurvResult;

namespace {

constexpr i32 kConvertStep = 64;
constexpr i32 kItemSound = 6;

constexpr ScreenPicture kPictures[] = {
    {4, 0},  {4, 3},  {4, 28}, {4, 27}, {4, 31}, {4, 32}, {4, 36}, {4, 38}, {4, 37}, {4, 33}, {},
    {},      {4, 35}, {4, 34}, {4, 25}, {4, 19}, {4, 8},  {4, 29}, {4, 22}, {4, 7},  {},      {4, 18},
    {4, 26}, {4, 39}, {4, 20}, {4, 21}, {4, 30}, {4, 23}, {4, 6},  {4, 43}, {4, 16}, {4, 15}, {4, 17},
    {4, 13}, {4, 14}, {},      {4, 12}, {7, 0},  {7, 1},  {7, 3},  {4, 45}, {4, 46}, {4, 47},
};

constexpr ResultLayout kLayout = {
    .kind = kScoreSurvival,
    .animation = 2,
    .background = 5,
    .icon = 2,
    .menuPage = kPageSurvivalResult,
    .pictures = kPictures,
    .pictureCount = std::size(kPictures),
    .bonusesLeave = true,
};

// Reads the key, which holds the measured number of foes, and not the points given for it.
i32 countBeaten()
{
    constexpr i32 kBeatenLine = 3;
    return gSurvResult->result.sheet.fixed[kBeatenLine].key;
}

// The record comes first, so that it is kept even when no reward is due. The reward is given once
// per save: a first run with 12 beaten foes sets kTenBeaten and earns it, and a later run with 30
// only tries for the record.
void saveRun()
{
    constexpr i32 kRewarded = 10;
    ResultScreen *result = &gSurvResult->result;
    result->newRecord = UbScore_SaveSurvivalBest(gProgress->subMenuPosition, result->sum, &result->sheet);
    if (countBeaten() < kRewarded || gSaveData->ubFlags & kTenBeaten)
        return;
    gSaveData->ubFlags |= kTenBeaten;
    ResultScreen_AddReward(result, kRewardSurvival);
}

} // namespace

// Returns 1 whatever the player does, as both results lead back to the course select.
i32 SurvResult_Run(i32 member)
{
    SurvResult_Init(member);
    UbScreen_Run(&gSurvResult->result.screen,
                 {SurvResult_Update, SurvResult_UpdateVoice, SurvResult_Draw, SurvResult_Input});
    SurvResult_Term();
    return 1;
}

void SurvResult_Init(i32 member)
{
    gSurvResult = Heap_New<SurvResultWork>();
    ResultScreen_Init(&gSurvResult->result, member, &kLayout);
    // Needs the sum and the sheet that ResultScreen_Init has filled. Saving here puts the record
    // and the reward in gSaveData before the first frame, however the player then goes through the
    // screen.
    saveRun();
}

void SurvResult_Term()
{
    ResultScreen_Term(&gSurvResult->result);
    Heap_Free(gSurvResult);
    gSurvResult = nullptr;
}

void SurvResult_Update()
{
    ResultScreen *result = &gSurvResult->result;
    // Any outcome other than kUbWon gets the line for a run that was not won, just as the title
    // does.
    if (ResultScreen_Update(result))
        result->screen.talk.step = result->outcome == kUbWon ? kSayWon : kSayNotWon;
}

void SurvResult_UpdateVoice()
{
    UbScreen *screen = &gSurvResult->result.screen;
    UbTalk_Update(&screen->talk, kResultTalk, screen->lipTable);
}

void SurvResult_Draw()
{
    ResultScreen *result = &gSurvResult->result;
    ResultScreen_Prepare(result);
    ResultScreen_SetTitle(result, result->outcome == kUbWon ? kUbTextWon : kUbTextNotWon);
    ResultScreen_Draw(result);
}

void SurvResult_Input(i32 *)
{
    ResultScreen *result = &gSurvResult->result;
    i32 *talk = &result->screen.talk.step;
    switch (ResultScreen_Input(result, kConvertStep)) {
    // With all 50 foes beaten the guide has a line of its own; below that the comment is picked by
    // the shared screen.
    case kResultRankShown:
        *talk = countBeaten() >= kSurvivalFoes ? kSayAllBeaten : ResultScreen_PickComment(result);
        break;
    case kResultConversionBegins:
        *talk = kSayConverted;
        break;
    case kResultConverted:
        // The sound depends on whether ResultScreen_GoOn returns nonzero, so the call has to come
        // before either of them.
        if (ResultScreen_GoOn(result))
            Screen_PlayEffect(kItemSound);
        else
            Screen_PlaySound(kScreenConfirm);
        break;
    default:
        break;
    }
}
