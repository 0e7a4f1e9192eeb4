// The player's two game programs, from which the game's tables are filled, and the file that says which bytes go where.
#pragma once

#include "platform/types.h"

#include <string>
#include <string_view>

struct GamePrograms {
    static constexpr u32 kFirstAddress = 0x00100000; // where the console loads the boot program
    static constexpr u32 kImageSize = 0x1FF180;

    std::string image; // the boot program as it lies in the console's memory
    std::string menu;  // the menu program's file

    // Makes the image from the boot program's file; of another file it is empty. Returns false when the table of the
    // program's sections is damaged, with what could be read of it.
    bool setBootProgram(const std::string &file);

    // What is wrong, or null, with the path of the file that it is about.
    const char *load(const char *dataFolder, std::string *path);
};

// The file begins with this head, followed by the rows.
struct DataTableHead {
    char magic[4];
    u32 rows;
    u64 hash; // of the bytes that the rows select, in their order
};

struct PortDataTableRow {
    static constexpr u32 kImage = 0;
    static constexpr u32 kMenu = 1;

    u32 destination;
    u32 source;
    u32 offset;
    u32 length;
};

inline constexpr char kDataTableMagic[4] = {'K', 'L', 'W', 'D'};

// Sets the bytes that a row selects. Returns false when it reaches outside its program.
bool DataTable_Select(const GamePrograms &programs, const PortDataTableRow &row, std::string_view *bytes);
