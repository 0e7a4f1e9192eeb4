/*
 * Puts together an archive of six entries: four pictures, the animation of a message window, and a
 * table of texts. The animation names its pictures by number, so the enum, the sizes in
 * writeWindow and the order of the archive's entries have to change together. One plate is defined
 * once and placed twice in each window, and the small and the large window are runs of frames on
 * the same root.
 */
#include "tests/disc/dialog.h"

#include "tests/disc/animation.h"
#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/texture.h"

namespace {

// As the game binds them: the words are also the archive's first picture.
enum DialogBitmap : i32 { kWords, kWordsAgain, kWindow, kPlain, kLit };

Bytes writePicture(const Canvas &picture)
{
    return TextureSet().addPalette(picture).write();
}

Canvas drawWords()
{
    constexpr float kSize = 62;
    Canvas art = menuArt(128, 64);
    // Half of the width that a word leaves free goes to its left, which centres it. Each word has
    // one half of the picture's height.
    for (float line = 70; const std::u16string_view word : {u"Yes", u"No"}) {
        const float left = (static_cast<float>(art.width()) - Canvas::textWidth(kSize, word, true)) / 2;
        art.title(left, line, kSize, word, {255, 255, 255}, {28, 60, 110}, 6);
        line += static_cast<float>(art.height()) / 2;
    }
    return finishArt(art);
}

// A plate that is dark or lit, with a word on it. Wide pictures show words larger, so they grow from their middle.
i32 addPlate(AnimationFile *file)
{
    // The text's shape lies around its own origin, so placing it at (64, 20) puts it in the middle
    // of the 128 by 40 plate.
    constexpr i32 kWidth = 128, kHeight = 40, kMiddleX = kWidth / 2, kMiddleY = kHeight / 2;
    const i32 text = file->still(file->shape({{kWords, 0x80808080, -64, -16, 64, 16}}), 4);
    const i32 dark = file->picture(kPlain, kWidth, kHeight);
    const i32 lit = file->picture(kLit, kWidth, kHeight);
    const i32 plate = file->clip(3);
    AnimationTimeline &timeline = file->definition(plate);
    timeline.frame("fl_off_start").shape(1, dark).clip(2, text, "mc_menu_text_off", kMiddleX, kMiddleY).stop();
    // The lit plate and its text take the same depths 1 and 2, so the dark ones have to go first.
    timeline.frame("fl_on_start").remove(1, false).remove(2, true);
    timeline.shape(1, lit).clip(2, text, "mc_menu_text_on", kMiddleX, kMiddleY).stop();
    timeline.frame("fl_ok").stop();
    file->instances(plate, 2);
    return plate;
}

Bytes writeWindow()
{
    // One size for each DialogBitmap, in that order.
    constexpr u16 kSizes[][2] = {{128, 64}, {128, 64}, {256, 128}, {128, 32}, {128, 32}}; // of the bitmaps
    AnimationFile file;
    for (const auto &[width, height] : kSizes)
        file.bitmap(width, height);
    const i32 plate = addPlate(&file);
    const i32 anchor = file.clip(1);
    file.definition(anchor).frame().stop();
    file.instances(anchor, 4);
    const i32 small = file.shape({{kWindow, 0x80808080, 64, 130, 448, 356}});
    const i32 large = file.shape({{kWindow, 0x80808080, 48, 70, 464, 380}});

    // The number is one above the highest depth in use, here 7.
    AnimationTimeline &root = file.root(8);
    root.frame().signal("pad", "false").stop();
    // Depth 1 holds the window, 2 and 3 the plates, 4 to 7 the anchors for text. The frames after
    // "out" leave them all empty, so the next window can use them again.
    const auto addWindow = [&](const std::string &size, i32 window, i32 top, i32 plates) {
        root.frame("fl_window_" + size + "_in").shape(1, window);
        root.frame("fl_window_" + size + "_open").signal("pad", "true");
        root.clip(2, plate, "mc_menu_plate_1", 92, plates).clip(3, plate, "mc_menu_plate_2", 292, plates);
        root.clip(4, anchor, "mc_dummy_text_1", 256, top).clip(5, anchor, "mc_dummy_text_2", 256, top);
        root.clip(6, anchor, "mc_dummy_text_3", 256, top + 30).clip(7, anchor, "mc_dummy_text_4", 256, top).stop();
        root.frame("fl_window_" + size + "_out").signal("pad", "false");
        for (u16 depth = 2; depth < 8; depth++)
            root.remove(depth, true);
        root.frame().remove(1, false).signal("trigger", "end").stop();
    };
    addWindow("s", small, 140, 306);
    addWindow("l", large, 80, 330);
    return file.write();
}

} // namespace

Bytes writeDialogArchive(const std::vector<std::u16string_view> &titles)
{
    return writeArchive({writePicture(drawWords()), writePicture(drawWindow(256, 128)),
                         writePicture(drawPlate(128, 32, kPlatePlain)), writePicture(drawPlate(128, 32, kPlateLit)),
                         writeWindow(), writeTextTable(titles)});
}
