// Where the translation catalogues lie: in the player's folder, which gets copies of those that come with the program.
#pragma once

#include "platform/types.h"

#include <string>

struct MenuLanguageOption;

enum class CatalogKind { kLabels, kUi, kPort };

// The player's folder, unless another one is asked for.
std::string Catalog_UsualFolder();

// The folder that comes with the program; empty when there is none.
std::string Catalog_ShippedFolder();

// A catalogue's path in the player's folder.
std::string Catalog_Path(const std::string &folder, CatalogKind kind, const std::string &locale);

// Whether a text is the code of a language that catalogues can be for: "es", "pt-BR".
bool Catalog_IsLocale(const std::string &locale);

// Puts catalogues from older places and new ones of the program where they belong. False when folders can't be made.
bool Catalog_PrepareFolder(const std::string &folder);

// Lists the languages that there is any catalogue for, in the order in which they are offered.
i32 Catalog_ListLanguages(const std::string &folder, MenuLanguageOption *options, i32 capacity);
