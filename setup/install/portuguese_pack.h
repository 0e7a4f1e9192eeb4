// The Brazilian Portuguese translation of the English edition.
#pragma once

#include <string>

void install_ptbr_pack(const std::string &root, const std::string &source);
