// What the icons and the tags share.
#pragma once

#include "platform/types.h"

constexpr i32 kFontPadTypes = 4;
constexpr i32 kFontIconsPerType = 64;

// A tag names at most so many codes; the rest is text.
constexpr i32 kFontIconCodes = 31;

// The pictures begin so many blocks behind the palettes.
constexpr i32 kFontIconImages = 64;

extern i32 gFontIconPadType;

void FontTag_Init();
