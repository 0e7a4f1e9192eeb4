// The tables that speech is translated with: text files beside the program, which players can correct and add to.
//
//     76813002d9c586bf<tab>Menú principal     the hash of "Main Menu", and its translation
//     ~Sr.<tab>Señor                          a word as voices should read it, here also with its dot
//     # a comment
#pragma once

#include <string>

// The language is a code such as "es"; English needs no tables. To be called once, before any thread asks.
void Translations_Load(const std::string &folder, const char *language);
