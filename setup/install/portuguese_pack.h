// The Brazilian Portuguese translation of the English edition.
#pragma once

#include <string>

inline constexpr char kPortugueseDownload[] = "qvo/setup/cache/portuguese-w93rev2.klxlang";

void install_ptbr_pack(const std::string &root, const std::string &source);
