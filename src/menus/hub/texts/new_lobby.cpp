#include "menus/hub/tag/options.h"
#include "menus/hub/texts/text.h"

#include "net/rollback.h"
#include "speech/cut.h"

#include <iterator>

namespace {

enum LobbyRow : i32 { kConnection, kBattle, kTimeLimit, kSpeed, kRollback, kDelay, kPort };

constexpr const char *kBattles[] = {"One on One", "Teams", "10 DP", "15 DP", "20 DP"};
constexpr const char *kTimes[] = {"60 seconds", "90 seconds", "180 seconds", "240 seconds", "No limit"};

HubLine getRollback()
{
    constexpr i32 kAutomatic = 10;
    if (!Port_RollCan())
        return HubText_Fill("Unavailable");
    if (sQv->rollback == kAutomatic)
        return HubText_Fill("Automatic");
    return sQv->rollback > 0 ? HubText_Fill("UP TO %d FRAMES", sQv->rollback) : HubText_Fill("Off");
}

HubLine getValue(i32 row)
{
    switch (row) {
    case kConnection:
        return HubText_Fill(sQv->connection ? "By Address" : "Room Code");
    case kBattle:
        return HubText_Fill(kBattles[sQv->battle]);
    case kTimeLimit:
        return HubText_Fill(kTimes[sQv->timeLimit]);
    case kSpeed:
        return HubText_Fill("%d%%", sQv->speed);
    case kRollback:
        return getRollback();
    case kDelay:
        if (sQv->inputDelay < 0)
            return HubText_Fill("Automatic");
        return HubText_Fill(sQv->inputDelay == 1 ? "%d FRAME" : "%d FRAMES", sQv->inputDelay);
    case kPort:
        return sQv->connection ? HubText_Fill("%d", sQv->port) : HubText_Fill("Automatic");
    default:
        return HubText_Fill("");
    }
}

} // namespace

void NewLobbyTexts_Draw()
{
    HubText_DrawHeading(24.0_r, 54.0_r, "CREATE MATCH");
    const RowList list = {sQv->lobbyRow, 78.0_r, 29.0_r};
    for (i32 row = 0; row < i32{std::size(kNewLobbyLabels)}; row++)
        HubText_DrawRow(list, row, kNewLobbyLabels[row], getValue(row).text);
}

void HubNewLobby_Focus(char *out, i32 size)
{
    HubOption option = {kNewLobbyLabels[sQv->lobbyRow]};
    Text_Copy(option.value, sizeof option.value, getValue(sQv->lobbyRow).text);
    HubOption_Say(option, out, size);
}
