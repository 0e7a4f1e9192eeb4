// The brackets: chips that climb from sixteen places, the fights that they stand for, and the prize.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/tournament.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <deque>
#include <iterator>

namespace {

// Builds, for each of the five tournaments, one archive with its bracket and one with its
// background, and the list at the end ties both to their file numbers. A bracket archive is a row
// of numbered entries: drawn pictures go into texture sets, and the movies name their clips and
// refer to those pictures by slot. So the slot numbers in a movie and the order of the pictures in
// a set have to change together. The tree lines come from a computed list of branches. The match
// movies share one set of bitmaps and differ in their labels.
constexpr i32 kEntrants = 17;
constexpr i32 kWindowTop = 320;
constexpr u16 kChipSize = 48;

// A clip that is one picture. Without `outside` it has no other place to go, so a label that is to
// move it needs the shift given here.
MovieClip picture(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height,
                  const MovieShift &outside = {})
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside};
}

// A chip in a frame, which has the player's number on it where there is one.
std::vector<MovieClip> chipParts(i32 number, i32 chip, i32 frame)
{
    // Every frame uses the same slot; the number goes into the clip's name alone, so number 0
    // gives "mc_tournament_frame_0".
    return {picture("mc_chip", 0, 0, chip, kChipSize, kChipSize),
            picture("mc_tournament_frame_" + std::to_string(number), 0, 0, frame, kChipSize, kChipSize)};
}

// Where the winners go: from the middle of a place up and across to the next.
struct Branch {
    // `foot` is the row where the two opponents stand, `top` the row where the winner goes. The
    // first match has left 51, right 109, foot 269 and top 220.
    i32 left, right, foot, top; // the places' left top corners
};

// Four rounds give 8, 4, 2 and 1 branches, since the shift binds before the comparison, and one
// more follows at the end: sixteen in all. The first round computes its columns, as its places lie
// 58 apart from 51 on. Later rounds look up where the winners of the round before stand.
std::vector<Branch> listBranches()
{
    // Each column lies midway between the two places below it, rounded to whole pixels: 51 and 109
    // lead to 80, then 80 and 196 lead to 138. Moving a place here therefore means moving those
    // above it.
    constexpr i32 kColumns[][8] = {{80, 196, 311, 427, 543, 659, 774, 890}, {138, 369, 601, 832}, {253, 716}, {485}};
    constexpr i32 kTops[] = {220, 201, 167, 137};
    std::vector<Branch> branches;
    for (i32 round = 0; round < 4; round++) {
        for (i32 match = 0; match < 8 >> round; match++) {
            // Round 0 has no row in kColumns, so round 1 reads row 0, and likewise kTops[round -
            // 1] is the row that the round before reached.
            const auto column = [&](i32 place) { return round ? kColumns[round - 1][place] : 51 + 58 * place; };
            branches.push_back(
                {column(2 * match), column(2 * match + 1), round ? kTops[round - 1] : 269, kTops[round]});
        }
    }
    // The winner of the sixteen stands at 485, 137 by now. This branch joins him with one more
    // place at 84, outside the regular tree, so the loop cannot make it.
    branches.push_back({84, 485, 137, 103});
    return branches;
}

// A half of the tree, 512 x 256, from the screen's line kTreeTop on.
constexpr i32 kTreeTop = 80;

// Both halves run through all branches and shift them by 512 for the right one. Branches of the
// other half, or those that cross the middle, get coordinates outside the canvas, so this relies
// on `fill` to cut them off there.
Canvas drawTree(i32 half)
{
    constexpr Colour kLine = {255, 226, 150};
    constexpr i32 kWidth = 3, kMiddle = kChipSize / 2;
    Canvas art(512, 256);
    for (const Branch &branch : listBranches()) {
        // Branches hold the corners of chips, and half a chip, 24, leads to the middle. The first
        // branch has its lines at 51 + 24 = 75 and 109 + 24 = 133 in the left half, from 220 + 24
        // - 80 = 164 down to 213.
        const i32 left = branch.left + kMiddle - 512 * half, right = branch.right + kMiddle - 512 * half;
        const i32 top = branch.top + kMiddle - kTreeTop, foot = branch.foot + kMiddle - kTreeTop;
        // The crossbar goes on by the width of a line past `right`, or the right corner would have
        // a notch.
        art.fill(left, top, right + kWidth, top + kWidth, kLine);
        art.fill(left, top, left + kWidth, foot, kLine);
        art.fill(right, top, right + kWidth, foot, kLine);
    }
    return art;
}

// Slots as the bracket binds them.
Bytes writeBracketMovie()
{
    // The second half of the tree takes slot kTree + 1, so kArrows cannot move below 2.
    constexpr i32 kTree = 0, kArrows = 2, kFirstChip = 6, kFrame = 7, kOtherChips = 8;
    std::vector<MovieBitmap> bitmaps = {{kTree, 512, 256}, {kTree + 1, 512, 256}, {kArrows, 128, 64}, {kFrame, 64, 64}};
    std::vector<MovieClip> clips = {picture("mc_tree_1", 0, kTreeTop, kTree, 512, 256),
                                    picture("mc_tree_2", 512, kTreeTop, kTree + 1, 512, 256)};
    for (i32 i = 0; i < kEntrants; i++) {
        // Chip 0 has slot 6, apart from the others, which take 9 to 24 because i starts at 1 for
        // them. Slot 7 between them belongs to the frame that all chips share.
        const i32 slot = i ? kOtherChips + i : kFirstChip;
        bitmaps.push_back({slot, 64, 64});
        clips.push_back({.name = "mc_tournament_chara" + std::to_string(i), .children = chipParts(i, slot, kFrame)});
    }
    clips.push_back({.name = "mc_scroll_yazirusi",
                     .children = {picture("mc_yajirusi_l", 4, 96, kArrows, 40, 40),
                                  picture("mc_yajirusi_r", 468, 96, kArrows, 40, 40)}});
    // There are no labels here, so the signal is given to the movie itself and not to a label as
    // in the match movies.
    return writeMenuMovie(bitmaps, clips, {}, signalAfter(20, "trigger", "end"));
}

// Slots of both match movies.
constexpr i32 kSign = 0, kLeftChip = 1, kMatchFrame = 2, kRightChip = 4;
// Both match movies and the entries that hold their pictures count on these slots. The left and
// the right chip have a slot each, so that they can show different fighters, while the frame is
// shared.
const std::vector<MovieBitmap> kMatchBitmaps = {
    {kSign, 64, 64}, {kLeftChip, 64, 64}, {kMatchFrame, 64, 64}, {kRightChip, 64, 64}};
// The same distance as between two neighbours in the first row of the bracket.
constexpr i32 kBeside = 58;

// They jump up and face each other.
Bytes writeVersusMovie()
{
    // The clips stand at -30, so this shift puts them at 0 while they are out. A label's `in` then
    // lifts them by 30, which is the jump.
    constexpr MovieShift kBelow = {0, 30};
    std::vector<MovieClip> clips = {
        {.name = "mc_left", .y = -30, .children = chipParts(0, kLeftChip, kMatchFrame), .outside = kBelow},
        {.name = "mc_right",
         .x = kBeside,
         .y = -30,
         .children = chipParts(1, kRightChip, kMatchFrame),
         .outside = kBelow},
        picture("mc_sign", 25, -84, kSign, 56, 56, {0, -300})};
    std::vector<MovieLabel> labels;
    // All five actions look the same and differ in the number in their names, so whichever number
    // is asked for has its label.
    for (i32 action = 1; action <= 5; action++) {
        auto signals = signalAfter(40, "trigger", "end");
        // Put in front of the others, so that it comes before the wait of 40 frames and not after
        // it.
        signals.insert(signals.begin(), {"se", "0"});
        labels.push_back({.name = "fr_vs_action_" + std::to_string(action),
                          .signals = signals,
                          .in = {"mc_left", "mc_right", "mc_sign"}});
    }
    return writeMenuMovie(kMatchBitmaps, clips, labels, {});
}

// The winner jumps.
Bytes writeVictoryMovie()
{
    // As in the versus movie: 30 down from -30 is 0, where the loser stays. Each sign belongs to
    // one side, and comes with the chip on that side from 300 above.
    constexpr MovieShift kBelow = {0, 30};
    std::vector<MovieClip> clips = {
        {.name = "mc_left", .y = -30, .children = chipParts(0, kLeftChip, kMatchFrame), .outside = kBelow},
        {.name = "mc_right",
         .x = kBeside,
         .y = -30,
         .children = chipParts(1, kRightChip, kMatchFrame),
         .outside = kBelow},
        picture("mc_sign_left", -4, -84, kSign, 56, 56, {0, -300}),
        picture("mc_sign_right", kBeside - 4, -84, kSign, 56, 56, {0, -300})};
    std::vector<MovieLabel> labels;
    const std::vector<std::string> left = {"mc_left", "mc_sign_left"}, right = {"mc_right", "mc_sign_right"};
    // Adds the five labels for one winner. `side` ends the name, as in "fr_win_action_1L", and
    // `winner` lists the clips that come in.
    const auto add = [&labels](const char *side, const std::vector<std::string> &winner) {
        for (i32 action = 1; action <= 5; action++)
            labels.push_back({.name = "fr_win_action_" + std::to_string(action) + side,
                              .signals = signalAfter(40, "trigger", "end"),
                              .in = winner});
    };
    // The left labels have to stand before "fl_back" and the right ones after it. On the way to
    // "fr_win_action_1R" the left chip has been lifted by the labels above, and without the step
    // back both would be up.
    add("L", left);
    labels.push_back({.name = "fl_back", .out = left}); // for those that follow, which the game reaches through it
    add("R", right);
    return writeMenuMovie(kMatchBitmaps, clips, labels, {});
}

// Who meets whom, and after the battle who has won.
Bytes writeResultMovie()
{
    constexpr i32 kPanel = 0, kNumbers = 1, kOutcomes = 2, kVersus = 3, kRightFace = 5, kLeftFace = 6;
    constexpr i32 kPanelTop = 96;
    // A whole screen height, so even the panel, which ends at 96 + 220 = 316, lies above the upper
    // edge afterwards.
    constexpr MovieShift kUp = {0, -448};
    // The two sides mirror each other on a screen 512 wide: the left face begins at 80 and the
    // right one ends at 342 + 90 = 432, which is 80 from the edge. The clips for names and forms
    // have no slot and give just a place.
    std::vector<MovieClip> clips = {picture("mc_panel", 0, kPanelTop, kPanel, 512, 220),
                                    picture("mc_single_chara_l", 80, kPanelTop + 8, kLeftFace, 90, 162),
                                    picture("mc_single_chara_r", 342, kPanelTop + 8, kRightFace, 90, 162),
                                    {.name = "mc_name_text_l", .x = -16, .y = kPanelTop + 166},
                                    {.name = "mc_name_text_r", .x = 272, .y = kPanelTop + 166},
                                    {.name = "mc_form_text_l", .x = -16, .y = kPanelTop + 189},
                                    {.name = "mc_form_text_r", .x = 272, .y = kPanelTop + 189},
                                    picture("mc_vs_number_l", 10, kPanelTop + 6, kNumbers, 96, 64),
                                    picture("mc_vs_number_r", 406, kPanelTop + 6, kNumbers, 96, 64),
                                    picture("mc_versus", 192, kPanelTop + 60, kVersus, 128, 64)};
    std::vector<std::string> all;
    // Turns every clip so far into one that is there from the start, and notes its name for
    // "fl_out". The outcomes are added after the loop, because they have to begin outside.
    for (MovieClip &clip : clips) {
        clip = leavingClip(clip, kUp);
        all.push_back(clip.name);
    }
    const std::vector<std::string> outcomes = {"mc_victory_or_defeat_l", "mc_victory_or_defeat_r"};
    // Each outcome takes half of the screen, from 0 and from 256.
    for (i32 side = 0; side < 2; side++)
        clips.push_back(picture(outcomes[static_cast<std::size_t>(side)], side * 256, 40, kOutcomes, 256, 64, kUp));
    // In "fl_out" everything leaves, though the panel stands under `in` and the outcomes under
    // `out`: for the clips from leavingClip `in` means away. Exchanging the two lists would bring
    // the panel back and keep the outcomes.
    return writeMenuMovie({{kPanel, 512, 256},
                           {kNumbers, 512, 128},
                           {kOutcomes, 256, 256},
                           {kVersus, 128, 64},
                           {kRightFace, 256, 512},
                           {kLeftFace, 256, 512}},
                          clips, {{.name = "fl_in", .in = outcomes}, {.name = "fl_out", .in = all, .out = outcomes}},
                          {});
}

// The opening stands there first and goes as the title plate comes, both through `in`, since the
// opening is a leavingClip. The texts are children of their plates and so move with them; their
// places count from the plate's corner, which puts the round's name at 10 + 14, 12 + 4.
Bytes writeTitleMovie()
{
    constexpr i32 kOpening = 0, kRounds = 9, kPlate = 28, kVictoryText = 18, kResult = 36, kVictoryPlate = 37;
    constexpr MovieShift kUp = {0, -300};
    MovieClip plate = picture("mc_menu_title_plate", 10, 12, kPlate, 230, 40, kUp);
    plate.children = {picture("mc_menu_title_text02", 14, 4, kRounds, 256, 32)};
    MovieClip victory = picture("mc_victory_plate", 96, 40, kVictoryPlate, 320, 72, kUp);
    victory.children = {picture("mc_menu_victory_text", 32, 4, kVictoryText, 256, 64)};
    // Labels move clips by name, so these lists have to use the very names of the clips.
    const std::vector<std::string> title = {plate.name}, winner = {victory.name},
                                   defeat = {"mc_victory_lose_result_text01"};
    const std::vector<std::pair<std::string, std::string>> end = {{"trigger", "end"}};
    // A label is reached through those above it, so each undoes what must not remain:
    // "fl_haiboku_in" takes the title away, and "fl_jyunyusyo_in" the text of the defeat that came
    // with the label before. Changing the order changes what is on the screen.
    return writeMenuMovie({{kOpening, 512, 128},
                           {kRounds, 256, 256},
                           {kPlate, 512, 64},
                           {kVictoryText, 256, 128},
                           {kResult, 512, 256},
                           {kVictoryPlate, 512, 64}},
                          {leavingClip(picture("mc_opening", 0, 130, kOpening, 512, 128), kUp), plate, victory,
                           picture(defeat[0], 0, 130, kResult, 512, 128, kUp)},
                          {{.name = "fl_direct_out", .in = {"mc_opening", plate.name}},
                           {.name = "fl_title_in", .in = {"mc_opening", plate.name}},
                           {.name = "fl_haiboku_in", .signals = end, .in = defeat, .out = title},
                           {.name = "fl_jyunyusyo_in", .signals = end, .in = winner, .out = defeat},
                           {.name = "fl_yusyo_in", .signals = end, .in = winner},
                           {.name = "fl_yusyo_out", .signals = end, .out = winner}},
                          signalAfter(20, "pad", "true"));
}

// One line of text in the middle of a picture. Places and `size` are in units of the canvas that
// menuArt returns, whose width and height are therefore asked for instead of using the arguments.
Canvas drawLine(u32 width, u32 height, float size, std::u16string_view text, Colour colour)
{
    Canvas art = menuArt(width, height);
    const float x = (static_cast<float>(art.width()) - Canvas::textWidth(size, text, true)) / 2;
    // Letters stand on the given height, so it lies below the middle by 0.36 of the size, 43 for a
    // size of 120, to make them look centred.
    art.title(x, static_cast<float>(art.height()) / 2 + size * 0.36f, size, text, colour, {70, 40, 20}, size / 12);
    return finishArt(art);
}

// One row for each line, from the top. Nothing checks that the rows fit, so the caller has to see
// to it: four rows of 64 need a height of 256.
Canvas drawLines(const std::vector<std::u16string_view> &lines, u32 width, u32 rowHeight, u32 height, float size)
{
    constexpr Colour kGold = {255, 226, 120};
    Canvas sheet(width, height);
    i32 y = 0;
    for (const std::u16string_view line : lines) {
        sheet.draw(0, y, drawLine(width, rowHeight, size, line, kGold));
        y += static_cast<i32>(rowHeight);
    }
    return sheet;
}

// Four bars along the edges, 10 wide in units of the larger art canvas. The middle stays
// unpainted, for the chip that shares the place.
Canvas drawFrame()
{
    Canvas art = menuArt(64, 64);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    constexpr Colour kWood = {200, 160, 90};
    art.fill(0, 0, right, 10, kWood).fill(0, bottom - 10, right, bottom, kWood);
    art.fill(0, 0, 10, bottom, kWood).fill(right - 10, 0, right, bottom, kWood);
    return finishArt(art);
}

// The same frame with a number in a corner, for the players.
Canvas drawPlayerFrames()
{
    Canvas sheet(256, 128);
    // The numbers are drawn in the same grid as the frames, four cells of 64 in a row, so one
    // drawing of the whole sheet puts each into its own frame.
    const Canvas numbers = drawPlayerNumbers(256, 128, 4, 64, 64), frame = drawFrame();
    for (i32 i = 0; i < 8; i++)
        sheet.draw(i % 4 * 64, i / 4 * 64, frame);
    // After the frames, or these would cover the numbers; 14 lower, towards the bottom of each
    // cell.
    return sheet.draw(0, 14, numbers);
}

// The dark box leaves 12 of the pale one visible all round as a rim, so the pale one must come
// first.
Canvas drawPanel()
{
    Canvas art = menuArt(512, 256);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(8, 8, right - 8, bottom - 8, 40, {214, 230, 246, 235}, {214, 230, 246, 235});
    return finishArt(art.box(20, 20, right - 20, bottom - 20, 32, {52, 84, 140, 240}, {20, 36, 72, 240}));
}

Canvas drawArrows()
{
    // Two cells of 64, the first pointing right and the second left.
    Canvas sheet(128, 64);
    sheet.title(14, 46, 40, u"▶", {255, 255, 255}, {28, 60, 110}, 3);
    return sheet.title(74, 46, 40, u"◀", {255, 255, 255}, {28, 60, 110}, 3);
}

// So many records, of which the first ones show something.
Bytes writeSet(const std::vector<Canvas> &pictures, std::size_t count)
{
    TextureSet set;
    for (const Canvas &picture : pictures)
        set.addPalette(picture);
    // Fills up to `count`, so that the set has as many records as its entry should have. With more
    // pictures than that the loop does nothing, and no picture is dropped.
    for (std::size_t i = pictures.size(); i < count; i++)
        set.addEmpty();
    return set.write();
}

// How strong the computer is, by difficulty and round; its fighters carry nothing.
Bytes writeBattles()
{
    Bytes table;
    for (i32 difficulty = 0; difficulty < 3; difficulty++) {
        for (i32 round = 0; round < 5; round++) {
            // Easy gives 1 to 5 over the rounds, the next difficulty 6 to 10 and the last 11 to
            // 15, so the first round of one is just above the final round of the one before.
            table.put(1 + 5 * difficulty + round);
            for (i32 item = 0; item < 8; item++)
                table.put(u16{0xFFFF});
        }
    }
    return table;
}

Bytes writeBracket(i32 tournament)
{
    // Every entry starts as a valid empty set, so those that are not filled below can still be
    // read.
    std::vector<Bytes> entries(45, writeEmptyPictures(9));
    // Entries count from 1 and the vector from 0. Entry 0 would wrap around to an index far
    // outside.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    // The movie in entry 29 and the pictures in 43 to 45 both depend on this and have to get the
    // same value.
    const bool hasEyes = hasBlinkingGuide(tournament);
    set(1, writeSet({drawLine(512, 128, 170, kTournamentNames[tournament], {255, 226, 120})}, 1));
    set(2, writeSet({drawPlate(512, 64, kPlateLit)}, 6));
    set(4, writeTitleMovie());
    set(5, writeSet(
               {drawWordStrip({u"First Round", u"Second Round", u"Semi-Finals", u"Final", u"The Champion"}, 256, true)},
               1));
    set(6, writeSet({drawPlate(512, 64, kPlateLit)}, 2));
    set(8, writeSet({drawFrame(), drawPlayerFrames()}, 2));
    set(10, writeBracketMovie());
    set(11, writeSet({drawTourSign(u"⚔", {200, 60, 60}, 64)}, 2));
    set(13, writeVersusMovie());
    set(14, writeVictoryMovie());
    set(15, writeSet({drawPanel()}, 2));
    set(16, writeResultMovie());
    set(17, writeSet({drawLines({u"Lost", u"Won", u"Second", u"Champion!"}, 256, 64, 256, 110)}, 1));
    set(19, writeSet({drawPlayerNumbers(512, 128, 5, 96, 64)}, 2));
    set(20, writeSet({drawLine(128, 64, 120, u"VS", {255, 120, 90})}, 1));
    set(21, writeFighterNames());
    set(22, writeFighterForms());
    set(23, writeFighterChips());
    set(24, writeFighterGrid());
    set(25, writeTourTalk());
    set(26, writeMessageWindow());
    set(27, writeSet({drawLines({u"Victory!", u"Defeated"}, 512, 128, 256, 190)}, 2));
    set(29, writeTourGuideMovie(hasEyes, kWindowTop));
    set(30, writeSet({drawTree(0), drawTree(1), drawArrows()}, 4));
    set(31, writeBattles());
    set(32, writeSet({drawLines({u"Winner", u"Second Place"}, 256, 64, 128, 100)}, 1));
    set(36, writeDialogArchive(cardMessages()));
    set(39, writeLipTable(kTournamentLines));
    set(41, writeTourPrizes());
    set(42, writeGetWindow());
    for (const std::size_t guide : {43, 44, 45})
        set(guide, writeTourGuide(hasEyes));
    return pack(writeArchive(entries));
}

// An arena under the sky, with clouds that drift.
Bytes writeBackground(i32 tournament)
{
    // One look for each tournament, in the order of the tournament numbers.
    constexpr struct {
        Colour sky, haze, ground;
    } kLooks[kTournaments] = {{{70, 140, 220}, {206, 232, 240}, {120, 130, 140}},
                              {{230, 150, 70}, {250, 220, 160}, {210, 170, 110}},
                              {{90, 170, 190}, {220, 240, 220}, {110, 150, 90}},
                              {{20, 22, 60}, {80, 80, 130}, {60, 60, 84}},
                              {{60, 70, 90}, {130, 140, 160}, {80, 84, 96}}};
    constexpr i32 kHorizon = 300;
    Canvas art(512, 448);
    const auto &look = kLooks[tournament];
    // The sky pales towards the horizon, and the ground begins at the very same line and darkens
    // halfway to the last colour.
    art.shade(0, 0, 512, kHorizon, look.sky, look.haze)
        .shade(0, kHorizon, 512, 448, look.ground, mix(look.ground, {20, 24, 40}, 0.5f));
    // Five poles, 106 apart from 40 on, so the last flag ends at 464 + 34 = 498, within the
    // picture. They reach 10 below the horizon and so stand on the ground.
    for (i32 pole = 0; pole < 5; pole++) {
        const i32 x = 40 + 106 * pole;
        art.fill(x, 210, x + 4, kHorizon + 10, {90, 70, 60});
        // Every second flag takes a fifth of the haze, so that they differ a little; the others
        // keep the full red.
        art.fill(x + 4, 212, x + 34, 230, mix({220, 70, 60}, look.haze, 0.2f * static_cast<float>(pole % 2)));
    }
    return pack(
        writeArchive({TextureSet().addScreen(art).write(), writeSet({drawClouds(static_cast<u32>(tournament + 3))}, 7),
                      writeMenuMovie({{0, 512, 256}}, {picture("mc_bg_move_obj_kumo", 0, 0, 0, 512, 256)})}));
}

// A deque builds each file in place and does not move it when more are added at the end, as a
// growing vector would.
const std::deque<SampleFile> files = [] {
    constexpr i32 kFirstBracket = 455, kFirstBackground = 969;
    std::deque<SampleFile> list;
    for (i32 tournament = 0; tournament < kTournaments; tournament++) {
        // The tournament is captured by copy, because the loop variable is gone by the time a
        // writer is called after the loop. The files are 455 to 459 for brackets and 969 to 973
        // for backgrounds.
        list.emplace_back(kFirstBracket + tournament, [=] { return writeBracket(tournament); });
        list.emplace_back(kFirstBackground + tournament, [=] { return writeBackground(tournament); });
    }
    return list;
}();

} // namespace
