// What the hub remembers from one visit to the next.
#include "menus/hub/hub.h"
#include "menus/hub/parts.h"

#include "core/settings.h"
#include "net/rollback.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "peer/tag_rules.h"

#include <algorithm>

namespace {

// One stored number: its key, the hub field it fills, the value used by default, and the lowest
// and highest allowed.
struct HubSetting {
    const char *name;
    i32 QvHub::*field;
    i32 fallback, low, high;
};
// The limits guard arrays elsewhere: 0 to 8 fits the nine region names, and 0 to 160 fits the 161
// fighters of Hub_FindFighter.
constexpr HubSetting kSettings[] = {
    {"tag_team_size", &QvHub::teamSize, 2, 2, 5},  {"tag_team_difficulty", &QvHub::cpuDifficulty, 2, 0, 4},
    {"qvo_battle", &QvHub::battle, 0, 0, 4},       {"qvo_time", &QvHub::timeLimit, 3, 0, 4},
    {"net_delay2", &QvHub::inputDelay, -1, -1, 6}, {"net_port", &QvHub::port, 7000, 1024, 65535},
    {"qvo_region", &QvHub::region, 0, 0, 8},       {"qvo_spar_me", &QvHub::sparMe, 0, 0, 160},
    {"qvo_spar_foe", &QvHub::sparFoe, 31, 0, 160},
};

void readTeams()
{
    constexpr i32 kOwnTeams = 3;
    const i32 left = Port_Setting("tag_team_left", sQv->teamSize),
              right = Port_Setting("tag_team_right", sQv->teamSize);
    // One bad side resets both: a stored 3 against 6 becomes 2 against 2, not 3 against 2.
    const bool isValid = std::min(left, right) >= 1 && std::max(left, right) <= 5;
    sQv->teamLeft = isValid ? left : 2;
    sQv->teamRight = isValid ? right : 2;
    const bool isEven = sQv->teamLeft == sQv->teamRight;
    // Two against two is format 0 and five against five is 1. Other sizes, such as 3 against 3 or
    // 2 against 5, count as the player's own teams.
    sQv->tagFormat = isEven && sQv->teamLeft == 2 ? 0 : isEven && sQv->teamLeft == 5 ? 1 : kOwnTeams;
}

i32 readRollback()
{
    constexpr i32 kMost = 10;
    if (!Port_RollCan())
        return 0;
    const i32 frames = Port_Setting("net_rollback2", kMost);
    // The result is even and at most 10: 7 becomes 6, 1 becomes 0, and both -1 and 12 become 10.
    return frames < 0 || frames >= kMost ? kMost : frames & ~1;
}

i32 readRule(TagRuleId id)
{
    const TagRule &rule = kTagRules[id];
    return Qv_ReadSetting(rule.key, rule.usual, rule.least, rule.most);
}

void readLocalSection()
{
    HubSectionSetup *local = &sQv->sectionSave[0];
    local->teamLeft = Qv_ReadSetting("tag_off_left", 2, 1, 5);
    local->teamRight = Qv_ReadSetting("tag_off_right", 2, 1, 5);
    local->timeLimit = Qv_ReadSetting("tag_off_time", 3, 0, 4);
    local->cpuDifficulty = Qv_ReadSetting("tag_off_cpu", 2, 0, 4);
    // In this mode the left team has at least two places, so a stored size of 1 is raised to 2.
    if (sTagOfflineMode == kPlayTogether)
        local->teamLeft = std::max(local->teamLeft, 2);
    sTagOfflinePresets = readRule(kTagItems);
    sTagOfflineBeans = readRule(kTagBeans);
}

} // namespace

// Fills the hub's fields from the stored settings. The table goes first, because later steps build
// on its values.
void Hub_ReadSettings()
{
    for (const HubSetting &setting : kSettings)
        sQv->*setting.field = Qv_ReadSetting(setting.name, setting.fallback, setting.low, setting.high);
    sQv->search.queue = Qv_ReadSetting("klx_quick_mode", 0, 0, 3);
    // The stored fighter may not be on this disc, in which case the next one that is takes its
    // place.
    for (i32 QvHub::*fighter : {&QvHub::sparMe, &QvHub::sparFoe})
        sQv->*fighter = Hub_FindFighter(sQv->*fighter, 1);
    // Just a stored 1 means yes; any other number counts as no.
    sQv->cpuFill = Port_Setting("tag_team_cpu", 1) == 1;
    sQv->speed = Qv_ReadSetting("net_speed_host", Port_NetSpeedStandard(), 100, 150);
    sQv->rollback = readRollback();
    sQv->jointAttacks = 1;
    Port_SettingText("net_join_addr", "", sQv->address, sizeof sQv->address);
    sQv->addressLen = Ps_Len(sQv->address);
    // Must follow the table, since teamSize is the default for both sides.
    readTeams();
    if (!Qv_IsPlain())
        readLocalSection();
}
