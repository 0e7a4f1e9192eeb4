/*
 * Shows the result of a Sim battle and settles how the run goes on. SimResult_Run builds
 * gSimResult, hands four callbacks to UbScreen_Run and frees everything after. The shared
 * ResultScreen does the counting, and SimResult_Input answers its signals: a remark on the rank,
 * then the choice of a phase, then the pad for that phase. The phase is set before its panel
 * shows, because showPart picks the panel by it when the animation raises kResultPartShown.
 */
#include "modes/sim/result.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "modes/save/save_data.h"
#include "modes/sim/day.h"
#include "modes/ultimate/screens.h"
#include "sound/stream.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <initializer_list>

Ref<SimResultWork> gSimResult;

namespace {

constexpr i32 kConvertStep = 63;
constexpr i32 kSpecialCharacter = 102; // the guide has lines of his own for him

constexpr ResultLayout kLayout = {
    .kind = kScoreSim,
    .animation = 3,
    .background = 6,
    .icon = 0,
    .menuPage = kPageSimResult,
    .pictures = kResultPictures,
    .pictureCount = kResultTextures,
};

constexpr i32 kFadeAway = 14; // after the guide's good wishes
// The first number is what say() puts into talk.step, the second the line spoken. Steps 12 and 13
// lead on to kFadeAway, which speaks nothing and lets SimResult_UpdateTalk close the screen.
constexpr UbTalkStep kLines[] = {
    {1, 31, 0},          {2, 32, 0},
    {3, 33, 0},          {4, 34, 0},
    {5, 35, 0},          {6, 36, 0},
    {7, 37, 0},          {8, 38, 0},
    {9, 39, 0},          {10, 40, 0},
    {11, 41, 0},         {12, 42, kFadeAway},
    {13, 43, kFadeAway}, {kFadeAway, UbTalk::kNoLine, 0},
    {15, 44, 0},         {16, 45, 0},
    {17, 46, 0},         {18, 47, 0},
    {19, 48, 0},         {20, 49, 0},
    {21, 50, 0},         {},
};

ResultScreen *shared()
{
    return &gSimResult->result;
}

FlashPlayer *player()
{
    return &shared()->screen.player;
}

void jump(const char *label)
{
    Flash_GotoLabel(player(), label, 1);
}

// One of some lines in a row, or the special character's own.
void say(i32 first, i32 count, i32 special = 0)
{
    // A special of 0 means that he has no line of his own here, so he gets one of the row like the
    // others.
    const bool isSpecial = special && gProgress->teams[0][0].fighter == kSpecialCharacter;
    // With first 2 and count 2 this gives step 2 or 3.
    shared()->screen.talk.step = isSpecial ? special : first + static_cast<i32>(Rand_Range(static_cast<u32>(count)));
}

void commentRank()
{
    constexpr i32 kBestRank = 4;
    if (shared()->outcome != kUbWon)
        say(5, 2, 7);
    else if (shared()->sheet.rank == kBestRank)
        say(1, 1);
    else
        say(2, 2, 4);
}

// The outcome is tested first, so a battle that was not won ends the run even on the last day.
// Game over gets no new line from the guide.
void decideWhatComes()
{
    ResultScreen *result = shared();
    if (result->outcome != kUbWon) {
        result->phase = kSimGameOver;
    } else if (gSimResult->completed) {
        result->phase = kSimCompleted;
        say(17, 2, 19);
    } else {
        result->phase = kSimContinue;
        say(8, 3, 11);
    }
}

void moveCursor(i32 cursor)
{
    if (cursor == gSimResult->cursor)
        return;
    // SimResult_YesNoGoto finds its clip by the cursor, so the old answer has to be switched off
    // before the cursor changes and the new one lit after it.
    SimResult_YesNoGoto("fl_off_start");
    gSimResult->cursor = cursor;
    SimResult_YesNoGoto("fl_on_start");
    Screen_PlaySound(kScreenMove);
}

void answer(i32 *over)
{
    const PadState &pad = gPad[0];
    if (pad.gameRepeat & kGameUp)
        moveCursor(0);
    else if (pad.gameRepeat & kGameDown)
        moveCursor(1);
    if (!Screen_IsConfirmed())
        return;
    // No leaves *over alone and moves on to kSimStopped; yes writes 0 and says step 12 or 13,
    // whose end fades the screen out.
    if (gSimResult->cursor) {
        jump("fl_zokkou_out");
        shared()->phase = kSimStopped;
        return say(15, 2);
    }
    *over = 0;
    // Assigned, not added: SimResult_Init started the total from this same field, so adding would
    // count the earlier points twice.
    gProgress->sim.simScore = shared()->sheet.total;
    say(12, 2);
}

void convert(const char *label)
{
    constexpr i32 kPlateFrames = 60;
    jump(label);
    shared()->phase = kResultConversion;
    shared()->conversion = 0;
    shared()->screen.countdown = kPlateFrames;
}

// The question reads up and down as well, so it has its own handler. The other phases wait for a
// confirmation: game over leaves at once, while a stopped or completed run goes through the
// conversion first.
void useOwnPhase(i32 *over)
{
    const i32 phase = shared()->phase;
    if (phase == kSimContinue)
        return answer(over);
    if (!Screen_IsConfirmed())
        return;
    if (phase != kSimGameOver)
        return convert(phase == kSimStopped ? "fl_syugyo_out" : "fl_gameclear_out");
    jump("fl_gameover_out");
    ResultScreen_Leave(shared());
}

void showPart()
{
    switch (shared()->phase) {
    case kSimGameOver:
        // A lost run keeps no points, so the total is cleared as the panel comes in.
        shared()->sheet.total = 0;
        return jump("fl_gameover_in");
    case kSimContinue:
        jump("fl_zokkou_in");
        return SimResult_YesNoGoto("fl_on_start");
    case kSimStopped:
        return jump("fl_syugyo_in");
    case kSimCompleted:
        return jump("fl_gameclear_in");
    case kResultReward:
        return say(20, 1, 21);
    default:
        return;
    }
}

void giveReward()
{
    // The flag in the save data makes this a reward for the first completion alone. It reads
    // completed, so SimResult_Init has to set that before the call.
    if (!gSimResult->completed || gSaveData->simFlag)
        return;
    gSaveData->simFlag = 1;
    ResultScreen_AddReward(shared(), kRewardSim);
}

void showTexts()
{
    constexpr i32 kMode = 15;
    const i32 title = shared()->outcome == kUbWon ? kUbTextWon : kUbTextNotWon;
    ResultScreen_SetTitle(shared(), title);
    Clip_SetLine(player(), nullptr, "mc_day_text_kari", title, &gSimResult->dayBox);
    Clip_SetLine(player(), nullptr, "mc_sim_text_kari", kMode, &gSimResult->modeBox);
    Clip_SetText(player(), "mc_yes_no_text02", "mc_yes_no_text", {0, 32, 256, 32});
    Clip_SetCell(player(), nullptr, "mc_clear_text01", {0, 64, 512, 64});
    Clip_SetCell(player(), nullptr, "mc_clear_text02", {0, 128, 512, 64});
}

} // namespace

i32 SimResult_Run(i32 member)
{
    SimResult_Init(member);
    const i32 over =
        UbScreen_Run(&shared()->screen, {SimResult_Update, SimResult_UpdateTalk, SimResult_Draw, SimResult_Input});
    SimResult_Term();
    return over;
}

void SimResult_Init(i32 member)
{
    gSimResult = Heap_New<SimResultWork>();
    ResultScreen_Init(shared(), member, &kLayout);
    // The boxes take the texts that belong to the result screen, so they come after
    // ResultScreen_Init.
    for (TextBox *box : {&gSimResult->dayBox, &gSimResult->modeBox})
        TextBox_Init(box, shared()->texts, 0);
    gSimResult->completed = gProgress->sim.simDay >= kSimLastDay;
    giveReward();
    shared()->sheet.total = gProgress->sim.simScore;
    Bgm_Play(SimDay_GetBgm());
}

void SimResult_Term()
{
    // The result screen lies inside gSimResult, so it is taken down before the memory goes.
    ResultScreen_Term(shared());
    Heap_Free(gSimResult);
    gSimResult = nullptr;
}

void SimResult_Update()
{
    ResultScreen_Update(shared());
    if (player()->triggers & kResultPartShown)
        showPart();
}

void SimResult_UpdateTalk()
{
    UbTalk *talk = &shared()->screen.talk;
    // UbTalk_Update may move the step on, so it is noted beforehand. The fade starts in the one
    // call in which step 14 turns into 0.
    const bool leaves = talk->step == kFadeAway;
    UbTalk_Update(talk, kLines, shared()->screen.lipTable);
    if (leaves && !talk->step)
        Screen_FadeOut();
}

void SimResult_Input(i32 *over)
{
    constexpr i32 kSoundItem = 6;
    ResultScreen *result = shared();
    switch (ResultScreen_Input(result, kConvertStep)) {
    case kResultRankShown:
        return commentRank();
    case kResultBrowsed:
        return decideWhatComes();
    // convert() is called only for a stopped or completed run, so a run that goes on enters no
    // record yet.
    case kResultConversionBegins:
        return UbScore_AddRanking(result->sheet.total, gProgress->teams[0][0].fighter, gSimResult->completed);
    case kResultConverted:
        Screen_PlaySound(kScreenConfirm);
        if (ResultScreen_GoOn(result))
            Screen_PlayEffect(kSoundItem);
        return;
    case kResultOwnTurn:
        return useOwnPhase(over);
    default:
        return;
    }
}

void SimResult_Draw()
{
    // The texts are set between the two calls, so that they are in place when the screen is drawn.
    ResultScreen_Prepare(shared());
    showTexts();
    ResultScreen_Draw(shared());
}

void SimResult_YesNoGoto(const char *label)
{
    // The clips count from 1: cursor 0 is mc_yes_no_text01, cursor 1 is mc_yes_no_text02.
    Clip_Goto(player(), nullptr, Clip_Number("mc_yes_no_text%02d", gSimResult->cursor + 1).text, label);
}
