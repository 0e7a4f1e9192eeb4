#include "menus/hub/tag/options.h"
#include "menus/hub/texts/text.h"

#include "net/rollback.h"

#include <iterator>

namespace {

enum LobbyRow : i32 { kRollback = 4, kDelay, kPort };

const char *getRollback()
{
    constexpr i32 kAutomatic = 10;
    if (!Port_RollCan())
        return "Unavailable";
    if (sQv->rollback == kAutomatic)
        return "Automatic";
    return sQv->rollback > 0 ? "UP TO %d FRAMES" : "Off";
}

HubOption getOption(i32 row)
{
    HubOption option = HubChoice_Describe(kNewLobbyRows[row], "%d%%");
    const auto fill = [&](const char *english, i32 value) {
        std::snprintf(option.value, sizeof option.value, PortText_Line(english), value);
    };
    const i32 delay = sQv->inputDelay;
    if (row == kRollback)
        fill(getRollback(), sQv->rollback);
    else if (row == kDelay)
        fill(delay < 0 ? "Automatic" : delay == 1 ? "%d FRAME" : "%d FRAMES", delay);
    else if (row == kPort)
        fill(sQv->connection ? "%d" : "Automatic", sQv->port);
    return option;
}

} // namespace

void NewLobbyTexts_Draw()
{
    HubText_DrawHeading(24.0_r, 54.0_r, "CREATE MATCH");
    const RowList list = {sQv->lobbyRow, 78.0_r, 29.0_r};
    for (i32 row = 0; row < i32{std::size(kNewLobbyRows)}; row++) {
        const HubOption option = getOption(row);
        HubText_DrawRow(list, row, option.label, option.value);
    }
}

void HubNewLobby_Focus(char *out, i32 size)
{
    HubOption_Say(getOption(sQv->lobbyRow), out, size);
}
