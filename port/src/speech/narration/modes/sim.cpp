/*
 * Speaks the Sim's top menu: its plates, the ranking and the help pages. Each state has one number
 * that matters, and narrateSim joins the two in a SimLine and speaks when either changes. The line
 * before is handed to sayRecords, which needs it to find the row that scrolled in.
 */
#include "modes/save/save_data.h"
#include "modes/sim/top.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <utility>

namespace {

struct SimLine {
    i32 state = -1, place = -1;
    bool operator==(const SimLine &) const = default;
};

std::string sim_rank_row(i32 rank)
{
    constexpr i32 kScoreUnit = 100;
    // Missing save data reads like an empty rank. Scores are kept in hundreds, so 25 is spoken as
    // 2500 points.
    if (!gSaveData || gSaveData->ranking[rank].score <= 0)
        return phrase("Rank %d: no record", rank + 1);
    const RankingEntry &entry = gSaveData->ranking[rank];
    return phrase("Rank %d: %d points%s", rank + 1, entry.score * kScoreUnit,
                  entry.flag ? phraseOf("ranking", ", cleared").c_str() : "");
}

// At first all rows, then the one that has come into sight.
void sayRecords(const SimLine &before)
{
    const i32 top = gSimTop->top;
    if (before.state == kSimTopRecords) {
        // Scrolling down brings a new row in at the bottom, scrolling up at the top. From top 3 to
        // 4 the row is 4 + kRows - 1, from 4 back to 3 it is 3.
        const i32 row = top > before.place ? top + SimTopWork::kRows - 1 : top;
        return PortA11y_Say(sim_rank_row(row).c_str(), kSayInterrupts);
    }
    std::string rows;
    for (i32 row = top; row < top + SimTopWork::kRows; row++)
        rows += sim_rank_row(row) + ". ";
    say_item(rows);
}

void sayPage(i32 page)
{
    const std::string text = text_line(gSimTop->help, page);
    say_item(text + phrase("%sPage %d of %d", text.empty() ? "" : ". ", page + 1, SimTopWork::kLastPage + 1));
}

} // namespace

void narrateSim()
{
    constexpr const char *kPlates[] = {"Start", "Ranking", "How to play"};
    static SimLine said;
    const SimTopWork *menu = gSimTop;
    if (!menu) {
        said = {};
        return;
    }
    if (!hasTurn(menu->screen))
        return;
    // The state indexes this array directly, so the order must match the enum and a state must lie
    // between 0 and 2.
    const i32 places[] = {menu->cursor, menu->top, menu->page};
    const SimLine now = {menu->state, places[menu->state]};
    const SimLine before = std::exchange(said, now);
    // The state has to be compared too, since two states can share the same number.
    if (before == now)
        return;
    if (now.state == kSimTopPlates)
        say_item(word(kPlates, now.place), now.place, 3);
    else if (now.state == kSimTopRecords)
        sayRecords(before);
    else
        sayPage(now.place);
}
