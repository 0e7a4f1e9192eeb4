#include "menus/hub/texts/text.h"

#include "net/session.h"
#include "peer/tag_lobby.h"

namespace {

constexpr const char *kTagModes[] = {"One on One", "Free for All", "2 vs 2", "5 vs 5"};

void drawWaitingPlayers(i32 place, const char *label, i32 queue, i32 count)
{
    const Real middle = 260.0_r + 16.0_r * Real(place);
    const bool isKnown = count >= 0 && !Qv_IsTesting();
    HubText_Draw({.x = 28.0_r,
                  .middle = middle,
                  .size = 0.5_r,
                  .room = 130.0_r,
                  .style = queue == sQv->search.queue ? kTextSelected : kTextPlain},
                 label);
    const HubLine value = isKnown ? HubText_Fill("%d WAITING", count) : HubText_Fill("...");
    HubText_DrawRaw({.x = 286.0_r,
                     .middle = middle,
                     .size = 0.5_r,
                     .room = 120.0_r,
                     .style = isKnown && count ? kTextGood : kTextValue,
                     .align = kAlignRight},
                    value.text);
}

void drawQueues()
{
    if (!sQv->quickTeams) {
        drawWaitingPlayers(0, "One on One", 0, Port_LobbyQueueWaiting(0));
        drawWaitingPlayers(1, "Teams", 1, Port_LobbyQueueWaiting(1));
        return;
    }
    for (i32 queue = 1; queue < 4; queue++)
        drawWaitingPlayers(queue - 1, kTagModes[queue], queue, Port_TagQueueWaiting(queue - 1));
}

HubLine getHint()
{
    constexpr i32 kAutomatic = 0, kAnywhere = 8, kWidenSeconds = 40;
    if (!sQv->quickTeams && sQv->search.queue)
        return HubText_Fill("NO TIME LIMIT - %d%% SPEED", Port_NetSpeedStandard());
    if (sQv->region == kAutomatic)
        return HubText_Fill("RIVALS NEAR YOU FIRST, THEN ANYWHERE");
    if (sQv->region == kAnywhere)
        return HubText_Fill("THE NEXT RIVAL, WHEREVER: THE FASTEST");
    return HubText_Fill("PLAYERS THERE FIRST, EVERYONE AFTER %d S", kWidenSeconds);
}

HubLine getFighter(i32 character)
{
    constexpr i32 kLastFighter = 160;
    HubLine name = {"-"};
    if (character <= kLastFighter)
        Qv_FighterName(name.text, sizeof name.text, character);
    return name;
}

} // namespace

void QuickMatchTexts_Draw()
{
    const RowList list = {sQv->quickRow, 110.0_r, 34.0_r};
    const char *battle = sQv->quickTeams     ? kTagModes[sQv->search.queue]
                         : sQv->search.queue ? "TEAMS (UP TO 5)"
                                             : "ONE ON ONE";
    HubText_DrawHeading(24.0_r, 84.0_r, "PICK YOUR BATTLE");
    HubText_DrawRow(list, 0, "Battle", PortText_Line(battle));
    HubText_DrawRow(list, 1, "Region", PortText_Line(kRegionNames[sQv->region]));
    HubText_DrawRow(list, 2, "Search", "");
    HubText_Draw({.x = 28.0_r, .middle = 243.0_r, .size = 0.52_r, .room = 250.0_r, .style = kTextHeading},
                 "WAITING RIGHT NOW");
    drawQueues();
    HubText_DrawRaw({.x = 157.0_r, .middle = 314.0_r, .size = 0.46_r, .room = 264.0_r, .align = kAlignCentre},
                    getHint().text);
}

void WaitingTexts_Draw()
{
    const RowList list = {sQv->waitRow, 110.0_r, 34.0_r};
    HubText_DrawHeading(24.0_r, 84.0_r, "SPARRING AT THE TOURNAMENT");
    HubText_DrawRow(list, 0, "You", getFighter(sQv->sparMe).text);
    HubText_DrawRow(list, 1, "Partner", getFighter(sQv->sparFoe).text);
    HubText_DrawRow(list, 2, "Start Training", "");

    const auto place = [](Real middle, i32 style) {
        return TextPlace{
            .x = 157.0_r, .middle = middle, .size = 0.52_r, .room = 260.0_r, .style = style, .align = kAlignCentre};
    };
    HubText_Draw(place(246.0_r, kTextHeading),
                 sQv->search.kind == kSearchQuick ? "QUICK MATCH SEARCH" : "JOINING A LOBBY");
    HubText_DrawRaw(place(266.0_r, kTextGood), HubText_GetClock("SEARCHING  %d:%02d", sQv->search.frames).text);
    HubText_Draw(place(290.0_r, kTextPlain), "THE MATCH STARTS THE MOMENT");
    HubText_Draw(place(308.0_r, kTextPlain), "YOUR RIVAL ARRIVES");
}
