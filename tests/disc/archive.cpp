#include "tests/disc/archive.h"

Bytes writeArchive(const std::vector<Bytes> &entries)
{
    Bytes file;
    file.put(static_cast<u32>(entries.size())).zeros((entries.size() + 1) * 4).align(16);
    for (std::size_t i = 0; i < entries.size(); i++)
        file.set(4 + 4 * i, file.size()).add(entries[i]).align(16);
    return file.set(4 + 4 * entries.size(), file.size());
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
    std::vector<Bytes> entries;
    for (const std::u16string_view text : texts)
        entries.push_back(writeText(text));
    return writeArchive(entries);
}
