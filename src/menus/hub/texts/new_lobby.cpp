#include "menus/hub/tag/options.h"
#include "menus/hub/texts/text.h"

#include "net/rollback.h"
#include "text/cut.h"

#include <iterator>

namespace {

enum LobbyRow : i32 { kRollback = 4, kDelay, kPort };

HubLine getRollback()
{
    constexpr i32 kAutomatic = 10;
    if (!Port_RollCan())
        return HubText_Fill("Unavailable");
    if (sQv->rollback == kAutomatic)
        return HubText_Fill("Automatic");
    return sQv->rollback > 0 ? HubText_Fill("UP TO %d FRAMES", sQv->rollback) : HubText_Fill("Off");
}

HubLine getDelay()
{
    const i32 delay = sQv->inputDelay;
    return delay < 0 ? HubText_Fill("Automatic") : HubText_Fill(delay == 1 ? "%d FRAME" : "%d FRAMES", delay);
}

HubOption getOption(i32 row)
{
    HubOption option = HubChoice_Describe(kNewLobbyRows[row], "%d%%");
    const auto fill = [&](const HubLine &value) { Text_Copy(option.value, sizeof option.value, value.text); };
    if (row == kRollback)
        fill(getRollback());
    else if (row == kDelay)
        fill(getDelay());
    else if (row == kPort)
        fill(sQv->connection ? HubText_Fill("%d", sQv->port) : HubText_Fill("Automatic"));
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
