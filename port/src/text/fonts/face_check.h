// What a TrueType font must fulfil before anything else reads it.
#pragma once

#include "text/fonts/face.h"

#include <optional>

struct FaceTable {
    u32 offset, length;
};

// Only in a font whose list of tables was checked.
std::optional<FaceTable> face_table(const u8 *font, const char *tag);

// Checks the font in face->data, which has `size` bytes without the zeros, and fills in what it says about itself.
// Returns null or a reason.
const char *Face_Check(MenuFace *face, u32 size);
