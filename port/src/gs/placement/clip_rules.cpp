/*
 * Chooses where a clip of the 2D menus goes in a wide picture, from the screen it is drawn on, its
 * name, its x and two flags. All the knowledge sits in one constant table that is searched from
 * the top, so a row for a special case has to stand above a broader row that would also fit. A row
 * is tested in two steps: screen, owner and x first, then the name. The search keeps no state, so
 * its answer depends on the arguments alone.
 */
#include "gs/placement/clip_rules.h"

#include "gs/placement/placement.h"

#include <climits>
#include <initializer_list>
#include <string_view>

namespace {

// A bit for each menu screen.
using Screens = u64;

// Sets one bit for each id, so that a rule can name several screens at once: on({kPageOptions,
// kPageDataCenter}) has bits 39 and 43. An id has to be from 0 to 63, as the set has 64 bits; in a
// constant such as kRules a larger one does not compile.
constexpr Screens on(std::initializer_list<i32> ids)
{
    Screens screens = 0;
    for (const i32 id : ids)
        screens |= Screens{1} << id;
    return screens;
}
constexpr Screens kEverywhere = ~Screens{0};
// The shift clears bits 0 to 9. A rule for the modes that should also hold on a lower screen has
// to add that screen, as the rows for mc_title and mc_icon do with kPageFighters, which is 3. A
// new page numbered from 10 to 63 falls under the plain kModes rows without a change here.
constexpr Screens kModes = kEverywhere << 10; // all but the title, the main menu and the first selections
// Bits 19, 23, 24 and 25. The rows for this set ask for clips of the movie itself; clips within
// other clips are settled for the tournament entry by the row just above them.
constexpr Screens kCustomSelections = on({kPageTournamentEntry, kPageUltimateSolo, kPageUltimateTeam, kPageCourses});

// Whether the clip is drawn by its movie itself or belongs to another clip.
enum class Owner { kAny, kMovie, kClip };
constexpr Owner kTop = Owner::kMovie;
constexpr Owner kAny = Owner::kAny;

// How a rule looks at the clip. kStarts with an empty name fits every clip, which the last row for
// kPageHub uses to end the search there. kHasFace leaves the name aside and asks for the clip's
// flag.
enum class Match { kStarts, kIs, kEnds, kHasFace };
constexpr Match kStarts = Match::kStarts;
constexpr Match kIs = Match::kIs;
constexpr Match kEnds = Match::kEnds;

// In the duel menu this depends on whether its settings are open.
constexpr i32 kDuelSettingsPart = 100;

// The rows fill these fields by position, so a new field belongs at the end and needs a default.
// The conditions are joined with "and": a row decides only when screen, owner, x and name all fit.
struct ClipRule {
    Screens screens;
    Owner owner;
    Match match;
    std::string_view name;
    // A MenuPart, kClipKeepsPart, kClipIsMeasured or kDuelSettingsPart. The last one is no
    // MenuPart and must not leave ClipRules_Find.
    i32 part;
    // The clip's x has to be smaller than this. On a mode's screen other than kPageHub,
    // mc_message_text of the movie gets kPartLeft at x 64; at 65 that row fails and the next one,
    // which has no limit, keeps the part.
    i32 belowX = INT_MAX;
    // This field and the next are read only for kEnds. On kPageFighters, mc_single_chara_l ends in
    // _l but begins with mc_single_chara_, so the row for kPartLeft passes it by.
    std::string_view notStarting = {};
    std::string_view norStarting = {};
};

// The first rule that fits decides. kPartLeft and kPartRight become kPartLeftEdge and kPartRightEdge.
constexpr ClipRule kRules[] = {
    {kEverywhere, kAny, kStarts, "mc_bg_", kPartFullScreen},
    {kEverywhere, kAny, kStarts, "mc_kumo_", kPartFullScreen},
    {on({kPageTitle}), kAny, kStarts, "mc_menu_plate_", kPartPanel},

    {on({kPageMainMenu}), kAny, kStarts, "mc_menu_plate_", kPartLeft},
    {on({kPageMainMenu}), kAny, kStarts, "mc_icon", kPartLeft},
    {on({kPageMainMenu}), kAny, kStarts, "mc_title", kPartLeft},
    {on({kPageMainMenu}), kAny, kStarts, "mc_ch_a_db_", kPartLeft},
    {on({kPageMainMenu}), kAny, kStarts, "mc_zephraball", kPartLeft},
    {on({kPageMainMenu}), kAny, kStarts, "mc_menu_yajirusi", kPartLeft},
    {on({kPageMainMenu}), kAny, kStarts, "mc_chara_db", kPartLeft},
    {on({kPageMainMenu}), kTop, kIs, "mc_window_up_02", kPartRightEdge},
    {on({kPageMainMenu}), kAny, kStarts, "mc_guide_", kPartRight},
    {on({kPageMainMenu}), kAny, kStarts, "mc_uide_", kPartRight},

    {on({kPageFighters}), kAny, kEnds, "_l", kPartLeft, INT_MAX, "mc_single_chara_", "mc_face_mask_"},
    {on({kPageFighters}), kAny, kEnds, "_r", kPartRight, INT_MAX, "mc_single_chara_", "mc_face_mask_"},
    {on({kPageFighters}), kTop, kStarts, "mc_dp_total_l_", kPartLeft},
    {on({kPageFighters}), kTop, kStarts, "mc_dp_total_r_", kPartRight},

    {on({kPageUltimate}), kTop, kStarts, "mc_menu_plate_", kPartPanel},

    {on({kPageSimDay}), kTop, kIs, "mc_at_plate", kPartLeftEdge},
    {on({kPageSimDay}), kTop, kIs, "mc_df_plate", kPartLeftEdge},
    {on({kPageSimDay}), kTop, kStarts, "mc_plate_orrelin", kPartLeftEdge},
    {on({kPageSimDay}), kTop, kIs, "mc_chara_pt_plate", kPartLeftEdgeRaised},
    {on({kPageSimDay}), kTop, kIs, "mc_point_plate", kPartPanelShifted},
    {on({kPageSimDay}), kTop, kStarts, "mc_sim_botan", kPartRightEdge},
    {on({kPageSimDay}), kTop, kIs, "mc_icon_timer", kPartRightEdge},

    {on({kPageShop}), kTop, kStarts, "mc_item_details", kPartPanel},
    {on({kPageShop}), kTop, kStarts, "mc_reconfir_plate_", kPartPanel},
    {on({kPageShop}), kTop, kStarts, "mc_list_plate_", kPartPanel},
    {on({kPageShop}), kTop, kStarts, "mc_dammy_text_", kPartPanel},
    {on({kPageShop}), kTop, kStarts, "mc_font_get", kPartPanel},
    {on({kPageShop}), kTop, kStarts, "mc_pay_num_", kPartRight},
    {on({kPageShop}), kTop, kStarts, "mc_item_num_", kPartRight},

    {on({kPageTournament}), kAny, kIs, "mc_yajirusi_l", kPartMiddle},
    {on({kPageTournament}), kAny, kIs, "mc_yajirusi_r", kPartMiddle},
    {on({kPageTournament}), kTop, kStarts, "mc_menu_text_", kPartMiddle},
    {on({kPageTournament}), kTop, kIs, "mc_suji_01", kPartMiddle},
    {on({kPageTournament}), kTop, kStarts, "mc_zephraball_off_", kPartMiddle},
    {on({kPageTournament}), kTop, kStarts, "mc_plate_text_", kPartMiddle},
    {on({kPageTournament}), kTop, kIs, "mc_timer", kPartRight},
    {on({kPageTournament}), kTop, kStarts, "mc_taikai", kPartRight},
    {on({kPageTournament}), kTop, kStarts, "mc_menu_plate_", kPartRight},
    {on({kPageTournament}), kTop, kStarts, "mc_yajirusi_", kPartRight},

    {on({kPageReferenceDetails}), kTop, kStarts, "mc_window_up_", kPartFullScreen},
    {on({kPageReferenceDetails}), kTop, kIs, "mc_dammy_text", kPartMiddle},
    {on({kPageReferenceDetails}), kTop, kIs, "mc_icon_voice_play", kPartMiddle},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_ch_base_", kClipIsMeasured},
    {on({kPageReferenceDetails}), kTop, kIs, "mc_yajirusi_left", kPartLeft},
    {on({kPageReferenceDetails}), kTop, kIs, "mc_yajirusi_right", kPartLeft},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_guide_", kPartRight},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_menu_plate", kPartRight},
    {on({kPageReferenceDetails}), kTop, kIs, "mc_scroll_bar_point", kPartRight},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_yajirusi_", kPartRight},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_name_text_", kPartRight},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_form_text_", kPartRight},
    {on({kPageReferenceDetails}), kTop, kStarts, "mc_voice_text_", kPartRight},
    {on({kPageReferenceDetails}), kTop, kIs, "mc_single_chara_l", kPartLeft},

    {on({kPageHub}), kTop, kIs, "mc_message_text", kPartLeft},
    {on({kPageHub}), kAny, kStarts, "", kClipKeepsPart},

    {kModes, kTop, kIs, "mc_message_text", kPartLeft, 65},
    {kModes, kTop, kIs, "mc_message_text", kClipKeepsPart},

    {on({kPageDuel}), kTop, kIs, "mc_kumo", kPartFullScreen},
    {on({kPageDuel}), kTop, kStarts, "mc_kemuri_", kPartFullScreen},
    {on({kPageDuel}), kTop, kStarts, "mc_battle_set_text_", kDuelSettingsPart},
    {on({kPageDuel}), kTop, kStarts, "mc_set_", kDuelSettingsPart},
    {on({kPageDuel}), kTop, kStarts, "mc_mode_", kPartLeft},
    {on({kPageDuel}), kTop, kStarts, "mc_menu_plate_", kPartLeft},

    {on({kPageStoryResult}), kTop, kStarts, "mc_line_", kPartFullScreen},
    {on({kPageStoryResult}), kTop, kIs, "mc_noise", kPartPanel},
    {on({kPageStoryResult}), kTop, kStarts, "mc_chara_", kPartRight},
    {on({kPageStoryResult}), kTop, kStarts, "mc_text_base_", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_point_text_", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_get_point_", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_total_point_", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_result_text_", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_dammy_text_", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_title_get", kPartLeft},
    {on({kPageStoryResult}), kTop, kStarts, "mc_icon_get", kPartLeft},
    {on({kPageStoryResult}), kTop, kIs, "mc_battle_text", kPartLeft},

    {on({kPageTraining}), kTop, kStarts, "mc_menu_plate_", kPartRight},
    {on({kPageTournament}), kTop, kIs, "mc_world_chirashi", kPartUnclipped},
    {on({kPageStorySagas}), kTop, kStarts, "mc_menu_plate_", kPartMiddle},
    {on({kPageStorySagas}), kTop, kStarts, "mc_level_plate_", kPartMiddle},
    {on({kPageStorySagas}), kTop, kStarts, "mc_scenario", kPartMiddle},

    {on({kPageTournamentEntry}), Owner::kClip, kStarts, "", kClipKeepsPart},
    {kCustomSelections, kTop, kEnds, "_l", kPartLeft, INT_MAX, "mc_single_chara_"},
    {kCustomSelections, kTop, kStarts, "mc_dp_total_l_", kPartLeft},
    {kCustomSelections, kTop, kStarts, "mc_color_", kPartPanel},
    {kCustomSelections, kTop, kStarts, "mc_custom_", kPartPanel},
    {kCustomSelections, kTop, kIs, "mc_yajirusi_left", kPartPanel},
    {kCustomSelections, kTop, kIs, "mc_yajirusi_right", kPartPanel},
    {kCustomSelections, kTop, kStarts, "mc_chara_chip_", kPartLeftEdge},
    {kCustomSelections, kTop, kStarts, "mc_yajirusi_up", kPartLeftEdge},
    {kCustomSelections, kTop, kStarts, "mc_yajirusi_down", kPartLeftEdge},
    {kCustomSelections, kTop, kIs, "mc_plate", kPartLeftEdge},
    {kCustomSelections, kTop, kIs, "mc_chara_mask", kPartLeftEdge},
    {kCustomSelections, kTop, kStarts, "mc_item_", kPartPanel},
    {kCustomSelections, kTop, kStarts, "mc_icon_item_", kPartPanel},

    {on({kPageEquipment}), kTop, kStarts, "mc_chara_chip_", kPartLeftEdge},
    {on({kPageEquipment}), kTop, kStarts, "mc_yajirusi_", kPartLeftEdge},
    {on({kPageEquipment}), kTop, kStarts, "mc_name_", kPartLeftEdge},
    {on({kPageEquipment}), kTop, kStarts, "mc_form_", kPartLeftEdge},
    {on({kPageEquipment}), kTop, kIs, "mc_plate", kPartLeftEdge},
    {on({kPageEquipment}), kTop, kIs, "mc_single_chara_l", kPartLeftEdge},
    {on({kPageEquipment}), kTop, kIs, "mc_status_power_base", kPartPanel},
    {on({kPageEquipment}), kTop, kIs, "mc_status_base_1", kPartPanel},
    {on({kPageEquipment}), kTop, kIs, "mc_exp_bar_point", kPartPanel},
    {on({kPageEquipment}), kTop, kStarts, "mc_text_power_", kPartPanel},
    {on({kPageEquipment}), kTop, kStarts, "mc_ability_limit_", kPartPanel},
    {on({kPageEquipment}), kTop, kStarts, "mc_num_zp_", kPartPanel},

    {on({kPageWishes}), kTop, kStarts, "mc_menu_plate_", kPartLeft},
    {on({kPageWishes}), kTop, kStarts, "mc_yajirusi_", kPartLeft},
    {on({kPageShop}), kTop, kStarts, "menu_plate_", kPartLeft},
    {on({kPageCustomise}), kTop, kStarts, "mc_menu_plate_", kPartLeft},
    {on({kPageOptions, kPageDataCenter}), kTop, kStarts, "mc_menu_plate_", kPartRight},
    {on({kPageOptions}), kTop, kStarts, "mc_bottom_plate_", kPartLeft},
    {on({kPageOptions}), kAny, kStarts, "mc_layout_", kPartPanel},
    {(kModes & ~on({kPageStoryReward})) | on({kPageFighters}), kTop, kStarts, "mc_title", kPartLeft},
    {(kModes & ~on({kPageStoryReward})) | on({kPageFighters}), kTop, kIs, "mc_icon", kPartLeft},
    {on({kPageStorySagas}), kAny, kStarts, "mc_yuragi_", kPartFullScreen},
    {on({kPageStorySagas}), kAny, kStarts, "mc_taki", kPartFullScreen},
    {on({kPageStorySagas}), kAny, kStarts, "mc_sakana", kPartFullScreen},
    {on({kPageTraining, kPageShop, kPageCustomise}), kTop, kStarts, "mc_ch_", kPartFullScreen},
    {kModes, kTop, kStarts, "mc_guide_", kClipIsMeasured},
    {kModes, kTop, Match::kHasFace, "", kClipIsMeasured}, // a guide by his own name, which only the disc knows
};

// Judges only the name or the face; screen, owner and x are left to fits. Names are compared
// letter by letter and with case, so a kIs rule for mc_icon does not fit mc_icon_get.
bool looksFit(const ClipRule &rule, const MenuClip &clip)
{
    const std::string_view name = clip.name;
    switch (rule.match) {
    case Match::kStarts:
        return name.starts_with(rule.name);
    case Match::kIs:
        return name == rule.name;
    case Match::kHasFace:
        return clip.hasFace;
    default:
        // Every string starts with the empty one. Without the test for empty, a row that names no
        // exception would reject all names.
        const auto startsWith = [&](std::string_view start) { return !start.empty() && name.starts_with(start); };
        // The name has to be longer than the ending, so a clip called just _l does not fit. Either
        // of the two exceptions is enough to reject a name.
        return name.size() > rule.name.size() && name.ends_with(rule.name) && !startsWith(rule.notStarting) &&
               !startsWith(rule.norStarting);
    }
}

// The screen has to be from 0 to 63, since a shift by 64 or more is undefined. The strings are
// compared last, when the simpler conditions already hold.
bool fits(const ClipRule &rule, i32 screen, const MenuClip &clip)
{
    // kMovie wants top to be set and kClip wants it clear. Comparing the two truth values covers
    // both cases, and kAny skips the comparison.
    const bool owned = rule.owner == Owner::kAny || (rule.owner == Owner::kMovie) == clip.top;
    // The shift binds tighter than the "and", so this reads the bit with the screen's number: for
    // kPageShop, 38, the set on({kPageShop}) shifted down by 38 leaves 1.
    return owned && (rule.screens >> screen & 1) && clip.x < rule.belowX && looksFit(rule, clip);
}

} // namespace

// May answer kPartLeft or kPartRight as they stand in the table; Port_MenuClipPart turns them into
// the edges. duelSettings matters only for rows with kDuelSettingsPart, and those are all for
// kPageDuel.
i32 ClipRules_Find(i32 screen, const MenuClip &clip, bool duelSettings)
{
    // The order of the table decides: on kPageReferenceDetails, mc_yajirusi_left and
    // mc_yajirusi_right meet their own kIs rows before the one for mc_yajirusi_, so these two go
    // left while others with that start go right.
    for (const ClipRule &rule : kRules) {
        // kDuelSettingsPart is replaced here: mc_set_01 of the movie on kPageDuel becomes
        // kPartPanel while the settings are open and kPartLeftEdge otherwise.
        if (fits(rule, screen, clip))
            return rule.part == kDuelSettingsPart ? duelSettings ? kPartPanel : kPartLeftEdge : rule.part;
    }
    return kClipKeepsPart;
}
