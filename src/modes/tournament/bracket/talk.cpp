// What the guide says, and how a tournament ends: scenes of steps that follow one another, a step in each frame.
#include "console/console.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/save/card_flow.h"
#include "modes/tournament/bracket/bracket.h"
#include "sound/stream.h"
#include "sys/random.h"

#include <iterator>

namespace {

// Runs the guide's talk and the tournament's endings as a state machine. The work's sequence is a
// scene's first number plus the index of a step; the step leaves it alone to wait, raises it to go
// on, or sets another number to jump, and 0 means that nothing runs. Lines are chosen by
// tournament, round and chance, and the last one is kept so that the next can follow it. Endings
// with prizes hand over to the save flow, whose callback leaves the tournament.
struct Lines {
    i32 opening;
    i32 firstRound;
    i32 laterRounds; // three for each
    i32 beforeMatch; // two for each round
    i32 beforeChampion;
    i32 firstRemark, lastRemark;
    i32 winner;
};
constexpr Lines kLines[kTournaments] = {
    {36, 37, 35, 50, 61, 62, 75, 76},         {125, 145, 143, 126, 137, 138, 144, 158},
    {80, 82, 80, 95, 106, 107, 120, 121},     {161, 162, 160, 175, 186, 187, 200, 201},
    {205, 206, 204, 219, 230, 231, 244, 245},
};
constexpr i32 kLongOpening = 2; // the tournament whose opening has a second line

const Lines &lines()
{
    return kLines[gProgress->tournament.tournament];
}

// Moves on to the next step by itself, so a step that wants to go elsewhere has to set the
// sequence after this call.
void say(BracketWork *bracket, i32 line)
{
    bracket->line = line;
    Voice_PlayWithSubtitle(bracket->lipTable, kTourVoices, line);
    Bracket_SetTalker(bracket, line);
    bracket->sequence++;
}

void showMessages(BracketWork *bracket)
{
    bracket->flags &= ~BracketWork::kMessageHidden;
}

void play(BracketWork *bracket, i32 movie)
{
    Flash_Play(&bracket->players[movie], 1);
}

void sendTitle(BracketWork *bracket, const char *label)
{
    Flash_GotoLabel(&bracket->players[kMovieTitle], label, 1);
}

// Steps that many scenes have.

void goOn(BracketWork *bracket)
{
    bracket->sequence++;
}

void awaitVoice(BracketWork *bracket)
{
    if (Voice_IsStopped(0))
        goOn(bracket);
}

void awaitVoiceOrConfirm(BracketWork *bracket)
{
    if (Voice_IsStopped(0) || Screen_IsConfirmed())
        goOn(bracket);
}

// Bracket_AwaitsConfirm knows a waiting picture by this very function; another step that does the
// same would not count.
void awaitConfirm(BracketWork *bracket)
{
    if (Screen_IsConfirmed())
        goOn(bracket);
}

void sayNext(BracketWork *bracket)
{
    say(bracket, bracket->line + 1);
}

// Before a match. Its lines come once in a round; afterwards there is only a remark.

constexpr i32 kRemark = 9, kMatchBegins = 11;

void beginMatchTalk(BracketWork *bracket)
{
    bracket->flags |= BracketWork::kMessageHidden;
    // Later matches of a round jump to the remark. Otherwise tournament 0 says 50 + 2 * 3 = 56 in
    // round 3, and sayNext follows with 57.
    if (gProgress->flags & ProgressRecord::kTournamentTalked)
        bracket->sequence = kRemark;
    else
        say(bracket, lines().beforeMatch + 2 * bracket->round);
}

void awaitSecondLine(BracketWork *bracket)
{
    // The champion's round goes on with a third line and beforeChampion, which the other rounds
    // pass over.
    if (Voice_IsStopped(0))
        bracket->sequence = bracket->round == kChampionRound ? 5 : kRemark;
}

void sayBeforeChampion(BracketWork *bracket)
{
    say(bracket, lines().beforeChampion);
}

void sayRemark(BracketWork *bracket)
{
    // Both ends belong to the range: 62 to 75 are fourteen lines.
    const i32 first = lines().firstRemark, count = lines().lastRemark - first + 1;
    say(bracket, first + static_cast<i32>(Rand_Range(static_cast<u32>(count))));
}

void leaveForBattle(BracketWork *bracket)
{
    constexpr i32 kFrames = 12;
    bracket->leaveCountdown = kFrames;
    bracket->line = kNoTourLine;
    showMessages(bracket);
    bracket->flags |= kScreenLeaving;
    bracket->sequence = 0;
    // Leaves only a remark for the next match of this round; Bracket_NextMatch clears the flag
    // when the round ends.
    gProgress->flags |= ProgressRecord::kTournamentTalked;
}

// The opening of a tournament.

constexpr i32 kOpeningLine = 53, kLastOpeningWait = 56, kOpeningEnds = 57;

void awaitTitle(BracketWork *bracket)
{
    if (bracket->players[kMovieTitle].flags & FlashPlayer::kPad)
        goOn(bracket);
}

void sayOpening(BracketWork *bracket)
{
    showMessages(bracket);
    say(bracket, lines().opening);
    // The call above has moved on to 54. With a single line to say, this passes over sayNext at 55
    // to the wait at 56.
    if (gProgress->tournament.tournament != kLongOpening)
        bracket->sequence = kLastOpeningWait;
}

void showBracket(BracketWork *bracket)
{
    sendTitle(bracket, "fl_direct_out");
    play(bracket, kMovieBracket);
    bracket->sequence = kTalkRound;
}

// Before each round.

void beginRoundTalk(BracketWork *bracket)
{
    showMessages(bracket);
    // laterRounds lies three below the first line of round 1: tournament 0 begins that round with
    // 35 + 3 = 38, and sayMoreOfRound adds 39 or 40.
    say(bracket, bracket->round ? lines().laterRounds + 3 * bracket->round : lines().firstRound);
}

void sayMoreOfRound(BracketWork *bracket)
{
    // The first round has one line only, so 103 goes straight to endRoundTalk at 105.
    if (bracket->round)
        say(bracket, lines().laterRounds + 3 * bracket->round + 1 + (Port_Rand() & 1));
    else
        bracket->sequence += 2;
}

void endRoundTalk(BracketWork *bracket)
{
    bracket->sequence = 0;
    // The player may have confirmed while the guide was still speaking.
    Voice_StopWithLip();
    bracket->line = kNoTourLine;
}

// After a battle.

void showResult(BracketWork *bracket)
{
    bracket->flags |= BracketWork::kMessageHidden;
    goOn(bracket);
}

void returnToBracket(BracketWork *bracket)
{
    bracket->line = kNoTourLine;
    showMessages(bracket);
    bracket->sequence = 0;
    Flash_GotoLabel(&bracket->players[kMovieResult], "fl_out", 1);
    play(bracket, kMovieBracket);
    play(bracket, kMovieGuide);
    TourGuide_Send(&bracket->players[kMovieGuide], true);
}

// The end of a tournament.

void beginEnding(BracketWork *bracket, const char *label)
{
    sendTitle(bracket, label);
    TourGuide_Send(&bracket->players[kMovieGuide], false);
    Bracket_ScrollOut(bracket);
    goOn(bracket);
}

// Also begins the runner-up's scene, whose own title comes only with awardRunnerUp.
void beginDefeat(BracketWork *bracket)
{
    beginEnding(bracket, "fl_haiboku_in");
}

void beginVictory(BracketWork *bracket)
{
    beginEnding(bracket, "fl_yusyo_in");
}

void awaitTitleEnd(BracketWork *bracket)
{
    if (bracket->players[kMovieTitle].flags & FlashPlayer::kEnded)
        goOn(bracket);
}

void praiseWinner(BracketWork *bracket)
{
    showMessages(bracket);
    say(bracket, lines().winner);
    bracket->flags |= BracketWork::kWinnerTalks;
    TourGuide_Send(&bracket->players[kMovieGuide], true);
}

// Serves both as a scene's last step and as the end of the save flow; result 0 says that no battle
// follows.
void leaveTournament(BracketWork *bracket)
{
    bracket->sequence = 0;
    Screen_Leave(&bracket->flags, &bracket->leaveCountdown);
    bracket->result = 0;
}

void awardWinner(BracketWork *bracket)
{
    TourGuide_Send(&bracket->players[kMovieGuide], false);
    sendTitle(bracket, "fl_yusyo_out");
    Bracket_GivePrizes(bracket, 0);
    goOn(bracket);
}

void awardRunnerUp(BracketWork *bracket)
{
    sendTitle(bracket, "fl_jyunyusyo_in");
    Bracket_GivePrizes(bracket, 1);
    goOn(bracket);
}

// The sequence rests at 0 while the save flow runs, and Bracket_OnSaveDone goes on from there.
void save(BracketWork *bracket)
{
    bracket->sequence = 0;
    McFlow_Start(kFlowSave);
}

void showPrize(BracketWork *bracket)
{
    // Without prizes the steps that show them are passed over, but the save flow still starts.
    if (!bracket->prizes.count)
        return save(bracket);
    GetWinList_ShowNext(&bracket->prizes);
    goOn(bracket);
}

void awaitPrize(BracketWork *bracket)
{
    if (GetWin_IsAnimating())
        goOn(bracket);
}

void askForNextPrize(BracketWork *bracket)
{
    constexpr i32 kBackToShow = -2;
    // Two back is showPrize in both scenes that use this: 259 returns to 257 for the winner, 358
    // to 356 for the runner-up. A step put between them would change that distance.
    if (Screen_IsConfirmed())
        bracket->sequence += bracket->prizes.shown < bracket->prizes.count ? kBackToShow : 1;
}

void closePrizes(BracketWork *bracket)
{
    GetWin_Close();
    goOn(bracket);
}

using Step = void (*)(BracketWork *);
struct Scene {
    i32 sequence;
    // Places not filled are null, so a scene's last step has to set the sequence itself instead of
    // raising it.
    Step steps[12];
};
constexpr Scene kScenes[] = {
    {kTalkBeforeMatch,
     {beginMatchTalk, awaitVoice, sayNext, awaitSecondLine, sayNext, awaitVoice, sayBeforeChampion, awaitVoice,
      sayRemark, awaitVoice, leaveForBattle}},
    {kTalkOpening, {goOn, awaitTitle, sayOpening, awaitVoice, sayNext, awaitVoice, showBracket}},
    {kTalkRound, {beginRoundTalk, awaitVoiceOrConfirm, sayMoreOfRound, awaitVoiceOrConfirm, endRoundTalk}},
    {kTalkAfterBattle, {showResult, awaitConfirm, returnToBracket}},
    {kTalkDefeat, {beginDefeat, awaitTitleEnd, awaitConfirm, leaveTournament}},
    {kTalkVictory,
     {beginVictory, awaitTitleEnd, praiseWinner, awaitConfirm, awardWinner, awaitTitleEnd, showPrize, awaitPrize,
      askForNextPrize, closePrizes, awaitPrize, save}},
    {kTalkFreeVictory, {beginVictory, awaitTitleEnd, praiseWinner, awaitConfirm, leaveTournament}},
    {kTalkRunnerUp,
     {beginDefeat, awaitTitleEnd, awaitConfirm, awardRunnerUp, awaitTitleEnd, showPrize, awaitPrize, askForNextPrize,
      closePrizes, awaitPrize, save}},
};

// Takes the last scene that begins at or before the sequence, which needs kScenes in rising order:
// 103 is step 2 of the scene at 101.
const Scene &findScene(i32 sequence)
{
    const Scene *scene = kScenes;
    while (scene + 1 != std::end(kScenes) && scene[1].sequence <= sequence)
        scene++;
    return *scene;
}

// The player may skip what is said before a match, once the faces are there, and the opening.
void skip(BracketWork *bracket)
{
    // Comes after the frame's step and overrides where that step went. The opening can be skipped
    // from 53 to 56 and a match's talk from 1 to 10; both land on their scene's last step, so its
    // work is still done.
    const i32 sequence = bracket->sequence;
    const bool beforeMatch = 0 < sequence && sequence < kMatchBegins && bracket->flags & BracketWork::kFacesShown;
    const bool opening = kOpeningLine <= sequence && sequence < kOpeningEnds;
    if ((beforeMatch || opening) && Screen_IsConfirmed())
        bracket->sequence = opening ? kOpeningEnds : kMatchBegins;
}

} // namespace

void Bracket_UpdateSeq(BracketWork *bracket)
{
    if (!bracket->sequence)
        return;
    const Scene &scene = findScene(bracket->sequence);
    scene.steps[bracket->sequence - scene.sequence](bracket);
    skip(bracket);
}

i32 Bracket_AwaitsConfirm()
{
    const i32 sequence = gBracket->sequence;
    const Scene &scene = findScene(sequence);
    // Sequence 0 would give the first scene and step -1, so it is ruled out before the step is
    // looked up.
    return sequence && scene.steps[sequence - scene.sequence] == awaitConfirm;
}

// Leaves the tournament whatever the arguments say, since neither is looked at.
void Bracket_OnSaveDone(void *, u32)
{
    leaveTournament(gBracket);
}
