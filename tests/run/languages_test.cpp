// The main menu in other languages, on a disc whose lettering the program finds.
#include "tests/disc/menu_art.h"
#include "tests/gs/screen.h"
#include "tests/run/pad_tape.h"
#include "tests/run/pictures.h"
#include "tests/run/program.h"
#include "tests/text/labels/label_disc.h"
#include "text/drawing/label_row.h"
#include "text/fonts/font_list.h"
#include "text/labels/label_list.h"
#include "text/labels/styles.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>

namespace {

// A locale and the words that the first plates must show in it, from the top down.
struct Language {
    const char *locale;
    std::vector<std::string> entries; // on the first plates
};

const Language kLanguages[] = {
    {"en", {"Options", "Zephra History", "Vedovaza Ridora", "Zephra World Tour"}},
    {"es", {"Opciones", "Historia de Zephra", "Vedovaza Ridora", "Gira mundial Zephra"}},
    {"pt-BR", {"Opções", "História de Zephra", "Vedovaza Ridora", "Turnê mundial Zephra"}},
};

// Counted from 0: the second plate is the one drawn in the lit colours.
constexpr i32 kLitPlate = 1;

const std::filesystem::path kProgramFolder = std::filesystem::path(kGame).parent_path();

// Runs the game once for each language, then reads its pictures by comparison: each known text is
// drawn with the same font and colours, and the one nearest to the screen counts as read.
class Languages : public testing::TestWithParam<Language> {
protected:
    // The sample is linked straight into the folder, then the old catalogues go, then the menu's
    // sheets are replaced. The order matters, as linking last would bring the catalogues back.
    Languages()
    {
        folder.link(kSampleData, "");
        std::filesystem::remove_all(folder / "game-text"); // earlier runs have left older catalogues there
        writeDisc();
    }

    // The sheets of the main menu are those of the sample.
    void writeDisc() const
    {
        // Two files, one for unlit and one for lit words. Each spreads the names over two
        // textures: the first 8, then the remaining kMenuNames - 8.
        LabelDisc disc;
        for (const bool lit : {false, true}) {
            disc.fileOf(lit ? "main-6" : "main-5").textures = {
                {0, writeMenuTexture(drawPlateWords(kMenuName, 8, lit))},
                {1, writeMenuTexture(drawPlateWords(kMenuName + 8, kMenuNames - 8, lit))}};
        }
        disc.write(folder);
    }

    ProgramRun play() const
    {
        // The last font of the list, the same one that the test opens for its own drawing. The
        // list must have been read before play() and must not be empty.
        const std::string font = "menu_font_id=" + std::to_string(fonts.fonts.back().id) + "\n";
        folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n" + font);
        TestScreen_Open();
        return runProgram({.program = kGame,
                           .environment = {{"KLW_DATA", folder.path()},
                                           {"KLW_SAVES", folder / "saves"},
                                           {"KLW_SETTINGS", folder / "settings"},
                                           {"KLW_PAD_PLAY", PadTape().wait(110).write(folder / "pads")},
                                           {"KLW_NOSOUND", "1"},
                                           {"KLW_MENU_LANG", GetParam().locale},
                                           {"KLW_MENU_FONT_ANY_DISC", "1"},
                                           {"KLX_TEST_MODE", "4"},
                                           {"DISPLAY", std::getenv("DISPLAY")},
                                           {"KLW_SCALE", "1"},
                                           {"KLW_WINDOW", "512x448"},
                                           {"KLW_UNCAPPED", "1"},
                                           {"KLW_SHOT", "100"}},
                           .folder = folder.path(),
                           .until = "the recorded input has ended",
                           .limit = std::chrono::seconds(240)});
    }

    // What the program makes of a text on a plate. Only texts of its language have all measures.
    Canvas draw(const std::string &text, bool lit)
    {
        // Drawn at twice the size and reduced at the end, which smooths the edges.
        constexpr i32 kScale = 2;
        const i32 outline = kMlColors[lit ? kOrange : kMainMenu].outline;
        // Labels of the main menu are known by their outline colour and measures; lit and unlit
        // ones differ only in the outline.
        const auto isAlike = [=](const MenuTextLabel &label) {
            return label.outline == outline && label.height == 256 && label.row_height == 32;
        };
        // The first label of this kind is the fallback for its style, so the list needs at least
        // one. A label with the very same text replaces it, as its measures fit that text.
        MenuTextLabel label = *std::ranges::find_if(LabelList_Get(), isAlike);
        for (const MenuTextLabel &known : LabelList_Get()) {
            if (isAlike(known) && known.text == text)
                label = known;
        }
        // The width belongs to another text, so it is dropped; the height and colours still hold.
        if (label.text != text)
            label.art_width = 0;
        label.text = text;

        MenuTextRow row;
        RgbaPicture picture = Picture_New(kScale * label.row_width, kScale * label.row_height);
        EXPECT_TRUE(menu_text_row(face, label, kScale, &row));
        row_paste({picture.pixels.get(), picture.width, 0, 0, picture.width, picture.height}, row);
        std::vector<Colour> pixels;
        for (i32 i = 0; i < picture.width * picture.height; i++) {
            const u32 pixel = picture.pixels[i];
            // The lowest byte comes first. Alpha is full at 127 here and at 255 in a Canvas: 127
            // becomes 255, and 64 becomes 16320 / 127 = 128.
            pixels.push_back({static_cast<u8>(pixel), static_cast<u8>(pixel >> 8), static_cast<u8>(pixel >> 16),
                              static_cast<u8>((pixel >> 24) * 255 / 127)});
        }
        return Canvas(static_cast<u32>(picture.width), pixels)
            .resized(static_cast<u32>(label.row_width), static_cast<u32>(label.row_height));
    }

    // The text in any of the languages that is nearest to what a plate shows.
    std::string read(const Canvas &screen, i32 plate)
    {
        constexpr i32 kWidth = 248, kHeight = 32; // between a plate's icon and its end
        const i32 top = kMenuWordTop + plate * kMenuRow;
        Canvas empty(kWidth, kHeight);
        // Rebuilds the bare plate: each row takes the colour of the pixel just right of the words,
        // so shading from top to bottom is kept.
        for (i32 y = 0; y < kHeight; y++)
            empty.fill(0, y, kWidth, y + 1, screen.at(kMenuWordLeft + kWidth, static_cast<u32>(top + y)));

        std::string text;
        // Has to be beaten for a text to count; if no entry comes below it, the plate reads as
        // empty.
        double nearest = 256;
        // Entries of all languages compete, so a plate left in the wrong language is read as such
        // and fails the test.
        for (const Language &language : kLanguages) {
            for (const std::string &entry : language.entries) {
                // Drawn on a fresh copy of the bare plate, so that no earlier text shines through.
                const Canvas shown = Canvas(empty).draw(0, 0, draw(entry, plate == kLitPlate));
                const double difference = differenceAt(screen, kMenuWordLeft, top, shown);
                // On a tie the earlier text stays. That does no harm for "Vedovaza Ridora", which
                // is the same in all three languages.
                if (difference >= nearest)
                    continue;
                nearest = difference;
                text = entry;
            }
        }
        return text;
    }

    TestFolder folder;
    MenuFontList fonts{kProgramFolder / "fonts", {}};
    MenuFace face;
};

// The font list is read first because play() writes the font's number into the settings. The
// pictures are compared only after the run has ended.
TEST_P(Languages, AreReadOnTheMainMenu)
{
    fonts_read(&fonts);
    const ProgramRun run = play();

    // play() sets the language for the game alone. The comparison texts are drawn in this process,
    // which needs the same setting.
    setenv("KLW_MENU_FONT", (folder / "game-text").c_str(), 1);
    setenv("KLW_MENU_LANG", GetParam().locale, 1);
    ASSERT_TRUE(font_open(&fonts.fonts.back(), fonts.folder, &face));
    std::vector<std::string> entries;
    Pictures(folder / "port/build/shots").forRest([&](const Canvas &screen) {
        // Cleared for each picture, so the last one decides. Without any picture the list stays
        // empty and the check below fails.
        entries.clear();
        for (i32 plate = 0; plate < std::ssize(GetParam().entries); plate++)
            entries.push_back(read(screen, plate));
    });
    EXPECT_EQ(entries, GetParam().entries) << run.errors;
}

INSTANTIATE_TEST_SUITE_P(All, Languages, testing::ValuesIn(kLanguages), [](const auto &info) {
    // Test names may have only letters, digits and underscores, so "pt-BR" becomes "ptBR".
    std::string name = info.param.locale;
    std::erase(name, '-');
    return name;
});

} // namespace
