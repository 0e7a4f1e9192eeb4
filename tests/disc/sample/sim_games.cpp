// The Sim's three small games. Each begins, tells of every turn, and goes when it is over.
#include "tests/disc/menu_art.h"
#include "tests/disc/sample/sim.h"
#include "tests/disc/sample/ultimate.h"

namespace {

using Clips = std::vector<MovieClip>;
using Signals = std::vector<std::pair<std::string, std::string>>;

// The shift that writeGame gives to each top-level clip of a game: 500 up, so the whole game
// enters from above and leaves that way.
constexpr MovieShift kAbove = {0, -500};

// Makes a clip with one picture and neither labels nor children. `outside` matters for a child; on
// a top-level clip of a game writeGame overwrites it.
MovieClip still(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height, MovieShift outside = {})
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside};
}

// Signal values are text, so the number is turned into a string: trigger(4) gives the single pair
// "trig", "4".
Signals trigger(i32 number)
{
    return {{"trig", std::to_string(number)}};
}

// "You win" and "You lose" are two halves of a picture, of which the game chooses the second one.
void addOutcomes(Clips *clips, i32 slot, i32 empty)
{
    // Both clips rest on the `empty` slot and take the real picture at their own label fl_start,
    // so they can come in with the rest of the game and still show nothing. They share one bitmap
    // slot.
    for (const std::string name : {"mc_win_text", "mc_lose_text"})
        clips->push_back({.name = name,
                          .y = 180,
                          .slot = empty,
                          .width = 512,
                          .height = 90,
                          .labels = {{.name = "fl_start", .signals = after(40, "trig", "1"), .slot = slot}}});
}

// Gives the top-level names in list order. Children are left out, as they are brought in by the
// labels of their own parent.
std::vector<std::string> namesOf(const Clips &clips)
{
    std::vector<std::string> names;
    for (const MovieClip &clip : clips)
        names.push_back(clip.name);
    return names;
}

// All clips come in at the start, and leave at the label `out`.
Bytes writeGame(const std::vector<MovieBitmap> &bitmaps, Clips clips, const std::string &out, i32 gone)
{
    // `clips` is a copy, so the caller's list keeps its values. The loop doesn't go down into
    // children, whose own shifts, such as 900 down, stay as they were set.
    for (MovieClip &clip : clips)
        clip.outside = kAbove;
    // The same list of names serves for coming in and for leaving, so a clip must be in `clips`
    // before this call or it does neither. The label without a name is the start; `out` also sends
    // `gone` as its trig number.
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "", .in = namesOf(clips)},
                           {.name = out, .signals = trigger(gone), .out = namesOf(clips), .isPage = true}},
                          after(20, "trig", "0"));
}

Canvas drawOutcomes()
{
    // Text is centred by halving what the art has left beside it. The art's own width is asked
    // for, as its coordinates are finer than the 512 of the finished picture.
    constexpr float kSize = 200;
    Canvas sheet(512, 256);
    for (i32 i = 0; i < 2; i++) {
        const std::u16string_view text = i ? u"Oh no!" : u"Well done!";
        Canvas art = menuArt(512, 128);
        const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, text, true)) / 2;
        art.title(left, 260, kSize, text, i ? Colour{150, 190, 240} : Colour{255, 220, 90}, {60, 30, 40}, 14);
        // The win goes to y 0 and the loss to y 128. The bitmap kOutcomes is 512 by 128, half of
        // this sheet, so this order decides which half is which.
        sheet.draw(0, 128 * i, finishArt(art));
    }
    return sheet;
}

// Right and wrong.
Canvas drawMarks()
{
    // The tick comes first and the cross second. kMarks is 64 by 64, so one mark is one cell of
    // this 128 by 64 sheet, and swapping them would swap right and wrong.
    const Canvas signs = drawMenuSigns({{u"✔", {60, 170, 90}}, {u"✖", {214, 70, 60}}});
    return signs.stretched(0, 0, 128, 64, 128, 64);
}

Canvas drawCard(Colour edge, Colour from, Colour to)
{
    // The order matters: the first box fills the card with the edge colour, and the second covers
    // all but a rim of 24 at the sides and 12 at top and bottom.
    Canvas art = menuArt(128, 128);
    art.box(0, 0, 448, 384, 40, edge, edge);
    art.box(24, 12, 424, 372, 30, from, to);
    return finishArt(art);
}

Canvas drawNumbers()
{
    constexpr i32 kCell = 64;
    Canvas sheet(256, 256);
    // Digits fill the sheet four to a row, and the last six cells stay empty. For 7 the column is
    // 7 % 4 = 3 and the row 7 / 4 = 1, so it is drawn at 192, 64.
    for (i32 number = 0; number < 10; number++) {
        Canvas art = menuArt(kCell, kCell);
        // A single character has no closing zero, so its length of 1 is given wherever it is used
        // as text.
        const char16_t digit = static_cast<char16_t>(u'0' + number);
        art.title((224 - Canvas::textWidth(170, {&digit, 1}, true)) / 2, 156, 170, {&digit, 1}, {40, 70, 130},
                  {255, 255, 255}, 8);
        sheet.draw(number % 4 * kCell, number / 4 * kCell, finishArt(art));
    }
    return sheet;
}

// Slots that all three games have in common. Each game numbers its own from kOwn, so a new shared
// one belongs before it, and needs an entry in both bitmapsWith and writePictures.
enum Shared : i32 {
    kOutcomes,
    kNothing,
    kMarks,
    kStage,
    kOwn,
};

std::vector<MovieBitmap> bitmapsWith(const std::vector<MovieBitmap> &own)
{
    std::vector<MovieBitmap> bitmaps = {
        {kOutcomes, 512, 128}, {kNothing, 64, 64}, {kMarks, 64, 64}, {kStage, 512, 256}};
    // The shared bitmaps stay in front and the game's own follow. Each entry carries its slot
    // number, which has to agree with the Slot list of that game.
    bitmaps.insert(bitmaps.end(), own.begin(), own.end());
    return bitmaps;
}

Bytes writePictures(std::map<i32, Canvas> own)
{
    // emplace leaves a key alone that is already there, so a game that passed a picture below kOwn
    // would keep it in place of the shared one.
    own.emplace(kOutcomes, drawOutcomes());
    // A canvas on which nothing is drawn. Outcomes before their label, and a lifted barrel, show
    // this one.
    own.emplace(kNothing, Canvas(64, 64));
    own.emplace(kMarks, drawMarks());
    own.emplace(kStage, drawWindow(512, 256));
    return writeRecords(10, own);
}

MovieClip stage()
{
    // With 10 free on the left and a width of 492, it ends at 502 and leaves 10 of 512 on the
    // right too.
    return still("mc_stage", 10, 108, kStage, 492, 208);
}

} // namespace

Bytes writeSimCardsMovie(i32 cards)
{
    // writeSimCardsPictures counts the same four as kOwn to kOwn + 3, since this list can't be
    // seen from there. Change both together.
    enum Slot : i32 { kBack = kOwn, kLitBack, kFront, kNumbers };
    // A card is 58 wide, so a step of 66 leaves 8 between two, and the 4 added to x puts half of
    // that on each side. Five cards begin at 256 - 165 + 4 = 95 and end at 359 + 58 = 417, which
    // leaves 95 on the right.
    constexpr i32 kStep = 66;
    constexpr MovieShift kAway = {0, 900};
    // What a label brings in from 900 below: `number` shows the digit alone, `all` the digit with
    // its mark.
    const std::vector<std::string> number = {"mc_card_num"}, all = {"mc_card_num", "mc_maru_batsu"};
    Clips clips = {stage()};
    // The name has a fixed 0 before the index, so it keeps two digits for up to ten cards. With no
    // cards the movie still has its stage and outcomes.
    for (i32 i = 0; i < cards; i++)
        clips.push_back(
            {.name = "mc_card_anime0" + std::to_string(i),
             .x = 256 - kStep * cards / 2 + kStep * i + 4,
             .y = 150,
             .slot = kBack,
             .width = 58,
             .height = 110,
             .labels = {{.name = "fl_off", .slot = kBack, .isPage = true},
                        {.name = "fl_select_in", .slot = kLitBack, .isPage = true},
                        {.name = "fl_on_start", .signals = trigger(3), .slot = kFront, .in = number, .isPage = true},
                        {.name = "fl_off_start", .signals = trigger(4), .slot = kBack, .isPage = true},
                        {.name = "fl_on_maru_batsu", .signals = trigger(2), .slot = kFront, .in = all, .isPage = true}},
             .children = {still("mc_card_num", 5, 14, kNumbers, 48, 48, kAway),
                          still("mc_maru_batsu", 13, 68, kMarks, 32, 32, kAway)}});
    // This has to come before writeGame, which takes the names from the finished list.
    addOutcomes(&clips, kOutcomes, kNothing);
    return writeGame(bitmapsWith({{kBack, 128, 128}, {kLitBack, 128, 128}, {kFront, 128, 128}, {kNumbers, 256, 256}}),
                     clips, "fl_card_out", 5);
}

Bytes writeSimCardsPictures()
{
    constexpr Colour kWhite = {250, 250, 255}, kGold = {255, 210, 80}, kBlue = {60, 100, 180}, kDark = {34, 60, 120};
    // Keys follow the order back, lit back, front, numbers. The front turns the back's colours
    // round: blue edge, white face.
    return writePictures({{kOwn, drawCard(kWhite, kBlue, kDark)},
                          {kOwn + 1, drawCard(kGold, {230, 130, 60}, {190, 80, 40})},
                          {kOwn + 2, drawCard(kBlue, kWhite, {226, 232, 246})},
                          {kOwn + 3, drawNumbers()}});
}

// They change places in large bows, for which this stage is taller. A figure's `in` takes it away: it begins in sight.
Bytes writeSimShuffleMovie()
{
    enum Slot : i32 { kBarrel = kOwn, kLitBarrel, kFigures, kBalloon };
    // Left edges, 74 apart for figures 64 wide. The middle one has its centre at 224 + 32 = 256,
    // and 76 stays free at both ends.
    constexpr i32 kPlaces[] = {76, 150, 224, 298, 372};
    constexpr i32 kFloor = 164;
    constexpr u16 kHeight = 90;
    constexpr MovieShift kAway = {0, 900};
    // `hidden` sends the figure away while a barrel is shown. fl_on_stop leaves it out and names
    // the mark instead, so figure and mark are seen without the barrel.
    const std::vector<std::string> hidden = {"mc_tibo_anime00"}, mark = {"mc_maru_batsu"};
    Clips clips = {still("mc_stage", 10, 48, kStage, 492, 270)};
    for (i32 i = 0; i < 5; i++) {
        // Its place is 900 down and its shift 900 up, so it begins at 900 - 900 = 0, inside its
        // parent. Bringing it in moves it to 900, out of sight.
        const MovieClip figure = still("mc_tibo_anime00", 0, 900, kFigures, 64, kHeight, {0, -900});
        clips.push_back(
            {.name = "mc_tibo0" + std::to_string(i),
             .x = kPlaces[i],
             .y = kFloor,
             .slot = kNothing,
             .width = 64,
             .height = kHeight,
             .labels = {{.name = "fl_off_start", .signals = trigger(4), .slot = kBarrel, .in = hidden, .isPage = true},
                        {.name = "fl_select_off", .slot = kBarrel, .in = hidden, .isPage = true},
                        {.name = "fl_select_loop", .slot = kLitBarrel, .in = hidden, .isPage = true},
                        {.name = "fl_on_stop", .signals = trigger(2), .slot = kNothing, .in = mark, .isPage = true}},
             .children = {figure, still("mc_maru_batsu", 16, -36, kMarks, 32, 32, kAway)}});
    }
    // The parent has no picture of its own; the balloon is its child. At kFloor - 66 and 64 high,
    // the balloon ends 2 above the barrels.
    clips.push_back(
        {.name = "mc_fukidasi_tibo",
         .y = kFloor - 66,
         .labels = {{.name = "fl_on", .in = {"mc_balloon"}, .isPage = true}, {.name = "fl_end", .isPage = true}},
         .children = {still("mc_balloon", 0, 0, kBalloon, 64, 64, kAway)}});
    addOutcomes(&clips, kOutcomes, kNothing);
    return writeGame(
        bitmapsWith({{kBarrel, 128, 128}, {kLitBarrel, 128, 128}, {kFigures, 64, 128}, {kBalloon, 64, 64}}), clips,
        "fl_game_out", 5);
}

namespace {

Canvas drawBarrel(Colour wood)
{
    Canvas art = menuArt(128, 128);
    // The wood is mixed towards white for one end of the shading and towards a dark tone for the
    // other, so one colour gives a whole barrel. The hoops come after it to lie on top.
    art.box(28, 40, 420, 380, 90, mix(wood, {255, 255, 255}, 0.25f), mix(wood, {30, 20, 20}, 0.3f));
    for (const i32 hoop : {96, 300})
        art.fill(28, hoop, 420, hoop + 22, {70, 70, 84});
    return finishArt(art);
}

// The others, and the one to follow.
Canvas drawFigures()
{
    Canvas sheet(128, 128);
    // The figure to follow has the second half, in orange; the bitmap kFigures is 64 wide, one
    // half of the sheet.
    for (i32 i = 0; i < 2; i++) {
        Canvas art = menuArt(64, 128);
        const Colour skin = i ? Colour{250, 190, 70} : Colour{140, 170, 210};
        // The body goes first. The head reaches down to 130 + 84 = 214 and so covers the body's
        // top, which begins at 180.
        art.box(40, 180, 184, 384, 50, skin, mix(skin, {40, 40, 80}, 0.3f));
        art.disc(112, 130, 84, skin);
        for (const float x : {80.0f, 144.0f})
            art.disc(x, 120, 18, {255, 255, 255}).disc(x, 122, 10, {30, 30, 50});
        art.fill(88, 164, 136, 172, {120, 50, 50});
        sheet.draw(64 * i, 0, finishArt(art));
    }
    return sheet;
}

Canvas drawRock(bool bursts)
{
    Canvas art = menuArt(64, 64);
    if (bursts) {
        // Each piece is a grey disc of 18 on a bright one of 30, which leaves a glowing rim of 12.
        for (const auto &[x, y] :
             std::initializer_list<std::pair<float, float>>{{40, 40}, {180, 50}, {110, 96}, {50, 160}, {176, 150}})
            art.disc(x, y, 30, {255, 200, 90}).disc(x, y, 18, {130, 126, 140});
        return finishArt(art);
    }
    // The lighter disc sits 12 up and 12 left of the dark one and stays within it, so a shadow is
    // left at the lower right.
    art.disc(112, 96, 88, {96, 92, 108}).disc(100, 84, 70, {150, 146, 160});
    art.disc(76, 70, 14, {110, 106, 122}).disc(130, 110, 20, {110, 106, 122});
    return finishArt(art);
}

Canvas drawSight()
{
    Canvas art = menuArt(64, 64);
    // The two bars cross at 112, 96, the middle of the art.
    art.fill(104, 4, 120, 188, {255, 90, 80}).fill(8, 88, 216, 104, {255, 90, 80});
    return finishArt(art);
}

Canvas drawBeam()
{
    Canvas art = menuArt(64, 64);
    art.disc(112, 96, 80, {150, 230, 255, 180}).disc(112, 96, 50, {255, 255, 255});
    return finishArt(art);
}

} // namespace

Bytes writeSimShufflePictures()
{
    const Canvas signs = drawMenuSigns({{u"▼", {230, 130, 40}}});
    return writePictures({{kOwn, drawBarrel({160, 104, 60})},
                          {kOwn + 1, drawBarrel({250, 190, 80})},
                          {kOwn + 2, drawFigures()},
                          {kOwn + 3, signs.stretched(0, 0, 64, 64, 64, 64)}});
}

Bytes writeSimRocksMovie()
{
    enum Slot : i32 { kRock = kOwn, kBurst, kSight, kBeam };
    // Sight, rock and shot share kRockY, so they lie on one line. The shot starts where the sight
    // is, and the rock begins at the right edge of a 512 wide picture.
    constexpr i32 kRockX = 512, kRockY = 180, kSightX = 135;
    // One label sends two numbers: 4 comes first in the list, and 5 follows with the signals from
    // after. Appending keeps that order.
    Signals flight = trigger(4);
    for (const auto &signal : after(6, "trig", "5"))
        flight.push_back(signal);
    MovieClip beam = still("mc_beam", 0, 0, kBeam, 64, 64, {0, 900});
    Clips clips = {
        stage(),
        still("mc_sight", kSightX, kRockY, kSight, 64, 64),
        {.name = "mc_rock00",
         .x = kRockX,
         .y = kRockY,
         .slot = kRock,
         .width = 64,
         .height = 64,
         .labels = {{.name = "fl_bom_start", .signals = after(20, "trig", "2"), .slot = kBurst},
                    {.name = "fl_off", .slot = kRock}}},
        {.name = "mc_shot",
         .x = kSightX,
         .y = kRockY,
         .labels = {{.name = "fl_shot_fait", .signals = flight, .in = {"mc_beam"}, .isPage = true, .leaves = true},
                    {.name = "fl_shot_hit", .isPage = true},
                    {.name = "fl_off", .isPage = true}},
         .children = {beam}}};
    // The outcomes use trig 1, the burst 2 and the shot 4 and 5, which is why this game leaves
    // with 3 where the other two leave with 5.
    addOutcomes(&clips, kOutcomes, kNothing);
    return writeGame(bitmapsWith({{kRock, 64, 64}, {kBurst, 64, 64}, {kSight, 64, 64}, {kBeam, 64, 64}}), clips,
                     "fl_game_out", 3);
}

Bytes writeSimRocksPictures()
{
    return writePictures(
        {{kOwn, drawRock(false)}, {kOwn + 1, drawRock(true)}, {kOwn + 2, drawSight()}, {kOwn + 3, drawBeam()}});
}
