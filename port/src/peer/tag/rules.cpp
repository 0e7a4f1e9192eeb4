// The rules of a room: its own where machines share it, else the player's settings.
#include "battle/tag.h"
#include "core/settings.h"
#include "peer/tag/client.h"
#include "peer/tag_lobby.h"

#include <cstring>
#include <utility>

// 0 for a room without shared rules.
static i32 sharedOption(const char *key)
{
    // A version of 0 marks a room without shared rules. An unknown key has a negative index and
    // also gives 0.
    const TtOptions &options = sTagClient.room.options;
    const i32 index = options.version ? Tt_OptionIndex(key) : -1;
    return index >= 0 ? static_cast<i32>(Tt_OptionWord(&options, index)) : 0;
}

// In a network room the fallback plays no part: an unknown key gives 0 there, not the fallback.
i32 Port_TagOption(const char *key, i32 fallback)
{
    return Port_TagNetwork() ? sharedOption(key) : Port_Setting(key, fallback);
}

i32 Port_TagRule(TagRuleId id)
{
    const TagRule &rule = kTagRules[id];
    const i32 value = Port_TagOption(rule.key, rule.usual);
    // Whatever the source, a value that the rule does not allow is replaced by the usual one, so
    // callers need no range check of their own. That also covers the 0 of a room without shared
    // rules.
    return rule.allows(value) ? value : rule.usual;
}

i32 Port_TagSharedOption(const char *key, i32 fallback)
{
    return sTagClient.room.phase ? Port_TagOption(key, fallback) : Port_Setting(key, fallback);
}

// The host's new rules for the room. They hold with its next snapshot.
static i32 share(const TtOptions &options)
{
    const TtRoom &room = sTagClient.room;
    // One change at a time. Each record carries the complete options, built from the room's
    // present copy, so a second change made before the first is answered would undo the first.
    const bool mayChange = room.phase == kRoomOpen && TagClient_IsHost() && room.options.version &&
                           !sTagPlans.isQuickMatch && !sTagClient.awaitsOptions;
    if (!mayChange || !sTagClient.transport || !Tt_OptionsValid(&options))
        return 0;
    auto record = Ttw_New<TagSetOptionsRecord>(kTagSetOptions, room.epoch);
    record.options = options;
    sTagClient.awaitsOptions = true;
    TagClient_Send(record);
    return 1;
}

i32 Port_TagSharedSave(const char *key, i32 value)
{
    // Outside a room the value goes to the player's own settings, and that counts as success.
    if (!Port_TagNetwork() || !sTagClient.room.phase) {
        Port_SettingSave(key, value);
        return 1;
    }
    // The edit is made in a copy. The room itself keeps its old rules until the coordinator's
    // answer comes.
    TtOptions options = sTagClient.room.options;
    const i32 index = Tt_OptionIndex(key);
    if (index < 0)
        return 0;
    Tt_SetOptionWord(&options, index, static_cast<u32>(value));
    return share(options);
}

// Where the rules hold the member of a team, by his place in it; -1 for nobody's.
static i32 findRules(i32 team, i32 place)
{
    // Rules stay filed under the lobby place, while seats may have moved together since. Whoever
    // sat at 7 in the lobby and now has seat 3 still has his rules at index 7.
    for (i32 seat = 0; seat < Port_TagSlots(); seat++)
        if (Port_TagTeam(seat) == team && Port_TagTeamIndex(seat) == place)
            return sTagClient.room.seats[seat].lobbyIndex;
    return -1;
}

i32 Port_TagSharedCombat(i32 team, i32 place, i32 word, i32 write)
{
    TtOptions options = sTagClient.room.options;
    const i32 index = findRules(team, place);
    if (!Port_TagRulesV2() || index < 0)
        return TagCombat::kUsual;
    // The exchange touches only the local copy. A read and a refused write both return the old
    // word, so a caller sees a refusal when it does not get its own word back.
    const u32 old = std::exchange(options.combat[index], static_cast<u32>(word));
    return write && share(options) ? word : static_cast<i32>(old);
}

// The team's words go out in one record. Separate calls for each place would fail after the first,
// because share refuses while an answer is awaited.
i32 Port_TagSharedCombatTeam(i32 team, i32 word)
{
    if (!Port_TagRulesV2() || team < 0 || team > 1)
        return 0;
    TtOptions options = sTagClient.room.options;
    for (i32 place = 0; place < Port_TagTeamSlots(team); place++)
        options.combat[findRules(team, place)] = static_cast<u32>(word);
    return share(options);
}

i32 Port_TagSharedHealth(i32 team, i32 place, TagHealthRule *rule, i32 write)
{
    TtOptions options = sTagClient.room.options;
    const i32 index = findRules(team, place);
    // Health rules exist in every version of shared rules, so any version but 0 will do here,
    // while combat words need version 2.
    if (!options.version || index < 0)
        return 0;
    if (!write) {
        std::memcpy(rule, &options.health[index], sizeof *rule);
        return 1;
    }
    std::memcpy(&options.health[index], rule, sizeof *rule);
    return share(options);
}

i32 Port_TagSharedHealthAll(const TagHealthRule rules[2][5])
{
    TtOptions options = sTagClient.room.options;
    for (i32 seat = 0; seat < Port_TagSlots(); seat++) {
        const i32 place = Port_TagTeamIndex(seat);
        // A place that the table lacks ends the call before anything is sent, so the rules change
        // for all seats or for none.
        if (place >= kTtTeamSize)
            return 0;
        // The caller's table goes by team and place, the room's by lobby place.
        std::memcpy(&options.health[sTagClient.room.seats[seat].lobbyIndex], &rules[Port_TagTeam(seat)][place],
                    sizeof(TtHealth));
    }
    return share(options);
}

i32 Port_TagOfflineCustom()
{
    if (Port_TagNetwork())
        return sharedOption(kTagRules[kTagItems].key);
    // Without a network, only offline mode with items disallowed gives 0.
    return !sTagClient.offlineMode || sTagClient.allowsItems;
}

i32 Port_TagOfflineBeans()
{
    return Port_TagNetwork() ? sharedOption(kTagRules[kTagBeans].key) : sTagClient.beans;
}

// Fighters whose rules the room has; null for others.
static const TtSeat *seatWithRules(i32 actor)
{
    return actor < Tt_Count(&sTagClient.room) ? TagClient_GetSeat(actor) : nullptr;
}

u32 Port_TagActorCombat(i32 actor)
{
    const TtSeat *seat = seatWithRules(actor);
    // Fighters without a seat, and rooms whose rules have no combat words, get the usual word.
    return seat && Port_TagRulesV2() ? sTagClient.room.options.combat[seat->lobbyIndex] : TagCombat::kUsual;
}

i32 Port_TagActorHealth(i32 actor, i32 words[5])
{
    const TtSeat *seat = seatWithRules(actor);
    // On 0 the caller's words stay as they were.
    if (!seat || !sTagClient.room.options.version)
        return 0;
    std::memcpy(words, &sTagClient.room.options.health[seat->lobbyIndex], sizeof(TtHealth));
    return 1;
}

const ItemSet *Port_TagPlayerItems(i32 seat)
{
    const TtSeat *player = seatWithRules(seat);
    return player && sTagClient.room.options.version ? reinterpret_cast<const ItemSet *>(player->items) : nullptr;
}

i32 Port_TagRulesV2()
{
    return sTagClient.room.options.version == 2;
}

i32 Port_TagSharedReady()
{
    // The same two conditions stand in share, so while this is 0 a change would be refused.
    return sTagClient.room.options.version && !sTagClient.awaitsOptions;
}
