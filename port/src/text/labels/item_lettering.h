// Letters a text like the entries of the disc's main menu, with letters cut out of them and out of the stage names.
#pragma once

#include "text/archives/menu_work.h"
#include "text/lettering/name_lettering.h"
#include "text/picture.h"

#include <array>

struct DiscNames;

inline constexpr i32 kItemWidth = 512, kItemHeight = 32;

// The archives that have the letters, by their places in kMlFiles: 448 and 449.
inline constexpr i32 kItemArchives[] = {1, 2};

// Plain and highlighted, in RGBA. Both or none.
using MlItemPictures = std::array<std::unique_ptr<u8[], Free>, 2>;

// The entry that the port adds. Both functions need the two archives, and return 0 when a letter isn't to be
// had or the text is too long.
i32 ml_item_pics(MlWork *work, MlItemPictures *pictures);

// Any text in the style of the data that the game itself runs on.
i32 ItemLettering_Pictures(MlWork *work, const DiscNames &stages, const DiscNames &menu, const char *text,
                           MlItemPictures *pictures);

// The stage names' letters, which can take the place of missing ones, and those of the plain and highlighted entries.
enum ItemStyle { kStageLetters, kPlainLetters, kLitLetters };

// Takes the wide textures of a member, up to a number of them, as the sheets of a style. Returns their number.
i32 ml_cutter_sheets(MlWork *work, MlView archive, i32 member, NameLettering *cutter, i32 style, u32 most);

// Makes the picture of a style. Returns 0, and leaves no picture at all, when it can't.
i32 ItemLettering_Compose(const NameLettering &cutter, i32 style, const char *text, MlItemPictures *pictures);
