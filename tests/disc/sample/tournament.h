// The tournaments' screens: a menu and the choice of the entrants, and a bracket for each tournament.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"

#include <string>
#include <utility>
#include <vector>

constexpr i32 kTournaments = 5;
extern const std::u16string_view kTournamentNames[kTournaments];

// Members of the menu's archive.
Bytes writeTourMenu();
Bytes writeTourEntry();

Bytes writeTourPrizes();

// What the guides say on the entry select and on the brackets. All tournaments have the same words.
constexpr i32 kTournamentLines = 246;
Bytes writeTourTalk();

// A text table with these lines, marked as the game's texts are. The others stay empty.
Bytes writeTourLines(i32 count, const std::vector<std::pair<i32, std::u16string_view>> &lines);

// A sign on a coloured disc.
Canvas drawTourSign(std::u16string_view sign, Colour colour, u32 size);

// The numbers of the players, "1P" to "8P", and "COM", in cells.
Canvas drawPlayerNumbers(u32 width, u32 height, i32 columns, i32 cellWidth, i32 cellHeight);

// A guide beside the message window, where his pictures lie in the slots that the game fills: the face, the mouth, and
// the eyes when they blink.
Bytes writeTourGuide(bool hasEyes);
Bytes writeTourGuideMovie(bool hasEyes, i32 top);

constexpr bool hasBlinkingGuide(i32 tournament)
{
    return tournament != 0 && tournament != 3;
}

// For movies that last a while: the signal comes after so many frames more.
std::vector<std::pair<std::string, std::string>> signalAfter(i32 frames, const std::string &name,
                                                             const std::string &value);

// Clips that stand at their places at first: a label's `in` takes them away, its `out` brings them back.
MovieClip leavingClip(MovieClip clip, const MovieShift &away);
