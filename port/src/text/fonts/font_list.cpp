/*
 * Turns the rows of the font list into entries and opens single fonts on request. Rows that break
 * a rule are dropped without a message, so positions in the list count only accepted rows. Font
 * files aren't looked at until font_open, which takes the roles from a font that fails but leaves
 * its entry, and so the positions of the others, in place.
 */
#include "text/fonts/font_list.h"

#include "core/fnv_hash.h"
#include "text/catalogues/table_file.h"
#include "text/menu_text.h"

#include <cstdio>

namespace {

constexpr u32 kLongestName = 255;

// The third column adds these up.
enum RoleNumber { kMenu = 1, kShared = 2, kBattle = 4 };

// No name may lead out of the folder, on any system.
bool isInsideFolder(std::string_view file)
{
    return !file.empty() && file.size() <= kLongestName && !file.starts_with('/') &&
           file.find_first_of("\\:") == file.npos && file != ".." && !file.starts_with("../") &&
           file.find("/../") == file.npos;
}

i32 fontId(std::string_view file)
{
    u32 hash = kFnv32Start;
    for (const char c : file)
        hash = FnvHash_Add32(hash, static_cast<u8>(c));
    hash &= INT32_MAX; // so that a setting can hold it
    // 0 stands for no font, so a hash of 0 becomes 1.
    return hash ? static_cast<i32>(hash) : 1;
}

bool readRoles(std::string_view column, u32 *roles)
{
    // In a column of blanks nothing is found, and npos + 1 wraps to 0, which leaves it empty.
    column = column.substr(0, column.find_last_not_of(" \r") + 1);
    return TableFile_ReadNumber(column, 10, roles) && *roles >= 1 && *roles <= (kMenu | kShared | kBattle);
}

void readFont(std::string_view line, std::vector<MenuFontEntry> *fonts)
{
    if (line.find('\t') == line.npos)
        return;
    const std::string_view file = TableFile_TakePiece(&line, '\t');
    // Asked between the two pieces, while the tab after the name is still in the line.
    const bool hasRoles = line.find('\t') != line.npos;
    const std::string_view name = TableFile_TakePiece(&line, '\t');
    // Without a third column a font serves menus and shared text but not battle. A 5 there would
    // mean menu and battle.
    u32 roles = kMenu | kShared;
    if (!isInsideFolder(file) || name.empty() || name.size() > kLongestName || (hasRoles && !readRoles(line, &roles)))
        return;
    MenuFontEntry &font = fonts->emplace_back(std::string(file), std::string(name), fontId(file));
    font.roles[kMenuFontRole] = roles & kMenu;
    font.roles[kSharedFontRole] = roles & kShared;
    font.roles[kBattleFontRole] = roles & kBattle;
}

} // namespace

void fonts_read(MenuFontList *list)
{
    list->fonts.clear();
    if (!list->folder.empty())
        TableFile_ForEachRow(list->folder + "/fonts.tsv", [=](std::string_view line) { readFont(line, &list->fonts); });
}

bool font_open(MenuFontEntry *font, const std::string &folder, MenuFace *face)
{
    const std::string path = folder + "/" + font->file;
    const char *reason = Face_Read(face, path.c_str());
    if (!reason)
        return true;
    std::fprintf(stderr, "klw: font \"%s\" (%s) is not used: %s. The setting is back on \"Original\".\n",
                 font->name.c_str(), path.c_str(), reason);
    // Without roles the font is no longer available, so it isn't opened and reported again.
    for (bool &role : font->roles)
        role = false;
    return false;
}
