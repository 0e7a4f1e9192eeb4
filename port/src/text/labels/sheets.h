// Where the menus' lettering stands on the disc: sheets of labels in the menu archives, each label in a row or a cell.
#pragma once

#include "text/archives/menu_texture.h"
#include "text/labels/styles.h"

#include <span>
#include <string>
#include <vector>

inline constexpr i32 kMeasured = -1;

// How large the lettering of a label is, where that can't be left to measuring.
struct LabelMetrics {
    i32 capHeight = kMeasured;
    i32 baseline = kMeasured;
    i32 margin = kMeasured;
    i32 artWidth = kMeasured;
    i32 left = 0; // where the label begins in its row
};

struct MlCell {
    i32 x, y, width, height;
};

// Cells of 32 rows side by side, and one that isn't as wide as the others.
struct MlCells {
    i32 count = 0, columns = 0, width = 0;
    MlCell last = {};
};

// In place of a texture's number: all textures of the file that are as wide as a strip, and the rows go on through
// them.
inline constexpr i32 kStrip = -1;
inline constexpr i32 kStripWidth = 512;

struct LabelSheet {
    const char *name; // the group of its labels in the translations
    i32 archive, member, inner;
    i32 texture;
    i32 width;
    bool centred;
    MlStyle style;

    struct Details {
        i32 rowHeight = 32;
        LabelMetrics metrics = {};
        std::span<const LabelMetrics> each = {}; // of each row or cell
        i32 background = 0;                      // 0: the most frequent colour
        MlCells cells = {};
        i32 palette = 0; // how many textures further its colours stand
        i32 outer = 0;   // the member in which the inner one lies, if any
    };
    Details details = {};
};

std::span<const LabelSheet> Label_Sheets();

struct MlCatalogEntry {
    const LabelSheet *sheet;
    std::vector<std::string> texts; // what the game's lettering shows, row by row
    std::vector<MlTexture> textures;
    LabelMetrics metrics;
};

// Finds all sheets in the job's archives. Returns 0, with the job's message set, when one isn't as it should be.
i32 ml_catalog(MlWork *work, std::vector<MlCatalogEntry> *entries);

// The textures of a file that are as wide as a strip, up to a number of them. Returns 0 at damage, with those before
// it.
i32 ml_strip(MlWork *work, MlView file, u32 most, std::vector<MlTexture> *textures);

// The pieces of a list of labels, which '|' separates.
std::vector<std::string> ml_labels(const char *list);
