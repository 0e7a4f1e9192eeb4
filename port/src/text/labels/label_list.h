// The list of the lettering in the game's textures: "labels.tsv", which is made from the player's disc.
#pragma once

#include "text/labels/label.h"

#include <vector>

enum class LabelFile { kNone, kOld, kCurrent };

LabelFile LabelList_FileState();

// Read when it is first asked for. Empty without a usable list.
const std::vector<MenuTextLabel> &LabelList_Get();

// Whether textures of this size can have lettering, going by the list as far as it was read.
bool LabelList_IsSize(i32 width, i32 height);

// How the game letters names, without a text.
enum NameStyle { kSongName, kSelectedSongName, kStageName, kNameStyles };
const MenuTextLabel &LabelList_NameStyle(i32 style);
