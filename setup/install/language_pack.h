// The second language from a downloaded pack: only files that differ are in it, the others are the first language's.
#pragma once

#include <string>

// Its steps are "Language package" and "Self-test". A language that is there is left alone; a repair looks into all of
// its files first.
void install_language(const std::string &root, bool isEnglish, bool repairs);
