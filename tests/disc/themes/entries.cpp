/*
 * Changes files from the inside: a callback is offered a file, and where it declines, the file is
 * opened as an archive or unpacked and what lies within is offered in turn, at any depth. New
 * contents travel back up, each layer being written or packed again on the way, while a file
 * without changes keeps its bytes. Two further functions list file numbers.
 */
#include "tests/disc/themes/entries.h"

#include "menus/roster.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"

#include <algorithm>

namespace {

std::optional<Bytes> changeFile(std::span<const u8> file, const EntryChange &change);

// The count, the places of the entries and that of the end; empty when this is no archive.
std::vector<u32> readPlaces(std::span<const u8> file)
{
    constexpr u32 kMost = 16384;
    std::vector<u32> words(file.size() / sizeof(u32));
    std::memcpy(words.data(), file.data(), words.size() * sizeof(u32));
    if (words.size() < 3 || words[0] == 0 || words[0] > kMost || words.size() < words[0] + 2)
        return {};
    words.resize(words[0] + 2);
    // Entries are cut out by these places, so they must not run backwards, pass the end of the
    // file or lie in the header: 2 entries make 4 words, so the first starts at 16 or later.
    const bool isSound = words[1] >= words.size() * sizeof(u32) && words.back() <= file.size() &&
                         std::is_sorted(words.begin() + 1, words.end());
    return isSound ? words : std::vector<u32>();
}

std::optional<Bytes> changeArchive(std::span<const u8> file, const EntryChange &change)
{
    const std::vector<u32> places = readPlaces(file);
    std::vector<Bytes> entries;
    bool isChanged = false;
    for (std::size_t i = 1; i + 1 < places.size(); i++) {
        const std::span<const u8> entry = file.subspan(places[i], places[i + 1] - places[i]);
        const std::optional<Bytes> other = changeFile(entry, change);
        isChanged |= other.has_value();
        entries.push_back(other ? *other : Bytes().add(entry.data(), entry.size()));
    }
    return isChanged ? std::optional(writeArchive(entries)) : std::nullopt;
}

std::optional<Bytes> changeFile(std::span<const u8> file, const EntryChange &change)
{
    // The callback goes first, so an entry that it replaces is not searched any deeper.
    if (std::optional<Bytes> other = change(file))
        return other;
    if (std::optional<Bytes> archive = changeArchive(file, change))
        return archive;
    const std::optional<Bytes> whole = unpack(file);
    const std::optional<Bytes> other = whole ? changeFile({whole->data(), whole->size()}, change) : std::nullopt;
    return other ? std::optional(packRuns(*other)) : std::nullopt;
}

} // namespace

void changeEntries(Bytes *file, const EntryChange &change)
{
    if (const std::optional<Bytes> other = changeFile({file->data(), file->size()}, change))
        *file = *other;
}

std::vector<i32> menuArchives()
{
    constexpr i32 kRanges[][2] = {{449, 462}, {464, 477}, {969, 973}};
    std::vector<i32> archives;
    for (const auto &[first, last] : kRanges) {
        for (i32 id = first; id <= last; id++)
            archives.push_back(id);
    }
    return archives;
}

std::vector<i32> fighterModels(OtherDisc &disc)
{
    constexpr i32 kFirstModel = 5650, kCharacters = 250;

    i32 end = kFirstModel;
    // The counts of all characters move the end on: if they add up to 300, it is 5650 + 600 =
    // 6250, which is itself left out.
    for (i32 character = 0; character < kCharacters; character++)
        end += 2 * (disc.record<ChrTblEntry>(4, 1) + character)->modelFiles();
    std::vector<i32> models;
    for (i32 id = kFirstModel; id < end; id++) {
        if (disc.file(id).size())
            models.push_back(id);
    }
    return models;
}
