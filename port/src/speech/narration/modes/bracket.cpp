/*
 * Tells how the tournament goes on: the pictures and money after a battle, the winner of a match
 * and the next pairing. Each announcement remembers in statics what it last told and speaks when
 * that changes, so narrateBracket can be called over and over. Pictures and prizes come before the
 * check of the match number, since they don't depend on it.
 */
#include "modes/tournament/bracket/bracket.h"

#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

static std::string brk_entrant(i32 number)
{
    if (number < 0 || number >= kBracketEntrants)
        return phrase("nobody");
    const BracketEntrant &entrant = gBracket->entrants[number];
    std::string name = chara_name(gBracket->names[0].table, gBracket->forms[0].table, entrant.fighter);
    if (entrant.flags & BracketEntrant::kHuman)
        name += phrase(" (player %d)", entrant.player + 1);
    return name;
}

static void sayMatch(const BracketMatch &match)
{
    const std::string round =
        match.flags & BracketMatch::kAgainstChampion ? "Final: " : phrase("Round %d: ", gBracket->round + 1);
    const std::string fight = phrase("%s versus %s. X to go on", brk_entrant(match.entrants[0]).c_str(),
                                     brk_entrant(match.entrants[1]).c_str());
    PortA11y_Say((round + fight).c_str(), 0);
}

// The pictures after a battle and at the end.
static void sayPicture()
{
    static bool isSaid;
    const bool isShown = Bracket_AwaitsConfirm();
    // The flag follows the screen on each call, so it drops when the picture goes and the next one
    // is spoken.
    if (std::exchange(isSaid, isShown) || !isShown)
        return;
    const i32 talk = gBracket->sequence;
    // Relies on the order of the talk values: below kTalkDefeat is a plain result, then the range
    // from kTalkVictory up to but without kTalkRunnerUp is won, and the rest is a defeat.
    const bool isWon = kTalkVictory <= talk && talk < kTalkRunnerUp;
    const std::string picture = phrase(talk < kTalkDefeat ? "Result" : isWon ? "Victory" : "Defeat");
    PortA11y_Say(phrase("%s. X goes on", picture.c_str()).c_str(), 0);
}

// Its digits are pictures. Other prizes have texts.
static void sayMoney()
{
    static i32 said;
    const GetWinList &prizes = gBracket->prizes;
    // The number shown counts from 1, so 3 means things[2]. Zero is stored too, which lets the
    // first prize of the next round of prizes be told.
    if (std::exchange(said, prizes.shown) == prizes.shown || !prizes.shown)
        return;
    const GetWinList::Thing &prize = prizes.things[prizes.shown - 1];
    if (prize.kind == kGotMoney)
        PortA11y_Say(phrase("%s. X goes on", phrase("%d vusk", prize.value).c_str()).c_str(), 0);
}

void narrateBracket()
{
    constexpr i32 kNone = -1;
    static bool isWon, isReady;
    static i32 said = kNone;
    const BracketWork *bracket = gBracket;
    if (!bracket) {
        isWon = isReady = false;
        said = kNone;
        return;
    }
    sayPicture();
    sayMoney();
    if (bracket->match < 0 || bracket->match >= kBracketMatches)
        return;
    const BracketMatch &match = bracket->matches[bracket->match];
    const bool wins = bracket->flags & BracketWork::kVictoryRuns;
    const bool isNew = wins && !std::exchange(isWon, wins);
    // The exchange above is skipped while no victory runs, so the flag has to be reset here for
    // the next match.
    isWon = wins;
    if (isNew && (bracket->winnerSlot == 0 || bracket->winnerSlot == 1))
        PortA11y_Say(phrase("%s wins", brk_entrant(match.entrants[bracket->winnerSlot]).c_str()).c_str(),
                     kSayInterrupts);

    const bool waits = bracket->flags & BracketWork::kTakesInput;
    // A pairing is repeated when input comes back after a pause, and told at once if the match
    // changes while input stays open.
    const bool isSaid = std::exchange(isReady, waits) && said == bracket->match;
    if (!waits || isSaid)
        return;
    said = bracket->match;
    sayMatch(match);
}
