// Proves an installation: the game plays its demo fight on it.
#pragma once

#include <string>

void step_test(const std::string &root, const std::string &dataFolder);
