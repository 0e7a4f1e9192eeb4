// A member's record from the items that he carries.
#include "battle/setup.h"

#include "menus/roster.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "peer/tag_room.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr u32 kForcesAlternateForm = 0x08000000; // in ability word 3

i32 isRestricted()
{
    return Port_NetItemsRestricted() || (Port_TagNetwork() && !Port_TagOfflineCustom());
}

i32 isAllowedAnywhere(u16 item)
{
    return (item >= 114 && item <= 124) || item == 133 || item == 134;
}

void dropItems(ItemSet *set, i32 restricted)
{
    for (u16 &item : set->items) {
        if (item > SaveData::kItems || (restricted && !isAllowedAnywhere(item)))
            item = 0;
    }
}

} // namespace

void BtlMember_Init(BattleSetupMember *member, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                    Real startHealth, const ItemSet *items)
{
    *member = {};
    member->character = character;
    if (items)
        member->items = *items;
    BtlMember_ApplyItems(member);
    member->costume = costume;
    member->alternateForm = member->abilities[3] & kForcesAlternateForm ? 1 : alternateForm;
    member->cpuLevel = cpuLevel;
    member->startHealth = startHealth;
}

void BtlMember_ApplyItems(BattleSetupMember *member)
{
    const i32 restricted = isRestricted();
    dropItems(&member->items, restricted);

    ItemStats stats;
    u32 abilities[4];
    ItemSet_GetStats(&member->items, &stats, abilities, member->character);
    member->aiType = stats.aiType;

    const auto [s0, s1, s2, s3] = stats.stats;
    const i32 bonuses[8] = {0, s2, s0, s1, s2, s3, s3, s3};
    constexpr u32 kAllowedAbilities[4] = {0, 0, 0x007FE000, 0x0C100000};
    for (i32 i = 0; i < 8; i++)
        member->statBonuses[i] = restricted ? 0 : bonuses[i];
    for (i32 i = 0; i < 4; i++)
        member->abilities[i] = restricted ? abilities[i] & kAllowedAbilities[i] : abilities[i];
}

void BtlMember_ClampBonus(BattleSetupMember *member, i32 wide)
{
    constexpr i32 kLeast = -20, kMost = 20, kMostWide = 60;
    for (i32 &bonus : member->statBonuses)
        bonus = std::clamp(bonus, kLeast, wide ? kMostWide : kMost);
}
