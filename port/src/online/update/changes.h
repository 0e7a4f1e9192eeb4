// What an install changes in the program's folder. The list lies on the disk for as long as that takes, so whoever
// comes next can undo an install that was cut off: a program must not start with another version's files.
#pragma once

#include <string>
#include <vector>

struct FolderChange {
    std::string name; // below the program's folder; a new folder's ends with a slash
    std::string copy; // where the old file is kept, if there is one
};
using FolderChanges = std::vector<FolderChange>;

inline constexpr char kNewFile[] = ".new"; // stands behind the name of a file that is to take another's place

// An install begins. False when the list can't be written.
bool Changes_Begin(const FolderChanges &changes);

// It is complete. What it replaced is no longer needed, nor is the list.
bool Changes_Keep(const FolderChanges &changes);

// False when some old files couldn't be put back. Then the game has to be installed anew.
bool Changes_Undo(const FolderChanges &changes);
