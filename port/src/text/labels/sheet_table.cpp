/*
 * Lists the sheets of lettering in the menu archives: where each one lies, how wide it is, how its
 * labels are aligned and styled, and what is known in advance about their measures. Small
 * constexpr helpers build the optional details, so that a row names only what differs from the
 * defaults. Label_Sheets hands the list out, ml_catalog finds and decodes the textures by it, and
 * each sheet's metrics go into its catalogue entry. The order of the rows is the order of the
 * entries. The names matter as well, because translations are looked up by them.
 */
#include "text/labels/sheets.h"

namespace {

// Names for the alignment flag that each row of kSheets carries after its width, where a bare true
// or false would be hard to read.
constexpr bool kLeft = false, kCentred = true;

// Behind the lettering.
constexpr i32 kMainPlate = 0x57160C, kVersusPlate = 0x1E0804;
// Backgrounds for sheets in the purple and orange styles, which come in pairs here: a normal sheet
// with the purple edge has a selected twin with the orange one. A change to one of a pair usually
// concerns the other too.
constexpr i32 kPurpleEdge = 0x460059, kOrangeEdge = 0x2C151B;

// Metrics for a single character. The arguments are in another order than the fields: the width
// comes first here but fourth in LabelMetrics. digit(12, 22, 28) becomes a cap height of 22, a
// baseline of 28, a margin of kMeasured and an art width of 12. The win counter uses it too, for
// its one label.
constexpr LabelMetrics digit(i32 artWidth, i32 capHeight, i32 baseline)
{
    return {capHeight, baseline, kMeasured, artWidth};
}

// The digits and the sign for endless time.
constexpr LabelMetrics kTimer[] = {digit(12, 22, 28), digit(9, 22, 28),  digit(11, 22, 28), digit(12, 21, 28),
                                   digit(11, 22, 28), digit(11, 21, 28), digit(12, 22, 28), digit(9, 22, 28),
                                   digit(12, 21, 28), digit(12, 22, 28), digit(29, 53, 38)};
// One entry for each of the eight cells of the blast stock counter, in the order of the cells. The
// number of entries has to agree with the 8 in that sheet's cells.
constexpr LabelMetrics kStock[] = {digit(14, 19, 25), digit(11, 19, 25), digit(14, 19, 25), digit(14, 19, 25),
                                   digit(16, 19, 25), digit(15, 19, 25), digit(14, 19, 25), digit(11, 19, 25)};
// One entry for each of the ten cells in kDigits. The cap heights vary from 22 to 26 while the
// baseline stays at 27, so one set of metrics for the whole sheet wouldn't do. The orange digits
// have the same cells but manage with a single set.
constexpr LabelMetrics kRedDigits[] = {digit(24, 22, 27), digit(18, 22, 27), digit(25, 26, 27), digit(24, 26, 27),
                                       digit(24, 24, 27), digit(24, 26, 27), digit(25, 26, 27), digit(18, 24, 27),
                                       digit(25, 24, 27), digit(24, 26, 27)};

// Headings that share a sheet, with pictures between them.
constexpr LabelMetrics kClassTitles[] = {{20, 42, 23, 87, 0}, {20, 42, 6, 232, 16}, {20, 42, 21, 164, 0}};

// Ten cells, four to a row, 32 pixels each. Four of them fill the 128 pixels of the sheets that
// use this, and the tenth is the second cell of the third row.
constexpr MlCells kDigits = {10, 4, 32};
// The same ten cells and one more of its own size. The digits end in the third row after two
// cells, at x = 2 * 32 = 64, and the extra cell starts there, at 64, 64, and is 64 wide and 32
// high. It belongs to the eleventh entry of kTimer, so the two must be changed together.
constexpr MlCells kTimerCells = {10, 4, 32, {64, 64, 64, 32}};

// The three timer sheets are one texture in three colours. The palette is counted from the
// texture's own, because ml_add decodes with texture + palette: for "timer-red" that is texture 0
// with palette 0 + 2.
constexpr LabelSheet::Details timer(i32 palette)
{
    return {.each = kTimer, .cells = kTimerCells, .palette = palette};
}

// The notices share their metrics, with a cap height of 43, a baseline of 50 and a margin of 8 in
// rows of 64. A background of 0 is no colour: ml_row_style then takes the most frequent one. Only
// the silver notice names its background.
constexpr LabelSheet::Details notice(i32 background = 0)
{
    return {.rowHeight = 64, .metrics = {43, 50, 8}, .background = background};
}

// Metrics for a heading on a plate, in the order of the fields. heading(25, 30, 9, 194) gives a
// cap height of 25, a baseline of 30, a margin of 9, an art width of 194 and a left of 0 on the
// main plate. To name another plate, left has to be written out first, as "versus-heading" does
// with its 0.
constexpr LabelSheet::Details heading(i32 capHeight, i32 baseline, i32 margin, i32 artWidth, i32 left = 0,
                                      i32 background = kMainPlate)
{
    return {.rowHeight = 64, .metrics = {capHeight, baseline, margin, artWidth, left}, .background = background};
}

// For sheets that need nothing but a named background. Their metrics keep the defaults.
constexpr LabelSheet::Details on(i32 background)
{
    return {.background = background};
}

// Sets the margin alone and leaves the other metrics at their defaults. It serves the song names
// and those options sheets that have to do with sound.
constexpr LabelSheet::Details kNameMargin = {.metrics = {.margin = 4}};

// After the name come the archive, its member, the member within that and the texture.
// "main-heading" is texture 1 of 449/2/23. An inner member of 0 means that the member is itself
// the texture file, and details.outer adds a step before the inner one. ml_add refuses a texture
// of another width, and one such refusal ends the whole catalogue. With kStrip, all wide textures
// of the file are taken up to a limit, and addStrip chooses the texts by the name, so "song",
// "stage" and "main-6" can't be renamed here alone. "song-random" has a texture number and is
// therefore an ordinary sheet with its own translation group.
constexpr LabelSheet kSheets[] = {
    {"timer-white", 5, 1, 0, 0, 128, kCentred, kTimerWhite, timer(0)},
    {"timer-yellow", 5, 1, 0, 0, 128, kCentred, kTimerYellow, timer(1)},
    {"timer-red", 5, 1, 0, 0, 128, kCentred, kTimerRed, timer(2)},
    {"win-counter",
     5,
     1,
     0,
     4,
     64,
     kCentred,
     kWinCounter,
     {.metrics = digit(32, 10, 15), .cells = {.last = {8, 0, 56, 32}}}},
    {"blast-stock-counter", 5, 1, 0, 14, 128, kCentred, kBlastStock, {.each = kStock, .cells = {8, 4, 32}}},

    {"notice-blue", 5, 4, 0, 0, 512, kCentred, kNoticeBlue, notice()},
    {"notice-orange", 5, 4, 0, 1, 512, kCentred, kNoticeOrange, notice()},
    {"notice-red", 5, 4, 0, 2, 512, kCentred, kNoticeRed, notice()},
    {"notice-silver", 5, 4, 0, 3, 512, kCentred, kNoticeSilver, notice(0x6A749E)},
    {"notice-green", 5, 4, 0, 4, 512, kCentred, kNoticeGreen, notice()},
    {"notice-gold", 5, 4, 0, 5, 512, kCentred, kNoticeGold, notice()},
    {"notice-purple", 5, 4, 0, 6, 512, kCentred, kNoticePurple, notice()},

    {"combo-red-digits", 5, 5, 0, 0, 128, kCentred, kComboRedDigits, {.each = kRedDigits, .cells = kDigits}},
    {"combo-orange-digits", 5, 5, 0, 1, 128, kCentred, kComboOrangeDigits, {.metrics = {9, 22}, .cells = kDigits}},
    {"combo-hits", 5, 5, 0, 2, 128, kCentred, kComboHits, {.metrics = {10, 29}, .cells = {.last = {64, 0, 64, 32}}}},
    {"combo-counter", 5, 5, 0, 3, 128, kCentred, kComboMessage, {.metrics = {13, 23, 4}}},
    {"combo-max-power", 5, 5, 0, 4, 128, kCentred, kComboPower, {.metrics = {13, 23, 0, 124}}},
    {"combo-lock-on", 5, 5, 0, 5, 128, kCentred, kComboMessage, {.metrics = {13, 23, 4}}},
    {"combo-first-attack", 5, 5, 0, 6, 128, kCentred, kComboMessage, {.metrics = {13, 23, 0, 124}}},
    {"combo-boost", 5, 5, 0, 7, 128, kCentred, kComboMessage, {.metrics = {13, 23, 4}}},

    {"stage", 448, 2, 6, kStrip, 512, kCentred, kOrange, {.rowHeight = 64}},
    {"song", 448, 2, 4, kStrip, 512, kLeft, kPurple, kNameMargin},
    {"song-highlighted", 448, 2, 3, kStrip, 512, kLeft, kOrange, kNameMargin},
    {"main-5", 449, 2, 5, kStrip, 512, kLeft, kMainMenu},
    {"main-6", 449, 2, 6, kStrip, 512, kLeft, kOrange},

    {"main-heading", 449, 2, 23, 1, 512, kLeft, kMainHeading, heading(25, 30, 9, 194)},
    {"versus-heading", 448, 1, 24, 1, 512, kLeft, kMainHeading, heading(21, 29, 7, 270, 0, kVersusPlate)},
    {"history-heading", 460, 1, 11, 1, 512, kLeft, kMainHeading, heading(22, 28, 9, 319)},
    {"ultimate-heading", 451, 1, 4, 1, 512, kLeft, kMainHeading, heading(22, 29, 9, 318)},
    {"sim-heading", 451, 3, 8, 1, 512, kLeft, kMainHeading, heading(22, 28, 8, 244)},
    {"mission-heading", 451, 2, 8, 1, 512, kLeft, kMainHeading, heading(22, 29, 9, 249)},
    {"survival-heading", 451, 2, 9, 1, 512, kLeft, kMainHeading, heading(22, 29, 8, 169)},
    {"fusion-heading", 451, 6, 4, 1, 512, kLeft, kMainHeading, heading(22, 29, 9, 237)},
    {"tour-heading", 450, 1, 22, 1, 512, kLeft, kMainHeading, heading(22, 28, 9, 322)},
    {"evolution-heading", 452, 1, 3, 1, 512, kLeft, kMainHeading, heading(21, 29, 9, 203)},
    {"shop-heading", 452, 2, 20, 1, 512, kLeft, kMainHeading, heading(24, 30, 8, 190)},
    {"map-heading", 448, 2, 55, 1, 512, kLeft, kMainHeading, heading(21, 29, 9, 230)},
    {"bgm-select-heading", 448, 2, 55, 2, 512, kLeft, kMainHeading, heading(22, 29, 9, 236)},
    {"training-heading", 461, 1, 5, 1, 512, kLeft, kMainHeading, heading(22, 28, 9, 366)},
    {"heading-battle-training", 461, 1, 5, 3, 512, kLeft, kMainHeading, heading(22, 28, 9, 310)},
    {"data-heading", 459, 1, 9, 1, 512, kLeft, kMainHeading, heading(21, 29, 9, 250)},
    {"password-heading", 459, 3, 2, 6, 512, kCentred, kMainHeading, heading(21, 32, 8, 332, 3)},
    {"fighter-heading", 459, 2, 4, 4, 256, kLeft, kMainHeading, heading(21, 29, 11, 192)},
    {"replay-heading", 459, 4, 4, 6, 512, kCentred, kMainHeading, heading(20, 42, 8, 200, 9)},
    {"reference-heading", 463, 1, 4, 1, 512, kLeft, kMainHeading, heading(24, 29, 8, 345)},
    {"options-heading", 453, 1, 18, 1, 512, kLeft, kMainHeading, heading(21, 29, 8, 161)},
    {"screen-heading", 453, 1, 18, 2, 512, kLeft, kMainHeading, heading(21, 29, 8, 141)},
    {"sound-heading", 453, 1, 18, 3, 512, kLeft, kMainHeading, heading(22, 29, 8, 128)},
    {"bgm-heading", 453, 1, 18, 4, 512, kLeft, kMainHeading, heading(21, 29, 9, 195)},
    {"controller-heading", 453, 1, 18, 5, 512, kLeft, kMainHeading, heading(22, 29, 8, 210)},
    {"qorinth-heading", 472, 2, 5, 1, 512, kLeft, kMainHeading, heading(22, 29, 8, 173)},
    {"battle-class-heading",
     461,
     1,
     8,
     0,
     256,
     kLeft,
     kMainHeading,
     {.rowHeight = 64, .each = kClassTitles, .background = kMainPlate}},

    {"title-normal", 449, 1, 8, 0, 512, kCentred, kPurple},
    {"title-selected", 449, 1, 8, 1, 512, kCentred, kOrange},
    {"title-press-start",
     449,
     1,
     6,
     0,
     512,
     kCentred,
     kTitlePrompt,
     {.metrics = {17, 25, kMeasured, 264}, .background = 0x3F1511}},
    {"versus-normal", 448, 1, 8, 0, 512, kLeft, kPurple},
    {"versus-selected", 448, 1, 8, 1, 512, kLeft, kOrange},
    {"versus-type-normal", 448, 1, 8, 2, 512, kLeft, kPurple},
    {"versus-type-selected", 448, 1, 8, 3, 512, kLeft, kOrange},
    {"options-normal", 453, 1, 16, 0, 512, kLeft, kPurple},
    {"options-sound-normal", 453, 1, 16, 1, 512, kLeft, kPurple, kNameMargin},
    {"options-selected", 453, 1, 16, 2, 512, kLeft, kOrange},
    {"options-sound-selected", 453, 1, 16, 3, 512, kLeft, kOrange, kNameMargin},
    {"options-actions-normal", 453, 1, 27, 0, 256, kLeft, kPurple},
    {"save-confirm-normal", 453, 1, 3, 0, 128, kCentred, kPurple, {.outer = 35}},
    {"options-actions-selected", 453, 1, 27, 1, 256, kLeft, kOrange},
    {"save-confirm-selected", 453, 1, 3, 1, 128, kCentred, kOrange, {.outer = 35}},
    {"options-values-normal", 453, 1, 14, 0, 256, kCentred, kPurple},
    {"options-controls-normal", 453, 1, 14, 1, 256, kCentred, kPurple},
    {"options-values-selected", 453, 1, 14, 2, 256, kCentred, kOrange},
    {"options-controls-selected", 453, 1, 14, 3, 256, kCentred, kOrange},
    {"history-difficulty-normal", 460, 1, 9, 2, 512, kCentred, kPurple},
    {"history-difficulty-selected", 460, 1, 9, 3, 512, kCentred, kOrange},
    {"history-action-normal", 460, 1, 9, 4, 512, kLeft, kPurple},
    {"history-action-selected", 460, 1, 9, 5, 512, kLeft, kOrange},
    {"ultimate-battle", 451, 1, 3, 7, 512, kCentred, kOrange},
    {"sim-zephra-actions", 451, 5, 2, 19, 512, kLeft, kOrange},

    {"evolution-normal", 452, 1, 5, 0, 512, kLeft, kPurple},
    {"customize-menu-normal", 452, 3, 4, 0, 256, kLeft, kPurple},
    {"customize-slots-normal", 452, 3, 4, 2, 512, kCentred, kPurple},
    {"item-shop-normal", 452, 2, 3, 0, 512, kLeft, kPurple},
    {"data-center-normal", 459, 1, 8, 0, 512, kLeft, kPurple},
    {"character-reference-normal", 463, 1, 8, 0, 256, kLeft, kPurple},
    {"evolution-selected", 452, 1, 5, 1, 512, kLeft, kOrange},
    {"customize-menu-selected", 452, 3, 4, 1, 256, kLeft, kOrange},
    {"customize-slots-selected", 452, 3, 4, 3, 512, kCentred, kOrange},
    {"item-shop-selected", 452, 2, 3, 1, 512, kLeft, kOrange},
    {"data-center-selected", 459, 1, 8, 1, 512, kLeft, kOrange},
    {"character-reference-selected", 463, 1, 8, 1, 256, kLeft, kOrange},

    {"training-normal", 461, 1, 9, 0, 512, kLeft, kPurple},
    {"training-selected", 461, 1, 9, 4, 512, kLeft, kOrange},
    {"practice-normal", 461, 1, 9, 1, 512, kLeft, kPurple},
    {"practice-selected", 461, 1, 9, 5, 512, kLeft, kOrange},
    {"training-controller-normal", 461, 1, 9, 3, 512, kLeft, kPurple},
    {"training-controller-selected", 461, 1, 9, 7, 512, kLeft, kOrange},
    {"ultimate-battle-normal", 451, 1, 3, 6, 512, kCentred, kPurple},
    {"sim-zephra-actions-normal", 451, 5, 2, 18, 512, kLeft, kPurple},

    {"world-tour-list-normal", 450, 1, 5, 0, 512, kLeft, kPurple},
    {"world-tour-custom-normal", 450, 2, 13, 0, 256, kCentred, kPurple},
    {"versus-settings-normal", 448, 1, 13, 0, 256, kLeft, kPurple},
    {"versus-dp-normal", 448, 1, 12, 1, 256, kCentred, kPurple, on(kPurpleEdge)},
    {"versus-onoff-normal", 448, 1, 17, 0, 256, kCentred, kPurple},
    {"versus-time-normal", 448, 1, 15, 0, 256, kCentred, kPurple, on(kPurpleEdge)},
    {"versus-com-level-normal", 448, 1, 16, 0, 256, kCentred, kPurple, on(kPurpleEdge)},
    {"versus-referee-normal", 448, 1, 18, 0, 256, kCentred, kPurple, on(kPurpleEdge)},
    {"versus-transform-1p-normal", 448, 1, 17, 2, 128, kCentred, kPurple},
    {"versus-transform-2p-normal", 448, 1, 17, 4, 128, kCentred, kPurple},
    {"item-shop-confirm-normal", 452, 2, 28, 0, 256, kCentred, kPurple},
    {"world-tour-list-selected", 450, 1, 5, 1, 512, kLeft, kOrange},
    {"world-tour-custom-selected", 450, 2, 13, 1, 256, kCentred, kOrange},
    {"versus-settings-selected", 448, 1, 13, 1, 256, kLeft, kOrange},
    {"versus-dp-selected", 448, 1, 12, 2, 256, kCentred, kOrange, on(kOrangeEdge)},
    {"versus-onoff-selected", 448, 1, 17, 1, 256, kCentred, kOrange},
    {"versus-time-selected", 448, 1, 15, 1, 256, kCentred, kOrange, on(kOrangeEdge)},
    {"versus-com-level-selected", 448, 1, 16, 1, 256, kCentred, kOrange, on(kOrangeEdge)},
    {"versus-referee-selected", 448, 1, 18, 1, 256, kCentred, kOrange, on(kOrangeEdge)},
    {"versus-transform-1p-selected", 448, 1, 17, 3, 128, kCentred, kOrange},
    {"versus-transform-2p-selected", 448, 1, 17, 5, 128, kCentred, kOrange},
    {"item-shop-confirm-selected", 452, 2, 28, 1, 256, kCentred, kOrange},
    {"battle-training-normal", 461, 1, 9, 2, 256, kLeft, kPurple},
    {"battle-training-selected", 461, 1, 9, 6, 256, kLeft, kOrange},

    {"team-end-normal", 448, 2, 36, 0, 256, kCentred, kPurple},
    {"sound-digits-normal", 453, 1, 11, 0, 128, kLeft, kPurple, {.cells = kDigits}},
    {"character-color-normal", 448, 2, 29, 0, 128, kLeft, kPurple, {.background = kPurpleEdge, .cells = {4, 2, 64}}},
    {"team-end-selected", 448, 2, 36, 1, 256, kCentred, kOrange},
    {"sound-digits-selected", 453, 1, 11, 1, 128, kLeft, kOrange, {.cells = kDigits}},
    {"character-color-selected", 448, 2, 29, 1, 128, kLeft, kOrange, {.background = kOrangeEdge, .cells = {4, 2, 64}}},
    {"character-preview-color", 463, 1, 7, 0, 128, kLeft, kOrange, {.cells = kDigits}},
    {"song-random", 448, 2, 4, 3, 512, kLeft, kPurple, kNameMargin},
    {"song-random-highlighted", 448, 2, 3, 3, 512, kLeft, kOrange, kNameMargin},
};

} // namespace

// The span refers to a constant array that lives as long as the program, so callers may keep it
// and pointers to its sheets, as the catalogue entries do.
std::span<const LabelSheet> Label_Sheets()
{
    return kSheets;
}
