#include "menus/hub/help/ranked_rules.h"
#include "menus/hub/texts/text.h"

#include "online/profile.h"

#include <algorithm>
#include <iterator>

namespace {

void drawCentred(Real middle, const char *english, i32 style = kTextPlain)
{
    HubText_Draw(
        {.x = 157.0_r, .middle = middle, .size = 0.52_r, .room = 260.0_r, .style = style, .align = kAlignCentre},
        english);
}

void drawMenu(const RankedView &ranked)
{
    HubText_Draw({.x = 28.0_r, .middle = 78.0_r, .room = 258.0_r, .style = kTextHeading}, "COMPETITIVE SEASON");
    HubText_Draw({.x = 28.0_r, .middle = 102.0_r, .size = 0.56_r, .room = 120.0_r}, "Battle");
    HubText_Draw(
        {.x = 286.0_r, .middle = 102.0_r, .size = 0.56_r, .room = 130.0_r, .style = kTextValue, .align = kAlignRight},
        "One on One");
    if (ranked.state == 1) {
        HubText_DrawRaw({.x = 28.0_r, .middle = 128.0_r, .size = 0.56_r, .room = 258.0_r},
                        HubText_Fill("Rating: %d", ranked.rating).text);
        HubText_DrawRaw({.x = 28.0_r, .middle = 152.0_r, .size = 0.56_r, .room = 258.0_r},
                        HubText_Fill("Streak: %d wins (+%d pts)", ranked.streakWins, ranked.streakPoints).text);
    } else {
        drawCentred(140.0_r, ranked.state < 0 ? "Ranked service unavailable" : "Loading Ranked status...");
    }
    for (i32 row = 0; row < i32{std::size(kRankedLabels)}; row++)
        HubText_Draw({.x = 42.0_r,
                      .middle = 209.0_r + 34.0_r * Real(row),
                      .size = 0.64_r,
                      .room = 230.0_r,
                      .style = row == sQv->rankedRow ? kTextLit : kTextPlain},
                     kRankedLabels[row]);
}

void drawTop(const RankedView &ranked)
{
    drawCentred(82.0_r, "Global Top", kTextHeading);
    const i32 count = std::clamp(ranked.pageEntries, 0, RankedView::kRows);
    for (i32 i = 0; i < count; i++) {
        const Real middle = 110.0_r + 22.0_r * Real(i);
        HubLine line;
        std::snprintf(line.text, sizeof line.text, "%d. %s", ranked.page * RankedView::kRows + i + 1,
                      ranked.pageRows[i].name);
        HubText_DrawRaw({.x = 28.0_r, .middle = middle, .size = 0.56_r, .room = 190.0_r}, line.text);
        HubText_DrawRaw({.x = 286.0_r, .middle = middle, .size = 0.56_r, .style = kTextValue, .align = kAlignRight},
                        HubText_Fill("%d", ranked.pageRows[i].rating).text);
    }
    if (!count)
        drawCentred(150.0_r, RankedTexts_WhyEmpty(ranked));
    else
        HubText_DrawRaw({.x = 157.0_r, .middle = 226.0_r, .size = 0.52_r, .align = kAlignCentre},
                        HubText_Fill("Page %d/%d", ranked.page + 1, std::max(ranked.pages, 1)).text);
    drawCentred(252.0_r, "Updates every 10 minutes.");
    drawCentred(274.0_r, ranked.monthlyReset ? "Monthly reset: 1st at 00:00" : "Weekly reset: Sunday 23:59");
    drawCentred(294.0_r, "Argentina time (UTC-3)");
}

} // namespace

const char *RankedTexts_WhyEmpty(const RankedView &ranked)
{
    if (ranked.boardState == 0)
        return "Loading Global Top...";
    return ranked.boardState < 0 ? "Global Top unavailable" : "No ranking published yet.";
}

void RankedTexts_Draw()
{
    RankedView ranked;
    Port_RankedView(&ranked);
    if (sQv->rankedPage == 0)
        return drawMenu(ranked);
    if (sQv->rankedPage == 1)
        return drawTop(ranked);
    drawCentred(82.0_r, "How Ranked Works", kTextHeading);
    RankedRules_Draw(ranked, 96.0_r);
}
