// The rules of team battles that players set one by one.
#pragma once

#include "platform/types.h"

// The members of a room exchange them in this order.
enum TagRuleId : i32 {
    kTagItems, // fighters carry their own
    kTagBeans,
    kTagJointAttacks,
    kTagFusion,
    kTagFusionSeconds,
    kTagReviveLeft,
    kTagReviveRight,
    kTagReviveSeconds,
    kTagReviveCharge, // helpers must charge their ki
    kTagReviveHealth, // percent
    kTagReviveRadius,
    kTagReviveCpu,     // computers help, too
    kTagReviveOpacity, // percent, of the marker
    kTagRuleCount,
};

struct TagRule {
    const char *key; // in the settings
    i32 usual, least, most;

    constexpr bool allows(i32 value) const { return value >= least && value <= most; }
};
constexpr TagRule kTagRules[kTagRuleCount] = {
    {"tag_off_custom", 1, 0, 1},        {"tag_off_qelvan", 0, 0, 5},          {"tag_off_joint", 1, 0, 1},
    {"tag_off_fusion", 1, 0, 1},        {"tag_fusion_seconds", 150, 10, 600}, {"tag_revive_team1", 0, 0, 1},
    {"tag_revive_team2", 0, 0, 1},      {"tag_revive_seconds", 10, 5, 20},    {"tag_revive_charge", 0, 0, 1},
    {"tag_revive_health", 25, 1, 100},  {"tag_revive_radius", 40, 20, 100},   {"tag_revive_cpu", 1, 0, 1},
    {"tag_revive_opacity", 30, 10, 80},
};

// What holds in the battle: the room's value or the player's own, and the usual one in place of one out of range.
i32 Port_TagRule(TagRuleId id);
