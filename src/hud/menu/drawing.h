// How a battle's menu draws: sprites with the pictures of its set, most of them a quarter that is mirrored.
#pragma once

#include "platform/types.h"

// Pixels of the 512 x 448 screen, or texels. Right and bottom lie outside.
struct MenuBox {
    i32 left, top, right, bottom;
};

enum MenuPicture : i32 {
    kMenuLabels, // rows of lettering
    kMenuFrame,
    kMenuListFrame,
    kMenuTab,
    kMenuPageBar,
    kMenuScrollTrack,
    kMenuScrollThumb,
    kMenuPageIcons, // the first one for unknown pages
    kMenuPlainRow = 16,
    kMenuLitRow,
    kMenuMark = 19,
    kMenuStocks, // nine, by how many a skill costs
    kMenuKiBars = 29,
    kMenuPictures = 38,
    kMenuPagePalettes = 38, // of tabs and bar; one for each page
};

constexpr i32 kMenuRowHeight = 28;

// Nothing is drawn outside the GS's space, nor pictures that the set lacks.
void BtlMenu_PutSprite(u64 **cursor, const MenuBox &box, const MenuBox &texels, u32 colour, i32 picture);
void BtlMenu_PutPart(u64 **cursor, i32 x, i32 y, i32 width, i32 height, i32 picture); // upside down if negative
void BtlMenu_PutLabel(u64 **cursor, i32 centre, i32 top, i32 row);
void BtlText_PutScissor(u64 **cursor, const MenuBox &box);
