// What a language pack holds: those files of an edition that differ from the other one's, by number.
#pragma once

#include "setup/install/editions.h"

// Completes an edition's data folder. What isn't in the pack is taken from the other edition's folder. Raises Stop.
void LanguageFiles_Install(const std::string &pack, const Edition &edition, const std::string &base,
                           const std::string &folder);
