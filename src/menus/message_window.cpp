// The message window and the legend of the buttons.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "sys/files/archive.h"
#include "sys/flash/timeline.h"
#include "sys/font/font.h"
#include "sys/heap.h"

// Set from MsgWin_Init to MsgWin_Term. The other functions use it without a check, so they may
// only be called in between.
Ref<MsgWin> gMsgWin;
Ref<IconWin> gIconWin;

namespace {

constexpr const char *kTextClip = "mc_message_text";
constexpr i32 kMessagePreset = 5;

// Where the text stood when it was drawn last.
Real sMsgWinTextX = -1.0_r;

// Draws the window, in which `attach` puts its text into the text clip.
template <class Attach>
void drawWindow(Attach attach)
{
    FlashPlayer *player = &gMsgWin->player;
    const i32 part = Port_MenuFooter(gMsgWin->side);
    // The timeline moves first, so the text is attached to the clip as it stands in the frame
    // about to be drawn.
    Flash_Advance(player);
    const FlashClipRef clip = Clip_Find(player, nullptr, kTextClip);
    attach(player, &clip);
    Flash_Draw(player);
    // The queued letters must go out before Port_MenuPart changes the part, while the footer's
    // setting still holds.
    Font_FlushAll();
    if (part >= 0)
        Port_MenuPart(part);
}

void drawString(const char16_t *text, FlashDrawOver *callback)
{
    // This field holds a table or a string, and MsgWin_Draw only tests it for null. After a null
    // string it draws no lines until a text is set again.
    gMsgWin->text = text;
    drawWindow([=](FlashPlayer *player, const FlashClipRef *clip) {
        TextBox *box = &gMsgWin->box;
        TextBox_AttachString(player, clip, Port_MenuMessageX(), 0, text, box);
        // Without a text the callback is taken off, so nothing is drawn from the box's older data.
        Flash_ClipSetDrawOver(player, clip, text ? callback : nullptr, &box->draw);
    });
}

} // namespace

void MsgWin_Init(const void *resource, const TextTable *table, i32 side)
{
    gMsgWin = Heap_New<MsgWin>();
    MsgWin *window = gMsgWin;
    for (i32 i = 0; i < 2; i++)
        window->textures[i] = Archive_GetTexture(resource, 1, i);
    // The player gets the window's own texture array, which is why the loop fills it first.
    Flash_Create(&window->player, Archive_GetEntry(resource, 2), window->textures);
    Flash_Play(&window->player, 1);
    window->side = side;
    window->text = table;
    TextBox_Init(&window->box, table, kMessagePreset);
}

void MsgWin_Term()
{
    // The player lies inside the window's block, so it has to go before the block is freed.
    Flash_Destroy(&gMsgWin->player);
    Heap_Free(gMsgWin);
    gMsgWin = nullptr;
}

void MsgWin_Open()
{
    // A side other than 0 selects the right-hand labels. MsgWin_Close reads the side again, so
    // changing it in between makes the window leave on the other side.
    Flash_GotoLabel(&gMsgWin->player, gMsgWin->side ? "fl_r_in" : "fl_l_in", 1);
}

void MsgWin_Close()
{
    Flash_GotoLabel(&gMsgWin->player, gMsgWin->side ? "fl_r_out" : "fl_l_out", 1);
}

void MsgWin_Draw(i32 line)
{
    drawWindow([line](FlashPlayer *player, const FlashClipRef *clip) {
        // Without a text the window is still drawn, only empty.
        if (gMsgWin->text)
            TextBox_AttachLine(player, clip, Port_MenuMessageX(), 0, line, &gMsgWin->box);
    });
}

// Both places must change together: `text` decides whether a line is drawn, and the box's table is
// where the line is read.
void MsgWin_SetText(const TextTable *table)
{
    gMsgWin->text = table;
    gMsgWin->box.table = table;
}

void MsgWin_SetSide(i32 side)
{
    gMsgWin->side = side;
}

void MsgWin_SetBoxParam(i32 spacing, i32 lineSpacing)
{
    TextBox_SetSpacing(&gMsgWin->box, spacing, lineSpacing);
}

void MsgWin_PortSameTop()
{
    TextBox_SetLineOffsets(&gMsgWin->box, 20, 20, 10, 0, 0);
}

void MsgWin_PortDrawString(const char16_t *text)
{
    drawString(text, MsgWin_PortDrawClip);
}

void MsgWin_PortDrawStringHd(const char16_t *text)
{
    drawString(text, nullptr);
}

// Runs inside Flash_Draw, when the player reaches the text clip. It notes the position for
// MsgWin_PortLineRoom and then draws as usual.
void MsgWin_PortDrawClip(void *draw, FlashDrawState *clip)
{
    sMsgWinTextX = clip->matrix.tx;
    TextBox_DrawClip(draw, clip);
}

i32 MsgWin_PortLineRoom(i32 width)
{
    constexpr i32 kUsualMargin = 40;
    // Until MsgWin_PortDrawString has drawn something, the position is still -1 and a fixed margin
    // stands in.
    if (sMsgWinTextX < 0.0_r)
        return width - kUsualMargin;
    // For example, a width of 512 with the clip at 30 and the box at 10 leaves 472.
    return i32(Real(width) - (sMsgWinTextX + Real(gMsgWin->box.x)));
}

void IconWin_Init(const void *resource, const TexSet *icons)
{
    gIconWin = Heap_New<IconWin>();
    IconWin *window = gIconWin;
    // The third picture is left empty because texture 2 comes from the icon set. Texture 4 is
    // filled by IconWin_SetIcon, which needs `icons` to be set already.
    constexpr ScreenPicture kPictures[] = {{1, 1}, {1, 0}, {}, {1, 2}};
    Screen_BindPictures(resource, kPictures, 4, window->textures);
    window->icons = icons;
    window->textures[2] = TexSet_Get(icons, 0);
    IconWin_SetIcon(0);
    Flash_Create(&window->player, Archive_GetEntry(resource, 2), window->textures);
    Flash_Play(&window->player, 1);
}

void IconWin_Term()
{
    Flash_Destroy(&gIconWin->player);
    Heap_Free(gIconWin);
    gIconWin = nullptr;
}

void IconWin_Draw()
{
    // Each call moves the timeline on, so drawing twice in a frame would double its speed.
    Flash_Advance(&gIconWin->player);
    Flash_Draw(&gIconWin->player);
}

void IconWin_Open()
{
    Flash_GotoLabel(&gIconWin->player, "fl_in", 1);
}

void IconWin_Close()
{
    Flash_GotoLabel(&gIconWin->player, "fl_out", 1);
}

void IconWin_SetIcon(i32 icon)
{
    // Texture 0 of the set is the one in slot 2, so icons start at 1: icon 3 is texture 4. Without
    // a set the slot stays as it is.
    if (gIconWin->icons)
        gIconWin->textures[4] = TexSet_Get(gIconWin->icons, icon + 1);
}

// The port draws its own words.
void IconWin_PortHideWords()
{
    // A later IconWin_SetIcon fills slot 4 again if there is an icon set.
    gIconWin->textures[2] = gIconWin->textures[4] = nullptr;
}
