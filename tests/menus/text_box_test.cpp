/*
 * Hangs text boxes on a clip and checks the draw record they fill. The fixture plays an animation
 * with the clip "text" and writes a table with texts of one, two and six lines. TextBox_AttachLine
 * computes position, scale and colour into box.draw and sets the clip's drawOver hook. Calling
 * that hook is what puts a command into the font's queue, and draw does it without a frame of the
 * animation.
 */
#include "menus/text_box.h"

#include "sys/font/font.h"
#include "tests/disc/archive.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

namespace {

class TextBoxes : public WithClips {
protected:
    TextBoxes()
    {
        play({"text"});
        table = static_cast<const TextTable *>(load(writeTextTable({u"one", u"one\ntwo", u"1\n2\n3\n4\n5\n6"})));
        ref = find("text");
    }

    // As the animation would.
    void draw(TextBox *box)
    {
        FlashDrawState state = clip("text").draw;
        clip("text").drawOver.get()(clip("text").drawOverArgument, &state);
        // Makes sure that the hook belongs to this box and not to one attached earlier.
        EXPECT_EQ(clip("text").drawOverArgument.get(), &box->draw);
    }

    const TextTable *table;
    FlashClipRef ref;
};

TEST_F(TextBoxes, StandInTheClipsPlace)
{
    TextBox box;
    TextBox_Init(&box, table, 5);
    TextBox_AttachLine(&player, &ref, 3, 4, 1, &box);
    draw(&box);
    // The clip's 100 plus the offset of 3.
    EXPECT_EQ(box.draw.x, 103);
    EXPECT_EQ(box.draw.y, 50 + 4 + 20); // lower for two lines
    EXPECT_EQ(Font_GetCmdCount(), 1);   // waits for the screen

    TextBox_AttachLine(&player, &ref, 0, 0, 2, &box);
    EXPECT_EQ(box.draw.y, 0);
    // Line -1 takes the text away, and the hook goes with it.
    TextBox_AttachLine(&player, &ref, 0, 0, -1, &box);
    EXPECT_FALSE(clip("text").drawOver);
}

TEST_F(TextBoxes, AreSqueezedIntoTheirLimits)
{
    TextBox box;
    TextBox_Init(&box, table, 0);
    const i32 width = Font_GetWidth(u"one"), height = Font_GetHeight(u"one");
    // The limit is halved as a whole number: a width of 61 would give 30 / 61 and not exactly one
    // half, so the expected scale is computed the same way.
    TextBox_SetMaxWidth(&box, width / 2);
    TextBox_AttachLine(&player, &ref, 0, 0, 0, &box);
    EXPECT_EQ(box.draw.scaleX, Real(width / 2) / Real(width));
    EXPECT_EQ(box.draw.scaleY, 1.0_r);
    // Sets both limits anew. The full width fits again, which brings scaleX back to 1.
    TextBox_SetMaxSize(&box, width, height / 2);
    TextBox_AttachLine(&player, &ref, 0, 0, 0, &box);
    EXPECT_EQ(box.draw.scaleX, 1.0_r);
    EXPECT_EQ(box.draw.scaleY, Real(height / 2) / Real(height));
}

TEST_F(TextBoxes, FadeWithTheClip)
{
    TextBox box;
    TextBox_Init(&box, table, 3);
    TextBox_SetDeferred(&box, 1);
    Flash_ClipSetAlpha(&player, &ref, 0.5_r);
    TextBox_AttachLine(&player, &ref, 0, 0, 0, &box);
    EXPECT_EQ(box.draw.colour.b, 0); // yellow
    // Half alpha leaves 64 for the letters and half of that for their shadow.
    EXPECT_EQ(box.draw.colour.a, 64);
    EXPECT_EQ(box.draw.shadow.a, 32);
    EXPECT_EQ(box.draw.align, kFontRight);

    Flash_ClipSetAlpha(&player, &ref, 0.0_r);
    TextBox_AttachLine(&player, &ref, 0, 0, 0, &box);
    // The hook is still called with alpha 0, but must not queue anything.
    draw(&box);
    EXPECT_EQ(Font_GetCmdCount(), 0);
}

TEST_F(TextBoxes, AreCutAtTheirRectangle)
{
    TextBox box;
    TextBox_Init(&box, table, 0);
    // The arguments are left, right, top, bottom, while the record holds left, top, right, bottom:
    // 10, 500, 20, 400 becomes 10, 20, 500, 400.
    TextBox_SetRect(&box, 10, 500, 20, 400);
    TextBox_AttachLine(&player, &ref, 0, 0, 0, &box);
    const TextRect &clip = box.draw.clip;
    EXPECT_THAT((std::vector{clip.left, clip.top, clip.right, clip.bottom}), testing::ElementsAre(10, 20, 500, 400));
}

} // namespace
