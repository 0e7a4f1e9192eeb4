/*
 * Writes a short text header and then the picture row by row; if the file can't be opened, nothing
 * is written.
 */
#include "core/files/ppm.h"

#include <cstdio>
#include <cstring>
#include <filesystem>
#include <vector>

void Ppm_Write(const std::string &path, i32 width, i32 height, const u8 *pixels)
{
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
    std::FILE *file = std::fopen(path.c_str(), "wb");
    if (!file)
        return;
    std::fprintf(file, "P6\n%d %d\n255\n", width, height);
    std::vector<u8> row(static_cast<std::size_t>(width) * 3);
    for (i32 y = 0; y < height; y++) {
        // The fourth byte of each pixel is dropped: a row of 2 pixels reads 8 bytes and writes 6.
        for (i32 x = 0; x < width; x++, pixels += 4)
            std::memcpy(&row[static_cast<std::size_t>(x) * 3], pixels, 3);
        std::fwrite(row.data(), 1, row.size(), file);
    }
    std::fclose(file);
}
