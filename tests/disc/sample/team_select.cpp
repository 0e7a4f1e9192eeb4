/*
 * Draws the pictures and builds the two animations with which a team is chosen, each returned as
 * bytes. addTeamSelect is the way in for the duel's archive: it calls the writers and puts what
 * they return into fixed entries of a list that the caller has already sized. The writers share
 * the drawing functions, the slots and the icons' table, but nothing that changes, so each can
 * also be called by itself and in any order.
 */
#include "tests/disc/sample/team_select.h"

#include "tests/disc/menu_art.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/texture.h"

#include <string>

namespace {

constexpr i32 kMembers = 5;
constexpr Colour kWhite = {255, 255, 255}, kGold = {255, 196, 64}, kInk = {30, 52, 92};

// Slots of the team plate's animation; the members' icons have those of the list.
enum TeamSlot : i32 {
    kBand = 0,
    kCost = 2,
    kNumbers = 8,
    kFinish = 9,
    kFrameLit = 10,
    kFrame = 11,
    kFinishLit = 12,
};
// The slot of each member's icon. They are not in one run, since kCost takes 2, so the slot has to
// be looked up here and not reckoned from the first.
constexpr i32 kIcons[kMembers] = {1, 4, 5, 6, 7};

void drawCentred(Canvas *art, float middle, float foot, float size, std::u16string_view text, Colour colour)
{
    // The width is measured with the same last flag as the text is drawn with; if the two
    // differed, the text would be off its middle.
    art->text(middle - Canvas::textWidth(size, text, true) / 2, foot, size, text, colour, true);
}

constexpr std::u16string_view kDigits[] = {u"0", u"1", u"2", u"3", u"4", u"5", u"6", u"7", u"8", u"9"};

// Four in a row, then a blank.
Canvas drawDigits(i32 width, i32 height, u32 sheetHeight, Colour colour)
{
    // Ten digits fill two rows and half of a third, so sheetHeight must be at least three times
    // the height: 192 of 256 for cells of 64, 96 of 128 for cells of 32. Digit 5 is in column 1 of
    // row 1.
    constexpr i32 kColumns = 4;
    Canvas sheet(static_cast<u32>(kColumns * width), sheetHeight);
    i32 cell = 0;
    for (const std::u16string_view digit : kDigits) {
        const float x = static_cast<float>(cell % kColumns * width + width / 2);
        const float foot = static_cast<float>(cell / kColumns * height) + 0.84f * static_cast<float>(height);
        // In narrow cells the width sets the size, or the digits would spill sideways. Cells of 32
        // x 64 give 32 * 3 / 2 = 48 and a size of 43.2; cells of 32 x 32 go by their height and
        // give 28.8.
        const float size = 0.9f * static_cast<float>(height < 2 * width ? height : width * 3 / 2);
        sheet.title(x - Canvas::textWidth(size, digit, true) / 2, foot, size, digit, colour, kInk, 2);
        cell++;
    }
    return sheet;
}

// What a team may cost, by level.
Canvas drawLimits()
{
    constexpr std::u16string_view kLimits[] = {u"/10", u"/15", u"/20"};
    Canvas sheet(128, 64);
    // Two cells of 64 x 32 in a row: the third limit starts the second row, at x = 4 with its foot
    // at 59.
    for (i32 i = 0; i < 3; i++)
        sheet.title(static_cast<float>(i % 2 * 64 + 4), static_cast<float>(i / 2 * 32 + 27), 28, kLimits[i], kWhite,
                    kInk, 2);
    return sheet;
}

Canvas drawCaption()
{
    Canvas art = menuArt(64, 32);
    art.title(10, 74, 70, u"DP", kGold, kInk, 6);
    return finishArt(art);
}

Canvas drawFrame(Colour edge)
{
    // A full box, not an outline: in the animation the number and icon are inset by 3 on each
    // side, and what they leave free is the frame.
    Canvas art = menuArt(64, 64);
    art.box(2, 2, 222, 190, 26, edge, edge);
    return finishArt(art);
}

// The places of both teams, in cells of 64 x 72.
Canvas drawNumbers()
{
    constexpr i32 kColumns = 4, kWidth = 64, kHeight = 72;
    constexpr Colour kTeams[] = {{52, 110, 190}, {186, 70, 62}};
    Canvas sheet(256, 256);
    // The teams follow each other without a break: cells 0 to 4 are the first team's, 5 to 9 the
    // second's. Cell 5 is thus the second team's place 1, in column 1 of row 1, at 64, 72.
    for (i32 cell = 0; cell < 2 * kMembers; cell++) {
        const i32 x = cell % kColumns * kWidth, y = cell / kColumns * kHeight;
        const Colour colour = kTeams[cell / kMembers];
        sheet.shade(x, y, x + kWidth, y + kHeight, colour, mix(colour, {10, 16, 34}, 0.6f));
        drawCentred(&sheet, static_cast<float>(x + kWidth / 2), static_cast<float>(y) + 53, 48,
                    kDigits[cell % kMembers + 1], {255, 255, 255, 150});
    }
    return sheet;
}

Canvas drawFinish(i32 look)
{
    Canvas plate = drawPlate(64, 64, look);
    plate.title(9, 42, 30, u"OK", kWhite, look == kPlateLit ? Colour{150, 70, 20} : Colour{28, 60, 110}, 2);
    return plate;
}

} // namespace

// The list must already have at least 38 entries: they are replaced by index, and nothing here
// makes it longer. All other entries keep what they have.
void addTeamSelect(std::vector<Bytes> *entries)
{
    const auto set = [entries](i32 entry, const Bytes &bytes) {
        (*entries)[static_cast<std::size_t>(entry - 1)] = bytes;
    };
    // The three pictures do not go to entries in a row: 15 is left out and stays as it was.
    const std::vector<Bytes> cost = writeCostPictures();
    set(13, cost[0]);
    set(14, cost[1]);
    set(16, cost[2]);
    set(34, writeTeamBand());
    set(35, writeTeamFrames());
    set(36, writeTeamFinish());
    set(37, writeTeamMovie(0));
    set(38, writeTeamMovie(1));
}

std::vector<Bytes> writeCostPictures()
{
    // The two empty records put the small digits at record 2 of the third set. writeCostDigits has
    // the same sheet as record 0.
    return {TextureSet().addPalette(drawLimits()).write(),
            TextureSet().addPalette(drawDigits(32, 64, 256, kWhite)).addPalette(drawCaption()).write(),
            TextureSet().addEmpty().addEmpty().addPalette(drawDigits(32, 32, 128, kGold)).write()};
}

Bytes writeTeamBand()
{
    return TextureSet().addPalette(drawPlate(256, 64, kPlatePlain)).write();
}

Bytes writeTeamFrames()
{
    return TextureSet()
        .addPalette(drawNumbers())
        .addPalette(drawFrame({150, 176, 212}))
        .addPalette(drawFrame(kGold))
        .write();
}

Bytes writeTeamFinish()
{
    return TextureSet().addPalette(drawFinish(kPlatePlain)).addPalette(drawFinish(kPlateLit)).write();
}

Bytes writeCostDigits()
{
    return TextureSet().addPalette(drawDigits(32, 32, 128, kGold)).write();
}

// Where the reel stands while a fighter is picked.
Bytes writeTeamMovie(i32 side)
{
    constexpr i32 kTop = 366, kStep = 39;
    constexpr u16 kWidth = 38, kHeight = 44;
    constexpr MovieShift kBelow = {0, 120};
    // Side 0 starts at 8 and side 1 at 264, each in its own half of a picture 512 wide.
    const i32 left = side * 256 + 8;
    std::vector<MovieClip> clips = {{.name = "mc_band",
                                     .x = left - 4,
                                     .y = kTop - 6,
                                     .slot = kBand,
                                     .width = 248,
                                     .height = 56,
                                     .outside = kBelow}};
    // The labels move the clips that are named here, so each outer clip has to be in this list.
    // Children are not, because they go along with the clip that holds them.
    std::vector<std::string> names = {"mc_band", "mc_menu_plate"};
    for (i32 i = 0; i < kMembers; i++) {
        // Inset by 3 in a frame of 38 x 44, which leaves 32 x 38 and an even rim.
        const auto inside = [](const std::string &name, i32 slot) {
            return MovieClip{.name = name, .x = 3, .y = 3, .slot = slot, .width = kWidth - 6, .height = kHeight - 6};
        };
        const std::string number = std::to_string(i);
        names.push_back("mc_team_" + number);
        clips.push_back({.name = names.back(),
                         .x = left + i * kStep,
                         .y = kTop,
                         .slot = kFrame,
                         .width = kWidth,
                         .height = kHeight,
                         .labels = plateLabels(kFrame, kFrameLit),
                         .children = {inside("mc_team_plate_" + number, kNumbers),
                                      inside("mc_member_" + number, kIcons[i]),
                                      {.name = "mc_dp_num_00" + number,
                                       .x = kWidth - 19,
                                       .y = kHeight - 21,
                                       .slot = kCost,
                                       .width = 18,
                                       .height = 20},
                                      {.name = "mc_dp_plate_00" + number}},
                         .outside = kBelow});
    }
    // Five steps of 39 put this at left + 195, one past the last frame. It ends at left + 239,
    // inside the band's end at left + 244.
    clips.push_back({.name = "mc_menu_plate",
                     .x = left + kMembers * kStep,
                     .y = kTop,
                     .slot = kFinish,
                     .width = 44,
                     .height = kHeight,
                     .labels = plateLabels(kFinish, kFinishLit),
                     .outside = kBelow});
    return writeMenuMovie(
        {{kBand, 256, 64},
         {kIcons[0], 64, 64},
         {kCost, 128, 128},
         {kIcons[1], 64, 64},
         {kIcons[2], 64, 64},
         {kIcons[3], 64, 64},
         {kIcons[4], 64, 64},
         {kNumbers, 256, 256},
         {kFinish, 64, 64},
         {kFrameLit, 64, 64},
         {kFrame, 64, 64},
         {kFinishLit, 64, 64}},
        clips, {{.name = "fl_in", .in = names}, {.name = "fl_fast_in", .in = names}, {.name = "fl_out", .out = names}});
}
