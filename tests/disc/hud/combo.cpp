/*
 * Packs the pictures of the combo display: large gold digits, smaller orange ones, the two labels,
 * then the messages. The order of the calls is the order of the records.
 */
#include "tests/disc/hud/combo.h"

#include "tests/disc/hud/drawing.h"
#include "tests/disc/texture.h"

namespace {

constexpr Colour kInk = {16, 24, 52}, kWhite = {255, 255, 255}, kGold = {255, 208, 84}, kOrange = {255, 150, 70};

Canvas drawLabels()
{
    return HudDrawing(128, 64)
        .text(87, 25, 19, u"hits", kWhite, kInk)
        .text(28, 55, 13, u"damage", kWhite, kInk)
        .finish();
}

} // namespace

Bytes writeComboPictures()
{
    TextureSet set;
    set.addSmall(drawDigits(4, 30, kGold, kInk).finish());
    set.addSmall(drawDigits(4, 20, kOrange, kInk).finish());
    set.addSmall(drawLabels());
    // A new message belongs at the end, or those after it move.
    for (const std::u16string_view message : {u"Counter!", u"Full power!", u"Found you!", u"First hit!", u"In time!"})
        set.addSmall(HudDrawing(128, 32).text(64, 26, 20, message, kGold, kInk).finish());
    return set.place().write();
}
