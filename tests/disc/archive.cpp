/*
 * Packs byte blocks into an archive and takes them out again, and writes UTF-16 texts as such
 * blocks. The archive starts with the count and one offset more than there are entries; the last
 * marks the end.
 */
#include "tests/disc/archive.h"

#include <string>

Bytes writeArchive(const std::vector<Bytes> &entries)
{
    Bytes file;
    file.put(static_cast<u32>(entries.size())).zeros((entries.size() + 1) * 4).align(16);
    for (std::size_t i = 0; i < entries.size(); i++)
        file.set(4 + 4 * i, file.size()).add(entries[i]).align(16);
    return file.set(4 + 4 * entries.size(), file.size());
}

std::vector<Bytes> readArchive(const Bytes &archive)
{
    const u32 *words = reinterpret_cast<const u32 *>(archive.data());
    std::vector<Bytes> entries(words[0]);
    // An entry's length is the distance to the next offset, so padding comes along: 5 bytes are
    // read back as 16.
    for (std::size_t i = 0; i < entries.size(); i++)
        entries[i].add(archive.data() + words[i + 1], words[i + 2] - words[i + 1]);
    return entries;
}

Bytes writeText(std::u16string_view text)
{
    Bytes bytes;
    for (const char16_t code : text)
        bytes.put(code);
    return bytes.put(u16{0});
}

Bytes writeTextTable(const std::vector<std::u16string_view> &texts)
{
    constexpr char16_t kMark = 0xFEFF;
    std::vector<Bytes> entries;
    for (const std::u16string_view text : texts) {
        // An empty text stays without a mark.
        const bool isMarked = text.empty() || text.front() == kMark;
        entries.push_back(writeText(isMarked ? std::u16string(text) : kMark + std::u16string(text)));
    }
    return writeArchive(entries);
}
