#include "tests/disc/pad_icons.h"

#include "core/real.h"
#include "sys/font/icon_tables.h"
#include "sys/font/tags.h"
#include "tests/disc/texture.h"

#include <iterator>
#include <string_view>

namespace {

constexpr u32 kCell = 32;
constexpr u32 kSequences = 0x00200000, kDefinitions = 0x00210000; // places on the console, all that counts is the order

struct Icon {
    std::u16string_view codes;
    std::u16string_view face;
    Colour colour;
    u8 frames = 1;
};

constexpr Colour kWhite = {230, 230, 230};
constexpr Icon kIcons[] = {
    {u"X", u"x", {90, 140, 255}, 2},
    {u"O", u"o", {255, 90, 90}},
    {u"T", u"^", {90, 230, 170}},
    {u"S", u"=", {240, 140, 220}},
    {u"U", u"u", kWhite},
    {u"D", u"d", kWhite},
    {u"L", u"<", kWhite},
    {u"R", u">", kWhite},
    {u"LR", u"<>", kWhite},
};

constexpr u32 kFrames = 2; // that a definition and a picture have room for
constexpr u32 kDefinitionSize = 6 + kFrames;

// In the second frame the button is pressed.
Canvas drawIcon(const Icon &icon)
{
    Canvas canvas(kCell * kFrames, kCell);
    for (u32 frame = 0; frame < kFrames; frame++) {
        const float size = frame ? 11 : 14, x = static_cast<float>(frame) * kCell + kCell / 2;
        canvas.disc(x, kCell / 2, size, {40, 44, 60});
        canvas.text(x - Canvas::textWidth(size, icon.face, true) / 2, kCell / 2 + size / 3, size, icon.face,
                    icon.colour, true);
    }
    return canvas;
}

} // namespace

Bytes writePadIcons()
{
    TextureSet set;
    i32 image = 0, clut = 0;
    for (const Icon &icon : kIcons) {
        Texture texture = writeSmallTexture(drawIcon(icon));
        texture.record.imagePlace = image;
        texture.record.clutPlace = clut;
        image += static_cast<i32>(texture.record.imageAdvance);
        clut += static_cast<i32>(texture.record.clutAdvance);
        set.add(texture);
    }
    return set.write();
}

// In the order of the tags' roles: a sequence, icons, a colour, one special glyph.
Bytes writeTagTable()
{
    Bytes table;
    for (const u32 kind : {1, 1, 1, 0})
        table.u32s({0, 3, 0, kind});
    return table;
}

Bytes writeTagNames()
{
    constexpr std::size_t kNameSize = 8;
    Bytes names;
    for (const std::u16string_view name : {u"seq", u"pad", u"col", u"ub0"}) {
        for (std::size_t i = 0; i < kNameSize; i++)
            names.put(i < name.size() ? name[i] : u'\0');
    }
    return names;
}

Bytes writeColourKeyword()
{
    return Bytes().put(u'e').put(u'n').put(u'd');
}

// All types of controllers have the same buttons.
Bytes writeIconEntries()
{
    Bytes entries;
    for (i32 type = 0; type < kFontPadTypes; type++) {
        for (u32 i = 0; i < std::size(kIcons); i++)
            entries.u32s({static_cast<u32>(kSequences + i * sizeof(FontIconSeq)), kDefinitions + i * kDefinitionSize,
                          Real(0.75f).bits()});
        entries.zeros((kFontIconsPerType - std::size(kIcons)) * sizeof(FontIconEntry));
    }
    return entries;
}

Bytes writeIconSequences()
{
    Bytes sequences;
    for (const Icon &icon : kIcons) {
        for (std::size_t i = 0; i < 4; i++)
            sequences.put(i < icon.codes.size() ? icon.codes[i] : u'\0');
        sequences.put(static_cast<i32>(icon.codes.size()));
    }
    return sequences;
}

Bytes writeIconDefinitions()
{
    Bytes definitions;
    for (int i = 0; const Icon &icon : kIcons)
        definitions.u8s({i++, kCell, kCell, 0, icon.frames, 0, 4, 4});
    return definitions;
}
