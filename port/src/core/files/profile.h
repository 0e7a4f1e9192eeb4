// The game's data sets: the Spanish and the English edition of the disc, and a Portuguese translation of the English
// one. One is chosen at the start; the rest of the program learns of it through environment variables.
#pragma once

#include "platform/types.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

inline constexpr i32 kSpanish = 0;
inline constexpr i32 kEnglish = 1;
inline constexpr i32 kPortuguese = 2;

// Finds the data sets that are there, chooses one and sets KLW_DATA to its folder.
void Port_GameProfileInit();

i32 Port_GameProfileEnglish(); // the edition in use: kSpanish or kEnglish
i32 Port_GameProfileLanguage();
i32 Port_GameProfilePortuguese();
i32 Port_GameProfileAvailable(i32 language);

// Whether the player should be asked for a language at the start.
i32 Port_GameProfilePrompt();

// Takes the player's choice. Another language restarts the program, so the call returns only when it is refused (0, see
// the error), when nothing needs to change (1) and in tests (2).
i32 Port_GameProfileChoose(i32 language);
const char *Port_GameProfileError();

// What the language picker shows, for the code that draws it.
void Port_GameProfileMenuSet(i32 active, i32 choice, i32 alpha);
i32 Port_GameProfileMenuActive();
i32 Port_GameProfileMenuChoice();
i32 Port_GameProfileMenuAlpha();

// The Spanish edition's music in place of the English one's, when the player wants it. Returns 1 with the path.
i32 Port_GameProfileAnimeMusicPath(i32 partition, i32 index, char *path, i32 size);

// Starts a program that takes over from this one, with the environment that this one had before it chose a data set,
// and with these changes. Variables without a value are taken away.
using EnvironmentChanges = std::map<std::string, std::optional<std::string>>;
bool Port_HandOver(std::vector<std::string> command, const EnvironmentChanges &changes, const char *folder = nullptr);
bool Port_Restart(const EnvironmentChanges &changes); // to this program once more
