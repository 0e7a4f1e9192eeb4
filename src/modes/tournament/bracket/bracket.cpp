/*
 * Runs the bracket screen between the battles of a tournament. Bracket_Run turns frames through
 * runFrame until the screen is over; a result other than 0 then stores the tournament in gProgress
 * and sets up the next battle, while 0 forgets it. On the way back, kTournamentRuns makes
 * Bracket_Init restore the stored state and apply the battle's result. Within a visit, the flags
 * of BracketWork and the end of each movie decide what comes next, and talks are started by
 * setting the sequence that Bracket_UpdateSeq works through.
 */
#include "modes/tournament/bracket/bracket.h"

#include "console/console.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/card_flow.h"
#include "modes/tournament/background.h"
#include "sound/stream.h"
#include "sys/dma.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

#include <algorithm>

Ref<BracketWork> gBracket;

namespace {

constexpr i32 kAnnouncement = 337;
constexpr i32 kMusic[kTournaments] = {2089, 2154, 2084, 2154, 2255};
// Offsets of the view. It moves between 0 and -512 under the player's control; 512 pushes the
// bracket off the screen.
constexpr i32 kLeftEnd = 0, kRightEnd = -512, kOutOfSight = 512;

// The flag is set when the screen is left for a battle and cleared when the tournament ends, so
// here it means that a battle has just been fought.
bool isResumed()
{
    return gProgress->flags & ProgressRecord::kTournamentRuns;
}

void playMusic()
{
    Bgm_Play(kMusic[gProgress->tournament.tournament]);
}

// The entrants have to be complete and in their final order before the matches are made. No music
// starts here: Bracket_Update waits for the announcement to end.
void beginTournament(BracketWork *bracket)
{
    Bracket_FillEntrants(bracket);
    Bracket_ShuffleEntrants(bracket);
    Bracket_InitMatches(bracket);
    StreamSe_PlayDefault(0, kAnnouncement);
    bracket->flags |= BracketWork::kAnnounced;
}

void resumeTournament(BracketWork *bracket)
{
    const TournamentProgress &saved = gProgress->tournament;
    bracket->round = saved.round;
    bracket->match = saved.match;
    std::copy_n(saved.matches, kBracketMatches, bracket->matches);
    // The match is restored first, since the faces are those of its two entrants.
    Bracket_LoadImages(bracket);
    Bracket_ApplyResult(bracket);
    // The result of the player's battle is applied before the CPU matches are played on from it.
    Bracket_PlayCpuMatches(bracket);
    playMusic();
}

// Saves what Bracket_Init and resumeTournament read back. The flag tells the next visit that there
// is something to read.
void storeTournament(const BracketWork *bracket)
{
    TournamentProgress &saved = gProgress->tournament;
    saved.round = bracket->round;
    saved.match = bracket->match;
    std::copy_n(bracket->entrants, kBracketEntrants, saved.entrants);
    std::copy_n(bracket->matches, kBracketMatches, saved.matches);
    gProgress->flags |= ProgressRecord::kTournamentRuns;
}

void forgetTournament()
{
    TournamentProgress &saved = gProgress->tournament;
    saved.round = saved.match = 0;
    std::fill_n(saved.entrants, kBracketEntrants, BracketEntrant{});
    std::fill_n(saved.matches, kBracketMatches, BracketMatch{});
    gProgress->flags &= ~(ProgressRecord::kTournamentRuns | ProgressRecord::kTournamentTalked);
}

// Waits for the end of the fade-in and then picks the first talk, once per visit.
void startTalk(BracketWork *bracket)
{
    if (bracket->talkStarted || !ColorFade_IsInDone())
        return;
    bracket->talkStarted = 1;
    bracket->sequence = isResumed() ? kTalkAfterBattle : kTalkOpening;
}

// One frame. Returns false once the screen has faded out and nothing is being loaded any more.
bool runFrame(BracketWork *bracket)
{
    Screen_BeginFrame();
    Bracket_UpdateImages(bracket);
    const bool held = gProgress->flags & ProgressRecord::kInputHeld;
    // While input is held, movies and talks stand still, but faces go on loading and the screen
    // and the card flow still run. The frame then returns true, so the screen can't end in that
    // state.
    if (!held) {
        Bracket_UpdateSeq(bracket);
        Bracket_Update();
    }
    Bracket_Draw();
    const bool isSaving = McFlow_Update();
    Screen_EndFrame();
    if (held)
        return true;

    startTalk(bracket);
    const ScreenTurn turn = Screen_GetTurn(bracket->flags, &bracket->leaveCountdown);
    // The pad belongs to the card flow while it is saving.
    if (turn == kTurnPlayer && !isSaving)
        Bracket_Input();
    // Even after the fade-out the loop goes on until the loader is idle, since Bracket_Term gives
    // up the pictures that the faces are loaded for.
    return turn != kTurnOver || bracket->loader != kFacesIdle;
}

bool hasEnded(const FlashPlayer &player)
{
    // Both flags are needed, so a movie that isn't playing doesn't count as ended.
    return player.flags & FlashPlayer::kPlaying && player.flags & FlashPlayer::kEnded;
}

void scroll(BracketWork *bracket)
{
    if (!(bracket->flags & BracketWork::kScrolls))
        return;
    bracket->viewOffset += Real(bracket->scrollStep);
    // With a step of 23 from -200, the offset is 490 after 30 frames and 513 after 31; it is then
    // set to exactly 512 and the scrolling stops.
    if (bracket->viewOffset <= Real(kOutOfSight - 1))
        return;
    bracket->viewOffset = Real(kOutOfSight);
    bracket->flags &= ~BracketWork::kScrolls;
}

void updateBracket(BracketWork *bracket)
{
    const u32 busy = BracketWork::kTakesInput | BracketWork::kVictoryRuns;
    if (bracket->flags & busy || !hasEnded(bracket->players[kMovieBracket]))
        return;
    // After a battle its winner is shown first, and updateVictory deals with the input afterwards.
    if (isResumed())
        Bracket_StartWin(bracket);
    else
        bracket->flags |= BracketWork::kTakesInput;
}

void updateVersus(BracketWork *bracket)
{
    constexpr i32 kClash = 58;
    const FlashPlayer &player = bracket->players[kMovieVersus];
    if (!(bracket->flags & BracketWork::kVersusRuns) || !(player.flags & FlashPlayer::kPlaying))
        return;
    // Tested before the end of the movie, so a sound on its last frame is still played.
    if (player.sounds & 1)
        Screen_PlayEffect(kClash);
    if (!hasEnded(player))
        return;
    bracket->flags &= ~BracketWork::kVersusRuns;
    bracket->sequence = kTalkBeforeMatch;
    // The result movie starts from its beginning while the guide is sent off and the bracket
    // scrolls out.
    Flash_Reset(&bracket->players[kMovieResult], 0);
    Flash_Play(&bracket->players[kMovieResult], 1);
    TourGuide_Send(&bracket->players[kMovieGuide], false);
    Bracket_ScrollOut(bracket);
}

// As long as a player is still in and the champion wasn't the opponent, the winner moves up and
// the next match follows. Otherwise the tournament is over, and the closing talk depends on who
// won and on how the players entered.
void goOnAfterVictory(BracketWork *bracket)
{
    const BracketMatch &match = bracket->matches[bracket->match];
    const bool wasChampionMatch = match.flags & BracketMatch::kAgainstChampion;
    const bool isInvited = gProgress->tournament.entry == kByInvitation;
    if (!(bracket->flags & BracketWork::kPlayersOut) && !wasChampionMatch) {
        Bracket_MoveWinner(bracket, &match, bracket->winnerSlot);
        return Bracket_NextMatch(bracket);
    }
    bracket->flags &= ~BracketWork::kTakesInput;
    // From here on Bracket_Update starts no more movies; it only advances them and finishes the
    // scrolling.
    bracket->flags |= BracketWork::kEnding;
    if (!(bracket->flags & BracketWork::kPlayersOut)) {
        bracket->sequence = isInvited ? kTalkVictory : kTalkFreeVictory;
    } else if (isInvited && wasChampionMatch) {
        // A player who came by invitation and lost to the champion is the runner-up. Without an
        // invitation the same loss is a plain defeat.
        bracket->flags |= BracketWork::kRunnerUp;
        bracket->sequence = kTalkRunnerUp;
    } else {
        bracket->sequence = kTalkDefeat;
    }
}

void updateVictory(BracketWork *bracket)
{
    FlashPlayer &player = bracket->players[kMovieVictory];
    if (!(bracket->flags & BracketWork::kVictoryRuns) || !hasEnded(player))
        return;
    bracket->flags &= ~BracketWork::kVictoryRuns;
    bracket->flags |= BracketWork::kTakesInput;
    BracketEntrant *winner = Bracket_GetEntrant(bracket, bracket->winnerSlot);
    // The slots are 0 and 1, so 1 - winnerSlot is the other one.
    BracketEntrant *loser = Bracket_GetEntrant(bracket, 1 - bracket->winnerSlot);
    loser->flags |= BracketEntrant::kBeaten;
    for (BracketEntrant *entrant : {winner, loser})
        entrant->flags &= static_cast<u16>(~BracketEntrant::kFighting);
    Flash_SetFlag(&player, FlashPlayer::kHidden, 1);
    // Set before goOnAfterVictory, which may already turn to the next match.
    winner->position = bracket->matches[bracket->match].winnerPosition;
    goOnAfterVictory(bracket);
}

} // namespace

i32 Bracket_Run()
{
    Bracket_Init();
    BracketWork *bracket = gBracket;
    // The default is that a battle follows. It takes a 0 from elsewhere to end the tournament.
    bracket->result = 1;
    Screen_FadeIn();
    while (runFrame(bracket))
        ;
    const i32 result = bracket->result;
    if (result) {
        // Storing and the battle setup both read the bracket, so they come before Bracket_Term
        // frees it.
        storeTournament(bracket);
        Bracket_SetupBattle(bracket);
    } else {
        forgetTournament();
    }
    sceGsSyncPath(0, 0);
    Bracket_Term();
    Dma_ResetBuffers();
    return result;
}

void Bracket_Init()
{
    gBracket = Heap_New<BracketWork>();
    BracketWork *bracket = gBracket;
    Bracket_Load(bracket);
    McFlow_Init(1);
    // Saved or failed, the same callback takes over, so the screen goes on in both cases.
    McFlow_SetDoneCb(kFlowDone, Bracket_OnSaveDone, nullptr);
    McFlow_SetDoneCb(kFlowFailed, Bracket_OnSaveDone, nullptr);
    for (MenuPicture &face : bracket->faces)
        MenuPicture_Init(&face, kFaceRoom);
    // Copied ahead of the branch, since a new tournament and a resumed one both work on these
    // entrants.
    std::copy_n(gProgress->tournament.entrants, kBracketEntrants, bracket->entrants);
    if (isResumed())
        resumeTournament(bracket);
    else
        beginTournament(bracket);
    Bracket_FindHumanMatch(bracket);
    // Comes after the branch because the icons follow the fighters, whose order a new tournament
    // has just shuffled.
    Bracket_SetChipTex(bracket);
    bracket->line = kNoTourLine;
}

void Bracket_Term()
{
    BracketWork *bracket = gBracket;
    McFlow_Term();
    GetWin_Term();
    Dialog_Term();
    MsgWin_Term();
    for (FlashPlayer &player : bracket->players)
        Flash_Destroy(&player);
    TourBg_Term();
    for (MenuPicture &face : bracket->faces)
        MenuPicture_Term(&face);
    Heap_Free(bracket->sprites);
    Heap_Free(bracket);
    gBracket = nullptr;
}

void Bracket_Update()
{
    BracketWork *bracket = gBracket;
    for (FlashPlayer &player : bracket->players)
        Flash_Advance(&player);
    // The music waits until the announcement on stream 0 has stopped. Clearing the flag keeps it
    // from being started again on each frame.
    if (bracket->flags & BracketWork::kAnnounced && StreamSe_IsStopped(0)) {
        playMusic();
        bracket->flags &= ~BracketWork::kAnnounced;
    }
    scroll(bracket);
    if (bracket->flags & BracketWork::kEnding)
        return;
    updateBracket(bracket);
    updateVersus(bracket);
    updateVictory(bracket);
}

void Bracket_Input()
{
    constexpr Real kSpeed = 3.0_r;
    BracketWork *bracket = gBracket;
    if (!(bracket->flags & BracketWork::kTakesInput))
        return;
    const PadState &pad = gPad[0];
    // Left raises the offset towards 0 and right lowers it towards -512, by 3 a frame. The limit
    // cuts off the last step: from -2 it goes to 0, not 1. Cross counts only on a frame in which
    // the view doesn't move.
    if (pad.gameHeld & kGameLeft && bracket->viewOffset < Real(kLeftEnd)) {
        bracket->viewOffset = std::min(bracket->viewOffset + kSpeed, Real(kLeftEnd));
    } else if (pad.gameHeld & kGameRight && bracket->viewOffset > Real(kRightEnd)) {
        bracket->viewOffset = std::max(bracket->viewOffset - kSpeed, Real(kRightEnd));
    } else if (pad.gamePressed & kGameCross) {
        Bracket_StartVs(bracket);
        bracket->flags &= ~BracketWork::kTakesInput;
        Screen_PlaySound(kScreenConfirm);
    }
}
