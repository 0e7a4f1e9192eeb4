/*
 * Finds the members of a menu archive in memory and unpacks them. Every read goes through get,
 * which checks it against the view's end. ml_table_count checks a whole table of offsets, ml_part
 * cuts one member out by two neighbouring offsets, and MenuArchive_Unpack expands a member whose
 * head gives both its sizes.
 */
#include "text/archives/menu_archive.h"

#include "sys/files/bpe.h"

#include <cstring>

namespace {

constexpr u32 kMaxMembers = 16384;
constexpr u32 kMaxUnpacked = 64 << 20;
constexpr u32 kOffsetFlags = 3; // in an offset's low bits

template <class T>
i32 get(MlView view, u64 offset, T *out)
{
    // The first test keeps the subtraction from wrapping, and no sum is formed that could
    // overflow.
    if (offset > view.size || view.size - offset < sizeof(T))
        return 0;
    std::memcpy(out, view.data + offset, sizeof(T));
    return 1;
}

// Offset word k is where member k begins and the one before it ends.
u32 offsetWord(MlView archive, u64 k)
{
    // Stays 0 when the word lies outside the archive, which makes ml_part's member empty.
    u32 offset = 0;
    ml_get32(archive, 4 * k, &offset);
    return offset & ~kOffsetFlags;
}

} // namespace

i32 ml_get32(MlView view, u64 offset, u32 *out)
{
    return get(view, offset, out);
}

i32 ml_get64(MlView view, u64 offset, u64 *out)
{
    return get(view, offset, out);
}

i32 ml_table_count(MlView view)
{
    u32 count;
    if (view.size < 12 || !ml_get32(view, 0, &count) || count < 1 || count > kMaxMembers ||
        view.size < 4ull * (count + 2))
        return 0;
    // The table is the count and count + 1 offsets: with 2 members it takes 16 bytes, and no
    // member may begin before that.
    u32 last = 4 * count + 8;
    for (u32 k = 1; k <= count + 1; k++) {
        const u32 offset = offsetWord(view, k);
        if (offset < last || offset > view.size)
            return 0;
        last = offset;
    }
    return static_cast<i32>(count);
}

MlView ml_part(MlView archive, i32 member)
{
    const u32 start = offsetWord(archive, member);
    const u32 end = offsetWord(archive, member + 1);
    if (end < start || end > archive.size)
        return {archive.data, 0};
    return {archive.data + start, end - start};
}

std::optional<std::vector<u8>> MenuArchive_Unpack(MlView member)
{
    u32 size, packedSize;
    if (!ml_get32(member, 0, &size) || !ml_get32(member, 4, &packedSize) || size < 1 || size > kMaxUnpacked ||
        packedSize > member.size - sizeof(BpeHeader))
        return std::nullopt;
    std::vector<u8> content(size);
    const i32 written = Bpe_Unpack(member.data + sizeof(BpeHeader), static_cast<i32>(packedSize), content.data(),
                                   static_cast<i32>(size));
    // A short result counts as damage, as the rest of the buffer would be zeros.
    if (written != static_cast<i32>(size))
        return std::nullopt;
    return content;
}
