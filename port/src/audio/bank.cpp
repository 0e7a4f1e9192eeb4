/*
 * Takes a sound bank apart without copying its parts: they are views into the bytes that the
 * caller holds. bank_file loads a whole file, and bank_parts tells its three parts apart by the
 * chunks found in them. Bank_Effect then follows an effect number through the Sesq chunk and the
 * Setb chunk to an entry of the Vagi chunk, which gives offset, rate and loop flag. A read past
 * the end of a part gives nothing, and each step hands that on as an empty result.
 */
#include "audio/bank.h"

#include "core/files/host_files.h"
#include "platform/file.h"
#include "sys/files/file.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr u32 kParts = 3;
constexpr std::size_t kSmallestFile = 64;
constexpr std::size_t kLargestFile = 4 << 20;

// Chunks lie at the start of a part. Samples may be long and hold anything.
constexpr std::size_t kSearched = 0x8000;

constexpr u8 kNoteEvent = 0x90;

// Nothing when the part ends before.
template <class T>
std::optional<T> read(BankPart part, u64 at)
{
    // The position is 64 bits wide, so a 32-bit offset from the file plus a small constant can't
    // wrap around and pass this check.
    if (at + sizeof(T) > part.size())
        return {};
    T value;
    std::memcpy(&value, part.data() + at, sizeof(T));
    return value;
}

std::optional<u32> noteOf(BankPart sesq, u32 effect)
{
    // The table of record offsets starts 52 bytes after the tag: for effect 3, the word at 64 says
    // where its record lies.
    const auto record = read<u32>(sesq, 52 + u64{effect} * 4);
    if (!record)
        return {};
    const auto event = read<u8>(sesq, u64{*record} + 17);
    const auto note = read<u8>(sesq, u64{*record} + 19);
    if (!event || !note)
        return {};
    // Only a record with a note event sends the effect on. Otherwise its number stays as it is.
    return *event == kNoteEvent ? *note : effect;
}

std::optional<u32> vagOf(BankPart setb, u32 note)
{
    const auto entrySize = read<u8>(setb, 32);
    const auto highest = read<u8>(setb, 34);
    if (!entrySize || !highest)
        return {};
    // A note above the table isn't an error: it is itself the number of the sample.
    if (note > *highest)
        return note;
    return read<u16>(setb, 36 + note * *entrySize);
}

} // namespace

BankPart Bank_FindChunk(BankPart part, const char (&name)[5])
{
    // The tag lies in the file as two reversed words: "Vagi" is searched for as "IECSigaV".
    const char tag[] = {'I', 'E', 'C', 'S', name[3], name[2], name[1], name[0]};
    const std::size_t end = std::min(part.size(), kSearched);
    for (std::size_t at = 0; at + 16 <= end; at += 4) {
        if (!std::memcmp(part.data() + at, tag, sizeof tag))
            return part.subspan(at);
    }
    return {};
}

std::optional<BankParts> bank_parts(BankPart file)
{
    if (read<u32>(file, 0) != kParts)
        return {};
    BankParts parts;
    for (u32 i = 1; i <= kParts; i++) {
        const auto start = read<u32>(file, i * 4);
        const auto end = read<u32>(file, i * 4 + 4);
        // If the end can be read, so can the start, which lies before it. Each part ends where the
        // next one starts.
        if (!end || *start >= *end || *end > file.size())
            return {};
        const BankPart part = file.subspan(*start, *end - *start);
        if (!Bank_FindChunk(part, "Vagi").empty())
            parts.header = part;
        else if (!Bank_FindChunk(part, "Sesq").empty())
            parts.sequence = part;
        else
            parts.body = part;
    }
    // The parts may come in any order, but two of the same kind leave another one empty, and the
    // file is refused here.
    if (parts.header.empty() || parts.sequence.empty() || parts.body.empty())
        return {};
    return parts;
}

std::unique_ptr<BankFile> bank_file(i32 file)
{
    char path[512];
    const DiscPlace place = File_GetPlace(file);
    if (!Port_FilePath(place.partition, place.index, nullptr, path, sizeof path))
        return nullptr;
    auto content = File_ReadWhole(path);
    if (!content || content->size() < kSmallestFile || content->size() > kLargestFile)
        return nullptr;
    // The content moves to its final place before the parts are taken, because they point into it.
    auto bank = std::make_unique<BankFile>(std::move(*content));
    const auto parts = bank_parts({reinterpret_cast<const u8 *>(bank->content.data()), bank->content.size()});
    if (!parts)
        return nullptr;
    bank->parts = *parts;
    return bank;
}

std::optional<BankSample> Bank_Sample(BankPart header, u32 index)
{
    const BankPart vagi = Bank_FindChunk(header, "Vagi");
    const auto highest = read<u32>(vagi, 12);
    if (!highest || index > *highest)
        return {};
    const auto entry = read<u32>(vagi, 16 + u64{index} * 4);
    if (!entry)
        return {};
    const auto offset = read<u32>(vagi, *entry);
    const auto rate = read<u16>(vagi, u64{*entry} + 4);
    const auto loops = read<u8>(vagi, u64{*entry} + 6);
    // This byte lies behind the offset and the rate, so when it can be read, both of them are
    // there too.
    if (!loops)
        return {};
    return BankSample{*offset, *rate, *loops != 0};
}

std::optional<BankSample> Bank_Effect(BankPart header, BankPart sequence, u32 effect)
{
    std::optional<u32> index = effect;
    if (const BankPart sesq = Bank_FindChunk(sequence, "Sesq"); !sesq.empty())
        index = noteOf(sesq, *index);
    if (const BankPart setb = Bank_FindChunk(header, "Setb"); index && !setb.empty())
        index = vagOf(setb, *index);
    return index ? Bank_Sample(header, *index) : std::nullopt;
}
