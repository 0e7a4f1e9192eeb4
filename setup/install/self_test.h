// Proves an installation: the game plays its demo fight on it.
#pragma once

#include "setup/install/editions.h"

void step_test(const std::string &root, const std::string &dataFolder);

// Plays it, and marks the data as installed. Data that were and fail now are no longer. Raises Stop, with this text
// when there can't be a mark.
void Finish_Data(const std::string &root, const std::string &dataFolder, const Edition &edition, const char *notMarked);
