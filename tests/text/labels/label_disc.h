// A disc of our own with all sheets of labels, and the catalogue that goes with it.
#pragma once

#include "tests/disc/lettering.h"
#include "tests/disc/texture.h"
#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <map>
#include <string>
#include <vector>

// An archive, or a texture file when it has textures.
struct DiscFile {
    std::map<i32, DiscFile> members;
    std::map<i32, Texture> textures;

    Bytes write() const;
};

class LabelDisc {
public:
    LabelDisc();

    // The file that a sheet's texture stands in.
    DiscFile &fileOf(const std::string &sheet);

    // The archives, as long as those of the real disc: of the USA release, or of a language of the European one.
    void write(const TestFolder &data, i32 bank = 0) const;

    CatalogLabels labels = neededLabels();
    std::map<i32, DiscFile> archives;
};

inline constexpr LetteringStyle kStageNames = {26, {244, 239, 137}, {210, 104, 75}, {44, 21, 27}};
inline constexpr LetteringStyle kPlainNames = {18, {203, 203, 203}, {203, 203, 203}, {70, 0, 89}};
inline constexpr LetteringStyle kLitNames = {18, {244, 239, 137}, {210, 104, 75}, {44, 21, 27}};

// Names below one another.
Texture writeNames(u32 width, u32 height, i32 rowHeight, const std::vector<std::string> &names,
                   const LetteringStyle &style);
