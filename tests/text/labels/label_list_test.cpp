/*
 * Reads lists of labels and checks which rows come through and what they hold. A test starts from
 * plainLabel(), a label that is accepted, changes a few fields and adds it with its text and
 * perhaps a translation. After write() the result is taken from LabelList_Get(), mostly by way of
 * texts(), where a refused row shows as a missing name. The sizes of textures and the styles of
 * names come from the same reading.
 */
#include "text/labels/label_list.h"

#include "tests/text/menu_text_files.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class LabelList : public MenuTextFiles {
protected:
    // Writes the files before it asks for the list, so labels have to be added before the call.
    std::vector<std::string> texts()
    {
        write();
        std::vector<std::string> texts;
        for (const MenuTextLabel &label : LabelList_Get())
            texts.push_back(label.text);
        return texts;
    }

    // Labels in textures of different sizes.
    void addHeights(i32 first, i32 last)
    {
        MenuTextLabel label = plainLabel();
        // Both ends count: 64 to 95 gives 32 labels, each with a size of its own.
        for (label.height = first; label.height <= last; label.height++)
            add(label, "text");
    }
};

TEST_F(LabelList, HoldsTheTranslatedTexts)
{
    MenuTextLabel label = plainLabel();
    label.art_width = 100;
    // One number begins with zeros and the other has its highest bit set, so a loss of digits or a
    // signed reading would show.
    label.hash = 0x0123456789ABCDEF;
    label.quick = 0xFEDCBA9876543210;
    label.bevel_dark = 0x180603;
    label.depth_milli = 8000;
    add(label, "Versus", "Gegen");
    add(label, "Options");
    write();

    ASSERT_EQ(LabelList_Get().size(), 2);
    const MenuTextLabel &translated = LabelList_Get()[0], &original = LabelList_Get()[1];
    EXPECT_EQ(translated.text, "Gegen");
    EXPECT_EQ(translated.art_width, 0) << "only the game's own text has the width of the game's lettering";
    EXPECT_EQ(translated.hash, label.hash);
    EXPECT_EQ(translated.quick, label.quick);
    EXPECT_EQ(translated.bevel_dark, label.bevel_dark);
    EXPECT_EQ(translated.depth_milli, label.depth_milli);
    EXPECT_EQ(original.text, "Options");
    EXPECT_EQ(original.art_width, 100);
}

TEST_F(LabelList, LeavesOutRowsThatMakeNoSense)
{
    // Each case changes a single field of a good label, so that field alone decides. Some pairs
    // mark a limit from both sides, such as a baseline of 32, which is accepted, and 33, which
    // isn't.
    const struct {
        i32 MenuTextLabel::*field;
        i32 value;
        bool good;
    } cases[] = {
        {&MenuTextLabel::width, 255, false},
        {&MenuTextLabel::width, 128, false},
        {&MenuTextLabel::height, 31, false},
        {&MenuTextLabel::height, 32, true},
        {&MenuTextLabel::y, 33, false},
        {&MenuTextLabel::row_height, 65, false},
        {&MenuTextLabel::baseline, 33, false},
        {&MenuTextLabel::baseline, 32, true},
        {&MenuTextLabel::margin, 128, false},
        {&MenuTextLabel::width_milli, 499, false},
        {&MenuTextLabel::width_milli, 2000, true},
        {&MenuTextLabel::art_width, 257, false},
        {&MenuTextLabel::top, 0x1000000, false},
        {&MenuTextLabel::outline_milli, -2, false},
        {&MenuTextLabel::shadow, 4, false},
        {&MenuTextLabel::font_face, 2, false},
    };
    std::vector<std::string> expected;
    for (u32 i = 0; i < std::size(cases); i++) {
        MenuTextLabel label = plainLabel();
        label.*cases[i].field = cases[i].value;
        // The text tells which case a label came from, so a failure shows at once which row was
        // wrongly kept or dropped.
        const std::string name = "case " + std::to_string(i);
        add(label, name);
        if (cases[i].good)
            expected.push_back(name);
    }
    EXPECT_EQ(texts(), expected);
}

TEST_F(LabelList, ReadsLinesToTheirEnd)
{
    const auto addLine = [&](const std::string &text, const std::string &end) {
        add(plainLabel(), text);
        // Cuts off the last column, the quick hash, together with the line's end, so that the test
        // can put its own ending there.
        list.resize(list.rfind('\t'));
        list += end + "\n";
    };
    addLine("no quick hash", "");
    // The column may be missing but not empty: the tab promises a value. A further column is
    // refused as well, and a carriage return at the end is ignored.
    addLine("empty quick hash", "\t");
    addLine("one column more", "\t12\t3");
    addLine("Windows", "\t12\r");
    // This row is well formed, but it bypasses add() and so has no text in the catalogue.
    list += labelLine(plainLabel(), "unknown label");
    list += "0123\t256\t64\n# comment\n";
    EXPECT_THAT(texts(), ElementsAre("no quick hash", "Windows"));
}

TEST_F(LabelList, SplitsARowOfTwoLines)
{
    MenuTextLabel label = plainLabel();
    label.y = 10;
    label.row_height = 19;
    label.cap_height = 12;
    label.baseline = 15;
    add(label, "One", "Eins\nZwei");
    // Half of 17 is 8 pixels, which is too low for a line, so the whole label is left out and not
    // just its second line.
    label.row_height = 17;
    add(label, "Too low", "Zu\nniedrig");
    add(plainLabel(), "Three lines", "1\n2\n3");
    // The break leaves an empty second line, and that is refused like a third one.
    add(plainLabel(), "Ends", "1\n");
    EXPECT_THAT(texts(), ElementsAre("Eins", "Zwei"));
    const MenuTextLabel &second = LabelList_Get()[1];
    // Half of 19, rounded down, is 9: the second line starts at 10 + 9 = 19 and is 9 high. Its
    // capitals and baseline are set anew to fit, from 12 to 1 and from 15 to 5.
    EXPECT_EQ(second.y, 19);
    EXPECT_EQ(second.row_height, 9);
    EXPECT_EQ(second.cap_height, 1);
    EXPECT_EQ(second.baseline, 5);
}

TEST_F(LabelList, LetsEndlessTimeHangBelowItsRow)
{
    MenuTextLabel label = plainLabel();
    label.row_width = 64;
    // Both labels have the same baseline below the row, so only the text can make the difference.
    label.baseline = 38;
    add(label, "∞");
    add(label, "8");
    EXPECT_THAT(texts(), ElementsAre("∞"));
}

TEST_F(LabelList, KnowsTheSizesOfTexturesWithLettering)
{
    addHeights(64, 95);
    EXPECT_EQ(texts().size(), 32);
    EXPECT_TRUE(LabelList_IsSize(256, 95));
    // With 32 sizes the list still tells them apart, and a height that no label has is turned
    // down.
    EXPECT_FALSE(LabelList_IsSize(256, 96));
}

TEST_F(LabelList, DoesNotTellMoreThan32SizesApart)
{
    addHeights(64, 96);
    EXPECT_EQ(texts().size(), 33);
    // From the 33rd size on, the answer is yes for a size that no label has. A yes thus means that
    // a texture may have lettering, while a no is certain.
    EXPECT_TRUE(LabelList_IsSize(8, 8));
}

TEST_F(LabelList, SaysHowNamesLook)
{
    // The first column is the kind of name, followed by the height of a capital; the fifth is the
    // width in thousandths and the last the colour of the outline's lower end.
    folder.write("texts/name-styles.tsv", "# kind\n2\t30\t50\t12\t900\tffffff\tc0c0c0\t203040\n"
                                          "0\t33\t20\t4\t1000\tffffff\tc0c0c0\t203040\n"
                                          "3\t20\t20\t4\t1000\tffffff\tc0c0c0\t203040\n");
    write();
    // Called for the reading alone, which has to come before the styles are asked for.
    LabelList_Get();
    const MenuTextLabel &stage = LabelList_NameStyle(kStageName), &song = LabelList_NameStyle(kSongName);
    EXPECT_EQ(stage.cap_height, 30);
    // The height of the row isn't in the file but belongs to the kind: 64 for stages and 32 for
    // songs. The song's capital of 33 doesn't fit, so its style stays at the built-in 16.
    EXPECT_EQ(stage.row_height, 64);
    EXPECT_EQ(stage.width_milli, 900);
    EXPECT_EQ(stage.outline_bottom, 0x203040);
    EXPECT_EQ(song.cap_height, 16) << "a capital of 33 pixels in a row of 32";
}

} // namespace
