// What comes after a chapter: its result, and the card. And the archive of all the story's screens.
#include "tests/disc/adx.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/story.h"
#include "tests/disc/sample/windows.h"
#include "tests/disc/texture.h"

namespace {

// Each number is the slot of a bitmap in the animation, and writeMovie ties its clips to these
// slots. The remarks count the entries of writeChapterResult's archive from 1 and the records from
// 0. That archive holds no picture for kTitle or kSheet: the sheets are files of their own, 8 to
// 12.
enum Slot : i32 {
    kPoints = 0, // entry 2, record 1
    kDigits = 1,
    kLines = 2,  // entry 3, record 1
    kResult = 3, // entry 2, record 0
    kTitle = 4,  // of the chapter
    kPanel = 5,
    kSheet = 10, // a file for each way that it can end
};

Canvas drawLines()
{
    Canvas lines(512, 256);
    for (i32 i = 0; i < 12; i++) {
        // Remainders scatter the streaks in the same way at each run. For i = 3, x is 543 % 400 =
        // 143, y is 267 % 250 = 17 and the length is 60 + 111 % 50 = 71. The limits keep them
        // inside the canvas: at most 399 + 109 across and 249 + 2 down.
        const i32 x = i * 181 % 400, y = i * 89 % 250;
        lines.fill(x, y, x + 60 + i * 37 % 50, y + 2, {120, 150, 190, 90});
    }
    return lines;
}

Canvas drawPanel()
{
    Canvas art = menuArt(512, 128);
    art.box(60, 8, 1732, 376, 60, {255, 250, 226, 220}, {255, 250, 226, 220});
    // Inset by 14 on each side, so that a rim of the pale box beneath stays visible.
    art.box(74, 22, 1718, 362, 50, {40, 64, 112, 235}, {26, 40, 78, 235});
    return finishArt(art);
}

Bytes writeMovie()
{
    constexpr i32 kGetTop = 232, kTotalTop = 276, kRight = 420, kStep = 26;
    const auto picture = [](const std::string &name, i32 x, i32 y, i32 slot, u16 width, u16 height) {
        return MovieClip{.name = name, .x = x, .y = y, .slot = slot, .width = width, .height = height};
    };
    std::vector<MovieClip> clips = {
        picture("mc_line_1", 0, 0, kLines, 512, 448),
        picture("mc_face", 192, 320, kSheet, 128, 128),
        picture("mc_result_text_1", 0, 24, kResult, 512, 128),
        picture("mc_result_text_2", 0, 24, kResult, 512, 128),
        picture("mc_battle_text", 0, 152, kTitle, 512, 64),
        picture("mc_panel", 0, 216, kPanel, 512, 110),
        picture("mc_point_text_1", 44, kGetTop, kPoints, 512, 32),
        picture("mc_point_text_2", 44, kTotalTop, kPoints, 512, 32),
    };
    // Digit 0 is the rightmost, and each further one lies 26 to the left: the last of the total's
    // seven is at 420 - 26 * 6 = 264. With a width of 38 each overlaps its neighbour by 12.
    const auto addDigits = [&](const std::string &name, i32 count, i32 top) {
        for (i32 digit = 0; digit < count; digit++)
            clips.push_back(picture(name + std::to_string(digit), kRight - kStep * digit, top - 3, kDigits, 38, 38));
    };
    addDigits("mc_get_point_", 4, kGetTop);
    addDigits("mc_total_point_", 7, kTotalTop);
    return writeMenuMovie({{kPoints, 512, 64},
                           {kDigits, 256, 256},
                           {kLines, 512, 256},
                           {kResult, 512, 256},
                           {kTitle, 512, 256},
                           {kPanel, 512, 128},
                           {kSheet, 128, 128}},
                          clips, {{.name = "fl_out", .signals = {{"trig", "0"}}}});
}

Bytes writeSheet(i32 face, bool isLost)
{
    Canvas picture = drawGuideFace(face);
    // The other eyes and mouth are laid over a face that is already complete, so the face has to
    // be drawn first.
    if (isLost)
        picture.draw(kPatchLeft, kEyesTop, drawGuideEyes(face, true))
            .draw(kPatchLeft, kMouthTop, drawGuideMouth(face, true));
    return packAsItIs(TextureSet().addPalette(picture).addEmpty().write());
}

// Face 3 has file 12, because 11 is face 0 once more, as it looks after a loss.
const SampleFile sheets[] = {
    {8, [] { return writeSheet(0, false); }},  {9, [] { return writeSheet(1, false); }},
    {10, [] { return writeSheet(2, false); }}, {12, [] { return writeSheet(3, false); }},
    {11, [] { return writeSheet(0, true); }},
};

Bytes writeJingle(const std::vector<float> &tones)
{
    constexpr i32 kRate = 32000;
    constexpr float kBeat = 0.18f;
    std::vector<Note> notes;
    for (const float tone : tones) {
        // The size is read before the note is added, so it is still this note's index: the fourth
        // starts at 3 * 0.18 = 0.54. A note is given 0.45 and sounds on into the next two; the
        // last one is given 1.4.
        const float start = kBeat * static_cast<float>(notes.size());
        notes.push_back({262 * tone, start, notes.size() + 1 == tones.size() ? 1.4f : 2.5f * kBeat});
    }
    return writeAdx(playNotes(notes, kRate), kRate, false);
}

const SampleFile jingles[] = {
    {334,
     [] {
         return writeJingle({1, 1.25f, 1.5f, 2});
     }},
    {335,
     [] {
         return writeJingle({1.2f, 1, 0.9f, 0.6f});
     }},
    {336,
     [] {
         return writeJingle({1, 1.25f, 1.5f, 2, 1.5f, 2, 2.5f, 3});
     }},
};

// writeSagaSelect and writeChapterResult pack their own bytes, so only the card's messages are
// packed here, as an archive within an archive.
const SampleFile archive(461, [] {
    return writeArchive({
        writeSagaSelect(),
        writeChapterMenu(),
        writeChapterResult(),
        pack(writeArchive({writeDialogArchive(cardMessages())})),
    });
});

} // namespace

// The empty records hold places. Without the one after the digits, the panel would move from
// record 4 to 3; without the one that opens entry 3, the lines would no longer be record 1, as
// Slot has it.
Bytes writeChapterResult()
{
    return pack(writeArchive({
        TextureSet().addScreen(drawStoryBackground({40, 56, 110}, {248, 190, 130}, {60, 70, 110})).write(),
        TextureSet()
            .addPalette(drawStoryTitles({u"Well Told!", u"What a Pity"}, 128, 230, 256))
            .addPalette(drawWordStrip({u"Points", u"Money"}, 512, false))
            .addPalette(drawStoryDigits(64))
            .addEmpty()
            .addPalette(drawPanel())
            .addEmpty()
            .write(),
        TextureSet().addEmpty().addPalette(drawLines()).write(),
        writeMovie(),
        writeGetWindow(),
    }));
}
