// The title screen: its name over a valley, a plate to press START on, and two plates that follow.
#include "tests/disc/animation.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/moving_parts.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/menus.h"
#include "tests/disc/texture.h"

namespace {

// Bitmaps of the animation, as the title screen binds them to the textures of its archive.
enum Bitmap : i32 {
    kName = 0,           // entry 10
    kFarClouds = 3,      // entry 7
    kNearClouds = 4,     // entry 6
    kPlateWords = 5,     // entry 9
    kPressStart = 6,     // entry 8
    // The slot of a plate is this plus its look, so the looks' values also decide in which order
    // entry 3 must hold its records.
    kPlates = 10,        // entry 3, for each look
    kLitPlateWords = 23, // entry 5
    kBitmaps = 26,
};

constexpr i32 kPlateWidth = 256, kPlateHeight = 32;
constexpr i32 kPlateTops[2] = {300, 344};
// This centres a plate of 256 in a picture 512 wide.
constexpr i32 kPlateLeft = 128;

// In wide pictures the words are larger, from their clip's corner on: the middle of the plate lies between both.
constexpr i32 kWordMiddle = 64, kWordLeft = 56;
// The plates wait here, to the right of the picture, until fl_menu_in brings them in.
constexpr i32 kOffScreen = 700;

Canvas drawPressStart()
{
    constexpr std::u16string_view kWords = u"Press START (Return)";
    constexpr float kSize = 64;
    Canvas art = menuArt(256, 32);
    const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, kWords, true)) / 2;
    art.title(left, 70, kSize, kWords, {255, 255, 255}, {28, 60, 110}, 6);
    return finishArt(art);
}

// Plain, lit, and flashing once when it is chosen.
i32 addPlate(AnimationFile *file)
{
    const auto addWord = [file](Bitmap bitmap) { return file->still(file->picture(bitmap, 512, 32), 2); };
    const i32 off = addWord(kPlateWords), on = addWord(kLitPlateWords);
    const auto addLook = [file](i32 look) { return file->picture(kPlates + look, kPlateWidth, kPlateHeight); };
    const i32 plain = addLook(kPlatePlain), lit = addLook(kPlateLit), pressed = addLook(kPlatePressed);
    const i32 plate = file->clip(2);
    // Each label's part ends in a stop, so the plate holds one look until another label is called.
    // In fl_ok the pressed look lasts three frames, then the lit one returns. No words are placed
    // there: depth 2 keeps the lit ones from fl_on_start.
    file->definition(plate)
        .frame("fl_off_start")
        .shape(1, plain)
        .clip(2, off, "mc_menu_text_off", kWordLeft)
        .stop()
        .frame("fl_on_start")
        .shape(1, lit)
        .clip(2, on, "mc_menu_text_on", kWordLeft)
        .stop()
        .frame("fl_ok")
        .shape(1, pressed)
        .frame()
        .frame()
        .frame()
        .shape(1, lit)
        .stop();
    // The root places this one plate twice, under two names, hence the 2.
    file->instances(plate, 2);
    return plate;
}

// Comes and goes until it is pressed.
i32 addPressStart(AnimationFile *file)
{
    const i32 words = file->picture(kPressStart, 256, 32);
    const i32 plate = file->clip(1);
    AnimationTimeline &timeline = file->definition(plate);
    // The first frame is empty and stops, so nothing is seen before fl_on_start is called.
    timeline.frame().stop();
    timeline.frame("fl_on_start").shape(1, words);
    // Counting from 1 to frames leaves out the starting value, which the frame before already
    // shows, and ends exactly on the last one. From 256 to 90 in 40 frames, the first is 256 - 166
    // / 40 = 252 and the last 90.
    const auto fade = [&timeline](i32 from, i32 to, i32 frames) {
        for (i32 i = 1; i <= frames; i++)
            timeline.frame().fade(1, from + (to - from) * i / frames);
    };
    fade(0, 256, 16);
    timeline.frame("shown");
    fade(256, 90, 40);
    fade(90, 256, 20);
    // The light is back at 256 here, the value it has at "shown", so the loop has no jump in it.
    // Playing never runs on into fl_ok; that is reached only by its label.
    timeline.goToLabel("shown");
    timeline.frame("fl_ok");
    fade(256, 0, 12);
    timeline.stop();
    file->instances(plate, 1);
    return plate;
}

i32 addClouds(AnimationFile *file, Bitmap bitmap, u32 colour)
{
    return file->still(file->shape({{bitmap, colour, 0, 0, 512, 256}}), 1);
}

Bytes writeAnimation()
{
    constexpr i32 kFall = 40, kSlide = 12;
    constexpr u16 kNameDepth = 3, kStartDepth = 4, kFirstPlateDepth = 5;

    AnimationFile file;
    // Bitmaps are known by the order in which they are added, so all 26 are added here, even those
    // that no shape uses; leaving one out would shift the numbers after it.
    for (i32 i = 0; i < kBitmaps; i++) {
        if (i == kPressStart || (i >= kPlates && i <= kPlates + kPlatePressed))
            file.bitmap(kPlateWidth, kPlateHeight);
        else
            file.bitmap(512, i == kName ? 128 : 256);
    }
    const i32 name = file.picture(kName, 512, 128);
    const i32 far = addClouds(&file, kFarClouds, 0x80808030), near = addClouds(&file, kNearClouds, 0x80808050);
    const i32 pressStart = addPressStart(&file), plate = addPlate(&file);

    // Six depths are in use: two for the clouds, then the name, the START plate and the two plates
    // at 5 and 6.
    AnimationTimeline &root = file.root(6);
    root.frame().signal("pad", "false").clip(1, far, "mc_kumo_1", 0, 20).clip(2, near, "mc_kumo_2", 0, 60);
    root.shape(kNameDepth, name, 0, -160).clip(kStartDepth, pressStart, "mc_press_start_plate", 128, 330);
    for (u16 i = 0; i < 2; i++)
        root.clip(static_cast<u16>(kFirstPlateDepth + i), plate, i == 0 ? "mc_menu_plate_1" : "mc_menu_plate_2",
                  kOffScreen, kPlateTops[i]);
    // Counting down to 0 makes the last of the 40 frames land exactly on kTitleNameTop, from 250
    // above it. The sound's signal then belongs to that same frame.
    for (i32 left = kFall - 1; left >= 0; left--)
        root.frame().move(kNameDepth, 0, onTheWay({0, kTitleNameTop - 250}, {0, kTitleNameTop}, left, kFall).y);
    root.signal("se", "0");
    // The name is put in its place once more, so that it stands right also when this label is
    // called before the fall is over. Only here does "pad" turn true, after the "false" of the
    // first frame.
    root.frame("fl_skip").move(kNameDepth, 0, kTitleNameTop).signal("pad", "true").stop();

    root.frame("fl_menu_in");
    // Both plates share one x, so they slide in side by side in time, from 700 to 128 in 12
    // frames.
    for (i32 left = kSlide - 1; left >= 0; left--) {
        const i32 x = onTheWay({kOffScreen, 0}, {kPlateLeft, 0}, left, kSlide).x;
        root.frame().move(kFirstPlateDepth, x, kPlateTops[0]).move(kFirstPlateDepth + 1, x, kPlateTops[1]);
    }
    root.stop();
    return file.write();
}

} // namespace

Bytes writeTitle()
{
    // It is static so that the lambda below can use it without capturing it.
    static constexpr std::u16string_view kPlateNames[] = {u"New Game", u"Continue"};
    const Bytes nothing = TextureSet().addEmpty().write();
    const auto words = [](bool lit) {
        return TextureSet().addPalette(drawPlateWords(kPlateNames, 2, lit, kWordMiddle)).write();
    };
    // Entries 2, 4 and 13 are not set below and stay a set with one empty record.
    std::vector<Bytes> entries(14, nothing);
    const auto set = [&entries](std::size_t entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, TextureSet().addScreen(drawTitleBackground()).write());
    // The records have to follow the order of the looks, plain, lit, pressed, as addPlate finds
    // each by its look's number.
    TextureSet plates;
    for (const i32 look : {kPlatePlain, kPlateLit, kPlatePressed})
        plates.addPalette(drawPlate(kPlateWidth, kPlateHeight, look));
    set(3, plates.write());
    set(5, words(true));
    set(6, TextureSet().addPalette(drawClouds(11)).write());
    set(7, TextureSet().addPalette(drawClouds(4)).write());
    set(8, TextureSet().addPalette(drawPressStart()).write());
    set(9, words(false));
    set(10, TextureSet().addPalette(drawTitleName()).write());
    set(11, writeAnimation());
    set(12, writeDialogArchive(cardMessages()));
    set(14, TextureSet().addScreen(drawLegalNotice()).write());
    return pack(writeArchive(entries));
}

// The title's entry comes out of writeTitle already packed, so the archive around it only joins it
// with the main menu's.
static const SampleFile titleArchive(450, [] { return writeArchive({writeTitle(), writeMainMenu()}); });
