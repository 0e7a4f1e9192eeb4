// The choice of the entrants: reel and panel on the left, the fighter and a list of all players on the right.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/select_art.h"
#include "tests/disc/sample/tournament.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

namespace {

// Slots of the animation, as the entry select binds them.
constexpr i32 kPlain = 1, kLit = 3, kNumbers = 2, kFace = 5, kFirstChip = 10;
// As many rows as there are names on the reel, "1P" to "8P". The chips take slots 10 to 17.
constexpr i32 kPlayers = 8;

// Goes to the guides' movies and to the message window alike, so that both stay together.
constexpr i32 kWindowTop = 0;

Bytes writeMovie()
{
    std::vector<MovieBitmap> bitmaps = {{kPlain, 128, 64}, {kLit, 128, 64}, {kNumbers, 128, 128}, {kFace, 256, 512}};
    std::vector<MovieClip> clips = {
        {.name = "mc_single_chara_l", .x = 268, .y = 108, .slot = kFace, .width = 150, .height = 272},
        // Within a clip of their own they stay below him in a wide picture.
        {.name = "mc_names",
         .children = {{.name = "mc_name_text_l", .x = 180, .y = 382}, {.name = "mc_form_text_l", .x = 180, .y = 408}}}};
    for (i32 i = 0; i < kPlayers; i++) {
        // Rows start at 122 and lie 32 apart, so the eighth ends at 122 + 7 * 32 + 32 = 378, just
        // above the fighter's name at 382. A ninth row or higher rows would run past it.
        constexpr i32 kChipLeft = 424, kNumberLeft = 454, kTop = 122, kRow = 32;
        const std::string number = std::to_string(i);
        const i32 y = kTop + kRow * i;
        const auto text = [](const std::string &name, i32 x, i32 top) {
            return MovieClip{.name = name, .x = x, .y = top, .slot = kNumbers, .width = 48, .height = 28};
        };
        bitmaps.push_back({kFirstChip + i, 64, 64});
        // The labels exchange the slot of the plate, plain for lit, while its number stays as a
        // child. The child's place counts from the plate's corner.
        clips.push_back({.name = "mc_entry_text_" + number,
                         .x = kNumberLeft,
                         .y = y,
                         .slot = kPlain,
                         .width = 54,
                         .height = 32,
                         .labels = {{"fl_stop", {}, kPlain}, {"fl_loop", {}, kLit}},
                         .children = {text("mc_entry_text_off", 3, 2)}});
        // 3 and 2 from the plate's corner, as for the child above, so both texts lie on the same
        // spot; this one is a clip of its own and does not depend on the plate.
        clips.push_back(text("mc_entry_decision_text_" + number, kNumberLeft + 3, y + 2));
        clips.push_back({.name = "mc_entry_chara_" + number,
                         .x = kChipLeft,
                         .y = y,
                         .slot = kFirstChip + i,
                         .width = 28,
                         .height = 30});
    }
    return writeMenuMovie(bitmaps, clips);
}

} // namespace

Bytes writeTourEntry()
{
    // Listed one by one, since no formula fits: pictures come before their movie for the first
    // four tournaments, but after it for the last.
    constexpr std::size_t kGuidePictures[kTournaments] = {17, 19, 21, 23, 26}, kOtherGuide = 28;
    constexpr std::size_t kGuideMovies[kTournaments] = {18, 20, 22, 24, 25};
    std::vector<Bytes> entries(39, writeEmptyPictures(4));
    // Counts entries from 1; those that are not set remain empty picture sets.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    const std::vector<Bytes> reel = writeReelPictures({u"1P", u"2P", u"3P", u"4P", u"5P", u"6P", u"7P", u"8P"});
    const std::vector<Bytes> panel = writePanelPictures();
    set(2, TextureSet()
               .addPalette(drawPlate(128, 64, kPlatePlain))
               .addPalette(drawPlate(128, 64, kPlateLit))
               .addEmpty()
               .write());
    set(3, writeMovie());
    set(6, reel[0]);
    set(7, reel[1]);
    set(8, reel[2]);
    set(9, reel[4]);
    set(10, writeReelMovie(0));
    // The panel's pictures go to entry 11 and on. Five fit before entry 16, which the panel's
    // movie takes next.
    for (std::size_t i = 0; i < panel.size(); i++)
        set(11 + i, panel[i]);
    set(16, writePanelMovie(0));
    for (i32 tournament = 0; tournament < kTournaments; tournament++) {
        // Pictures and movie of a guide have to agree on whether there are eyes, so both get this
        // one value.
        const bool hasEyes = hasBlinkingGuide(tournament);
        set(kGuidePictures[tournament], writeTourGuide(hasEyes));
        set(kGuideMovies[tournament], writeTourGuideMovie(hasEyes, kWindowTop));
    }
    set(kOtherGuide, writeTourGuide(true));
    set(29, writeFighterGrid());
    set(30, writeFighterNames());
    set(31, writeFighterForms());
    set(32, writeFighterChips());
    set(33, writeTourTalk());
    set(34, writeMessageWindow(kWindowTop));
    set(35, writeItemHelp());
    set(36, writeLipTable(kTournamentLines));
    set(39, writeItemPanel());
    return pack(writeArchive(entries));
}
