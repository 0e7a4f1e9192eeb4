// The rules of a room: its own where machines share it, else the player's settings.
#include "core/settings.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <cstring>

// 0 for a room without shared rules.
static i32 sharedOption(const char *key)
{
    const TtOptions &options = sTagClient.room.options;
    const i32 index = options.version ? Tt_OptionIndex(key) : -1;
    return index >= 0 ? static_cast<i32>(Tt_OptionWord(&options, index)) : 0;
}

i32 Port_TagOption(const char *key, i32 fallback)
{
    return Port_TagNetwork() ? sharedOption(key) : Port_Setting(key, fallback);
}

i32 Port_TagSharedOption(const char *key, i32 fallback)
{
    return sTagClient.room.phase ? Port_TagOption(key, fallback) : Port_Setting(key, fallback);
}

i32 Port_TagSharedSave(const char *key, i32 value)
{
    Port_SettingSave(key, value);
    return 1;
}

i32 Port_TagOfflineCustom()
{
    if (Port_TagNetwork())
        return sharedOption("tag_off_custom");
    return !sTagClient.offlineMode || sTagClient.allowsItems;
}

i32 Port_TagOfflineBeans()
{
    return Port_TagNetwork() ? sharedOption("tag_off_qelvan") : sTagClient.beans;
}

// Fighters whose rules the room has; null for others.
static const TtSeat *seatWithRules(i32 actor)
{
    return actor < Tt_Count(&sTagClient.room) ? TagClient_GetSeat(actor) : nullptr;
}

u32 Port_TagActorCombat(i32 actor)
{
    const TtSeat *seat = seatWithRules(actor);
    return seat && Port_TagRulesV2() ? sTagClient.room.options.combat[seat->lobbyIndex] : TagCombat::kUsual;
}

i32 Port_TagActorHealth(i32 actor, i32 words[5])
{
    const TtSeat *seat = seatWithRules(actor);
    if (!seat || !Port_TagSharedReady())
        return 0;
    std::memcpy(words, &sTagClient.room.options.health[seat->lobbyIndex], sizeof(TtHealth));
    return 1;
}

const ItemSet *Port_TagPlayerItems(i32 seat)
{
    const TtSeat *player = seatWithRules(seat);
    return player && Port_TagSharedReady() ? reinterpret_cast<const ItemSet *>(player->items) : nullptr;
}

i32 Port_TagRulesV2()
{
    return sTagClient.room.options.version == 2;
}

i32 Port_TagSharedReady()
{
    return sTagClient.room.options.version != 0;
}
