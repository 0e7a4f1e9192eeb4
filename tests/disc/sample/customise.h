// Members of the archive about items: its menu, the shop and the equipment; and what they share.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"

#include <map>

Bytes writeEvoMenu();
Bytes writeShop();
Bytes writeEquipment();

// A picture in a member: the entry and the record where it lies, and the slot of the animation that shows it.
struct SlotPicture {
    i32 slot, entry, record;
    Canvas picture;
};
using SlotPictures = std::vector<SlotPicture>;

std::vector<MovieBitmap> listBitmaps(const SlotPictures &pictures);

// Writes the entries that the pictures lie in. The other records show nothing.
void putPictures(std::vector<Bytes> *entries, const SlotPictures &pictures);

// A list of items with its tabs, as two screens have it, by the slots of its pictures.
struct ItemListSlots {
    i32 plates, kinds, costs, fresh;
    i32 tab, litTab, tabIcons, litTabIcons, tabWords;
    i32 arrows, track, knob;
};

// Where it stands, and where it waits.
struct ItemListPlace {
    i32 x, width;
    i32 tabsY;
    i32 rowsY, rowHeight; // of the rows that scroll
    i32 barLength;
    MovieShift outside;
};

MovieClip itemRowClip(i32 number, i32 y, const ItemListPlace &place, const ItemListSlots &slots);
std::vector<MovieClip> tabClips(const ItemListPlace &place, const ItemListSlots &slots);
std::vector<std::string> tabNames();

// 256 x 64, and words for 256 x 128.
Canvas drawTabIcons();
Canvas drawTabWords();
Canvas drawNewSign();
Canvas drawCoin(); // 64 x 64
