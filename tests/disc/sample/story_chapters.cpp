// The chapters of the sagas: the menu, the pictures, and the outro.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/fighters/portrait.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/story.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <list>

namespace {

// Slots of the chapter menu's animation, with what binds them: its own file or the saga's.
enum MenuSlot : i32 {
    kNewSign = 0,
    kThumbs = 1, // saga
    kMask = 3,
    kNext = 5,
    kPanel = 6,
    kLitPlate = 7,
    kPlainPlate = 8,
    kPicture = 9, // a file of its own for each chapter
    // Guides take three slots each: saga 7 is bound at 10 + 3 * 7 = 31, so this range runs up to
    // 33 and kArrows follows at 34. One more saga would run into it.
    kFirstGuide = 10,
    kArrows = 34,
    kTitles = 36, // saga
    kClear = 38,
};

enum OutroSlot : i32 {
    kOutroPanel = 0,
    kRightGuide = 1,
    // Guide 06 on the same step of three slots as in the menu, counted from kRightGuide: 1 + 3 * 6
    // = 19.
    kLeftGuide = 19,
    kOutroNext = 29,
    kSagaTitle = 30,
    kNobody = 31, // an empty place
};

// A little more than the 512 that a background is wide. The text panel lies between 16 and 496, so
// shifted to the right it starts at 536.
constexpr MovieShift kLeftOut = {-520, 0}, kRightOut = {520, 0};
constexpr u16 kPictureWidth = 256, kPictureHeight = 160, kThumbWidth = 128, kThumbHeight = 64;

using Names = std::vector<std::string>;

MovieClip picture(const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height,
                  const MovieShift &outside = {})
{
    return {.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height, .outside = outside};
}

// Three lines that rise from the foot of a dark panel. How far they rise, the game says: in the outro 70 more.
constexpr i32 kChapterTop = 300, kOutroTop = kChapterTop + 70;
// Appends to both lists: the clips themselves, and their names, which the caller hands to a label
// so that panel, lines and prompt come and go as one group. The lines start at `top`, 60 apart:
// 300, 360 and 420 in the menu, 370, 430 and 490 in the outro.
void addText(std::vector<MovieClip> *clips, Names *names, i32 top, i32 panel, i32 next)
{
    // The panel's height is counted from its top above the screen, 414 + 40 = 454, so that its
    // foot ends exactly where the prompt begins.
    constexpr i32 kLine = 60, kPanelTop = -40, kFoot = 414; // where the game cuts the lines
    clips->push_back(picture("mc_text_panel", 16, kPanelTop, panel, 480, kFoot - kPanelTop, kRightOut));
    names->push_back("mc_text_panel");
    for (i32 i = 0; i < 3; i++) {
        names->push_back("mc_episode_text_" + std::to_string(i + 1));
        clips->push_back({.name = names->back(), .x = 256, .y = top + kLine * i, .outside = kRightOut});
    }
    clips->push_back(picture("mc_episode_next", 128, kFoot, next, 256, 28, kRightOut));
    names->push_back("mc_episode_next");
}

// The clips form two groups that trade places: `chapters`, which waits out on the left, and
// `text`, which waits out on the right. A clip that is missing from its group's names would not
// move with the labels below.
Bytes writeMenuMovie()
{
    constexpr i32 kPlateStep = 82;
    const Names plates = numberedNames("mc_menu_plate_", 3);
    std::vector<MovieClip> clips;
    Names chapters, text;
    // Puts the clip in the chapters' group. The shift is set on the copy, so whatever `outside`
    // the caller gave is overwritten.
    const auto add = [&](const MovieClip &clip) {
        clips.push_back(clip);
        clips.back().outside = kLeftOut;
        chapters.push_back(clip.name);
    };
    add(picture("mc_battle_mask", 184, 44, kMask, kPictureWidth, kPictureHeight));
    add(picture("mc_image_l_1", 184, 44, kPicture, kPictureWidth, kPictureHeight));
    add(picture("mc_battle_text_1", 26, 206, kTitles, 512, 64));
    add(picture("mc_clear", 372, 46, kClear, 96, 48));
    // All the guides stand in the same place, each with a slot of its own. The name has room for
    // one digit, which is enough for sagas 0 to 7.
    for (i32 saga = 0; saga < kSagaCount; saga++)
        add(picture("mc_guide_0" + std::to_string(saga), 392, 196, kFirstGuide + 3 * saga, kFaceWidth, kFaceHeight));
    // Plates 1 to 3 form the column, at y 52, 134 and 216. Plates 4 and 5 have the heights of the
    // first two but lie far out at x -900.
    for (i32 plate = 1; plate <= 5; plate++) {
        MovieClip clip = {.name = "mc_menu_plate_" + std::to_string(plate),
                          .x = plate <= 3 ? 18 : -900,
                          .y = 52 + kPlateStep * ((plate - 1) % 3),
                          .slot = kPlainPlate,
                          .width = 148,
                          .height = 78,
                          .labels = plateLabels(kPlainPlate, kLitPlate)};
        // Placed from the plate's corner, and not added to the group themselves, as they belong to
        // the plate. The thumbnail is centred: 10 + 128 + 10 = 148 across and 7 + 64 + 7 = 78
        // down.
        clip.children = {picture("mc_image_s", 10, 7, kThumbs, kThumbWidth, kThumbHeight),
                         picture("mc_icon_new", 92, 2, kNewSign, 52, 26)};
        add(clip);
    }
    // Despite their names they stand above and below the column: the upper one ends at 52, where
    // plate 1 begins, and the lower one starts at 296, just past the end of plate 3 at 294.
    add(picture("mc_yajirusi_icon_left", 76, 20, kArrows, 32, 32));
    add(picture("mc_yajirusi_icon_right", 76, 296, kArrows, 32, 32));
    addText(&clips, &text, kChapterTop, kPanel, kNext);

    // These are the sizes of the textures, not of the clips: CLEAR is drawn at 128 x 64 and its
    // clip is 96 x 48. Whoever changes the size of a texture below has to change it here too.
    std::vector<MovieBitmap> bitmaps = {{kNewSign, 64, 32},      {kThumbs, kThumbWidth, kThumbHeight},
                                        {kMask, 64, 64},         {kNext, 256, 32},
                                        {kPanel, 512, 256},      {kLitPlate, 256, 128},
                                        {kPlainPlate, 256, 128}, {kPicture, 256, 256},
                                        {kArrows, 64, 64},       {kTitles, 512, 256},
                                        {kClear, 128, 64}};
    for (i32 saga = 0; saga < kSagaCount; saga++)
        bitmaps.push_back({kFirstGuide + 3 * saga, kFaceWidth, kFaceHeight});
    // Left and right roll the plates by one step of 82 in opposite directions. "ok" brings the
    // text in and sends the chapters out, and "cansel" does the reverse.
    return writeMenuMovie(bitmaps, clips,
                          {{.name = "", .in = chapters},
                           {.name = "fl_battle_left", .in = plates, .roll = {0, kPlateStep}},
                           {.name = "fl_battle_right", .in = plates, .roll = {0, -kPlateStep}},
                           {.name = "fl_battle_ok", .signals = {{"trig", "0"}}, .in = text, .out = chapters},
                           {.name = "fl_battle_cansel", .in = chapters, .out = text}},
                          {{"trig", "1"}, {"pad", "true"}});
}

// Who comes in may already be there.
MovieClip outroGuide(const std::string &number, const std::string &side, i32 x, i32 slot)
{
    // The side only chooses the names of the labels, such as fl_left_in and fl_left_out. Going out
    // swaps the clip's slot for kNobody instead of moving the clip.
    const std::string start = "fl_" + side;
    return {.name = "mc_guide_" + number,
            .x = x,
            .y = 176,
            .slot = slot,
            .width = kFaceWidth,
            .height = kFaceHeight,
            .labels = {{.name = start + "_in", .signals = {{"trig", "2"}}}, {.name = start + "_out", .slot = kNobody}}};
}

// Only the text slides in with fl_text. The saga's title and the two guides are not in its names
// and so keep their places.
Bytes writeOutroMovie()
{
    Names text;
    std::vector<MovieClip> clips = {
        picture("mc_saga", 0, 40, kSagaTitle, 512, 64),
        outroGuide("06", "left", 36, kLeftGuide),
        outroGuide("00", "right", 348, kRightGuide),
    };
    addText(&clips, &text, kOutroTop, kOutroPanel, kOutroNext);
    return writeMenuMovie({{kOutroPanel, 512, 256},
                           {kRightGuide, kFaceWidth, kFaceHeight},
                           {kLeftGuide, kFaceWidth, kFaceHeight},
                           {kOutroNext, 256, 32},
                           {kSagaTitle, 512, 64},
                           {kNobody, 64, 64}},
                          clips, {{.name = "fl_text", .signals = {{"trig", "0"}}, .in = text}},
                          {{"trig", "1"}, {"pad", "true"}});
}

Canvas drawPanel(u32 width, u32 height, Colour colour, Colour edge)
{
    // menuArt gives a canvas larger than the picture and finishArt brings it down to size, so the
    // edges are measured from the art's own width and height.
    Canvas art = menuArt(width, height);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(2, 2, right - 2, bottom - 2, 44, edge, edge);
    // Lies 10 units inside the first box, which leaves that much of the edge colour as a border.
    // The black borrows the colour's alpha, so that shading does not change how translucent the
    // panel is.
    art.box(12, 12, right - 12, bottom - 12, 36, colour, mix(colour, {0, 0, 0, colour.a}, 0.3f));
    return finishArt(art);
}

Canvas drawSign(u32 width, u32 height, std::u16string_view text, Colour colour)
{
    Canvas art = menuArt(width, height);
    const i32 right = static_cast<i32>(art.width()), bottom = static_cast<i32>(art.height());
    art.box(4, 4, right - 4, bottom - 4, 40, colour, mix(colour, {0, 0, 0}, 0.2f));
    // The letters follow the height alone, 0.6 of it, and are not made smaller for a long text.
    // The width must be measured with the same size and flag as the text is drawn with, or it
    // would not be centred.
    const float size = static_cast<float>(bottom) * 0.6f;
    art.text((static_cast<float>(right) - Canvas::textWidth(size, text, true)) / 2, static_cast<float>(bottom) * 0.7f,
             size, text, {255, 255, 255}, true);
    return finishArt(art);
}

// Up, then down, in the lower half.
Canvas drawArrows()
{
    Canvas art = menuArt(64, 64);
    art.title(18, 170, 70, u"▲", {255, 255, 255}, {84, 46, 30}, 6);
    art.title(130, 170, 70, u"▼", {255, 255, 255}, {84, 46, 30}, 6);
    return finishArt(art);
}

const Fighter &findFighter(i32 character)
{
    // `character` has to be one of the roster's, as the result of the search is used directly.
    // This holds for the fighters in kChapterLooks too.
    return *std::ranges::find(sampleFighters(), character, &Fighter::character);
}

// The two who meet, in a picture of 256 x 160.
Canvas drawMeeting(const ChapterLook &look)
{
    constexpr u32 kBust = 128;
    Canvas art = menuArt(kPictureWidth, kPictureHeight);
    const i32 width = static_cast<i32>(art.width()), height = static_cast<i32>(art.height());
    art.shade(0, 0, width, height, look.sky, mix(look.sky, {255, 255, 255}, 0.6f));
    // The far hill is mixed with the sky to look paler, and the near one is drawn over it in the
    // plain colour of the ground.
    art.disc(200, 900, 620, mix(look.ground, look.sky, 0.4f)).disc(760, 1180, 860, look.ground);
    Canvas scene = finishArt(art);
    for (i32 side = 0; side < 2; side++) {
        const Canvas bust = paintBust(findFighter(look.fighters[side]));
        // The busts go on after finishArt, so these are pixels of the final picture: one at x 0,
        // the other at 128. Each reaches from 8 down to 232, and the picture's height of 160 cuts
        // off the lowest 72 rows.
        scene.draw(side * static_cast<i32>(kBust), 8, bust.stretched(0, 0, bust.width(), bust.height(), kBust, 224));
    }
    return scene;
}

// The told saga has a look for each chapter; in the others all chapters share the saga's sign and
// colour.
Canvas drawChapter(i32 saga, i32 chapter)
{
    if (saga == kToldSaga)
        return drawMeeting(kChapterLooks[chapter]);
    return drawSign(kPictureWidth, kPictureHeight, kSagaLooks[saga].sign, kSagaLooks[saga].colour);
}

// The picture is 160 high, but its texture is stretched to the 256 x 256 that the menu's movie
// gives for kPicture.
Bytes writeChapterPicture(i32 saga, i32 chapter)
{
    return packAsItIs(TextureSet().addPalette(drawChapter(saga, chapter).resized(256, 256)).write());
}

// The empty texture comes first, so chapter i is texture i + 1. There are 17 places whatever the
// saga: the first one has 3 pictures and 14 blank panels, and even the longest, with 16 chapters,
// ends with a panel.
Bytes writeThumbs(i32 saga)
{
    constexpr i32 kMost = 17;
    TextureSet set;
    set.addEmpty();
    for (i32 i = 0; i < kMost; i++) {
        if (i < kChapterCounts[saga])
            set.addPalette(drawChapter(saga, i).resized(kThumbWidth, kThumbHeight));
        else
            set.addPalette(drawPanel(kThumbWidth, kThumbHeight, {20, 30, 60, 90}, {255, 255, 255, 60}));
    }
    return set.write();
}

// The saga's own name, then those of its chapters.
Bytes writeTitles(i32 saga)
{
    constexpr u32 kRow = 64;
    constexpr i32 kRows = 4;
    TextureSet set;
    set.addPalette(drawStoryTitle(kSagaLooks[saga].name, kRow, 130));
    // Four sheets are written for each saga, blank where it has no more chapters. Chapter 6,
    // counted from 0, is thus in row 2 of the second sheet.
    for (i32 first = 0; first < 16; first += kRows) {
        std::vector<std::u16string> names;
        for (i32 chapter = first; chapter < std::min(first + kRows, kChapterCounts[saga]); chapter++)
            names.push_back(nameChapter(saga, chapter));
        set.addPalette(drawStoryTitles(names, kRow, 84, 256));
    }
    return set.write();
}

// One line each in the texts that all sagas share: first those of the told chapters, then the outro's, then one for all
// others.
constexpr i32 kOutroLine = 3, kOutroLines = 2, kUntoldLine = 5;
Bytes writeStoryTexts()
{
    return writeTextTable({
        u"A sailor without a hat\nmeets a cook with a very nice one.",
        u"The wind takes the hat out to sea,\nwhere the fisherwoman is at work.",
        u"There is the hat, on the largest head\nin the harbour: the captain's.",
        u"The hat came home a little wet.\nIt has had a story since then.",
        u"If you find one on the water,\nask it politely whose it is.",
        u"Nobody has told this story yet.",
    });
}

// A row holds how many lines there are, the first of them, and six delays of zero. The outro's row
// follows the chapters': the told saga gets {1, 0}, {1, 1}, {1, 2} and {2, 3}, the others {1, 5}
// throughout.
Bytes writeChapterRows(i32 saga)
{
    constexpr u32 kDelays = 6;
    Bytes rows;
    const auto add = [&rows](i32 lines, i32 first) { rows.put(lines).put(first).zeros(4 * kDelays); };
    for (i32 chapter = 0; chapter < kChapterCounts[saga]; chapter++)
        add(1, saga == kToldSaga ? chapter : kUntoldLine);
    if (saga == kToldSaga)
        add(kOutroLines, kOutroLine);
    else
        add(1, kUntoldLine);
    return rows;
}

// Members have no names here, only their order. The lip table must have as many entries as
// writeSagaTexts has lines, which is 50.
Bytes writeSaga(i32 saga)
{
    constexpr i32 kSailor = 0, kHost = 1;
    const Colour colour = kSagaLooks[saga].colour;
    // The movie of the clouds needs the `::` below: writeMenuMovie() of this namespace hides the
    // global function, and braced lists alone do not let argument-dependent lookup find it, as the
    // `clips` vector does elsewhere.
    return packAsItIs(writeArchive({
        TextureSet()
            .addScreen(drawStoryBackground(mix(colour, {30, 40, 90}, 0.4f), mix(colour, {255, 255, 255}, 0.75f),
                                           mix(colour, {20, 40, 60}, 0.3f)))
            .write(),
        writeTitles(saga),
        writeThumbs(saga),
        writeSagaTexts(saga),
        writeLipTable(50),
        writeChapterRows(saga),
        drawGuide(kSailor).write(),
        drawGuide(kHost).write(),
        ::writeMenuMovie({{0, 512, 128}}, {picture("mc_kumo_1", 0, 30, 0, 512, 128)}),
        TextureSet()
            .addEmpty()
            .addEmpty()
            .addEmpty()
            .addPalette(drawClouds(71).stretched(0, 0, 512, 256, 512, 128))
            .write(),
    }));
}

// The sagas are files 465 to 472. The pictures are numbered on through all sagas, 974 to 1021, so
// saga 1 begins at 977, and a change in kChapterCounts moves those of every later saga. A list
// builds each SampleFile in its place and does not move it as it grows.
std::list<SampleFile> listFiles()
{
    constexpr i32 kFirstSaga = 465, kFirstPicture = 974;
    std::list<SampleFile> files;
    i32 next = kFirstPicture;
    for (i32 saga = 0; saga < kSagaCount; saga++) {
        files.emplace_back(kFirstSaga + saga, [saga] { return writeSaga(saga); });
        for (i32 chapter = 0; chapter < kChapterCounts[saga]; chapter++)
            files.emplace_back(next++, [saga, chapter] { return writeChapterPicture(saga, chapter); });
    }
    return files;
}

// Set up before main. listFiles itself needs just constexpr counts, so it does not matter whether
// the tables of other source files are ready by then.
const std::list<SampleFile> files = listFiles();

} // namespace

// The order of textures and members counts here as well: the empty texture holds place 3, so that
// CLEAR stays at 4 and the rest behind it. The text panel is used twice, in the menu's set and in
// a set of its own.
Bytes writeChapterMenu()
{
    const Canvas panel = drawPanel(512, 256, {16, 26, 54, 225}, {255, 250, 226, 200});
    const Canvas next = drawSign(256, 32, u"START: go on", {60, 104, 160});
    const auto plate = [](Colour colour) { return drawPanel(256, 128, colour, {255, 250, 226}); };
    return pack(writeArchive({
        TextureSet()
            .addPalette(plate({60, 84, 130}))
            .addPalette(plate({240, 140, 50}))
            .addPalette(drawArrows())
            .addEmpty()
            .addPalette(drawSign(128, 64, u"CLEAR", {200, 60, 60}))
            .addPalette(drawSign(64, 32, u"NEW", {226, 70, 60}))
            .addPalette(panel)
            .addPalette(next)
            .addPalette(Canvas(64, 64, {255, 255, 255}))
            .write(),
        writeEmptyPictures(1),
        writeMenuMovie(),
        TextureSet().addPalette(panel).write(),
        writeOutroMovie(),
        writeStoryTexts(),
        writeEmptyPictures(2),
        writeMessageWindow(),
    }));
}
