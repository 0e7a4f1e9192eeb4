// The texts of a disc, found in its menu archives.
#pragma once

#include "platform/types.h"

#include <string>
#include <vector>

struct TextLine {
    std::string id; // the archive, the members on the way and the number in the last one: "zuq3us1/00448/12/0"
    std::u16string text;
    i32 tableSize; // texts that stand side by side with it

    bool operator==(const TextLine &other) const = default;
};

// The discs whose texts can be read. The European one has five copies, and its texts get the ids of the American one.
enum class TextDisc { kAmerican, kEnglish, kSpanish, kGerman, kFrench, kItalian };

// Returns false when one of the archives is missing or empty. What was found in the others is there nevertheless.
bool Text_Collect(const std::string &dataRoot, TextDisc disc, std::vector<TextLine> *lines);
