#include "tests/disc/dialog.h"

#include "tests/disc/animation.h"
#include "tests/disc/archive.h"
#include "tests/disc/texture.h"

namespace {

constexpr u32 kWindowColour = 0x20305078;
constexpr u32 kPlateColour = 0x40609080;
constexpr u32 kLitColour = 0xE0A03080;

Bytes writeWords()
{
    Canvas canvas(128, 64);
    canvas.text(46, 24, 20, u"Yes", {255, 255, 255});
    canvas.text(50, 56, 20, u"No", {255, 255, 255});
    return TextureSet().add(canvas).write();
}

// A plate that is dark or lit, with a word on it.
i32 addPlate(AnimationFile *file)
{
    const i32 text = file->still(file->picture(file->bitmap(128, 64), 128, 32), 4);
    const i32 dark = file->flatShape(0, 0, 128, 32, kPlateColour);
    const i32 lit = file->flatShape(0, 0, 128, 32, kLitColour);
    const i32 plate = file->clip(3);
    AnimationTimeline &timeline = file->definition(plate);
    timeline.frame("fl_off_start").shape(1, dark).clip(2, text, "mc_menu_text_off").stop();
    timeline.frame("fl_on_start").remove(1, false).remove(2, true);
    timeline.shape(1, lit).clip(2, text, "mc_menu_text_on").stop();
    timeline.frame("fl_ok").stop();
    file->instances(plate, 2);
    return plate;
}

Bytes writeWindow()
{
    AnimationFile file;
    const i32 plate = addPlate(&file);
    const i32 anchor = file.clip(1);
    file.definition(anchor).frame().stop();
    file.instances(anchor, 4);
    const i32 small = file.flatShape(64, 130, 448, 350, kWindowColour);
    const i32 large = file.flatShape(48, 70, 464, 380, kWindowColour);

    AnimationTimeline &root = file.root(8);
    root.frame().signal("pad", "false").stop();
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
    addWindow("s", small, 140, 304);
    addWindow("l", large, 80, 340);
    return file.write();
}

} // namespace

Bytes writeDialogArchive(const std::vector<std::u16string_view> &titles)
{
    const Bytes nothing = TextureSet().addEmpty().write();
    return writeArchive({writeWords(), nothing, nothing, nothing, writeWindow(), writeTextTable(titles)});
}
