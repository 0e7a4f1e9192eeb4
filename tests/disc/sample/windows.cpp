/*
 * Builds windows that the menus share, each as an archive with a texture set first and the
 * animation second. In both animations a table of moving parts gives a clip its resting place and
 * one outside. The root places the parts outside and stops, then holds labelled moves in and out,
 * with a stop after each so that play doesn't run on into the next label. The legend's words are
 * written apart, by writeIconWords.
 */
#include "tests/disc/sample/windows.h"

#include "tests/disc/animation.h"
#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/moving_parts.h"
#include "tests/disc/texture.h"

namespace {

// A button and what it does: screens that have words of their own show neither.
Canvas drawMeaning(std::u16string_view sign, Colour colour, std::u16string_view word)
{
    constexpr float kMiddle = 60;
    Canvas art = menuArt(128, 32);
    art.disc(kMiddle, 48, 38, {24, 34, 58});
    art.text(kMiddle - Canvas::textWidth(64, sign, true) / 2, 71, 64, sign, colour, true);
    art.title(127, 68, 56, word, {255, 255, 255}, {28, 60, 110}, 6);
    return finishArt(art);
}

} // namespace

Bytes writeMessageWindow(i32 top)
{
    AnimationFile file;
    const i32 panel = file.picture(file.bitmap(512, 128), 512, 128);
    const i32 text = file.clip(1);
    file.definition(text).frame().stop();
    file.instances(text, 1);
    const i32 window = file.clip(2);
    file.definition(window).frame().shape(1, panel).clip(2, text, "mc_message_text", 36, 19).stop();
    file.instances(window, 1);

    // Both tables hold the same clip, name and resting place, and differ in the side: x is 600 or
    // -600 outside. So the window can come in from one side and leave by the other.
    const MovingParts fromRight = {{window, "mc_window", {0, top}, {600, top}}};
    const MovingParts fromLeft = {{window, "mc_window", {0, top}, {-600, top}}};
    AnimationTimeline &root = file.root(1);
    placeOutside(&root.frame(), fromRight);
    root.stop();
    moveIn(&root, "fl_r_in", fromRight);
    root.stop();
    moveOut(&root, "fl_r_out", fromRight);
    root.stop();
    moveIn(&root, "fl_l_in", fromLeft);
    root.stop();
    moveOut(&root, "fl_l_out", fromLeft);
    root.stop();
    return writeArchive({TextureSet().addPalette(drawTextPanel()).addEmpty().write(), file.write()});
}

Bytes writeIconWindow(const char *name)
{
    // Bitmaps as the window binds them: its own second and first picture, the first meaning, its third, the second one.
    AnimationFile file;
    // The position in this list is the number that picture() takes below: 2 and 4 are the two
    // bitmaps 128 wide. One added before them would shift both.
    for (const i32 width : {64, 64, 128, 64, 128})
        file.bitmap(static_cast<u16>(width), 32);
    const i32 first = file.picture(2, 128, 32), second = file.picture(4, 128, 32);
    const i32 legend = file.clip(2);
    file.definition(legend).frame().shape(1, first).shape(2, second, 94, 0).stop();
    file.instances(legend, 1);

    const MovingParts parts = {{legend, name, {330, 10}, {330, -40}}};
    AnimationTimeline &root = file.root(1);
    placeOutside(&root.frame(), parts);
    root.stop();
    moveIn(&root, "fl_in", parts);
    root.stop();
    moveOut(&root, "fl_out", parts);
    root.stop();
    return writeArchive({TextureSet().addEmpty().addEmpty().addEmpty().write(), file.write()});
}

Bytes writeIconWords(i32 icons)
{
    TextureSet set;
    set.addPalette(drawMeaning(u"✕", {140, 186, 250}, u"Select"));
    for (i32 i = 0; i < icons; i++)
        set.addPalette(drawMeaning(u"△", {120, 226, 180}, u"Back"));
    return set.write();
}
