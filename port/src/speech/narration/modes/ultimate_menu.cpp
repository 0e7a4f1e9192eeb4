/*
 * Speaks three screens: the ultimate menu, the disc fusion plates and the ranking ladder. The
 * first two remember the cursor's number and the ladder its whole line, and they forget it when
 * their screen's record is gone.
 */
#include "modes/save/save_data.h"
#include "modes/ultimate/ladder/ladder.h"
#include "modes/ultimate/menu/disc_fusion.h"
#include "modes/ultimate/menu/menu.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

void narrateUltimateMenu()
{
    constexpr const char *kEntries[] = {"Sim Zephra", "Mission 100", "Survival", "Viro Vurozu"};
    constexpr i32 kNone = -1;
    static i32 said = kNone;
    if (!gUbMenu) {
        said = kNone;
        return;
    }
    const i32 cursor = gUbMenu->cursor;
    if (!hasTurn(gUbMenu->screen) || std::exchange(said, cursor) == cursor)
        return;
    // A closed survival entry is left out of the count, so those after it move up: cursor 3
    // becomes position 2 and is read as 3 of 3.
    const bool skipsOne = !gUbMenuSurvivalOpen && cursor > kUbEntrySurvival;
    say_item(word(kEntries, cursor), cursor - skipsOne, gUbMenuSurvivalOpen ? 4 : 3);
}

void narrateDiscFusion()
{
    constexpr i32 kNone = -1;
    static i32 said = kNone;
    if (!gDiscFusion) {
        said = kNone;
        return;
    }
    const i32 cursor = gDiscFusion->cursor;
    if (!hasTurn(gDiscFusion->screen) || std::exchange(said, cursor) == cursor)
        return;
    const std::string text = text_line(gDiscFusion->texts[cursor].table, kUbTextDiscs + cursor);
    // A plate without text stays silent, and as its cursor is already remembered, it isn't tried
    // again until the cursor moves.
    if (!text.empty())
        say_item(text, cursor, DiscFusionWork::kPlates);
}

void narrateLadder()
{
    static std::string said;
    if (!gUbRank || !gSaveData)
        return said.clear();
    const bool hasCursor = gUbRank->screen.flags & UbScreen::kInputBegun;
    if (!hasTurn(gUbRank->screen) || !hasCursor || gUbRank->phase != kRankChoosing)
        return;
    // The cursor counts from the top of the window: top 10 and cursor 2 are place 12, spoken as
    // rank 13.
    const i32 place = gUbRank->top + gUbRank->cursor;
    const std::string name = text_line(gUbRank->rows[0].table, UbRank_GetCharacter(place));
    Narration_SayChanged(
        &said, phrase(place == gSaveData->ubRank ? "Rank %d: %s, you" : "Rank %d: %s", place + 1, name.c_str()));
}
