// What is installed. The game's folder holds one edition's data in "gamedata/", the other one's in a folder within;
// marks tell which. The window asks these questions, too.
#pragma once

#include "setup/install/editions.h"

// Whether there is a game to play at all, in any language.
bool Native_Installed(const std::string &root);
bool Native_SpanishInstalled(const std::string &root);
bool Native_EnglishInstalled(const std::string &root);

// Whether the edition is complete and its programs are right.
bool installed_language(const std::string &root, bool isEnglish);

// Whether "gamedata/" itself holds the English edition.
bool base_english(const std::string &root);

// Where an edition lies that isn't the one in "gamedata/" itself.
std::string Installed_LanguageFolder(const std::string &root, bool isEnglish);

// Where an edition lies, or belongs once there is another one.
std::string Installed_DataFolder(const std::string &root, bool isEnglish);

// These return false when the mark can't be written.
bool Installed_MarkLanguage(const std::string &folder, bool isEnglish);
bool Installed_Mark(const std::string &folder, const Edition &edition); // last, when all is verified
void Unmark_Installed(const std::string &folder);
bool Is_Marked(const std::string &folder);

// Below the game's folder; the Portuguese pack leaves it.
inline constexpr char kPortugueseMark[] = "qvo/setup/PTBR_v1.2.native-installed";
