// The tournament menu: invitation or free entry, the tournaments, and what to set for each.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/menus.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/tournament.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <iterator>

namespace {

// Slots of the animation, as the menu binds them to the textures of its archive.
enum Slot : i32 {
    kGuideEyes = 0, // entry 2: face, eyes, mouth
    kGuideMouth = 2,
    kGuideFace = 3,
    kPlain = 4, // entry 3
    kLit = 6,
    kWords = 8,       // entry 5
    kFrame = 12,      // entry 12
    kLitFrame = 16,   // the same
    kArrows = 14,     // entry 25
    kTitles = 17,     // entry 10
    kIcons = 18,      // entry 9
    kMoneyWords = 20, // entry 11
    kSettings = 21,   // entry 13
    kBalls = 22,      // entry 8, with the next
    // Two after kBalls, because entry 8 has a blank picture between the balls and this row.
    kIconRow = 24,
    kDigits = 25,      // entry 7
    kShip = 26,        // entry 14
    kMoneyDigits = 27, // entry 6
};

// The side of a cell for icons, the ship and large digits, and the height of a row of titles.
constexpr i32 kCell = 64;
// Wider than the screen's 512. The explanation's title reaches furthest right, to 16 + 62 + 400 =
// 478, and this still takes it out, to -42.
constexpr MovieShift kLeftOut = {-520, 0};

// A sign and the colour of its disc, for tournaments as well as for difficulties.
struct Look {
    std::u16string_view sign;
    Colour colour;
};
constexpr Look kLooks[kTournaments] = {{u"⚓", {44, 92, 160}},
                                       {u"☀", {214, 150, 40}},
                                       {u"✿", {90, 150, 80}},
                                       {u"☾", {110, 80, 160}},
                                       {u"⚡", {190, 60, 60}}};

// Fills the cells row by row. With 4 columns the fifth icon begins a second row at 0, 64; with 8
// columns all five stand in one row, as the list of tournaments needs them.
Canvas drawIcons(i32 columns, u32 width, u32 height)
{
    Canvas sheet(width, height);
    for (i32 i = 0; i < kTournaments; i++)
        sheet.draw(i % columns * kCell, i / columns * kCell, drawTourSign(kLooks[i].sign, kLooks[i].colour, kCell));
    return sheet;
}

// The digits and a blank, four in a row.
Canvas drawDigits(i32 cell)
{
    // Sixteen cells, of which the digits take ten, so the blank is any cell left unpainted. Cells
    // of 32 give a sheet of 128 and cells of 64 one of 256, the sizes that the movie states for
    // its two sheets of digits.
    Canvas sheet(static_cast<u32>(4 * cell), static_cast<u32>(4 * cell));
    const float size = static_cast<float>(cell) * 0.8f;
    for (i32 digit = 0; digit < 10; digit++) {
        const char16_t letter = static_cast<char16_t>(u'0' + digit);
        // The digit's column, and then half of what the letter leaves free, so that narrow digits
        // like 1 stand in the middle too. With cells of 64, digit 7 belongs to column 3, row 1,
        // whose corner is 192, 64.
        const float x = static_cast<float>(digit % 4 * cell) +
                        (static_cast<float>(cell) - Canvas::textWidth(size, {&letter, 1}, true)) / 2;
        sheet.title(x, static_cast<float>(digit / 4 * cell) + static_cast<float>(cell) * 0.8f, size, {&letter, 1},
                    {255, 255, 255}, {28, 60, 110}, size / 12);
    }
    return sheet;
}

// Four titles fit a sheet, so there are two: from 0 on with four, and from 4 on with the one that
// is left, again in the top row. The first condition ends the loop where the names end.
Canvas drawTitles(i32 first)
{
    Canvas sheet(512, 256);
    for (i32 i = first; i < kTournaments && i < first + 4; i++) {
        Canvas art = menuArt(512, kCell);
        art.title(40, 130, 100, kTournamentNames[i], {255, 236, 150}, {90, 50, 20}, 8);
        sheet.draw(0, (i - first) * kCell, finishArt(art));
    }
    return sheet;
}

// To the right, then to the left.
Canvas drawArrows()
{
    Canvas sheet(128, kCell);
    sheet.title(14, 46, 40, u"▶", {255, 255, 255}, {28, 60, 110}, 3);
    sheet.title(74, 46, 40, u"◀", {255, 255, 255}, {28, 60, 110}, 3);
    return sheet;
}

Canvas drawShip()
{
    // How far the ship is lifted in each picture: up by 3, then 5, then 3 again and back to 0, so
    // the four can repeat without a jump.
    constexpr i32 kLifts[] = {0, 3, 5, 3};
    Canvas sheet(256, kCell);
    for (i32 step = 0; step < 4; step++) {
        const i32 x = step * kCell, y = 8 - kLifts[step];
        // Mast, sail and hull all hang on x and y, so a step moves the whole ship. The hull ends
        // at y + 48, at most 56, inside its cell.
        sheet.fill(x + 30, y + 4, x + 33, y + 34, {90, 60, 40})
            .box(x + 35, y + 6, x + 54, y + 30, 4, {255, 255, 255}, {220, 230, 240});
        sheet.box(x + 8, y + 34, x + 58, y + 48, 7, {196, 84, 60}, {140, 50, 40});
    }
    return sheet;
}

constexpr Look kDifficulties[] = {{u"☺", {90, 170, 90}}, {u"⚔", {220, 150, 40}}, {u"☠", {200, 60, 60}}};

// Three cells for three difficulties, in the order of the balls in addSettings; the fourth of the
// sheet stays blank.
Canvas drawDifficulties()
{
    Canvas sheet(256, kCell);
    for (i32 i = 0; i < 3; i++)
        sheet.draw(i * kCell, 0, drawTourSign(kDifficulties[i].sign, kDifficulties[i].colour, kCell));
    return sheet;
}

// Round, behind the difficulty that is chosen.
Canvas drawFrame(bool lit)
{
    // Unlit the canvas stays as it comes, so choosing a ball is just a change from an empty
    // picture to one with a disc.
    Canvas art = menuArt(kCell, kCell);
    if (lit)
        art.disc(static_cast<float>(art.width()) / 2, 96, 94, {255, 214, 90});
    return finishArt(art);
}

// No `outside` here: MenuMovie::add sets it for the clips that come and go, and children move with
// their parent.
MovieClip picture(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height)
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height};
}

using Names = std::vector<std::string>;

// Collects all clips once, in the constructor, and sorts the names of those that move into five
// groups. `write` then describes each step of the menu by the groups that come in or go out. A new
// clip that should appear with a step has to pass through `add` with the right group.
class MenuMovie {
public:
    MenuMovie()
    {
        constexpr i32 kRow = 36, kLeft = 20, kEntryTop = 44, kListTop = 128;
        constexpr RowPlate kPlate = {kPlain, kLit, 330, 34};
        // Rows are 36 apart with plates of 34. The two entries lie at 44 and 80, and the
        // tournaments follow from 128 to 272, so both lists can be on the screen together.
        for (i32 i = 0; i < 2; i++)
            add(&entries_, rowClip("mc_menu_plate_0" + std::to_string(i + 1), kLeft, kEntryTop + kRow * i, kPlate,
                                   {"mc_menu_text_off", kWords, 512, 14}, kLeftOut));
        for (i32 i = 0; i < kTournaments; i++) {
            MovieClip row = rowClip("mc_taikai_plate_0" + std::to_string(i + 1), kLeft + 14, kListTop + kRow * i,
                                    kPlate, {"mc_taikai_text_off", kWords, 512, 40}, kLeftOut);
            // The icon has to be in the row before `add`, which stores a copy; as a child it
            // slides along with the plate.
            row.children.push_back(picture("mc_taikai_icon_s", 12, 1, kIconRow, 32, 32));
            add(&tournaments_, row);
        }
        addExplanation();
        addSettings();
        clips_.push_back(guideClip(1, 364, 176, kGuideFace, kGuideEyes, kGuideMouth));
        // Like the guide above, the clock goes into clips_ directly and so into no group. No label
        // moves it, and it stands there from the start.
        MovieClip clock = {.name = "mc_timer", .x = 392, .y = 56};
        // The first pass makes "mc_timer_num02" at 32, the right one, and the second
        // "mc_timer_num03" at 0.
        for (i32 digit = 0; digit < 2; digit++) // the units come first
            clock.children.push_back(
                picture("mc_timer_num0" + std::to_string(digit + 2), 32 - 32 * digit, 0, kDigits, 40, 48));
        clock.children.push_back(picture("mc_icon_ship", 4, 54, kShip, 60, 60));
        clips_.push_back(clock);
    }

    // The game comes to a label through all that stand before it, so each goes on from the one above.
    Bytes write() const
    {
        // Both lists leave when the explanation comes and return when it is cancelled, so they are
        // named together once.
        const Names lists = joined(entries_, tournaments_);
        // The labels go in step by step and then come out in the opposite order, so each cancel
        // finds the screen as its own step left it. "fl_taikai_setumei_cancel" brings both lists
        // back, and the next two take away first the tournaments and then the entries. A label put
        // between them would alter the start of all that follow. The sizes have to be those of the
        // pictures that writeTourMenu puts into the entries.
        return writeMenuMovie({{kGuideEyes, kPatchWidth, kPatchHeight},
                               {kGuideMouth, kPatchWidth, kPatchHeight},
                               {kGuideFace, kFaceWidth, kFaceHeight},
                               {kPlain, 512, 64},
                               {kLit, 512, 64},
                               {kWords, 512, 256},
                               {kFrame, kCell, kCell},
                               {kLitFrame, kCell, kCell},
                               {kArrows, 128, kCell},
                               {kTitles, 512, 256},
                               {kIcons, 256, 128},
                               {kMoneyWords, 256, 128},
                               {kSettings, 256, 64},
                               {kBalls, 256, kCell},
                               {kIconRow, 512, kCell},
                               {kDigits, 256, 256},
                               {kShip, 256, kCell},
                               {kMoneyDigits, 128, 128}},
                              clips_,
                              {{.name = "fl_menu_in", .in = entries_},
                               {.name = "fl_taikaisentaku_in", .in = tournaments_},
                               {.name = "fl_taikai_setumei_in", .in = explanation_, .out = lists},
                               {.name = "fl_nanidoi_in", .in = difficulty_},
                               {.name = "fl_ninzu_in", .in = entrants_},
                               {.name = "fl_ninzu_cancel", .out = entrants_},
                               {.name = "fl_nanidoi_cancel", .out = difficulty_},
                               {.name = "fl_taikai_setumei_cancel", .in = lists, .out = explanation_},
                               {.name = "fl_taikaisentaku_cancel", .out = tournaments_},
                               {.name = "fl_menu_cansel", .out = entries_}});
    }

private:
    // Takes the first list by value and extends that copy, so the member it came from stays as it
    // was.
    static Names joined(Names names, const Names &more)
    {
        names.insert(names.end(), more.begin(), more.end());
        return names;
    }

    // Labels name their clips, so the name and the clip are recorded together. Whatever `outside`
    // the clip had is replaced, and thus all groups leave to the left in the same way.
    void add(Names *group, MovieClip clip)
    {
        clip.outside = kLeftOut;
        group->push_back(clip.name);
        clips_.push_back(clip);
    }

    void addExplanation()
    {
        // Within a clip of its own it stays above its rows in a wide picture.
        MovieClip title = {.name = "mc_taikaititle_plate",
                           .slot = kPlain,
                           .width = 344,
                           .height = 56,
                           .labels = plateLabels(kPlain, kLit),
                           .children = {picture("mc_plate_icon_mark", 10, 2, kIcons, 52, 52),
                                        picture("mc_taikaititle_text", 62, 4, kTitles, 400, 48)}};
        // Only the outer clip joins the group; the title with its icon and text follows as its
        // child. It stands at 16, 44, where the entries were before they went.
        add(&explanation_, {.name = "mc_explanation", .x = 16, .y = 44, .children = {title}});
        for (i32 prize = 0; prize < 2; prize++) {
            const std::string number = std::to_string(prize + 1);
            // The row for the winner at 110 and the one for the second at 144, in the order of the
            // words in entry 11.
            const i32 y = 110 + 34 * prize;
            add(&explanation_, picture("mc_menu_text_01_" + number, 20, y, kMoneyWords, 256, 32));
            MovieClip money = {.name = "mc_money_" + number, .x = 178, .y = y};
            // Digits count from the right: number 0, the units, lies at 120 and number 6 at 0.
            // Seven places are plenty, as the highest prize in writeTourPrizes is 30000.
            for (i32 digit = 0; digit < 7; digit++)
                money.children.push_back(
                    picture("menu_text_num" + std::to_string(digit), 20 * (6 - digit), 2, kMoneyDigits, 26, 28));
            add(&explanation_, money);
        }
    }

    // Makes two groups, difficulty and entrants, because the menu asks for them one after the
    // other and each can be cancelled alone.
    void addSettings()
    {
        constexpr i32 kBallsTop = 184, kEntrantsTop = 250;
        add(&difficulty_, picture("mc_plate_text_01_1", 20, kBallsTop + 14, kSettings, 256, 32));
        for (i32 i = 0; i < 3; i++) {
            // The clip itself is the frame, whose labels exchange the empty picture for the disc.
            // The ball is its child, set in by 5, so that 5 + 48 + 5 fills the 58 of the frame.
            MovieClip ball = {.name = "mc_zephraball_off_0" + std::to_string(i + 1),
                              .x = 176 + 60 * i,
                              .y = kBallsTop,
                              .slot = kFrame,
                              .width = 58,
                              .height = 58,
                              .labels = plateLabels(kFrame, kLitFrame),
                              .children = {picture("mc_zephraball_on", 5, 5, kBalls, 48, 48)}};
            add(&difficulty_, ball);
        }
        add(&entrants_, picture("mc_plate_text_01_2", 20, kEntrantsTop + 14, kSettings, 256, 32));
        add(&entrants_, picture("mc_suji_01", 232, kEntrantsTop + 4, kDigits, 48, 48));
        // The arrows stand at 180 and 180 + 104 = 284, each 48 wide, so the number from 232 to 280
        // has a gap of 4 on both sides.
        add(&entrants_, {.name = "mc_yajirusi_u_l",
                         .x = 180,
                         .y = kEntrantsTop + 4,
                         .children = {picture("mc_yajirusi_l", 0, 0, kArrows, 48, 48),
                                      picture("mc_yajirusi_r", 104, 0, kArrows, 48, 48)}});
    }

    std::vector<MovieClip> clips_;
    // Just names; the clips themselves are in clips_, and a label's lists are copied from here.
    Names entries_, tournaments_, explanation_, difficulty_, entrants_;
};

Bytes writeMessages()
{
    return writeTourLines(34, {{0, u"Hello! You are new here,\naren't you?"},
                               {1, u"Sixteen fighters meet in\neach tournament."},
                               {2, u"Whoever beats them all\nmeets the champion."},
                               {3, u"How would you like to enter?"},
                               {4, u"Look, an invitation!"},
                               {5, u"With an invitation\nyou fight alone, for a prize."},
                               {9, u"The free entry is open to all,\nbut there is nothing to win."},
                               {14, u"Enter by invitation\nand fight for the prize."},
                               {15, u"Enter any tournament,\nalone or with friends."},
                               {17, u"Which one has invited you?"},
                               {18, u"The Harbour Cup:\nlong and friendly."},
                               {19, u"They fight on the pier."},
                               {20, u"The Dune Cup:\nyou take whom you get."},
                               {21, u"It is hot there."},
                               {22, u"The Mill Cup:\nwounds heal slowly."},
                               {23, u"Take care of yourself."},
                               {24, u"The Lantern Cup:\nthey fight at night."},
                               {25, u"Don't fall asleep."},
                               {26, u"The Storm Cup:\nonly for the strongest."},
                               {27, u"Hold on to your hat."},
                               {28, u"This one has not\ninvited you."},
                               {29, u"How strong shall\nyour opponents be?"},
                               {30, u"Your invitation says\nhow strong they are."},
                               {31, u"How many of you\nwill fight?"},
                               {32, u"The invitation is\nonly for you."},
                               {33, u"Off you go, then!"}});
}

// The card waits 400 above its place, where its lower edge is at 110 + 150 - 400 = -140, and one
// label brings it while the other sends it back. Both send the same signal.
Bytes writeCardMovie()
{
    constexpr i32 kCard = 4;
    const Names card = {"mc_card"};
    return writeMenuMovie(
        {{kCard, 256, 128}},
        {{.name = "mc_card", .x = 60, .y = 110, .slot = kCard, .width = 300, .height = 150, .outside = {0, -400}}},
        {{.name = "fl_taikai_syotai_in", .signals = {{"trig", "0"}}, .in = card},
         {.name = "fl_taikai_syotai_out", .signals = {{"trig", "0"}}, .out = card}});
}

Bytes writeInvitation(i32 tournament)
{
    Canvas art = menuArt(256, 128);
    const i32 right = static_cast<i32>(art.width()) - 8, bottom = static_cast<i32>(art.height()) - 8;
    art.box(8, 8, right, bottom, 20, {255, 252, 238}, {240, 226, 196});
    // Centres a line by its measured width. The last `true` is the same in textWidth and in
    // `text`; if they differed, the width would be that of other letters and the line would sit to
    // one side.
    const auto centred = [&art](float y, float size, std::u16string_view text, Colour colour) {
        art.text((static_cast<float>(art.width()) - Canvas::textWidth(size, text, true)) / 2, y, size, text, colour,
                 true);
    };
    centred(90, 52, u"You are invited to the", {90, 70, 50});
    // Name and sign share the tournament's colour, the one that its icon in the menu has too.
    centred(200, 84, kTournamentNames[tournament], kLooks[tournament].colour);
    centred(310, 80, kLooks[tournament].sign, kLooks[tournament].colour);
    return pack(TextureSet().addPalette(finishArt(art)).addEmpty().write());
}

Bytes writeSet(std::initializer_list<Canvas> pictures)
{
    // The order of the arguments is the order of the records. Unlike its namesake for the
    // brackets, this one adds no empty records, so a blank has to be passed as a picture.
    TextureSet set;
    for (const Canvas &picture : pictures)
        set.addPalette(picture);
    return set.write();
}

Bytes writeWords()
{
    // The rows of the strip: the two entries first, then the five tournaments, as MenuMovie builds
    // its rows.
    std::vector<std::u16string_view> words = {u"By Invitation", u"Free Entry"};
    words.insert(words.end(), std::begin(kTournamentNames), std::end(kTournamentNames));
    TextureSet set;
    // The same words twice, plain and then lit, as two records of one set.
    for (const bool lit : {false, true})
        set.add(writeMenuTexture(drawWordStrip(words, 512, lit)));
    return set.write();
}

// One file with two archives, the menu first and the entry select second. Both come packed
// already, so the outer one is left as it is.
const SampleFile menus(451, [] { return writeArchive({writeTourMenu(), writeTourEntry()}); });

// Has to stand above `invitations`: objects in one file are set up in the order of their
// definitions, and those below read this list while they are set up.
const std::vector<SampleFile::Writer> kInvitations = {
    [] { return writeInvitation(0); }, [] { return writeInvitation(1); }, [] { return writeInvitation(2); },
    [] { return writeInvitation(3); }, [] { return writeInvitation(4); },
};
// File 964 + n has the card of tournament n.
const SampleFile invitations[kTournaments] = {
    {964, kInvitations[0]}, {965, kInvitations[1]}, {966, kInvitations[2]},
    {967, kInvitations[3]}, {968, kInvitations[4]},
};

} // namespace

// By prize and difficulty: money for the winner and for the second, an item, two fighters, a stage.
Bytes writeTourPrizes()
{
    // Marks a place in the table where there is no prize.
    constexpr i32 kNone = -1;
    Bytes table;
    for (i32 tournament = 0; tournament < kTournaments; tournament++) {
        table.zeros(16);
        // Runs downwards, so the winner's three sums come before those of the second and are twice
        // as high. The first tournament has 2000, 4000, 6000 and then 1000, 2000, 3000; the fifth
        // has five times as much.
        for (i32 place = 2; place > 0; place--) {
            for (i32 difficulty = 1; difficulty <= 3; difficulty++)
                table.put(place * difficulty * 1000 * (tournament + 1));
        }
        // Just the first tournament gives items, 4 to 6 by difficulty; the others get kNone in the
        // same places, so that all records stay equally long.
        for (i32 item = 0; item < 3; item++)
            table.put(tournament == 0 ? 4 + item : kNone);
        for (i32 i = 0; i < 12; i++)
            table.put(kNone);
    }
    return table;
}

Bytes writeTourMenu()
{
    // All 27 entries begin as empty sets, so the numbers that are skipped below still hold
    // something readable.
    std::vector<Bytes> entries(27, writeEmptyPictures(5));
    // Entry numbers count from 1 here as well, so 0 must not be passed.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    // Drawn once and used for all five records of entry 9.
    const Canvas icons = drawIcons(4, 256, 128);
    set(1, TextureSet().addScreen(drawMenuBackground()).write());
    set(2, drawGuide(2).write());
    set(3, TextureSet()
               .addPalette(drawPlate(512, 64, kPlatePlain))
               .addPalette(drawPlate(512, 64, kPlateLit))
               .addEmpty()
               .addEmpty()
               .write());
    set(5, writeWords());
    set(6, writeSet({drawDigits(32)}));
    set(7, writeSet({drawDigits(kCell)}));
    set(8, writeSet({drawDifficulties(), Canvas(64, 64), drawIcons(8, 512, kCell)}));
    set(9, writeSet({icons, icons, icons, icons, icons}));
    set(10, writeSet({drawTitles(0), drawTitles(4)}));
    set(11, writeSet({drawWordStrip({u"", u"Winner", u"Second"}, 256, false)}));
    set(12, writeSet({drawFrame(false), drawFrame(false), drawFrame(true)}));
    set(13, TextureSet().addPalette(drawWordStrip({u"Players", u"Difficulty"}, 256, false)).addEmpty().write());
    set(14, writeSet({drawShip()}));
    set(15, MenuMovie().write());
    set(18, writeCardMovie());
    set(19, writeMessages());
    set(20, writeMessageWindow());
    set(21, writeIconWindow(kLegendAtEdge));
    set(22, writeIconWords());
    set(23, writeLipTable(34));
    set(25, TextureSet().addPalette(drawArrows()).addEmpty().addEmpty().write());
    set(27, writeTourPrizes());
    // Packed as a whole, after every entry is in its place.
    return pack(writeArchive(entries));
}
