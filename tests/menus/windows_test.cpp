/*
 * Checks the window that announces a gain and the window for messages, both on archives written in
 * memory. Their Init functions take the textures, clips and texts from there by position.
 * GetWin_Setup only chooses the look, and drawing then shows or hides the clips and hangs texts on
 * them. The tests therefore draw first and then look at a clip's visible flag or its drawOver
 * hook.
 */
#include "menus/windows.h"

#include "gs/placement/placement.h"
#include "menus/roster.h"
#include "sys/dma.h"
#include "sys/font/font.h"
#include "tests/disc/archive.h"
#include "tests/disc/texture.h"
#include "tests/menus/clips_fixture.h"

#include <gmock/gmock.h>

#include <string>

namespace {

using testing::ElementsAre;

// Five empty textures, since the tests look at clips and texts and not at pictures.
Bytes pictures()
{
    return TextureSet().addEmpty().addEmpty().addEmpty().addEmpty().addEmpty().write();
}

class GetWindow : public WithClips {
protected:
    GetWindow()
    {
        const Bytes animation = writeClips({"title_get", "mc_icon_get_1_loop", "mc_icon_get_2_loop", "mc_text_base_1",
                                            "mc_dammy_text_1", "mc_text_base_2", "mc_dammy_text_2", "mc_pay_num_0",
                                            "mc_pay_num_1", "mc_pay_num_2", "mc_pay_num_3", "mc_pay_num_4"});
        const Bytes texts = writeTextTable(std::vector<std::u16string_view>(100, u"text"));
        Bytes items;
        // One item each of the kinds 0 to 2, so an item's number equals its kind. Below, the
        // window of kind 2 therefore looks like 3, 4 and 5 for the items 0, 1 and 2.
        for (u8 kind = 0; kind < 3; kind++) {
            ItemTblEntry item{};
            item.kind = kind;
            items.put(item);
        }
        // The order of the entries is what GetWin_Init relies on, so the same texts and clips
        // stand in several places.
        GetWin_Init(load(writeArchive({pictures(), pictures(), pictures(), pictures(), animation, animation, texts,
                                       texts, texts, items, texts})),
                    1);
    }

    void draw()
    {
        Dma_ResetBuffers();
        GetWin_Draw();
    }

    bool isShown(const char *name)
    {
        // The name has to be one of the clips written above, as the result of the search is used
        // unchecked.
        return FlashClipList_FindByName(gGetWin->player.clips, name)->state & FlashClip::kVisible;
    }
    bool hasText(const char *name) { return FlashClipList_FindByName(gGetWin->player.clips, name)->drawOver.address(); }
};

TEST_F(GetWindow, HasALookForEachKind)
{
    // The column line2 is compared with gGetWin->value, and -1 in line1 means no first text. For
    // kind 8 the second number is the value plus 8: 20 gives 28 and 48 gives 56.
    const struct {
        i32 kind, value;
        i32 shown, line1, line2, box2, sound;
    } cases[] = {
        {0, -3, 0, 3, 3, 1, 7},  {1, 4, 1, -1, 60, 3, 7},  {2, 0, 3, -1, 0, 2, 6},
        {2, 1, 4, -1, 1, 2, 6},  {2, 2, 5, -1, 2, 2, 6},   {7, 5, 7, -1, 5, 3, 7},
        {8, 20, 8, 4, 28, 4, 8}, {8, 48, 8, 48, 56, 4, 8}, {9, 1, 9, -1, 92, 4, 8},
    };
    for (const auto &c : cases) {
        GetWin_Setup(c.kind, c.value);
        EXPECT_THAT((std::vector{gGetWin->kind, gGetWin->line1, gGetWin->value, gGetWin->box2, gGetWin->sound}),
                    ElementsAre(c.shown, c.line1, c.line2, c.box2, c.sound))
            << c.kind << " " << c.value;
        draw();
        EXPECT_EQ(isShown("mc_icon_get_2_loop"), c.kind == 8);
        EXPECT_EQ(hasText("mc_dammy_text_1"), c.line1 >= 0);
        EXPECT_EQ(isShown("mc_text_base_2"), c.kind != 8);
    }
}

TEST_F(GetWindow, MoneyIsShownInDigits)
{
    // Leaves a text on the second line, which the window for money then has to take away.
    GetWin_Setup(7, 1);
    draw();
    GetWin_Setup(6, 1500);
    draw();
    std::string digits;
    // Goes from the highest place down, so the string reads like the number: 1500 needs four
    // places and the fifth stays hidden.
    for (i32 i = 4; i >= 0; i--)
        digits += isShown(("mc_pay_num_" + std::to_string(i)).c_str()) ? '#' : '.';
    EXPECT_EQ(digits, ".####");
    EXPECT_FALSE(hasText("mc_dammy_text_2")); // of the kind before
}

class MessageWindow : public WithClips {
protected:
    MessageWindow()
    {
        const Bytes table = writeTextTable({u"first", u"second"});
        MsgWin_Init(load(writeArchive({pictures(), writeClips({"mc_message_text"})})),
                    static_cast<const TextTable *>(load(table)), 1);
    }

    std::u16string text()
    {
        const FlashClip *clip = FlashClipList_FindByName(gMsgWin->player.clips, "mc_message_text");
        // The box keeps its last text after it was taken off the clip, so the hook decides whether
        // anything is shown.
        return clip->drawOver ? gMsgWin->box.draw.text.get() : u"";
    }
};

TEST_F(MessageWindow, ShowsALineOrAString)
{
    MsgWin_Draw(1);
    // A line from the table begins with its byte order mark, while a string of the caller's own
    // comes back as it was given.
    EXPECT_EQ(text(), u"\uFEFFsecond");
    EXPECT_EQ(Font_GetCmdCount(), 0);
    // Depends on what was drawn last: of 400 a line of the table leaves 360, an own string 299.
    EXPECT_EQ(MsgWin_PortLineRoom(400), 360);
    MsgWin_PortDrawString(u"own");
    EXPECT_EQ(text(), u"own");
    EXPECT_EQ(MsgWin_PortLineRoom(400), 299); // beside the clip
    MsgWin_Draw(0);
    EXPECT_EQ(text(), u"\uFEFFfirst");
    MsgWin_Draw(-1);
    EXPECT_EQ(text(), u"");
}

TEST_F(MessageWindow, StandsInTheFooterOfAMenu)
{
    // Static, because a lambda that captures nothing is needed for the hook's plain function
    // pointer, and it can still reach this.
    static i32 sPart;
    MsgWin_Draw(0);
    const FlashClipRef clip = {0, 0};
    // The hook runs in the middle of MsgWin_Draw and notes which part of the menu is current at
    // that moment.
    Flash_ClipSetPreDraw(
        &gMsgWin->player, &clip, [](void *) { sPart = Port_MenuPartNow(); }, nullptr);
    Port_MenuPage(kPageMainMenu);
    const i32 before = Port_MenuPartNow();
    for (const i32 side : {0, 1}) {
        MsgWin_SetSide(side);
        MsgWin_Draw(0);
        // Sides 0 and 1 are drawn as the parts 11 and 12. Afterwards the part from before is
        // current again, so later drawing isn't placed in the footer.
        EXPECT_EQ(sPart, 11 + side);
        EXPECT_EQ(Port_MenuPartNow(), before);
    }
}

} // namespace
