// The files that the menu text renderer reads, for tests: fonts, translations and the list of the lettering in
// textures.
#pragma once

#include "text/labels/label.h"

#include "tests/run/folder.h"
#include "tests/text/catalogues/catalogs.h"

#include <gtest/gtest.h>

#include <vector>

inline constexpr const char *kSansBold = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf";
inline constexpr const char *kSerifBold = "/usr/share/fonts/truetype/dejavu/DejaVuSerif-Bold.ttf";

// A row of lettering as wide as a texture of 256 x 64.
MenuTextLabel plainLabel(const std::string &text = "");

// Its line in the list.
std::string labelLine(const MenuTextLabel &label, const std::string &id);

// The pixels of a texture, with the console's alpha.
struct TestTexture {
    i32 width, height;
    std::vector<u32> pixels;

    TestTexture(i32 w, i32 h, u32 colour = 0x80402010);
    const u8 *bytes() const { return reinterpret_cast<const u8 *>(pixels.data()); }
    u64 hash() const;
    u64 sampledHash() const;
};

class MenuTextFiles : public testing::Test {
protected:
    MenuTextFiles();

    // A label of the list, in English and in the menu language.
    void add(const MenuTextLabel &label, const std::string &english, const std::string &translated = "");

    // Writes what was added. The renderer reads it when it is first asked for something.
    void write();

    TestFolder folder;
    std::string fonts = "sans.ttf\tSans\t7\nserif.ttf\tSerif\t7\n";
    std::string list = "# KLW menu text v13: hash width height\n";
    CatalogLabels english = neededLabels(), translated = english;
};
