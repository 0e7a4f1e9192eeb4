// The fighter selects of the ultimate modes: on the left what is chosen, on the right two guides, above them what they
// say.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/team_select.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <string>

namespace {

// Builds the archive of the fighter select as a list of 34 entries. The movie, the guides and
// their messages are made here, while the reels, panels, team parts and fighter lists come from
// functions shared with other selects. writeUltimateSelect first fills every place with empty
// pictures and then overwrites by number, so places that get nothing still hold a valid set. The
// slots tie the clips of writeMovie to its bitmap sizes.
enum Slot : i32 {
    kNameBar = 0,
    // A guide takes three slots, for face, eyes and mouth: 2 to 4 here, so kLimit is the next that
    // is free.
    kFirstGuide = 2,
    kLimit = 5,
    kCostDigits = 6,
    kCostCaption = 7,
    // Takes 14 to 16, right up to kFace.
    kSecondGuide = 14,
    kFace = 17,
};

Bytes writeMovie()
{
    // The cost reads from left to right: caption, two digits, limit. The digit ending in 0 is the
    // right one, at 322 + 24 = 346.
    std::vector<MovieClip> clips = {
        {.name = "mc_single_chara_l", .x = 14, .y = 104, .slot = kFace, .width = 220, .height = 256},
        {.name = "mc_name_bar_l", .x = 8, .y = 272, .slot = kNameBar, .width = 240, .height = 52},
        {.name = "mc_name_text_l", .x = -22, .y = 276},
        {.name = "mc_form_text_l", .x = -22, .y = 296},
        guideClip(1, 270, 150, kFirstGuide, kFirstGuide + 1, kFirstGuide + 2),
        guideClip(2, 380, 220, kSecondGuide, kSecondGuide + 1, kSecondGuide + 2),
        {.name = "mc_dp_l", .x = 270, .y = 376, .slot = kCostCaption, .width = 48, .height = 28},
        {.name = "mc_dp_total_l_1", .x = 322, .y = 368, .slot = kCostDigits, .width = 24, .height = 44},
        {.name = "mc_dp_total_l_0", .x = 346, .y = 368, .slot = kCostDigits, .width = 24, .height = 44},
        {.name = "mc_dp_max_l", .x = 372, .y = 376, .slot = kLimit, .width = 64, .height = 32},
    };
    return writeMenuMovie({{kNameBar, 256, 64},
                           {kFirstGuide, kFaceWidth, kFaceHeight},
                           {kLimit, 128, 64},
                           {kCostDigits, 128, 256},
                           {kCostCaption, 64, 32},
                           {kSecondGuide, kFaceWidth, kFaceHeight},
                           {kFace, 256, 512}},
                          clips);
}

// The records 0, 1 and 3 of each guide are his face, eyes and mouth.
Bytes writeGuides()
{
    TextureSet set;
    // Guide 2 comes first, so he has records 0 to 4 and guide 1 has 5 to 9.
    for (const i32 guide : {2, 1}) {
        set.addPalette(drawGuideFace(guide));
        for (const bool closed : {false, true})
            set.addPalette(drawGuideEyes(guide, closed));
        for (const bool closed : {false, true})
            set.addPalette(drawGuideMouth(guide, closed));
    }
    return set.write();
}

Bytes writeMessages()
{
    // The last line set is 55, so the table can't be shorter than 56.
    constexpr std::size_t kLines = 56;
    std::vector<std::u16string_view> lines(kLines);
    lines[22] = u"\uFEFFWhom would you like\nto live these days with?";
    lines[23] = u"\uFEFFA fine choice.\nOff we go!";
    lines[24] = u"\uFEFFOh, an old friend!\nOff we go!";
    lines[54] = u"\uFEFFWho is going to fight?";
    lines[55] = u"\uFEFFVery well.\nGood luck!";
    return writeTextTable(lines);
}

} // namespace

Bytes writeUltimateSelect()
{
    constexpr i32 kMessageTop = 0;
    std::vector<Bytes> entries(34, writeEmptyPictures(6));
    // Entries are counted from 1 here. An entry of 0 would wrap round and write outside the list.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    // Fills places in a row, and later calls overwrite earlier ones. There is room for three cost
    // pictures from 3, five reel pictures from 6 and five panel pictures from 12 before the next
    // entry begins.
    const auto setAll = [&set](std::size_t first, const std::vector<Bytes> &contents) {
        for (std::size_t i = 0; i < contents.size(); i++)
            set(first + i, contents[i]);
    };
    setAll(3, writeCostPictures());
    setAll(6, writeReelPictures());
    set(11, writeReelMovie(0));
    setAll(12, writePanelPictures());
    set(17, writePanelMovie(0));
    set(18, writeTeamBand());
    set(19, writeTeamFrames());
    set(20, writeTeamFinish());
    set(21, writeTeamMovie(0));
    set(22, writeItemPanel());
    set(23, writeMessageWindow(kMessageTop));
    set(24, writeItemHelp());
    set(25, writeMessages());
    set(26, writeLipTable(84));
    set(27, writeFighterChips());
    set(28, writeFighterNames());
    set(29, writeFighterForms());
    set(30, writeFighterGrid());
    set(31, writeMovie());
    set(32, TextureSet().addScreen(drawMenuBackground()).write());
    // One plate and four empty records, five in all.
    TextureSet bar;
    bar.addPalette(drawPlate(256, 64, kPlatePlain));
    for (i32 i = 0; i < 4; i++)
        bar.addEmpty();
    set(33, bar.write());
    set(34, writeGuides());
    return pack(writeArchive(entries));
}
