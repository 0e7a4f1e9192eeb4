/*
 * Builds a language pack in memory: a head, one index entry for each file, then the zlib streams
 * in the same order. The index's size follows from the number of files, so offsets are known
 * before it is complete.
 */
#include "tests/setup/language_pack_file.h"

#include <zlib.h>

namespace {

// Gives the value's bytes as they lie in memory, so the argument's type decides the width in the
// pack.
template <class T>
std::string number(T value)
{
    return {reinterpret_cast<const char *>(&value), sizeof(value)};
}

std::string compressed(const std::string &content)
{
    // Room for the worst case; compress replaces it with the size that it really used.
    uLongf size = compressBound(content.size());
    std::string stream(size, '\0');
    compress(reinterpret_cast<Bytef *>(stream.data()), &size, reinterpret_cast<const Bytef *>(content.data()),
             content.size());
    return stream.substr(0, size);
}

} // namespace

std::string makeLanguagePack(std::string_view magic, u64 editionFiles, const std::vector<PackedFile> &files)
{
    constexpr u32 kVersion = 1;
    constexpr u64 kHeadSize = 24, kEntrySize = 24;
    std::string index =
        std::string(magic) + number(kVersion) + number(static_cast<u32>(files.size())) + number(editionFiles);
    std::string streams;
    for (const auto &[file, content] : files) {
        const std::string stream = compressed(content);
        const u32 size = static_cast<u32>(content.size());
        // With two files the index ends at 24 + 2 * 24 = 72: the first stream starts there and, if
        // it has 13 bytes, the second at 85. The checksum is that of the content before
        // compression.
        index += number(file) + number(kHeadSize + kEntrySize * files.size() + streams.size()) +
                 number(static_cast<u32>(stream.size())) + number(size) +
                 number(static_cast<u32>(crc32(0, reinterpret_cast<const Bytef *>(content.data()), size)));
        streams += stream;
    }
    return index + streams;
}
