/*
 * Draws the two-entry menu of an online tag battle over the game's picture, with decoded pictures
 * where they exist and plain rectangles where not. Port_TagMenuSet stores whether the menu is open
 * and which entry is lit, and the drawing reads the cursor from there and handles no input.
 * tag_menu_draw doesn't test the open flag itself, so that is left to the caller through
 * TagMenu_Open. Layout is in menu units, which a MenuCanvas made anew for each draw turns into
 * pixels.
 */
#include "ui/windows/tag_menu.h"

#include "core/environment.h"
#include "core/files/program_files.h"
#include "menus/screen_texts.h"
#include "ui/overlay.h"
#include "ui/overlay/pictures.h"
#include "ui/overlay/state.h"

#include <algorithm>
#include <cstdio>

namespace {

// Atomic, so that setting and drawing may happen on different threads. They are stored one after
// the other, not as a pair.
std::atomic<i32> sTagMenuOpen, sTagMenuCursor;

// The order must match kNames in loadArt, since the values index the loaded pictures. kPictures is
// their count and has to stay last.
enum MenuPicture : u32 { kPanel, kLitRow, kRow, kCross, kTriangle, kStart, kPictures };

struct MenuArt {
    ImTextureID pictures[kPictures];
};

MenuArt loadArt()
{
    constexpr const char *kNames[kPictures] = {"kit_window", "kit_sel",      "kit_bar",
                                               "btn_cross",  "btn_triangle", "btn_start"};
    MenuArt art;
    std::ranges::transform(kNames, art.pictures, [](const char *name) {
        i32 width, height;
        std::string path;
        const auto file = ProgramFile_Read(std::string("qvo/ui/") + name + ".png", &path);
        // A file that can't be read leaves an invalid id, which drawPicture reports so that its
        // caller can draw something else.
        return file ? Ui_DecodedPng(*file, &width, &height) : ImTextureID_Invalid;
    });
    return art;
}

struct Area {
    float x, y, width, height;
};

struct Shape {
    ImU32 colour;
    float rounding;
};

// Both sizes are in menu units; widest is the width beyond which drawCentred shrinks the text.
struct Label {
    float size, widest;
    ImU32 colour;
};

// All places and sizes are in units from the middle of the game's picture.
struct MenuCanvas {
    ImDrawList *list;
    ImFont *font;
    ImVec2 centre;
    float unit;

    // With the centre at (640, 360) and a unit of 2.5, the place (-125, -69) becomes (327.5,
    // 187.5).
    ImVec2 place(float x, float y) const { return {centre.x + x * unit, centre.y + y * unit}; }
};

MenuCanvas openCanvas()
{
    const GamePicture game = Overlay_GamePicture();
    ImFont *font = Ui_FontBold();
    // The smaller ratio makes 512 by 288 units fit: a picture of 1280 by 720 gives 2.5, one of
    // 1024 by 720 gives 2.
    return {ImGui::GetForegroundDrawList(),
            font ? font : ImGui::GetFont(),
            {game.x + game.width / 2, game.y + game.height / 2},
            std::min(game.width / 512, game.height / 288)};
}

// Returns false when the picture is missing.
bool drawPicture(const MenuCanvas &canvas, MenuPicture picture, const Area &area)
{
    // Loaded at the first draw and kept. A picture that was missing then is not looked for again.
    static const MenuArt art = loadArt();
    if (art.pictures[picture] == ImTextureID_Invalid)
        return false;
    canvas.list->AddImage(art.pictures[picture], canvas.place(area.x, area.y),
                          canvas.place(area.x + area.width, area.y + area.height));
    return true;
}

void drawPlate(const MenuCanvas &canvas, MenuPicture picture, const Area &area, const Shape &otherwise)
{
    if (!drawPicture(canvas, picture, area))
        canvas.list->AddRectFilled(canvas.place(area.x, area.y),
                                   canvas.place(area.x + area.width, area.y + area.height), otherwise.colour,
                                   otherwise.rounding * canvas.unit);
}

void drawText(const MenuCanvas &canvas, ImVec2 at, float size, ImU32 colour, const char *text)
{
    constexpr ImU32 kShadow = IM_COL32(3, 14, 25, 240);
    // The shadow lies one unit right and down, and goes first so that the text covers it.
    Ui_Text(canvas.list, canvas.font, size, {at.x + canvas.unit, at.y + canvas.unit}, kShadow, text);
    Ui_Text(canvas.list, canvas.font, size, at, colour, text);
}

void drawCentred(const MenuCanvas &canvas, float y, const Label &label, const char *english)
{
    const char *text = PortOnline_Text(english);
    const float width = Ui_TextSize(canvas.font, label.size * canvas.unit, text).x;
    // Shrinks a long translation to fit. At a unit of 2, size 14 is 28 pixels; a text 550 wide
    // where 220 units allow 440 is scaled by 0.8 to 22.4. The floor of 1 avoids dividing by zero
    // for an empty text.
    const float size = label.size * canvas.unit * std::min(1.0F, label.widest * canvas.unit / std::max(width, 1.0F));
    const ImVec2 extent = Ui_TextSize(canvas.font, size, text), middle = canvas.place(0, y);
    drawText(canvas, {middle.x - extent.x / 2, middle.y - extent.y / 2}, size, label.colour, text);
}

void drawRow(const MenuCanvas &canvas, i32 row, const char *english)
{
    const bool isLit = row == sTagMenuCursor;
    // Row 0 starts at -14 and row 1 at 15, which leaves 4 units between rows 25 high.
    const float top = -14 + 29 * static_cast<float>(row), height = 25;
    drawPlate(canvas, isLit ? kLitRow : kRow, {-110, top, 220, height},
              {isLit ? IM_COL32(251, 201, 42, 255) : IM_COL32(83, 130, 159, 255), 12});
    drawCentred(canvas, top + height / 2,
                {13, 195, isLit ? IM_COL32(255, 242, 187, 255) : IM_COL32(242, 241, 255, 255)}, english);
}

// The buttons and what they do, in a line.
void drawButtons(const MenuCanvas &canvas)
{
    constexpr float kLine = 58, kIcon = 16, kGap = 3, kSize = 9;
    constexpr ImU32 kColour = IM_COL32(215, 235, 239, 255);
    const char *confirm = PortOnline_Text("Confirm"), *back = PortOnline_Text("Back");
    const auto widthOf = [&](const char *text) {
        return Ui_TextSize(canvas.font, kSize * canvas.unit, text).x / canvas.unit;
    };
    // Starts half the estimated width left of the middle: texts of 30 and 20 units give -64. The
    // helpers below each move x on, so the order of their calls is the order on screen.
    float x = -(30 + 48 + widthOf(confirm) + widthOf(back)) / 2;
    const auto icon = [&](MenuPicture picture) {
        drawPicture(canvas, picture, {x, kLine - kIcon / 2, kIcon, kIcon});
        x += kIcon + kGap;
    };
    const auto text = [&](const char *line) {
        drawText(canvas, canvas.place(x, kLine - 5), kSize * canvas.unit, kColour, line);
        x += widthOf(line) + 12;
    };
    icon(kCross);
    text(confirm);
    icon(kTriangle);
    icon(kStart);
    text(back);
}

bool isTested()
{
    return Port_GetTestEnv("KLX_TAG_PAUSE_TEST");
}

void reportCursor()
{
    // Starts at -1, which no cursor equals, so the first draw is reported and later ones just when
    // the cursor moved.
    static i32 reported = -1;
    const i32 cursor = sTagMenuCursor;
    if (cursor != reported && isTested())
        std::fprintf(stderr, "tag pause audit: overlay=1 legacy=0 cursor=%d\n", cursor);
    reported = cursor;
}

} // namespace

void Port_TagMenuSet(i32 isOpen, i32 entry)
{
    // An entry other than 1 becomes 0, so the cursor always names one of the two rows.
    const i32 open = isOpen != 0, cursor = entry == 1;
    const bool isNew = sTagMenuOpen.exchange(open) != open;
    // The exchange must stand left of the ||. Behind isNew it would be skipped whenever the menu
    // opens or closes, and the new cursor would be lost.
    if ((sTagMenuCursor.exchange(cursor) != cursor || isNew) && isTested())
        std::fprintf(stderr, "tag pause: open=%d cursor=%d\n", open, cursor);
}

bool TagMenu_Open()
{
    return sTagMenuOpen;
}

void tag_menu_draw()
{
    const MenuCanvas canvas = openCanvas();
    const GamePicture game = Overlay_GamePicture();
    canvas.list->AddRectFilled({game.x, game.y}, {game.right(), game.bottom()}, IM_COL32(0, 6, 14, 115));

    constexpr Area kWindow = {-125, -69, 250, 145};
    // Not drawPlate, because the replacement for the window also needs a border.
    if (!drawPicture(canvas, kPanel, kWindow)) {
        const ImVec2 from = canvas.place(kWindow.x, kWindow.y);
        const ImVec2 to = canvas.place(kWindow.x + kWindow.width, kWindow.y + kWindow.height);
        canvas.list->AddRectFilled(from, to, IM_COL32(17, 67, 73, 255), 8 * canvas.unit);
        canvas.list->AddRect(from, to, IM_COL32(142, 176, 180, 255), 8 * canvas.unit);
    }
    drawCentred(canvas, -48, {14, 220, IM_COL32(224, 248, 255, 255)}, "ZUV URAV ONLINE");
    drawCentred(canvas, -30, {8.8F, 218, IM_COL32(182, 218, 223, 255)}, "The match continues while this menu is open.");
    drawRow(canvas, 0, "Continue");
    drawRow(canvas, 1, "Leave Room");
    drawButtons(canvas);
    reportCursor();
}
