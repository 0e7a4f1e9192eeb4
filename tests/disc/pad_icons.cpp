/*
 * Writes the pictures of controller buttons and the tables by which texts and prompts find them.
 * The tables refer to pictures by number, so the order in which writePadIcons adds them, the order
 * of kIcons and the values of PromptPicture must agree. Texts get from an entry to a sequence of
 * letters and a definition, and the definition names the picture. Prompts have definitions of
 * their own, all made by promptIcon.
 */
#include "tests/disc/pad_icons.h"

#include "core/real.h"
#include "hud/prompts/icons.h"
#include "sys/font/icon_tables.h"
#include "sys/font/tags.h"
#include "tests/disc/hud/drawing.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <string_view>

namespace {

constexpr u32 kCell = 32;
constexpr u32 kSequences = 0x00200000, kDefinitions = 0x00210000; // places on the console, all that counts is the order

struct Button {
    std::u16string_view sign;
    Colour colour;
};

struct Icon {
    std::u16string_view codes;
    Button button;
    u8 frames = 1;
};

constexpr Colour kWhite = {230, 230, 230}, kInk = {16, 24, 52}, kKey = {64, 74, 104}, kKeyLow = {26, 32, 54};

// As prompts count them.
constexpr Button kButtons[] = {
    {u"△", {90, 230, 170}}, {u"□", {240, 140, 220}}, {u"○", {255, 90, 90}}, {u"✕", {120, 160, 255}}};
constexpr Button kDirections[] = {{u"↑", kWhite}, {u"↓", kWhite}, {u"←", kWhite}, {u"→", kWhite}};

// The position in this list is the number of the picture, the sequence and the definition alike.
// Only X has two frames; the others show just the free button, though their pictures hold the
// pressed one, too.
constexpr Icon kIcons[] = {
    {u"X", kButtons[3], 2}, {u"O", kButtons[2]},    {u"T", kButtons[0]},
    {u"S", kButtons[1]},    {u"U", kDirections[0]}, {u"D", kDirections[1]},
    {u"L", kDirections[2]}, {u"R", kDirections[3]}, {u"LR", {u"↔", kWhite}},
};

constexpr u32 kFrames = 2; // that a picture has room for
constexpr u32 kDefinitionSize = sizeof(HudIconDef);

// The pictures behind those above. All but the signs have a button that is free and one that is pressed.
enum PromptPicture : u8 {
    // With nine icons before them, the buttons are pictures 9 to 12, the plus is 13, the cue 14
    // and the rows 15 to 18.
    kPromptButtons = std::size(kIcons),
    kPromptPlus = kPromptButtons + 4,
    kPromptCue,
    kPromptRows
};

void drawButton(HudDrawing *drawing, float x, const Button &button, bool isPressed)
{
    // The pressed button is smaller and lower by the same 1.5, so its lower edge stays at 30 and
    // only the top sinks.
    const float y = isPressed ? 17.5f : 16, radius = isPressed ? 12.5f : 14;
    drawing->disc(x, y, radius, kInk).disc(x, y, radius - 1.2f, isPressed ? kKeyLow : kKey);
    drawing->text(x, y + 6.5f, 18, button.sign, button.colour, button.colour, 0.5f);
}

// In the second frame the button is pressed.
Canvas drawIcon(const Button &button)
{
    HudDrawing drawing(kCell * kFrames, kCell);
    drawButton(&drawing, 16, button, false);
    drawButton(&drawing, 48, button, true);
    return drawing.finish();
}

Canvas drawSign(std::u16string_view sign)
{
    // Only the first cell is drawn on, so definitions of signs must have a single frame.
    return HudDrawing(kCell * kFrames, kCell).text(16, 25, 26, sign, kWhite, kInk).finish();
}

// A direction, then the button that goes with it.
Canvas drawPromptRow(const Button &direction)
{
    // The two cells serve as two frames: a definition with both alternates between direction and
    // button, and one with a single frame shows the direction only.
    HudDrawing drawing(kCell * kFrames, kCell);
    drawButton(&drawing, 16, direction, false);
    drawButton(&drawing, 48, kButtons[0], false);
    return drawing.finish();
}

HudIconDef promptIcon(i32 tex, u16 frames)
{
    constexpr i8 kTime = 5;
    HudIconDef icon{static_cast<u8>(tex), kCell, kCell - 1, 1, frames, {}};
    // Only the frames in use get a duration, the rest stay 0. frames must not exceed the room in
    // durations.
    std::fill_n(icon.durations, frames, kTime);
    return icon;
}

} // namespace

Bytes writePadIcons()
{
    TextureSet set;
    for (const Icon &icon : kIcons)
        set.addSmall(drawIcon(icon.button));
    // These look like the first icons but come in the order of kButtons, so that prompts can add a
    // button's index to kPromptButtons.
    for (const Button &button : kButtons)
        set.addSmall(drawIcon(button));
    set.addSmall(drawSign(u"+")).addSmall(drawSign(u"!"));
    for (const Button &direction : kDirections)
        set.addSmall(drawPromptRow(direction));
    return set.place().write();
}

// In the order of the tags' roles: a sequence, icons, a colour, one special glyph.
Bytes writeTagTable()
{
    Bytes table;
    // One row for each name in writeTagNames, in the same order.
    for (const u32 kind : {1, 1, 1, 0})
        table.u32s({0, 3, 0, kind});
    return table;
}

Bytes writeTagNames()
{
    constexpr std::size_t kNameSize = 8;
    Bytes names;
    for (const std::u16string_view name : {u"seq", u"pad", u"col", u"ub0"}) {
        // Each name fills eight UTF-16 units, with zeros behind its letters.
        for (std::size_t i = 0; i < kNameSize; i++)
            names.put(i < name.size() ? name[i] : u'\0');
    }
    return names;
}

Bytes writeColourKeyword()
{
    // Just the three letters in UTF-16, without a zero at the end.
    return Bytes().put(u'e').put(u'n').put(u'd');
}

// All types of controllers have the same buttons.
Bytes writeIconEntries()
{
    Bytes entries;
    for (i32 type = 0; type < kFontPadTypes; type++) {
        // Entry i points to sequence i and definition i, at a fixed distance from the start of
        // each table. writeIconSequences and writeIconDefinitions must therefore write records of
        // exactly these sizes.
        for (u32 i = 0; i < std::size(kIcons); i++)
            entries.u32s({static_cast<u32>(kSequences + i * sizeof(FontIconSeq)), kDefinitions + i * kDefinitionSize,
                          Real(0.75f).bits()});
        // Fills up the type's share, so that the next type starts where it is expected. There must
        // not be more icons than kFontIconsPerType.
        entries.zeros((kFontIconsPerType - std::size(kIcons)) * sizeof(FontIconEntry));
    }
    return entries;
}

Bytes writeIconSequences()
{
    Bytes sequences;
    for (const Icon &icon : kIcons) {
        // Four units for the letters, then their number: LR becomes L, R, 0, 0 and 2.
        for (std::size_t i = 0; i < 4; i++)
            sequences.put(i < icon.codes.size() ? icon.codes[i] : u'\0');
        sequences.put(static_cast<i32>(icon.codes.size()));
    }
    return sequences;
}

// Those of texts, then those that prompts know by their numbers: buttons for each layout, and rows of techniques.
Bytes writeIconDefinitions()
{
    // Each row has the numbers of one layout in the order of kButtons: in the first, the triangle
    // is 22, the square 21, the circle 20 and the cross 23.
    constexpr i32 kLayouts[][std::size(kButtons)] = {
        {22, 21, 20, 23}, {54, 55, 69, 70}, {37, 43, 41, 39}, {40, 44, 38, 42}};
    constexpr std::size_t kRows = 71;

    std::array<HudIconDef, kRows + std::size(kDirections)> icons{};
    for (std::size_t i = 0; i < std::size(kIcons); i++)
        icons[i] = {static_cast<u8>(i), kCell, kCell, 0, kIcons[i].frames, {4, 4}};
    for (std::size_t i = 0; i < std::size(kButtons); i++) {
        const HudIconDef icon = promptIcon(kPromptButtons + static_cast<i32>(i), kFrames);
        // Stands at its picture's number, 9 to 12, right behind the icons of texts, and again at
        // its number in each layout. Numbers that nothing fills stay zero.
        icons[icon.tex] = icon;
        for (const auto &layout : kLayouts)
            icons[static_cast<std::size_t>(layout[i])] = icon;
    }
    for (std::size_t i = 0; i < std::size(kDirections); i++)
        icons[kRows + i] = promptIcon(kPromptRows + static_cast<i32>(i), kFrames);
    return Bytes().put(icons);
}

Bytes writePromptButtons()
{
    Bytes icons;
    // The same four buttons four times over, each with its free and its pressed frame.
    for (i32 i = 0; i < 4 * 4; i++)
        icons.put(promptIcon(kPromptButtons + i % 4, kFrames));
    return icons;
}

Bytes writePromptSigns()
{
    Bytes icons;
    // With one frame the row pictures show their direction alone. The plus is the 17th icon,
    // behind four rounds of directions.
    for (i32 i = 0; i < 4 * 4; i++)
        icons.put(promptIcon(kPromptRows + i % 4, 1));
    return icons.put(promptIcon(kPromptPlus, 1));
}

Bytes writeCueIcons()
{
    Bytes icons;
    for (i32 i = 0; i < 4; i++)
        icons.put(promptIcon(kPromptCue, 1));
    return icons;
}
