// Pictures as binary PPM files, which need no library.
#pragma once

#include "platform/types.h"

#include <string>

// From pixels of four bytes, R, G and B first. Makes the file's folder when it is missing.
void Ppm_Write(const std::string &path, i32 width, i32 height, const u8 *pixels);
