/*
 * Draws the battle menu as GS sprites, with its texts queued in the font system and flushed after
 * them. draw() finds the deepest open level, uploads the picture set and shows either the bare
 * frame, while the level changes its size, or the frame with its contents. Frames and tabs are put
 * together from mirrored copies of one picture. Which player's texts and skill list appear depends
 * on gBtlMenu->pad, which the port's entry points set to 0 for the time of their call.
 */
#include "hud/menu/drawing.h"

#include "hud/menu/battle_menu.h"
#include "hud/menu/text_list.h"
#include "hud/menu/texts.h"
#include "main/progress.h"
#include "sys/dma.h"
#include "sys/font/draw.h"
#include "sys/font/font.h"
#include "sys/font/tags.h"
#include "sys/gfx/frame.h"
#include "sys/gfx/registers.h"
#include "sys/gfx/texture_set.h"

#include <cstdlib>

namespace {

// Where the set lies in GS memory. draw() uploads to these places and textureOf() points at them,
// so both must use the same values.
constexpr i32 kImageBase = 0x2A40, kClutBase = 0x2A00;

// Null for a picture that the set lacks; whoever draws checks this before textureOf(), which reads
// the record at once.
const TexRecord *find(i32 picture)
{
    return TexSet_Get(gBtlMenu->textures, picture);
}

u64 textureOf(i32 picture, i32 palette)
{
    // A missing palette falls back to the picture's own colours.
    const TexRecord *texture = find(picture), *colours = find(palette) ? find(palette) : texture;
    return texture->tex0 | Tex_Places(kImageBase + texture->imagePlace, kClutBase + colours->clutPlace);
}

u64 corner(i32 x, i32 y)
{
    constexpr u64 kNearest = 0xFFFFFFF0;
    // The GS counts in sixteenths of a pixel, so x = 10 lies 160 units right of kScreenX. All
    // corners share one depth, which leaves it to the order of drawing what covers what.
    return kNearest << 32 | Gif_Xyz2(static_cast<u32>(kScreenX + x * 16), static_cast<u32>(kScreenY + y * 16));
}

u64 texel(i32 u, i32 v)
{
    // Sixteenths here too: texel 25 is written as 400.
    return Gif_Uv(static_cast<u32>(u * 16), static_cast<u32>(v * 16));
}

void putTexture(u64 **cursor, u32 colour, i32 picture, i32 palette)
{
    // The four values below must keep the order of the registers named in the tag. The caller puts
    // the tag with the corners straight after.
    Gif_PutListTag(cursor, false, 1, {kGsPrim, kGsNop, kGsTex0_1, kGsRgbaq});
    u64 *out = *cursor;
    *out++ = kGfxBlendSprite;
    *out++ = 0;
    *out++ = textureOf(picture, palette);
    *out++ = Gif_Rgbaq(colour);
    *cursor = out;
}

// The picture is the upper left quarter.
void putFrame(u64 **cursor, const MenuBox &box, i32 picture, i32 palette)
{
    if (!find(picture))
        return;
    // Both halves must be equally wide to mirror, so an odd size loses a pixel: 101 wide gives
    // halves of 50 and a right edge at left + 100.
    const i32 halfWidth = (box.right - box.left) / 2, halfHeight = (box.bottom - box.top) / 2;
    const i32 right = box.left + 2 * halfWidth, bottom = box.top + 2 * halfHeight;
    putTexture(cursor, kGfxPlain, picture, palette);
    Gif_PutListTag(cursor, true, 4, {kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    u64 *out = *cursor;
    // Bit 0 of i picks the right side and bit 1 the bottom. Each sprite runs from its outer
    // corner, at texel (0, 0), to the middle of the box. For i = 3 it runs left and up, which
    // turns the picture both ways. Texels match pixels one to one, so a larger box shows more of
    // the picture instead of stretching it.
    for (i32 i = 0; i < 4; i++) {
        *out++ = texel(0, 0);
        *out++ = corner(i & 1 ? right : box.left, i & 2 ? bottom : box.top);
        *out++ = texel(halfWidth, halfHeight);
        *out++ = corner(box.left + halfWidth, box.top + halfHeight);
    }
    *cursor = out;
}

// The picture is twice as wide as each of its halves on the screen.
void putTab(u64 **cursor, i32 x, i32 y, i32 page)
{
    constexpr i32 kWidth = 50, kTop = 6, kBottom = 25;

    if (!find(kMenuTab))
        return;
    // Tabs stand side by side: with x = 100, page 2 spans 220 to 270.
    const i32 left = x + kWidth * page + 20, height = kBottom - kTop;
    putTexture(cursor, kGfxPlain, kMenuTab, kMenuPagePalettes + page);
    Gif_PutListTag(cursor, true, 2, {kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    u64 *out = *cursor;
    // One half runs from the left edge and the other from the right edge; they meet in the middle,
    // 25 pixels in.
    for (const i32 outside : {left, left + kWidth}) {
        *out++ = texel(0, 0);
        *out++ = corner(outside, y + kTop);
        *out++ = texel(kWidth, height);
        *out++ = corner(left + kWidth / 2, y + kBottom);
    }
    *cursor = out;
}

MenuBox centred(i32 width, i32 height)
{
    // A width of 200 on the 512 wide screen gives 156 to 356.
    const i32 left = (kScreenWidth - width) >> 1, top = (kScreenHeight - height) >> 1;
    return {left, top, left + width, top + height};
}

void drawResizing(u64 **cursor, const BtlMenuDef *level)
{
    constexpr i32 kThinnest = 4;

    i32 width(level->width), height(level->height);
    // A side that is still thin is held at 4 once the other has reached 4, so 2 x 30 is drawn as 4
    // x 30. When both are below 4 they stay as they are.
    if (width <= kThinnest && height >= kThinnest)
        width = kThinnest;
    if (height <= kThinnest && width >= kThinnest)
        height = kThinnest;
    const i32 frame = BtlMenu_IsSkillList(level) ? kMenuListFrame : kMenuFrame;
    putFrame(cursor, centred(width, height), frame, frame);
}

void drawSkillList(u64 **cursor, const BtlMenuDef *level, const MenuBox &box)
{
    // Pad 1 has the second list; pad 0 and pad -1 read the first.
    const BtlSkillListState &list = gBtlMenu->lists[gBtlMenu->pad == 1];
    const i32 top = box.top, left = box.left + level->borderX, right = box.right - level->borderX;
    // The description's box goes first, as the list's box reaches 5 pixels down over its upper
    // edge.
    putFrame(cursor, {box.left, top + 268, box.right, box.bottom}, kMenuListFrame, kMenuListFrame);
    putFrame(cursor, {box.left, top, box.right, top + 273}, kMenuListFrame, kMenuListFrame);
    for (i32 page = list.pageCount - 1; page >= 0; page--)
        putTab(cursor, box.left, top, page);
    // The bar covers the lower ends of the tabs, which reach down to top + 25. The current page's
    // tab is then drawn again over the bar, so that it seems to join it.
    putFrame(cursor, {box.left + 4, top + 20, box.right - 3, top + 57}, kMenuPageBar, kMenuPagePalettes + list.page);
    if (list.pageCount)
        putTab(cursor, box.left, top, list.page);
    BtlText_DrawList(cursor, {left, top + 62, right, top + 258});
    BtlText_DrawDescription(cursor, {left, top + 283, right, box.bottom - level->borderY});
    BtlText_DrawScrollBar(cursor, right, top + 62, top + 256);
}

void drawControls(u64 **cursor, i32 left, i32 right, i32 top)
{
    constexpr i32 kHeading = 4;

    BtlMenu_PutLabel(cursor, left + (right - left) / 2, top - 2, kHeading);
    Font_PushStyle();
    Font_SetShadowMode(2);
    Font_SetSpacing(1, 4);
    Font_SetScale(1.0_r);
    Font_SetColorRGBA(255, 255, 255, 128);
    Font_SetShadowColorRGBA(0, 16, 16, 64);
    // Lesson 0 stands in when there is no progress.
    Font_PrintAt(left + 16, top + 42, BtlMenu_GetControlsText(0, gProgress ? gProgress->lesson : 0));
    Font_PopStyle();
}

bool isTitle(i32 text)
{
    return text == kTextCongratulations || text == kTextOnlineTitle || text == kTextTagResult;
}

void drawItems(u64 **cursor, const BtlMenuDef *level, i32 centre, i32 top)
{
    constexpr i32 kBelowTitle = 42, kScreenMiddle = kScreenWidth / 2;

    // The first item's result tells whether the level has a heading. In the range from
    // kTextTraining up to, but without, kTextTrainingPage the rows begin at the top; otherwise
    // they begin 42 pixels lower.
    const i32 firstResult = level->count > 0 ? level->items->result : 0;
    const bool hasTitle = firstResult < kTextTraining || firstResult >= kTextTrainingPage;
    // Centres a line in its row: glyphs 20 high start 4 pixels down in the 28.
    const i32 firstRow = top + (kMenuRowHeight - Font_GetGlyphHeight()) / 2;
    Font_PushStyle();
    Font_PushCursor();
    Font_SetHome(kScreenMiddle, hasTitle ? top + kBelowTitle : firstRow);
    Font_Home();
    Font_SetScale(level->scale);
    // Glyph and gap add up to kMenuRowHeight, the same height that BtlMenu_GetHeight counts for a
    // row.
    Font_SetSpacing(0, kMenuRowHeight - Font_GetGlyphHeight());
    Font_SetAlign(kFontCentre);
    Font_SetShadowMode(2);
    Font_SetShadowColorRGBA(0, 0, 0, 64);
    Font_SetShadowOffset(1, 2);
    for (i32 i = 0; i < level->count; i++) {
        const i32 text = level->items[i].texts[gBtlMenu->pad == 1];
        if (text < 0) {
            // Text -1 is row 0 of the lettering, -3 is row 2. Neither these nor titles move the
            // font's cursor on, so the other items follow each other without gaps.
            BtlMenu_PutLabel(cursor, centre, top - 2, -text - 1);
        } else if (isTitle(text)) {
            Font_SetColorRGBA(255, 176, 64, 128);
            Font_PrintAt(kScreenMiddle, firstRow, BtlMenu_GetItemText(text));
        } else {
            if (i == level->cursor)
                Font_SetColorRGBA(244, 255, 63, 128);
            else
                Font_SetColorRGBA(137, 195, 229, 128);
            Font_Print(BtlMenu_GetItemText(text));
            Font_NewLine();
        }
    }
    Font_PopCursor();
    Font_PopStyle();
    FontIcon_ResetAnim();
}

void drawOpen(u64 **cursor, const BtlMenuDef *level)
{
    // Measured anew in each frame, so the box follows texts that change while it is open.
    const MenuBox box = centred(BtlMenu_GetWidth(level), BtlMenu_GetHeight(level));
    if (BtlMenu_IsSkillList(level)) {
        drawSkillList(cursor, level, box);
        return;
    }
    putFrame(cursor, box, kMenuFrame, kMenuFrame);
    const i32 top = box.top + level->borderY;
    if (BtlMenu_IsControls(level))
        drawControls(cursor, box.left + level->borderX, box.right - level->borderX, top);
    else
        drawItems(cursor, level, (box.left + box.right) / 2, top);
}

void draw(const BtlMenuDef *level)
{
    // Taken before any text is queued, so that the flush at the end begins with this menu's texts
    // and puts them over the sprites.
    const i32 firstText = Font_GetCmdCount();
    // Levels above the deepest open one aren't drawn at all.
    while (const BtlMenuDef *sub = BtlMenu_GetOpenSub(level))
        level = sub;
    TexFile_UploadAll(gBtlMenu->textures, kImageBase, kClutBase);
    u64 *out = Dma_BeginDirect();
    Gfx_PutDefaultEnv(&out);
    Gif_PutRegisters(&out, true, {{kGsTest_1, 0}, {kGsZbuf_1, kGfxKeepDepth}});
    if (level->state == BtlMenuDef::kOpen)
        drawOpen(&out, level);
    else
        drawResizing(&out, level);
    Dma_EndDirect(out);
    Font_Flush(firstText);
}

} // namespace

void BtlMenu_PutSprite(u64 **cursor, const MenuBox &box, const MenuBox &texels, u32 colour, i32 picture)
{
    // `texels` is separate from `box`, so a caller can turn or stretch the picture.
    if (!find(picture) || !Font_IsInGsRange(box.left, box.top, box.right, box.bottom))
        return;
    Gif_PutListTag(cursor, true, 1, {kGsPrim, kGsNop, kGsTex0_1, kGsRgbaq, kGsUv, kGsXyz2, kGsUv, kGsXyz2});
    u64 *out = *cursor;
    *out++ = kGfxBlendSprite;
    *out++ = 0;
    *out++ = textureOf(picture, picture);
    *out++ = Gif_Rgbaq(colour);
    *out++ = texel(texels.left, texels.top);
    *out++ = corner(box.left, box.top);
    *out++ = texel(texels.right, texels.bottom);
    *out++ = corner(box.right, box.bottom);
    *cursor = out;
}

void BtlMenu_PutPart(u64 **cursor, i32 x, i32 y, i32 width, i32 height, i32 picture)
{
    // A height of -20 at y = 100 gives a box from 100 to 80 with texels from 0 to 20, hence upside
    // down.
    BtlMenu_PutSprite(cursor, {x, y, x + width, y + height}, {0, 0, width, std::abs(height)}, kGfxPlain, picture);
}

void BtlMenu_PutLabel(u64 **cursor, i32 centre, i32 top, i32 row)
{
    constexpr i32 kWidth = 256, kHeight = 32;
    const i32 left = centre - kWidth / 2;
    // Row 4 takes the texels from 128 to 160.
    BtlMenu_PutSprite(cursor, {left, top, left + kWidth, top + kHeight},
                      {0, row * kHeight, kWidth, (row + 1) * kHeight}, kGfxPlain, kMenuLabels);
}

void BtlText_PutScissor(u64 **cursor, const MenuBox &box)
{
    // The GS keeps a scissor until another is set, so what is drawn later is cut as well unless
    // the caller puts a new one.
    const u64 scissor = Gfx_Scissor(box.left, box.top, box.right - box.left + 1, box.bottom - box.top + 1);
    Gif_PutRegisters(cursor, true, {{kGsScissor_1, scissor}});
}

void BtlMenu_DrawAll()
{
    // gBtlMenu itself must exist here. While an item's call hides the menu, isActive is 0 and
    // nothing is drawn.
    if (gBtlMenu->isActive && gBtlMenu->top)
        draw(gBtlMenu->top);
}

i32 BtlMenu_PortLive()
{
    return gPortBtlMenuLive && gBtlMenu;
}

// The port's menus have their texts in the place of the first pad's.
template <class Call>
static void withFirstPad(Call call)
{
    if (!BtlMenu_PortLive())
        return;
    // The battle's own menu may be in use with the other pad, so its number has to come back after
    // the call.
    const i32 pad = gBtlMenu->pad;
    gBtlMenu->pad = 0;
    call();
    gBtlMenu->pad = pad;
}

void BtlMenu_PortSize(const BtlMenuDef *level, i32 *width, i32 *height)
{
    *width = *height = 0;
    // Both sizes stay 0 when the menu's work isn't live.
    withFirstPad([=] {
        *width = BtlMenu_GetWidth(level);
        *height = BtlMenu_GetHeight(level);
    });
}

void BtlMenu_PortDrawMenu(const BtlMenuDef *level)
{
    withFirstPad([=] { draw(level); });
}
