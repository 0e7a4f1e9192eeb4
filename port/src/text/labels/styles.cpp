/*
 * Holds one row of colours for each MlStyle and copies a row into a label before it is drawn. The
 * table is indexed by the enum, so its rows must stand in the enum's order; a row out of place
 * would give labels the colours of another style. Label_Colour turns whole pixels into
 * thousandths, splits the optional middle colour into a flag and a value, and derives colours for
 * the bevel and the outline's foot that the table doesn't hold.
 */
#include "text/labels/styles.h"

#include <algorithm>

const MlColors kMlColors[kMlStyles] = {
    {"title-prompt", 0xEFEFDF, 0xB1B360, 0x3F1511, 2000, 0xD9C2C1, 2, kNoShadow, 0, 0, 0, -1, true, false},
    {"main-menu", 0xCBCBCB, 0xCBCBCB, 0x5E236D, -1, 0x000000, 0, kSoftShadow, 0, 0, 0, -1, false, false},
    {"main-heading", 0xFFBE2F, 0xFF2222, 0x7C3025, 3000, 0xFFEED8, 2, kNoShadow, 1, 0, 0, -1, false, false},
    {"purple", 0xCBCBCB, 0xCBCBCB, 0x460059, -1, 0x000000, 0, kSoftShadow, 0, 0, 0, -1, false, false},
    {"orange", 0xF4EF89, 0xD2684B, 0x2C151B, -1, 0x000000, 0, kSoftShadow, 0, 0, 0, -1, false, false},
    {"notice-blue", 0xE1F0F2, 0x63A8C1, 0x154058, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"notice-orange", 0xFFD2AA, 0xE4652F, 0x672D19, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"notice-red", 0xE29191, 0xAD1F1F, 0x6A1A24, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"notice-silver", 0xEFF2FB, 0xA4ADCA, 0x363E65, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"notice-green", 0xC0E2BC, 0x60975F, 0x255322, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"notice-gold", 0xF4F5E5, 0xB1A564, 0x593D1E, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"notice-purple", 0xD2D2E2, 0x7F7D97, 0x38305F, 3000, 0x000000, 1, kSoftShadow, 2, 3000, 1, -1, true, true},
    {"combo-red-digits", 0xEA1C25, 0xDE161C, 0x000000, 1000, 0x000000, 0, kHardShadow, 0, 300, 0, -1, true, true},
    {"combo-hits", 0xFFF5DF, 0xD8D701, 0x663D12, 1500, 0x000000, 0, kPaleShadow, 0, 0, 1, -1, true, true},
    {"combo-orange-digits", 0xFFBE2F, 0xFF2222, 0x000000, 1000, 0x000000, 0, kHardShadow, 0, 300, 0, -1, true, true},
    {"combo-message", 0xFE5D0D, 0xFE3C0F, 0x663D12, 1500, 0x120A03, 0, kPaleShadow, 0, 0, 0, 0xFFFE01, true, true},
    {"combo-power", 0x77BAFD, 0x5CACFD, 0x142956, 1500, 0x06102A, 0, kPaleShadow, 0, 0, 0, 0xFFFFFF, true, true},
    {"timer-white", 0xEEEEEE, 0xC4C4C4, 0x242424, 3000, 0x000000, 0, kNoShadow, 0, 300, 0, -1, true, true},
    {"timer-yellow", 0xEEEE6C, 0xC4C424, 0x262618, 3000, 0x000000, 0, kNoShadow, 0, 300, 0, -1, true, true},
    {"timer-red", 0xEE6464, 0xC42424, 0x291B1B, 3000, 0x000000, 0, kNoShadow, 0, 300, 0, -1, true, true},
    {"win-counter", 0xF2F2F2, 0x969696, 0x444444, 1500, 0x141414, 0, kPaleShadow, 0, 0, 0, 0xD8D8D8, false, true},
    {"blast-stock-counter", 0xFF8B00, 0xFE7A02, 0x000000, 3000, 0x000000, 0, kNoShadow, 0, 0, 0, 0xFFFE00, false, true},
};

// The style must be the row in kMlColors itself and not a copy: the main heading is recognised by
// its address, and a copy would miss its three special colours.
void Label_Colour(MenuTextLabel *label, const MlColors &style)
{
    label->top = style.top;
    label->bottom = style.bottom;
    // The flag tells "none" from black: -1 becomes 0 with has_middle false, while a middle of
    // 0x000000 would have it true.
    label->middle_rgb = std::max(style.middle, 0);
    label->has_middle = style.middle >= 0;
    label->mid_gradient = style.midGradient;
    label->italic = style.italic;
    label->outline = style.outline;
    label->outline_milli = style.outlineMilli;
    label->outer_rgb = style.outer;
    label->outer_milli = 1000 * style.outerWidth;
    label->shadow = style.shadow;
    label->bevel_milli = 1000 * style.bevelWidth;
    label->depth_milli = style.depthMilli;
    label->font_face = style.battle;

    // With a depth, the second outline's colour takes over: timer-white has depth 300, so both
    // become 0x000000, while title-prompt without one keeps its outline, 0x3F1511.
    label->outline_bottom = label->bevel_dark = style.depthMilli ? style.outer : style.outline;
    label->bevel_light = style.top;
    // This has to come after the general values, which it replaces.
    if (&style == &kMlColors[kMainHeading]) {
        label->outline_bottom = 0x64180C;
        label->bevel_light = 0xA86C5B;
        label->bevel_dark = 0x180603;
    }
}
