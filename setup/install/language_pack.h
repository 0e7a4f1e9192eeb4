// The second language from a downloaded pack: only files that differ are in it, the others are the first language's.
#pragma once

#include <string>

// Announces its steps "Language package" and "Self-test".
void install_language(const std::string &root, bool isEnglish);
