// The pictures of the sample's menus: for their writers, and for tests that look for them on the screen.
//
// They are drawn three times as tall as they are shown, in square dots, and then made smaller: the console's dots are
// wider than tall.
#pragma once

#include "tests/disc/canvas.h"

#include <string_view>

Canvas menuArt(u32 width, u32 height);
Canvas finishArt(const Canvas &art);

constexpr i32 kLogoPictures = 6;
Canvas drawLogo(i32 number);
Canvas drawLegalNotice();
Canvas drawTitleBackground();
Canvas drawMenuBackground();

// A soft sky of clouds, which closes at its sides.
Canvas drawClouds(u32 seed);

// The names of the main menu's entries, by their numbers.
constexpr i32 kMenuNames = 12;
extern const std::u16string_view kMenuName[kMenuNames];

// Where the word of the main menu's first plate stands, and how far the next one is below it.
constexpr i32 kMenuWordLeft = 74, kMenuWordTop = 23, kMenuRow = 50;

// The name of the game, 512 x 128, and where it comes to rest.
Canvas drawTitleName();
constexpr i32 kTitleNameTop = 90;

// A word on a plate, 512 x 32, plain or lit: at the left, or around a middle.
Canvas drawPlateWord(std::u16string_view word, bool lit, i32 middle = 0);

// Words below one another.
Canvas drawPlateWords(const std::u16string_view *words, i32 count, bool lit, i32 middle = 0);

// What lies under a word: plain, lit or just pressed. The last one is lit and dark, for what the game writes.
constexpr i32 kPlatePlain = 0, kPlateLit = 1, kPlatePressed = 2, kPlateLitDark = 3;
Canvas drawPlate(u32 width, u32 height, i32 look);

// A window for texts, in the middle of a picture of 512 x 128.
Canvas drawTextPanel();

// Signs on round buttons, in cells of 64 x 64: four in a row, two rows.
struct MenuSign {
    std::u16string_view sign;
    Colour colour;
};
Canvas drawMenuSigns(const std::vector<MenuSign> &signs);

// A window that fills its picture.
Canvas drawWindow(u32 width, u32 height);
