#include "tests/disc/sample/windows.h"

#include "tests/disc/animation.h"
#include "tests/disc/archive.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/moving_parts.h"
#include "tests/disc/texture.h"

namespace {

Canvas drawButtons()
{
    Canvas art = menuArt(256, 32);
    const auto button = [&art](float x, std::u16string_view sign, Colour colour) {
        art.disc(x, 48, 38, {24, 34, 58});
        art.text(x - Canvas::textWidth(64, sign, true) / 2, 71, 64, sign, colour, true);
    };
    button(60, u"✕", {140, 186, 250});
    button(390, u"△", {120, 226, 180});
    return finishArt(art);
}

Canvas drawWord(std::u16string_view word)
{
    Canvas art = menuArt(128, 32);
    art.title(8, 68, 56, word, {255, 255, 255}, {28, 60, 110}, 6);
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
    // Bitmaps as the window binds them: its own second and first picture, the first word, its third, the second word.
    AnimationFile file;
    for (const i32 width : {64, 256, 128, 64, 128})
        file.bitmap(static_cast<u16>(width), 32);
    const i32 buttons = file.picture(1, 256, 32), first = file.picture(2, 128, 32), second = file.picture(4, 128, 32);
    const i32 legend = file.clip(3);
    file.definition(legend).frame().shape(1, buttons).shape(2, first, 34, 0).shape(3, second, 128, 0).stop();
    file.instances(legend, 1);

    const MovingParts parts = {{legend, name, {330, 10}, {330, -40}}};
    AnimationTimeline &root = file.root(1);
    placeOutside(&root.frame(), parts);
    root.stop();
    moveIn(&root, "fl_in", parts);
    root.stop();
    moveOut(&root, "fl_out", parts);
    root.stop();
    return writeArchive({TextureSet().addPalette(drawButtons()).addEmpty().addEmpty().write(), file.write()});
}

Bytes writeIconWords(i32 icons)
{
    TextureSet set;
    set.addPalette(drawWord(u"Select"));
    for (i32 i = 0; i < icons; i++)
        set.addPalette(drawWord(u"Back"));
    return set.write();
}
