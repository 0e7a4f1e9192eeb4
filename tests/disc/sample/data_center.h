// Members of the data center's archive, and what they share with other screens about characters.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"

#include <map>

Bytes writeStoredCharacters();
Bytes writePasswordEntry();
Bytes writeReplayMenu();

// What the guide says, on all screens.
Bytes writeDataCenterTexts();

// The window that shows a character's password.
Bytes writePasswordWindow();

// All letters of passwords in cells of 32 x 40, capital and small ones, and beside them the signs of the keys for
// moving and deleting. 512 x 512.
Canvas drawPasswordLetters();

// The 34 places of a password in two lines, as clips that show cells of that sheet.
std::vector<MovieClip> passwordClips(i32 x, i32 y, i32 slot);

// The marks for what a character's items do for him: slots of a mark for more and one for less (64 x 64), of the
// values' names (128 x 256) and of the first of two signs for his class (64 x 64).
struct StatusSlots {
    i32 more, less, names, attribute;
};
MovieClip statusClip(i32 x, i32 y, const StatusSlots &slots, const MovieShift &outside);
Canvas drawStatusMark(bool more);
Canvas drawStatusNames();
Canvas drawAttribute(i32 attribute);

// The list of the stored characters and a page about one of them, which two screens have: clips, their bitmaps, and the
// pictures of the two sets that they take them from.
constexpr i32 kListPortrait = 7;
std::vector<MovieClip> storedListClips();
std::vector<MovieClip> characterClips();
std::vector<std::string> storedListNames();
std::vector<std::string> characterNames();
std::vector<MovieBitmap> characterBitmaps();
std::map<i32, Canvas> drawListPictures();      // slots 0 to 6
std::map<i32, Canvas> drawCharacterPictures(); // slots 8 to 11
