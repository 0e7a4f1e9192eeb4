/*
 * Speaks the tournament menu through its stages: entry, tournament, level and number of entrants.
 * The narrator picks the cursor that belongs to the current stage, and sayStage words it once the
 * pair of stage and cursor has changed. readPrizes adds to a tournament that it is closed, or what
 * it pays.
 */
#include "modes/save/save_data.h"
#include "modes/tournament/menu/menu.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

constexpr const char *kLevels[] = {"Novice", "Advanced", "Expert"};

std::string readPrizes(i32 tournament)
{
    if (gTourMenu->entry != kByInvitation || !gSaveData)
        return "";
    // One bit for each tournament: for tournament 2 the mask is 1u << 2, or 4. A clear bit means
    // closed.
    if (!(gSaveData->tourFlags & 1u << tournament))
        return phrase(", closed");
    const i32 pick = gSaveData->tourPick;
    if (!gTourMenu->prizes || pick < 0 || pick >= static_cast<i32>(std::size(kLevels)))
        return "";
    const auto &prizes = gTourMenu->prizes->tournaments[tournament].prizes;
    return phrase(", prizes %d and %d", prizes[kPrizeWinnerMoney][pick], prizes[kPrizeRunnerUpMoney][pick]);
}

void sayStage(i32 stage, i32 cursor)
{
    constexpr const char *kEntries[] = {"Open tournament", "Free play"};
    constexpr const char *kNames[] = {"World Tournament", "Second tournament", "Other World Tournament",
                                      "Fourth tournament", "Mirovane Talvesh"};
    // By invitation the level is passed with a count of 0, which keeps add_position from adding a
    // place; otherwise it is one of 3.
    if (stage == kChoosesEntry)
        say_item(word(kEntries, cursor), cursor, 2);
    else if (stage == kChoosesTournament)
        say_item(word(kNames, cursor) + readPrizes(cursor), cursor, kTournaments);
    else if (stage == kChoosesDifficulty)
        say_item(phrase("Level: %s", word(kLevels, cursor).c_str()), cursor, gTourMenu->entry == kByInvitation ? 0 : 3);
    else if (stage == kChoosesEntrants)
        say_item(phrase("Entrants: %d", cursor + 1));
}

} // namespace

void narrateTournamentMenu()
{
    constexpr std::pair<i32, i32> kNone = {-1, -1};
    static std::pair<i32, i32> said = kNone; // stage and cursor
    const TourMenuWork *menu = gTourMenu;
    if (!menu) {
        said = kNone;
        return;
    }
    if (!hasTurn(*menu) || menu->sequence)
        return;
    // Indexed by the stage. Stage 2 has no cursor here, and the fixed 0 keeps the later ones in
    // their places.
    const i32 cursors[] = {menu->entry, menu->tournament, 0, menu->difficulty, menu->entrants};
    const std::pair now = {menu->stage, cursors[menu->stage]};
    if (std::exchange(said, now) != now)
        sayStage(now.first, now.second);
}
