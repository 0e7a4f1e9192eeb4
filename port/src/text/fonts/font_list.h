// The fonts that are installed beside the program, listed in "fonts.tsv": file, name, and what the font may be used
// for.
#pragma once

#include "text/fonts/face.h"

#include <string>
#include <vector>

inline constexpr i32 kFontRoles = 3;

struct MenuFontEntry {
    std::string file; // in the fonts' folder
    std::string name;
    i32 id; // of the file's name, never 0
    bool roles[kFontRoles];

    bool serves(u32 role) const { return role < kFontRoles && roles[role]; }
    bool usable() const { return roles[0] || roles[1] || roles[2]; }
};

struct MenuFontList {
    std::string folder;
    std::vector<MenuFontEntry> fonts;
};

// Replaces the list by that of its folder, which may have none.
void fonts_read(MenuFontList *list);

// Takes the place of what the face held. A font that can't be used is reported and loses its roles.
bool font_open(MenuFontEntry *font, const std::string &folder, MenuFace *face);
