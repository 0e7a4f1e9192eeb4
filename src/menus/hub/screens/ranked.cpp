/*
 * Shows the ranked menu and its two inner pages, the leaderboard and the rules, on one hub screen.
 * The value rankedPage decides which is open: 0 is the menu, and other values are the menu row
 * that was entered. Input moves between them and starts searches through Qv_RankedStart, while the
 * focus text is built afresh from a RankedView on each call.
 */
#include "menus/hub/help/ranked_rules.h"
#include "menus/hub/hub.h"
#include "menus/hub/texts/text.h"

#include "menus/screen.h"
#include "online/profile.h"
#include "sys/pads/pad.h"
#include "text/cut.h"

#include <algorithm>
#include <iterator>
#include <string>

namespace {

enum RankedRow : i32 { kFind, kGlobalTop };

// A row's number is also its page's number. Row 0 can share its number with the menu because it
// starts a search and opens no page.
void openRow(i32 row)
{
    Screen_PlaySound(kScreenConfirm);
    if (row == kFind)
        return Qv_RankedStart();
    sQv->rankedPage = row;
    if (row != kGlobalTop)
        return;
    Port_RankedPage(0);
    if (!Qv_IsTesting())
        Port_RankedRefresh(0);
}

std::string getBoard(const RankedView &ranked)
{
    std::string board;
    // The clamp keeps the loop inside pageRows whatever count the view holds. Ranks go on across
    // pages: page 0 begins at 1, page 1 at kRows + 1.
    for (i32 i = 0; i < std::clamp(ranked.pageEntries, 0, RankedView::kRows); i++)
        board += (i ? ", " : "") + std::to_string(ranked.page * RankedView::kRows + i + 1) + ". " +
                 ranked.pageRows[i].name + " " + std::to_string(ranked.pageRows[i].rating);
    // With no entries the line gives the reason for the empty board instead.
    return board.empty() ? PortText_Line(RankedTexts_WhyEmpty(ranked)) : board;
}

} // namespace

// Used by row on the menu and by page inside it, so the order must follow RankedRow, with the
// rules last.
const char *const kRankedLabels[3] = {"Find Ranked Match", "Global Top", "How Ranked Works"};

void HubRanked_Input(bool isOpen)
{
    const i32 page = sQv->rankedPage;
    if (page == 0)
        Ps_Prompt(kHubCross, "Enter");
    if (page == kGlobalTop)
        Ps_Prompt(kHubSides, "Change");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    if (Qv_Pressed(kGameCircle | kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        // Going back takes two steps: an inner page returns to the menu, and the menu returns to
        // the hub's home.
        if (page == 0)
            return Qv_SetMode(kHubHome);
        sQv->rankedPage = 0;
    } else if (page == 0) {
        Ps_Move(&sQv->rankedRow, std::size(kRankedLabels));
        if (Qv_Pressed(kGameCross))
            openRow(sQv->rankedRow);
    } else if (const i32 step = Ps_Side(); step && page == kGlobalTop) {
        Port_RankedPage(step);
        Screen_PlaySound(kScreenMove);
    }
}

void HubRanked_Focus(char *out, i32 size)
{
    const i32 page = sQv->rankedPage;
    RankedView ranked;
    Port_RankedView(&ranked);
    std::string text = PortText_Line(kRankedLabels[page ? page : sQv->rankedRow]);
    // Rating and streak are added just when the view's state is 1, the value that Qv_RankedStart
    // calls open.
    if (page == 0 && sQv->rankedRow == kFind && ranked.state == 1)
        text += std::string(". ") + HubText_Fill("Rating: %d", ranked.rating).text + ". " +
                HubText_Fill("Streak: %d wins (+%d pts)", ranked.streakWins, ranked.streakPoints).text;
    else if (page == kGlobalTop)
        text += ": " + getBoard(ranked);
    else if (page)
        text += ". " + RankedRules_GetText(ranked);
    Text_Copy(out, static_cast<size_t>(size), text);
}
