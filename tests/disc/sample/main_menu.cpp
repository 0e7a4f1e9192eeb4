// The main menu: plates on the left, four guides on the right, a window for what they say.
#include "tests/disc/animation.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/moving_parts.h"
#include "tests/disc/sample/menus.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <iterator>
#include <string>

namespace {

// Bitmaps of the animation, as the main menu binds them to the textures of its archive.
enum Bitmap : i32 {
    // The numbers are positions: addBitmaps adds one bitmap for each number from 0 on, and clips
    // refer to them by it.
    kPlayingIcons = 0, // entry 2
    kIcons = 6,        // entry 8
    kWords = 8,        // entry 5
    kLitWords = 12,    // entry 6
    kPlates = 13,      // entry 15, for each look
    kBalls = 22,       // entry 13
    kFarClouds = 41,   // entry 9
    kNearClouds = 42,  // entry 11
    kArrows = 43,      // entry 10
    kFaces = 44,       // entry 12
    kBitmaps = 50,
};

constexpr i32 kGuides = kGuideFaces;
// What sets one guide apart: the clip's name, its place on the screen, and the bitmaps of the
// patches that move in its face.
struct Guide {
    const char *clip;
    i32 x, y;
    i32 eyes, mouth; // bitmaps of entries 16 to 19
};
// For the lower two the mouth's bitmap comes before the eyes', so neither number can be derived
// from the guide's.
constexpr Guide kGuideLooks[kGuides] = {
    {"mc_guide_coral", 336, 62, 23, 24},
    {"mc_guide_sky", 424, 62, 25, 26},
    {"mc_guide_moss", 336, 186, 35, 34},
    {"mc_guide_violet", 424, 186, 37, 36},
};

constexpr i32 kPlateCount = 7;
constexpr i32 kWordLeft = 58, kWordTop = 7; // on a plate
// Worked out backwards from the words: a plate at this place puts its word exactly at
// kMenuWordLeft and kMenuWordTop.
constexpr i32 kPlateLeft = kMenuWordLeft - kWordLeft, kFirstTop = kMenuWordTop - kWordTop;
constexpr u16 kPlateWidth = 312, kPlateHeight = 46;

struct Icon {
    std::u16string_view sign;
    Colour colour;
};
constexpr Icon kIconLooks[] = {
    {u"♜", {196, 96, 70}},  {u"★", {214, 156, 40}},  {u"♛", {150, 96, 190}}, {u"⚔", {200, 70, 80}},
    {u"☁", {70, 140, 210}}, {u"✎", {90, 150, 90}},   {u"⚡", {224, 130, 50}}, {u"☰", {90, 110, 150}},
    {u"☺", {60, 160, 160}}, {u"⚙", {110, 110, 120}}, {u"♥", {216, 80, 130}},
};

// `lift` moves the sign up, in hundredths of the icon's size.
Canvas drawIcon(const Icon &icon, u32 size, i32 lift)
{
    Canvas art = menuArt(size, size);
    // All measures are hundredths of the canvas that menuArt returns, so an icon has the same
    // proportions at 48 as at 64.
    const float middle = static_cast<float>(art.width()) / 2, unit = static_cast<float>(art.height()) / 100;
    // The coloured disc is smaller by 5 hundredths and leaves a white rim.
    art.disc(middle, 50 * unit, 44 * unit, {255, 255, 255}).disc(middle, 50 * unit, 39 * unit, icon.colour);
    const float letter = 56 * unit;
    // Half the text's width is taken off to centre the sign. A lift of 10 raises its baseline from
    // 70 to 60 hundredths, while the disc stays where it is.
    art.text(middle - Canvas::textWidth(letter, icon.sign) / 2, (70 - static_cast<float>(lift)) * unit, letter,
             icon.sign, {255, 255, 255});
    return finishArt(art);
}

Canvas drawIcons()
{
    Canvas sheet(256, 256);
    for (i32 i = 0; i < static_cast<i32>(std::size(kIconLooks)); i++)
        sheet.draw(i % 4 * 64, i / 4 * 64, drawIcon(kIconLooks[i], 64, 0));
    return sheet;
}

// A row of steps for each icon, ten rows a picture.
Canvas drawPlayingIcons(i32 first)
{
    // The sign hops up and comes back down, nearly to where it started.
    constexpr i32 kLifts[] = {0, 6, 10, 6, 2};
    Canvas sheet(256, 512);
    // The second picture starts with icon 10 and ends at the eleventh, so a single row of it is
    // filled and the rest stays empty.
    for (i32 i = first; i < std::min<i32>(first + 10, std::size(kIconLooks)); i++) {
        for (i32 step = 0; step < 5; step++)
            sheet.draw(step * 48, (i - first) * 48, drawIcon(kIconLooks[i], 48, kLifts[step]));
    }
    return sheet;
}

Canvas drawBalls()
{
    Canvas sheet(256, 128);
    for (i32 ball = 0; ball < 7; ball++) {
        Canvas art = menuArt(64, 64);
        // A dark disc, a smaller bright one and a small highlight on top make the ball look round.
        art.disc(112, 96, 76, {196, 110, 20}).disc(112, 96, 68, {255, 172, 60}).disc(88, 66, 18, {255, 236, 190});
        // Balls count from 1, so the picture at 0, 0 shows a 1.
        const char16_t number = static_cast<char16_t>(u'1' + ball);
        art.text(84, 130, 90, {&number, 1}, {190, 40, 30}, true);
        // The fifth ball begins the second row, at 0, 64.
        sheet.draw(ball % 4 * 64, ball / 4 * 64, finishArt(art));
    }
    return sheet;
}

// Up, then down, in the lower half.
Canvas drawArrows()
{
    Canvas art = menuArt(64, 64);
    art.title(18, 170, 70, u"▲", {255, 255, 255}, {28, 60, 110}, 6);
    art.title(130, 170, 70, u"▼", {255, 255, 255}, {28, 60, 110}, 6);
    return finishArt(art);
}

struct BitmapSize {
    i32 bitmap;
    u16 width, height;
};

// Tells the animation the size of each bitmap from 0 to 49. None may be skipped, not even one that
// no clip uses, as this would move the numbers of all that follow.
void addBitmaps(AnimationFile *file)
{
    constexpr BitmapSize kSizes[] = {{kPlayingIcons, 256, 512}, {kIcons, 256, 256},     {kBalls, 256, 128},
                                     {kArrows, 64, 64},         {kFarClouds, 512, 256}, {kNearClouds, 512, 256},
                                     {kWords, 512, 256},        {kLitWords, 512, 256}};
    for (i32 i = 0; i < kBitmaps; i++) {
        // Each bitmap starts with the size of a face patch, and the checks below replace it. The
        // table comes last and has the final word.
        BitmapSize size = {i, kPatchWidth, kPatchHeight};
        if (kPlates <= i && i <= kPlates + kPlatePressed)
            size = {i, 512, 64};
        if (i >= kFaces)
            size = {i, kFaceWidth, kFaceHeight};
        for (const BitmapSize &known : kSizes) {
            if (known.bitmap == i)
                size = known;
        }
        file->bitmap(size.width, size.height);
    }
}

// A clip that shows a bitmap, or the part of it that the menu chooses.
i32 addPicture(AnimationFile *file, i32 bitmap, u16 width, u16 height, i32 instances = 1)
{
    return file->still(file->picture(bitmap, width, height), instances);
}

// Makes one plate that is placed seven times, with three labels for its states. The label at rest
// shows the plain look with a still icon, the one for the chosen plate the lit look with the
// moving icon, and the third flashes.
i32 addPlate(AnimationFile *file)
{
    constexpr i32 kIconLeft = 18, kIconTop = 3; // where the port draws its own emblem, too
    const auto addLook = [file](i32 look) { return file->picture(kPlates + look, kPlateWidth, kPlateHeight); };
    // Looks are added to kPlates, so their values decide the bitmap, as they do in addBitmaps.
    const i32 plain = addLook(kPlatePlain), lit = addLook(kPlateLit), pressed = addLook(kPlatePressed);
    // Every plate holds its own copy of these clips, so that each can show another word and icon;
    // hence as many instances as plates.
    const i32 word = addPicture(file, kWords, 512, 32, kPlateCount);
    const i32 litWord = addPicture(file, kLitWords, 512, 32, kPlateCount);
    const i32 icon = addPicture(file, kIcons, 40, 40, kPlateCount);
    const i32 playingIcon = addPicture(file, kPlayingIcons, 40, 40, kPlateCount);
    const i32 plate = file->clip(3);
    // Depth 1 holds the look, 2 the word and 3 the icon. After "fl_ok" only depth 1 changes:
    // pressed for three frames, lit for three, then pressed again, where it stops.
    file->definition(plate)
        .frame("fl_off_start")
        .shape(1, plain)
        .clip(2, word, "mc_menu_text_off", kWordLeft, kWordTop)
        .clip(3, icon, "mc_icon_off", kIconLeft, kIconTop)
        .stop()
        .frame("fl_on_start")
        .shape(1, lit)
        .clip(2, litWord, "mc_menu_text_on", kWordLeft, kWordTop)
        .clip(3, playingIcon, "mc_icon_play", kIconLeft, kIconTop)
        .stop()
        .frame("fl_ok")
        .shape(1, pressed)
        .frame()
        .frame()
        .frame()
        .shape(1, lit)
        .frame()
        .frame()
        .frame()
        .shape(1, pressed)
        .stop();
    file->instances(plate, kPlateCount);
    return plate;
}

// A face with its two patches.
i32 addGuide(AnimationFile *file, i32 number)
{
    const Guide &guide = kGuideLooks[number];
    const i32 face = file->picture(kFaces + number, kFaceWidth, kFaceHeight);
    const i32 eyes = addPicture(file, guide.eyes, kPatchWidth, kPatchHeight);
    const i32 mouth = addPicture(file, guide.mouth, kPatchWidth, kPatchHeight);
    // The patches are named after their guide, as in "mc_guide_coral_eye" and
    // "mc_guide_coral_mouth".
    const std::string name = guide.clip;
    const i32 clip = file->clip(3);
    // The face is at depth 1 and the patches above it, or it would hide them.
    file->definition(clip)
        .frame()
        .shape(1, face)
        .clip(2, eyes, name + "_eye", kPatchLeft, kEyesTop)
        .clip(3, mouth, name + "_mouth", kPatchLeft, kMouthTop)
        .stop();
    file->instances(clip, 1);
    return clip;
}

// First the bitmaps, then the clips that use them, then the list of parts with a place on the
// screen and one outside it, and last the main timeline that moves all parts between the two.
Bytes writeAnimation()
{
    AnimationFile file;
    addBitmaps(&file);
    MovingParts parts;
    const auto add = [&parts](i32 clip, const std::string &name, ScreenPlace place, ScreenPlace outside) {
        parts.push_back({clip, name, place, outside});
    };
    add(addPicture(&file, kFarClouds, 512, 256), "mc_bg_cloud_a", {0, 0}, {0, 0});
    add(addPicture(&file, kNearClouds, 512, 256), "mc_bg_cloud", {0, 40}, {0, 40});

    // Parts count from 1, and the two clouds come first, so this is 3 and the plates are 3 to 9. A
    // part added before them moves the number along, but the plates must stay next to each other.
    const u16 firstPlate = static_cast<u16>(parts.size() + 1);
    const i32 plate = addPlate(&file);
    for (i32 i = 0; i < kPlateCount; i++) {
        const i32 y = kFirstTop + i * kMenuRow;
        // The last plate waits at -600, so six are in view; scrolling needs the seventh.
        const bool outgoing = i == kPlateCount - 1;
        // The start lies 40 further left for each plate, from -300 to -540, so the lower ones have
        // a longer way to come.
        add(plate, "mc_menu_plate_" + std::to_string(i + 1), {outgoing ? -600 : kPlateLeft, y}, {-300 - 40 * i, y});
    }
    for (i32 i = 0; i < kGuides; i++) {
        const Guide &guide = kGuideLooks[i];
        // Guides come in from the right, each from 260 beyond its place.
        add(addGuide(&file, i), guide.clip, {guide.x, guide.y}, {guide.x + 260, guide.y});
    }
    const i32 ball = file.clip(1);
    // Seven balls each hold this picture, so both clips need seven instances.
    const i32 ballPicture = addPicture(&file, kBalls, 22, 22, 7);
    file.definition(ball).frame("fl_loop").clip(1, ballPicture, "mc_zephraball").stop();
    file.instances(ball, 7);
    // The balls stand 24 apart, from 336 to 480, but all wait at the same point outside.
    for (i32 i = 0; i < 7; i++)
        add(ball, "mc_ch_a_qz_" + std::to_string(i + 1), {336 + 24 * i, 40}, {600, 40});
    const i32 arrow = addPicture(&file, kArrows, 20, 20, 2);
    // Both arrows are copies of one clip, and come from the left.
    add(arrow, "mc_menu_yajirusi_up", {160, -2}, {-60, -2});
    add(arrow, "mc_menu_yajirusi_down", {160, 310}, {-60, 310});

    // The timeline is told the number of parts, so all of them must have been added by now.
    AnimationTimeline &root = file.root(static_cast<u16>(parts.size()));
    placeOutside(&root.frame(), parts);
    // The pad stays off while the parts move in, and is turned on when they have arrived.
    root.signal("pad", "false");
    moveIn(&root, "", parts);
    root.signal("pad", "true").stop();
    const PlateRows plates = {firstPlate, kPlateCount, {kPlateLeft, kFirstTop}, kMenuRow};
    scrollPlates(&root, "fl_menu_up", -1, plates);
    scrollPlates(&root, "fl_menu_down", 1, plates);
    // Leaving and cancelling look alike, but each needs its own label. Both end with the pad off.
    for (const char *label : {"fl_out", "fl_cancel"}) {
        moveOut(&root, label, parts);
        root.signal("pad", "false").stop();
    }
    return file.write();
}

// As the disc marks all its texts, and as a translation needs them.
std::u16string marked(std::u16string_view text)
{
    return u"\uFEFF" + std::u16string(text);
}

Bytes writeMessages()
{
    // The ranges join without a gap: greetings are 12 to 15, eleven descriptions for four guides
    // 16 to 59, and the ball greetings 60 to 63. A twelfth description would run into the last
    // range.
    constexpr i32 kGreetings = 12, kDescriptions = 16, kBallGreetings = 60;
    constexpr std::u16string_view kGreeting[kGuides] = {
        u"Welcome!\nWhat shall we play?", u"Good to see you.\nTake your time.",
        u"There you are!\nEverybody is waiting.", u"Hello!\nChoose what you like."};
    constexpr std::u16string_view kDescription[] = {
        u"Relive the great battles\nfrom the very beginning.",
        u"Missions, courses, survival:\nhow far will you come?",
        u"Enter a tournament\nand win its prize.",
        u"Fight the computer\nor a friend beside you.",
        u"",
        u"Equip your fighters\nand make them stronger.",
        u"Learn every technique\nand practise it in peace.",
        u"Look after your own fighters\nand your replays.",
        u"Get to know\nall the fighters.",
        u"Set up the game\nas you like it.",
        u"All seven balls are here.\nMake a wish!",
    };
    // Lines before the greetings stay empty, without even the mark.
    std::vector<std::u16string> lines(64);
    for (u32 guide = 0; guide < kGuides; guide++) {
        lines[kGreetings + guide] = lines[kBallGreetings + guide] = marked(kGreeting[guide]);
        // All guides say the same about an entry, but each has a line for it: entry 5 told by
        // guide 2 is 16 + 4 * 5 + 2 = 38. The empty description still becomes a line with the mark
        // alone.
        for (u32 entry = 0; entry < std::size(kDescription); entry++)
            lines[kDescriptions + kGuides * entry + guide] = marked(kDescription[entry]);
    }
    return writeTextTable({lines.begin(), lines.end()});
}

} // namespace

// Fills the archive of the main menu. The entry numbers here are the ones noted beside the bitmaps
// above, so a picture that moves to another entry must move there, too.
Bytes writeMainMenu()
{
    // Every entry starts as an empty texture set, so those that aren't set below still hold
    // something valid to read.
    std::vector<Bytes> entries(34, TextureSet().addEmpty().write());
    // Entries count from 1, so 0 must not be passed.
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    const auto setPicture = [&set](std::size_t entry, const Canvas &picture) {
        set(entry, TextureSet().addPalette(picture).write());
    };
    // The names are split over two textures, the first eight and then the rest, once plain and
    // once lit.
    const auto words = [](bool lit) {
        return TextureSet()
            .add(writeMenuTexture(drawPlateWords(kMenuName, 8, lit)))
            .add(writeMenuTexture(drawPlateWords(kMenuName + 8, kMenuNames - 8, lit)))
            .write();
    };
    set(1, TextureSet().addScreen(drawMenuBackground()).write());
    set(2, TextureSet().addPalette(drawPlayingIcons(0)).addPalette(drawPlayingIcons(10)).write());
    set(5, words(false));
    set(6, words(true));
    setPicture(8, drawIcons());
    setPicture(9, drawClouds(23));
    setPicture(10, drawArrows());
    setPicture(11, drawClouds(5));
    TextureSet faces, plates;
    for (i32 guide = 0; guide < kGuides; guide++)
        faces.addPalette(drawGuideFace(guide));
    set(12, faces.write());
    setPicture(13, drawBalls());
    // An empty texture comes first, so the plain look is the second one of its entry.
    plates.addEmpty();
    for (const i32 look : {kPlatePlain, kPlateLit, kPlatePressed})
        plates.addPalette(drawPlate(512, 64, look));
    set(15, plates.write());
    for (i32 guide = 0; guide < kGuides; guide++) {
        // The order within an entry is fixed: eyes open, eyes closed, mouth open, mouth closed.
        // The four guides fill entries 16 to 19.
        TextureSet patches;
        for (const bool closed : {false, true})
            patches.addPalette(drawGuideEyes(guide, closed));
        for (const bool closed : {false, true})
            patches.addPalette(drawGuideMouth(guide, closed));
        set(static_cast<std::size_t>(16 + guide), patches.write());
    }
    set(20, writeAnimation());
    set(21, writeMessageWindow());
    set(22, writeIconWindow());
    set(23, writeIconWords());
    set(27, writeLipTable(64));
    set(28, writeMessages());
    return pack(writeArchive(entries));
}
