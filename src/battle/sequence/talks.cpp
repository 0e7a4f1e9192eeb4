#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/result.h"
#include "battle/script/facade.h"
#include "battle/script/story.h"
#include "battle/sequence/states.h"
#include "cameras/demo_camera.h"
#include "console/console.h"
#include "hud/hud.h"
#include "hud/notices.h"
#include "objects/face.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sound/stream.h"
#include "stages/filters/cross_fade.h"
#include "sys/screen/fade.h"

constexpr Real kLongestTalk = 10.0_r;
constexpr i32 kGenericCharacter = 86; // speaks for members in the form that all share

void BtlSeq_CrossFade()
{
    ScrXfade_RequestCapture();
    ScrXfade_Start(1, 1.0_r);
}

void BtlSeq_Speak(i32 side, i32 character, i32 line)
{
    constexpr i32 kLipsByLine = 2;

    if (line < 0)
        return;
    Voice_PlayChara(side, character, line);
    BtlObj_SetSubState(BtlObj_Get(side), kLipsByLine, line);
}

// The end of the voice is counted, not heard: peers must agree on it.
bool BtlSeq_HasSpoken(BtlSeqWork *seq, i32 side)
{
    return BtlCtrl_IsPoseReached(side) && (Voice_IsStopped(side) || Ramp_Step(&seq->ramp));
}

void BtlSeq_EndTalk()
{
    for (i32 side = 0; side < 2; side++) {
        BtlObj_SetSubState(BtlObj_Get(side), 0, -1);
        Voice_Stop(side);
    }
}

void BtlSeq_SkipTalk(BtlSeqWork *seq)
{
    seq->skipped = 1;
}

// What a fighter says to an opponent, by the opponent's character.
struct TalkRow {
    static constexpr u8 kNone = 255;

    u8 intro;
    u8 opponentFirst;
    u8 win;
    u8 unused;
};

static const TalkRow *talkTable(i32 side)
{
    const BtlObj *object = BtlObj_Get(side);
    return object ? reinterpret_cast<const TalkRow *>(object->files.talks.get()) : nullptr;
}

static bool bothHaveTalks()
{
    return talkTable(0) && talkTable(1);
}

static TalkRow talkTo(i32 side, i32 opponent)
{
    constexpr i32 kRows = 260;
    constexpr TalkRow kSilent = {TalkRow::kNone, 0, TalkRow::kNone, 0};

    return static_cast<u32>(opponent) < kRows ? talkTable(side)[opponent] : kSilent;
}

static i32 introLine(i32 side, i32 opponent)
{
    constexpr i32 kFirstLine = 6;

    const TalkRow talk = talkTo(side, opponent);
    return talk.intro == TalkRow::kNone ? -1 : kFirstLine + talk.intro;
}

static void restartRamp(BtlSeqWork *seq, Real seconds)
{
    Ramp_Start(&seq->ramp, seconds, 0.0_r, 1.0_r);
}

static void BtlSeqIntroTalk_Setup(BtlSeqWork *seq)
{
    const i32 characters[] = {BtlCharApi_GetChara(0), BtlCharApi_GetChara(1)};
    const bool isMatched = bothHaveTalks() && introLine(0, characters[1]) >= 0;
    seq->sides[0] = isMatched && talkTo(0, characters[1]).opponentFirst;
    seq->sides[1] = !seq->sides[0];
    for (i32 speaker = 0; speaker < 2; speaker++) {
        const i32 side = seq->sides[speaker];
        seq->characters[speaker] = characters[side];
        seq->voices[speaker] = isMatched ? introLine(side, characters[!side]) : Port_Rand() % 2;
    }
    seq->step = 0;
    restartRamp(seq, kLongestTalk);
}

void BtlSeqIntroTalk_Enter(BtlSeqWork *seq)
{
    if (Battle_GetMode() == kModeStory) {
        BtlCtrl_SetScriptControl(0);
        BtlCtrl_SetScriptControl(1);
        seq->skipped = 0;
        seq->step = kStepScripted;
    } else {
        BtlSeqIntroTalk_Setup(seq);
    }
    gBattleWork.flags |= BattleWork::kOutsideFight;
}

// Steps 0 and 2 begin the speakers' talks, 1 and 3 run them.
void BtlSeqIntroTalk_PreUpdate(BtlSeqWork *seq)
{
    if (seq->step != 0 && seq->step != 2)
        return;
    const i32 speaker = seq->step / 2;
    const i32 side = seq->sides[speaker];
    BtlCtrl_StartEntrance(side);
    restartRamp(seq, kLongestTalk);
    DemoCam_PlayObjAnim(side, 0);
    BtlSeq_Speak(side, seq->characters[speaker], seq->voices[speaker]);
    seq->step++;
}

i32 BtlSeqIntroTalk_Update(BtlSeqWork *seq)
{
    if (seq->step == 4)
        return BtlSeqWork::kReady;
    if (seq->step == kStepScripted && seq->skipped) {
        BtlSeq_CrossFade();
        BtlSeq_EndTalk();
        return BtlSeqWork::kReady;
    }
    if (seq->step != kStepScripted && BtlSeq_HasSpoken(seq, seq->sides[seq->step / 2])) {
        BtlSeq_CrossFade();
        seq->step++;
    }
    if (!BtlSeq_IsAskedFor(seq))
        return BtlSeqWork::kIntroTalk;

    if (seq->step != 4)
        BtlSeq_CrossFade();
    if (BtlScript_IsEventRunning())
        BtlScript_AbortEvents();
    BtlSeq_EndTalk();
    return BtlSeqWork::kReady;
}

void BtlSeqIntroTalk_Exit(BtlSeqWork *)
{
    if (Battle_GetMode() == kModeStory)
        return;
    DemoCam_Stop();
    for (i32 side = 0; side < 2; side++)
        BtlCtrl_EndEntrance(side);
}

static i32 winLine(i32 winner)
{
    constexpr i32 kFirstLine = 30, kFirstGenericLine = 3;

    const i32 loser = !winner;
    if (bothHaveTalks() && !BtlCharApi_UsesCommonTables(winner) && !BtlCharApi_UsesCommonTables(loser)) {
        const TalkRow talk = talkTo(winner, BtlCharApi_GetChara(loser));
        if (talk.win != TalkRow::kNone)
            return kFirstLine + talk.win;
    }
    return Port_Rand() % 2 + kFirstGenericLine;
}

static void BtlSeqWinTalk_Setup(BtlSeqWork *seq)
{
    constexpr i32 kWinNotice = 6, kLoseNotice = 7;
    constexpr i32 kLoseLine = 42;

    const bool hasWon = BattleResult_IsPlayerWin();
    const i32 winner = BattleResult_GetWinnerSide();
    const i32 side = hasWon ? winner : !winner;
    seq->sides[0] = side;
    seq->characters[0] = BtlCharApi_UsesCommonTables(side) ? kGenericCharacter : BtlCharApi_GetChara(side);
    seq->voices[0] = hasWon ? winLine(winner) : kLoseLine;
    HudNotice_Show(hasWon ? kWinNotice : kLoseNotice);
    seq->step = 0;
    restartRamp(seq, kLongestTalk);
}

void BtlSeqWinTalk_Enter(BtlSeqWork *seq)
{
    gBattleWork.flags |= BattleWork::kOutsideFight;
    BtlSeq_CrossFade();
    constexpr u8 kIsScene = 0x10;

    seq->skipped = 0;
    const u8 *event = BtlScript_GetCurrentEvent();
    if (Battle_GetMode() == kModeStory && event && *event & kIsScene) {
        seq->step = kStepScripted;
    } else {
        BtlSeqWinTalk_Setup(seq);
    }
    Hud_ShowGauges(0);
    Hud_ShowTimer(0);
    Hud_ShowCombo(0);
    Hud_ShowPrompt(0);
    if (Battle_GetMode() == kModeStory)
        Hud_ShowNotice(0);
}

static void askForPose(i32 side)
{
    BtlCtrl_StopMotion(side); // a story's would go on for good
    if (BattleResult_IsPlayerWin())
        BtlCtrl_StartWinPose(side);
    else
        BtlCtrl_StartLosePose(side);
}

void BtlSeqWinTalk_PreUpdate(BtlSeqWork *seq)
{
    constexpr Real kPause = 1.5_r;

    if (seq->step == 2) {
        restartRamp(seq, kPause);
        seq->step++;
    }
    const i32 side = seq->sides[0];
    if (seq->step < 2 && !BtlCtrl_IsInEndPose(side)) // he may not be free at once
        askForPose(side);
    if (seq->step != 0)
        return;
    if (BattleResult_IsPlayerWin()) {
        DemoCam_PlayObjAnim(side, 1);
        DemoCam_SetScaleHeight(1);
    } else {
        DemoCam_PlayObjAnim(side, 2);
    }
    restartRamp(seq, kLongestTalk);
    BtlSeq_Speak(side, seq->characters[0], seq->voices[0]);
    seq->step++;
}

i32 BtlSeqWinTalk_Update(BtlSeqWork *seq)
{
    if (seq->step == 4)
        return BtlSeqWork::kOver;
    if (seq->step < 2) {
        if (BtlSeq_HasSpoken(seq, seq->sides[0]))
            seq->step = 2;
    } else if (seq->step < 4 && Ramp_Step(&seq->ramp)) {
        seq->step = 4;
    }
    const bool hasEnded = seq->step == kStepScripted && (seq->skipped || BtlScript_HasEnded());
    if (!hasEnded && !BtlSeq_IsAskedFor(seq))
        return BtlSeqWork::kWinTalk;
    BtlSeq_EndTalk();
    return BtlSeqWork::kOver;
}

void BtlSeqWinTalk_Exit(BtlSeqWork *seq)
{
    if (Battle_GetMode() != kModeStory) {
        BtlSeq_EndTalk();
    } else if (!seq->skipped) { // else the script has seen to its end itself
        BtlScript_Restart();
        Fade_GoOn(kFadeScene, kFadeToPicture, 1.0_r); // it lies over the closing one
    }
}
