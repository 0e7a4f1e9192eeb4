#include "gs/placement/clip_rules.h"

#include "gs/placement/placement.h"

#include <climits>
#include <initializer_list>
#include <string_view>

namespace {

// A bit for each menu screen.
using Screens = u64;

constexpr Screens on(std::initializer_list<i32> ids)
{
    Screens screens = 0;
    for (const i32 id : ids)
        screens |= Screens{1} << id;
    return screens;
}
constexpr Screens kEverywhere = ~Screens{0};
constexpr Screens kModes = kEverywhere << 10; // all but the title, the main menu and the first selections
constexpr Screens kCustomSelections = on({19, 23, 24, 25});

// Whether the clip is drawn by its movie itself or belongs to another clip.
enum class Owner { kAny, kMovie, kClip };
constexpr Owner kTop = Owner::kMovie;
constexpr Owner kAny = Owner::kAny;

enum class Match { kStarts, kIs, kEnds };
constexpr Match kStarts = Match::kStarts;
constexpr Match kIs = Match::kIs;
constexpr Match kEnds = Match::kEnds;

// In the duel menu this depends on whether its settings are open.
constexpr i32 kDuelSettingsPart = 100;

struct ClipRule {
    Screens screens;
    Owner owner;
    Match match;
    std::string_view name;
    i32 part;
    i32 belowX = INT_MAX;
    std::string_view notStarting = {};
    std::string_view norStarting = {};
};

// The first rule that fits decides. Parts 2 and 3 are the left and right edge.
constexpr ClipRule kRules[] = {
    {kEverywhere, kAny, kStarts, "mc_bg_", 1},
    {kEverywhere, kAny, kStarts, "mc_kumo_", 1},
    {on({1}), kAny, kStarts, "mc_menu_plate_", 4},

    {on({2}), kAny, kStarts, "mc_menu_plate_", 2},
    {on({2}), kAny, kStarts, "mc_icon", 2},
    {on({2}), kAny, kStarts, "mc_title", 2},
    {on({2}), kAny, kStarts, "mc_ch_a_db_", 2},
    {on({2}), kAny, kStarts, "mc_zephraball", 2},
    {on({2}), kAny, kStarts, "mc_menu_yajirusi", 2},
    {on({2}), kAny, kStarts, "mc_chara_db", 2},
    {on({2}), kTop, kIs, "mc_window_up_02", 6},
    {on({2}), kAny, kStarts, "mc_guide_", 3},
    {on({2}), kAny, kStarts, "mc_uide_", 3},

    {on({3}), kAny, kEnds, "_l", 2, INT_MAX, "mc_single_chara_", "mc_face_mask_"},
    {on({3}), kAny, kEnds, "_r", 3, INT_MAX, "mc_single_chara_", "mc_face_mask_"},
    {on({3}), kTop, kStarts, "mc_dp_total_l_", 2},
    {on({3}), kTop, kStarts, "mc_dp_total_r_", 3},

    {on({31}), kTop, kStarts, "mc_menu_plate_", 4},

    {on({32}), kTop, kIs, "mc_at_plate", 5},
    {on({32}), kTop, kIs, "mc_df_plate", 5},
    {on({32}), kTop, kStarts, "mc_plate_orrelin", 5},
    {on({32}), kTop, kIs, "mc_chara_pt_plate", 17},
    {on({32}), kTop, kIs, "mc_point_plate", 16},
    {on({32}), kTop, kStarts, "mc_sim_botan", 6},
    {on({32}), kTop, kIs, "mc_icon_timer", 6},

    {on({38}), kTop, kStarts, "mc_item_details", 4},
    {on({38}), kTop, kStarts, "mc_reconfir_plate_", 4},
    {on({38}), kTop, kStarts, "mc_list_plate_", 4},
    {on({38}), kTop, kStarts, "mc_dammy_text_", 4},
    {on({38}), kTop, kStarts, "mc_font_get", 4},
    {on({38}), kTop, kStarts, "mc_pay_num_", 3},
    {on({38}), kTop, kStarts, "mc_item_num_", 3},

    {on({20}), kAny, kIs, "mc_yajirusi_l", 0},
    {on({20}), kAny, kIs, "mc_yajirusi_r", 0},
    {on({20}), kTop, kStarts, "mc_menu_text_", 0},
    {on({20}), kTop, kIs, "mc_suji_01", 0},
    {on({20}), kTop, kStarts, "mc_zephraball_off_", 0},
    {on({20}), kTop, kStarts, "mc_plate_text_", 0},
    {on({20}), kTop, kIs, "mc_timer", 3},
    {on({20}), kTop, kStarts, "mc_taikai", 3},
    {on({20}), kTop, kStarts, "mc_menu_plate_", 3},
    {on({20}), kTop, kStarts, "mc_yajirusi_", 3},

    {on({53}), kTop, kStarts, "mc_window_up_", 1},
    {on({53}), kTop, kIs, "mc_dammy_text", 0},
    {on({53}), kTop, kIs, "mc_icon_voice_play", 0},
    {on({53}), kTop, kStarts, "mc_ch_base_", kClipIsMeasured},
    {on({53}), kTop, kIs, "mc_yajirusi_left", 2},
    {on({53}), kTop, kIs, "mc_yajirusi_right", 2},
    {on({53}), kTop, kStarts, "mc_guide_", 3},
    {on({53}), kTop, kStarts, "mc_menu_plate", 3},
    {on({53}), kTop, kIs, "mc_scroll_bar_point", 3},
    {on({53}), kTop, kStarts, "mc_yajirusi_", 3},
    {on({53}), kTop, kStarts, "mc_name_text_", 3},
    {on({53}), kTop, kStarts, "mc_form_text_", 3},
    {on({53}), kTop, kStarts, "mc_voice_text_", 3},
    {on({53}), kTop, kIs, "mc_single_chara_l", 2},

    {on({52}), kTop, kIs, "mc_message_text", 2},
    {on({52}), kAny, kStarts, "", kClipKeepsPart},

    {kModes, kTop, kIs, "mc_message_text", 2, 65},
    {kModes, kTop, kIs, "mc_message_text", kClipKeepsPart},

    {on({16}), kTop, kIs, "mc_kumo", 1},
    {on({16}), kTop, kStarts, "mc_kemuri_", 1},
    {on({16}), kTop, kStarts, "mc_battle_set_text_", kDuelSettingsPart},
    {on({16}), kTop, kStarts, "mc_set_", kDuelSettingsPart},
    {on({16}), kTop, kStarts, "mc_mode_", 2},
    {on({16}), kTop, kStarts, "mc_menu_plate_", 2},

    {on({14}), kTop, kStarts, "mc_line_", 1},
    {on({14}), kTop, kIs, "mc_noise", 4},
    {on({14}), kTop, kStarts, "mc_chara_", 3},
    {on({14}), kTop, kStarts, "mc_text_base_", 2},
    {on({14}), kTop, kStarts, "mc_point_text_", 2},
    {on({14}), kTop, kStarts, "mc_get_point_", 2},
    {on({14}), kTop, kStarts, "mc_total_point_", 2},
    {on({14}), kTop, kStarts, "mc_result_text_", 2},
    {on({14}), kTop, kStarts, "mc_dammy_text_", 2},
    {on({14}), kTop, kStarts, "mc_title_get", 2},
    {on({14}), kTop, kStarts, "mc_icon_get", 2},
    {on({14}), kTop, kIs, "mc_battle_text", 2},

    {on({18}), kTop, kStarts, "mc_menu_plate_", 3},
    {on({20}), kTop, kIs, "mc_world_chirashi", 10},
    {on({13}), kTop, kStarts, "mc_menu_plate_", 0},
    {on({13}), kTop, kStarts, "mc_level_plate_", 0},
    {on({13}), kTop, kStarts, "mc_scenario", 0},

    {on({19}), Owner::kClip, kStarts, "", kClipKeepsPart},
    {kCustomSelections, kTop, kEnds, "_l", 2, INT_MAX, "mc_single_chara_"},
    {kCustomSelections, kTop, kStarts, "mc_dp_total_l_", 2},
    {kCustomSelections, kTop, kStarts, "mc_color_", 4},
    {kCustomSelections, kTop, kStarts, "mc_custom_", 4},
    {kCustomSelections, kTop, kIs, "mc_yajirusi_left", 4},
    {kCustomSelections, kTop, kIs, "mc_yajirusi_right", 4},
    {kCustomSelections, kTop, kStarts, "mc_chara_chip_", 5},
    {kCustomSelections, kTop, kStarts, "mc_yajirusi_up", 5},
    {kCustomSelections, kTop, kStarts, "mc_yajirusi_down", 5},
    {kCustomSelections, kTop, kIs, "mc_plate", 5},
    {kCustomSelections, kTop, kIs, "mc_chara_mask", 5},
    {kCustomSelections, kTop, kStarts, "mc_item_", 4},
    {kCustomSelections, kTop, kStarts, "mc_icon_item_", 4},

    {on({37}), kTop, kStarts, "mc_chara_chip_", 5},
    {on({37}), kTop, kStarts, "mc_yajirusi_", 5},
    {on({37}), kTop, kStarts, "mc_name_", 5},
    {on({37}), kTop, kStarts, "mc_form_", 5},
    {on({37}), kTop, kIs, "mc_plate", 5},
    {on({37}), kTop, kIs, "mc_single_chara_l", 5},
    {on({37}), kTop, kIs, "mc_status_power_base", 4},
    {on({37}), kTop, kIs, "mc_status_base_1", 4},
    {on({37}), kTop, kIs, "mc_exp_bar_point", 4},
    {on({37}), kTop, kStarts, "mc_text_power_", 4},
    {on({37}), kTop, kStarts, "mc_ability_limit_", 4},
    {on({37}), kTop, kStarts, "mc_num_zp_", 4},

    {on({55}), kTop, kStarts, "mc_menu_plate_", 2},
    {on({55}), kTop, kStarts, "mc_yajirusi_", 2},
    {on({38}), kTop, kStarts, "menu_plate_", 2},
    {on({42}), kTop, kStarts, "mc_menu_plate_", 2},
    {on({39, 43}), kTop, kStarts, "mc_menu_plate_", 3},
    {on({39}), kTop, kStarts, "mc_bottom_plate_", 2},
    {on({39}), kAny, kStarts, "mc_layout_", 4},
    {(kModes & ~on({54})) | on({3}), kTop, kStarts, "mc_title", 2},
    {(kModes & ~on({54})) | on({3}), kTop, kIs, "mc_icon", 2},
    {on({13}), kAny, kStarts, "mc_yuragi_", 1},
    {on({13}), kAny, kStarts, "mc_taki", 1},
    {on({13}), kAny, kStarts, "mc_sakana", 1},
    {on({18, 38, 42}), kTop, kStarts, "mc_ch_", 1},
    {kModes, kTop, kStarts, "mc_guide_", kClipIsMeasured},
};

bool nameFits(const ClipRule &rule, std::string_view name)
{
    switch (rule.match) {
    case Match::kStarts:
        return name.starts_with(rule.name);
    case Match::kIs:
        return name == rule.name;
    default:
        const auto startsWith = [&](std::string_view start) { return !start.empty() && name.starts_with(start); };
        return name.size() > rule.name.size() && name.ends_with(rule.name) && !startsWith(rule.notStarting) &&
               !startsWith(rule.norStarting);
    }
}

bool fits(const ClipRule &rule, i32 screen, std::string_view name, i32 x, bool top)
{
    const bool owned = rule.owner == Owner::kAny || (rule.owner == Owner::kMovie) == top;
    return owned && (rule.screens >> screen & 1) && x < rule.belowX && nameFits(rule, name);
}

} // namespace

i32 ClipRules_Find(i32 screen, const char *name, i32 x, bool top, bool duelSettings)
{
    for (const ClipRule &rule : kRules) {
        if (fits(rule, screen, name, x, top))
            return rule.part == kDuelSettingsPart ? duelSettings ? 4 : 5 : rule.part;
    }
    return kClipKeepsPart;
}
