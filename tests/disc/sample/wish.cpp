// The wishes: seven balls on the ground at night call somebody from the sea, who grants them.
#include "modes/wish/wishes.h"
#include "objects/animation/poses.h"
#include "objects/object.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/cuts.h"
#include "tests/disc/dialog.h"
#include "tests/disc/fighters/figure.h"
#include "tests/disc/fighters/outfit.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/moving_parts.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/item_panel.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

#include <cmath>
#include <numbers>

namespace {

// The row and the text part ways in writeMember, into two tables, and belong together by their
// index alone.
struct Wish {
    QorinWishRow row;
    std::u16string_view text;
};
// An entry's position is its index in both tables, so one inserted in the middle moves all that
// follow.
constexpr Wish kWishes[] = {
    {{100'000, kWishMoney}, u"A purse of 100,000"},
    {{3, kWishItem}, u"A lamp for dark nights"},
    {{4, kWishItem}, u"Something to eat"},
    {{33, kWishCharacter}, u"The Captain's friendship"},

    {{50'000, kWishMoney}, u"A purse of 50,000"},
    {{5, kWishItem}, u"Gloves of iron"},
    {{6, kWishItem}, u"To breathe under water"},
    {{10, kWishItem}, u"More room for my things"},
    {{14, kWishItem}, u"Plum cake"},
    {{137, kWishItem}, u"A hot temper"},
    {{6, kWishStage}, u"A day at the lake"},

    {{500'000, kWishMoney}, u"A purse of 500,000"},
    {{7, kWishItem}, u"To see as far as a lighthouse"},
    {{8, kWishItem}, u"A hat that suits me"},
    {{15, kWishItem}, u"A chest for it all"},
};

constexpr i32 kRow = 45, kPlates = 5;
// With a step of 45 the five plates rest at y 106, 151, 196, 241 and 286; at a height of 42, that
// leaves 3 between neighbours.
constexpr ScreenPlace kFirstPlate = {14, 106}; // the screen cuts the list at its edges
constexpr u16 kPlateWidth = 300, kPlateHeight = 42;

// Slots of the list's animation, in the order of its pictures but for a gap.
enum ListSlot : i32 { kPlain = 0, kLit = 1, kIcons = 2, kGap = 3, kArrows = 4 };

// Builds the clips from the inside out: pictures, then the icon and text within a plate, then the
// plate, then the root that moves five plates and two arrows. The names of clips and labels are
// strings, so a changed one isn't noticed when this is compiled.
Bytes writeList()
{
    AnimationFile file;
    // One bitmap for each ListSlot, in that order, because picture() refers to them by number. The
    // fourth has no picture of its own here, but without it the arrows would not be number 4.
    file.bitmap(512, 64);
    file.bitmap(512, 64);
    file.bitmap(256, 128);
    file.bitmap(64, 64);
    file.bitmap(64, 64);
    const i32 plain = file.picture(kPlain, kPlateWidth, kPlateHeight);
    const i32 lit = file.picture(kLit, kPlateWidth, kPlateHeight);
    const i32 icon = file.still(file.picture(kIcons, 36, 36), kPlates);
    const i32 text = file.clip(1);
    file.definition(text).frame().stop();
    file.instances(text, kPlates);
    const i32 plate = file.clip(3);
    // The icon and the text are placed once, in the first frame; later frames set depth 1 again
    // and thus change the plate behind them. After "fl_ok" the plate is plain for two frames, then
    // lit, which makes it blink once when chosen.
    file.definition(plate)
        .frame("fl_off_start")
        .shape(1, plain)
        .clip(2, icon, "mc_icon_play", 8, 3)
        .clip(3, text, "mc_menu_text_off", 52, 10)
        .stop()
        .frame("fl_on_start")
        .shape(1, lit)
        .stop()
        .frame("fl_ok")
        .shape(1, plain)
        .frame()
        .frame()
        .shape(1, lit)
        .stop();
    file.instances(plate, kPlates);

    MovingParts parts;
    for (i32 i = 0; i < kPlates; i++) {
        // Each plate waits 60 further to the left than the one above it. The third, with i = 2,
        // rests at {14, 196} and waits at {-460, 196}, so the rows come in staggered although they
        // share one move.
        const i32 y = kFirstPlate.y + i * kRow;
        parts.push_back({plate, "mc_menu_plate_" + std::to_string(i + 1), {kFirstPlate.x, y}, {-340 - 60 * i, y}});
    }
    const i32 arrow = file.still(file.picture(kArrows, 20, 20), 2);
    // The holder is what the root moves in and out, while the arrow inside has a name of its own
    // and can be changed without disturbing that move. The two holders share one arrow clip, hence
    // its count of 2.
    for (const auto &[name, y] : {std::pair{"up", 84}, {"down", 288}}) {
        const i32 holder = file.clip(1);
        file.definition(holder).frame().clip(1, arrow, std::string("mc_yajirusi_icon_") + name).stop();
        file.instances(holder, 1);
        parts.push_back({holder, std::string("mc_yajirusi_") + name, {150, y}, {-60, y}});
    }

    // The size is taken from the list, here 5 plates and 2 arrows, so it stays right when parts
    // are added.
    AnimationTimeline &root = file.root(static_cast<u16>(parts.size()));
    placeOutside(&root.frame(), parts);
    moveIn(&root, "", parts);
    // The pad is signalled as ready after the plates have come in, and as not ready at the end of
    // the way out.
    root.signal("pad", "true").stop();
    // The same place and step as for the parts above: if they differed, the plates would jump when
    // a scroll begins or ends.
    const PlateRows rows = {1, kPlates, kFirstPlate, kRow};
    scrollPlates(&root, "fl_list_up", -1, rows);
    scrollPlates(&root, "fl_list_down", 1, rows);
    moveOut(&root, "fl_out", parts);
    root.signal("pad", "false").stop();
    return file.write();
}

Canvas drawArrows()
{
    Canvas art = menuArt(64, 64);
    art.title(18, 170, 70, u"▲", {255, 255, 255}, {28, 60, 110}, 6);
    art.title(130, 170, 70, u"▼", {255, 255, 255}, {28, 60, 110}, 6);
    return finishArt(art);
}

// Money and the three kinds of items; people and places.
Canvas drawIcons()
{
    return drawMenuSigns({{u"◎", {214, 156, 40}},
                          {u"☯", {150, 96, 190}},
                          {u"☂", {70, 140, 210}},
                          {u"✚", {200, 70, 80}},
                          {u"☺", {60, 160, 160}},
                          {u"⚑", {90, 150, 90}}});
}

Bytes writeListPictures()
{
    TextureSet set;
    // The arrows are the fourth picture here although their slot is 4, counted from 0: the gap
    // among the slots has no picture in this set.
    set.addPalette(drawPlate(512, 64, kPlatePlain)).addPalette(drawPlate(512, 64, kPlateLit)).addPalette(drawIcons());
    return set.addPalette(drawArrows()).addEmpty().addEmpty().addEmpty().write();
}

// Makes the question that follows a choice: a panel that waits above the screen, with three rows
// in it. The movie comes first in the archive, then the looks for its first three slots, the
// lettering for the fourth, and the help for items.
Bytes writeConfirmation()
{
    // The plates' slots have longer names because a local kPlatePlain or kPlateLit would hide the
    // looks of that name, which drawPlate needs below.
    enum Slot : i32 { kPanel = 0, kPlatePlainSlot = 1, kPlateLitSlot = 2, kWords = 3 };
    constexpr u16 kWidth = 250, kHeight = 150;
    MovieClip window = {.name = "mc_reconfir_window",
                        .x = 131,
                        .y = 120,
                        .slot = kPanel,
                        .width = kWidth,
                        .height = kHeight,
                        .outside = {0, -320}};
    const RowPlate plate = {kPlatePlainSlot, kPlateLitSlot, 218, 36};
    // The rows lie at y 16, 56 and 96. With plates of 218 by 36, that leaves 16 at either side of
    // the panel, 4 between rows, and 18 below the last one. Names count from 1.
    for (i32 i = 0; i < 3; i++)
        window.children.push_back(rowClip("mc_reconfir_plate_" + std::to_string(i + 1), 16, 16 + 40 * i, plate,
                                          {"mc_reconfir_text_off", kWords, 256, -19}));
    // The bitmaps are listed by slot, with the sizes at which their pictures are drawn below: 256
    // by 128 for the panel and 512 by 64 for the plates.
    const Bytes movie = writeMenuMovie(
        {{kPanel, 256, 128}, {kPlatePlainSlot, 512, 64}, {kPlateLitSlot, 512, 64}, {kWords, 256, 128}}, {window},
        {{.name = "fl_window_in", .in = {window.name}}, {.name = "fl_window_out", .out = {window.name}}});

    TextureSet looks;
    looks.addPalette(drawWindow(256, 128));
    for (const i32 look : {kPlatePlain, kPlateLit})
        looks.addPalette(drawPlate(512, 64, look));
    // One word for each of the three rows, from top to bottom; a fourth would need another turn of
    // the loop above.
    const std::vector<std::u16string_view> words = {u"That's my wish", u"Not yet", u"What is it?"};
    TextureSet lettering;
    lettering.addPalette(drawWordStrip(words, 256, false, true)).addEmpty();
    return writeArchive({movie, looks.addEmpty().write(), lettering.write(), writeItemHelp()});
}

// What is said, by its number; one of each pair.
Bytes writeSpeech()
{
    // Lines that are not set, such as 1 and 3, stay empty but keep their place, so that the
    // numbers of the others hold.
    std::vector<std::u16string_view> lines(16);
    lines[0] = u"\uFEFFWho wakes me at this hour?\nWell. One wish, and be quick.";
    lines[2] = u"\uFEFFSeven balls! It has been years.\nTell me your wish.";
    lines[4] = u"\uFEFFThere you are.";
    lines[5] = u"\uFEFFIf that makes you happy.";
    lines[7] = u"\uFEFFNow let me sleep.";
    lines[8] = u"\uFEFFI have all night.\nYou may wish three times.";
    lines[9] = u"\uFEFFThree wishes, as always.\nDon't waste them on cake.";
    lines[12] = u"\uFEFFDone.";
    lines[13] = u"\uFEFFNothing easier than that.";
    lines[15] = u"\uFEFFFarewell!\nGreet the harbour for me.";
    return writeTextTable(lines);
}

Bytes writeMember()
{
    Bytes rows;
    std::vector<std::u16string_view> texts;
    // One loop fills both tables, which keeps row and text at the same index.
    for (const Wish &wish : kWishes) {
        rows.put(wish.row);
        texts.push_back(wish.text);
    }
    // Entries are found by position. The empty one at 11 holds its place so that the wishes' texts
    // are number 12.
    return pack(writeArchive({writeSpeech(),
                              rows,
                              writeList(),
                              writeListPictures(),
                              writeIconWords(),
                              writeConfirmation(),
                              writeItemTable(),
                              writeIconWindow(),
                              writeMessageWindow(),
                              writeDialogArchive(),
                              writeGetWindow(),
                              {},
                              writeTextTable(texts)}));
}

// Who comes. The camera looks into his face, beside the wishes.
struct Spirit {
    Fighter looks;
    i32 down; // as poses have it
    // Written into the body's keys of the second motion, where he is in view; while he waits
    // below, he gets none.
    float aside;
};

// The spirits differ in height and three colours. The beard's colour serves hair and hat too, and
// the coat's serves trousers and boots.
constexpr Fighter makeSpirit(float height, Colour skin, Colour beard, Colour coat)
{
    return {.character = 0,
            .name = u"",
            .height = height,
            .shoulders = 1.2f,
            .belly = 1.2f,
            .skin = skin,
            .face = Face::kBearded,
            .hair = Hair::kLong,
            .hairColour = beard,
            .hat = Hat::kNone,
            .hatColour = beard,
            .top = Top::kCoat,
            .topColour = coat,
            .trimColour = {244, 214, 110},
            .sleeves = 1,
            .trouserColour = coat,
            .bootColour = coat,
            .hasScarf = false,
            .technique = u""};
}
// A negative value of down lifts the figure, as 900 hides it deep below. Down and aside are set
// for each height, so a spirit of another size needs new ones.
constexpr Spirit kSeaSpirit = {makeSpirit(3, {120, 190, 190}, {226, 240, 240}, {40, 90, 120}), -155, 6};
constexpr Spirit kWindSpirit = {makeSpirit(5.2f, {170, 160, 220}, {240, 236, 250}, {84, 70, 140}), -185, 9.8f};
constexpr Spirit kHearthSpirit = {makeSpirit(1.6f, {240, 170, 110}, {250, 230, 190}, {170, 60, 40}), 138, 3.8f};

// Lets PoseClip make the motion, then copies its bytes and overwrites one value in each of the
// body's keys, which moves the figure aside. There must be one key for each pose, 24 bytes apart.
Bytes writeClip(i32 length, const std::vector<Pose> &poses, float middle, float scale, float aside = 0)
{
    constexpr u32 kBodyTrack = offsetof(BtlMotion, tracks) + 2 * sizeof(u16), kKey = 24;
    PoseClip clip(length);
    clip.addTracks(poses, static_cast<double>(middle), static_cast<double>(scale));
    Bytes bytes;
    for (const u8 byte : clip.bytes())
        bytes.put(byte);
    // The track's entry counts in units of 4 bytes, and another 4 skip the start of the key. An
    // entry of 10 gives 44 for the first key, then 68 and 92. A single byte of the entry is read,
    // so the track has to begin within the first 256 units.
    u32 key = 4u * clip.bytes()[kBodyTrack] + 4;
    // An aside of 0 leaves the motion as PoseClip made it.
    for (std::size_t i = 0; i < poses.size() && aside != 0; i++, key += kKey)
        bytes.set(key, Real(aside));
    return bytes;
}

// Places within a model's archive. Spirits and balls fill a few of the 52 and leave the others
// empty, so these numbers stay fixed.
constexpr std::size_t kMesh = 2, kTextures = 11, kMotions = 28, kCameras = 36, kModelEntries = 52;

// He waits deep below, then breathes before the player.
Bytes writeSpirit(const Spirit &spirit)
{
    constexpr float kMiddle = 10.09f;
    // The first motion has this pose at both ends, so he doesn't move while he waits.
    const Pose below = {.down = 900};
    const Pose in = {.chest = {4},
                     .leftArm = {-20, 0, -24},
                     .leftElbow = {-60},
                     .rightArm = {-20, 0, 24},
                     .rightElbow = {-60},
                     .down = spirit.down};
    // Breathing out differs little from breathing in: the chest goes from 4 to 9, the head bends
    // by 4 and the body sinks by 3. The motion runs in, out, in, and so can repeat without a jump.
    Pose out = in;
    out.chest = {9};
    out.head = {4};
    out.down += 3;
    const CameraView far = {{0, -16, -52}, 0, -0.28f}, near = {{0, -7, -17}, 0, -0.36f};
    const float height = spirit.looks.height;
    std::vector<Bytes> entries(kModelEntries);
    entries[kMesh] = makeFigure(spirit.looks).write(static_cast<i32>(FigurePicture::kCount));
    entries[kTextures] = writeModelTextures(paintFigure(spirit.looks), {24, 26, 20});
    entries[kMotions] = writeClip(60, {below, below}, kMiddle, height);
    entries[kMotions + 1] = writeClip(200, {in, out, in}, kMiddle, height, spirit.aside);
    entries[kCameras] = writeCameraRun(420, far, near);
    // Begins at the view where the first run ends, so that the camera doesn't jump between the
    // two. It goes back to the far place but turns another way, 0.6 instead of -0.28.
    entries[kCameras + 1] = writeCameraRun(380, near, {{0, -16, -52}, 0, 0.6f});
    return writeArchive(entries);
}

// One ball in the middle and six around it make seven, all on one node, so a single motion carries
// them together.
Bytes writeBalls()
{
    constexpr float kRadius = 1.1f, kCircle = 3.4f;
    constexpr i32 kRoot = 0, kMiddle = 2, kAround = 6;
    ModelWriter model;
    // Up is negative here: a centre at -1.1 with a radius of 1.1 lets the balls touch the ground.
    model.node(kRoot, {0, 0, 0}).node(kMiddle, {0, -kRadius, 0}, kRoot);
    model.ball(kMiddle, {0, -kRadius, 0}, kRadius);
    for (i32 i = 0; i < kAround; i++) {
        // Steps of 60 degrees: the first ball lies at x 0, z 3.4, the second at about x 2.94, z
        // 1.7. Neighbours are 3.4 apart from centre to centre, which leaves 1.2 between balls 2.2
        // wide.
        const float round = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kAround;
        model.ball(kMiddle, {kCircle * std::sin(round), -kRadius, kCircle * std::cos(round)}, kRadius);
    }
    Canvas amber(64, 64, {255, 160, 40});
    amber.shade(0, 0, 64, 64, {255, 214, 110}, {226, 110, 20});
    std::vector<Bytes> entries(kModelEntries);
    entries[kMesh] = model.write();
    entries[kTextures] = writeModelTextures({amber}, {30, 24, 6});
    const Pose rests, above = {.body = {0, 170}, .down = -500};
    entries[kMotions] = writeClip(60, {rests, rests}, kRadius, 1);
    // They turn by 170 and rise by 500 within 380 frames, as long as the spirits' second camera
    // run.
    entries[kMotions + 1] = writeClip(380, {rests, above}, kRadius, 1);
    return writeArchive(entries);
}

// The menu's files are the second member; the first one is empty but has to be there.
const SampleFile archive(473, [] { return writeArchive({{}, writeMember()}); });
const SampleFile seaSpirit(3388, [] { return writeSpirit(kSeaSpirit); });
const SampleFile windSpirit(3389, [] { return writeSpirit(kWindSpirit); });
const SampleFile hearthSpirit(3397, [] { return writeSpirit(kHearthSpirit); });
const SampleFile balls(3398, writeBalls);
// The same balls under a second number.
const SampleFile otherBalls(3399, writeBalls);

} // namespace
