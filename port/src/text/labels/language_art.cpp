// The European disc lets its player choose a language on a screen of its own. The port's language picker has its
// pictures.
#include "core/files/host_files.h"
#include "platform/file.h"
#include "text/archives/menu_texture.h"
#include "text/archives/menu_work.h"
#include "text/labels/menu_labels.h"
#include "text/picture.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace {

constexpr i64 kLongestFile = 1 << 20;

struct LanguageArt {
    i32 number;
    i32 texture;
    i32 width, height;
    u64 hash; // of the pixels; 0: not known
};
// The hashes here are all 0, so isExpected goes by the size alone for these pictures.
constexpr LanguageArt kMlLanguageArt[] = {{512, 1, 256, 512, 0}, {513, 6, 32, 32, 0}, {514, 5, 32, 32, 0}};

std::string archivePath()
{
    return std::string(Port_FileRoot()) + "/zuq3eu0/00001.bin";
}

bool isExpected(const MlTexture &texture, const LanguageArt &art)
{
    return texture.width == art.width && texture.height == art.height && (!art.hash || texture.hash == art.hash);
}

} // namespace

i32 MenuLabels_LanguageArtAvailable()
{
    return File_Exists(archivePath().c_str());
}

// Returns 1 with a new buffer that the caller then holds, or 0 with the three outputs untouched:
// they are written only after the last step that can fail.
i32 MenuLabels_LanguageArtPixels(i32 number, u8 **pixels, i32 *width, i32 *height)
try {
    const auto art = std::ranges::find(kMlLanguageArt, number, &LanguageArt::number);
    if (art == std::end(kMlLanguageArt))
        return 0;
    const auto file = File_ReadWhole(archivePath().c_str(), kLongestFile);
    if (!file)
        return 0;
    const auto archive = MenuArchive_Unpack({reinterpret_cast<const u8 *>(file->data()), file->size()});
    if (!archive)
        return 0;
    MlWork work;
    MlTexture texture;
    // The view is built over the unpacked archive, which therefore has to live until the pixels
    // are copied.
    const MlView member = ml_part({archive->data(), archive->size()}, 1);
    if (ml_texture_palette(&work, member, art->texture, art->texture, &texture) != 1 || !isExpected(texture, *art))
        return 0;
    // Four bytes a pixel: the picture of 256 by 512 takes 524,288 bytes. The factors are widened
    // first, so the product is computed in std::size_t.
    const std::size_t size = 4 * static_cast<std::size_t>(texture.width) * static_cast<std::size_t>(texture.height);
    *pixels = Picture_NewPixels<u8>(size);
    std::memcpy(*pixels, texture.pixels, size);
    *width = texture.width;
    *height = texture.height;
    return 1;
} catch (const std::bad_alloc &) {
    // Running out of memory looks to the caller like any other missing picture.
    return 0;
}
