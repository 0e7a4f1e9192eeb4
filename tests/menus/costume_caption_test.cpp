/*
 * Attaches costume captions to a clip and reads back, through the clip's draw-over argument, the
 * name that a caption holds. Names come from a text table in UTF-16 and are kept in UTF-8.
 * Captions belong to text boxes, and once sixteen are in use a new box gets the oldest.
 */
#include "menus/costume_caption.h"

#include "menus/text_box.h"
#include "tests/disc/archive.h"
#include "tests/menus/clips_fixture.h"

#include <string>

namespace {

class CostumeCaptions : public WithClips {
protected:
    CostumeCaptions() { play({"caption"}); }

    const CostumeCaption *attach(TextBox *box, const char16_t *name)
    {
        const FlashClipRef ref = find("caption");
        KlxCostume_AttachCaption(&player, &ref, 1, 4, name, box);
        return static_cast<const CostumeCaption *>(clip("caption").drawOverArgument.get());
    }
};

TEST_F(CostumeCaptions, KeepTheNameOfTheTable)
{
    TextBox box;
    const std::u16string longName(200, u'é');
    const auto *table = static_cast<const TextTable *>(load(writeTextTable({u"\uFEFFGi \u9053\u7740", longName})));
    TextBox_Init(&box, table, 0);
    EXPECT_STREQ(attach(&box, TextTable_GetLine(table, 0))->name, "Gi 道着");
    // The 200 letters would need 400 bytes; 118 bytes are 59 whole letters of two bytes.
    EXPECT_EQ(std::string(attach(&box, TextTable_GetLine(table, 1))->name).size(), 118u);
    EXPECT_STREQ(attach(&box, u"elsewhere")->name, "");
}

TEST_F(CostumeCaptions, TheOldestMakesRoom)
{
    static TextBox boxes[17];
    const CostumeCaption *first = attach(&boxes[0], nullptr), *second = attach(&boxes[1], nullptr);
    for (i32 i = 2; i < 16; i++)
        attach(&boxes[i], nullptr);
    // Attaching box 0 again renews its caption, so the second is now the oldest and goes to the
    // seventeenth box.
    EXPECT_EQ(attach(&boxes[0], nullptr), first);
    EXPECT_EQ(attach(&boxes[16], nullptr), second);
}

} // namespace
